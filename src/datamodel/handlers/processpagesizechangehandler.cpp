#include "datamodel/handlers/processpagesizechangehandler.h"

#include "base/exception.h"
#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/datamodeldll/services/hostservices.h"
#include "datamodel/handlers/mediasizes.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

using Entry = PageSizeDictionary::Entry;

// While there is a choice, those count that the test holds for.
void Prefer(PageSizeDictionary::Entries& sizes, auto const& test) {
    if (sizes.size() > 1 && std::ranges::any_of(sizes, test))
        std::erase_if(sizes, [&](Entry const* size) { return !test(size); });
}

// Without a registry the size keeps the number that it has, and the user can print.
int GetFormNumber(PageSize const& size) try {
    return PageSizeDictionary::GetCustomSizeMsId(size.GetDisplayString());
} catch (ExceptionRegistryRequest const&) {
    return size.GetMsId();
}

bool IsUsersOwn(PageSizeDictionary const& sizes, ValueId const& size) {
    return sizes.IsDeletedCustomSize(size) ||
           sizes.GetPageSizeEntryRef(size).GetType() == PAGE_SIZE_TYPE_KELVO_CUSTOM;
}

}  // namespace

ProcessPageSizeChangeHandler::ProcessPageSizeChangeHandler(ApplicationFeatureServicesBase* host)
    : host_(host), watched_(*this, GetNameAndSides({kAnyFeature, kMediaCollection})) {}

void ProcessPageSizeChangeHandler::RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) {
    if (host_) watched_.Register(observers);
}

void ProcessPageSizeChangeHandler::ProcessNotification(INotification const& notification, unsigned) {
    if (!services_) return;
    origin_ = GetOrigin(notification);
    Changes changes;
    ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
        FeatureIdWithContext const path(change.GetSettingIdWithContext());
        if (IsOfNamedPaper(path)) return;
        FeatureIdWithContext const collection = *path.GetContext();
        switch (path.GetSetting().GetFeatureEnum()) {
            case kSizeOption:
                changes[collection].ofName = true;
                break;
            case kMediaSize:
                changes[collection].ofSides = true;
                break;
            default:
                changes[*collection.GetContext()].ofSides = true;
        }
    });
    // Where the printer has no size for paper, the paper stays as it is: not every change of it is told.
    std::erase_if(changes, [this](auto const& change) {
        return !capabilities_->IsSupported(change.first, kSizeOption);
    });
    // What an undo brings back belongs together. Only the user's own sizes may have changed or gone since.
    if (origin_ == ChangeOrigin::kUndo)
        std::erase_if(changes, [this](auto const& change) {
            ValueId const size = services_->GetOptionFeature({change.first, kSizeOption}).GetValue();
            return !IsUsersOwn(host_->GetPageSizeDictionary(), size);
        });
    if (changes.empty()) return;
    MassSet massSet(*services_);
    // Sides that the handler has written itself would otherwise count when the name changes next.
    watched_.Change(*services_, [&] {
        for (auto const& [media, change] : changes) UpdateSize(media, change);
        for (auto const& [media, change] : changes)
            if (IsOfPages(media)) UpdatePage(media, changes);
    });
    massSet.Close();
}

void ProcessPageSizeChangeHandler::UpdateSize(FeatureIdWithContext const& place, Change change) {
    ListOfFeaturesRef const media = services_->GetListOfFeatures(place);
    ListOfFeaturesRef size = media.GetListOfFeatures(kMediaSize);
    OptionFeatureRef name = media.GetOptionFeature(kSizeOption);
    ValueId const value = name.GetValue();
    bool const isUnnamed = value.GetValueEnum() == kUnnamedSize;
    if (isUnnamed) BringBack(size);  // mixed sizes had put them aside
    Sides sides;
    bool const areSidesKnown = size.IsSpecified() && size.GetDimensionFeature(kWidth).GetValue(sides.width) &&
                               size.GetDimensionFeature(kLength).GetValue(sides.length);

    // A size without a name keeps its sides. Of others they say more when both have changed, as in a load.
    if (isUnnamed && areSidesKnown) return;
    if (isUnnamed || (change.ofName && !(change.ofSides && areSidesKnown))) {
        PageSizeDictionary const& sizes = host_->GetPageSizeDictionary();
        if (!IsOneSize(value)) return SetIsSpecified(size, false);
        if (sizes.Exists(value) && !sizes.IsDeletedCustomSize(value))
            return UseSize(media, sizes.GetPageSizeEntryRef(value));
    }
    if (areSidesKnown) return UpdateSizeToFitSides(media, sides, change);
    if (!IsOneSize(value)) return;
    if (capabilities_->IsRequired(name.GetFeatureIdWithContextRef()))
        name.SetValue(ValueId(kMixedSizes));
    else
        name.SetIsSpecified(false);
}

// Dialogs show the size of a page in one collection, and it is printed on that of another. Each follows the
// other. When a load brings both, the printed one counts, as does the only size that a new page can have,
// which isn't shown yet. A user has chosen the one that is shown: where the paper had a name, that brings its
// description back, which has no size yet.
void ProcessPageSizeChangeHandler::UpdatePage(FeatureIdWithContext const& media, Changes const& changes) {
    FeatureId const shown(kEffectiveCol);
    FeatureIdWithContext const place = *media.GetContext();
    bool const isShown = place.GetFeatureId() == shown;
    FeatureIdWithContext const other(isShown ? *place.GetContext() : FeatureIdWithContext(place, shown),
                                     kMediaCollection);
    bool const isLoaded = origin_ == ChangeOrigin::kJobTicket || origin_ == ChangeOrigin::kStoredSettings;
    bool const isShownChosen =
        !isLoaded && services_->GetOptionFeature({isShown ? media : other, kSizeOption}).IsSpecified();
    if (changes.contains(other) && isShown != isShownChosen) return;
    ListOfFeaturesRef const from = services_->GetListOfFeatures(media),
                            to = services_->GetListOfFeatures(other);
    if (!from.IsSpecified()) return;
    // The whole description of a paper that must have one, and not the size alone.
    if (isShown && !to.Exists() && capabilities_->IsRequired(other)) SetIsSpecified(to, true);
    CopySize(from, to);
}

void ProcessPageSizeChangeHandler::UpdateSizeToFitSides(ListOfFeaturesRef const& media, Sides const& sides,
                                                        Change change) {
    PageSizeDictionary const& sizes = host_->GetPageSizeDictionary();
    auto candidates = sizes.GetPageSizeEntryRefs(sides.width, sides.length);
    ValueId const value = media.GetOptionFeature(kSizeOption).GetValue();
    Prefer(candidates, [&](Entry const* size) { return size->GetValueId() == value; });
    Prefer(candidates, [&](Entry const* size) {
        return size->GetWidth() == sides.width && size->GetLength() == sides.length;
    });
    Prefer(candidates, [&](Entry const* size) { return IsOffered(*size); });
    if (candidates.empty()) {
        // A size that was chosen while the job's paper was put aside comes back beside the old sides.
        bool const isOutput = media.GetFeatureIdWithContextRef() == *GetOutputSizePath().GetContext();
        if (isOutput && change.ofName && change.ofSides && origin_ == ChangeOrigin::kUser &&
            IsOneSize(value) && sizes.Exists(value) && !IsUsersOwn(sizes, value))
            return UseSize(media, sizes.GetPageSizeEntryRef(value));
        // A name stays: who enters one side after the other is on his way to another size. A job ticket
        // brings none, after mixed sizes there is none, and a saved job or an undo may bring one that the
        // user has changed or deleted since.
        if (origin_ == ChangeOrigin::kJobTicket || value.GetValueEnum() == kMixedSizes ||
            IsUsersOwn(sizes, value))
            media.GetOptionFeature(kSizeOption).SetValue(ValueId(kUnnamedSize));
        return;
    }
    Entry const* best = candidates.front();
    if (candidates.size() > 1) {
        ValueId const type = media.GetOptionFeature(FeatureNamed("media-type")).GetValue();
        if (auto const* const choice =
                host_->GetBestMatchPageSize(sides.width, sides.length, type, candidates))
            best = choice;
    }
    UseSize(media, *best);
}

void ProcessPageSizeChangeHandler::UseSize(ListOfFeaturesRef const& media, Entry const& size) {
    OfferSize(size);
    SetSize(media, size);
}

bool ProcessPageSizeChangeHandler::IsOffered(Entry const& size) const {
    std::vector<ValueId> offered;
    capabilities_->GetSupportedValueIds(GetPlainSizePath(), offered);
    return std::ranges::find(offered, size.GetValueId()) != offered.end();
}

// An application can use sizes that the printer doesn't list.
void ProcessPageSizeChangeHandler::OfferSize(Entry const& size) {
    if (IsOffered(size)) return;
    if (size.GetType() == PAGE_SIZE_TYPE_KELVO_STANDARD || size.GetType() == PAGE_SIZE_TYPE_KELVO_ENVELOPE) {
        PageSize changed(host_->GetPageSizeDictionary(), &size);
        changed.SetMsId(GetFormNumber(changed));
        changed.SetType(PAGE_SIZE_TYPE_TRANSIENT);
    }
    if (size.GetType() == PAGE_SIZE_TYPE_TRANSIENT)
        capabilities_->AddOptionsCapability(GetPlainSizePath(), {size.GetValueId()}, kMergeItems);
}

}  // namespace drv
