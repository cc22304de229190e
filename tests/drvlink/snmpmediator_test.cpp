// Requests and replies over UDP, with a device that has its faults.
#include <gtest/gtest.h>

#include <atomic>

#include "communications/commdll/snmp/mediator.h"
#include "drvlink/support/lasterror.h"
#include "drvlink/support/snmpdevice.h"
#include "drvlink/support/stopwatch.h"
#include "platform/sync.h"

namespace drv {

namespace {

using std::chrono::milliseconds;

constexpr milliseconds kHalf = CSNMPMediator::kReplyTime / 2;  // tells one wait from none, and from two
constexpr milliseconds kLongest = CSNMPMediator::kReplyTime + kHalf;
constexpr char kName[] = "1.3.6.1.2.1.1.5.0";

// The order of the members matters: item lies in list, and request is given list. The device has
// to exist first, because its port, which the system picks when 0 is asked for, is needed here.
struct Exchange {
    explicit Exchange(SnmpDevice const& device, platform::Event const* stop = nullptr) : mediator(stop) {
        EXPECT_GE(mediator.Initialize(u"127.0.0.1", device.Port()), 0);
    }

    std::int32_t Get() { return mediator.Execute(u"127.0.0.1", &request); }

    CSNMPMediator mediator;
    CSimpleOIDList list;
    SimpleOID& item = *list.AddOID(u"1.3.6.1.2.1.1.5.0");
    CSimpleSNMP request{&list};
};

}  // namespace

TEST(SnmpMediator, TakesOnlyTheAnswerOfTheDeviceAsked) {
    struct Case {
        SnmpDevice::Fault fault;
        std::int32_t result;
        std::uint32_t error;
    };
    auto const check = [](Case const& c) {
        SnmpDevice device("127.0.0.1", 0);
        device.values[kName] = SnmpValue::Text("printer");
        device.fault = [&c](SnmpMessage const&) { return c.fault; };
        Exchange exchange(device);
        Stopwatch const watch;
        auto const start = Stopwatch::Clock::now();
        EXPECT_EQ(exchange.Get(), c.result) << c.fault;
        // 14005 is the time-out: then the call must have lasted between a half and one and a half
        // reply times, otherwise less than one.
        bool const hasWaited = c.error == 14005;
        EXPECT_LT(watch.Elapsed(), hasWaited ? kLongest : CSNMPMediator::kReplyTime) << c.fault;
        EXPECT_GT(Stopwatch::Clock::now() - start, hasWaited ? kHalf : kHalf.zero()) << c.fault;
        EXPECT_EQ(TakeLastError(), c.error) << c.fault;
        EXPECT_EQ(exchange.item.text, std::u16string(c.result > 0 ? u"printer" : u"")) << c.fault;
    };
    // The cases run side by side, as each that waits would add a whole reply time. A thread gets
    // its own copies of check and c, and the vector joins them all when it goes.
    std::vector<std::jthread> threads;
    for (auto const& c : {Case{SnmpDevice::kNone, 4, 0}, Case{SnmpDevice::kLate, 4, 0},
                          Case{SnmpDevice::kTwice, 4, 0}, Case{SnmpDevice::kAfterAStranger, 4, 0},
                          Case{SnmpDevice::kCutShort, -1, 14000}, Case{SnmpDevice::kForeignId, 0, 14005},
                          Case{SnmpDevice::kForeignSender, 0, 14005}, Case{SnmpDevice::kSilent, 0, 14005}})
        threads.emplace_back(check, c);
}

TEST(SnmpMediator, ALateReplyIsNotTheAnswerToTheNextRequest) {
    SnmpDevice device("127.0.0.1", 0);
    // Longer than one wait, so the reply to the first request arrives during the second, which the
    // device leaves unanswered. Taking it would give the second call a result above 0.
    device.delay = milliseconds(2100);
    device.values[kName] = SnmpValue::Text("first");
    device.fault = [](SnmpMessage const& request) {
        // Set by the first request to arrive and kept from then on.
        static std::int32_t const first = request.requestId;
        return request.requestId == first ? SnmpDevice::kLate : SnmpDevice::kSilent;
    };
    Exchange exchange(device);
    EXPECT_EQ(exchange.Get(), 0);
    EXPECT_EQ(exchange.Get(), 0);
    EXPECT_EQ(exchange.item.type, kSnmpUnanswered);
}

TEST(SnmpMediator, StopsWaitingWhenTold) {
    platform::Event stop;  // outlives the device, which sets it
    Stopwatch::Clock::time_point stopped;
    SnmpDevice device("127.0.0.1", 0);
    Exchange exchange(device, &stop);
    device.fault = [&](SnmpMessage const&) {
        // Written before the event is set, so the test reads it only after that event has ended
        // the wait.
        stopped = Stopwatch::Clock::now();
        stop.Set();
        return SnmpDevice::kSilent;
    };
    Stopwatch const watch;
    // -1 and not 0, which would mean that no reply came in time.
    EXPECT_EQ(exchange.Get(), -1);
    EXPECT_LT(watch.ElapsedSince(stopped), kAtOnce);
}

TEST(SnmpMediator, SaysWhyNothingWasSent) {
    CSNMPMediator fresh;
    CSimpleOIDList empty;
    CSimpleSNMP request(&empty);
    EXPECT_EQ(fresh.Execute(u"127.0.0.1", &request), -1) << "without Initialize";
    ASSERT_GE(fresh.Initialize(u"0.0.0.0", 161), 0);
    // An empty list leaves nothing to send, which is no failure of the transport: 0 and not -1.
    EXPECT_EQ(fresh.Execute(u"127.0.0.1", &request), 0);
    EXPECT_EQ(TakeLastError(), 14002u);
}

// Many devices at once, of whose answers every third is lost, late, repeated or damaged.
TEST(SnmpMediator, IsNeverStuckAndNeverFooled) {
    constexpr int kThreads = 80, kRequests = 12;  // of one thread's requests, each fault hits one
    std::atomic<int> wrong = 0, answered = 0;
    std::atomic<std::int64_t> slowest = 0;
    {
        std::vector<std::jthread> threads;
        for (int thread = 0; thread < kThreads; ++thread)
            threads.emplace_back([&, thread] {
                SnmpDevice device("127.0.0.1", 0);
                device.delay = milliseconds(2010);
                for (int i = 0; i < kRequests; ++i)
                    device.values["1.3.6.1." + std::to_string(i)] = SnmpValue::Integer(i);
                // count starts at the thread's number, so the devices don't all fail in step.
                device.fault = [count = thread](SnmpMessage const&) mutable {
                    constexpr SnmpDevice::Fault kFaults[] = {SnmpDevice::kSilent, SnmpDevice::kLate,
                                                             SnmpDevice::kTwice, SnmpDevice::kCutShort};
                    // Every third request has a fault, and count / 3 % 4 picks it: in thread 0
                    // request 3 is answered late, 6 twice, 9 cut short and 12 not at all. Of these
                    // only the repeated answer counts, so 9 of 12 succeed.
                    return ++count % 3 ? SnmpDevice::kNone : kFaults[count / 3 % 4];
                };
                CSNMPMediator mediator;
                mediator.Initialize(u"127.0.0.1", device.Port());
                for (int i = 0; i < kRequests; ++i) {
                    // A fresh list for each number: a late reply to the request before, if taken,
                    // would bring i - 1 and be counted as wrong.
                    CSimpleOIDList list;
                    SimpleOID const& item = *list.AddOID(CKString("1.3.6.1." + std::to_string(i)).View());
                    CSimpleSNMP request(&list);
                    Stopwatch const watch;
                    if (mediator.Execute(u"127.0.0.1", &request) > 0) {
                        ++answered;
                        if (item.number != i) ++wrong;
                    }
                    auto const needed = watch.Elapsed().count();
                    // Raises slowest to needed unless another thread has stored more. A failed
                    // exchange reloads most, and the condition is checked again.
                    for (auto most = slowest.load();
                         needed > most && !slowest.compare_exchange_weak(most, needed);) {
                    }
                }
            });
    }
    // The scope above has joined all threads, so the counters are final.
    EXPECT_EQ(wrong, 0);
    EXPECT_GT(answered, kThreads * kRequests / 2) << "three quarters, but for a machine that stands still";
    EXPECT_LT(milliseconds(slowest), kLongest);
}

}  // namespace drv
