// Status features tell how a printer is: its trays, its marking supplies, its jobs. They have no capabilities
// of their own. What is there is supported, and so are the values that it holds. This class answers for them,
// and tells those who follow capabilities when status features come or change.
//
// The data model owns one. Until it has read its sources the defaults answer, then the current settings.
#pragma once

#include "datamodel/datamodeldll/settings/settings.h"

namespace drv {

class StatusFeatureManager final : public IStatusFeatureManager {
public:
    // All of these must outlive the manager, which the trees refer to.
    StatusFeatureManager(FeaturePolicies const& policies, IListOfFeaturesNotifier& listsOfFeatures,
                         Settings& capabilities, IDefaultSettings& defaults, Settings& current);

    void Activate();  // from now on the current settings answer

    bool IsSpecified(FeatureIdWithContext const& setting) const {
        return GetAnsweringSettings().IsSpecified(setting);
    }
    bool IsSpecified(FeatureIdWithContext const& context, FeatureId const& feature) const {
        return IsSpecified(FeatureIdWithContext(context, feature));
    }
    void GetFeatureIds(FeatureIdWithContext const& collection, FeatureIdSet& features) const {
        GetAnsweringSettings().GetSpecifiedStatusFeatures(collection, features);
    }
    bool IsSettingsInstanceHandled(SettingsInstanceId const& settings, DefaultSettingsEnum defaults) const;
    // The values that the setting holds, in all items of the lists on the way.
    ListOfValuesSettingsReference GetListOfValuesSettingsReference(FeatureIdWithContext const& setting,
                                                                   bool& isFound) const;
    // The lengths of its texts and bytes, or the bounds of its numbers. False when it has none.
    bool GetValueLengthRange(FeatureIdWithContext const& setting, std::int32_t& minimum,
                             std::int32_t& maximum) const;

    void ReportCapabilitiesChangesForAnyStatusFeatureValueChanges(SettingsInstanceId const& settings,
                                                                  SetOfSettingIds const& changed) override;

private:
    Settings& GetAnsweringSettings() const {
        return isActive_ ? current_ : defaults_.GetSettings(DEFAULT_SETTINGS_ACTIVE);
    }

    bool isActive_ = false;
    FeaturePolicies const& policies_;
    IListOfFeaturesNotifier& listsOfFeatures_;
    Settings& capabilities_;
    IDefaultSettings& defaults_;
    Settings& current_;
};

}  // namespace drv
