/*
 * Moves the test process into network and mount namespaces of its own and builds a pair of linked
 * virtual adapters there with ip commands. SetUp has to come first. Until the first OnNeighbour
 * both ends lie in one namespace; then d1 goes to a second one, which the descriptor `neighbour`
 * stands for from then on.
 */
#include "drvlink/support/network.h"

#include <fcntl.h>
#include <sched.h>
#include <sys/mount.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <thread>

#include "platform/network.h"

namespace drv {

namespace {

int neighbour = -1;  // its network namespace

// The system connects the two ends in its own time. What is sent before that is lost.
constexpr char const* kWaitForLink =
    "timeout 60 sh -c \"until ip link show d0 | grep -q 'state UP'; do sleep 0.01; done\"";

void Write(char const* path, std::string const& text) { std::ofstream(path) << text; }

// Without the rights for the first way, a user namespace makes the process root in there. The ids
// are read beforehand, since they mean nothing inside until the maps are written, and the kernel
// takes an ordinary user's gid_map only after setgroups is denied.
bool EnterNamespaces() {
    if (unshare(CLONE_NEWNET | CLONE_NEWNS) == 0) return true;
    std::string const user = std::to_string(getuid()), group = std::to_string(getgid());
    if (unshare(CLONE_NEWUSER | CLONE_NEWNET | CLONE_NEWNS) != 0) return false;
    Write("/proc/self/setgroups", "deny");
    Write("/proc/self/uid_map", "0 " + user + " 1");
    Write("/proc/self/gid_map", "0 " + group + " 1");
    return true;
}

}  // namespace

void PrivateNetwork::Run(std::string const& command) {
    ASSERT_EQ(std::system(command.c_str()), 0) << command;
}

void PrivateNetwork::SetUp() {
    neighbour = -1;
    if (!EnterNamespaces()) GTEST_SKIP() << "This machine allows no network namespace.";
    // Keeps later bind mounts from spreading to the machine's own mounts.
    if (mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0)
        GTEST_SKIP() << "This machine allows a test no mounts of its own.";
    Run("ip link set lo up && ip link add d0 type veth peer name d1 && ip addr add 10.0.0.1/22 brd + dev d0 "
        "&& ip link set d0 up && ip link set d1 up && ip route add local 10.0.0.0/22 dev lo");
    Run(kWaitForLink);
    Write("/proc/sys/net/ipv4/ping_group_range", "0 0");
}

// A network namespace belongs to a thread, so the action gets a thread of its own and the caller
// stays where it is.
void PrivateNetwork::OnNeighbour(std::function<void()> const& action) {
    auto const act = [&action] {
        ASSERT_EQ(setns(neighbour, CLONE_NEWNET), 0);
        action();
    };
    if (neighbour < 0) {
        // The open descriptor keeps the namespace alive after this thread. It has no O_CLOEXEC, so
        // that ip inherits it and finds it under /proc/self/fd.
        std::thread([] {
            ASSERT_EQ(unshare(CLONE_NEWNET), 0);
            neighbour = open("/proc/thread-self/ns/net", O_RDONLY);
        }).join();
        Run("ip route del local 10.0.0.0/22 dev lo && ip link set d1 netns /proc/self/fd/" +
            std::to_string(neighbour));
        OnNeighbour([] { Run("ip addr add 10.0.0.7/22 brd + dev d1 && ip link set d1 up"); });
        Run(kWaitForLink);
    }
    std::thread(act).join();
}

void PrivateNetwork::SetHosts(std::string const& lines) {
    auto const hosts = std::filesystem::path(std::getenv("DRV_ROOT")) / "hosts";
    bool const isMounted = std::filesystem::exists(hosts);
    Write(hosts.c_str(), lines);
    // The mount shows this same file, so writing it again was enough.
    if (isMounted) return;
    ASSERT_EQ(mount(hosts.c_str(), "/etc/hosts", nullptr, MS_BIND, nullptr), 0);
}

void PrivateNetwork::NameNeighbourTwice() {
    OnNeighbour([] {});
    Run("ip neigh add 10.0.0.3 lladdr 02:00:00:00:00:03 dev d0");  // what is sent there is lost without a
                                                                   // word
    SetHosts("10.0.0.3 printer\n10.0.0.7 printer\n");
}

void PrivateNetwork::SilenceNameServer() {
    Run("echo 'nameserver 127.0.0.1\noptions timeout:1 attempts:1' > \"$DRV_ROOT/resolv.conf\" && "
        "mount --bind \"$DRV_ROOT/resolv.conf\" /etc/resolv.conf");
    auto address = *platform::AddressFromText("127.0.0.1");
    address.SetPort(53);
    // Bound but not read: a query meets no refusal, and the resolver waits out its timeout.
    int const server = platform::OpenSocket(platform::kIPv4, platform::kDatagramSocket, platform::kUdp);
    ASSERT_EQ(platform::BindSocket(server, address), 0);  // open as long as the process lives
}

}  // namespace drv
