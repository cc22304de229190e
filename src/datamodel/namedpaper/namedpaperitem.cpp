/*
 * Reads and writes one paper through its path in the settings. Of what they say about it, the
 * handle keeps just the name, so that comparing two papers needs no lookup; whether a paper is no
 * more than a name is read there each time. A new paper begins as a path behind the last item of
 * the user's list, and writing to that path is what adds it.
 */
#include "datamodel/namedpaper/namedpaperitem.h"

#include "base/format.h"
#include "datamodel/namedpaper/paperfeatures.h"

namespace drv {

namespace {

FeatureIdWithContext GetPathOfNewItem(Settings const& settings) {
    // With three papers the indexes are 0 to 2, so the path gets index 3, where nothing stands
    // until it is written to.
    FeatureIdWithContext const list = paper::GetList(true);
    return GetListItem(list, settings.GetNumberOfListItems(list));
}

}  // namespace

NamedPaperItem::NamedPaperItem(Settings& settings, FeatureIdWithContext const& path)
    : settings_(settings), place_(MakeShared<Place>(path)) {
    ReinitializeFromSettings();
}
NamedPaperItem::NamedPaperItem(Settings& settings, unsigned index, bool isUserPaper)
    : NamedPaperItem(settings, GetListItem(paper::GetList(isUserPaper), index)) {}
// The copy has a place of its own: a move or deletion recorded for one handle doesn't reach the
// other.
NamedPaperItem::NamedPaperItem(NamedPaperItem const& other)
    : settings_(other.settings_),
      place_(MakeShared<Place>(*other.place_)),
      name_(other.name_),
      isTemporary_(other.isTemporary_) {}

std::unique_ptr<NamedPaperItem> NamedPaperItem::CreateNewItem(Settings& settings, ValueId const& name) {
    auto item = std::make_unique<NamedPaperItem>(settings, GetPathOfNewItem(settings));
    item->SetNameInSettings(name);
    return item;
}

std::unique_ptr<NamedPaperItem> NamedPaperItem::CreateCopyButWithDifferentName(NamedPaperItem const& paper,
                                                                               ValueId const& name) {
    // Found before the copy makes the list longer; afterwards the path would lead one item too
    // far.
    FeatureIdWithContext const path = GetPathOfNewItem(paper.settings_);
    paper.settings_.CopySetting(paper.GetFeatureIdWithContext(), path);
    auto item = std::make_unique<NamedPaperItem>(paper.settings_, path);
    // The constructor has just set this to false and read the name of the source, so both are put
    // right here.
    item->isTemporary_ = paper.isTemporary_;
    item->SetNameInSettings(name);
    return item;
}

void NamedPaperItem::ReinitializeFromSettings() {
    ValueId name;
    bool const hasName =
        settings_.GetOptionValue(paper::GetAttribute(place_->path, paper::kKey), name) == kReadSpecified;
    name_ = hasName ? name : ValueId();
    isTemporary_ = false;
}

void NamedPaperItem::SetNameInSettings(ValueId const& name) {
    name_ = name;
    settings_.SetOptionValue(paper::GetAttribute(place_->path, paper::kKey), name);
}

// One specified attribute is enough for a no. The key isn't looked at, nor is the info text.
bool NamedPaperItem::IsNameOnly() const {
    for (tagFeatureEnum const attribute :
         {paper::kColor, paper::kHoleCount, paper::kWeight, paper::kSidesCoated, paper::kGrain, paper::kTooth,
          paper::kDescription, paper::kType, paper::kRecycled, paper::kPrePrinted})
        if (settings_.IsSpecified(paper::GetAttribute(place_->path, attribute))) return false;
    return !settings_.IsSpecified(paper::GetEffectiveAttribute(place_->path, paper::kSizeOption));
}

void NamedPaperItem::ValidateAgainstCurrentDevice(FeatureServices const&) noexcept {
    // Looking a paper up twice must not list its features twice.
    unsupported_.clear();
    unsupportedValues_.clear();
}

CKString NamedPaperItem::GetDumpDisplayString(bool verbose) const {
    auto const getTextIf = [](bool holds, char const* text) { return CKString(holds ? text : ""); };
    return KelvoUtilities::SafeFormatString(
        "Name: %s, FeatureIdWithContext: %s, %s%s%s", name_.GetDisplayString(),
        place_->path.GetDumpDisplayString(verbose), getTextIf(isUsedInJob_, "Used in Job!, "),
        getTextIf(ContainsUnsupportedFeatures(), "Has Unsupported Features, "),
        getTextIf(ContainsUnsupportedValues(), "Has Unsupported Values - Paper not usable"));
}

}  // namespace drv
