// The feature services as the parts of the data model see them: with access to what the model owns. The
// operations here combine these parts; the data model supplies the accessors at the end, which make what they
// give at its first use. Nothing else reaches the parts, so that whoever answers the accessors differently
// changes all operations.
#pragma once

#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/featureref/featurerefcomponents.h"

namespace drv {

class CapabilitiesManager;
class DefaultSettings;
class EventObserverManager;
class FeatureChangeObserverManager;
class FeaturePolicies;
class Settings;
class StatusFeatureManager;
class TransactionManager;

class DataModelFeatureServices : public FeatureServices {
public:
    // Tells the observers of changed settings what has changed so far, unless a mass set is open.
    virtual void NotifyObservers() = 0;

    // On another tree than the current settings, such as one of the defaults.
    virtual ListOfFeaturesRef GetFeaturesFromSettings(Settings& settings) = 0;
    virtual FeatureRefComponents GetFeatureRefComponents() = 0;

    virtual FeatureChangeObserverManager& GetFeatureChangeObserverManagerRef() = 0;
    virtual EventObserverManager& GetEventObserverManagerRef() = 0;
    virtual Settings& GetCurrentSettingsRef() = 0;
    virtual CapabilitiesManager& GetCapabilitiesRef() = 0;
    virtual DefaultSettings& GetDefaultSettingsRef() = 0;
    virtual FeaturePolicies const& GetFeaturePoliciesRef() = 0;
    virtual StatusFeatureManager& GetStatusFeatureManager() = 0;
    virtual TransactionManager& GetTransactionManagerRef() = 0;
};

}  // namespace drv
