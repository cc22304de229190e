// A printer keeps images that can be laid over pages. This handler offers their names, fills in the overlay
// that the user chooses, and drops it when the user chooses a paper that can't have one. The data model owns
// it.
#pragma once

#include <set>

#include "datamodel/attributes/datamodelids.h"
#include "datamodel/handlers/handler.h"

namespace drv {

class FeatureIdWithContext;
class ListOfFeaturesRef;
class ValueId;

class ImageOverlayHandler final : public Handler {
public:
    void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override;
    void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;

    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    void OfferNames();
    // `place`: the job, or a page with settings of its own.
    void Update(FeatureIdWithContext const& place, std::set<tagFeatureEnum> const& changed);
    void Apply(ListOfFeaturesRef const& place, ValueId const& name);

    bool areNamesOffered_ = false;
};

}  // namespace drv
