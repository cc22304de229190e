#include "datamodel/handlers/mediahandler.h"

#include <map>

#include "base/environment.h"
#include "base/textresources.h"
#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/datamodeldll/services/hostservices.h"
#include "datamodel/datamodeldll/services/sourcedataintegrator.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/featureref/listfeaturerefs.h"
#include "datamodel/handlers/joblevelmediasizehandler.h"
#include "datamodel/handlers/mediasizes.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kMediaType = FeatureNamed("media-type");
constexpr tagFeatureEnum kWeight = FeatureNamed("media-weight-metric");
constexpr tagFeatureEnum kFrontCoating = FeatureNamed("media-front-coating");
constexpr tagFeatureEnum kBackCoating = FeatureNamed("media-back-coating");
constexpr tagFeatureEnum kOrderCount = FeatureNamed("media-order-count");
constexpr tagFeatureEnum kApplicationCol = FeatureNamed("kdrv-application-col");
constexpr tagFeatureEnum kCustomWidth = FeatureNamed("kdrv-media-size-custom-width");
constexpr tagFeatureEnum kCustomLength = FeatureNamed("kdrv-media-size-custom-length");
constexpr tagFeatureEnum kCustomUnits = FeatureNamed("kdrv-media-size-custom-units");
constexpr tagFeatureEnum kCustomName = FeatureNamed("kdrv-media-size-custom-name");
constexpr tagFeatureEnum kAnchor = FeatureNamed("kdrv-anchor-point");
constexpr tagValueEnum kUncoated = ValueNamed(kFrontCoating, "none");
constexpr tagValueEnum kOrderedStock = ValueNamed(kMediaType, "kdrv-ordered-stock");
constexpr std::uint32_t kMixedSizesText = 2976;
constexpr std::int32_t kOfficePaper = 80;  // grams a square metre

// What a media collection says of the paper beside its type, weight and order count.
struct OptionAttribute {
    tagFeatureEnum feature;
    tagValueEnum MediaDescription::* value;
};
constexpr OptionAttribute kOptionAttributes[] = {
    {kFrontCoating, &MediaDescription::frontCoating},
    {FeatureNamed("media-hole-count"), &MediaDescription::holeCount},
    {FeatureNamed("media-tooth"), &MediaDescription::tooth},
    {FeatureNamed("media-pre-printed"), &MediaDescription::prePrinted},
    {FeatureNamed("media-recycled"), &MediaDescription::recycled},
};
// Of these, each says that there is nothing special. No tooth does.
constexpr tagValueEnum kPlain[] = {
    kUncoated,
    ValueNamed(FeatureNamed("media-hole-count"), "0"),
    ValueNamed(FeatureNamed("media-pre-printed"), "blank"),
    ValueNamed(FeatureNamed("media-recycled"), "none"),
};

// The attributes that the description gives a value.
std::set<tagFeatureEnum> GetAttributes(MediaDescription const& media) {
    std::set<tagFeatureEnum> attributes;
    if (media.weight != 0) attributes.insert(kWeight);
    for (auto const& [feature, value] : kOptionAttributes)
        if (media.*value != kUnspecified) attributes.insert(feature);
    return attributes;
}

// Only some papers come in sets. Of letterhead, which has no type of its own, nobody knows.
void DropOrderCount(FeatureServices& services, FeatureIdWithContext const& media,
                    MediaDescription const& description) {
    tagValueEnum const type = GetEffectiveMediaType(description);
    bool const isLetterhead = description.type == kUnspecified && type != kUnspecified;
    if (description.orderCount != 0 && !isLetterhead && GetUsualOrderCount(type) == 0)
        SetIsSpecified(services.GetIntegerFeature({media, kOrderCount}), false);
}

std::vector<FeatureIdWithContext> GetWatchedSettings() {
    std::vector<FeatureIdWithContext> settings{{kAnyFeature, kMediaCollection}};
    for (tagFeatureEnum const member : {kMediaType, kOrderCount, kWeight})
        settings.push_back({kAnyFeature, kMediaCollection, member});
    for (auto const& attribute : kOptionAttributes)
        settings.push_back({kAnyFeature, kMediaCollection, attribute.feature});
    return settings;
}

}  // namespace

MediaHandler::MediaHandler(ApplicationFeatureServicesBase* host)
    : host_(host), watched_(*this, GetWatchedSettings()) {}

void MediaHandler::IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) {
    capabilities_ = &integrator.GetCapabilitiesIntegrator();
    if (!host_) return;
    OfferSizes(integrator);
    SetDefaultSize(integrator);
}

void MediaHandler::OfferSizes(SourceDataIntegratorInterfaces& integrator) const {
    ICapabilitiesIntegrator& capabilities = integrator.GetCapabilitiesIntegrator();
    FeatureIdWithContext const job, media(kMediaCollection), application(kApplicationCol);
    FeatureIdWithContext const applicationMedia(application, kMediaCollection);
    capabilities.AddListOfFeaturesSupportedCapability(
        job,
        {kCustomWidth, kCustomLength, kCustomUnits, kCustomName, kApplicationCol,
         FeatureNamed("kdrv-last-ui-app-media-size-option"), kHonorOutputSize, kMediaCollection, kAnchor},
        kMergeItems);
    capabilities.AddSupportedFeature(media, kSizeUnits, kMergeItems);
    capabilities.AddSupportedFeature(application, kMediaCollection, kMergeItems);
    capabilities.AddListOfFeaturesSupportedCapability(applicationMedia, {kMediaSize, kSizeOption, kSizeUnits},
                                                      kMergeItems);
    capabilities.AddListOfFeaturesSupportedCapability({applicationMedia, kMediaSize}, {kWidth, kLength},
                                                      kMergeItems);
    capabilities.AddUserDefinableFeature(applicationMedia, kSizeOption, kMergeItems);
    for (auto const& collection : {applicationMedia, FeatureIdWithContext{kEffectiveCol, kMediaCollection}})
        capabilities.AddListOfFeaturesRequiredCapability(collection, {kSizeOption, kSizeUnits}, kMergeItems);
    capabilities.AddRequiredFeature(job, kAnchor, kMergeItems);

    std::vector<ValueId> sizes;
    for (auto const* const size : host_->GetPageSizeDictionary().GetCustomSizes())
        sizes.push_back(size->GetValueId());
    sizes.push_back(kMixedSizes);
    ValueId(kMixedSizes).ChangeAssociatedDisplayString(TextResourceLoader::LoadStringW(kMixedSizesText));
    capabilities.AddOptionsCapability({media, kSizeOption}, sizes, kMergeItems);
    for (auto const& units : {FeatureIdWithContext(kCustomUnits), FeatureIdWithContext(media, kSizeUnits)})
        capabilities.AddOptionsCapability(units, {kInches, kMillimetres}, kMergeItems);
    std::vector<ValueId> anchors;
    for (char const* const place :
         {"top-left", "bottom-left", "top-right", "bottom-right", "center", "top", "left", "right", "bottom"})
        anchors.emplace_back(kAnchor, CKString("drv-anchor-point-") + place);
    capabilities.AddOptionsCapability(kAnchor, anchors, kMergeItems);
    capabilities.AddOptionsCapability(kHonorOutputSize, {kHonored, kNotHonored}, kMergeItems);
    capabilities.AddIntegerRangeCapability(kCustomName, {1, 31});
    for (tagFeatureEnum const side : {kCustomWidth, kCustomLength})
        capabilities.AddDimensionRangeCapability(FeatureIdWithContext(side),
                                                 {Dimension(1, kInch), Dimension(1000, kInch)});
}

void MediaHandler::SetDefaultSize(SourceDataIntegratorInterfaces& integrator) const {
    ListOfFeaturesRef const defaults = integrator.GetDefaultSettings();
    ValueId value = OperatingSystem::UseEnglishPaperSizes() ? ValueNamed(kSizeOption, "na-letter")
                                                            : ValueNamed(kSizeOption, "iso-a4");
    // Printers have one usual size for all regions. A job begins on that of its document.
    ValueId const printers = defaults.GetOptionFeature(GetPlainSizePath()).GetValue();
    std::vector<ValueId> offered;
    capabilities_->GetSupportedValueIds(GetPlainSizePath(), offered);
    if (IsOneSize(printers) && std::ranges::find(offered, value) == offered.end()) value = printers;
    auto const& size = host_->GetPageSizeDictionary().GetPageSizeEntryRef(value);
    ListOfFeaturesRef const paper = defaults.GetListOfFeatures(kMediaCollection);
    // Usual sides without a name give way, too, if the printer can take the others.
    auto const canBe = [&](tagFeatureEnum side, Dimension const& length) {
        RangeOfDimension range;
        return paper.GetListOfFeatures(FeatureId(kMediaSize)).IsSpecified() &&
               capabilities_->GetDimensionRange({kMediaCollection, kMediaSize, side}, range) &&
               range.IsInRange(length);
    };
    if (IsOneSize(printers) || (canBe(kWidth, size.GetWidth()) && canBe(kLength, size.GetLength())))
        SetSize(paper, size);
    defaults.GetOptionFeature(kHonorOutputSize).SetValue(ValueId(kNotHonored));
    defaults.GetOptionFeature(kAnchor).SetValue(ValueId(ValueNamed(kAnchor, "drv-anchor-point-center")));
    for (tagFeatureEnum const collection : {kEffectiveCol, kApplicationCol})
        SetSize(defaults.GetListOfFeatures({collection, kMediaCollection}), size);
    SetSize(integrator.GetSupplementalDefaultSettings().GetListOfFeatures(kMediaCollection), size);
}

void MediaHandler::RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) {
    watched_.Register(observers);
}

void MediaHandler::UpdateCurrentSettings(FeatureServices& services) {
    services_ = &services;
    attributes_ = {FeatureNamed("media-pre-printed"), FeatureNamed("media-recycled")};
    std::vector<ValueId> types;
    capabilities_->GetSupportedValueIds({kMediaCollection, kMediaType}, types);
    for (ValueId const& type : types)
        attributes_.merge(GetAttributes(DescribeEffectiveMediaType(type.GetValueEnum())));
}

bool MediaHandler::IsUsed(FeatureIdWithContext const& media, tagFeatureEnum attribute) const {
    return (attribute == kOrderCount || attributes_.contains(attribute)) &&
           capabilities_->IsSupported(media, attribute);
}

MediaDescription MediaHandler::Read(FeatureIdWithContext const& media) const {
    ListOfFeaturesRef const settings = services_->GetListOfFeatures(media);
    auto const getNumber = [&](tagFeatureEnum attribute) {
        std::int32_t number = 0;
        return IsUsed(media, attribute) && settings.GetIntegerFeature(FeatureId(attribute)).GetValue(number)
                   ? number
                   : 0;
    };
    MediaDescription result;
    result.type = settings.GetOptionFeature(kMediaType).GetValue().GetValueEnum();
    result.weight = getNumber(kWeight);
    result.orderCount = getNumber(kOrderCount);
    for (auto const& [feature, value] : kOptionAttributes)
        if (IsUsed(media, feature))
            result.*value = settings.GetOptionFeature(FeatureId(feature)).GetValue().GetValueEnum();
    return result;
}

void MediaHandler::Write(FeatureIdWithContext const& media, MediaDescription const& wanted) {
    ListOfFeaturesRef const settings = services_->GetListOfFeatures(media);
    if (wanted != MediaDescription()) BringBack(settings);
    Set(settings.GetOptionFeature(kMediaType), wanted.type);
    // Where the printer must know what the type doesn't tell, the paper is plain, or else the usual one.
    auto const isNeeded = [&](tagFeatureEnum attribute) {
        return wanted != MediaDescription() &&
               capabilities_->IsRequired(FeatureIdWithContext(media, attribute));
    };
    for (auto const& [feature, number] :
         {std::pair(kWeight, wanted.weight), {kOrderCount, wanted.orderCount}}) {
        if (!IsUsed(media, feature)) continue;
        IntegerFeatureRef setting = settings.GetIntegerFeature(FeatureId(feature));
        auto const limit = [&](std::int32_t usual) {  // of a type; the printer may not take it
            auto const range = setting.GetRangeCapabilities().GetLargestAndSmallestRangeValues();
            return std::clamp(usual, range.GetLowerBound(), range.GetUpperBound());
        };
        if (number != 0) {
            Set(setting, limit(number));
        } else if (isNeeded(feature)) {
            setting.SetToDefaultValue();
            // The printer's usual paper may be so heavy that it is of another type.
            MediaDescription usual = wanted;
            if (feature == kWeight && setting.GetValue(usual.weight) &&
                GetEffectiveMediaType(usual) != GetEffectiveMediaType(wanted))
                setting.SetValue(limit(kOfficePaper));
        } else {
            SetIsSpecified(setting, false);
        }
    }
    auto const setOption = [&](tagFeatureEnum feature, tagValueEnum value) {
        OptionFeatureRef const setting = settings.GetOptionFeature(FeatureId(feature));
        if (value != kUnspecified || !isNeeded(feature)) return Set(setting, value);
        std::vector<ValueId> offered;
        capabilities_->GetSupportedValueIds({media, feature}, offered);
        auto const plain = std::ranges::find_first_of(offered, kPlain, {}, &ValueId::GetValueEnum);
        Set(setting, plain != offered.end() ? *plain : setting.GetDefaultValue());
    };
    for (auto const& [feature, value] : kOptionAttributes)
        if (IsUsed(media, feature)) setOption(feature, wanted.*value);
    // Paper that is still coated stays so on both sides.
    tagValueEnum const front = settings.GetOptionFeature(kFrontCoating).GetValue().GetValueEnum();
    if ((front == kUnspecified || front == kUncoated) && capabilities_->IsSupported(media, kBackCoating))
        setOption(kBackCoating, kUnspecified);
}

bool MediaHandler::IsOffered(FeatureIdWithContext const& setting, tagValueEnum value) const {
    std::vector<ValueId> offered;
    capabilities_->GetSupportedValueIds(setting, offered);
    return value == kUnspecified || std::ranges::find(offered, ValueId(value)) != offered.end();
}

// The default stands in for a type that the printer doesn't have.
tagValueEnum MediaHandler::GetOfferedType(tagValueEnum type,
                                          FeatureIdWithContext const& effectiveType) const {
    if (IsOffered(effectiveType, type)) return type;
    return services_->GetOptionFeature(effectiveType).GetDefaultValue().GetValueEnum();
}

// A page without type follows the job. One that has a weight or holes is on paper of its own. The job's paper
// has no type as long as it is letterhead, pre-printed or recycled, and needs one when it isn't any more.
bool MediaHandler::NeedsType(FeatureIdWithContext const& media, MediaDescription const& description) const {
    if (!media.GetContext()->IsFeatJob())
        return description.weight != 0 || description.holeCount != kUnspecified ||
               description.tooth != kUnspecified;
    tagValueEnum const before =
        services_->GetOptionFeature({kEffectiveCol, kMediaCollection, kMediaType}).GetValue().GetValueEnum();
    return before != kUnspecified && DescribeEffectiveMediaType(before).type == kUnspecified &&
           capabilities_->IsRequired(FeatureIdWithContext(media, kMediaType));
}

void MediaHandler::UpdateEffectiveType(FeatureIdWithContext const& media,
                                       FeatureIdWithContext const& effectiveType) {
    MediaDescription description = Read(media);
    if (GetEffectiveMediaType(description) == kUnspecified && NeedsType(media, description)) {
        ValueId const usualType = services_->GetOptionFeature(effectiveType).GetDefaultValue();
        description.type = DescribeEffectiveMediaType(usualType.GetValueEnum()).type;
        Set(services_->GetOptionFeature({media, kMediaType}), ValueId(description.type));
    }
    tagValueEnum const type = GetEffectiveMediaType(description);
    DropOrderCount(*services_, media, description);
    if (type != kUnspecified)  // the page may have followed the job until now
        BringBack(services_->GetListOfFeatures(*effectiveType.GetContext()));
    Set(services_->GetOptionFeature(effectiveType), GetOfferedType(type, effectiveType));
}

void MediaHandler::UpdateMedia(FeatureIdWithContext const& media, FeatureIdWithContext const& effectiveType,
                               std::set<tagFeatureEnum> const& changed) {
    MediaDescription const old = Read(media);
    tagValueEnum const type = services_->GetOptionFeature(effectiveType).GetValue().GetValueEnum();
    // Whoever loads both has said more of the paper than the type does, also of paper from another printer.
    if (GetOfferedType(GetEffectiveMediaType(old), effectiveType) == GetOfferedType(type, effectiveType))
        return DropOrderCount(*services_, media, old);

    MediaDescription wanted = DescribeEffectiveMediaType(type);
    // Where the printer doesn't offer all that it stands for, the type stands for itself.
    bool canBeSaid = IsOffered({media, kMediaType}, wanted.type);
    for (tagFeatureEnum const attribute : GetAttributes(wanted)) canBeSaid &= IsUsed(media, attribute);
    for (auto const& [feature, value] : kOptionAttributes)
        canBeSaid &= IsOffered({media, feature}, wanted.*value);
    if (!canBeSaid) wanted = {.type = type};
    // Paper that the user has defined stays what it is; its effective type only says that it comes in sets.
    if (type == kOrderedStock && ValueId(old.type).IsDynamicallyGeneratedAttributeId()) wanted = old;
    std::int32_t const usualOrderCount = GetUsualOrderCount(type);
    if (usualOrderCount != 0 || ValueId(type).IsDynamicallyGeneratedAttributeId())
        wanted.orderCount = old.orderCount != 0 ? old.orderCount : usualOrderCount;
    // What was chosen together with the type stays, unless the type says it. When the whole collection has
    // come, only a weight of its own can be told from what came along.
    MediaDescription const ofType = wanted;
    bool const isWhole = changed.contains(kMediaType);
    std::int32_t usualWeight = 0;
    services_->GetIntegerFeature({media, kWeight}).GetDefaultValue(usualWeight);
    if (changed.contains(kWeight) && wanted.weight == 0 && !(isWhole && old.weight == usualWeight))
        wanted.weight = old.weight;
    for (auto const& [feature, value] : kOptionAttributes)
        if (changed.contains(feature) && wanted.*value == kUnspecified && !isWhole)
            wanted.*value = old.*value;
    Write(media, wanted);
    if (wanted != ofType) return UpdateEffectiveType(media, effectiveType);  // heavy paper is another type
    // Where the printer takes no paper so heavy, the description would stand for another type.
    if (GetEffectiveMediaType(Read(media)) != type)
        Set(services_->GetOptionFeature({media, kMediaType}), ValueId(type));
}

void MediaHandler::ProcessNotification(INotification const& notification, unsigned) {
    if (!services_) return;
    struct Change {
        std::set<tagFeatureEnum> ofDescription;  // the members
        bool ofEffectiveType = false;
    };
    std::map<FeatureIdWithContext, Change> changes;  // by what has the paper: the job or a page
    std::set<FeatureIdWithContext> putAside;         // collections, as by a ticket that has none
    ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
        FeatureIdWithContext const path(change.GetSettingIdWithContext());
        if (path.Contains(FeatureId(FeatureNamed("media-col-database"))) ||
            path.Contains(FeatureId(kApplicationCol)))
            return;
        if (path.GetFeatureId() == FeatureId(kMediaCollection)) {
            if (IsPutAside(services_->GetListOfFeatures(path))) putAside.insert(path);
            return;
        }
        FeatureIdWithContext const place = *path.GetContext()->GetContext();
        if (place.GetFeatureId() != FeatureId(kEffectiveCol))
            changes[place].ofDescription.insert(path.GetFeatureId().GetFeatureEnum());
        else if (path.GetFeatureId() == FeatureId(kMediaType))
            changes[*place.GetContext()].ofEffectiveType = true;
    });
    if (changes.empty()) return;
    ChangeOrigin const origin = GetOrigin(notification);
    MassSet massSet(*services_);
    // Where the printer has no type for a paper, an answer to its own changes would change the paper.
    watched_.Change(*services_, [&] {
        for (auto const& [place, change] : changes) {
            FeatureIdWithContext const media(place, kMediaCollection);
            FeatureIdWithContext const effectiveMedia(FeatureIdWithContext(place, kEffectiveCol),
                                                      kMediaCollection);
            FeatureIdWithContext const effectiveType(effectiveMedia, kMediaType);
            if (!capabilities_->IsSupported(media, kMediaType) || !capabilities_->IsSupported(effectiveType))
                continue;
            OptionFeatureRef type = services_->GetOptionFeature(effectiveType);
            // When paper comes back, its description tells the type. What was left here would pass for a
            // choice.
            if (putAside.contains(effectiveMedia) && type.Exists() && origin != ChangeOrigin::kUndo)
                type.SetValue(ValueId());
            // What came along with another change, such as the usual type of a new cover, was not chosen.
            bool const isDescriptionChosen =
                putAside.contains(media) || (!change.ofDescription.empty() && !type.IsSpecified()) ||
                (change.ofDescription.contains(kMediaType) && type.GetValue() == type.GetDefaultValue() &&
                 GetEffectiveMediaType(Read(media)) != kUnspecified);
            if (change.ofEffectiveType && !isDescriptionChosen && origin != ChangeOrigin::kStart)
                UpdateMedia(media, effectiveType, change.ofDescription);
            else
                UpdateEffectiveType(media, effectiveType);
        }
    });
    massSet.Close();
}

void MediaHandler::ResetOutputSizeToMatchApplicationSize() {
    if (!services_) return;
    MassSet massSet(*services_);
    ListOfFeaturesRef const application = services_->GetListOfFeatures({kApplicationCol, kMediaCollection});
    if (application.GetOptionFeature(kSizeOption).GetValue().GetValueEnum() == kMixedSizes) {
        // Where the user has chosen them, the document's sides were put aside, and bring back its name. A
        // document that is of mixed sizes itself has none.
        ListOfFeaturesRef const sides = application.GetListOfFeatures(kMediaSize);
        BringBack(sides);
        if (!sides.GetDimensionFeature(kWidth).IsSpecified()) PutAside(sides);
    }
    // An administrator can have all jobs fitted to another size.
    if (IsOneSize(services_->GetOptionFeature(kFitToNewSize).GetValue())) return massSet.Close();
    // A plain size that says the same is one of the defaults, and stays.
    if (HaveSameSize(application, services_->GetListOfFeatures({kEffectiveCol, kMediaCollection})) &&
        HaveSameSize(application, services_->GetListOfFeatures(kMediaCollection)))
        Set(services_->GetOptionFeature(kHonorOutputSize), ValueId(kNotHonored));
    else
        PrintOnApplicationSize(*services_, *capabilities_);
    massSet.Close();
}

}  // namespace drv
