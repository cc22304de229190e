// Finding what is stated of a setting: in its own place, else in the nearest less specific one.
#include "datamodel/datamodeldll/capabilities/capabilitiesmanager.h"
#include "datamodel/datamodeldll/capabilities/fallbackcontextiterator.h"
#include "datamodel/datamodeldll/capabilities/statusfeaturemanager.h"
#include "datamodel/datamodeldll/services/hostservices.h"

namespace drv {

namespace {

constexpr auto kAnywhere = [](SettingIdWithContext const&, bool) { return true; };

// Walks the tree of settings in depth and keeps the ids of capabilities without their paths. The
// value of a capability isn't searched, even if it is a list.
void CollectCapabilities(ListValue const& list, std::unordered_set<std::uint32_t>& found) {
    for (std::size_t i = 0; i < list.GetSize(); ++i) {
        Attribute const& member = *list.GetAttribute(i);
        AttributeId const& id = *member.GetAttributeIdPtr();
        if (id.GetAttributeIdType() == AttributeId::kCapability)
            found.insert(id.GetValueForChecksum());
        else if (member.GetAttributeValuePtr()->IsList())
            CollectCapabilities(member.GetAttributeValuePtr()->GetListValue(), found);
    }
}

}  // namespace

// Most capabilities that are asked for are stated nowhere: then no place needs to be looked at.
bool CapabilitiesManager::IsStatedAnywhere(CapabilityId const& capability) const {
    // Filled when first needed and not again while it holds something, so whatever states a new
    // kind of capability must empty or extend it. Two ids with the same number would cost a
    // needless search, not a wrong answer.
    if (stated_.empty()) CollectCapabilities(settings_.GetListOfAttributes(), stated_);
    return stated_.contains(capability.GetValueForChecksum());
}

// `read` takes a path and answers a ReadStatus. `isAccepted` is told the context of a place, and whether its
// levels are as they are in the setting's own.
template <class Read, class Accept>
CapabilitiesManager::Found CapabilitiesManager::Find(Capability const& capability, Read const& read,
                                                     Accept const& isAccepted) const {
    if (!IsStatedAnywhere(capability.GetCapabilityId())) return {};
    Found found{read(capability), {}};
    // An entry in `answers_` means that an earlier search of the less specific places came to
    // nothing. The exact path is read before that is checked, because `read` also delivers the
    // value.
    if (found.status != kReadNotFound || answers_.Find(capability)) return found;
    FallbackContextIterator places(*capability.GetSettingParent(), true);
    while (places.MoreContexts()) {
        SettingIdWithContext const& context = places.GetNext();
        // `isAccepted` may keep state from one candidate to the next, as the one in
        // GetListOfFeatures does, so it must see the candidates in order and without gaps.
        if (!isAccepted(context, places.IsUnchangedCandidate())) continue;
        Capability place(context, capability.GetCapabilityId());
        found.status = read(place);
        if (found.status == kReadNotFound) continue;
        // Set only for a find elsewhere. Without it, the capability is stated in its own place or
        // wasn't found.
        found.place = std::move(place);
        return found;
    }
    // Remembers the miss, so that the next search for this path ends after one read. The entry
    // must not outlive a change that states the capability in one of these places.
    answers_.Store(capability, false);
    return found;
}

template <class Read>
bool CapabilitiesManager::Get(FeatureIdWithContext const& setting, CapabilityTypeEnum type,
                              Read const& read) const {
    if (!IsStatedAnywhere({setting.GetSetting().GetFeatureEnum(), type}) || IsStatusFeature(setting) ||
        !IsSupported(setting))
        return false;
    Capability const capability(setting, type);
    Found const found = Find(capability, read, kAnywhere);
    // Stores what was found in the setting's own place, so that the first read in Find answers the
    // next question. This writes to the settings although the method is const.
    if (found.place && isPopulated_) settings_.CopySetting(*found.place, capability);
    return found.status != kReadNotFound;
}

// Each read overwrites `value`, and Find stops at the read that finds something, so what is left
// is the value from that place. If IsStatedAnywhere says no, nothing is read and the result is
// null. Unlike Get, this doesn't ask whether the setting is supported, and it stores nothing.
std::unique_ptr<AttributeValue> CapabilitiesManager::Clone(Capability const& capability) const {
    std::unique_ptr<AttributeValue> value;
    auto const read = [&](SettingIdWithContext const& path) {
        ReadStatus status;
        value = settings_.CloneAttributeValue(path, &status);
        return status;
    };
    Find(capability, read, kAnywhere);
    return value;
}

// Lists other than the supported features have kJobFeature in their id whatever the collection is,
// so only the path tells them apart. Once one collection states such a list, IsStatedAnywhere says
// yes for the others, too.
CapabilityIdWithContext CapabilitiesManager::GetIdOfList(FeatureIdWithContext const& collection,
                                                         CapabilityTypeEnum type) {
    return type == CAPTYPE_SUPPORTED_FEATURES ? Capability(collection, type)
                                              : Capability(collection, CapabilityId(kJobFeature, type));
}

// The required and the user-definable members of another collection count only if the two can have a member
// in common. Of a copy, only those that this collection can have remain.
ListOfFeaturesSettingsReference CapabilitiesManager::GetListOfFeatures(FeatureIdWithContext const& collection,
                                                                       CapabilityTypeEnum type,
                                                                       bool isCopied) const {
    Capability const capability = GetIdOfList(collection, type);
    ListOfFeaturesSettingsReference list(settings_, capability);
    SettingId const& setting = collection.GetSetting();
    if (!setting.IsValidSyntax(AVTE_LISTOFATTRIBUTES) && setting.GetFeatureEnum() != kPrintedInKpif)
        return list;
    auto const read = [&](SettingIdWithContext const& path) {
        return settings_.GetListOfFeaturesSettingsReference(path, list);
    };
    if (type == CAPTYPE_SUPPORTED_FEATURES) {
        Found const found = Find(capability, read, kAnywhere);
        if (!found.place || !isCopied) return list;
        // The list still refers to the place that was found. Reading again after the copy makes it
        // refer to the collection's own.
        settings_.CopySetting(*found.place, capability);
        read(capability);
        return list;
    }

    // Asking for the supported features takes the branch above, so this call doesn't come back
    // here. With `false` it copies nothing while Find is still walking.
    auto const getMembers = [&](SettingIdWithContext const& path) {
        return GetListOfFeatures(FeatureIdWithContext(*path.GetWithoutVraxContextSettings()),
                                 CAPTYPE_SUPPORTED_FEATURES, false);
    };
    std::optional<ListOfFeaturesSettingsReference> members;
    bool hasCommonMember = false;
    Found const found = Find(capability, read, [&](SettingIdWithContext const& other, bool isUnchanged) {
        // Looked up late, because a list in the collection's own place never needs it. The first
        // candidates are variants of the exact path with no unchanged one before them; for these
        // it is enough that the collection has members.
        if (!members) {
            members = getMembers(collection);
            hasCommonMember = !members->IsEmpty();
        }
        // Decided once for a combination of levels: its unchanged candidate comes first, and the
        // variants after it keep the answer.
        if (isUnchanged) hasCommonMember = members->HasAtLeastOneFeatureInCommon(getMembers(other));
        return hasCommonMember;
    });
    // `members` is set whenever `found.place` is, since a place is read only after the function
    // above has accepted it. The order of these tests relies on that.
    if (!found.place || !isCopied || members->IsEmpty()) return list;
    // If the other place names a, b and c, and this collection has b, c and d, then b and c are
    // stated here. Without a copy, the caller gets the other list whole, including a.
    settings_.SetFeatureIds(capability, list.GetAsSharedFeatureIdIndexedSets()
                                            .GetIntersection(members->GetAsSharedFeatureIdIndexedSets())
                                            .GetFeatures());
    read(capability);
    return list;
}

ListOfFeaturesSettingsReference CapabilitiesManager::GetMembers(FeatureIdWithContext const& collection,
                                                                CapabilityTypeEnum type) const {
    if (type != CAPTYPE_SUPPORTED_FEATURES && (IsStatusFeature(collection) || !IsSupported(collection)))
        return {settings_, GetIdOfList(collection, type)};
    return GetListOfFeatures(collection, type, isPopulated_);
}

ListOfFeaturesSettingsReference CapabilitiesManager::GetListOfFeaturesRequired(
    FeatureIdWithContext const& collection) const {
    return GetMembers(collection, CAPTYPE_REQUIRED_FEATURES);
}

ListOfFeaturesSettingsReference CapabilitiesManager::GetListOfFeaturesSupportingUserDefinedValues(
    FeatureIdWithContext const& collection) const {
    return GetMembers(collection, CAPTYPE_USER_DEFINABLE);
}

std::vector<FeatureId> CapabilitiesManager::GetRequiredFeatures(
    FeatureIdWithContext const& collection) const {
    std::vector<FeatureId> features;
    auto const required = GetListOfFeaturesRequired(collection);
    auto const supported = GetSupportedFeatureSets(collection, false);
    // Goes through the supported members, not the required list, so a feature that is required but
    // not supported is left out. The policy outranks the list: E_REQUIRED_ALWAYS takes in an
    // unlisted member, and E_REQUIRED_NEVER keeps out a listed one.
    for (std::size_t i = 0; i < supported.GetNumSharedFeatureIdSets(); ++i)
        for (auto const& member : supported.GetSharedFeatureIdSetRef(i).GetFeatures()) {
            RequiredPolicyEnum const policy = GetRequiredPolicyEnum(*member);
            if (policy == E_REQUIRED_ALWAYS ||
                (policy != E_REQUIRED_NEVER && required.IsFeatureIdInList(*member)))
                features.push_back(*member);
        }
    return features;
}

bool CapabilitiesManager::IsSupportingUserDefinedValues(FeatureIdWithContext const& setting) const {
    // The job must be ruled out before the context is dereferenced.
    return !setting.IsFeatJob() &&
           IsSupportingUserDefinedValues(*setting.GetContext(), setting.GetFeatureId());
}

bool CapabilitiesManager::IsSupportingUserDefinedValues(FeatureIdWithContext const& collection,
                                                        FeatureId const& member) const {
    return !IsStatusFeature(member) &&
           GetMembers(collection, CAPTYPE_USER_DEFINABLE).IsFeatureIdInList(member);
}

bool CapabilitiesManager::GetIntegerRange(FeatureIdWithContext const& setting, RangeOfInteger& range) const {
    // Local bounds leave `range` as it was when nothing is found. Status features branch off below
    // because Get turns them away.
    std::int32_t lower = 0, upper = 0;
    bool const isFound =
        IsStatusFeature(setting)
            ? CapabilityId::DoesCapabilityIdExist(setting.GetFeatureId(), CAPTYPE_INT_RANGE) &&
                  services_.GetStatusFeatureManager().GetValueLengthRange(setting, lower, upper)
            : Get(setting, CAPTYPE_INT_RANGE, [&](SettingIdWithContext const& path) {
                  return settings_.GetRangeOfIntegerValue(path, lower, upper);
              });
    if (isFound) range.SetValue(lower, upper);
    return isFound;
}

bool CapabilitiesManager::GetDimensionRange(FeatureIdWithContext const& setting,
                                            RangeOfDimension& range) const {
    Dimension lower, upper;
    bool const isFound = Get(setting, CAPTYPE_DIMENSION_RANGE, [&](SettingIdWithContext const& path) {
        return settings_.GetRangeOfDimensionValue(path, lower, upper);
    });
    if (isFound) range.SetValue(lower, upper);
    return isFound;
}

bool CapabilitiesManager::GetListOfRanges(FeatureIdWithContext const& setting,
                                          std::vector<RangeOfInteger>& ranges) const {
    // Get can return before anything is read, so what the caller had in the vector must go first.
    ranges.clear();
    return Get(setting, CAPTYPE_LIST_OF_RANGES, [&](SettingIdWithContext const& path) {
        return settings_.GetRangeOfIntegerValues(path, ranges);
    });
}

bool CapabilitiesManager::GetResolutions(FeatureIdWithContext const& setting,
                                         std::vector<Resolution>& resolutions) const {
    resolutions.clear();
    return Get(setting, CAPTYPE_SUPPORTED_VALUES, [&](SettingIdWithContext const& path) {
        return settings_.GetResolutionValues(path, resolutions);
    });
}

bool CapabilitiesManager::GetSupportedValues(FeatureIdWithContext const& setting,
                                             ListOfValuesSettingsReference& values) const {
    values = ListOfValuesSettingsReference();
    if (IsStatusFeature(setting)) {
        bool isFound = false;
        values = services_.GetStatusFeatureManager().GetListOfValuesSettingsReference(setting, isFound);
        return isFound;
    }
    return Get(setting, CAPTYPE_SUPPORTED_VALUES, [&](SettingIdWithContext const& path) {
        return settings_.GetListOfValuesSettingsReference(path, values);
    });
}

bool CapabilitiesManager::GetSupportedValueIds(FeatureIdWithContext const& setting,
                                               std::vector<ValueId>& values) const {
    ListOfValuesSettingsReference supported;
    bool const isFound = GetSupportedValues(setting, supported);
    // Runs after a miss as well, since `values` must not keep what the caller had in it.
    supported.GetVectorOfValues(values);
    return isFound;
}

void CapabilitiesManager::GetPageSizes(FeatureIdWithContext const& setting,
                                       std::vector<PageSizeDictionaryEntry const*>& sizes) const {
    sizes.clear();
    std::vector<ValueId> values;
    if (!host_ || IsStatusFeature(setting) || !GetSupportedValueIds(setting, values)) return;
    // The pointers lead into the host's dictionary, and the caller doesn't own what they point to.
    // A default ValueId is passed over.
    for (ValueId const& value : values)
        if (value != ValueId()) sizes.push_back(&host_->GetPageSizeDictionary().GetPageSizeEntryRef(value));
}

bool CapabilitiesManager::GetSupportedCharacters(FeatureIdWithContext const& setting,
                                                 CKString& characters) const {
    return Get(setting, CAPTYPE_SUPPORTED_CHARS,
               [&](SettingIdWithContext const& path) { return settings_.GetStringValue(path, characters); });
}

// The result says whether the capability is stated, and `isSupported` receives what it states: a
// stated no gives true, with `isSupported` false.
bool CapabilitiesManager::GetIsSupportedCapabilityValue_ThisIsNotATestForIsSupported(
    FeatureIdWithContext const& setting, bool& isSupported) const {
    return Get(setting, CAPTYPE_IS_SUPPORTED, [&](SettingIdWithContext const& path) {
        return settings_.GetBooleanValue(path, isSupported);
    });
}

}  // namespace drv
