// Events and the lock between processes.
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <thread>

#include <gtest/gtest.h>

#include "platform/ipcmutex.h"
#include "platform/sync.h"

namespace drv {

using namespace std::chrono_literals;
using platform::Event;
using platform::InterprocessMutex;
using platform::LockResult;
using platform::WaitForAny;

TEST(Event, TheFirstInTheListIsReportedAndStaysSet) {
    Event first, second;
    // A null entry is skipped but keeps its place, so second is reported as 2 and not as 1.
    EXPECT_EQ(WaitForAny({&first, nullptr, &second}, 0ms), platform::kNoEvent);
    second.Set();
    // Setting an event twice is the same as setting it once: a single Reset clears it below.
    second.Set();
    EXPECT_EQ(WaitForAny({&first, nullptr, &second}, -1ms), 2);
    first.Set();
    EXPECT_EQ(WaitForAny({&first, nullptr, &second}, -1ms), 0);
    first.Reset();
    second.Reset();
    EXPECT_FALSE(first.IsSet() || second.IsSet());
}

TEST(Event, WaitsAsLongAsItIsTold) {
    Event event;
    auto const start = std::chrono::steady_clock::now();
    EXPECT_FALSE(event.Wait(30ms));
    EXPECT_GE(std::chrono::steady_clock::now() - start, 30ms);

    std::thread later([&event] {
        std::this_thread::sleep_for(20ms);
        event.Set();
    });
    // Added to the present time, this would overflow. It must wait for the event and not return at
    // once.
    EXPECT_TRUE(event.Wait(std::chrono::milliseconds::max()));
    later.join();
}

TEST(InterprocessMutex, HasOneOwnerUntilItEndsOrCrashes) {
    // The name holds characters that a file name can't have or that separate folders. Two objects
    // of the same name compete even within one process.
    InterprocessMutex here("a name/with a \\ path"), alsoHere("a name/with a \\ path"), other("other");
    EXPECT_EQ(here.Lock(0ms), LockResult::kOwned);
    EXPECT_EQ(alsoHere.Lock(20ms), LockResult::kTimedOut);
    EXPECT_EQ(other.Lock(0ms), LockResult::kOwned);
    // Forked while the lock is held, so the child inherits whatever this process has open. Unlock
    // must free the lock in spite of that copy.
    pid_t const bystander = fork();
    if (bystander == 0) pause();
    here.Unlock();
    EXPECT_EQ(alsoHere.Lock(0ms), LockResult::kOwned) << "a process forked meanwhile doesn't hold it";
    alsoHere.Unlock();
    kill(bystander, SIGKILL);
    waitpid(bystander, nullptr, 0);

    int ready[2];
    ASSERT_EQ(pipe(ready), 0);
    pid_t const child = fork();
    if (child == 0) {
        prctl(PR_SET_PDEATHSIG, SIGKILL);  // however the test ends
        bool const isOwned = alsoHere.Lock(0ms) == LockResult::kOwned;
        // The byte tells the parent that the attempt has been made. Then the child keeps the lock
        // until it is killed.
        if (write(ready[1], &isOwned, 1) == 1) pause();
    }
    char isOwned = 0;
    ASSERT_EQ(read(ready[0], &isOwned, 1), 1);
    EXPECT_TRUE(isOwned);
    EXPECT_EQ(here.Lock(20ms), LockResult::kTimedOut);
    // SIGKILL leaves the child no chance to unlock, so the system has to free the lock. Waiting
    // for its end first is what lets the next attempt succeed without any waiting time.
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
    EXPECT_EQ(here.Lock(0ms), LockResult::kOwned);
}

}  // namespace drv
