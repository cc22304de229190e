#include "communications/commdll/snmp/v3search.h"

namespace drv {

namespace {

constexpr std::chrono::milliseconds kPause{500};  // between two questions, since datagrams get lost

class EngineQuestion : public CUtilBase {
public:
    std::int32_t BuildRequest(std::uint8_t* buffer, std::int32_t) override {
        // clang-format off
        constexpr std::uint8_t kMessage[] = {
            0x30, 0x37,
            0x02, 0x01, 3,                          // version
            0x30, 0x0d, 0x02, 0x01, 1,              // number of the message
                        0x02, 0x02, 0x05, 0xc0,     // bytes that a reply may have
                        0x04, 0x01, 0x04,           // not secured; wants a report
                        0x02, 0x01, 3,              // the user-based security model
            0x04, 0x10, 0x30, 0x0e, 0x04, 0, 0x02, 1, 0, 0x02, 1, 0, 0x04, 0, 0x04, 0, 0x04, 0,  // no user
            0x30, 0x11, 0x04, 0, 0x04, 0,           // no context
                        0xa0, 0x0b, 0x02, 1, 1, 0x02, 1, 0, 0x02, 1, 0, 0x30, 0,                 // GET of nothing
        };
        // clang-format on
        std::copy(std::begin(kMessage), std::end(kMessage), buffer);
        return sizeof kMessage;
    }
    std::int32_t ParseResponse(std::string_view, std::int32_t*) override { return 1; }
};

}  // namespace

Version3Search::Version3Search(CKString const& address, platform::Event const* stopEvent)
    : address_(address), stopEvent_(stopEvent), end_(Clock::now() + CSNMPMediator::kReplyTime) {}

bool Version3Search::Listen(std::chrono::milliseconds time) {
    if (isFound_) return false;
    EngineQuestion question;
    std::int32_t const answer = mediator_->GetResponse(&question, time);
    isFound_ = answer > 0;
    return answer == 0;
}

void Version3Search::Ask() {
    if (mediator_) {
        if (Listen(kPause.zero())) mediator_->SendAgain(address_);
        return;
    }
    mediator_ = std::make_unique<CSNMPMediator>(stopEvent_);
    mediator_->InitializeFor(CIPAddress(address_));
    EngineQuestion question;
    mediator_->SendRequest(address_, &question);
}

bool Version3Search::Finish() {
    for (bool goesOn = true; goesOn && Clock::now() < end_;) {
        Ask();
        goesOn = Listen(kPause);
    }
    if (mediator_) Listen(kPause.zero());  // the answer to an earlier Ask
    return isFound_;
}

}  // namespace drv
