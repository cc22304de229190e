// Which papers the job uses, and what the printer can't take of the user's.
#include <map>

#include "datamodel/datamodeldll/services/datamodelfeatureservices.h"
#include "datamodel/featureref/valuefeaturerefs.h"
#include "datamodel/handlers/effectivemediatype.h"
#include "datamodel/namedpaper/namedpaperservices.h"
#include "datamodel/namedpaper/paperfeatures.h"

namespace drv {

namespace {

// With these two values there is a coated side, and only then does IsPaperOf compare the coating.
constexpr tagValueEnum kOneSided = ValueNamed(paper::kSidesCoated, "one-sided");
constexpr tagValueEnum kTwoSided = ValueNamed(paper::kSidesCoated, "two-sided");
// For these types the number of sheets in a set is part of what the paper is.
constexpr tagValueEnum kTypesInSets[] = {
    ValueNamed(paper::kType, "pre-cut-tabs"), ValueNamed(paper::kType, "kdrv-ordered-stock"),
    ValueNamed(paper::kType, "pre-cut-tabs-textured"), ValueNamed(paper::kType, "ordered-textured")};

// Anything but a specified value reads as empty, so two unspecified options compare as equal.
ValueId GetOption(Settings const& settings, FeatureIdWithContext const& setting) {
    ValueId value;
    return settings.GetOptionValue(setting, value) == kReadSpecified ? value : ValueId();
}
// An absent number stays distinct from zero, and two absent ones are equal.
std::optional<std::int32_t> GetInteger(Settings const& settings, FeatureIdWithContext const& setting) {
    std::int32_t value = 0;
    return settings.GetIntegerValue(setting, value) == kReadSpecified ? std::optional(value) : std::nullopt;
}

// Whether a place of the job has a paper that is like this one of the same name.
bool IsPaperOf(FeatureIdWithContext const& place, FeatureIdWithContext const& named, Settings const& settings,
               FeatureServices& services) {
    auto const haveSame = [&](tagFeatureEnum attribute) {
        return GetOption(settings, paper::GetAttribute(place, attribute)) ==
               GetOption(settings, paper::GetAttribute(named, attribute));
    };
    auto const haveSameNumber = [&](tagFeatureEnum attribute) {
        return GetInteger(settings, paper::GetAttribute(place, attribute)) ==
               GetInteger(settings, paper::GetAttribute(named, attribute));
    };
    // An attribute that the place can't hold would always differ from the paper's, so it is passed
    // over instead of ruling the paper out.
    auto const haveSameIfSupported = [&](tagFeatureEnum attribute) {
        return !services.IsFeatureSupported(paper::GetAttribute(place, attribute)) || haveSame(attribute);
    };
    // A paper of any size goes with every size of the job.
    ValueId const size = GetOption(settings, paper::GetEffectiveAttribute(named, paper::kSizeOption));
    if (size == ValueId() && !place.IsFeatJob() &&
        GetOption(settings, paper::GetEffectiveAttribute(place, paper::kSizeOption)) != size)
        return false;
    // Where the paper has a plain type, the job's effective type may say more than the paper's, such as
    // heavyweight stationery; what it says more is compared below.
    auto const getNamed = [&](tagFeatureEnum attribute) {
        return GetOption(settings, paper::GetAttribute(named, attribute)).GetValueEnum();
    };
    // Type, pre-printed and recycled together give one plain type, or an empty value if they have
    // none.
    ValueId const plainType = GetPlainMediaType({.type = getNamed(paper::kType),
                                                 .prePrinted = getNamed(paper::kPrePrinted),
                                                 .recycled = getNamed(paper::kRecycled)});
    ValueId const type = GetOption(settings, paper::GetEffectiveAttribute(named, paper::kType));
    // The place's own type must equal the plain type, so if that is empty the place must have no
    // type either. Only then do the effective types decide. With a plain type, a differing
    // effective type is no obstacle.
    if (GetOption(settings, paper::GetAttribute(place, paper::kType)) != plainType ||
        (plainType == ValueId() &&
         GetOption(settings, paper::GetEffectiveAttribute(place, paper::kType)) != type))
        return false;
    // The count matters only for sets: tabs in sets of 5 don't match tabs in sets of 3, while for
    // "stationery" the count is ignored.
    bool const comesInSets = std::ranges::find(kTypesInSets, type.GetValueEnum()) != std::end(kTypesInSets);
    if (comesInSets && !haveSameNumber(paper::kOrderCount)) return false;
    if (!haveSame(paper::kColor) || !haveSameNumber(paper::kWeight) || !haveSame(paper::kHoleCount) ||
        !haveSame(paper::kSidesCoated))
        return false;
    // Both have the same coated sides by now, so the paper's value speaks for the place too.
    tagValueEnum const sides =
        GetOption(settings, paper::GetAttribute(named, paper::kSidesCoated)).GetValueEnum();
    if ((sides == kOneSided || sides == kTwoSided) && !haveSame(paper::kCoating)) return false;
    return haveSameIfSupported(paper::kTooth) && haveSameIfSupported(paper::kGrain);
}

}  // namespace

// Marks the papers of both lists that the job uses. All marks are cleared first, then each place
// in the job that names a paper is looked up by list and name, and IsPaperOf decides among the
// papers found.
void NamedPaperServices::UpdateFlagForNamedPapersCurrentlyUsedInJob() {
    // Indexed by isUserList. Several papers may share a name, hence the multimap. It only borrows
    // the items, so the lists must not change before the method ends.
    std::multimap<ValueId, NamedPaperItem*> papersByName[2];  // of the printer, of the user
    for (bool const isUserList : {false, true}) {
        // A list may have no items object yet.
        if (!GetListOf(isUserList).items) continue;
        for (auto const& paper : GetListOf(isUserList).items->GetItems()) {
            // This comes before the name is tested, so that nameless papers lose an old mark too,
            // even if the method returns early below.
            paper->SetIsUsedInJob(false);
            if (paper->GetName() != ValueId())
                papersByName[isUserList].emplace(paper->GetName(), paper.Get());
        }
    }
    if (papersByName[false].empty() && papersByName[true].empty()) return;

    DataModelFeatureServices& services = components_.services;
    Settings const& settings = components_.settings;
    std::vector<FeatureIdWithContext> places;
    services.GetAllContextsForFeature(paper::kNameInJob, places);
    for (FeatureIdWithContext const& place : places) {
        if (place.Contains(FeatureId(paper::kDraft))) continue;  // no part of the job
        // A name means something only together with its list, since both lists may use the same
        // one. Places that name neither list are skipped.
        tagValueEnum const list = GetOption(settings, {place, paper::kListOfName}).GetValueEnum();
        if (list != paper::kPrinterList && list != paper::kUserList) continue;
        // A place without a name finds nothing, because papers with an empty name were not entered
        // above.
        auto const [first, last] = papersByName[list == paper::kUserList].equal_range(
            GetOption(settings, {place, paper::kNameInJob}));
        // All papers of that name are tried, and more than one may be marked.
        for (auto paper = first; paper != last; ++paper)
            if (IsPaperOf(place, paper->second->GetFeatureIdWithContext(), settings, services))
                paper->second->SetIsUsedInJob(true);
    }
}

// Reports a setting that the printer lacks differently from a value that it doesn't offer. A value
// that was made up by a user passes if the capability admits such values, even though it isn't in
// the list.
void NamedPaperServices::ValidateUserPaperOptionFeature(FeatureServices& services, NamedPaperItem& paper,
                                                        FeatureIdWithContext const& path,
                                                        std::optional<OptionCapability> const& capability) {
    ValueId const value = services.GetOptionFeature(path).GetValue();
    // A paper that says nothing about the attribute can't conflict with the printer.
    if (value == ValueId()) return;
    if (!capability)
        paper.IdentifyFeatureAsUnsupported(path.GetFeatureId());
    else if (!capability->ValueIsSupported(value) &&
             !(value.IsDynamicallyGeneratedAttributeId() && capability->SupportsUserDefinedValues()))
        paper.IdentifyFeatureAsHavingAnUnsupportedValue(path.GetFeatureId());
}

void NamedPaperServices::ValidateUserPapersAgainstCurrentDevice() {
    if (!userPapers_.items || userPapers_.items->IsEmpty()) return;
    DataModelFeatureServices& services = components_.services;
    // The job's media collection shows what the printer can do. An attribute it doesn't support
    // gives no value, which the checks below report as unsupported.
    auto const getSetting = [&](tagFeatureEnum attribute) {
        FeatureIdWithContext const setting{kMediaCollection, attribute};
        return services.IsFeatureSupported(setting) ? std::optional(setting) : std::nullopt;
    };
    auto const getOptions = [&](tagFeatureEnum attribute) {
        auto const setting = getSetting(attribute);
        return setting ? std::optional(services.GetOptionFeature(*setting).GetOptionCapabilities())
                       : std::nullopt;
    };
    auto const getRanges = [&](tagFeatureEnum attribute) {
        auto const setting = getSetting(attribute);
        return setting ? std::optional(GetSupportedRanges(components_.capabilities, *setting)) : std::nullopt;
    };
    // These are kept out of the table below because they are checked differently: the type is read
    // from the effective media, and the capability of the front coating serves for both sides.
    auto const types = getOptions(paper::kType), coatings = getOptions(paper::kFrontCoating);
    // The capabilities are fetched once, before the loop, as they are the same for every paper.
    std::pair<tagFeatureEnum, std::optional<OptionCapability>> const options[] = {
        {paper::kColor, getOptions(paper::kColor)},
        {paper::kHoleCount, getOptions(paper::kHoleCount)},
        {paper::kSidesCoated, getOptions(paper::kSidesCoated)},
        {paper::kTooth, getOptions(paper::kTooth)},
        {paper::kGrain, getOptions(paper::kGrain)},
    };
    // Numbers are checked against ranges, not against a list of options.
    std::pair<tagFeatureEnum, std::optional<std::vector<RangeOfInteger>>> const numbers[] = {
        {paper::kWeight, getRanges(paper::kWeight)},
        {paper::kOrderCount, getRanges(paper::kOrderCount)},
    };

    for (auto const& paper : userPapers_.items->GetItems()) {
        FeatureIdWithContext const& place = paper->GetFeatureIdWithContext();
        auto const checkOption = [&](FeatureIdWithContext const& setting, auto const& capability) {
            ValidateUserPaperOptionFeature(services, *paper, setting, capability);
        };
        paper->ValidateAgainstCurrentDevice(services);
        // Only the type is taken from the paper's effective media; the other attributes come from
        // what the paper itself states.
        checkOption(paper::GetEffectiveAttribute(place, paper::kType), types);
        for (auto const& [attribute, capability] : options)
            checkOption(paper::GetAttribute(place, attribute), capability);
        // There is no capability for the back alone.
        if (GetOption(components_.settings, paper::GetAttribute(place, paper::kFrontCoating)) != ValueId())
            for (tagFeatureEnum const side : {paper::kFrontCoating, paper::kBackCoating})
                checkOption(paper::GetAttribute(place, side), coatings);
        // A number has to lie in at least one range: with 60 to 90 and 100 to 120, a weight of 110
        // passes and 95 is reported as an unsupported value. Without support for the attribute the
        // whole setting is reported, and an unspecified number is skipped.
        for (auto const& [attribute, ranges] : numbers) {
            auto const number = GetInteger(components_.settings, paper::GetAttribute(place, attribute));
            if (!number) continue;
            if (!ranges)
                paper->IdentifyFeatureAsUnsupported(attribute);
            else if (std::ranges::none_of(*ranges,
                                          [&](auto const& range) { return range.IsInRange(*number); }))
                paper->IdentifyFeatureAsHavingAnUnsupportedValue(attribute);
        }
    }
}

}  // namespace drv
