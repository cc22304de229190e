// Offers the settings of paper that the driver itself has, with the sizes that the host knows. In every media
// collection of the job, it keeps in step what the collection says of the paper and the effective media type
// beside it. The data model owns it.
#pragma once

#include <set>

#include "base/observer.h"
#include "datamodel/datamodeldll/services/datasource.h"
#include "datamodel/handlers/effectivemediatype.h"
#include "datamodel/handlers/watchedsettings.h"

namespace drv {

class ApplicationFeatureServicesBase;
class ICapabilitiesIntegrator;

class MediaHandler final : public DataSource, public IObserver {
public:
    explicit MediaHandler(ApplicationFeatureServicesBase* host);

    void IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) override;
    void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;
    void UpdateCurrentSettings(FeatureServices& services) override;

    void ProcessNotification(INotification const& notification, unsigned priority) override;

    // The job is printed on the size for which the application has made its pages.
    void ResetOutputSizeToMatchApplicationSize();

private:
    void OfferSizes(SourceDataIntegratorInterfaces& integrator) const;
    void SetDefaultSize(SourceDataIntegratorInterfaces& integrator) const;
    bool IsUsed(FeatureIdWithContext const& media, tagFeatureEnum attribute) const;
    MediaDescription Read(FeatureIdWithContext const& media) const;
    void Write(FeatureIdWithContext const& media, MediaDescription const& wanted);
    bool IsOffered(FeatureIdWithContext const& setting, tagValueEnum value) const;
    tagValueEnum GetOfferedType(tagValueEnum type, FeatureIdWithContext const& effectiveType) const;
    bool NeedsType(FeatureIdWithContext const& media, MediaDescription const& description) const;
    void UpdateEffectiveType(FeatureIdWithContext const& media, FeatureIdWithContext const& effectiveType);
    // `changed`: what has changed in the collection together with the effective type.
    void UpdateMedia(FeatureIdWithContext const& media, FeatureIdWithContext const& effectiveType,
                     std::set<tagFeatureEnum> const& changed);

    ApplicationFeatureServicesBase* const host_;  // null: no paper size is offered
    WatchedSettings watched_;
    ICapabilitiesIntegrator const* capabilities_ = nullptr;
    FeatureServices* services_ = nullptr;
    std::set<tagFeatureEnum> attributes_;  // that tell one effective type of this printer from others
};

}  // namespace drv
