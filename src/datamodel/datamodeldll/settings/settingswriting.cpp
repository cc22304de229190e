// Storing values in a settings tree and copying them.
#include "datamodel/attributes/featureidlist.h"
#include "datamodel/attributes/optionvalue.h"
#include "datamodel/attributes/scalarvalues.h"
#include "datamodel/datamodeldll/settings/supportedfeaturenotificationmanager.h"
#include "datamodel/translators/filters/featuresetfilters.h"

namespace drv {

namespace {

// Stores values at their paths and reports to observers what has changed, in itself or in effect.
// The setters for single classes wrap their argument and call SetValue, which sends lists of plain
// values to SetItems and the rest to SetValueHelper. That one refuses a value whose syntax doesn't
// fit, updates a setting that is there and leaves a missing one to AddSetting, which makes the
// parent lists first. A change is made in the tree before it is reported, because the reporting
// methods look the path up again to see what stands there. Reports that belong together are framed
// by a MassSet, which is closed last.
bool CanHoldItems(SettingId const& setting, ListOfValues const& items) {
    AttributeValueEnum const kind = items.GetElementSyntax();  // which an emptied list keeps
    return kind == AVTE_UNSPECIFIED || setting.IsValidSyntax(kind);
}

// Such an item can't simply be overwritten, since its neighbours would keep the old kind.
// SetValueHelper sends it to AddSetting, which replaces the whole list.
bool IsItemOfOtherKind(Attribute const& stored, AttributeValueEnum type) {
    return stored.GetAttributeIdPtr()->GetAttributeIdType() == AttributeId::kListOfValuesItem &&
           stored.GetAttributeValuePtr()->GetAttributeValueType() != type;
}

// Lists are equal in whatever order their items stand, and when neither is specified. Here these count, too.
bool AreIdentical(AttributeValue const& value, AttributeValue const& other) {
    if (!value.IsList() || !other.IsList()) return value.IsEqual(other);
    ListValue const &list = value.GetListValue(), &otherList = other.GetListValue();
    AttributeValueEnum const type = value.GetAttributeValueType();
    // Only lists of values must have the same number of items. Collections may differ in size,
    // because a member that is absent from one counts the same as an unspecified one in the other.
    if (type != other.GetAttributeValueType() || value.IsSpecified() != other.IsSpecified() ||
        (type == AVTE_LISTOFVALUES && list.GetSize() != otherList.GetSize()))
        return false;
    // If `value` holds a specified 1 and an unspecified second member, and `other` holds just the
    // 1, they are identical. Were the second member specified, they would not be.
    for (std::size_t i = 0; i < list.GetSize(); ++i) {
        AttributeValue const& member = *list.GetAttribute(i)->GetAttributeValuePtr();
        Attribute const* const found = otherList.GetAttribute(*list.GetAttribute(i)->GetAttributeIdPtr());
        if (found ? !AreIdentical(member, *found->GetAttributeValuePtr()) : member.IsSpecified())
            return false;
    }
    // The first loop can't see members that only `other` has. Those in both have been compared
    // already, so it is enough to ask whether they are there.
    for (std::size_t i = 0; i < otherList.GetSize(); ++i) {
        Attribute const& member = *otherList.GetAttribute(i);
        if (member.GetAttributeValuePtr()->IsSpecified() && !list.GetAttribute(*member.GetAttributeIdPtr()))
            return false;
    }
    return true;
}

// Values without a feature of their own go everywhere, those that nobody knows nowhere.
bool IsOptionOfOtherFeature(AttributeValue const& value, SettingId const& setting) {
    // Only an option that names a value can belong to another feature. Values of other classes and
    // options that name a feature pass.
    if (value.GetAttributeValueType() != AVTE_OPTION) return false;
    auto const& option = static_cast<OptionValue const&>(value);
    if (option.GetValue().GetAttributeIdType() != AttributeId::kValue) return false;
    ValueId const& id = option.GetValueIdValueStaticCast();
    if (!ValueId::DoesValueIdExist(id.GetValueEnum())) return true;
    FeatureIdList const& owners = id.GetAssociatedFeatures();
    return !owners.IsFeatureInList(kAnyFeature) && !owners.IsFeatureInList(setting.GetFeatureEnum());
}

}  // namespace

// The root is an attribute like the others, holding an empty list, so a search can start from it
// without a null check.
Settings::Settings(SettingsContext const& context)
    : SettingsContext(context), root_(FeatureId(kJobFeature), std::make_unique<ListOfAttributes>()) {}

// A refused value is dropped without a word to the caller, and a null one changes nothing;
// SetValueOrClear is the one that takes null as a wish to clear.
void Settings::SetValue(SettingIdWithContext const& path, std::unique_ptr<AttributeValue> value) {
    if (!value) return;
    SettingId const& setting = path.GetSetting();
    if (IsOptionOfOtherFeature(*value, setting)) return;
    // True for, say, a list of integers given to a setting whose own syntax is integer. If the
    // setting can be a list of values or a collection itself, the list goes whole to
    // SetValueHelper.
    bool const isListOfPlainValues = value->GetAttributeValueType() == AVTE_LISTOFVALUES &&
                                     !path.NamesListItem() && !setting.IsValidSyntax(AVTE_LISTOFVALUES) &&
                                     !setting.IsValidSyntax(AVTE_LISTOFATTRIBUTES);
    if (isListOfPlainValues)
        SetItems(path, static_cast<ListOfValues&>(*value));
    else
        SetValueHelper(path, std::move(value));
}

// Empties `items`, as their contents are moved out; the flag is read before that. A list that is
// empty from the start gets through both branches and replaces what is stored, which is how
// SetValueOrClear clears a list.
void Settings::SetItems(SettingIdWithContext const& path, ListOfValues& items) {
    bool const isSpecified = items.IsSpecified();
    if (IsListOfFeaturesCapability(path)) {
        FeatureIdSet features;
        items.MoveFeatureIdsToSet(features);
        if (!items.IsEmpty()) return;  // they are something else
        ChangeFeatureIds(path, {features.begin(), features.end()}, kReplace, isSpecified);
    } else {
        ListOfValues::Values values;
        items.MoveAttributeValuesToVector(values);
        ChangeItems(path, values, kReplace, isSpecified);
    }
}

void Settings::SetOptionValue(SettingIdWithContext const& path, ValueId const& value, bool isSpecified) {
    auto option = std::make_unique<OptionValue>(value);
    // Done before the option is stored, so that observers don't first hear of a specified value.
    if (!isSpecified) option->SetIsSpecified(false);
    SetValue(path, std::move(option));
}
// This setter and those below don't look at the setting's syntax. SetValueHelper does, and where
// it doesn't match, the stored value stays.
void Settings::SetIntegerValue(SettingIdWithContext const& path, std::int32_t value) {
    SetValue(path, std::make_unique<IntegerValue>(value));
}
void Settings::SetDimensionValue(SettingIdWithContext const& path, Dimension const& value) {
    SetValue(path, std::make_unique<DimensionValue>(value));
}
void Settings::SetStringValue(SettingIdWithContext const& path, CKString const& value) {
    SetValue(path, std::make_unique<StringValue>(value));
}
void Settings::SetBooleanValue(SettingIdWithContext const& path, bool value) {
    SetValue(path, std::make_unique<BooleanValue>(value));
}
void Settings::SetRangeOfIntegerValue(SettingIdWithContext const& path, std::int32_t lower,
                                      std::int32_t upper) {
    SetValue(path, std::make_unique<RangeOfIntegerValue>(lower, upper));
}
void Settings::SetRangeOfDimensionValue(SettingIdWithContext const& path, Dimension const& lower,
                                        Dimension const& upper) {
    SetValue(path, std::make_unique<RangeOfDimensionValue>(lower, upper));
}
void Settings::SetResolutionValue(SettingIdWithContext const& path, std::int32_t crossFeed, std::int32_t feed,
                                  std::int32_t units) {
    SetValue(path, std::make_unique<ResolutionValue>(crossFeed, feed, units));
}
void Settings::SetBytesValue(SettingIdWithContext const& path, ByteBuffer const& value) {
    SetValue(path, std::make_unique<BytesValue>(value));
}
void Settings::SetDateTimeValue(SettingIdWithContext const& path, UtcTime const& value) {
    SetValue(path, std::make_unique<DateTimeValue>(value));
}

// `value` must not be null. The checks come first and return without touching the tree; after them
// the value is either added, swapped in or merged.
void Settings::SetValueHelper(SettingIdWithContext const& path, std::unique_ptr<AttributeValue> value) {
    SettingId const& setting = path.GetSetting();
    AttributeValueEnum const type = value->GetAttributeValueType();
    bool const isWholeList = type == AVTE_LISTOFVALUES && !path.NamesListItem();
    // A setting that is a list has two syntaxes: its unique one for the list as a whole, and the
    // other for what stands in it. A list of integers is checked against the first at the
    // setting's own path, a single integer against the second.
    if (type != (isWholeList ? setting.GetUniqueSyntax() : setting.GetSyntax())) return;
    if (isWholeList && !CanHoldItems(setting, static_cast<ListOfValues const&>(*value))) return;
    // A lone value for a list goes to item 0. The path is cloned, so the caller's stays as it is,
    // and the second call doesn't come back here because its path names an item.
    if (!isWholeList && !path.NamesListItem() && setting.GetUniqueSyntax() == AVTE_LISTOFVALUES) {
        auto const firstItem = path.Clone();
        firstItem->PushListOfValuesItemId(ListOfValuesItemId(0));
        SetValueHelper(*firstItem, std::move(value));
        return;
    }

    // Must come before the comparison, or members that are not going to be stored would make an
    // equal list look changed.
    if (value->IsList()) RemoveExcludedContexts(value->GetListValue());
    Attribute* const stored = FindAttribute(path);
    if (!stored || IsItemOfOtherKind(*stored, type)) {
        AddSetting(path, std::move(value));
        return;
    }
    // Worked out while both values are at hand, as `value` is moved away below.
    bool const isChanged = !AreIdentical(*stored->GetAttributeValuePtr(), *value);
    if (!isChanged) stored->ConfirmValue();
    if (isChanged && isWholeList) {
        // Taken before the old list is destroyed. When two items replace five, all five are
        // reported as deleted, and then the new list is reported with its members.
        std::size_t const sizeBefore = stored->GetAttributeValuePtr()->GetListValue().GetSize();
        stored->SetAttributeValue(std::move(value));
        // What is kept there for this path and below belongs to the list that has just been
        // replaced.
        featureLists_.RemoveEntriesFrom(path);
        MassSet reports(*this);
        ReportAllListItemsDeleted(path, sizeBefore);
        ReportNewlySpecifiedParentAndLogicalSpecifiedStateChangesForChildren(path);
        reports.Close();
        return;
    }
    MassSet reports(*this);
    if (isChanged && type == AVTE_LISTOFATTRIBUTES) {
        // A collection is not swapped in but copied member by member into the stored one. The
        // MassSet is already open, so whatever this reports belongs to the same set.
        CopyMembers(static_cast<ListOfAttributes const&>(*value), path, {}, false);
    } else if (isChanged) {
        stored->SetAttributeValue(std::move(value));
        if (path.NamesListItem()) featureLists_.RemoveEntriesFrom(path);
    }
    ReportWrittenValue(path, isChanged);
    reports.Close();
}

// Goes through lists at every depth. With an inclusive context filter nothing is removed.
void Settings::RemoveExcludedContexts(ListValue& list) const {
    if (GetContextFilter() == IOECONTEXT_INCLUSIVE) return;
    // The loop has no step of its own: erasing moves `next` on to the following member, and only a
    // member that stays is stepped over at the end. Incrementing after an erasure would skip one.
    for (auto const next = list.GetIterator(); list.IsValid(*next);) {
        Attribute& member = *list.GetAttribute(*next);
        AttributeId const& id = *member.GetAttributeIdPtr();
        if (id.GetAttributeIdType() == AttributeId::kFeature &&
            static_cast<FeatureId const&>(id).IsVraxContextFeature()) {
            list.EraseAttribute(*next);
            continue;
        }
        if (member.GetAttributeValuePtr()->IsList())
            RemoveExcludedContexts(member.GetAttributeValuePtr()->GetListValue());
        list.Increment(*next);
    }
}

void Settings::SetIsSpecified(SettingIdWithContext const& path, bool isSpecified) {
    auto const change = [&](AttributeValue& value) {
        // A value that can't be marked as specified with its present content takes on the default
        // first.
        if (isSpecified && !value.OkToSetToSpecified()) value.Assign(*CreateDefaultAttributeValue(path));
        value.SetIsSpecified(isSpecified);
    };
    Attribute* const stored = FindAttribute(path);
    if (!stored) {
        auto value = CreateDefaultAttributeValue(path);
        change(*value);
        // The setting is made even if it is to be unspecified. `change` goes along because the new
        // parent list may bring a default for this setting, which then has its flag changed
        // instead of being overwritten.
        AddSetting(path, std::move(value), change);
        return;
    }
    if (stored == &root_) return;  // the tree as a whole is always specified
    AttributeValue& value = *stored->GetAttributeValuePtr();
    bool isChanged = value.IsSpecified() != isSpecified;
    if (isChanged) {
        change(value);
        isChanged = value.IsSpecified() == isSpecified;  // or there was no default
    }
    if (isChanged && value.IsList())
        ReportNewlySpecifiedParentAndLogicalSpecifiedStateChangesForChildren(path);
    else
        ReportWrittenValue(path, isChanged);
}

// The trees may differ, and so may the paths, as the value is cloned. An unspecified 5 clears the
// target under kUnspecifiedIsAbsent; otherwise its clone is written there. An unspecified list is
// not treated as absent in either case.
void Settings::CopySetting(Settings const& sourceTree, SettingIdWithContext const& source,
                           SettingIdWithContext const& target, UnspecifiedSource unspecified) {
    auto value = sourceTree.CloneAttributeValue(source);
    if (value && !value->IsList() && !value->IsSpecified() && unspecified == kUnspecifiedIsAbsent)
        value.reset();
    SetValueOrClear(target, std::move(value));
}

// What clearing means depends on the setting: a list loses its items, a collection is written as
// an empty one, and another feature keeps its place but becomes unspecified. For other kinds of
// path nothing happens.
void Settings::SetValueOrClear(SettingIdWithContext const& path, std::unique_ptr<AttributeValue> value) {
    SettingId const& setting = path.GetSetting();
    ListOfValues noItems;
    if (value)
        SetValue(path, std::move(value));
    else if (setting.GetUniqueSyntax() == AVTE_LISTOFVALUES && !path.NamesListItem())
        SetItems(path, noItems);
    else if (setting.IsValidSyntax(AVTE_LISTOFATTRIBUTES))
        SetValueHelper(path, std::make_unique<ListOfAttributes>());
    else if (path.GetKind() == AttributeId::kFeature)
        SetIsSpecified(path, false);
}

// Makes the place of the setting, puts the value there and reports both.
void Settings::AddSetting(SettingIdWithContext const& path, std::unique_ptr<AttributeValue> value,
                          std::function<void(AttributeValue&)> const& changeDefault) {
    // Set by CreateParentLists if it had to make a list on the way. It decides below whether a
    // default may already be in place and how much must be reported.
    NewList newList;
    ListValue& list = CreateParentLists(path, newList);
    auto* const items =
        list.GetAttributeValueType() == AVTE_LISTOFVALUES ? static_cast<ListOfValues*>(&list) : nullptr;
    if (items && !items->IsValidSyntax(value->GetAttributeValueType())) {
        // An import has left items of another kind, which can't stand beside this one.
        SharedPtr<ListOfValuesItemId> unused;
        // The one value becomes the whole content of the list, which keeps its specified flag.
        // Nothing is left to add afterwards, since the value has been moved.
        ChangeItems(*path.GetWithoutLeafListOfValuesItemId(unused), {std::move(value)}, kReplace,
                    items->IsSpecified());
        return;
    }
    // A list that was just made may already hold this setting with its default. That attribute
    // must be used again, or the setting would stand there twice.
    Attribute* const byDefault =
        newList ? list.GetAttribute(items ? path.GetLeafAttributeId() : path.GetSetting()) : nullptr;
    // With all parents in place, a list that is added is itself the new list, and its members need
    // reporting. This has to be asked before the value is moved into the tree.
    if (value->IsList() && !newList) newList = path.Clone();
    if (byDefault && changeDefault)
        changeDefault(*byDefault->GetAttributeValuePtr());
    else if (byDefault)
        byDefault->SetAttributeValue(std::move(value));
    else if (items)
        items->AddAttributeValue(std::move(value));
    else
        list.AddAttribute(std::make_unique<Attribute>(path.GetSetting(), std::move(value)));
    featureLists_.RemoveEntriesFrom(path);

    if (!IsChangeReportingEnabled()) return;
    SetOfSettingIds changed;
    changed.InsertSettingWithList(path);
    if (newList) {
        // The new list can stand above the setting. If the path has three elements and the second
        // was missing, newList names the second, and everything in it is reported along with the
        // third.
        changed.InsertSettingWithList(*newList);
        ReportNewlySpecifiedParentAndLogicalSpecifiedStateChangesForChildren(*newList, std::move(changed));
    } else {
        ReportChangesForSettings(std::move(changed));
    }
}

// A value that has not changed is reported all the same when an earlier report of it still waits though no
// deferral is under way.
void Settings::ReportWrittenValue(SettingIdWithContext const& path, bool isChanged) {
    if (!IsChangeReportingEnabled()) return;
    if (!isChanged && (IsDeferring() || !IsChangeDeferred(path, FEAT_CHANGE_VALUE_CHANGED))) return;
    SetOfSettingIds changed;
    if (path.GetSetting().IsValidSyntax(AVTE_LISTOFATTRIBUTES))
        changed.InsertSetting(path);
    else
        changed.InsertSettingWithList(path);
    ReportChangesForSettings(std::move(changed));
}

// A list has been made, or its specified flag has changed: in effect, so has that of all that stand in it.
void Settings::ReportNewlySpecifiedParentAndLogicalSpecifiedStateChangesForChildren(
    SettingIdWithContext const& path, SetOfSettingIds changed) {
    if (!IsChangeReportingEnabled()) return;
    ExecutionContextLifetime const context(
        {31638, "Settings::ReportNewlySpecifiedParentAndLogicalSpecifiedStateChangesForChildren"});
    changed.InsertSetting(path);
    bool isParentUnspecified = false;
    Attribute const* const parent = FindAttribute(path, isParentUnspecified);
    // Inside an unspecified parent, the members' state in effect stays the same whichever way this
    // list's flag goes. So only the path and what the caller has gathered are reported.
    if (!parent || !parent->GetAttributeValuePtr()->IsList() || isParentUnspecified) {
        ReportChangesForSettings(std::move(changed));
        return;
    }
    bool const isSpecified = parent->GetAttributeValuePtr()->IsSpecified();
    SetOfSettingIds specifiedParents;
    CollectMembers(path, parent->GetAttributeValuePtr()->GetListValue(), isSpecified, changed,
                   specifiedParents);

    MassSet reports(*this);
    // Optional because the deferral may start only after the list itself has been reported; from
    // then on the members' reports wait.
    std::optional<DeferSettingsNotifications> deferral;
    if (isSpecified && GetSupportedFeatureNotificationManager()) {
        // Observers see to the list before they hear of its members.
        ReportChange(path, FEAT_CHANGE_PARENT_SPECIFIED_OR_CREATED);
        deferral.emplace(*this);
    } else if (isSpecified) {
        // Without a manager, the list is reported as a parent together with the nested ones, after
        // the members.
        specifiedParents.InsertSetting(path);
    }
    ReportChangesForSettings(std::move(changed));
    if (IsNotificationEnabled())
        ReportChangesForSettings(std::move(specifiedParents), FEAT_CHANGE_PARENT_SPECIFIED_OR_CREATED);
    // Ended by hand so that the waiting reports come out before the MassSet closes. Left to its
    // destructor, it would end after that.
    deferral.reset();
    reports.Close();
}

// What has become specified with the list, or unspecified. With a manager of supported features, that one
// tells which members a specified list has, whether somebody has set them or not.
void Settings::CollectMembers(SettingIdWithContext const& path, ListValue const& list, bool isSpecified,
                              SetOfSettingIds& members, SetOfSettingIds& specifiedParents) const {
    if (path.GetKind() == AttributeId::kCapability) return;  // observers hear of a list as a whole
    auto const* const manager = isSpecified ? GetSupportedFeatureNotificationManager() : nullptr;
    bool const tellsOnlyOfLists = !IsNotificationEnabled();  // see DisableSettingsNotifications
    if (manager)
        manager->ProcessNewlyCreatedOrSpecifiedManagedParent(
            path, true, list,
            AllFeaturesAttributeFilter(GetFeaturePolicies(), GetContextFilter(), AttributeFilter::kAllValues),
            members,
            tellsOnlyOfLists ? SupportedFeatureNotificationManager::kListsOfCollections
                             : SupportedFeatureNotificationManager::kAllMembers);
    for (std::size_t i = 0; i < list.GetSize(); ++i) {
        Attribute const& member = *list.GetAttribute(i);
        AttributeValue const& value = *member.GetAttributeValuePtr();
        // An unspecified member is passed over with all that stands in it, since the change around
        // it makes no difference there. In a list with a specified 3 and an unspecified collection
        // that holds a specified string, this loop picks up only the 3.
        if (!value.IsSpecified() || (tellsOnlyOfLists && !value.IsList())) continue;
        SharedPtr<SettingIdWithContext> const memberPath =
            CreateChildSettingId(path, *member.GetAttributeIdPtr(), true);
        // The manager has already filled in the members, so with one the loop serves only to find
        // nested lists and go down into them.
        if (!manager) members.InsertSetting(memberPath);
        if (!value.IsList()) continue;
        if (isSpecified) specifiedParents.InsertSetting(*memberPath);  // a path of its own, see pending_
        CollectMembers(*memberPath, value.GetListValue(), isSpecified, members, specifiedParents);
    }
}

}  // namespace drv
