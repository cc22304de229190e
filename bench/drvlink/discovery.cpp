// How soon a sweep ends when it is told to while nobody answers.
#include <benchmark/benchmark.h>

#include <thread>

#include "communications/commdll/discovery/networksearch.h"

namespace drv {

namespace {

// Runs the sweep on a thread of its own and reports only the time from setting the event to the
// thread's note that the sweep has ended.
void StopSweep(benchmark::State& state) {
    using Clock = std::chrono::steady_clock;
    for (auto _ : state) {
        platform::Event stop;
        Clock::time_point ended;
        std::thread sweeper([&] {
            NetworkSweep sweep({.address = "127.9.0.1", .mask = "255.255.0.0"}, "", stop);
            for (std::vector<PrintingDevice> devices; sweep.AskNextBatch(devices);) {
            }
            ended = Clock::now();
        });
        // Gives the thread time to start and get into the sweep; the pause isn't in the reported
        // time.
        std::this_thread::sleep_for(std::chrono::milliseconds(30));
        auto const told = Clock::now();
        stop.Set();
        // Joining first makes it valid to read what the thread wrote to ended.
        sweeper.join();
        state.SetIterationTime(std::chrono::duration<double>(ended - told).count());
    }
}

BENCHMARK(StopSweep)->UseManualTime()->Iterations(50)->Unit(benchmark::kMillisecond);

}  // namespace

}  // namespace drv
