// The registry as several threads and processes use it, and what is left of it after damage.
#include <sqlite3.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <thread>

#include <gtest/gtest.h>

#include "base/exception.h"
#include "base/user.h"
#include "platform/files.h"

namespace drv {

namespace {

RegistryKey UserRoot() { return RegistryKey(RegistryRoot::kCurrentUser); }
std::filesystem::path UserFile() { return platform::StateFolder() / "user.db"; }

}  // namespace

TEST(RegistryKey, KeepsEveryKindOfValue) {
    // UTF-8 has no form for half a surrogate pair, so storing the text by plain conversion would
    // lose it.
    CKString const text(u"Größe \xd800 漢");  // a lone surrogate comes back too
    auto key = RegistryKey::CreateRegistryKey(UserRoot(), "Software\\Kelvo");
    key.SetLongValue("number", -5);
    key.SetStringValue("text", text);
    key.SetBytesValue("bytes", ByteBuffer("\0\1\2\3", 4));
    key.SetBytesValue("none", ByteBuffer());
    key.SetStringValue("empty", "");
    // Writing a name a second time must replace the value and not fail or add another.
    key.SetStringValue("text", text);

    // Key and value names are found whatever their case. This second object reads what the first
    // has written, without the first being closed.
    auto const again = RegistryKey::OpenRegistryKey(UserRoot(), "software\\KELVO");
    EXPECT_EQ(again.GetLongValue("NUMBER", 7), -5);
    EXPECT_EQ(again.GetStringValue("Text", ""), text);
    EXPECT_EQ(again.GetBytesValue("bytes", {}), ByteBuffer("\0\1\2\3", 4));
    // The lowest byte comes first: 00 01 02 03 is read as 0x03020100.
    EXPECT_EQ(again.GetLongValue("bytes", 7), 0x03020100) << "four bytes are a number whatever their type";
    EXPECT_TRUE(again.DoesValueExist("none"));
    // A value without bytes is still a value, so the default must not take its place. The same
    // holds for the empty text below.
    EXPECT_EQ(again.GetBytesValue("none", ByteBuffer("x", 1)), ByteBuffer());

    EXPECT_EQ(again.GetStringValue("empty", "default"), "");

    // A value of the wrong type counts as missing and gives the default, without an exception.
    EXPECT_EQ(again.GetLongValue("text", 7), 7);
    EXPECT_EQ(again.GetStringValue("number", "default"), "default");
    EXPECT_EQ(again.GetStringValue("missing", "default"), "default");
    key.DeleteValue("Number");
    EXPECT_FALSE(again.DoesValueExist("number"));
}

TEST(RegistryKey, ReadingLeavesNoTrace) {
    // The constructor accepts a key that doesn't exist, while OpenRegistryKey throws. Neither
    // these nor deleting a missing key may create the database file.
    EXPECT_EQ(RegistryKey(UserRoot(), "Software").GetLongValue("number", 7), 7);
    EXPECT_THROW(RegistryKey::OpenRegistryKey(UserRoot(), "Software"), ExceptionRegistryRequest);
    UserRoot().DeleteKey("Software");
    EXPECT_TRUE(std::filesystem::is_empty(platform::StateFolder()));
}

TEST(RegistryKey, TheMachineAndTheUserHaveTreesOfTheirOwn) {
    RegistryKey(RegistryRoot::kLocalMachine).SetLongValue("number", 1);
    EXPECT_FALSE(UserRoot().DoesValueExist("number"));
}

TEST(User, ListsAndDeletesKeysByName) {
    User user("PrinterDriver");
    // These names probe the borders of a key. "Banner\inner" lies below "Banner", while "banner
    // two" merely begins like it. In ASCII the closing bracket follows the backslash directly, so
    // "a]b" stands right behind whatever would lie below "a".
    for (char const* name : {"poster", "Ä4", "Banner", "banner two", "Banner\\inner", "a]b", "a"})
        user.StoreUserDataBooleanInRegistry(CKString("Sizes\\") + name, "IsMetricUnits", true);
    // The same key as "Sizes\Banner" in other case: it gets one more value and no second entry in
    // the list.
    user.StoreUserDataLongInRegistry("SIZES\\BANNER", "Width", 5);
    user.StoreUserDataLongInRegistry("Sizes two\\other", "Width", 5);

    std::vector<CKString> names;
    user.EnumUserKeyNames("sizes", names);
    // The names are sorted without regard to case and keep their first spelling. "inner" is
    // missing because it lies one level deeper, and "Sizes two" is a different key.
    EXPECT_EQ(names, (std::vector<CKString>{"a", "a]b", "Banner", "banner two", "poster", "Ä4"}));
    EXPECT_EQ(user.GetUserDataLongFromRegistry("Sizes\\Banner", "Width", 0), 5);

    user.DeleteUserKey("Sizes\\banner");
    // If the empty name were ignored, this would delete "Sizes" itself and every size in it.
    user.DeleteUserKey("Sizes\\");  // of a size without a name
    user.EnumUserKeyNames("Sizes", names);
    EXPECT_EQ(names, (std::vector<CKString>{"a", "a]b", "banner two", "poster", "Ä4"}));
    EXPECT_FALSE(user.GetUserDataBooleanFromRegistry("Sizes\\Banner\\inner", "IsMetricUnits", false));
    EXPECT_TRUE(user.GetUserDataBooleanFromRegistry("Sizes\\banner two", "IsMetricUnits", false));

    auto const key = RegistryKey::OpenRegistryKey(UserRoot(), user.GetUserBasePathFromRegistry());
    EXPECT_EQ(key.GetSubkeyNames(), (std::vector<CKString>{"Sizes", "Sizes two"}));
    // names still holds the previous list here, so a key that doesn't exist must also empty it.
    user.EnumUserKeyNames("none", names);
    EXPECT_TRUE(names.empty());
}

TEST(RegistryKey, TakesValuesFromManyProcessesAndThreadsAtOnce) {
    constexpr int kProcesses = 4, kThreads = 3, kValues = 15;
    auto const write = [](int writer, int value) {
        // The key is made in the child, after the fork, because an SQLite connection must not be
        // carried over into another process.
        RegistryKey key(UserRoot(), KelvoUtilities::SafeFormatString("Writers\\%d", writer));
        key.SetLongValue(KelvoUtilities::SafeFormatString("%d", value), value);
    };
    // Value by value: who has just written would often come first again, and on a slow disk the others would
    // give up.
    for (int value = 0; value < kValues; ++value) {
        std::vector<pid_t> children;
        for (int process = 0; process < kProcesses; ++process) {
            children.push_back(fork());
            // fork returns 0 in the child, which goes on below. The parent starts the next
            // process.
            if (children.back() != 0) continue;
            std::vector<std::thread> threads;
            for (int thread = 0; thread < kThreads; ++thread)
                threads.emplace_back(write, process * kThreads + thread, value);
            for (auto& thread : threads) thread.join();
            // Ends the child here, so that it doesn't go on with the loop and the tests as a
            // second copy of the parent. An exception in one of its threads ends it earlier, with
            // a status other than 0.
            _exit(0);
        }
        for (pid_t const child : children) {
            // Not 0, so that a failed wait is not taken for success.
            int status = -1;
            waitpid(child, &status, 0);
            EXPECT_EQ(status, 0);
        }
    }
    // All 4 * 3 * 15 = 180 values must be there. The default of -1 is a value that nobody writes.
    for (int writer = 0; writer < kProcesses * kThreads; ++writer)
        for (int value = 0; value < kValues; ++value)
            EXPECT_EQ(RegistryKey(UserRoot(), KelvoUtilities::SafeFormatString("Writers\\%d", writer))
                          .GetLongValue(KelvoUtilities::SafeFormatString("%d", value), -1),
                      value);
}

TEST(RegistryKey, ChangesTogetherHappenAllOrNotAtAll) {
    RegistryKey key(UserRoot(), "Software");
    auto const change = [&](int number, bool fails) {
        key.ChangeTogether([&] {
            key.SetLongValue("first", number);
            // Within the change its own values can already be read, although they may still be
            // undone.
            EXPECT_EQ(key.GetLongValue("first", 0), number);
            // Another key object made inside the change takes part in it as well.
            RegistryKey(key, "below").SetLongValue("second", number);
            if (fails) throw std::runtime_error("on purpose");
        });
    };
    change(1, false);
    // The exception must reach the caller after both values have been taken back, so the two lines
    // below find the 1 from the first change.
    EXPECT_THROW(change(2, true), std::runtime_error);
    EXPECT_EQ(key.GetLongValue("first", 0), 1);
    EXPECT_EQ(RegistryKey(key, "below").GetLongValue("second", 0), 1);
}

TEST(RegistryKey, IsEmptyWhereItsFileCannotBeMadeAndNobodyWaitsLongForThat) {
    sqlite3* other = nullptr;  // keeps the last lock that a new file needs, as some shares do
    sqlite3_open(UserFile().c_str(), &other);
    // BEGIN alone takes no lock in SQLite. The SELECT takes a shared one, and the open transaction
    // holds it until the connection is closed.
    ASSERT_EQ(sqlite3_exec(other, "BEGIN; SELECT * FROM sqlite_schema", nullptr, nullptr, nullptr),
              SQLITE_OK);
    auto const start = std::chrono::steady_clock::now();
    // A failed write must be reported, whereas reading, two lines further down, gives the default
    // as if the registry were empty.
    EXPECT_THROW(UserRoot().SetLongValue("number", 5), ExceptionRegistryRequest);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(8));  // the usual wait is 10
    EXPECT_EQ(UserRoot().GetLongValue("number", 7), 7);
    sqlite3_close(other);
}

TEST(RegistryKey, StartsAnewWhenTheFileIsNoRegistry) {
    std::ofstream(UserFile()) << std::string(5000, 'x');
    EXPECT_EQ(RegistryKey(UserRoot(), "Software").GetLongValue("number", 7), 7);
    RegistryKey(UserRoot(), "Software").SetLongValue("number", 5);
    EXPECT_EQ(RegistryKey(UserRoot(), "Software").GetLongValue("number", 7), 5);
    // The useless file is put aside whole and not deleted. The += joins without a slash, so the
    // name is user.db.damaged1.
    EXPECT_EQ(std::filesystem::file_size(UserFile() += ".damaged1"), 5000u);
}

TEST(RegistryKey, KeepsWhatADamagedFileStillHolds) {
    constexpr int kKeys = 20, kValues = 100;
    auto const open = [](int value) {
        // Spreads the 100 values over 20 keys with five in each, so value 27 goes into
        // "Software\07".
        return RegistryKey(UserRoot(), KelvoUtilities::SafeFormatString("Software\\%.2d", value % kKeys));
    };
    auto const name = [](int value) { return KelvoUtilities::SafeFormatString("%.4d", value); };
    // Opened before the damage and used again at the end, when the file has been mended behind its
    // back.
    RegistryKey held(UserRoot(), "Software");
    held.SetLongValue("early", 5);
    for (int value = 0; value < kValues; ++value)
        open(value).SetBytesValue(name(value), ByteBuffer(CKString(std::string(200, 'x'))));

    auto const size = std::filesystem::file_size(UserFile());
    // Rounds each place down to a multiple of 4096 and overwrites 4096 bytes from there. In a file
    // of 40960 bytes these would be 12288 and 32768. The stream doesn't truncate, so the rest
    // stays as it is.
    for (auto const place : {size / 3, size * 4 / 5})
        std::fstream(UserFile()).seekp(place / 4096 * 4096) << std::string(4096, '\xee');

    int found = 0;
    for (int value = 0; value < kValues; ++value) found += open(value).DoesValueExist(name(value));
    EXPECT_GT(found, kValues / 2) << "also what lies between the two places";
    // If nothing were lost, the damage would have missed the values and the test would show
    // nothing.
    EXPECT_LT(found, kValues);
    EXPECT_EQ(std::filesystem::file_size(UserFile() += ".damaged1"), size);
    EXPECT_FALSE(std::filesystem::exists(UserFile() += ".damaged2")) << "mended once";

    held.SetLongValue("late", 5);  // by one who had the file open all the time
    EXPECT_EQ(RegistryKey(UserRoot(), "Software").GetLongValue("late", 0), 5);
}

TEST(RegistryKey, OneChangedByteCostsAtMostTheValueThatItStoodIn) {
    constexpr int kValues = 20;
    auto const name = [](int value) { return KelvoUtilities::SafeFormatString("%.4d", value); };
    for (int value = 0; value < kValues; ++value)
        RegistryKey(UserRoot(), "Software").SetLongValue(name(value), 9);
    auto const whole = platform::ReadFile(UserFile()).value();
    // Names are stored as plain text, so the first "0007" in the file shows where the value of
    // that name stands.
    auto const value = static_cast<int>(whole.find("0007"));

    // The offset of the changed byte, the mask that is applied to it, and how many of the twenty
    // values may then be gone.
    struct Case {
        int place, bits, lost;
    };
    for (auto const& c : {Case{18, 2, 0},         // the version that may write
                          Case{47, 1, 0},         // the version of the format
                          Case{63, 1, 0},         // and of the tables
                          Case{104, 2, 0},        // how many tables there are
                          Case{8207, 32, 1},      // where a value stands
                          Case{value, 2, 1},      // its name
                          Case{value + 4, 1, 1},  // and its bytes
                          Case{value - 1, 1, 1}}) {
        auto changed = whole;
        // Each mask has a single bit, so exactly one bit of the file is turned over. Starting from
        // whole undoes the change of the case before.
        changed[static_cast<std::size_t>(c.place)] ^= static_cast<char>(c.bits);
        std::ofstream(UserFile()) << changed;
        int lost = 0;
        for (int i = 0; i < kValues; ++i)
            lost += RegistryKey(UserRoot(), "Software").GetLongValue(name(i), 0) != 9;
        EXPECT_EQ(lost, c.lost) << "place " << c.place;
        // Value 7 is the one whose name and bytes some cases damage. It must be possible to write
        // it again, not just to read the others.
        RegistryKey(UserRoot(), "Software").SetLongValue(name(7), 5);
        EXPECT_EQ(RegistryKey(UserRoot(), "Software").GetLongValue(name(7), 0), 5) << "place " << c.place;
    }
}

TEST(RegistryKey, ThatALaterVersionHasExtendedIsUsedAsItIs) {
    RegistryKey(UserRoot(), "Software").SetLongValue("number", 5);
    // Works on the file through a connection of its own, past the registry, and returns the result
    // of the statements.
    auto const ask = [](char const* sql) {
        sqlite3* file = nullptr;
        sqlite3_open(UserFile().c_str(), &file);
        int const result = sqlite3_exec(file, sql, nullptr, nullptr, nullptr);
        sqlite3_close(file);
        return result;
    };
    // Neither an unknown table nor another version number may keep the registry from reading and
    // writing its own entries.
    ASSERT_EQ(ask("CREATE TABLE more (name TEXT); PRAGMA user_version = 1"), SQLITE_OK);
    EXPECT_EQ(RegistryKey(UserRoot(), "Software").GetLongValue("number", 7), 5);
    RegistryKey(UserRoot(), "Software").SetLongValue("number", 6);
    EXPECT_EQ(RegistryKey(UserRoot(), "Software").GetLongValue("number", 7), 6);

    // Now the table that the registry needs is gone. It must throw and leave the file alone: the
    // last line finds both tables still in place, so no new file was started.
    ASSERT_EQ(ask("ALTER TABLE entries RENAME TO values_of_keys"), SQLITE_OK);
    EXPECT_THROW(RegistryKey(UserRoot(), "Software").SetLongValue("number", 7), ExceptionRegistryRequest);
    EXPECT_EQ(ask("SELECT * FROM more, values_of_keys"), SQLITE_OK);
}

TEST(RegistryKey, IsNotTakenForDamagedForWantOfMemory) {
    RegistryKey(UserRoot(), "Software").SetLongValue("number", 5);
    int failures = 0;
    // Tries 399 limits, so that memory runs out at many different points. Each attempt must give
    // the right value or throw, and never the default 7, which would mean that the value was taken
    // for missing.
    for (int limit = 1000; limit < 400'000; limit += 1000) {
        sqlite3_hard_heap_limit64(limit);
        try {
            EXPECT_EQ(RegistryKey(UserRoot(), "Software").GetLongValue("number", 7), 5);
        } catch (ExceptionRegistryRequest const&) {
            ++failures;
        }
    }
    // The limit holds for the whole process, so it must be lifted before anything else uses
    // SQLite. 0 means no limit.
    sqlite3_hard_heap_limit64(0);
    // Shows that some of the limits really were too low.
    EXPECT_GT(failures, 0);
    EXPECT_EQ(RegistryKey(UserRoot(), "Software").GetLongValue("number", 7), 5);
    EXPECT_FALSE(std::filesystem::exists(UserFile() += ".damaged1"));
}

TEST(RegistryKey, SaysWhyTheRegistryCannotBeUsed) {
    // A folder in the place of the file can't be opened as a database. Even listing the names
    // throws here, and User reports it as an exception of its own kind.
    std::filesystem::create_directory(UserFile());
    std::vector<CKString> names;
    EXPECT_THROW(UserRoot().SetLongValue("number", 5), ExceptionRegistryRequest);
    EXPECT_THROW(User("PrinterDriver").EnumUserKeyNames("Sizes", names), ExceptionUserFailure);
}

}  // namespace drv
