// What a feature's number stands for, and features made at run time.
#include <atomic>

#include "datamodel/attributes/newfeature.h"
#include "datamodel/datamodeldll/identifiers/perthreadstorage.h"
#include "datamodel/dictionaries/featurerows.h"

namespace drv {

namespace {

// The next numbers for features made at run time, on any thread.
constinit std::atomic<std::int32_t> nextPublicFeature = kFirstDynamicFeature;
// Starts one above the highest number of the vocabulary. Both counters are atomic, so two threads
// can't draw the same number from one of them.
constinit std::atomic<std::int32_t> nextPrivateFeature = vocabulary::kHighestFeature + 1;

}  // namespace

// The dictionary comes from per-thread storage, whereas the two counters above are shared by the
// whole process.
FeatureDictionary& FeatureId::GetFeatureDictionaryInstance() {
    return CoreDllPerThreadStorage::GetCoreDllPerThreadStorageObject().GetFeatureDictionary();
}

FeatureDictionaryEntry const& FeatureId::GetEntry() const {
    return *GetFeatureDictionaryInstance().GetEntry(feature_);
}

FeatureId::FeatureId(CKString const& uniqueName)
    : FeatureId(GetFeatureDictionaryInstance().GetNumber(uniqueName)) {}

std::optional<FeatureId> FeatureId::Find(CKString const& uniqueName) {
    return GetFeatureDictionaryInstance().FindNumber(uniqueName);
}
std::optional<FeatureId> FeatureId::Find(std::string_view uniqueName) {
    return GetFeatureDictionaryInstance().FindNumber(uniqueName);
}
bool FeatureId::DoesFeatureIdExist(CKString const& uniqueName) {
    return GetFeatureDictionaryInstance().Exists(uniqueName);
}
bool FeatureId::DoesFeatureIdExist(tagFeatureEnum feature) {
    return GetFeatureDictionaryInstance().Exists(feature);
}
// Numbers from kFirstDynamicFeature up give false even without a row: features made at run time
// get theirs there, so a missing row says nothing about them.
bool FeatureId::IsDeprecatedFeature(tagFeatureEnum feature) {
    // The public numbers that the table leaves out belonged to features that are gone.
    return feature >= kAnyFeature && feature < kFirstDynamicFeature && !FindFeatureRow(feature);
}

bool FeatureId::IsDynamicallyGeneratedAttributeId() const { return feature_ >= kFirstDynamicFeature; }

AttributeId const& FeatureId::GetAttributeId() const { return GetEntry().id.GetEffectiveId(); }
AttributeValueEnum FeatureId::GetSyntax() const { return GetEntry().syntax; }
NestedAttributeId const& FeatureId::GetNestedAttributeId() const { return GetEntry().id; }
CKString FeatureId::GetUniqueName() const { return GetEntry().GetUniqueName(); }
AttributeValueEnum FeatureId::GetUniqueSyntax() const {
    auto const& entry = GetEntry();
    return entry.id.GetUniqueSyntax(entry.syntax);
}
VraxDefinedFlagEnum FeatureId::GetVraxDefinedFlagEnum() const { return GetEntry().policies.vraxDefined; }
VraxSyntax FeatureId::GetVraxSyntax() const { return GetEntry().vraxSyntax; }

CKString FeatureId::GetUniqueNameForDefaults() const { return GetEntry().GetUniqueNameForDefaults(); }
CKString FeatureId::GetFeatureLeafName() const { return GetEntry().leafName; }
CKString FeatureId::GetDisplayString() const { return GetEntry().displayString; }
FeatureIdList const& FeatureId::GetFeaturesWithSameValues() const {
    return GetEntry().featuresWithSameValues;
}

// clang-format off
DataModelModeEnum FeatureId::GetMode() const { return GetEntry().policies.mode; }
// This getter and its neighbours each read one field of the entry's policies and search the
// dictionary anew on each call.
CapabilitySourceEnum FeatureId::GetCapabilitySourceEnum() const { return GetEntry().policies.capabilitySource; }
RequiredPolicyEnum FeatureId::GetRequiredPolicyEnum() const { return GetEntry().policies.required; }
ImmutablePolicyEnum FeatureId::GetImmutablePolicyEnum() const { return GetEntry().policies.immutable; }
StatusFlagEnum FeatureId::GetStatusFlagEnum() const { return GetEntry().policies.status; }
KpifParticipationEnum FeatureId::GetKpifParticipationEnum() const { return GetEntry().policies.kpif; }
CodeDrivenFlagEnum FeatureId::GetCodeDrivenFlagEnum() const { return GetEntry().policies.codeDriven; }
DevmodeParticipationEnum FeatureId::GetDevmodeParticipationEnum() const { return GetEntry().policies.devmode; }
SavedSettingsParticipationEnum FeatureId::GetSavedSettingsParticipationEnum() const { return GetEntry().policies.savedSettings; }
DefaultSettingsParticipationEnum FeatureId::GetDefaultSettingsParticipationEnum() const { return GetEntry().policies.defaultSettings; }
DriverDefaultsParticipationEnum FeatureId::GetDriverDefaultsParticipationEnum() const { return GetEntry().policies.driverDefaults; }
StockListParticipateEnum FeatureId::GetStockListParticipateEnum() const { return GetEntry().policies.stockList; }
CapabilitiesValidationPolicyEnum FeatureId::GetCapabilitiesValidationPolicyEnum() const { return GetEntry().policies.capabilitiesValidation; }
StateOnlyFlagEnum FeatureId::GetStateOnlyFlagEnum() const { return GetEntry().policies.stateOnly; }
ParentTypeEnum FeatureId::GetParentTypeEnum() const { return GetEntry().policies.parentType; }
XxxDefaultFlagEnum FeatureId::GetXxxDefaultFlagEnum() const { return GetEntry().policies.xxxDefault; }
// clang-format on

bool FeatureId::AreDynamicallyGeneratedValuesAllowed() const {
    return GetSyntax() == AVTE_OPTION || GetSyntax() == AVTE_STRING;
}

// Adds the suffix only for a parent that is not itself a context; otherwise the feature's own name
// comes back. The name is merely composed, and a feature of that name need not exist.
CKString FeatureId::GetUniqueNameForVraxContextFeatureCorrespondingToThisFeature() const {
    bool const canHaveContext = IsParentFeature() && !IsVraxContextFeature();
    return canHaveContext ? GetUniqueName() + GetVraxContextFeatureSuffix() : GetUniqueName();
}
CKString FeatureId::GetUniqueNameForFeatureCorrespondingToThisVraxContextFeature() const {
    CKString const name = GetUniqueName();
    if (!IsVraxContextFeature()) return name;
    // Only the length of the suffix counts here, so the name of a context feature has to end in
    // it, as CreateNewFeature arranges.
    return name.Left(name.GetLength() - GetVraxContextFeatureSuffix().GetLength());
}

// Null when the feature is no parent, is a context itself, or has no context feature in the
// dictionary. The first test can't be left to the name method: that would return the feature's own
// name, which exists, and the feature would pass as its own context.
std::unique_ptr<FeatureId> FeatureId::TryToGetCorrespondingContextFeature() const {
    if (!IsParentFeature() || IsVraxContextFeature()) return nullptr;
    CKString const name = GetUniqueNameForVraxContextFeatureCorrespondingToThisFeature();
    return DoesFeatureIdExist(name) ? std::make_unique<FeatureId>(name) : nullptr;
}
// The test for a context is needed for the same reason: any other feature would find itself under
// its unchanged name.
std::unique_ptr<FeatureId> FeatureId::TryToGetParentFeatureCorrespondingToThisContextFeature() const {
    if (!IsVraxContextFeature()) return nullptr;
    CKString const name = GetUniqueNameForFeatureCorrespondingToThisVraxContextFeature();
    return DoesFeatureIdExist(name) ? std::make_unique<FeatureId>(name) : nullptr;
}

// Draws numbers until one is free in this thread's dictionary. Public numbers run from
// kFirstDynamicFeature to just below kFirstPrivateFeature; when they are used up, public requests
// get private numbers as well. The counters only go up, so a number drawn is not offered again,
// even if no feature is made with it.
tagFeatureEnum FeatureId::GenerateUniqueFeatureEnum(bool isPrivate) {
    for (;;) {
        // This start value sends a private request straight to the private counter, with the
        // public one untouched. Were kFirstPrivateFeature 200, a public request that draws 199
        // would keep it, and the next would draw 200 and take a private number instead.
        std::int32_t number = kFirstPrivateFeature;
        if (!isPrivate) number = nextPublicFeature++;
        if (number >= kFirstPrivateFeature) number = nextPrivateFeature++;
        // A feature may have been made with this number.
        if (!DoesFeatureIdExist(tagFeatureEnum{number})) return tagFeatureEnum{number};
    }
}

// Enters a feature in the dictionary, ties it to the features whose values it shares and, for a
// parent, makes the matching context feature too. The checks come before the first change, so a
// duplicate throws with the dictionary as it was. Only the id of the feature asked for is
// returned; TryToGetCorrespondingContextFeature leads to the other.
FeatureId FeatureId::CreateNewFeature(NewFeature const& feature) {
    // The id may still be kAnyFeature here, which asks for a number to be chosen; it is replaced
    // before the entry is added. A missing VRAX syntax is derived from the kind of value, a
    // missing display text from the name.
    FeatureDictionaryEntry entry{NestedAttributeId(feature.number),
                                 feature.syntax,
                                 feature.policies,
                                 feature.vraxSyntax == EVRAX_NO_SYNTAX
                                     ? VraxSyntax::GetUsualSyntax(feature.syntax)
                                     : feature.vraxSyntax,
                                 {},
                                 feature.name,
                                 feature.displayString.IsEmpty() ? feature.name : feature.displayString};

    auto& dictionary = GetFeatureDictionaryInstance();
    // The name, the name for defaults and the number must all be free. A request without a number
    // of its own passes kAnyFeature to the last test, so kAnyFeature must not be an entry.
    bool const isNew = !dictionary.Exists(feature.name) &&
                       !dictionary.Exists(entry.GetUniqueNameForDefaults()) &&
                       !dictionary.Exists(feature.number);
    if (!isNew) Throw<ExceptionDuplicateDictionaryIndexEntry>("FeatureId::CreateNewFeature");
    // Only the first feature listed is read, and it stands for its whole group: its partners are
    // taken over and it is added to them. If A already shares with B and C, a new feature that
    // names A gets B, C and A.
    if (feature.sameValues.GetNumberOfFeatures()) {
        FeatureId const first = feature.sameValues.GetFeature(0);
        entry.featuresWithSameValues = first.GetFeaturesWithSameValues();
        entry.featuresWithSameValues.AddFeature(first);
    }
    // Chosen after the duplicate check, so a refused request uses up no number.
    FeatureId const id = feature.number == kAnyFeature ? GenerateUniqueFeatureEnum(false) : feature.number;
    entry.id = NestedAttributeId(id);
    // Copied now because the entry is moved into the dictionary next and its own list can't be
    // relied on afterwards.
    FeatureIdList const group = entry.featuresWithSameValues;
    dictionary.AddEntry(std::move(entry));

    // The new entry already lists the group; this adds the other direction, so that each older
    // member lists the new feature as well. It runs after AddEntry, when the new id can be looked
    // up.
    for (std::size_t i = 0; i < group.GetNumberOfFeatures(); ++i)
        group.GetFeature(i).ShareValuesWithANewFeature(id);
    // Pairing with the first member alone counts on the group sharing its values already.
    if (group.GetNumberOfFeatures()) ValueId::ShareValuesBetweenTheseFeatures(group.GetFeature(0), id);

    CKString const contextName = feature.name + GetVraxContextFeatureSuffix();
    // A context feature that exists under this name is kept, where a second CreateNewFeature would
    // throw. The test for a context also keeps the call below from making a context for a context.
    if (id.IsParentFeature() && !id.IsVraxContextFeature() && !dictionary.Exists(contextName)) {
        bool const isPrivate = id.GetFeatureEnum() >= kFirstPrivateFeature;
        // The new feature takes over mode and capability source, and its number comes from the
        // same range, public or private, as its parent's. Find gives a position or a negative
        // number, so "kdrv-" counts anywhere in the name, not just at its start.
        CreateNewFeature(
            {.name = contextName,
             .syntax = AVTE_LISTOFATTRIBUTES,
             .policies =
                 With(vocabulary::kContext, feature.policies.mode, feature.policies.capabilitySource,
                      contextName.Find("kdrv-") >= 0 ? E_NOT_VRAX_DEFINED : E_IS_VRAX_DEFINED,
                      isPrivate ? E_DEFAULT_SETTINGS_NO_PARTICIPATION : E_DEFAULT_SETTINGS_SAVE_AND_LOAD),
             .number = GenerateUniqueFeatureEnum(isPrivate)});
    }
    return id;
}

// Changes the entry of this feature only; the new feature's own list is filled by
// CreateNewFeature.
void FeatureId::ShareValuesWithANewFeature(FeatureId const& newFeature) const {
    GetFeatureDictionaryInstance().AddFeatureWithSameValues(feature_, newFeature.feature_);
}

}  // namespace drv
