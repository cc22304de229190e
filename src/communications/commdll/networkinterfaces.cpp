#include "communications/commdll/networkinterfaces.h"

#include "base/user.h"
#include "communications/commdll/ipaddress.h"
#include "communications/commdll/settings.h"
#include "platform/sync.h"

namespace drv {

namespace {

constinit platform::Mutex lock;

std::vector<_NetworkAttributes>& Cached() {
    static auto* const cached = new std::vector<_NetworkAttributes>;  // never destroyed, for late statics
    return *cached;
}

}  // namespace

std::vector<_NetworkAttributes> NetworkInterfaces::GetInterfaces() {
    std::lock_guard const hold(lock);
    if (Cached().empty())
        for (auto const& adapter : platform::ListAdapters())
            if (adapter.address != "0.0.0.0" && adapter.mask != "0.0.0.0")
                Cached().push_back({.address = adapter.address, .mask = adapter.mask});
    return Cached();
}

std::vector<_NetworkAttributes> NetworkInterfaces::Refresh() {
    {
        std::lock_guard const hold(lock);
        Cached().clear();
    }
    return GetInterfaces();
}

std::vector<CKString> NetworkInterfaces::GetLocations() {
    auto const domain = User::GetCurrentUsersDomain();
    std::vector<CKString> locations;
    for (auto const& network : GetInterfaces()) {
        platform::SocketAddress const start{
            .family = platform::kIPv4,
            .ipv4 = CIPAddress::GetLong(network.address) & CIPAddress::GetLong(network.mask)};
        locations.push_back(KelvoUtilities::SafeFormatString(u"%s_%s", domain, platform::AddressText(start)));
    }
    return locations;
}

bool NetworkInterfaces::CanUserAccessInternet() {
    auto const& host = GetCommSetting("web-host");
    return !host.empty() && !platform::ResolveHost(host, platform::kIPv4).empty();
}

}  // namespace drv
