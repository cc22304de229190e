// A settings tree in a data model of nothing else, for tests of the tree and of those who use it.
#pragma once

#include <gtest/gtest.h>

#include "datamodel/datamodeldll/settings/settings.h"
#include "drvmodel/support/paths.h"
#include "drvmodel/support/policies.h"
#include "drvmodel/support/testobserver.h"
#include "drvmodel/support/treetext.h"

namespace drv {

inline constexpr tagFeatureEnum kCopies{43};        // an integer
inline constexpr tagFeatureEnum kSides{46};         // an option
inline constexpr tagFeatureEnum kJobName{78};       // a text
inline constexpr tagFeatureEnum kFinishings{144};   // a list of options
inline constexpr tagFeatureEnum kPages{188};        // a list of ranges
inline constexpr tagFeatureEnum kInserts{200};      // a list of collections
inline constexpr tagFeatureEnum kAfterPage{189};    // an integer in them
inline constexpr tagFeatureEnum kMediaWeight{179};  // an integer in the media collection
inline constexpr tagFeatureEnum kMediaSize{164};    // a collection in it
inline constexpr tagValueEnum kTwoSided{5421};
inline constexpr tagValueEnum kStaple{6250}, kPunch{6251}, kFold{6252}, kTrim{6253};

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
    std::string Text() const { return ToText(tree.GetListOfAttributes()); }

    FeatureChangeObserverManager changes{"Changes"};
    EventObserverManager events{"Events"};
    Defaults defaults;
    Policies policies;
    TestObserver observer;
    Settings tree = MakeTree();
};

}  // namespace drv
