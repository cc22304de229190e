#include "datamodel/namedpaper/namedpaperitem.h"

#include "base/format.h"
#include "datamodel/namedpaper/paperfeatures.h"

namespace drv {

namespace {

FeatureIdWithContext GetPathOfNewItem(Settings const& settings) {
    FeatureIdWithContext const list = paper::GetList(true);
    return GetListItem(list, settings.GetNumberOfListItems(list));
}

}  // namespace

NamedPaperItem::NamedPaperItem(Settings& settings, FeatureIdWithContext const& path)
    : settings_(settings), path_(path) {
    ValueId name;
    if (settings.GetOptionValue(paper::GetAttribute(path, paper::kKey), name) == kReadSpecified) name_ = name;
}
NamedPaperItem::NamedPaperItem(Settings& settings, unsigned index, bool isUserPaper)
    : NamedPaperItem(settings, GetListItem(paper::GetList(isUserPaper), index)) {}
NamedPaperItem::NamedPaperItem(NamedPaperItem const& other)
    : settings_(other.settings_), path_(other.path_), name_(other.name_), isTemporary_(other.isTemporary_) {}

std::unique_ptr<NamedPaperItem> NamedPaperItem::CreateNewItem(Settings& settings, ValueId const& name) {
    auto item = std::make_unique<NamedPaperItem>(settings, GetPathOfNewItem(settings));
    item->SetNameInSettings(name);
    return item;
}

std::unique_ptr<NamedPaperItem> NamedPaperItem::CreateCopyButWithDifferentName(NamedPaperItem const& paper,
                                                                               ValueId const& name) {
    FeatureIdWithContext const path = GetPathOfNewItem(paper.settings_);
    paper.settings_.CopySetting(paper.path_, path);
    auto item = std::make_unique<NamedPaperItem>(paper.settings_, path);
    item->isTemporary_ = paper.isTemporary_;
    item->SetNameInSettings(name);
    return item;
}

void NamedPaperItem::SetNameInSettings(ValueId const& name) {
    name_ = name;
    settings_.SetOptionValue(paper::GetAttribute(path_, paper::kKey), name);
}

bool NamedPaperItem::IsNameOnly() const {
    for (tagFeatureEnum const attribute :
         {paper::kColor, paper::kHoleCount, paper::kWeight, paper::kSidesCoated, paper::kGrain, paper::kTooth,
          paper::kDescription, paper::kType, paper::kRecycled, paper::kPrePrinted})
        if (settings_.IsSpecified(paper::GetAttribute(path_, attribute))) return false;
    return !settings_.IsSpecified(paper::GetEffectiveAttribute(path_, paper::kSizeOption));
}

void NamedPaperItem::ValidateAgainstCurrentDevice(FeatureServices const&) noexcept {
    unsupported_.clear();
    unsupportedValues_.clear();
}

CKString NamedPaperItem::GetDumpDisplayString(bool verbose) const {
    auto const getTextIf = [](bool holds, char const* text) { return CKString(holds ? text : ""); };
    return KelvoUtilities::SafeFormatString(
        "Name: %s, FeatureIdWithContext: %s, %s%s%s", name_.GetDisplayString(),
        path_.GetDumpDisplayString(verbose), getTextIf(isUsedInJob_, "Used in Job!, "),
        getTextIf(ContainsUnsupportedFeatures(), "Has Unsupported Features, "),
        getTextIf(ContainsUnsupportedValues(), "Has Unsupported Values - Paper not usable"));
}

}  // namespace drv
