/*
 * Keeps two cover collections in the settings and the option that names them in step. For the
 * current settings, changes arrive in ProcessNotification, which first brings supported_ up to
 * date and then lets one side lead: FollowOption fits the covers to the option, FollowCovers the
 * option to the covers. An option that the printer can't fully carry out stays pending until
 * support changes or a cover is changed. The other methods answer which covers there are, see to
 * their paper size, delete them, and list them for a summary.
 */
#include "datamodel/specialpages/covers.h"

#include <limits>

#include "base/format.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/datamodeldll/settings/resetcollection.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kFront = FeatureNamed("cover-front");
constexpr tagFeatureEnum kBack = FeatureNamed("cover-back");
constexpr tagFeatureEnum kOption = FeatureNamed("kdrv-cover-options");
constexpr tagFeatureEnum kCoverType = FeatureNamed("cover-type");
constexpr tagFeatureEnum kIsImporting = FeatureNamed("kdrv-priv-ui-import-enabled");

constexpr tagValueEnum kNone = ValueNamed(kOption, "cover-none");
constexpr tagValueEnum kFrontOnly = ValueNamed(kOption, "cover-front-only");
constexpr tagValueEnum kBackOnly = ValueNamed(kOption, "cover-back-only");
constexpr tagValueEnum kBothSame = ValueNamed(kOption, "cover-both-same");
constexpr tagValueEnum kBothDifferent = ValueNamed(kOption, "cover-both-different");
constexpr tagValueEnum kNotPrinted = ValueNamed(kCoverType, "print-none");

tagFeatureEnum GetFeature(CoverItem::Which_Cover_Enum cover) {
    return cover == CoverItem::WHICH_COVER_FRONT ? kFront : kBack;
}

bool HasBoth(tagValueEnum option) { return option == kBothSame || option == kBothDifferent; }

}  // namespace

CoverItem::CoverItem(Settings& settings, Which_Cover_Enum cover)
    : SpecialPageItem(settings, FeatureIdWithContext(GetFeature(cover))), cover_(cover) {}

// A cover without a specified type counts as blank, just like one that says print-none.
bool CoverItem::IsCoverBlank() const {
    ValueId type;
    FeatureIdWithContext const path(GetFeatureIdWithContext(), kCoverType);
    return GetSettings().GetOptionValue(path, type) != kReadSpecified || type.GetValueEnum() == kNotPrinted;
}

CKString CoverItem::GetDumpDisplayString(bool verbose) const {
    return KelvoUtilities::SafeFormatString("CoverItem - '%s' for %s", GetDumpDisplayString(cover_),
                                            SpecialPageItem::GetDumpDisplayString(verbose));
}

std::uint32_t CoverSummaryItem::GetStartingPage() const {
    return cover_->GetWhichCover() == CoverItem::WHICH_COVER_FRONT
               ? 0
               : std::numeric_limits<std::uint32_t>::max();
}

SpecialPageSummaryItem::OrderEnum CoverSummaryItem::GetSamePageOrderEnum() const {
    return cover_->GetWhichCover() == CoverItem::WHICH_COVER_FRONT ? ORDER_FRONT_COVER : ORDER_BACK_COVER;
}

Covers::Covers(FeatureServices& services, Settings& settings)
    : services_(services),
      settings_(settings),
      isCurrent_(settings.GetSettingsInstanceId() == SETTINGS_CURRENT),
      front_(settings, CoverItem::WHICH_COVER_FRONT),
      back_(settings, CoverItem::WHICH_COVER_BACK) {
    // Asked for any settings, as those that aren't current get no observer to tell of support
    // later.
    QuerySupport({true, true, true});
    // UnregisterForChangeNotifications leaves these observers in place. Support is thus still
    // followed while changes of values aren't, and a pending option can still be carried out.
    if (isCurrent_)
        for (tagFeatureEnum const feature : {kFront, kBack, kOption})
            services_.RegisterObserver(*this, SETTINGS_CAPABILITIES, FeatureIdWithContext(feature),
                                       FEAT_CHANGE_SUPPORTED_CHANGED,
                                       OBSERVER_PRIORITY_FEATURES_SUPPORTED_SYNC);
    RegisterForChangeNotifications();
}

// The option itself, and whatever lies below each cover. Registering and unregistering both go
// through this list, so they name the same paths.
std::vector<FeatureIdWithContext> Covers::GetWatchedSettings() const {
    return {FeatureIdWithContext(kOption),
            {front_.GetFeatureIdWithContext(), kAnyFeature},
            {back_.GetFeatureIdWithContext(), kAnyFeature}};
}

// Does nothing for settings that aren't current or when already registered, so a second call adds
// no second observer.
void Covers::RegisterForChangeNotifications() {
    if (!isCurrent_ || isRegistered_) return;
    for (auto const& path : GetWatchedSettings())
        services_.RegisterObserver(*this, SETTINGS_CURRENT, path, FEAT_CHANGE_VALUE_CHANGED,
                                   OBSERVER_PRIORITY_PRIVILEGED);
    isRegistered_ = true;
}

void Covers::UnregisterForChangeNotifications() {
    if (!isRegistered_) return;
    for (auto const& path : GetWatchedSettings())
        services_.UnregisterObserver(*this, SETTINGS_CURRENT, path, FEAT_CHANGE_VALUE_CHANGED,
                                     OBSERVER_PRIORITY_PRIVILEGED);
    isRegistered_ = false;
}

// What isn't asked for keeps its last known answer.
void Covers::QuerySupport(Changes const& which) {
    if (which.option) supported_.option = services_.IsFeatureSupported(kOption);
    if (which.front) supported_.front = services_.IsFeatureSupported(front_.GetFeatureIdWithContext());
    if (which.back) supported_.back = services_.IsFeatureSupported(back_.GetFeatureIdWithContext());
}

// One notification may carry several changes, so they are gathered first and acted on once.
// Changes of what the printer supports are kept apart from changes of values. A path counts for a
// cover when it starts with it, so a new cover-type within cover-front is a change of the front.
void Covers::ProcessNotification(INotification const& notification, unsigned) {
    Changes changed, supportChanged;
    ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
        Changes& changes = change.GetSettingsInstanceId() == SETTINGS_CAPABILITIES ? supportChanged : changed;
        SettingIdWithContext const& path = change.GetSettingIdWithContext();
        changes.option |= path.StartsWith(FeatureIdWithContext(kOption));
        changes.front |= path.StartsWith(front_.GetFeatureIdWithContext());
        changes.back |= path.StartsWith(back_.GetFeatureIdWithContext());
    });
    // Has to come before the steps below, which decide by supported_.
    QuerySupport(supportChanged);
    bool const isAnySupportChanged = supportChanged.option || supportChanged.front || supportChanged.back;
    // The option goes before the covers: if both changed in one notification, the covers are
    // fitted to the option and their own changes don't alter it. New support matters only while
    // the option is pending.
    if (changed.option || (isAnySupportChanged && isOptionPending_))
        FollowOption();
    else if (changed.front || changed.back)
        FollowCovers(changed);

    // An import announces itself for one notification.
    bool isImporting = false;
    settings_.GetBooleanValue(FeatureIdWithContext(kIsImporting), isImporting);
    // Cleared only now, since FollowCovers still reads it above.
    if (isImporting) settings_.SetBooleanValue(FeatureIdWithContext(kIsImporting), false);
}

tagValueEnum Covers::GetOption() const {
    ValueId option;
    return settings_.GetOptionValue(FeatureIdWithContext(kOption), option) == kReadSpecified
               ? option.GetValueEnum()
               : kUnspecified;
}

void Covers::SetOption(tagValueEnum option) {
    settings_.SetOptionValue(FeatureIdWithContext(kOption), ValueId(option));
}

void Covers::FollowOption() {
    // With the back unsupported, for example, both-different specifies just the front for now and
    // is taken up again when support changes.
    isOptionPending_ = !supported_.option || !supported_.front || !supported_.back;
    if (!supported_.option) return;
    auto const &front = front_.GetFeatureIdWithContext(), &back = back_.GetFeatureIdWithContext();
    tagValueEnum const option = GetOption();
    // Has to come before the covers are specified below, as it tells from their state which one
    // was there first. From back-only to both-same, the back is copied to the front; in the other
    // cases the front is copied to the back.
    if (option == kBothSame && !isOptionPending_ && !settings_.AreSettingValuesEqual(front, back)) {
        if (settings_.IsSpecified(back) && !settings_.IsSpecified(front))
            settings_.CopySetting(back, front);
        else
            settings_.CopySetting(front, back);
    }
    // These paths are watched themselves, so only a real difference is written. Otherwise this
    // could keep answering its own changes.
    auto const setIsSpecified = [&](FeatureIdWithContext const& cover, bool isSpecified) {
        if (settings_.IsSpecified(cover) != isSpecified) settings_.SetIsSpecified(cover, isSpecified);
    };
    // A cover that the printer doesn't support is left as it is. For cover-none, or without an
    // option, both supported covers end up unspecified.
    if (supported_.front) setIsSpecified(front, option == kFrontOnly || HasBoth(option));
    if (supported_.back) setIsSpecified(back, option == kBackOnly || HasBoth(option));
}

// A change of a cover is newer than what the option was waiting to do, so that is given up, even
// if the option isn't supported.
void Covers::FollowCovers(Changes const& changed) {
    isOptionPending_ = false;
    if (!supported_.option) return;
    auto const &front = front_.GetFeatureIdWithContext(), &back = back_.GetFeatureIdWithContext();
    bool const hasFront = supported_.front && settings_.IsSpecified(front);
    bool const hasBack = supported_.back && settings_.IsSpecified(back);
    // With one cover at most, the option follows from what is there. An unsupported cover counts
    // as missing: a specified front with an unsupported back gives front-only.
    if (!hasFront || !hasBack) {
        SetOption(hasFront ? kFrontOnly : hasBack ? kBackOnly : kNone);
        return;
    }

    bool const areEqual = settings_.AreSettingValuesEqual(front, back);
    FeatureIdWithContext const importing(kIsImporting);
    bool isImporting = false;
    if (services_.IsFeatureSupported(importing)) settings_.GetBooleanValue(importing, isImporting);
    tagValueEnum option = GetOption();
    // In an import the covers decide and the option from before doesn't count. Covers that differ
    // become both-different here, which also keeps the copying below from overwriting one of them.
    if (isImporting) option = areEqual ? kBothSame : kBothDifferent;

    // Both covers came at once and are alike. An option for both stays as it is; from front-only
    // it becomes both-different, so a later change of one isn't copied to the other.
    if (areEqual && changed.front && changed.back) {
        SetOption(HasBoth(option) ? option : kBothDifferent);
        services_.ProcessEvent(EventNotification(EVENT_UI_UPDATE_SUMMERY_EDIT_CONTENTS));
        return;
    }
    if (!areEqual && option == kBothSame) {
        // Covers that are to be the same take each other's changes.
        if (changed.front)
            settings_.CopySetting(front, back);
        else
            settings_.CopySetting(back, front);
    }
    // Covers that happen to be alike don't turn into both-same: adding a back that equals the
    // front to front-only gives both-different.
    SetOption(option == kBothSame ? kBothSame : kBothDifferent);
}

// The argument picks the cover and is also the option under which it stands alone. For the back,
// back-only and both options for two covers will do, while front-only and cover-none won't.
bool Covers::HasCover(tagValueEnum onlyThisOne, Support support) {
    if (support == kAskAgain) QuerySupport({false, true, true});
    if (!(onlyThisOne == kFrontOnly ? supported_.front : supported_.back)) return false;
    tagValueEnum const option = GetOption();
    return option == onlyThisOne || HasBoth(option);
}

bool Covers::IsAFrontCover(Support support) { return HasCover(kFrontOnly, support); }
bool Covers::IsABackCover(Support support) { return HasCover(kBackOnly, support); }

void Covers::EnsurePaperSizeIsSpecified(Dimension const& width, Dimension const& height,
                                        bool onlyBlankCovers) {
    if (IsAFrontCover() && (!onlyBlankCovers || front_.IsCoverBlank()))
        front_.EnsurePaperSizeIsSpecified(width, height);
    // The call for the front has just asked about the support of both covers, so the known answer
    // will do. This relies on the front being dealt with first.
    if (IsABackCover(kAsKnown) && (!onlyBlankCovers || back_.IsCoverBlank()))
        back_.EnsurePaperSizeIsSpecified(width, height);
}

// In the tree that these covers stand in, which need not be the job's.
void Covers::RemoveCoverAndSetToDefaults(FeatureIdWithContext const& cover) {
    // Reset first, so that the cover ends up unspecified whatever its defaults say.
    ResetCollection(settings_, cover.GetFeatureId().GetFeatureEnum());
    settings_.SetIsSpecified(cover, false);
}

// Items of other kinds are ignored. Of a cover, only its side and its path are used, and the
// deletion takes place in settings_.
void Covers::DeleteItem(SpecialPageItem const& item) {
    auto const* const cover = dynamic_cast<CoverItem const*>(&item);
    if (!cover) return;
    bool const isFront = cover->GetWhichCover() == CoverItem::WHICH_COVER_FRONT;
    tagValueEnum const otherOne = isFront ? kBackOnly : kFrontOnly;
    RemoveCoverAndSetToDefaults(cover->GetFeatureIdWithContext());
    // Names the cover that is left: deleting the front from both-same gives back-only, and
    // deleting it from front-only gives cover-none.
    SetOption(HasCover(otherOne, kAsKnown) ? otherOne : kNone);
}

// Both covers are removed whether or not the printer supports them. Support is asked first, so
// that supported_ is fresh for changes that are followed meanwhile.
void Covers::DeleteAllItems() {
    QuerySupport({true, true, true});
    RemoveCoverAndSetToDefaults(front_.GetFeatureIdWithContext());
    RemoveCoverAndSetToDefaults(back_.GetFeatureIdWithContext());
    SetOption(kNone);
}

// Goes by what is specified, not by the option or by support. The entries point to front_ and
// back_, so the list must not be used once these covers are gone.
void Covers::AddSummaryItemsToSummaryItemList(SpecialPagesSummaryItemList& summary) const {
    for (CoverItem const* const cover : {&front_, &back_})
        if (settings_.IsSpecified(cover->GetFeatureIdWithContext()))
            summary.AddSummaryItem(std::make_unique<CoverSummaryItem>(*cover));
}

}  // namespace drv
