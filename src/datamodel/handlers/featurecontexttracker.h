// Knows in which places a setting exists: a media type, for instance, in the job, in the covers, and in every
// insert and exception that the job has now. The data model owns the tracker and answers with it for all
// others.
//
// The printer's capabilities say which collections there are; for a collection in a list the current settings
// say how many. Settings inside two lists are known, but their items aren't counted.
#pragma once

#include <map>
#include <set>

#include "base/observer.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/services/datasource.h"

namespace drv {

class ICapabilitiesIntegrator;

class FeatureContextTracker final : public IObserver, public DataSource {
public:
    // Both replace what is in the vector. For the wildcard feature they give all places that are known.
    // Collection by collection, items in their order.
    void GetAllContextsForFeature(FeatureId const& feature,
                                  std::vector<FeatureIdWithContext>& contexts) const;
    // With item 0 for every list on the way.
    void GetAllSupportedContextsForFeature(FeatureId const& feature,
                                           std::vector<FeatureIdWithContext>& contexts) const;

    void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override;
    void IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) override;
    void UpdateCurrentSettings(FeatureServices& services) override { services_ = &services; }

    void ProcessNotification(INotification const& notification, unsigned priority) override;
    CKString GetDumpDisplayString(bool) const override { return "FeatureContextTracker"; }

private:
    using Contexts = std::set<FeatureIdWithContext>;

    std::vector<FeatureIdWithContext const*> const& FindContexts(FeatureId const& feature) const;
    void AppendExpanded(FeatureIdWithContext const& context, std::vector<FeatureIdWithContext>& out) const;

    Contexts contexts_;  // with item 0 for lists on the way, and without item for a list at the end
    mutable std::map<FeatureId, std::vector<FeatureIdWithContext const*>> answers_;  // until they change
    ICapabilitiesIntegrator const* capabilities_ = nullptr;
    FeatureServices* services_ = nullptr;
};

}  // namespace drv
