// A data model of settings and capabilities, for tests of the capabilities and of those who use them.
#pragma once

#include "datamodel/datamodeldll/capabilities/capabilitiesmanager.h"
#include "datamodel/datamodeldll/capabilities/statusfeaturemanager.h"
#include "datamodel/datamodeldll/services/hostservices.h"
#include "drvmodel/support/settingstree.h"

namespace drv {

// Plays both the services that the CapabilitiesManager asks for and the defaults that the
// StatusFeatureManager reads, so the two managers work together without a host. Tests fill it
// through Support, contexts and the trees.
class CapabilitiesModel : public SettingsTree, public ICapabilitiesServices, public IDefaultSettings {
protected:
    using Features = std::vector<FeatureId>;

    // All members exist by now. From here on status features come from the current settings in
    // tree, not from defaultTree.
    CapabilitiesModel() { statusFeatures.Activate(); }

    StatusFeatureManager& GetStatusFeatureManager() override { return statusFeatures; }
    void GetAllSupportedContextsForFeature(FeatureId const& feature,
                                           std::vector<FeatureIdWithContext>& found) override {
        found.clear();
        // Just the places that a test has put into contexts are tried, so with none there nothing
        // is found, whatever is supported.
        for (auto const& context : contexts)
            if (capabilities.IsSupported(context, feature)) found.push_back(context);
    }
    DefaultSettingsEnum GetActiveDefaultSettings() const override { return DEFAULT_SETTINGS_STANDARD; }
    Settings& GetSettings(DefaultSettingsEnum) override { return defaultTree; }

    void Support(FeatureIdWithContext const& collection, Features const& members) {
        capabilities.AddListOfFeaturesSupportedCapability(collection, members, kMergeItems);
    }

    std::vector<FeatureIdWithContext> contexts;  // in which the printer may have features
    Settings defaultTree = MakeTree(SETTINGS_DEFAULT);
    CapabilitiesManager capabilities{*this, DM_MODE_DOC_AND_DEVICE, false, changes, &events, nullptr};
    // Takes its arguments from capabilities, so it has to be declared after it.
    StatusFeatureManager statusFeatures{capabilities, capabilities, capabilities.GetCapabilitiesSettings(),
                                        *this, tree};
};

}  // namespace drv
