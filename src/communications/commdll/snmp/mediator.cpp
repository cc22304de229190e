#include "communications/commdll/snmp/mediator.h"

#include <algorithm>
#include <utility>

#include "communications/commdll/snmp/codec.h"

namespace drv {

std::int32_t CSNMPMediator::Initialize(CKString const& localAddress, std::int32_t port) {
    port_ = port;
    if (!buffer_) buffer_ = std::make_unique<Buffer>();
    CIPAddress local(localAddress);
    family_ = local.GetAddresFamily();
    if (!socket_.Initialize(family_, platform::kDatagramSocket, platform::kUdp)) return -1;
    if (localAddress.IsBlank()) return 0;
    if (socket_.Bind(local.GetAddrStr(nullptr, CIPAddress::kNumericHost), 0) < 0) return -1;
    int const on = 1;
    return socket_.Setsockopt(platform::kSocketLevel, platform::kAllowBroadcast,
                              reinterpret_cast<char const*>(&on), sizeof on);
}

std::int32_t CSNMPMediator::InitializeFor(CIPAddress const& device) {
    return Initialize(device.GetIPVer() == IP_VERSION_6 ? u"::" : u"0.0.0.0", kPort);
}

std::int32_t CSNMPMediator::Execute(CKString const& address, CUtilBase* request) {
    std::int32_t const sent = SendRequest(address, request);
    return sent > 0 ? GetResponse(request) : sent;
}

std::int32_t CSNMPMediator::SendRequest(CKString const& address, CUtilBase* request) {
    if (!buffer_) return -1;
    CIPAddress device(address, false, stopEvent_);
    if (!device.IsResolved()) return 0;
    if (family_ == platform::kIPv4 && device.GetIPVer() == IP_VERSION_6) {  // the name may have both kinds
        CIPAddress const other(address, true, stopEvent_);
        if (other.IsResolved()) device = other;
    }
    devices_.clear();
    AddDevice(device);
    if (std::exchange(mayHoldOthers_, true)) ClearSocket();
    length_ = std::max(request->BuildRequest(buffer_->data(), buffer_->size()), 0);
    if (length_ == 0) return 0;
    requestId_ = CSNMPWrapper::RequestId({Message(), static_cast<std::size_t>(length_)});
    return socket_.SendTo(Message(), length_, 0, &devices_.front());
}

void CSNMPMediator::SendAgain(CKString const& address) {
    if (length_ == 0) return;
    host_ = address;
    devices_.clear();
    for (auto const& device : CIPAddress::GetAll(address, stopEvent_))
        if (family_ == platform::kIPv6 || device.GetIPVer() == IP_VERSION_4) AddDevice(device);
    for (auto const& device : devices_) socket_.SendTo(Message(), length_, 0, &device);
}

void CSNMPMediator::AddDevice(CIPAddress device) {
    auto& address = devices_.emplace_back(*device.GetSockAddr());
    address.SetPort(static_cast<std::uint16_t>(port_));
    if (family_ == platform::kIPv6) CIPAddress::ConvertToV4MappedAddressIfNeeded(&address);
}

std::int32_t CSNMPMediator::GetResponse(CUtilBase* request, std::chrono::milliseconds time) {
    using Clock = std::chrono::steady_clock;
    if (!buffer_) return -1;
    auto const end = Clock::now() + time;
    for (auto left = time; left >= left.zero();
         left = std::chrono::ceil<std::chrono::milliseconds>(end - Clock::now())) {
        int const ready = socket_.SelectForRead(left, stopEvent_);
        if (ready < 0 || (stopEvent_ && stopEvent_->IsSet())) return -1;
        if (ready == 0) break;
        RecvFromInfo datagram;
        bool const isWhole = socket_.RecvFrom(&datagram) >= 0;
        if (IsAnswer(datagram)) {
            if (devices_.size() > 1) CIPAddress::Prefer(host_, *datagram.sender.GetSockAddr());
            std::int32_t const result = isWhole ? request->ParseResponse(datagram.Data()) : -1;
            mayHoldOthers_ = result <= 0;
            return result;
        }
        CErrorMap::GetInstance().SetErrorCode(0);  // what a stranger sends is no failure
    }
    CErrorMap::GetInstance().SetErrorCode(COMM_ERROR_TIMEOUT);
    return 0;
}

std::int32_t CSNMPMediator::ClearSocket() {
    constexpr std::int32_t kMostCleared = 1000;  // a socket holds fewer: more of them come without an end
    std::int32_t cleared = 0;
    RecvFromInfo datagram;
    while (cleared < kMostCleared && socket_.SelectForRead(std::chrono::milliseconds(0)) > 0 &&
           socket_.RecvFrom(&datagram) >= 0)
        ++cleared;
    return cleared;
}

// Late replies, and those of strangers, aren't answers. What can't be read, but comes from the device, is a
// bad one.
bool CSNMPMediator::IsAnswer(RecvFromInfo& datagram) const {
    auto const* const sender = datagram.sender.GetSockAddr();
    auto const isSender = [&](platform::SocketAddress const& device) { return sender->IsSameHost(device); };
    if (!sender || std::ranges::none_of(devices_, isSender)) return false;
    auto const id = CSNMPWrapper::RequestId(datagram.Data());
    return !id || id == requestId_;
}

}  // namespace drv
