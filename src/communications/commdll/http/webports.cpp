#include "communications/commdll/http/webports.h"

namespace drv {

WebPorts::~WebPorts() { HangUp(); }

void WebPorts::HangUp() {
    for (int const socket : sockets_) platform::CloseSocket(socket);
    sockets_.clear();
}

void WebPorts::Knock() {
    constexpr std::chrono::milliseconds kPatience{1500};  // a lost packet is sent again after a second
    if (end_) return;
    end_ = Clock::now() + kPatience;
    for (auto const& device : CIPAddress::GetAll(address_, stop_)) ConnectTo(device);
}

void WebPorts::ConnectTo(CIPAddress device) {
    for (std::uint16_t const port : {443, 80}) {
        int const socket =
            platform::OpenSocket(device.GetAddresFamily(), platform::kStreamSocket, platform::kTcp);
        if (socket == platform::kNoSocket) return;
        sockets_.push_back(socket);
        std::uint32_t nonBlocking = 1;
        platform::ControlSocket(socket, platform::kNonBlocking, nonBlocking);
        device.SetPortW(port);
        platform::ConnectSocket(socket, *device.GetSockAddr());
    }
}

bool WebPorts::IsOpen() {
    Knock();
    while (!sockets_.empty()) {
        std::vector<platform::SocketWait> waits{{stop_ ? stop_->GetDescriptor() : platform::kNoSocket}};
        for (int const socket : sockets_) waits.push_back({.socket = socket, .forWriting = true});
        auto const left = std::chrono::ceil<std::chrono::milliseconds>(*end_ - Clock::now());
        if (platform::WaitForSockets(waits, std::max(left, left.zero())) <= 0 || waits[0].ready) return false;
        for (auto const& wait : waits) {
            if (!wait.ready) continue;
            if (platform::IsConnected(wait.socket)) {
                HangUp();
                return true;
            }
            platform::CloseSocket(wait.socket);
            std::erase(sockets_, wait.socket);
        }
    }
    return false;
}

}  // namespace drv
