// Messages between threads.
#include <thread>

#include <gtest/gtest.h>

#include "platform/messageloop.h"

namespace drv {

using namespace std::chrono_literals;
using platform::MessageWindow;
using platform::PostToWindow;
using platform::PumpMessage;
using platform::SendToWindow;

TEST(MessageWindow, HandlesWhatOtherThreadsPostInItsOwnThread) {
    auto const self = std::this_thread::get_id();
    std::vector<std::uint64_t> seen;
    // The handler runs inside PumpMessage, so seen needs no lock: the poster thread never touches
    // it.
    MessageWindow const window([&](std::uint32_t message, std::uint64_t first, std::uint64_t second) {
        EXPECT_EQ(std::this_thread::get_id(), self);
        EXPECT_EQ(message, platform::kFirstOwnMessage + 201);
        EXPECT_EQ(second, 1u);
        seen.push_back(first);
    });
    std::thread poster([&window] {
        for (std::uint64_t i = 0; i < 100; ++i)
            EXPECT_TRUE(PostToWindow(window.GetNumber(), platform::kFirstOwnMessage + 201, i, 1));
        // The sent message comes after the hundred posted ones, and the values must arrive as 0 to
        // 100 in order.
        EXPECT_TRUE(SendToWindow(window.GetNumber(), platform::kFirstOwnMessage + 201, 100, 1));
        EXPECT_FALSE(PumpMessage(0ms)) << "these messages belong to another thread";
    });
    while (seen.size() < 101 && PumpMessage(std::chrono::milliseconds::max())) continue;
    poster.join();
    for (std::uint64_t i = 0; i < 101; ++i) EXPECT_EQ(seen.at(i), i);
    EXPECT_FALSE(PumpMessage(1ms));
}

TEST(MessageWindow, TakesItsMessagesWithIt) {
    std::vector<std::uint64_t> seen;
    std::unique_ptr<MessageWindow> first;
    // The handler destroys its own window and then still uses what it captured, so the window must
    // keep a running handler alive until it returns.
    first = std::make_unique<MessageWindow>([&](std::uint32_t, std::uint64_t value, std::uint64_t) {
        first.reset();
        seen.push_back(value);
    });
    MessageWindow const second(
        [&](std::uint32_t, std::uint64_t value, std::uint64_t) { seen.push_back(value); });
    // Taken now, because first is null once its handler has run.
    auto const gone = first->GetNumber();
    PostToWindow(gone, 1, 1, 0);
    PostToWindow(gone, 1, 2, 0);
    PostToWindow(second.GetNumber(), 1, 3, 0);
    SendToWindow(second.GetNumber(), 1, 4, 0);
    while (PumpMessage(0ms)) continue;
    // 4 is sent from the window's own thread and handled at once, before any pumping. 1 then
    // destroys the first window, 2 vanishes with it, and 3 still reaches the second.
    EXPECT_EQ(seen, (std::vector<std::uint64_t>{4, 1, 3}));
    EXPECT_FALSE(PostToWindow(gone, 1, 1, 0));
    EXPECT_FALSE(SendToWindow(gone, 1, 1, 0));
    EXPECT_FALSE(PostToWindow(0, 1, 1, 0));
}

}  // namespace drv
