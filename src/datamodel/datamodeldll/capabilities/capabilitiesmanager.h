// Keeps the capabilities of a data model, in a settings tree of their own, and answers from them what
// policies depend on the printer. Others use it as ICapabilitiesIntegrator, FeaturePolicies or
// ISupportedFeatures; only the parts of the data model see this class. The data model owns it and uses it on
// its thread.
#pragma once

#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/settings/featurepolicies.h"
#include "datamodel/datamodeldll/settings/supportedfeaturenotificationmanager.h"

namespace drv {

class ApplicationFeatureServicesBase;
class AttributeBytesListTranslator;
class StatusFeatureManager;

// What the manager asks of the data model around it, which outlives it. The services may come into being when
// they are first asked for.
class ICapabilitiesServices {
public:
    virtual StatusFeatureManager& GetStatusFeatureManager() = 0;
    // Replaces what is in the vector.
    virtual void GetAllSupportedContextsForFeature(FeatureId const& feature,
                                                   std::vector<FeatureIdWithContext>& contexts) = 0;

protected:
    ~ICapabilitiesServices() = default;
};

class CapabilitiesManager final : public ICapabilitiesIntegrator,
                                  public FeaturePolicies,
                                  public ISupportedFeatures,
                                  public IListOfFeaturesNotifier,
                                  public IObserver {
public:
    // All settings of a read-only model are read-only. `events` and `host` may be null.
    CapabilitiesManager(ICapabilitiesServices& services, DataModelModeEnum mode, bool isReadOnlyModel,
                        FeatureChangeObserverManager& changes, EventObserverManager* events,
                        ApplicationFeatureServicesBase* host);
    ~CapabilitiesManager() override;

    Settings& GetCapabilitiesSettings() const;
    std::unique_ptr<AttributeBytesListTranslator> CreateAttributeBytesListTranslator(
        std::unique_ptr<AttributeFilter> filter);
    // The data sources have stated theirs. From now on a capability that is found in a less specific place is
    // copied to the place that was asked for, so that later changes concern that place alone.
    void MarkCapabilitiesPopulated() noexcept;
    bool IsStatusFeatureSettingsInstance(SettingsInstanceId const& settings,
                                         DefaultSettingsEnum defaults) const;

    ListOfFeaturesSettingsReference GetListOfFeaturesSupportedCapability(
        FeatureIdWithContext const& collection, bool addsStatusFeatures) const;
    std::vector<FeatureId> GetRequiredFeatures(FeatureIdWithContext const& collection) const;
    void AddRequiredFeatureToParent(SettingIdWithContext const& setting);
};

}  // namespace drv
