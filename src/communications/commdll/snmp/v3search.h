// Finds out whether a device speaks version 3 of SNMP: all that do say who they are, whoever asks. net-snmp
// would wait 6 seconds for one that is silent, and meanwhile nobody else could use it.
#pragma once

#include "communications/commdll/snmp/mediator.h"

namespace drv {

class Version3Search {
public:
    // The device has as long to answer as in version 1, from now on. Its address must outlive the search.
    // stopEvent: ends the wait. May be null.
    Version3Search(CKString const& address, platform::Event const* stopEvent);

    void Ask();     // without a wait, and again if no answer has come yet
    bool Finish();  // asks until the device has answered or its time is over. True when it speaks version 3

private:
    using Clock = std::chrono::steady_clock;

    // Whether the search goes on.
    bool Listen(std::chrono::milliseconds time);

    CKString const& address_;
    platform::Event const* stopEvent_;
    Clock::time_point const end_;
    std::unique_ptr<CSNMPMediator> mediator_;  // made by the first question
    bool isFound_ = false;
};

}  // namespace drv
