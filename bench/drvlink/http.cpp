// How soon a request ends when it is told to while the server says nothing.
#include <benchmark/benchmark.h>

#include <thread>

#include "communications/commdll/http/khttp.h"
#include "platform/network.h"

namespace drv {

namespace {

constexpr char kSilent[] = "127.0.0.77";

// Connections are completed by the system's backlog without an accept, so the client connects and
// then waits for an answer that doesn't come.
void StopStalledRequest(benchmark::State& state) {
    // The system accepts connections for it, and nobody answers.
    int const listener = platform::OpenSocket(platform::kIPv4, platform::kStreamSocket, 0);
    auto address = *platform::AddressFromText(kSilent);
    address.SetPort(80);
    // None of the 50 connections is accepted, so the backlog asked for must hold them all. After
    // SkipWithError the loop below runs no rounds, and the listener is still closed at the end.
    if (platform::BindSocket(listener, address) != 0 || platform::ListenOnSocket(listener, 1000) != 0)
        state.SkipWithError("needs the right to open port 80");
    using Clock = std::chrono::steady_clock;
    for (auto _ : state) {
        platform::Event stop;
        Clock::time_point ended;
        std::thread caller([&] {
            ByteBuffer content;
            // The request holds the address of the event, so the thread is joined before the event
            // goes out of scope.
            KHttp(&stop).DownloadHttpContent(kSilent, "", content, true, nullptr, nullptr,
                                             HTTP_PROTOCOL_HTTP);
            ended = Clock::now();
        });
        std::this_thread::sleep_for(std::chrono::milliseconds(30));
        auto const told = Clock::now();
        stop.Set();
        caller.join();
        state.SetIterationTime(std::chrono::duration<double>(ended - told).count());
    }
    platform::CloseSocket(listener);
}

BENCHMARK(StopStalledRequest)->UseManualTime()->Iterations(50)->Unit(benchmark::kMillisecond);

}  // namespace

}  // namespace drv
