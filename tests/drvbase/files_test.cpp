/*
 * Checks that a write to a path holding a named pipe goes into the pipe, and that a user-only
 * write puts a file there instead.
 */
#include "platform/files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <gtest/gtest.h>

namespace drv {

TEST(Files, APipeStaysAndIsWrittenIntoButGetsNoSecret) {
    auto const pipe = platform::StateFolder() / "pipe";
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    // Without O_NONBLOCK this open would wait for a writer, and no other thread is there to be
    // one.
    int const reader = open(pipe.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
    std::string text(20, '\0');
    auto const read = [&] { return ::read(reader, text.data(), text.size()); };
    EXPECT_TRUE(platform::WriteFile(pipe, "text"));
    EXPECT_EQ(read(), 4);
    EXPECT_TRUE(std::filesystem::is_fifo(pipe));
    EXPECT_TRUE(platform::WriteFile(pipe, "secret", platform::FileAccess::kUserOnly));
    EXPECT_EQ(read(), 0);
    EXPECT_EQ(platform::ReadFile(pipe), "secret") << "in a file";
    close(reader);
}

}  // namespace drv
