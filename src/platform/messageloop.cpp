#include "platform/messageloop.h"

#include <condition_variable>
#include <deque>
#include <map>
#include <thread>

#include "platform/sync.h"

namespace drv {
namespace platform {

namespace {

struct Window {
    std::thread::id thread;
    std::shared_ptr<MessageWindow::Handler const> handler;  // shared with the call that is under way
};

struct Message {
    std::uint32_t window;
    std::uint32_t message;
    std::uint64_t first;
    std::uint64_t second;
};

struct Windows {
    Mutex mutex;
    std::condition_variable posted;
    std::map<std::uint32_t, Window> byNumber;
    std::uint32_t lastNumber = 0;
    std::deque<Message> waiting;  // for all threads, oldest first
};

Windows& All() {
    static auto* const windows = new Windows;  // never destroyed: threads may post until the process ends
    return *windows;
}

}  // namespace

MessageWindow::MessageWindow(Handler handler)
    : number_([&] {
          std::lock_guard const hold(All().mutex);
          All().byNumber[++All().lastNumber] = {std::this_thread::get_id(),
                                                std::make_shared<Handler const>(std::move(handler))};
          return All().lastNumber;
      }()) {}

MessageWindow::~MessageWindow() {
    std::lock_guard const hold(All().mutex);
    All().byNumber.erase(number_);
    std::erase_if(All().waiting, [this](Message const& message) { return message.window == number_; });
}

bool PostToWindow(std::uint32_t window, std::uint32_t message, std::uint64_t first, std::uint64_t second) {
    std::lock_guard const hold(All().mutex);
    if (!All().byNumber.contains(window)) return false;
    All().waiting.push_back({window, message, first, second});
    All().posted.notify_all();
    return true;
}

bool SendToWindow(std::uint32_t window, std::uint32_t message, std::uint64_t first, std::uint64_t second) {
    std::unique_lock hold(All().mutex);
    auto const found = All().byNumber.find(window);
    if (found == All().byNumber.end() || found->second.thread != std::this_thread::get_id()) {
        hold.unlock();
        return PostToWindow(window, message, first, second);
    }
    auto const handler = found->second.handler;
    hold.unlock();
    (*handler)(message, first, second);
    return true;
}

bool PumpMessage(std::chrono::milliseconds timeout) {
    constexpr std::chrono::milliseconds kLongest = std::chrono::hours(500);  // the clock's time has an end
    std::unique_lock hold(All().mutex);
    auto next = All().waiting.end();
    bool const isThere = All().posted.wait_for(hold, std::min(timeout, kLongest), [&next] {
        next = std::find_if(All().waiting.begin(), All().waiting.end(), [](Message const& message) {
            return All().byNumber.at(message.window).thread == std::this_thread::get_id();
        });
        return next != All().waiting.end();
    });
    if (!isThere) return false;
    Message const message = *next;
    auto const handler = All().byNumber.at(message.window).handler;
    All().waiting.erase(next);
    hold.unlock();
    (*handler)(message.message, message.first, message.second);
    return true;
}

}  // namespace platform
}  // namespace drv
