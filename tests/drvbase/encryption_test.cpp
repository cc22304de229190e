// Published vectors for the cipher of the devices, and what the user's own encryption promises.
#include <sys/stat.h>

#include <filesystem>
#include <fstream>
#include <thread>

#include <gtest/gtest.h>

#include "base/encryption.h"
#include "platform/files.h"

namespace drv {

namespace {

ByteBuffer Bytes(char const* hexadecimal) {
    ByteBuffer bytes;
    // Only an expectation: a mistyped vector fails the test, which then goes on with empty bytes.
    EXPECT_TRUE(ByteBuffer::ConvertHexBinaryStringToByteBuffer(hexadecimal, bytes));
    return bytes;
}

// A view into the buffer for work in place; it's valid only while the buffer lives and keeps its
// size.
std::span<std::uint8_t> All(ByteBuffer& bytes) { return {bytes.getLpbyte(), bytes.size()}; }

}  // namespace

TEST(BlowFish, GivesThePublishedResults) {
    struct Case {
        char const *key, *plain, *encrypted;
    };
    // Keys of 7, 8 and 16 bytes. The last text has 19 bytes: its two equal blocks of 8 give equal
    // results, as each is encrypted for itself, and the remaining 3 stay as they are.
    for (auto const& c : {Case{"0000000000000000", "0000000000000000", "4EF997456198DD78"},
                          Case{"0123456789ABCDEF", "1111111111111111", "61F9C3802281B096"},
                          Case{"F0E1D2C3B4A596", "FEDCBA9876543210", "8BB77032F960629D"},
                          Case{"F0E1D2C3B4A5968778695A4B3C2D1E0F", "FEDCBA9876543210", "93142887EE3BE15C"},
                          Case{"F0E1D2C3B4A596", "FEDCBA9876543210FEDCBA9876543210112233",
                               "8BB77032F960629D8BB77032F960629D112233"}}) {
        BlowFish const cipher(Bytes(c.key).View());
        auto bytes = Bytes(c.plain);
        cipher.Encrypt(All(bytes));
        EXPECT_EQ(bytes, Bytes(c.encrypted)) << c.key;
        cipher.Decrypt(All(bytes));
        EXPECT_EQ(bytes, Bytes(c.plain)) << c.key;
    }
}

TEST(DataEncrypter, GivesBackOnlyWhatTheUserEncrypted) {
    EXPECT_TRUE(DataEncrypter::DecryptBytes(Bytes("00112233")).empty()) << "before there is a key";

    ByteBuffer const secret("a token\0with a zero", 19);
    auto encrypted = DataEncrypter::EncryptBytes(secret);
    // The plain text must not show through.
    EXPECT_EQ(encrypted.View().find("token"), std::string_view::npos);
    EXPECT_NE(encrypted, DataEncrypter::EncryptBytes(secret)) << "equal texts must not look equal";
    EXPECT_EQ(DataEncrypter::DecryptBytes(encrypted), secret);
    // Empty bytes come back as empty bytes, which is also the answer to a failure, so a caller
    // can't tell these two apart.
    EXPECT_EQ(DataEncrypter::DecryptBytes(DataEncrypter::EncryptBytes({})), ByteBuffer());

    for (std::size_t at = 0; at < encrypted.size(); ++at) {
        // Flips one bit and flips it back after the check, so that only one byte is wrong at a
        // time.
        encrypted.getLpbyte()[at] ^= 1;
        EXPECT_TRUE(DataEncrypter::DecryptBytes(encrypted).empty()) << at;
        encrypted.getLpbyte()[at] ^= 1;
    }
    for (std::size_t size = 0; size < encrypted.size(); ++size)
        EXPECT_TRUE(DataEncrypter::DecryptBytes(ByteBuffer(encrypted.getLpbyte(), size)).empty()) << size;

    struct stat key;
    // Fatal, since the permissions below would otherwise be read from a structure that was never
    // filled in.
    ASSERT_EQ(stat((platform::StateFolder() / "encryption.key").c_str(), &key), 0);
    // The mask leaves out the type of the file; what remains must be reading and writing for the
    // owner alone.
    EXPECT_EQ(key.st_mode & 0777, 0600u);
}

TEST(DataEncrypter, MakesOneKeyForAllThreads) {
    // Has its full size before the threads start, so each writes to an element of its own and none
    // of them moves. If two threads made different keys, some of the texts couldn't be decrypted
    // afterwards.
    std::vector<ByteBuffer> encrypted(8);
    std::vector<std::thread> threads;
    for (auto& bytes : encrypted)
        threads.emplace_back([&bytes] { bytes = DataEncrypter::EncryptBytes(ByteBuffer("secret", 6)); });
    for (auto& thread : threads) thread.join();
    for (auto const& bytes : encrypted) EXPECT_EQ(DataEncrypter::DecryptBytes(bytes).View(), "secret");
}

// Threads of a host may still be at work then, and must not crash it.
TEST(DataEncrypter, WorksUntilTheProcessHasEnded) {
    // Static, because the handler captures nothing and runs after the lambda has been left. It's
    // also set up before the handler is registered, so it is destroyed only after the handler has
    // run.
    static ByteBuffer encrypted;
    auto const exit = [] {
        // Registered before the encryption: handlers run in reverse order, so this one decrypts
        // after any statics that the encryption first creates have been destroyed. _Exit then ends
        // the process with the result, in place of the 2 below.
        std::atexit([] { std::_Exit(DataEncrypter::DecryptBytes(encrypted).View() == "text" ? 0 : 1); });
        encrypted = DataEncrypter::EncryptBytes(ByteBuffer("text", 4));
        std::exit(2);
    };
    EXPECT_EXIT(exit(), testing::ExitedWithCode(0), "");
}

}  // namespace drv
