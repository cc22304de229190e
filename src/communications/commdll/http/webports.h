// Tells whether anybody listens where a device has its web pages. Both ports are tried at once and without a
// wait, so the device can be asked in other ways meanwhile. One thread uses an object, for one question.
#pragma once

#include "communications/commdll/ipaddress.h"

namespace drv {

class WebPorts {
public:
    // stop: ends the wait. May be null.
    WebPorts(CKString const& address, platform::Event const* stop) : address_(address), stop_(stop) {}
    ~WebPorts();
    WebPorts(WebPorts const&) = delete;
    WebPorts& operator=(WebPorts const&) = delete;

    void Knock();  // begins; a second time changes nothing
    // Whether one of them accepts a connection within 1.5 seconds of the first Knock. Then it hangs up: some
    // devices serve one connection at a time.
    bool IsOpen();

private:
    using Clock = std::chrono::steady_clock;

    void ConnectTo(CIPAddress device);
    void HangUp();

    CKString address_;
    platform::Event const* stop_;
    std::optional<Clock::time_point> end_;
    std::vector<int> sockets_;  // that haven't been refused
};

}  // namespace drv
