// What the printer allows for paper, in the form that users choose from. Beside each media collection stands
// an effective one, whose media type also says what is special about the paper: pre-printed, recycled. Other
// settings inside the media collection sum up which sides are coated, and how. These handlers state all that
// from what the media collections can hold, whenever that changes. The handler controller owns them.
#pragma once

#include "datamodel/attributes/datamodelids.h"
#include "datamodel/handlers/handler.h"

namespace drv {

class FeatureIdWithContext;

class MediaCapabilitiesHandler : public Handler {
public:
    void ProcessNotification(INotification const& notification, unsigned priority) override;

protected:
    // In whatever collection the setting stands.
    void RegisterForSupportOf(std::initializer_list<tagFeatureEnum> settings,
                              DataModelObserverInterfaces& observers);
    // `place`: where the media collection stands: the job, a cover, a page with settings of its own.
    virtual void UpdateCapabilities(FeatureIdWithContext const& place) = 0;
};

class EffectiveCapabilitiesHandler final : public MediaCapabilitiesHandler {
public:
    void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override;

private:
    void UpdateCapabilities(FeatureIdWithContext const& place) override;
};

class CoatingCapabilitiesHandler final : public MediaCapabilitiesHandler {
public:
    void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override;

private:
    void UpdateCapabilities(FeatureIdWithContext const& place) override;
};

// The effective media type offers what the real one does, and starts with the same default.
class EffectiveMediaTypeHandler final : public MediaCapabilitiesHandler {
public:
    void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override;
    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    void UpdateCapabilities(FeatureIdWithContext const& place) override;
    void OfferEffectiveTypes(FeatureIdWithContext const& mediaType);
    void CopyDefault(FeatureIdWithContext const& mediaType);
};

}  // namespace drv
