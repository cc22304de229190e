// Answers a dialog in which the user makes, changes and deletes sizes of his own. Its events carry the size
// option from which he has opened it. The handler fills the dialog's fields, keeps the size, offers it, and
// has all media collections follow. It offers the user's sizes of today also when a saved state has brought
// others. The handler controller owns it.
#pragma once

#include "datamodel/dictionaries/pagesizedictionary.h"
#include "datamodel/handlers/handler.h"

namespace drv {

class ApplicationFeatureServicesBase;
class FeatureIdWithContext;

class CustomSizeEventHandler final : public Handler {
public:
    explicit CustomSizeEventHandler(ApplicationFeatureServicesBase* host) : host_(host) {}

    void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;

    // Throws ExceptionNotAKlvCustomSize when a size is to be deleted that isn't the user's own.
    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    using Entry = PageSizeDictionary::Entry;

    void OfferSizes();
    void FillEditFields(FeatureIdWithContext const& option, Entry const& size);
    void ProcessCustomSizeSaveNewOrSaveModifiedEvent(FeatureIdWithContext const& option, Entry const* old);
    void UseSavedSize(Entry const& size, ValueId const& oldValue, FeatureIdWithContext const& editContext);
    void ProcessCustomSizeDeleteEvent(Entry const& size);
    std::vector<FeatureIdWithContext> GetMediaCollections() const;

    ApplicationFeatureServicesBase* const host_;  // null: there are no sizes to change
};

}  // namespace drv
