// SNMP version 1 against a responder on this machine, beside the bare round trip of the same datagrams.
#include <benchmark/benchmark.h>

#include <atomic>
#include <cstdlib>
#include <thread>

#include "communications/commdll/snmp/transaction.h"

namespace {
// Atomic because the responder's thread may allocate while a benchmark does.
std::atomic<std::int64_t> allocations = 0;
}

// Replaces the global operator for the whole program, so allocations inside the SNMP classes are
// counted too. The standard array and nothrow forms end up here by default.
[[gnu::noinline]] void* operator new(std::size_t size) {
    ++allocations;
    if (void* const block = std::malloc(size)) return block;
    throw std::bad_alloc();
}
// Blocks come from malloc above, so both forms of delete must give them back with free.
[[gnu::noinline]] void operator delete(void* block) noexcept { std::free(block); }
[[gnu::noinline]] void operator delete(void* block, std::size_t) noexcept { std::free(block); }

namespace drv {

namespace {

constexpr char kLocal[] = "127.0.0.1";
constexpr std::uint16_t kPort = 16161;

platform::SocketAddress Address() {
    auto address = *platform::AddressFromText(kLocal);
    address.SetPort(kPort);
    return address;
}

// Makes a reply of a GET: each value, which is NULL there, becomes an empty text.
void Answer(std::span<char> message) {
    // In SNMP, 0xa0 is the tag of a GET request and 0xa2 that of a response. The rest of the
    // header can stay as it is.
    auto const pdu = std::find(message.begin(), message.end(), '\xa0');
    *pdu = '\xa2';
    // Without the skip, an id that happens to contain the bytes 5 and 0 would be altered, and the
    // reply would no longer match its request.
    constexpr int kHeader = 18;  // with the id, in which anything may stand
    // A NULL is encoded as 05 00 and an empty text as 04 00. Both take two bytes, so changing the
    // tag leaves every enclosing length right.
    for (auto at = pdu + kHeader; at < message.end() - 1; ++at)
        if (at[0] == 5 && at[1] == 0) at[0] = 4;
}

// Runs until the program ends.
void StartResponder() {
    int const socket = platform::OpenSocket(platform::kIPv4, platform::kDatagramSocket, 0);
    // The port can be bound only once, so a failure here means that an earlier benchmark's
    // responder goes on serving.
    if (platform::BindSocket(socket, Address()) != 0) return;  // it is there already
    // The thread outlives this function, so it takes the socket number by value.
    std::thread([socket] {
        for (char message[2048];;) {
            platform::SocketAddress from;
            int const length = platform::ReceiveFrom(socket, message, from);
            std::span const reply(message, static_cast<std::size_t>(std::max(length, 0)));
            Answer(reply);
            platform::SendTo(socket, reply, 0, from);
        }
    }).detach();
}

void AddItems(CSimpleOIDList& list, std::int64_t count) {
    // A count of 20 gives identifiers that end in 101 to 120. Up to 127 such a number takes one
    // byte in the encoding, so all items have the same size.
    for (std::int64_t i = 1; i <= count; ++i)
        list.AddOID(CKString("1.3.6.1.2.1.43.11.1.1.9.1." + std::to_string(100 + i)).View());
}

// Builds the message once and sends the same bytes each round, which leaves just the cost of the
// sockets and the responder to compare Get with.
void RoundTrip(benchmark::State& state) {
    StartResponder();
    CSimpleOIDList list;
    AddItems(list, state.range(0));
    CSimpleMultiSNMP request(&list);
    std::uint8_t message[1734];
    std::span const bytes(reinterpret_cast<char*>(message),
                          static_cast<std::size_t>(request.BuildRequest(message, sizeof message)));
    int const socket = platform::OpenSocket(platform::kIPv4, platform::kDatagramSocket, 0);
    char reply[2048];
    platform::SocketAddress from;
    for (auto _ : state) {
        platform::SendTo(socket, bytes, 0, Address());
        platform::ReceiveFrom(socket, reply, from);
    }
    platform::CloseSocket(socket);
}

// The mediator, the transaction and the list are made before the loop, so a round is one complete
// exchange.
void Get(benchmark::State& state) {
    StartResponder();
    CSNMPMediator mediator;
    mediator.Initialize(u"0.0.0.0", kPort);
    CSNMPTransaction transaction(&mediator);
    CSimpleOIDList list;
    AddItems(list, state.range(0));
    for (auto _ : state)
        if (!transaction.ExecuteMultOID(kLocal, &list)) return state.SkipWithError("no answer");
}

// Works without a socket: Answer turns the request into its own reply in place. That overwrites
// the buffer, so the request is built anew each round.
void EncodeAndDecode(benchmark::State& state) {
    CSimpleOIDList list;
    AddItems(list, state.range(0));
    CSimpleMultiSNMP request(&list);
    std::uint8_t message[1734];
    // Taken after the set-up, so that only allocations of the loop are counted.
    std::int64_t const before = allocations;
    for (auto _ : state) {
        std::span const bytes(reinterpret_cast<char*>(message),
                              static_cast<std::size_t>(request.BuildRequest(message, sizeof message)));
        Answer(bytes);
        if (request.ParseResponse({bytes.data(), bytes.size()}) <= 0) return state.SkipWithError("no reply");
    }
    state.counters["allocations"] =
        benchmark::Counter(static_cast<double>(allocations - before), benchmark::Counter::kAvgIterations);
}

// Much of a round trip is spent waiting or in the responder's thread, which this thread's
// processor time would miss.
BENCHMARK(RoundTrip)->Arg(1)->Arg(20)->UseRealTime();
BENCHMARK(Get)->Arg(1)->Arg(20)->UseRealTime();
BENCHMARK(EncodeAndDecode)->Arg(1)->Arg(20);

}  // namespace

}  // namespace drv
