// Other programs, and the groups that the user is in.
#include "platform/process.h"

#include <unistd.h>

#include <fstream>

#include <gtest/gtest.h>

#include "platform/files.h"
#include "platform/session.h"
#include "platform/temporaryfolder.h"

namespace drv {

using namespace std::chrono_literals;
using platform::ProgramEnd;

TEST(Program, GetsItsArgumentsAsTheyStandAndWorksInItsFolder) {
    platform::TemporaryFolder const folder;
    // The shell takes "sh" as $0 and the other four as "$@". printf writes a bar behind each one,
    // so the empty last argument shows as the second of the two closing bars. Nothing may be
    // expanded or split on the way.
    std::vector<std::string> const arguments{
        "-c", R"(printf '%s|' "$@" > here)", "sh", "a b", "$(id)", "\"';", ""};
    EXPECT_EQ(platform::RunProgram({"sh", arguments, folder.GetPath()}, 10s), ProgramEnd::kFinished);
    EXPECT_EQ(platform::ReadFile(folder.GetPath() / "here"), "a b|$(id)|\"';||");
    EXPECT_EQ(platform::RunProgram({"no-such-program", {}, folder.GetPath()}, 10s), ProgramEnd::kNotStarted);
}

// Whether the process has ended, at the latest after ten seconds. It may still wait to be collected.
bool HasEnded(std::string const& process) {
    for (int i = 0; i < 1000; ++i) {
        std::ifstream status("/proc/" + process + "/stat");
        std::string number, name, state;
        // The third field of the stat file is the state. Reading fails once the process is gone,
        // and Z is one that has ended but isn't collected yet. A program name with a space in it
        // would shift the fields.
        if (!(status >> number >> name >> state) || state == "Z" || state == "X") return true;
        usleep(10'000);
    }
    return false;
}

TEST(Program, IsEndedWithItsChildrenWhenItTakesTooLong) {
    platform::TemporaryFolder const folder;
    // The number is written to another file and then renamed, so "child" is complete as soon as it
    // exists. The wait keeps the shell running until it is ended.
    std::string const script = "sleep 100 & echo $! > new; mv new child; wait";
    auto const child = folder.GetPath() / "child";
    // If the shell was ended before it got that far, the next round allows twice the time: 100 ms,
    // 200 ms, 400 ms.
    for (auto longest = 100ms; !std::filesystem::exists(child); longest *= 2)  // it may be slow to start
        ASSERT_EQ(platform::RunProgram({"sh", {"-c", script}, folder.GetPath()}, longest),
                  ProgramEnd::kTookTooLong);
    std::string process;
    std::ifstream(child) >> process;
    EXPECT_TRUE(HasEnded(process));
}

TEST(Program, IsEndedWhenItTakesTooMuchMemoryOrIsStopped) {
    // The shell gathers 40,000,000 characters in a variable, against a limit of 20 << 20 =
    // 20,971,520 bytes. Without the limit it would finish after the sleep, well within the 60
    // seconds, and the result would differ.
    std::string const greedy = "x=$(head -c 40000000 /dev/zero | tr '\\0' x); sleep 9";
    EXPECT_EQ(platform::RunProgram({"sh", {"-c", greedy}, {}, 20 << 20}, 60s), ProgramEnd::kTookTooLong);
    platform::Event stop;
    stop.Set();
    EXPECT_EQ(platform::RunProgram({"sleep", {"9"}, {}}, 60s, &stop), ProgramEnd::kTookTooLong);
}

TEST(UserGroups, ComeFromTheStateFolderOrTheSystem) {
    EXPECT_FALSE(platform::GetUserGroups().empty());
    // Semicolons separate the groups and the space behind one is dropped, but spaces and
    // backslashes within a name stay.
    std::ofstream(platform::StateFolder() / "session.ini") << "groups = Sales; HOME\\Print in colour\n";
    EXPECT_EQ(platform::GetUserGroups(), (std::vector<std::string>{"Sales", "HOME\\Print in colour"}));
}

}  // namespace drv
