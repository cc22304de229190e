#include "communications/commdll/discovery/networksearch.h"

#include <thread>

#include "communications/commdll/snmp/codec.h"
#include "communications/commdll/snmp/mediator.h"
#include "platform/errors.h"

namespace drv {

namespace {

using Clock = std::chrono::steady_clock;

constexpr char kSysObjectId[] = "1.3.6.1.2.1.1.2.0";
constexpr std::chrono::seconds kBroadcastSilence{2};  // after the last new device
constexpr std::size_t kBatch = 128;
constexpr std::chrono::milliseconds kBatchTime{1500};  // for replies, after the batch's last request

bool WaitForReply(CKSocket& socket, Clock::time_point end, platform::Event const& stop) {
    auto const left = std::chrono::ceil<std::chrono::milliseconds>(end - Clock::now());
    return left.count() > 0 && socket.SelectForRead(left, &stop) > 0;
}

std::string CommunityOrDefault(CKString const& community) {
    return community.IsEmpty() ? "public" : community.ToUtf8();
}

// A request for the object identifier, and what a reply says.
struct ModelQuery {
    explicit ModelQuery(std::string const& community) : request(&list, community.c_str(), community.c_str()) {
        list.AddItem(&item);
    }
    bool Read(std::string_view reply, std::int32_t* id = nullptr) {
        item = SimpleOID(item.identifier);  // nothing of the device before
        return request.ParseResponse(reply, id) > 0;
    }
    PrintingDevice Device(CKString const& address, CKString const& mask,
                          PrintingDevice::DiscoveryTypes foundBy) {
        PrintingDevice device;
        device.address = address;
        device.subnetMask = mask;
        device.objectId = item.text;
        device.foundBy = foundBy;
        return device;
    }

    SimpleOID item{CKString(kSysObjectId).View()};
    CSimpleOIDList list{false};
    CSimpleSNMP request;
};

}  // namespace

NetworkBroadcast::NetworkBroadcast(_NetworkAttributes const& network, CKString const& community,
                                   platform::Event const& stop)
    : mask_(network.mask),
      target_(CIPAddress::CreateBroadcastOrMulticast(network.address, network.mask)),
      community_(CommunityOrDefault(community)),
      stop_(stop) {}

std::vector<PrintingDevice> NetworkBroadcast::Ask() {
    std::vector<PrintingDevice> devices;
    ModelQuery query(community_);
    CSNMPMediator mediator(&stop_);
    if (mediator.Initialize("0.0.0.0", mediator.kPort) < 0 ||
        mediator.SendRequest(target_, &query.request) <= 0)
        return devices;
    // Whoever sends anything else, or the same again, can't hold the search up.
    for (auto end = Clock::now() + kBroadcastSilence; WaitForReply(mediator.GetSocket(), end, stop_);) {
        RecvFromInfo datagram;
        if (mediator.GetSocket().RecvFrom(&datagram) < 0 || !query.Read(datagram.Data())) continue;
        auto const sender = datagram.sender.GetAddrStr(nullptr, CIPAddress::kNumericHost);
        if (sender == target_ || !senders_.insert(sender).second) continue;
        devices.push_back(query.Device(sender, mask_, PrintingDevice::kSnmpBroadcast));
        end = Clock::now() + kBroadcastSilence;
    }
    return devices;
}

NetworkSweep::NetworkSweep(_NetworkAttributes const& network, CKString const& community,
                           platform::Event const& stop)
    : mask_(network.mask), community_(CommunityOrDefault(community)), stop_(stop) {
    std::uint32_t first = 0, last = 0;
    if (!CIPAddress::GetBroadcastSweepRange(network.address, network.mask, first, last)) return;
    next_ = platform::SwapByteOrder(first);
    last_ = platform::SwapByteOrder(last);
}

bool NetworkSweep::AskNextBatch(std::vector<PrintingDevice>& answered) {
    answered.clear();
    if (next_ > last_ || stop_.IsSet()) return false;
    // A socket for each batch: replies that come too late go nowhere.
    CKSocket socket;
    std::uint32_t nonBlocking = 1;
    if (!socket.Initialize(platform::kIPv4, platform::kDatagramSocket, platform::kUdp) ||
        socket.Ioctlsocket(platform::kNonBlocking, &nonBlocking) < 0)
        return false;
    open_.clear();
    SendRequests(socket);
    CollectReplies(socket, answered);
    return true;
}

void NetworkSweep::SendRequests(CKSocket& socket) {
    while (open_.size() < kBatch && next_ <= last_ && !stop_.IsSet()) {
        platform::SocketAddress target{.family = platform::kIPv4, .ipv4 = platform::SwapByteOrder(next_)};
        target.SetPort(CSNMPMediator::kPort);
        auto const id = static_cast<std::int32_t>(target.ipv4);
        std::array<std::uint8_t, CKSocket::kLargestDatagram> request;
        auto const length = CSNMPWrapper::BuildGetRequest(request, community_.c_str(), kSysObjectId, id);
        if (length > 0 &&
            socket.SendTo(reinterpret_cast<char const*>(request.data()), length, 0, &target) > 0) {
            open_.insert(id);
        } else if (socket.GetSocketError() == platform::kWouldBlock && !open_.empty()) {
            return;  // it holds all that it can, for hosts that are still being looked for
        } else if (socket.GetSocketError() != platform::kAccessDenied) {
            next_ = last_ + 1;  // nobody there can be asked
            return;
        }  // else it is no host, but the broadcast address of a smaller network
        if ((++next_ & 0xFF) == 0) ++next_;  // a.b.c.0 is no host
        std::this_thread::yield();
    }
}

void NetworkSweep::CollectReplies(CKSocket& socket, std::vector<PrintingDevice>& answered) {
    ModelQuery query(community_);
    auto const end = Clock::now() + kBatchTime;
    while (!open_.empty() && WaitForReply(socket, end, stop_)) {
        RecvFromInfo datagram;
        if (socket.RecvFrom(&datagram) < 0) continue;
        std::int32_t id = 0;
        bool const isValid = query.Read(datagram.Data(), &id);
        if (open_.erase(id) == 0 || !isValid) continue;
        platform::SocketAddress const device{.family = platform::kIPv4,
                                             .ipv4 = static_cast<std::uint32_t>(id)};
        answered.push_back(
            query.Device(CKString(platform::AddressText(device)), mask_, PrintingDevice::kNetworkSweep));
    }
}

}  // namespace drv
