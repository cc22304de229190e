// Which version of SNMP a device is asked in, and what callers get.
#include "communications/commdll/snmp/transaction.h"

#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <csignal>
#include <thread>

#include "base/registrykey.h"
#include "communications/commdll/settings.h"
#include "communications/commdll/snmp/v3lock.h"
#include "drvlink/support/lasterror.h"
#include "drvlink/support/network.h"
#include "drvlink/support/snmpdevice.h"
#include "drvlink/support/stopwatch.h"
#include "platform/errors.h"

namespace drv {

namespace {

using Clock = std::chrono::steady_clock;
using std::chrono::milliseconds;

constexpr char kObjectId[] = "1.3.6.1.2.1.1.2.0";
constexpr char kAddress[] = "127.0.0.1";
// What GetLongValue gives for an address without an entry, to tell that from a stored
// SNMP_VERSION_UNKNOWN.
constexpr int kNotStored = -1;
constexpr int kSet = 0xa3;

RegistryKey Versions() {
    return {RegistryKey(RegistryRoot::kCurrentUser), u"Software\\Kelvo\\utility\\snmp"};
}

int StoredVersion(CKString const& address = kAddress) { return Versions().GetLongValue(address, kNotStored); }

// In turn: how often it is asked in version 3 depends on how busy the machine is.
std::vector<int> VersionsSeenBy(SnmpDevice const& device) {
    std::vector<int> versions;
    for (auto const& request : device.Requests()) versions.push_back(request.version);
    // Merges only neighbours: 0, 0, 3, 3 becomes 0, 3, while 3, 0, 3 stays and would show a return
    // to version 3. The numbers are those on the wire, where 0 is version 1.
    versions.erase(std::unique(versions.begin(), versions.end()), versions.end());
    return versions;
}

// The agent of net-snmp: a device that speaks version 3, and version 1 for the community "old".
class Agent {
public:
    // Starts snmpd as a child and returns when it has answered. User and passwords come from the
    // settings, where the client finds them too, so both sides agree; earlierStarts is the number
    // of starts it claims to have behind it.
    explicit Agent(std::string const& authentication, int earlierStarts = 0) {
        std::string const boots = "--engineBoots=" + std::to_string(earlierStarts);
        std::string const user = "--createUser=" + GetCommSetting("snmp-v3-user") + " " + authentication +
                                 " " + GetCommSetting("snmp-v3-authentication") + " DES " +
                                 GetCommSetting("snmp-v3-privacy");
        std::string const access = "--rwuser=" + GetCommSetting("snmp-v3-user") + " priv";
        // What it stores belongs to this test, not to the agent of the machine.
        std::string const store = std::string("SNMP_PERSISTENT_DIR=") + std::getenv("DRV_ROOT");
        char const* const environment[] = {"MIBS=", store.c_str(), nullptr};
        process_ = fork();
        if (process_ == 0) {  // nothing here may allocate: another thread may have done so during the fork
            prctl(PR_SET_PDEATHSIG, SIGKILL);  // however the test ends
            // -f keeps snmpd in the foreground, so process_ is the agent itself and not a parent
            // that has ended. -C leaves the machine's configuration out. The engine id is fixed,
            // so agents started one after another look like one device.
            execle("/usr/sbin/snmpd", "snmpd", "-f", "-C", "-Ln", "--rocommunity=old",
                   "--exactEngineID=0x8000000001", "--oldEngineID=0x8000000001", boots.c_str(), user.c_str(),
                   access.c_str(), "--sysobjectid=.1.3.6.1.4.1.32473.2.3",
                   "--override=1.3.6.1.4.1.32473.1 integer -2", "--agentaddress=udp:161,udp6:161", nullptr,
                   environment);
            // Reached only if execle fails; _exit leaves without running the cleanup of the test
            // process, of which this is a copy.
            _exit(1);
        }
        WaitForAnswer();
    }
    ~Agent() {
        kill(process_, SIGKILL);
        // Waiting for the end makes sure that port 161 is free for the next agent or device.
        waitpid(process_, nullptr, 0);
    }

private:
    // A function of its own, since ASSERT_GE and FAIL return and so can't stand in a constructor.
    static void WaitForAnswer() {
        CSNMPMediator mediator;
        ASSERT_GE(mediator.Initialize(u"0.0.0.0", 161), 0);
        CSimpleOIDList list;
        list.AddOID(u"1.3.6.1.2.1.1.2.0");
        CSimpleSNMP question(&list, "old", "old");
        // Asks anew in each try, as a datagram sent before the agent listens is lost: 1000 tries
        // of 20 ms make up to 20 seconds.
        for (int tries = 0; tries < 1000; ++tries) {
            mediator.SendRequest(kAddress, &question);
            if (mediator.GetSocket().SelectForRead(milliseconds(20)) > 0) return;
        }
        FAIL() << "The agent doesn't start.";
    }

    pid_t process_;
};

}  // namespace

class SnmpTransaction : public PrivateNetwork {
protected:
    SimpleOID oid_{u"1.3.6.1.2.1.1.2.0"};
};

TEST_F(SnmpTransaction, RemembersTheVersionThatAnswered) {
    SnmpDevice device;
    device.values[kObjectId] = SnmpValue::Identifier("1.3.6.1.4.1.32473.2.3");
    CSNMPTransaction transaction;
    transaction.ClearSnmpVersion(kAddress);
    EXPECT_EQ(StoredVersion(), kNotStored) << "there was nothing to forget";
    EXPECT_EQ(transaction.ExecuteOneOID(kAddress, &oid_), 1);
    EXPECT_EQ(oid_.text, std::u16string(u"1.3.6.1.4.1.32473.2.3"));
    EXPECT_EQ(StoredVersion(), SNMP_V1);
    transaction.ClearSnmpVersion(kAddress);
    EXPECT_EQ(StoredVersion(), SNMP_VERSION_UNKNOWN);
}

TEST_F(SnmpTransaction, KnowsTheVersionOfItsDeviceWhileOthersAskTheirs) {
    SnmpDevice device;
    device.values[kObjectId] = SnmpValue::Integer(1);
    CSNMPTransaction transaction;
    EXPECT_EQ(transaction.ExecuteOneOID(kAddress, &oid_), 1);
    // Stands for another process that changes the stored entry. The transaction has found its
    // version already and must keep to it, even when another object is then initialised for a
    // different device.
    Versions().SetLongValue(kAddress, SNMP_V3_MD5);
    CSNMPTransaction().initialize("10.0.0.3", "public", "public");
    EXPECT_EQ(transaction.ExecuteOneOID(kAddress, &oid_), 1);
    EXPECT_EQ(VersionsSeenBy(device), std::vector{0});
}

TEST_F(SnmpTransaction, AnAnswerWithoutAValueEndsTheSearch) {
    SnmpDevice device;
    // An empty value is an answer all the same: the call fails, but the version is known and
    // stored, so version 3 isn't tried.
    device.values[kObjectId] = SnmpValue();
    CSNMPTransaction transaction;
    EXPECT_EQ(transaction.ExecuteOneOID(kAddress, &oid_), 0);
    EXPECT_EQ(TakeLastError(), 14000u);
    EXPECT_EQ(StoredVersion(), SNMP_V1);
    EXPECT_EQ(transaction.ExecuteGetNextOID(kAddress, nullptr, &oid_), 0) << "the end of a walk";
    EXPECT_EQ(TakeLastError(), 14000u);
    EXPECT_EQ(VersionsSeenBy(device), std::vector{0});
}

TEST_F(SnmpTransaction, AsksAgainWhenADatagramIsLostButSetsOnce) {
    SnmpDevice device;
    device.values[kObjectId] = SnmpValue::Integer(1);
    int arrived = 0;
    device.fault = [&arrived](SnmpMessage const& request) {
        // Loses the odd ones in version 1: of the get, request 1 is lost and 2 answered, of the
        // get-next 3 and 4 likewise. The set is number 5 and lost, and as a repeat could set the
        // value twice, it isn't sent again.
        return request.version == 0 && ++arrived % 2 ? SnmpDevice::kSilent : SnmpDevice::kNone;
    };
    CSNMPTransaction transaction;
    SimpleOID next(u"1.3.6.1.2.1.1.2");
    EXPECT_EQ(transaction.ExecuteOneOID(kAddress, &oid_), 1);
    EXPECT_EQ(transaction.ExecuteGetNextOID(kAddress, nullptr, &next), 1);
    EXPECT_EQ(transaction.ExecuteSetOneOID(kAddress, &oid_), 0);
    auto const requests = device.Requests();
    EXPECT_EQ(std::ranges::count(requests, kSet, &SnmpMessage::kind), 1);
}

TEST_F(SnmpTransaction, ReachesADeviceWhoseFirstAddressIsDead) {
    NameNeighbourTwice();
    std::unique_ptr<SnmpDevice> device;
    OnNeighbour([&] { device = std::make_unique<SnmpDevice>(); });
    device->values[kObjectId] = SnmpValue::Integer(1);
    CSNMPTransaction transaction;
    // A question may go to both addresses. A set is sent once, so the next line works only because
    // the address that answered has been remembered.
    EXPECT_EQ(transaction.ExecuteOneOID("printer", &oid_), 1);
    EXPECT_EQ(transaction.ExecuteSetOneOID("printer", &oid_), 1) << "now its address is known";
}

TEST_F(SnmpTransaction, FollowsADeviceToAnotherAddressOfItsName) {
    CSNMPTransaction transaction;
    for (std::string const address : {"10.0.0.7", "10.0.0.8"}) {
        SetHosts(address + " printer\n");
        SnmpDevice device(address);
        device.values[kObjectId] = SnmpValue::Integer(1);
        bool isFound = false;
        // The old address may still be remembered after the name has moved, so it can take more
        // than one try.
        for (int tries = 0; tries < 10 && !isFound; ++tries) isFound = transaction.IsDeviceThere("printer");
        EXPECT_TRUE(isFound) << address;
    }
}

TEST_F(SnmpTransaction, SetsOnceInVersion3Too) {
    SnmpDevice device;
    device.hasVersion3 = true;
    device.fault = [&device](SnmpMessage const&) {  // who it is, and nothing else
        // The current request is counted already, so 1 is the one that asks who the device is; the
        // set comes second and stays unanswered.
        return device.Requests().size() == 1 ? SnmpDevice::kNone : SnmpDevice::kSilent;
    };
    platform::Event stop;
    std::jthread const stopper([&stop] {
        std::this_thread::sleep_for(milliseconds(1500));  // a question would have been sent again
        stop.Set();
    });
    CKlvSNMPV3 session(&stop);
    ASSERT_TRUE(session.initialize(SNMP_V3_SHA));
    EXPECT_FALSE(session.setOneOID(kAddress, &oid_));
    EXPECT_EQ(device.Requests().size(), 2u);
}

TEST_F(SnmpTransaction, ASilentDeviceIsAskedInAllVersions) {
    SnmpDevice device;
    device.fault = [](SnmpMessage const&) { return SnmpDevice::kSilent; };
    CSNMPTransaction transaction;
    Stopwatch const watch;
    EXPECT_EQ(transaction.ExecuteOneOID(kAddress, &oid_), 0);
    EXPECT_LT(watch.Elapsed(), CSNMPMediator::kReplyTime * 2) << "in both at the same time";
    EXPECT_EQ(TakeLastError(), 14005u);
    EXPECT_EQ(StoredVersion(), kNotStored);
    EXPECT_EQ(VersionsSeenBy(device), (std::vector{0, 3}));
}

TEST_F(SnmpTransaction, AVersionThatIsNoLongerSpokenIsTriedFirstAndOnce) {
    SnmpDevice device;
    device.values[kObjectId] = SnmpValue::Integer(1);
    Versions().SetLongValue(kAddress, SNMP_V3_MD5);
    CSNMPTransaction transaction;
    EXPECT_EQ(transaction.ExecuteOneOID(kAddress, &oid_), 1);
    EXPECT_EQ(VersionsSeenBy(device), (std::vector{3, 0}));
    EXPECT_EQ(StoredVersion(), SNMP_V1);
}

TEST_F(SnmpTransaction, StopsAtOnceWhenTold) {
    // The device is asked twice in version 1, then in version 3: twice who it is, and for the value.
    auto const stopAt = [](std::size_t last) {
        // An address for each thread, ending in 2, 4, 5 and 6, keeps the devices and their stored
        // versions apart.
        std::string const address = "10.0.0." + std::to_string(1 + last);
        platform::Event stop;
        SnmpDevice device(address);
        Clock::time_point stopped;
        device.hasVersion3 = true;
        device.fault = [&](SnmpMessage const& request) {
            // Request number last sets the event and stays unanswered. Before it version 1 meets
            // silence, which leads on to version 3, and version 3 gets answers, so that the search
            // comes as far as that request.
            if (device.Requests().size() == last) {
                stopped = Clock::now();
                stop.Set();
                return SnmpDevice::kSilent;
            }
            return request.version == 0 ? SnmpDevice::kSilent : SnmpDevice::kNone;
        };
        CSNMPTransaction transaction(&stop);
        SimpleOID oid(u"1.3.6.1.2.1.1.2.0");
        Stopwatch const watch;
        EXPECT_EQ(transaction.ExecuteOneOID(address, &oid), 0);
        EXPECT_LT(watch.ElapsedSince(stopped), kAtOnce) << "at request " << last;
        // The event is still set, so this call must fail without sending anything: the count stays
        // at last.
        EXPECT_EQ(transaction.ExecuteOneOID(address, &oid), 0);
        EXPECT_EQ(device.Requests().size(), last);
    };
    std::vector<std::jthread> threads;
    for (std::size_t const last : {1, 3, 4, 5}) threads.emplace_back(stopAt, last);
}

TEST_F(SnmpTransaction, StopsWhileOthersAskInVersion3) {
    Version3Lock const others(nullptr);
    ASSERT_TRUE(others.IsOwned());
    platform::Event stop;
    std::atomic<Clock::time_point> stopped;
    std::jthread const stopper([&] {
        std::this_thread::sleep_for(milliseconds(100));
        // Comes before Set, as the main thread reads it once the event has ended its wait.
        stopped = Clock::now();
        stop.Set();
    });
    Stopwatch const watch;
    EXPECT_FALSE(Version3Lock(&stop).IsOwned());
    EXPECT_LT(watch.ElapsedSince(stopped), kAtOnce);
}

TEST_F(SnmpTransaction, UsesTheCommunitiesGivenLast) {
    SnmpDevice device;
    device.values[kObjectId] = SnmpValue::Integer(1);
    CSNMPTransaction transaction;
    EXPECT_EQ(transaction.ExecuteOneOID(kAddress, &oid_), 1);
    EXPECT_TRUE(transaction.initialize("reader", "writer"));
    // A call with an empty or missing name is refused as a whole: the two names given before stay
    // in force, as reader and writer in the list below show.
    EXPECT_FALSE(transaction.initialize("other", ""));
    EXPECT_FALSE(transaction.initialize(nullptr, "other"));
    EXPECT_EQ(transaction.ExecuteOneOID(kAddress, &oid_), 1);
    EXPECT_EQ(transaction.ExecuteSetOneOID(kAddress, &oid_), 1);
    EXPECT_EQ(CSNMPTransaction(nullptr, "office").ExecuteOneOID(kAddress, &oid_), 1);
    // Typed, so that two texts are meant and not a null of another kind; missing names fall back
    // to public.
    char const* const missing = nullptr;
    EXPECT_EQ(CSNMPTransaction(missing, missing).ExecuteOneOID(kAddress, &oid_), 1);
    std::vector<std::string> communities;
    for (auto const& request : device.Requests()) communities.push_back(request.community);
    EXPECT_EQ(communities, (std::vector<std::string>{"public", "reader", "writer", "office", "public"}));
}

TEST_F(SnmpTransaction, FillsTheCallersOwnRecords) {
    SnmpDevice device;
    device.values = {{"1.3.6.1.1", SnmpValue::Text("printer")}, {"1.3.6.1.2", SnmpValue::Integer(-2)}};
    CSNMPTransaction transaction;
    // The dots show what is touched: with room for 5, four letters and a zero are written, and the
    // sixth place keeps its dot.
    char16_t text[] = u"........";
    std::int32_t number = 0;
    OIDMultiValuePair::Entry entries[] = {{5, u"1.3.6.1.1", text, nullptr},
                                          {0, u"1.3.6.1.2", nullptr, &number}};
    OIDMultiValuePair pairs{entries, 2};
    EXPECT_EQ(transaction.ExecuteMultOID(kAddress, &pairs), 1);
    EXPECT_EQ(std::u16string(text, 6), std::u16string(u"prin\0.", 6));
    EXPECT_EQ(number, -2);

    SimpleOID records[] = {SimpleOID(u"1.3.6.1.2"), SimpleOID(u"1.3.6.1.1")};
    MultiSimpleObject objects{records, 2};
    EXPECT_EQ(transaction.ExecuteMultOID(kAddress, &objects), 1);
    EXPECT_EQ(records[1].text, std::u16string(u"printer"));
    // Neither a missing list nor a blank address leads to a request, so the count below stays at
    // 2.
    EXPECT_EQ(transaction.ExecuteMultOID(kAddress, static_cast<CSimpleOIDList*>(nullptr)), 0);
    EXPECT_EQ(transaction.ExecuteOneOID(" ", records), 0);
    EXPECT_EQ(device.Requests().size(), 2u) << "a list is one exchange";
}

TEST_F(SnmpTransaction, WalksOneColumnToItsEnd) {
    SnmpDevice device;
    for (char const* identifier : {"1.3.6.1.9.1", "1.3.6.1.9.2", "1.3.6.1.9.10.1", "1.3.6.1.90.1"})
        device.values[identifier] = SnmpValue::Integer(1);
    std::atomic<SnmpDevice::Fault> fault = SnmpDevice::kNone;
    device.fault = [&](SnmpMessage const&) { return fault.load(); };
    // The walk has to pass over this one and go on: it finds 9.1, 9.2 and 9.10.1. Then 90.1 ends
    // it, as it isn't below 9 though its text begins alike.
    device.values["1.3.6.1.9.3"] = SnmpValue::Integer(0x0a000001, 0x40);  // an address, which no item holds
    CSNMPTransaction transaction;
    CSimpleOIDList list;
    EXPECT_EQ(transaction.ExecuteGetMultiNextOID(kAddress, u"1.3.6.1.9", &list), 1);
    ASSERT_EQ(list.GetSize(), 3u);
    EXPECT_EQ(list[2]->identifier, std::u16string(u"1.3.6.1.9.10.1"));
    EXPECT_EQ(transaction.ExecuteGetMultiNextOID(kAddress, u"1.3.6.1.90", &list), 1);
    EXPECT_EQ(TakeLastError(), 0u) << "the device's last object isn't a failure";
    EXPECT_EQ(transaction.ExecuteGetMultiNextOID(kAddress, u"1.3.6.1.90.1", &list), 0);
    EXPECT_EQ(TakeLastError(), 0u) << "there is none";

    // The device now answers with the identifier it was asked about. A walk that didn't notice
    // would never end.
    fault = SnmpDevice::kSameIdentifier;
    EXPECT_EQ(transaction.ExecuteGetMultiNextOID(kAddress, u"1.3.6.1.9.1", &list), 0);
    EXPECT_EQ(TakeLastError(), 14000u) << "a device that never moves on";
}

TEST_F(SnmpTransaction, AWalkThatBreaksOffFails) {
    SnmpDevice device;
    for (char const* identifier : {"1.3.6.1.9.1", "1.3.6.1.9.2"})
        device.values[identifier] = SnmpValue::Integer(1);
    device.fault = [](SnmpMessage const& request) {
        // The request that starts from 9.1 is the walk's second. Its damaged reply makes the whole
        // call fail, though one value has come.
        return request.items[0].first == "1.3.6.1.9.1" ? SnmpDevice::kCutShort : SnmpDevice::kNone;
    };
    CSNMPTransaction transaction;
    CSimpleOIDList list;
    EXPECT_EQ(transaction.ExecuteGetMultiNextOID(kAddress, u"1.3.6.1.9", &list), 0);
    EXPECT_EQ(TakeLastError(), 14000u);
}

TEST_F(SnmpTransaction, FindsBothVariantsOfVersion3) {
    for (auto const& [authentication, version] : {std::pair{"SHA", SNMP_V3_SHA}, {"MD5", SNMP_V3_MD5}}) {
        CKString const address = version == SNMP_V3_SHA ? "10.0.0.2" : "10.0.0.3";
        Agent const agent(authentication);
        // It asks with the community public, which this agent doesn't know, so version 1 gets no
        // answer and the search has to go on to version 3.
        CSNMPTransaction transaction;
        EXPECT_EQ(transaction.ExecuteOneOID(address, &oid_), 1);
        EXPECT_EQ(oid_.text, std::u16string(u"1.3.6.1.4.1.32473.2.3"));
        EXPECT_EQ(StoredVersion(address), version);

        Stopwatch const watch;
        CSNMPTransaction later;
        EXPECT_EQ(later.ExecuteOneOID(address, &oid_), 1);
        EXPECT_LT(watch.Elapsed(), CSNMPMediator::kReplyTime) << "version 1 isn't tried again";
    }
}

TEST_F(SnmpTransaction, CarriesAllKindsOfRequestsInVersion3) {
    Agent const agent("SHA");
    Versions().SetLongValue(kAddress, SNMP_V3_SHA);
    CSNMPTransaction transaction;
    CSimpleOIDList list;
    list.AddOID(u"1.3.6.1.2.1.1.5.0");
    list.AddOID(u"1.3.6.1.4.1.32473.1");
    // The agent has no such object. In a list this only leaves the item with the type null while
    // the others are filled; asked for alone, it makes the call fail.
    list.AddOID(u"1.3.6.1.4.1.32473.99");
    list[0]->type = kSnmpOctetString;
    list[0]->SetText(u"Büro");
    EXPECT_EQ(transaction.ExecuteSetOneOID(kAddress, list[0]), 1);
    // Emptied so that the text below is the agent's and not what was set here.
    list[0]->SetText(u"");
    EXPECT_EQ(transaction.ExecuteMultOID(kAddress, &list), 1);
    EXPECT_EQ(list[0]->text, std::u16string(u"Büro"));
    EXPECT_EQ(list[1]->number, -2);
    EXPECT_EQ(list[2]->type, kSnmpNull);

    SimpleOID next;
    EXPECT_EQ(transaction.ExecuteGetNextOID(kAddress, u"1.3.6.1.2.1.1.4", &next), 1);
    EXPECT_EQ(next.identifier, std::u16string(u"1.3.6.1.2.1.1.4.0"));
    EXPECT_EQ(transaction.ExecuteOneOID(kAddress, list[2]), 0) << "no such object";
    EXPECT_EQ(TakeLastError(), 14000u);
    list.RemoveAll();
    // Nothing follows this subtree, so the walk meets the end of all objects and not an identifier
    // outside. Both are a normal end.
    EXPECT_EQ(transaction.ExecuteGetMultiNextOID(kAddress, u"1.3.6.1.6.3.16.1.5", &list), 1);
    EXPECT_EQ(TakeLastError(), 0u) << "behind the agent's last object";
}

TEST_F(SnmpTransaction, ReachesADeviceThatHasForgottenHowOftenItStarted) {
    Versions().SetLongValue(kAddress, SNMP_V3_SHA);
    CSNMPTransaction transaction;
    // Both agents have the same engine id, but the second claims fewer starts than the client has
    // noted. Requests with the noted count fall outside its time window, so the client must take
    // over the lower one.
    for (int const earlierStarts : {7, 0}) {
        Agent const agent("SHA", earlierStarts);
        EXPECT_EQ(transaction.ExecuteOneOID(kAddress, &oid_), 1) << earlierStarts;
    }
}

TEST_F(SnmpTransaction, Version3SaysWhyItFailed) {
    CKlvSNMPV3 session;
    EXPECT_FALSE(session.getOneOID(kAddress, &oid_)) << "not initialised";
    ASSERT_TRUE(session.initialize(SNMP_V3_SHA));
    SimpleOID noIdentifier(u"1.3.x");
    EXPECT_FALSE(session.getOneOID(kAddress, &noIdentifier));
    EXPECT_EQ(session.getLastStatus(), NETSNMP_ERROR);
    // No agent runs yet, so silence is the expected result; this has to come before the agent is
    // made below.
    EXPECT_FALSE(session.getOneOID(kAddress, &oid_));
    EXPECT_EQ(session.getLastStatus(), NETSNMP_TIMEOUT);
    {
        rlimit few{};
        getrlimit(RLIMIT_NOFILE, &few);
        // Only the soft limit falls to 0. The hard one stays, so that the process may go back to
        // usual afterwards. exchange returns the old pair while few becomes the new one.
        rlimit const usual = std::exchange(few, {0, few.rlim_max});
        setrlimit(RLIMIT_NOFILE, &few);
        EXPECT_FALSE(session.getOneOID(kAddress, &oid_)) << "the process may open no socket";
        EXPECT_EQ(session.getLastStatus(), NETSNMP_ERROR);
        setrlimit(RLIMIT_NOFILE, &usual);
    }
    EXPECT_FALSE(session.getOneOID("192.0.2.1", &oid_)) << "no way leads there";
    EXPECT_EQ(session.getLastStatus(), NETSNMP_ERROR);
    // The net-snmp library can take a path for a local socket, so this must end in an error.
    EXPECT_FALSE(session.getOneOID("/tmp/socket", &oid_)) << "an address is never a file";
    EXPECT_EQ(session.getLastStatus(), NETSNMP_ERROR);

    Agent const agent("SHA");
    SimpleOID readOnly(u"1.3.6.1.2.1.1.3.0");
    CSimpleOIDList list(false);
    for (int i = 0; i < 2; ++i) list.AddItem(&readOnly);
    testing::internal::CaptureStderr();
    EXPECT_FALSE(session.setOneOID(kAddress, &readOnly));
    EXPECT_FALSE(session.setMultipleOIDs(kAddress, &list));
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "") << "that stream is the host's";
    EXPECT_EQ(session.getLastStatus(), NETSNMP_ERROR);
    EXPECT_TRUE(session.getNextOID(kAddress, &oid_));
    EXPECT_EQ(oid_.identifier, std::u16string(u"1.3.6.1.2.1.1.3.0"));
    EXPECT_EQ(session.getLastStatus(), NETSNMP_SUCCESS);
}

TEST_F(SnmpTransaction, Version3GivesUpWhateverComesBack) {
    CKlvSNMPV3 session;
    ASSERT_TRUE(session.initialize(SNMP_V3_SHA));
    {
        SnmpDevice device;
        // The device turns each request down because of its clock. Correcting the clock and asking
        // again has to end at some point, with an error and not a time-out.
        device.hasVersion3 = true;
        EXPECT_FALSE(session.getOneOID(kAddress, &oid_)) << "the clock is never right";
        EXPECT_EQ(session.getLastStatus(), NETSNMP_ERROR);
    }
    int const socket = platform::OpenSocket(platform::kIPv4, platform::kDatagramSocket, 0);
    // The device of the block above is gone by now, so port 161 can be bound here.
    auto place = *platform::AddressFromText(kAddress);
    place.SetPort(161);
    ASSERT_EQ(platform::BindSocket(socket, place), 0);
    platform::Event end;
    std::jthread talker([&] {
        char question[2048];
        platform::SocketAddress asker;
        platform::ReceiveFrom(socket, question, asker);
        // Sends rubbish every 100 ms. If each datagram began the wait anew, the call would never
        // end, so the time has to run on regardless.
        while (!end.Wait(milliseconds(100)))
            platform::SendTo(socket, std::string_view("no answer"), 0, asker);
    });
    Stopwatch const watch;
    EXPECT_FALSE(session.getOneOID(kAddress, &oid_));
    EXPECT_LT(watch.Elapsed(), milliseconds(7500)) << "three waits take six seconds";
    EXPECT_EQ(session.getLastStatus(), NETSNMP_TIMEOUT);
    // Ends the talker's loop, without which join would wait for ever; the socket is closed only
    // when the thread no longer uses it.
    end.Set();
    talker.join();
    platform::CloseSocket(socket);
}

TEST_F(SnmpTransaction, KeepsDevicesAndThreadsApart) {
    Agent const agent("SHA");  // 10.0.0.2 has been found to speak version 3, 10.0.0.3 version 1
    Versions().SetLongValue("10.0.0.2", SNMP_V3_SHA);
    Versions().SetLongValue("10.0.0.3", SNMP_V1);
    std::vector<std::jthread> threads;
    for (int i = 0; i < 8; ++i)
        threads.emplace_back([] {
            CSNMPTransaction transaction("old", "old");
            for (CKString const address : {"10.0.0.2", "10.0.0.3", "10.0.0.2", "10.0.0.3"}) {
                SimpleOID oid(u"1.3.6.1.2.1.1.2.0");
                Stopwatch const watch;
                EXPECT_EQ(transaction.ExecuteOneOID(address, &oid), 1);
                EXPECT_LT(watch.Elapsed(), CSNMPMediator::kReplyTime) << "nothing is asked twice";
            }
        });
    threads.clear();
    EXPECT_EQ(StoredVersion("10.0.0.2"), SNMP_V3_SHA);
    EXPECT_EQ(StoredVersion("10.0.0.3"), SNMP_V1);
}

TEST_F(SnmpTransaction, ALentTransportCarriesVersion1Only) {
    SetHosts("::1 printer\n127.0.0.1 printer\n");
    Agent const agent("SHA");
    CSNMPMediator lent;
    ASSERT_GE(lent.Initialize(u"0.0.0.0", 161), 0);
    CSNMPTransaction transaction(&lent);
    EXPECT_TRUE(transaction.initialize("old", "old"));
    EXPECT_EQ(transaction.ExecuteOneOID("printer", &oid_), 1);
    EXPECT_EQ(StoredVersion("printer"), SNMP_V1);
    EXPECT_EQ(transaction.ExecuteOneOID("::1", &oid_), 1);
    EXPECT_EQ(StoredVersion("::1"), SNMP_V3_SHA);
}

TEST_F(SnmpTransaction, LooksAnUnknownNameUpOnce) {
    SilenceNameServer();
    Stopwatch const watch;
    CSNMPTransaction transaction;
    EXPECT_EQ(transaction.ExecuteOneOID("printer.example.com", &oid_), 0);
    // One lookup without an answer must fit in here. The error then tells of the name and not of a
    // silent device.
    EXPECT_LT(watch.Elapsed(), milliseconds(1900));
    EXPECT_EQ(TakeLastError(), platform::kHostNotFound);
}

TEST_F(SnmpTransaction, ReachesIPv4AndIPv6Devices) {
    Agent const agent("SHA");
    CSNMPTransaction transaction("old", "old");
    // One transaction goes from IPv4 to IPv6 and back, so it can't simply keep the socket of the
    // address before.
    for (CKString const address : {"127.0.0.1", "::1", "127.0.0.1"})
        EXPECT_EQ(transaction.ExecuteOneOID(address, &oid_), 1) << address.ToUtf8();
    // With these names version 1 stays unanswered, so the answer must come in version 3, over IPv6
    // as well.
    transaction.setCommunityNames("unknown", "unknown");
    EXPECT_EQ(transaction.ExecuteOneOID("::1", &oid_), 1) << "version 3";
}

}  // namespace drv
