// What every handle on a setting works with: the tree in which the setting stands, and the parts of the data
// model that say what it starts with and what it may be. The data model owns all of them.
#pragma once

namespace drv {

class CapabilitiesManager;
class DataModelFeatureServices;
class FeaturePolicies;
class IDefaultValuesProvider;
class Settings;

struct FeatureRefComponents {
    DataModelFeatureServices& services;
    Settings& settings;
    FeaturePolicies const& policies;
    CapabilitiesManager& capabilities;
    IDefaultValuesProvider const& defaults;  // the values alone, without what the printer offers
};

}  // namespace drv
