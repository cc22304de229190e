// What fills a data model: the printer's description, the host's own settings, handlers that add theirs. When
// a model starts, it goes through these phases one after the other, and in each phase through all its sources
// in their order. Whoever provides a source owns it; all calls come on the model's thread.
#pragma once

#include <vector>

namespace drv {

class DataModelObserverInterfaces;
class FeatureServices;
class SourceDataIntegratorInterfaces;

class DataSource {
public:
    virtual ~DataSource() = default;

    // Adds further sources, which take part from now on.
    virtual void ProvideAdditionalDataSourceObjects(std::vector<DataSource*>& /*sources*/) {}

    // Adds features, values, capabilities, defaults and constraints. Whoever wants to hear of what the others
    // add registers before; what needs the integrator even after the start is handed it here, too.
    virtual void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces&) {}
    virtual void SaveSourceDataIntegratorInterfacesReferenceForUpgradeHandling(
        SourceDataIntegratorInterfaces&) {}
    virtual void IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) = 0;
    virtual void UnregisterForIntegrateSourceDataChanges(DataModelObserverInterfaces&) {}

    // Brings the current settings in line with what was added. They hold the defaults by then.
    virtual void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces&) {}
    virtual void SaveFeatureServicesReferenceForUpgradeHandling(FeatureServices&) {}
    virtual void UpdateCurrentSettings(FeatureServices& services) = 0;
    // At the end of the start: only for what a source wanted to hear of during it.
    virtual void UnregisterForCurrentSettingsChanges(DataModelObserverInterfaces&) {}
};

}  // namespace drv
