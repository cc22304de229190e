// For whom and in what surroundings the process runs. Each value comes from session.ini in the state folder,
// under the name given here; what isn't there is asked of the operating system. Read once in a process.
#pragma once

#include <string>
#include <vector>

namespace drv {
namespace platform {

struct Session {
    std::string language;        // "language", as in en-US
    char16_t decimalMark;        // "decimal-mark", in numbers for people
    bool usesEnglishPaperSizes;  // "paper-units": inches or millimeters
    bool uses24HourClock;        // "clock": 12-hour or 24-hour
    bool isPrintSpooler;         // "print-spooler": yes or no
    std::string userName;        // "user-name": the account; may be empty
    std::string domain;          // "domain", of the account; without one, the name of the computer

    // The user's settings for Internet access; empty when there are none.
    std::string proxyConfigurationUrl;  // "proxy-configuration-url": of a script that names the proxy
    std::string proxy;                  // "proxy", as in proxy.example:8080
    std::string proxyBypass;  // "proxy-bypass": hosts that are asked directly, with ";" between them

    static Session const& Current();
};

// The names of the groups that the user is in: from "groups" in session.ini, with ";" between them, else from
// the operating system, which may ask a server for them.
std::vector<std::string> GetUserGroups();

}  // namespace platform
}  // namespace drv
