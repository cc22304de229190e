// Changing what is stated of settings, and the vocabulary with it.
#include "datamodel/datamodeldll/capabilities/capabilitiesmanager.h"

namespace drv {

namespace {

// Takes the first item equal to each of these out of the list. Whether there was one.
template <class Item>
bool RemoveEach(std::vector<Item> const& items, std::vector<Item>& from) {
    // Each item takes out at most one equal one: {5, 5} out of {5, 7, 5} leaves {7}, while {5}
    // leaves {7, 5}. Items that aren't in the list are passed over, and the size tells whether
    // anything went.
    std::size_t const sizeBefore = from.size();
    for (Item const& item : items)
        if (auto const found = std::find(from.begin(), from.end(), item); found != from.end())
            from.erase(found);
    return from.size() != sizeBefore;
}

// Compares in order, so {1, 2} and {2, 1} count as different. A value that is no list gives false,
// and Copy therefore writes single values such as ranges without comparing them.
bool HoldsItems(ListOfValues const* list, AttributeValue const& value) {
    if (!list || value.GetAttributeValueType() != AVTE_LISTOFVALUES) return false;
    auto const& items = static_cast<ListOfValues const&>(value);
    if (list->GetSize() != items.GetSize()) return false;
    for (std::size_t i = 0; i < items.GetSize(); ++i)
        if (!list->GetAttributeValueByIndex(i)->IsEqual(*items.GetAttributeValueByIndex(i))) return false;
    return true;
}

// The name decides first, then the number unless it is kAnyFeature. A feature found either way is
// returned as it is: the syntax and policies asked for matter just for a new one.
FeatureId FindOrCreate(NewFeature const& feature) {
    if (FeatureId::DoesFeatureIdExist(feature.name)) return FeatureId(feature.name);
    if (feature.number != kAnyFeature && FeatureId::DoesFeatureIdExist(feature.number)) return feature.number;
    FeatureId const created = FeatureId::CreateNewFeature(feature);
    // State and Copy pass over a feature without a capability id for the type, so a new feature
    // whose capabilities may be stated needs its ids from the start.
    if (feature.policies.stateOnly == E_NOT_STATE_ONLY)
        CapabilityId::EnsureCapabilityIdsExistForFeature(created);
    return created;
}

// An observer that hears at once and fails keeps no other one from hearing.
template <class Write>
void WriteAndNotify(FeatureChangeObserverManager& changes, Write const& write) {
    // Writing and notifying are tried separately, so changes recorded before write failed are
    // still told.
    FirstException failure;
    failure.Try(write);
    failure.Try([&changes] { changes.NotifyObservers(); });
    failure.Close();
}

}  // namespace

// What isn't stated in a place yet may be looked up from others, which have found nothing so far.
void CapabilitiesManager::ExpectNewPlace(Capability const& capability) {
    // Has to run before the write, after which the place would exist and the kept answers would
    // stay. A place that is stated already changes no lookup path, so its answers remain. An empty
    // stated_ is left empty.
    if (settings_.Exists(capability)) return;
    answers_.ForgetAll();
    if (!stated_.empty()) stated_.insert(capability.GetCapabilityId().GetValueForChecksum());
}

// The common way of the methods below that state ranges, values, characters and support. What is
// said of a linked setting is written at the end of its links, from where ProcessNotification
// copies it back along them. Status features and types without a capability id are passed over
// silently.
template <class Write>
void CapabilitiesManager::State(FeatureIdWithContext const& setting, CapabilityTypeEnum type,
                                AddedItemsEnum how, Write const& write) {
    if (IsStatusFeature(setting)) return;
    FeatureIdWithContext const end = GetLinkEnd(setting);
    if (!CapabilityId::DoesCapabilityIdExist(end.GetFeatureId(), type)) return;
    Capability const capability(end, type);
    // Other places keep what this one has inherited.
    std::unique_ptr<AttributeValue> inherited;
    // Merging into a place that has nothing of its own would hide what it inherits. If {a, b} is
    // inherited and c is added, the place must end up with {a, b, c}, not with {c}. Replacing
    // needs no such copy.
    if (how == kMergeItems && !settings_.Exists(capability)) inherited = Clone(capability);
    ExpectNewPlace(capability);
    // The inherited items go in before write runs, so that it adds to them.
    if (inherited) settings_.SetValueOrClear(capability, std::move(inherited));
    WriteAndNotify(changes_, [&] { write(capability); });
}

void CapabilitiesManager::AddIntegerRangeCapability(FeatureIdWithContext const& setting,
                                                    RangeOfInteger const& range) {
    // A range has no items to merge, so a new one replaces the old one whole. The path handed to
    // the function is that of the capability at the end of the links, not the setting passed in.
    State(setting, CAPTYPE_INT_RANGE, kReplaceItems, [&](SettingIdWithContext const& path) {
        settings_.SetRangeOfIntegerValue(path, range.GetLowerBound(), range.GetUpperBound());
    });
}

void CapabilitiesManager::AddDimensionRangeCapability(FeatureIdWithContext const& setting,
                                                      RangeOfDimension const& range) {
    State(setting, CAPTYPE_DIMENSION_RANGE, kReplaceItems, [&](SettingIdWithContext const& path) {
        settings_.SetRangeOfDimensionValue(path, range.GetLowerBound(), range.GetUpperBound());
    });
}

void CapabilitiesManager::AddListOfRangesCapability(FeatureIdWithContext const& setting,
                                                    std::vector<RangeOfInteger> const& ranges,
                                                    AddedItemsEnum how) {
    // With kMergeItems the ranges join those already there; otherwise they take their place.
    State(setting, CAPTYPE_LIST_OF_RANGES, how, [&](SettingIdWithContext const& path) {
        how == kMergeItems ? settings_.AddRangeOfIntegerValues(path, ranges)
                           : settings_.SetRangeOfIntegerValues(path, ranges);
    });
}

void CapabilitiesManager::AddResolutionsCapability(FeatureIdWithContext const& setting,
                                                   std::vector<Resolution> const& resolutions,
                                                   AddedItemsEnum how) {
    // Resolutions are kept under the same capability type as options, so a copy or link of
    // supported values covers both.
    State(setting, CAPTYPE_SUPPORTED_VALUES, how, [&](SettingIdWithContext const& path) {
        how == kMergeItems ? settings_.AddResolutionValues(path, resolutions)
                           : settings_.SetResolutionValues(path, resolutions);
    });
}

void CapabilitiesManager::AddOptionsCapability(FeatureIdWithContext const& setting,
                                               std::vector<ValueId> const& values, AddedItemsEnum how) {
    State(setting, CAPTYPE_SUPPORTED_VALUES, how, [&](SettingIdWithContext const& path) {
        how == kMergeItems ? settings_.AddOptionValues(path, values)
                           : settings_.SetOptionValues(path, values);
    });
}

void CapabilitiesManager::AddSupportedCharactersCapability(FeatureIdWithContext const& setting,
                                                           CKString const& characters) {
    State(setting, CAPTYPE_SUPPORTED_CHARS, kReplaceItems,
          [&](SettingIdWithContext const& path) { settings_.SetStringValue(path, characters); });
}

void CapabilitiesManager::AddIsSupportedCapability(FeatureIdWithContext const& setting, bool isSupported) {
    State(setting, CAPTYPE_IS_SUPPORTED, kReplaceItems,
          [&](SettingIdWithContext const& path) { settings_.SetBooleanValue(path, isSupported); });
}

// Reads the list that holds for the setting, takes the ranges out and states the rest as a whole.
// With 1 to 10 and 20 to 30 stated, removing 1 to 10 states 20 to 30 alone. If nothing matched,
// nothing is written, and an inherited list isn't turned into an own one.
void CapabilitiesManager::RemoveListOfRangesCapability(FeatureIdWithContext const& setting,
                                                       std::vector<RangeOfInteger> const& ranges) {
    // Resolved once, so that the list is read from the same setting to which the rest is written.
    FeatureIdWithContext const end = GetLinkEnd(setting);
    std::vector<RangeOfInteger> rest;
    GetListOfRanges(end, rest);
    if (RemoveEach(ranges, rest)) AddListOfRangesCapability(end, rest, kReplaceItems);
}

void CapabilitiesManager::RemoveResolutionsCapability(FeatureIdWithContext const& setting,
                                                      std::vector<Resolution> const& resolutions) {
    // As with ranges, the rest replaces the whole list, since merging would leave the removed
    // resolutions in it.
    FeatureIdWithContext const end = GetLinkEnd(setting);
    std::vector<Resolution> rest;
    GetResolutions(end, rest);
    if (RemoveEach(resolutions, rest)) AddResolutionsCapability(end, rest, kReplaceItems);
}

void CapabilitiesManager::RemoveOptionsCapability(FeatureIdWithContext const& setting,
                                                  std::vector<ValueId> const& values) {
    FeatureIdWithContext const end = GetLinkEnd(setting);
    std::vector<ValueId> rest;
    GetSupportedValueIds(end, rest);
    // Values that aren't supported are ignored. If none of them was in the list, observers hear
    // nothing from here.
    if (RemoveEach(values, rest)) AddOptionsCapability(end, rest, kReplaceItems);
}

// Whether the list has changed.
bool CapabilitiesManager::StateMembers(FeatureIdWithContext const& collection, CapabilityTypeEnum type,
                                       std::vector<FeatureId> const& members, AddedItemsEnum how) {
    // The three lists of members go through here and not through State, so links aren't followed:
    // the members are stated of the collection that was named. The check for a capability id uses
    // the feature in the list's own id, not that of the path passed in.
    Capability const capability = GetIdOfList(collection, type);
    if (IsStatusFeature(collection) ||
        !CapabilityId::DoesCapabilityIdExist(capability.GetCapabilityId().GetFeatureId(), type))
        return false;
    // The result is dropped, so the call is made for what it does. It must come before
    // ExpectNewPlace, which asks whether the place is stated already.
    if (how == kMergeItems) GetListOfFeatures(collection, type, true);
    ExpectNewPlace(capability);
    bool isChanged = false;
    WriteAndNotify(changes_, [&] {
        isChanged = how == kMergeItems ? settings_.AddFeatureIds(capability, members)
                                       : settings_.SetFeatureIds(capability, members);
    });
    return isChanged;
}

void CapabilitiesManager::AddSupportedFeature(FeatureIdWithContext const& collection, FeatureId const& member,
                                              AddedItemsEnum how) {
    AddListOfFeaturesSupportedCapability(collection, {member}, how);
}

bool CapabilitiesManager::AddListOfFeaturesSupportedCapability(FeatureIdWithContext const& collection,
                                                               std::vector<FeatureId> const& members,
                                                               AddedItemsEnum how) {
    // An empty list of members does nothing, even with kReplaceItems, so this method can't be used
    // to empty the list of supported features.
    return !members.empty() && StateMembers(collection, CAPTYPE_SUPPORTED_FEATURES, members, how);
}

void CapabilitiesManager::AddRequiredFeature(FeatureIdWithContext const& collection, FeatureId const& member,
                                             AddedItemsEnum how) {
    AddListOfFeaturesRequiredCapability(collection, {member}, how);
}

void CapabilitiesManager::AddListOfFeaturesRequiredCapability(FeatureIdWithContext const& collection,
                                                              std::vector<FeatureId> const& members,
                                                              AddedItemsEnum how) {
    // Unlike the supported features, an empty list is passed on here, and with kReplaceItems it
    // replaces the required ones.
    StateMembers(collection, CAPTYPE_REQUIRED_FEATURES, members, how);
}

// The last feature of the path becomes required in the collection named by the rest of it. Merging
// keeps the members that are required there already.
void CapabilitiesManager::AddRequiredFeatureToParent(SettingIdWithContext const& setting) {
    if (setting.IsFeatJob()) return;
    FeatureIdWithContext const path = GetFeaturePath(setting);
    AddRequiredFeature(*path.GetContext(), path.GetFeatureId(), kMergeItems);
}

void CapabilitiesManager::AddUserDefinableFeature(FeatureIdWithContext const& collection,
                                                  FeatureId const& member, AddedItemsEnum how) {
    AddListOfFeaturesSupportingUserDefinedValuesCapability(collection, {member}, how);
}

void CapabilitiesManager::AddListOfFeaturesSupportingUserDefinedValuesCapability(
    FeatureIdWithContext const& collection, std::vector<FeatureId> const& members, AddedItemsEnum how) {
    StateMembers(collection, CAPTYPE_USER_DEFINABLE, members, how);
}

// A link copies what a setting may be, not whether there is one: so it doesn't count here. Other places keep
// the list that this one has inherited.
void CapabilitiesManager::RemoveFeatureCapability(FeatureIdWithContext const& setting) {
    if (IsStatusFeature(setting)) return;
    auto const collection = setting.GetContext();
    // Fetched before the write, because the removal below works on this list.
    auto list = GetListOfFeatures(*collection, CAPTYPE_SUPPORTED_FEATURES, true);
    WriteAndNotify(changes_, [&] {
        settings_.RemoveFeatureIdFromListOfFeatures(GetIdOfList(*collection, CAPTYPE_SUPPORTED_FEATURES),
                                                    setting.GetFeatureId(), list);
    });
}

// Gives false in just one case: the target already holds the same list. True doesn't mean that
// something was written, since status features, types without a capability id and sources without
// a value give it too. The target is written as named, without following its links, because
// CopyLinkedCapabilities must reach the linked setting itself.
bool CapabilitiesManager::Copy(FeatureIdWithContext const& target, FeatureIdWithContext const& source,
                               CapabilityTypeEnum type) {
    if (IsStatusFeature(target) || !CapabilityId::DoesCapabilityIdExist(target.GetFeatureId(), type))
        return true;
    Capability const capability(target, type);
    auto value = Clone(Capability(source, type));
    // A source that says nothing leaves the target's own value in place.
    if (!value) return true;
    // Comes before ExpectNewPlace and the write, so that an equal list neither discards kept
    // answers nor causes a change. This also stops a change from being copied further than it
    // matters.
    if (HoldsItems(std::as_const(settings_).FindListOfValues(capability), *value)) return false;
    ExpectNewPlace(capability);
    settings_.SetValueOrClear(capability, std::move(value));
    return true;
}

void CapabilitiesManager::CopyOptionCapabilities(FeatureIdWithContext const& target,
                                                 FeatureIdWithContext const& source) {
    // Serves resolutions as well as options, as both are supported values. The result isn't
    // needed, since there is no further target to skip.
    Copy(target, source, CAPTYPE_SUPPORTED_VALUES);
}
void CapabilitiesManager::CopyRangeOfIntegerCapabilities(FeatureIdWithContext const& target,
                                                         FeatureIdWithContext const& source) {
    Copy(target, source, CAPTYPE_INT_RANGE);
}
void CapabilitiesManager::CopyRangeOfDimensionCapabilities(FeatureIdWithContext const& target,
                                                           FeatureIdWithContext const& source) {
    Copy(target, source, CAPTYPE_DIMENSION_RANGE);
}
void CapabilitiesManager::CopySupportedCharactersCapabilities(FeatureIdWithContext const& target,
                                                              FeatureIdWithContext const& source) {
    Copy(target, source, CAPTYPE_SUPPORTED_CHARS);
}
void CapabilitiesManager::CopyIsSupportedCapabilities(FeatureIdWithContext const& target,
                                                      FeatureIdWithContext const& source) {
    Copy(target, source, CAPTYPE_IS_SUPPORTED);
}

void CapabilitiesManager::CopyListOfAttributesCapabilities(FeatureIdWithContext const& target,
                                                           FeatureIdWithContext const& source,
                                                           std::vector<FeatureId> const& excluded) {
    // A path that names an item of a list is judged by its syntax, another one by its unique
    // syntax. Both target and source must be collections, or nothing is copied.
    auto const namesCollection = [](FeatureIdWithContext const& path) {
        SettingId const& setting = path.GetSetting();
        return (path.NamesListItem() ? setting.GetSyntax() : setting.GetUniqueSyntax()) ==
               AVTE_LISTOFATTRIBUTES;
    };
    if (!IsStatusFeature(target) && namesCollection(target) && namesCollection(source))
        CopyMembers(target, source, excluded);
}

// One by one, since what holds for the source may be stated elsewhere.
void CapabilitiesManager::CopyMembers(FeatureIdWithContext const& target, FeatureIdWithContext const& source,
                                      std::vector<FeatureId> const& excluded) {
    // Reads a list as it holds for the source, wherever it is stated, and leaves out the excluded
    // members.
    auto const getMembers = [&](CapabilityTypeEnum type) {
        std::vector<FeatureId> members;
        GetListOfFeatures(source, type, false).GetVectorOfFeatures(members);
        std::erase_if(members,
                      [&](FeatureId const& member) { return std::ranges::count(excluded, member) > 0; });
        return members;
    };
    // Taken before the first write, so that writing to the target can't alter which members are
    // visited below.
    std::vector<FeatureId> const members = getMembers(CAPTYPE_SUPPORTED_FEATURES);
    for (auto const type : {CAPTYPE_SUPPORTED_FEATURES, CAPTYPE_REQUIRED_FEATURES, CAPTYPE_USER_DEFINABLE}) {
        std::vector<FeatureId> listed = getMembers(type);
        // Excluded members stay in the target's lists if they were there. With A, B, C in the
        // source, B excluded and B, D in the target, the new list is A, C, B: D is dropped. Had
        // the target not listed B, the list would be A, C.
        auto const before = GetListOfFeatures(target, type, false);
        std::ranges::copy_if(excluded, std::back_inserter(listed),
                             [&](FeatureId const& member) { return before.IsFeatureIdInList(member); });
        Capability const capability = GetIdOfList(target, type);
        ExpectNewPlace(capability);
        settings_.SetFeatureIds(capability, listed);
    }
    for (FeatureId const& member : members) {
        FeatureIdWithContext const to(target, member), from(source, member);
        // A plain member has its capabilities copied type by type, while a collection is entered
        // and its own lists and members are treated in the same way.
        if (!member.IsValidSyntax(AVTE_LISTOFATTRIBUTES)) {
            for (CapabilityTypeEnum const type : CapabilityId::GetCapabilityTypes(member.GetFeatureEnum()))
                Copy(to, from, type);
        } else if (!source.Contains(member)) {  // printers have said that two collections hold each other
            // The exclusions hold for the outermost collection alone. A feature excluded there is
            // still copied when it turns up inside a member.
            CopyMembers(to, from, {});
        }
    }
}

FeatureId CapabilitiesManager::DefineFeature(CKString const& name, AttributeValueEnum syntax,
                                             VraxSyntax const& schemaSyntax, DataModelModeEnum mode,
                                             bool isAddedToRoot) {
    // If the name is known, the existing feature is returned with its own syntax and mode, and
    // those given here are ignored.
    FeatureId const feature =
        FindOrCreate({.name = name,
                      .syntax = syntax,
                      .policies = With(vocabulary::kJobSetting, mode, E_NOT_VRAX_DEFINED),
                      .vraxSyntax = schemaSyntax});
    // An already known feature is added too. Merging keeps the other members of the root.
    if (isAddedToRoot) AddSupportedFeature({}, feature, kMergeItems);
    return feature;
}

FeatureId CapabilitiesManager::DefineFeatureWithPolicies(NewFeature const& feature) {
    NewFeature ofDriver = feature;
    // These five policies are set whatever the caller has given. Being not state-only, a new
    // feature gets its capability ids from FindOrCreate.
    ofDriver.policies = With(feature.policies, E_CAPSOURCE_OTHER, E_NOT_VRAX_DEFINED, E_NOT_STATUS,
                             E_KPIF_NO_PARTICIPATION, E_NOT_STATE_ONLY);
    return FindOrCreate(ofDriver);
}

std::vector<FeatureId> CapabilitiesManager::FindOrCreateStateOnlyFeatures(StateOnlyFeatures const& features,
                                                                          DataModelModeEnum mode,
                                                                          bool areAddedToRoot) {
    // The result has one entry for each feature asked for, in the same order, including those that
    // existed before.
    std::vector<FeatureId> found;
    for (auto const& [name, number] : features)
        found.push_back(FindOrCreate({.name = name,
                                      .syntax = AVTE_INTEGER,
                                      .policies = With(vocabulary::kDialogControl, mode),
                                      .number = number}));
    // Added in one call, so that observers are notified once for the whole group.
    if (areAddedToRoot) AddListOfFeaturesSupportedCapability({}, found, kMergeItems);
    return found;
}

void CapabilitiesManager::DefineStateOnlyFeatures(StateOnlyFeatures const& features, DataModelModeEnum mode,
                                                  bool areAddedToRoot) {
    FindOrCreateStateOnlyFeatures(features, mode, areAddedToRoot);
}

FeatureId CapabilitiesManager::DefineStateOnlyFeature(CKString const& name, tagFeatureEnum number,
                                                      DataModelModeEnum mode, bool isAddedToRoot) {
    auto const found = FindOrCreateStateOnlyFeatures({{name, number}}, mode, isAddedToRoot);
    // A given number is itself the answer. With kAnyFeature the id isn't known beforehand and
    // comes from the one entry that was found or created.
    return number == kAnyFeature ? found.front() : FeatureId(number);
}

ValueId CapabilitiesManager::DefineValue(FeatureId const& feature, CKString const& name, tagValueEnum number,
                                         CKString const* displayString) {
    // The name is looked up among the values of this feature, before the number. A value whose
    // display text equals its name counts as having none: "Glossy" shown as "Glossy" takes the new
    // text, but shown as "Shiny" it keeps that.
    if (auto const known = ValueId::Find(feature, name)) {
        // A text that somebody has given stays.
        if (displayString && known->GetDisplayString() == name)
            known->ChangeAssociatedDisplayString(*displayString);
        return *known;
    }
    // A number that is taken already stands for its existing value, which is returned with its
    // name and text unchanged.
    if (number != kUnspecified && ValueId::DoesValueIdExist(number)) return number;
    return displayString ? ValueId::CreateNewValue(feature, name, *displayString, number)
                         : ValueId::CreateNewValue(feature, name, number);
}

ValueId CapabilitiesManager::GetValueIdForStringValue(FeatureId const& feature, CKString const& name,
                                                      CKString const& displayString) {
    return ValueId::GetValueIdForStringValue(feature, name, displayString);
}
ValueId CapabilitiesManager::GetValueIdForStringValue(FeatureId const& feature, CKString const& name) {
    return ValueId::GetValueIdForStringValue(feature, name);
}

void CapabilitiesManager::ChangeAssociatedDisplayString(ValueId const& value, CKString const& displayString) {
    value.ChangeAssociatedDisplayString(displayString);
}

// No capability is written here. Notifications are made up for the option in each collection that
// supports it, so that observers read its values anew.
void CapabilitiesManager::ReportNewMeaningOfValues(FeatureId const& option) {
    std::vector<FeatureIdWithContext> collections;
    GetAllSupportedContextsForFeature(option, collections);
    std::vector<SharedPtr<SettingIdWithContext>> settings;
    // The contexts found end at the collection, so the option is appended to get the path of the
    // setting itself.
    for (FeatureIdWithContext const& collection : collections)
        settings.push_back(FeatureIdWithContext(collection, option).Clone());
    WriteAndNotify(changes_, [&] {
        changes_.AddFeatureChangeNotifications(SETTINGS_CAPABILITIES, settings, FEAT_CHANGE_VALUE_CHANGED);
    });
}

}  // namespace drv
