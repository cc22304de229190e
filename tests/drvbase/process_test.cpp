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
    std::vector<std::string> const arguments{
        "-c", R"(printf '%s|' "$@" > here)", "sh", "a b", "$(id)", "\"';", ""};
    EXPECT_EQ(platform::RunProgram({"sh", arguments, folder.GetPath()}, 10s), ProgramEnd::kFinished);
    EXPECT_EQ(platform::ReadFile(folder.GetPath() / "here"), "a b|$(id)|\"';||");
    EXPECT_EQ(platform::RunProgram({"no-such-program", {}, folder.GetPath()}, 10s), ProgramEnd::kNotStarted);
}

TEST(Program, IsEndedWithItsChildrenWhenItTakesTooLong) {
    platform::TemporaryFolder const folder;
    std::string const script = "(sleep 0.3; touch late) & echo $! > child; sleep 100";
    EXPECT_EQ(platform::RunProgram({"sh", {"-c", script}, folder.GetPath()}, 100ms),
              ProgramEnd::kTookTooLong);
    usleep(400'000);
    EXPECT_TRUE(std::filesystem::exists(folder.GetPath() / "child"));
    EXPECT_FALSE(std::filesystem::exists(folder.GetPath() / "late"));
}

TEST(UserGroups, ComeFromTheStateFolderOrTheSystem) {
    EXPECT_FALSE(platform::GetUserGroups().empty());
    std::ofstream(platform::StateFolder() / "session.ini") << "groups = Sales;HOME\\Print in colour\n";
    EXPECT_EQ(platform::GetUserGroups(), (std::vector<std::string>{"Sales", "HOME\\Print in colour"}));
}

}  // namespace drv
