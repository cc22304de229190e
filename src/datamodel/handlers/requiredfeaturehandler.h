// Some members of a collection must have a value whenever the collection has one. This handler sees to that
// in the current settings: when a collection is made or specified, it makes and specifies those members, too.
// The data model owns it.
#pragma once

#include "base/observer.h"

namespace drv {

class CapabilitiesManager;
class DataModelObserverInterfaces;
class FeatureIdWithContext;
class SetOfSettingIds;
class Settings;

class RequiredFeatureHandler final : public IObserver {
public:
    // All of these must outlive the handler.
    RequiredFeatureHandler(DataModelObserverInterfaces& observers, CapabilitiesManager const& capabilities,
                           Settings& settings)
        : observers_(observers), capabilities_(capabilities), settings_(settings) {}

    void StartEnforcingRequiredFeatures();
    void ProcessNotification(INotification const& notification, unsigned priority) override;

    // Completes a collection of any tree, at every depth. `capabilityPath`: where its members are stated.
    // `added` gets what counts from then on, and the caller tells observers of it.
    static void RequiredFeaturesSettingsValidation(Settings& settings,
                                                   CapabilitiesManager const& capabilities,
                                                   FeatureIdWithContext const& path,
                                                   FeatureIdWithContext const& capabilityPath,
                                                   SetOfSettingIds& added);

private:
    DataModelObserverInterfaces& observers_;
    CapabilitiesManager const& capabilities_;
    Settings& settings_;
};

}  // namespace drv
