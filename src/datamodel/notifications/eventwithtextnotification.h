// An event that carries a text, such as the path of the file that its observers are asked to write.
#pragma once

#include "datamodel/notifications/notification.h"

namespace drv {

class EventWithTextNotification final : public EventNotification {
public:
    EventWithTextNotification(EventId const& event, CKString text)
        : EventNotification(event), text_(std::move(text)) {}

    CKString const& GetText() const noexcept { return text_; }
    std::unique_ptr<Notification> CloneNotification() const override {
        return std::make_unique<EventWithTextNotification>(*this);
    }

private:
    CKString const text_;
};

}  // namespace drv
