// Keeps the two ways in step in which a media collection says the size of its paper: a new name brings its
// sides, and new sides bring the name that fits them best. Covers, exceptions and inserts are printed on the
// size that dialogs show for them. The handler controller owns it.
#pragma once

#include <map>

#include "datamodel/dictionaries/pagesizedictionary.h"
#include "datamodel/handlers/handler.h"
#include "datamodel/handlers/watchedsettings.h"

namespace drv {

class ApplicationFeatureServicesBase;
class ListOfFeaturesRef;
enum class ChangeOrigin;

class ProcessPageSizeChangeHandler final : public Handler {
public:
    explicit ProcessPageSizeChangeHandler(ApplicationFeatureServicesBase* host);

    void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;

    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    struct Change {
        bool ofName = false;
        bool ofSides = false;
    };
    using Changes = std::map<FeatureIdWithContext, Change>;  // by media collection
    struct Sides {
        Dimension width, length;
    };

    void UpdateSize(FeatureIdWithContext const& media, Change change);
    void UpdatePage(FeatureIdWithContext const& media, Changes const& changes);
    void UpdateSizeToFitSides(ListOfFeaturesRef const& media, Sides const& sides, Change change);
    void UseSize(ListOfFeaturesRef const& media, PageSizeDictionary::Entry const& size);
    bool IsOffered(PageSizeDictionary::Entry const& size) const;
    void OfferSize(PageSizeDictionary::Entry const& size);

    ApplicationFeatureServicesBase* const host_;  // null: no size is known, and all stay as they are
    WatchedSettings watched_;
    ChangeOrigin origin_{};  // of what it is hearing
};

}  // namespace drv
