// A printer keeps images that can be laid over pages. This handler offers their names, fills in the overlay
// that the user chooses, and drops it when the user chooses a paper that can't have one. The data model owns
// it.
#pragma once

#include <set>

#include "base/observer.h"
#include "datamodel/attributes/datamodelids.h"
#include "datamodel/datamodeldll/services/datasource.h"

namespace drv {

class FeatureIdWithContext;
class ListOfFeaturesRef;
class ValueId;

class ImageOverlayHandler final : public DataSource, public IObserver {
public:
    void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override;
    void IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) override {
        integrator_ = &integrator;
    }
    void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;
    void UpdateCurrentSettings(FeatureServices& services) override { services_ = &services; }

    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    void OfferNames();
    // `place`: the job, or a page with settings of its own.
    void Update(FeatureIdWithContext const& place, std::set<tagFeatureEnum> const& changed);
    void Apply(ListOfFeaturesRef const& place, ValueId const& name);

    SourceDataIntegratorInterfaces* integrator_ = nullptr;
    FeatureServices* services_ = nullptr;
    bool areNamesOffered_ = false;
};

}  // namespace drv
