// Capabilities that a test sets: which members collections support.
#pragma once

#include "datamodel/datamodeldll/settings/supportedfeaturenotificationmanager.h"

namespace drv {

class SupportedMembers final : public ISupportedFeatures {
public:
    // A setting needs an entry of its own, even one with no members; being listed as the member of
    // a collection is not enough.
    bool IsFeatureSupported(SettingIdWithContext const& setting) const override {
        return members.contains(WithoutItems(setting));
    }
    SharedFeatureIdIndexedSets GetSupportedFeatureSets(
        SettingIdWithContext const& collection) const override {
        FeatureIdSet features;
        // A collection without an entry gives an empty set.
        if (auto const found = members.find(WithoutItems(collection)); found != members.end())
            for (tagFeatureEnum const feature : found->second)
                features.insert(MakeShared<FeatureId const>(feature));
        return SharedFeatureIdIndexedSets(SharedFeatureIdSet(features));
    }
    void SetSupportedFeatureNotificationManager(SupportedFeatureNotificationManager* newManager) override {
        // Only kept for the test to reach, not owned; null until one is set.
        manager = newManager;
    }

    // A key that still had items in it would not be found, as lookups take them out first.
    std::map<FeatureIdWithContext, std::vector<tagFeatureEnum>> members;  // by the path without items
    SupportedFeatureNotificationManager* manager = nullptr;

private:
    // Lets one entry answer for all items of a list.
    static FeatureIdWithContext WithoutItems(SettingIdWithContext const& path) {
        FeatureIdWithContext without;
        FeatureIdWithContext(path).GetCopyWithoutListOfValueItemIds(without);
        return without;
    }
};

}  // namespace drv
