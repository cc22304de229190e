// From one paper, the draft or a place of the job to another.
#include "datamodel/datamodeldll/services/datamodelfeatureservices.h"
#include "datamodel/featureref/valuefeaturerefs.h"
#include "datamodel/handlers/effectivemediatype.h"
#include "datamodel/namedpaper/namedpaperservices.h"
#include "datamodel/namedpaper/paperfeatures.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kTray = FeatureNamed("kdrv-ui-pcl-tray-temp-col");
constexpr tagValueEnum kOrderedStock = ValueNamed(paper::kType, "kdrv-ordered-stock");
constexpr tagValueEnum kMixedSizes = ValueNamed(paper::kSizeOption, "Mixed_Sizes");
constexpr tagValueEnum kUnnamedSize = ValueNamed(paper::kSizeOption, "KelvoCustom");
constexpr tagValueEnum kUncoated = ValueNamed(paper::kSidesCoated, "uncoated");
constexpr tagValueEnum kNotRecycled = ValueNamed(paper::kRecycled, "none");
constexpr tagValueEnum kBlank = ValueNamed(paper::kPrePrinted, "blank");

// What is taken over as it is. The other attributes depend on each other, or have values that say nothing.
constexpr tagFeatureEnum kPlainAttributes[] = {paper::kColor, paper::kHoleCount, paper::kWeight,
                                               paper::kGrain, paper::kTooth,     paper::kDescription};

// Only what the target supports is written. What the source doesn't say becomes unspecified there. What goes
// into the job is cleared first: it is the user's choice, also where a rule has set the same.
class PaperCopy {
public:
    PaperCopy(FeatureRefComponents const& components, FeatureIdWithContext const& from,
              FeatureIdWithContext const& to)
        : components_(components), settings_(components.settings), from_(from), to_(to) {}

    void CopyAll() const;

private:
    static bool Is(tagFeatureEnum place, FeatureIdWithContext const& path) {
        return path.GetSetting().GetFeatureEnum() == place;
    }
    bool IsIntoJob() const { return !Is(paper::kPapers, to_) && !Is(paper::kDraft, to_); }
    bool IsNameOnly() const;
    bool IsOrdered() const;

    ValueId GetOption(FeatureIdWithContext const& setting) const {
        ValueId value;
        return settings_.GetOptionValue(setting, value) == kReadSpecified ? value : ValueId();
    }
    ValueId Get(tagFeatureEnum attribute) const { return GetOption(paper::GetAttribute(from_, attribute)); }
    ValueId GetPlainType() const;
    std::int32_t GetNumber(tagFeatureEnum attribute) const {
        std::int32_t number = 0;
        FeatureIdWithContext const setting = paper::GetAttribute(from_, attribute);
        return settings_.GetIntegerValue(setting, number) == kReadSpecified ? number : 0;
    }

    bool Has(FeatureIdWithContext const& setting) const {
        return components_.services.IsFeatureSupported(setting);
    }
    void Clear(FeatureIdWithContext const& setting) const {
        if (settings_.IsSpecified(setting) && Has(setting)) settings_.SetIsSpecified(setting, false);
    }
    void SetOption(FeatureIdWithContext const& setting, ValueId const& value) const {
        if (value == ValueId() || IsIntoJob()) Clear(setting);
        if (value != ValueId() && Has(setting)) settings_.SetOptionValue(setting, value);
    }
    void Set(tagFeatureEnum attribute, ValueId const& value) const {
        SetOption(paper::GetAttribute(to_, attribute), value);
    }
    void Copy(FeatureIdWithContext const& source, FeatureIdWithContext const& setting) const {
        bool const isSaid = settings_.IsSpecified(source);
        if (!isSaid || IsIntoJob()) Clear(setting);
        if (isSaid && Has(setting)) settings_.CopySetting(source, setting);
    }
    void Copy(tagFeatureEnum attribute) const {
        Copy(paper::GetAttribute(from_, attribute), paper::GetAttribute(to_, attribute));
    }

    void Specify(FeatureIdWithContext const& collection) const {
        if (settings_.IsSpecified(collection) || !Has(collection)) return;
        // A new one begins empty: its default has what paper of the job must have.
        if (!settings_.Exists(collection))
            settings_.SetValue(collection, std::make_unique<ListOfAttributes>());
        settings_.SetIsSpecified(collection, true);
    }
    void SpecifyCollections() const;
    void CopyInfo() const;
    void CopyAttributes() const;
    void CopySize() const;
    ValueId GetEffectiveType() const;

    FeatureRefComponents const& components_;
    Settings& settings_;
    FeatureIdWithContext const& from_;
    FeatureIdWithContext const& to_;
};

// Where there must be a type, paper that says nothing of it has the usual one, not that of the paper before.
ValueId PaperCopy::GetPlainType() const {
    MediaDescription const media{.type = Get(paper::kType).GetValueEnum(),
                                 .prePrinted = Get(paper::kPrePrinted).GetValueEnum(),
                                 .recycled = Get(paper::kRecycled).GetValueEnum()};
    FeatureIdWithContext const target = paper::GetAttribute(to_, paper::kType);
    bool const isOpen = GetEffectiveMediaType(media) == kUnspecified;
    if (isOpen && IsIntoJob() && components_.capabilities.IsRequired(target))
        return components_.services.GetOptionFeature(target).GetDefaultValue();
    return GetPlainMediaType(media);
}

bool PaperCopy::IsNameOnly() const {
    bool isByName = false;
    FeatureIdWithContext const flag(from_, paper::kByName);
    if (settings_.GetBooleanValue(flag, isByName) == kReadSpecified) return isByName;
    return NamedPaperItem(settings_, from_).IsNameOnly();
}

// It comes in sets of so many different sheets.
bool PaperCopy::IsOrdered() const { return GetNumber(paper::kOrderCount) != 0; }

void PaperCopy::CopyAll() const {
    bool const isNameOnly = IsNameOnly();
    if (isNameOnly && Is(paper::kPapers, to_))  // it may have been described until now
        for (FeatureIdWithContext const& collection : {to_, paper::GetMember(to_, {kMediaCollection})})
            settings_.SetValue(collection, std::make_unique<ListOfAttributes>());
    if (FeatureIdWithContext const flag(to_, paper::kByName); Has(flag))
        settings_.SetBooleanValue(flag, isNameOnly);
    CopyInfo();
    ValueId const name = Is(paper::kPapers, from_) ? Get(paper::kKey) : GetOption({from_, paper::kNameInJob});
    if (isNameOnly) {
        FeatureIdWithContext const media(to_, paper::kMedia);
        return SetOption(Has(media) ? media : paper::GetAttribute(to_, paper::kKey), name);
    }

    SpecifyCollections();
    Set(paper::kKey, name);
    SetOption({to_, paper::kNameInJob}, name);
    CopyAttributes();
    CopySize();
    SetOption(paper::GetEffectiveAttribute(to_, paper::kType), GetEffectiveType());
    if (Is(paper::kPapers, from_) && !Is(paper::kPapers, to_))
        SetOption({to_, paper::kListOfName},
                  from_.Contains(FeatureId(paper::kUserPapers)) ? paper::kUserList : paper::kPrinterList);
    // Whoever follows the job's own paper hears of it when a page gets another one, too.
    FeatureIdWithContext const ofJob{paper::kEffective, kMediaCollection};
    if (!IsIntoJob() || !settings_.IsSpecified(ofJob)) return;
    settings_.SetIsSpecified(ofJob, false);
    settings_.SetIsSpecified(ofJob, true);
}

// What is written into a collection that isn't specified doesn't count.
void PaperCopy::SpecifyCollections() const {
    for (FeatureIdWithContext const& collection :
         {to_, paper::GetMember(to_, {kMediaCollection}), paper::GetMember(to_, {paper::kEffective}),
          paper::GetMember(to_, {paper::kEffective, kMediaCollection})})
        Specify(collection);
}

void PaperCopy::CopyInfo() const {
    FeatureIdWithContext const info = Is(paper::kDraft, from_)
                                          ? FeatureIdWithContext(from_, paper::kInfoInDialog)
                                          : paper::GetAttribute(from_, paper::kInfo);
    Copy(info, paper::GetAttribute(to_, paper::kInfo));
    if (Is(paper::kDraft, to_)) Copy(info, {to_, paper::kInfoInDialog});
}

void PaperCopy::CopyAttributes() const {
    for (tagFeatureEnum const attribute : kPlainAttributes) Copy(attribute);
    if (IsOrdered())
        Copy(paper::kOrderCount);
    else
        Clear(paper::GetAttribute(to_, paper::kOrderCount));

    if (Has(paper::GetAttribute(to_, paper::kSidesCoated))) {
        ValueId const sides = Get(paper::kSidesCoated);
        bool const isCoated = sides != ValueId() && sides != ValueId(kUncoated);
        Set(paper::kSidesCoated, sides);
        Copy(paper::kFrontCoating);
        Copy(paper::kBackCoating);
        Set(paper::kCoating, isCoated ? Get(paper::kCoating) : ValueId());
    }

    ValueId const recycled = Get(paper::kRecycled), print = Get(paper::kPrePrinted);
    Set(paper::kRecycled, recycled == ValueId(kNotRecycled) ? ValueId() : recycled);
    Set(paper::kPrePrinted, print == ValueId(kBlank) ? ValueId() : print);
    Set(paper::kType, GetPlainType());
}

// A paper without sides goes into the job in the size that the job has: a name alone is what its draft began
// with. In the dialog users choose the plain size.
void PaperCopy::CopySize() const {
    ValueId size = Is(paper::kDraft, from_) ? Get(paper::kSizeOption) : ValueId();
    if (size == ValueId()) size = GetOption(paper::GetEffectiveAttribute(from_, paper::kSizeOption));
    FeatureIdWithContext const width =
        paper::GetMember(from_, {kMediaCollection, paper::kSize, paper::kWidth});
    if (IsIntoJob() && !settings_.IsSpecified(width) && size != ValueId(kMixedSizes)) return;
    FeatureIdWithContext const sizes[] = {paper::GetAttribute(to_, paper::kSize),
                                          paper::GetEffectiveAttribute(to_, paper::kSize)};
    for (tagFeatureEnum const side : {paper::kWidth, paper::kLength}) {
        FeatureIdWithContext const source = paper::GetMember(from_, {kMediaCollection, paper::kSize, side});
        if (IsIntoJob() && !settings_.IsSpecified(source)) {
            Clear(paper::GetAttribute(to_, paper::kSizeOption));
            continue;
        }
        for (FeatureIdWithContext const& sides : sizes) {
            if (settings_.IsSpecified(source)) Specify(sides);
            Copy(source, {sides, side});
        }
    }
    if (size == ValueId(kMixedSizes))
        for (FeatureIdWithContext const& sides : sizes) Clear(sides);
    // Sides that no size has would leave the name of the size before.
    if (size == ValueId(kUnnamedSize) && !Is(paper::kPapers, to_)) Set(paper::kSizeOption, size);
    if (!Is(kTray, to_) && (!IsIntoJob() || size != ValueId()))
        SetOption(paper::GetEffectiveAttribute(to_, paper::kSizeOption), size);
}

ValueId PaperCopy::GetEffectiveType() const {
    if (IsIntoJob()) {
        // The job may have a type that says more, such as heavyweight stationery. With the simple one, its
        // handler would go by that and drop the weight.
        ValueId const type = GetEffectiveMediaType({.type = GetPlainType().GetValueEnum(),
                                                    .weight = GetNumber(paper::kWeight),
                                                    .frontCoating = Get(paper::kFrontCoating).GetValueEnum(),
                                                    .holeCount = Get(paper::kHoleCount).GetValueEnum(),
                                                    .tooth = Get(paper::kTooth).GetValueEnum(),
                                                    .prePrinted = Get(paper::kPrePrinted).GetValueEnum(),
                                                    .recycled = Get(paper::kRecycled).GetValueEnum(),
                                                    .orderCount = GetNumber(paper::kOrderCount)});
        std::vector<ValueId> offered;
        components_.capabilities.GetSupportedValueIds(paper::GetEffectiveAttribute(to_, paper::kType),
                                                      offered);
        if (std::ranges::find(offered, type) != offered.end()) return type;
    }
    ValueId type = GetOption(paper::GetEffectiveAttribute(from_, paper::kType));
    if (type == ValueId() && IsIntoJob()) type = GetPlainType();
    return type.IsDynamicallyGeneratedAttributeId() && IsOrdered() ? ValueId(kOrderedStock) : type;
}

}  // namespace

void NamedPaperServices::CopyNamedPaperSettings(FeatureIdWithContext const& from,
                                                FeatureIdWithContext const& to) {
    MassSet massSet(components_.services);
    PaperCopy(components_, from, to).CopyAll();
    massSet.Close();
}

}  // namespace drv
