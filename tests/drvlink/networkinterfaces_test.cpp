/*
 * Checks how the network interfaces of a machine are listed, named and refreshed, in a private
 * network whose adapters the tests set up with shell commands. GetInterfaces gives a kept list
 * until Refresh reads the adapters anew.
 */
#include "communications/commdll/networkinterfaces.h"

#include <gtest/gtest.h>

#include <fstream>
#include <thread>

#include "base/user.h"
#include "drvlink/support/network.h"
#include "platform/files.h"

namespace drv {

using Interfaces = PrivateNetwork;

TEST_F(Interfaces, AreTheFirstAddressesOfAdaptersInUse) {
    Run("ip addr add 192.168.7.20/24 dev d0 label d0:1 && ip addr add 172.16.5.4/12 dev d1");
    auto const networks = NetworkInterfaces::GetInterfaces();
    ASSERT_EQ(networks.size(), 2u) << "without the loopback and the second address of d0";
    EXPECT_EQ(networks[0].address, "172.16.5.4");
    EXPECT_EQ(networks[0].mask, "255.240.0.0");
    EXPECT_EQ(networks[1].address, "10.0.0.1");
    EXPECT_EQ(networks[1].mask, "255.255.252.0");
    auto const domain = User::GetCurrentUsersDomain();
    EXPECT_EQ(NetworkInterfaces::GetLocations(),
              (std::vector<CKString>{domain + "_172.16.0.0", domain + "_10.0.0.0"}));

    Run("ip link set d1 down");
    EXPECT_EQ(NetworkInterfaces::GetInterfaces().size(), 2u) << "kept";
    // Tries for about ten seconds at most, 1000 times 10 ms.
    for (int i = 0; i < 1000 && !NetworkInterfaces::Refresh().empty(); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));  // d0 hears of it a moment later
    EXPECT_TRUE(NetworkInterfaces::GetInterfaces().empty()) << "d0 leads nowhere";
}

TEST_F(Interfaces, TellWhetherTheInternetIsThere) {
    std::ofstream(platform::StateFolder() / "drvlink.ini") << "web-host = www.maker.example\n";
    // No host of that name can be found until SetHosts names one.
    EXPECT_FALSE(NetworkInterfaces::CanUserAccessInternet());
    SetHosts("192.0.2.1 www.maker.example\n");
    EXPECT_TRUE(NetworkInterfaces::CanUserAccessInternet());
}

}  // namespace drv
