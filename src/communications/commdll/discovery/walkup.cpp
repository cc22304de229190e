#include "communications/commdll/discovery/walkup.h"

#include <charconv>
#include <set>

#include "communications/commdll/discovery/devicediscovery.h"
#include "communications/commdll/socket.h"
#include "platform/session.h"

namespace drv {

namespace {

constexpr std::string_view kPrefix = "kelvo\x01";
constexpr std::size_t kShortestDatagram = 10;
constexpr std::size_t kLongestUserName = 256;
constexpr std::chrono::milliseconds kPortRetry{100};

}  // namespace

std::optional<WalkupType> ReadWalkupType(std::string_view datagram) {
    constexpr std::string_view kOpen = "<type>", kClose = "</type>";
    if (datagram.size() < kShortestDatagram || !datagram.starts_with(kPrefix)) return std::nullopt;
    auto const open = datagram.find(kOpen);
    auto const close = datagram.find(kClose);
    if (open == datagram.npos || close == datagram.npos || close <= open + kOpen.size()) return std::nullopt;
    std::uint32_t type = 0;  // also that of a text that begins with no digit
    auto const end = std::from_chars(datagram.data() + open + kOpen.size(), datagram.data() + close, type);
    if (end.ec == std::errc::result_out_of_range || (type != kWalkupProbe && type != kWalkupInstall))
        return std::nullopt;
    return static_cast<WalkupType>(type);
}

std::string WalkupAnswer(std::string const& userName) {
    CKString const user =
        userName.empty() ? CKString("WalkupInstall") : CKString(userName).Left(kLongestUserName);
    auto answer = KelvoUtilities::SafeFormatString(u"kelvo%hs%hs%i<type>1</type><user>%s</user>%hs", "\x01",
                                                   "\x03", 3, user, "")
                      .ToUtf8();
    return answer += '\0';  // sent too
}

void DeviceDiscovery::StartListeningForWalkup() {
    std::lock_guard const hold(lock_);
    StopListeningForWalkup();
    auto const stop = listenerStop_ = std::make_shared<platform::Event>();
    if (stop_.IsSet()) return;
    Start({[this, stop] { ListenForWalkup(*stop); }}, false);
}

void DeviceDiscovery::StopListeningForWalkup() {
    std::lock_guard const hold(lock_);
    if (listenerStop_) listenerStop_->Set();
}

void DeviceDiscovery::ListenForWalkup(platform::Event const& stop) {
    CKSocket socket;
    if (!socket.Initialize(platform::kIPv4, platform::kDatagramSocket, platform::kUdp)) return;
    // The port may belong to another program, or for a moment still to the listener before this one.
    while (socket.Bind("0.0.0.0", kWalkupPort) < 0)
        if (stop.Wait(kPortRetry)) return;
    std::set<CKString> heard;
    while (socket.SelectForRead(platform::kForever, &stop) > 0) {
        RecvFromInfo datagram;
        if (socket.RecvFrom(&datagram) < 0) continue;
        auto const type = ReadWalkupType(datagram.Data());
        if (!type) continue;

        PrintingDevice device;
        device.address = datagram.sender.GetAddrStr(nullptr, CIPAddress::kNumericHost);
        device.foundBy = PrintingDevice::kWalkup;
        // It is there, whatever was noted before. But one that never answers holds the others up only once.
        if (heard.insert(device.address).second) PrintingDevice::ForgetFailure(device.address);
        if (!ValidateNetworkPrinter(device, stop)) continue;
        std::vector<PrintingDevice> wanted{device};
        models_.ValidateDiscoveredPrintingDevices(wanted);
        if (wanted.empty()) continue;

        if (type == kWalkupProbe) {
            auto const answer = WalkupAnswer(platform::Session::Current().userName);
            datagram.sender.SetPortW(kWalkupPort);
            socket.SendTo(answer.data(), static_cast<int>(answer.size()), 0, datagram.sender.GetSockAddr());
        } else {
            CIPAddress::ConvertIPAddressToDNS(device.address, wanted.front().hostName, &stop);
            SendNotificationsToCallback(DISCOVERY_WALKUP_INSTALL, wanted.front(), stop);
            return;
        }
    }
}

}  // namespace drv
