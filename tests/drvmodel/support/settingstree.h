// A settings tree in a data model of nothing else, for tests of the tree and of those who use it.
#pragma once

#include <gtest/gtest.h>

#include "datamodel/datamodeldll/settings/settings.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "drvmodel/support/paths.h"
#include "drvmodel/support/policies.h"
#include "drvmodel/support/testobserver.h"
#include "drvmodel/support/treetext.h"

namespace drv {

// clang-format off
inline constexpr tagFeatureEnum kCopies      = FeatureNamed("copies");                    // an integer
inline constexpr tagFeatureEnum kSides       = FeatureNamed("sides");                     // an option
inline constexpr tagFeatureEnum kJobName     = FeatureNamed("job-name");                  // a text
inline constexpr tagFeatureEnum kFinishings  = FeatureNamed("finishings");                // a list of options
inline constexpr tagFeatureEnum kPages       = FeatureNamed("pages");                     // a list of ranges
inline constexpr tagFeatureEnum kInserts     = FeatureNamed("insert-sheet");              // a list of collections
inline constexpr tagFeatureEnum kAfterPage   = FeatureNamed("insert-after-page-number");  // an integer in them
inline constexpr tagFeatureEnum kMediaWeight = FeatureNamed("media-weight-metric");       // an integer in the media collection
inline constexpr tagFeatureEnum kMediaSize   = FeatureNamed("media-size");                // a collection in it
// clang-format on
inline constexpr tagValueEnum kTwoSided = ValueNamed(kSides, "two-sided-long-edge");
inline constexpr tagValueEnum kStaple = ValueNamed(kFinishings, "3"), kPunch = ValueNamed(kFinishings, "7"),
                              kFold = ValueNamed(kFinishings, "13"), kTrim = ValueNamed(kFinishings, "14");

// Defaults that a test sets, by path.
class Defaults final : public IDefaultValuesProvider {
public:
    std::unique_ptr<AttributeValue> GetFeatureDefaultAttributeValue(
        FeatureIdWithContext const& setting) const override {
        auto const found = values.find(setting);
        return found == values.end() ? nullptr : found->second->Clone();
    }
    std::map<FeatureIdWithContext, std::unique_ptr<AttributeValue>> values;
};

class SettingsTree : public testing::Test {
protected:
    Settings MakeTree(SettingsEnum settings = SETTINGS_CURRENT) {
        return Settings(SettingsContext(
            settings,
            {.changes = changes, .policies = policies, .events = &events, .defaultValues = &defaults},
            IOECONTEXT_EXCLUSIVE));
    }
    // From now on tells of all changes. What has changed since the last call: one text, or none.
    Told Notify() {
        if (!changes.HasObservers())
            changes.RegisterObserver(observer, SETTINGS_CURRENT, Path(kAnyFeature), FEAT_CHANGE_ANY,
                                     OBSERVER_PRIORITY_FEATURE_READ_ONLY);
        observer.told.clear();
        changes.NotifyObservers();
        return observer.told;
    }
    std::string Text(SettingsInText which = kAllSettings) const {
        return ToText(tree.GetListOfAttributes(), which);
    }

    FeatureChangeObserverManager changes{"Changes"};
    EventObserverManager events{"Events"};
    Defaults defaults;
    Policies policies;
    TestObserver observer;
    Settings tree = MakeTree();
};

}  // namespace drv
