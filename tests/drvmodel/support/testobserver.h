// An observer that writes down what it is told, and may answer to it:
//   observer.answer = [&] { manager.NotifyObservers(); };
//   EXPECT_EQ(observer.told, (Told{"copies", "[copies sides]"}));   a change at once, then a bundle of two
#pragma once

#include <functional>
#include <string>

#include "base/observer.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

// One text for each delivery. An event is its enumerator; a change is the path, with the kind of change in
// front unless a value has changed: "imported:copies". "specified:" is told of a collection or list that has
// come, or counts now. In a bundle the changes of values come first, each kind in the order of the paths.
using Told = std::vector<std::string>;

class TestObserver : public IObserver {
public:
    void ProcessNotification(INotification const& notification, unsigned priority) override;

    Told told;
    ChangeOrigin origin = ChangeOrigin::kUser;  // of what it was told last
    std::function<void()> answer;
};

}  // namespace drv
