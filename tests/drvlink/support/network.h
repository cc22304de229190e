// A network that belongs to the test process alone: its ports and addresses are free, and nothing it sends
// leaves the machine. Where the machine allows none, the test is skipped.
//
// The adapter "d0" has 10.0.0.1 in 10.0.0.0/22. All other addresses of that network lead to this process too:
// a fake device bound to 0.0.0.0 answers for each of them.
#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <string>

namespace drv {

class PrivateNetwork : public testing::Test {
protected:
    void SetUp() override;

    // Runs a shell command and expects it to succeed.
    static void Run(std::string const& command);
    // Runs something on another computer, 10.0.0.7 at the end of "d1". Its ports are its own, and sockets
    // opened there stay there. The first call takes all addresses but 10.0.0.1 from this one.
    static void OnNeighbour(std::function<void()> const& action);
    static void SetHosts(std::string const& lines);  // what /etc/hosts says to this process
    // The neighbour is called "printer", and so is an address before its own where nobody is.
    static void NameNeighbourTwice();
    static void SilenceNameServer();  // other names have no address, and that takes a second
};

}  // namespace drv
