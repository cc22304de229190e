// What a settings tree asks of the data model that it belongs to. The data model implements these interfaces
// and outlives its trees, which hold them on loan. All calls come on the data model's thread.
#pragma once

#include <map>
#include <memory>

#include "datamodel/attributes/featureidsets.h"

namespace drv {

class AttributeValue;
class FeatureIdWithContext;
class SetOfSettingIds;
class SettingIdWithContext;
class Settings;

// Knows what a setting starts with when it is created.
class IDefaultValuesProvider {
public:
    // Null when the setting has no default.
    virtual std::unique_ptr<AttributeValue> GetFeatureDefaultAttributeValue(
        FeatureIdWithContext const& setting) const = 0;

protected:
    ~IDefaultValuesProvider() = default;
};

// Hears when a list of features changes: the supported, required or user-definable members of a collection.
class IListOfFeaturesNotifier {
public:
    using Changes = std::map<FeatureChangeEnum, SetOfSettingIds>;

    // Adds the settings whose support, requirement or definability has changed to `changes`. Quiet: nobody
    // is told that members of the collection have come or gone.
    virtual void CollectListOfFeaturesChanges(SettingIdWithContext const& capability,
                                              FeatureIdSet const& added, FeatureIdSet const& removed,
                                              Changes& changes, bool isQuiet) = 0;
    // The same, and reports them.
    virtual void ReportListOfFeaturesChanges(SettingIdWithContext const& capability,
                                             FeatureIdSet const& added, FeatureIdSet const& removed,
                                             bool isQuiet) = 0;

protected:
    ~IListOfFeaturesNotifier() = default;
};

// The trees of default values.
class IDefaultSettings {
public:
    virtual DefaultSettingsEnum GetActiveDefaultSettings() const = 0;  // the standard or the overridden ones
    virtual Settings& GetSettings(DefaultSettingsEnum kind) = 0;

protected:
    ~IDefaultSettings() = default;
};

}  // namespace drv
