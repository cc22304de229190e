// The constraint engine's host on the live data model. It answers what the engine asks about settings, makes
// the changes that constraints want, and observes the model: every change of the current settings or of their
// capabilities comes to the engine through it. The engine shares it; the data model outlives both.
#pragma once

#include "base/product.h"
#include "constraintengine/engine/constraintenginehost.h"
#include "datamodel/datamodeldll/services/datamodelfeatureservices.h"

namespace drv {

class ConstraintEngineMkIIHost final : public IConstraintEngineMkIIHost, public IObserver {
public:
    ConstraintEngineMkIIHost(DataModelFeatureServices& services, ProductStringLoader const& texts);

    void SetConstraintEngine(ConstraintEngineMkII& engine) override;  // from now on the host observes

    void ProcessNotification(INotification const& notification, unsigned priority) override;

    bool AreConstraintsInvolvingFeatureAllowed(FeatureIdWithContext const& path) override;
    bool IsNotStatusFeature(FeatureId const& feature) override;
    bool IsFeatureAccepted(FeatureIdWithContext const&) override { return true; }
    bool IsSupported(FeatureIdWithContext const& path) override;
    bool IsRequired(FeatureIdWithContext const& path) override;
    bool IsUserDefinable(FeatureIdWithContext const& path) override;
    bool IsFeatureStateOnly(FeatureIdWithContext const& path) override;
    bool IsImmutable(FeatureIdWithContext const& path) override;
    bool CanGiveWay(FeatureIdWithContext const& path) override;
    bool IsSpecified(FeatureIdWithContext const& path) override;
    unsigned GetNumberOfListItems(FeatureIdWithContext const& path) override;
    Value GetCurrentValue(FeatureIdWithContext const& path) override;
    Value GetDefaultValue(FeatureIdWithContext const& path) override;
    Value GetDefaultValueAsSpecified(FeatureIdWithContext const& path) override;
    ValSet GetSupportedValues(FeatureIdWithContext const& path) override;
    std::vector<RangeOfInteger> GetIntegerRanges(FeatureIdWithContext const& path) override;
    RangeOfDimension GetDimensionRange(FeatureIdWithContext const& path) override;
    SharedPtr<FeatureInfo> GetFeatureInfoOutsideCollection(FeatureIdWithContext const& path) override;
    CKString GetReason(std::uint32_t number) const override { return texts_.GetStringForRule(number); }

    void SetValue(FeatureIdWithContext const& path, AttributeValue const& value,
                  std::uint32_t constraintNumber) override;
    void SetIsSpecified(FeatureIdWithContext const& path, bool isSpecified, std::uint32_t constraintNumber,
                        bool notify) override;
    void RemoveFeature(FeatureIdWithContext const& path) override;
    void AddRequiredFeatureToParent(FeatureIdWithContext const& path) override;
    std::shared_ptr<void> DeferCurrentSettingsNotifications() override;
    // Only of notices: what constraints change belongs to the transaction of what they follow from.
    void BeginMassSet() override { GetNotices().BeginMassSet(); }
    void EndMassSet() override { GetNotices().EndMassSet(); }
    void AbandonMassSet() noexcept override { GetNotices().AbandonMassSet(); }

    void WatchFeatureInfo(FeatureInfo const& feature) override;
    void RequestNotifierPass(ObserverPriorityEnum priority, bool isNew) override;
    void PostFeatureChange(SharedPtr<FeatureIdWithContext> const& path, FeatureChangeEnum change) override;

private:
    void ProcessEvent(EventNotification const& event);
    void ProcessChanges(INotification const& notification, ObserverPriorityEnum priority);
    void RegisterForPass(ObserverPriorityEnum priority);
    drv::Settings& GetSettings() { return services_.GetCurrentSettingsRef(); }
    IMassSets& GetNotices() { return services_.GetFeatureChangeObserverManagerRef(); }

    DataModelFeatureServices& services_;
    ProductStringLoader const& texts_;
    CapabilitiesManager& capabilities_;
    // Passes are asked for by a notification about a setting that nobody else knows. It comes at each
    // priority at which the host is registered.
    SharedPtr<SettingIdWithContext> const notifier_;
    std::map<ObserverPriorityEnum, bool> isRequested_;  // whether it waits there now
};

}  // namespace drv
