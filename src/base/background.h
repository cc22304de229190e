// For what may take many seconds, while nothing ends it early, as the system's look-up of a name: it runs on
// a thread of its own, so that whoever waits for the answer can leave before it has come. The process may end
// meanwhile.
#pragma once

#include <future>
#include <memory>
#include <system_error>
#include <thread>

namespace drv {

template <class Work>
auto InBackground(Work const& work) {
    auto const task = std::make_shared<std::packaged_task<decltype(work())()>>(work);
    auto const answer = task->get_future().share();
    auto const run = [task] { (*task)(); };
    try {
        std::thread(run).detach();
    } catch (std::system_error const&) {  // there is no thread left
        run();
    }
    return answer;
}

}  // namespace drv
