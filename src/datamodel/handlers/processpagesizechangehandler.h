// Keeps the two ways in step in which a media collection says the size of its paper: a new name brings its
// sides, and new sides bring the name that fits them best. The handler controller owns it.
#pragma once

#include "base/observer.h"
#include "datamodel/datamodeldll/services/datasource.h"
#include "datamodel/dictionaries/pagesizedictionary.h"

namespace drv {

class ApplicationFeatureServicesBase;
class FeatureIdWithContext;
class ICapabilitiesIntegrator;
class ListOfFeaturesRef;

class ProcessPageSizeChangeHandler final : public IObserver, public DataSource {
public:
    explicit ProcessPageSizeChangeHandler(ApplicationFeatureServicesBase* host) : host_(host) {}

    void IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) override;
    void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;
    void UpdateCurrentSettings(FeatureServices& services) override { services_ = &services; }

    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    void Register();
    void Unregister();
    struct Change {
        bool ofName = false;
        bool ofSides = false;
    };
    struct Sides {
        Dimension width, length;
    };

    void UpdateSize(FeatureIdWithContext const& media, Change change);
    void UpdateSizeToFitSides(ListOfFeaturesRef const& media, Sides const& sides);
    void SetSize(ListOfFeaturesRef const& media, PageSizeDictionary::Entry const& size);
    void OfferSize(PageSizeDictionary::Entry const& size);

    ApplicationFeatureServicesBase* const host_;  // null: no size is known, and all stay as they are
    ICapabilitiesIntegrator* capabilities_ = nullptr;
    DataModelObserverInterfaces* observers_ = nullptr;
    FeatureServices* services_ = nullptr;
};

}  // namespace drv
