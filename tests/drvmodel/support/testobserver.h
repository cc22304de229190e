// An observer that writes down what it is told, and may answer to it:
//   observer.answer = [&] { manager.NotifyObservers(); };
//   EXPECT_EQ(observer.told, (Told{"43", "[200/#3/189 43]"}));   a change at once, then a bundle of two
#pragma once

#include <functional>
#include <string>

#include "base/observer.h"

namespace drv {

// One text for each delivery. An event is its number; a change is the path, with the kind of change in front
// unless a value has changed. In a bundle they stand in the order of their texts.
using Told = std::vector<std::string>;

class TestObserver : public IObserver {
public:
    void ProcessNotification(INotification const& notification, unsigned priority) override;

    Told told;
    std::function<void()> answer;
};

}  // namespace drv
