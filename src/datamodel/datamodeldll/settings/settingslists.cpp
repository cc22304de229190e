// Changing settings that are lists: of plain values, of collections, of features.
#include <numeric>

#include "datamodel/attributes/optionvalue.h"
#include "datamodel/attributes/scalarvalues.h"
#include "datamodel/datamodeldll/settings/settings.h"

namespace drv {

namespace {

// The typed Set and Add calls turn their input into attribute values and meet in ChangeItems, or
// in ChangeFeatureIds for features. Both let ChangeList alter a stored list and use AddSetting
// when there is none yet. Deletions meet in DeleteItems. A stored list is changed first, then the
// cache of feature lists is brought up to date, and the reports follow in a MassSet, because
// observers may read or change the tree while they are told.
std::unique_ptr<AttributeValue> MakeValue(ValueId const& value) {
    return std::make_unique<OptionValue>(value);
}
std::unique_ptr<AttributeValue> MakeValue(Resolution const& value) {
    return std::make_unique<ResolutionValue>(value.GetCrossFeedValue(), value.GetFeedValue(),
                                             value.GetUnits());
}
std::unique_ptr<AttributeValue> MakeValue(RangeOfInteger const& value) {
    return std::make_unique<RangeOfIntegerValue>(value.GetLowerBound(), value.GetUpperBound());
}

// The overload of MakeValue follows from the item type, so the values of one result are of one
// kind. ChangeItems relies on this when it checks the first value alone. Order and duplicates are
// kept.
template <class Item>
ListOfValues::Values MakeValues(std::vector<Item> const& items) {
    ListOfValues::Values values;
    values.reserve(items.size());
    for (Item const& item : items) values.push_back(MakeValue(item));
    return values;
}

// An option can hold a feature instead of a value. Features pass here, as only a ValueId has an
// enum to look up.
bool IsUnknownOption(SharedPtr<AttributeValue> const& value) {
    if (value->GetAttributeValueType() != AVTE_OPTION) return false;
    AttributeId const& option = static_cast<OptionValue const&>(*value).GetValue();
    return option.GetAttributeIdType() == AttributeId::kValue &&
           !ValueId::DoesValueIdExist(static_cast<ValueId const&>(option).GetValueEnum());
}

using Features = std::vector<SharedPtr<FeatureId const>>;

// Keeps duplicates; ChangeFeatureIds drops them.
Features MakeFeatures(std::vector<FeatureId> const& features) {
    Features handles;
    handles.reserve(features.size());
    for (FeatureId const& feature : features) handles.push_back(MakeShared<FeatureId const>(feature));
    return handles;
}

// set_difference needs both sets sorted by the comparison it is given, so that must stay the one
// that orders a FeatureIdSet. {A, B, C} without {B} gives {A, C}.
FeatureIdSet Subtract(FeatureIdSet const& from, FeatureIdSet const& features) {
    FeatureIdSet rest;
    std::set_difference(from.begin(), from.end(), features.begin(), features.end(),
                        std::inserter(rest, rest.end()), FeatureIdLessComparison());
    return rest;
}

// Whether anything has changed. If not, nothing is recorded for undo either.
bool ChangeList(ListOfValues& list, ListOfValues::Values const& values, Settings::ListChange how,
                bool isSpecified) {
    // A new status alone counts as a change, even if the items stay the same.
    bool isChanged = list.IsSpecified() != isSpecified;
    // Items of another kind, which an import may have left, can't stand beside the new ones.
    bool const canAppend = values.empty() || list.IsValidSyntax(values.front()->GetAttributeValueType());
    // Appending nothing keeps the items. If the new values are of a kind that the list can't take,
    // appending turns into replacing.
    if (how == Settings::kAppend && canAppend) {
        isChanged |= list.AddAttributeValuesIfNotPresent(values);
    } else if (!list.IsEmpty() || !values.empty()) {
        // The items are not compared: replacing {A} with {A} counts as a change. Replacing nothing
        // with nothing does not.
        isChanged = true;
        list.Assign(ListOfValues());  // which takes items of any kind, whatever the old ones were
        list.AddSharedAttributeValues(values);
    }
    // Compared anew, since the steps above may have altered the status.
    if (list.IsSpecified() != isSpecified) list.SetIsSpecified(isSpecified);
    return isChanged;
}

}  // namespace

// An empty vector is valid: it empties the list and leaves it specified.
bool Settings::SetOptionValues(SettingIdWithContext const& path, std::vector<ValueId> const& values) {
    return ChangeItems(path, MakeValues(values), kReplace);
}
bool Settings::SetResolutionValues(SettingIdWithContext const& path, std::vector<Resolution> const& values) {
    return ChangeItems(path, MakeValues(values), kReplace);
}
bool Settings::SetRangeOfIntegerValues(SettingIdWithContext const& path,
                                       std::vector<RangeOfInteger> const& values) {
    return ChangeItems(path, MakeValues(values), kReplace);
}
// An empty vector keeps the items but still makes the list specified, and creates the list if
// there is none.
bool Settings::AddOptionValues(SettingIdWithContext const& path, std::vector<ValueId> const& values) {
    return ChangeItems(path, MakeValues(values), kAppend);
}
bool Settings::AddResolutionValues(SettingIdWithContext const& path, std::vector<Resolution> const& values) {
    return ChangeItems(path, MakeValues(values), kAppend);
}
bool Settings::AddRangeOfIntegerValues(SettingIdWithContext const& path,
                                       std::vector<RangeOfInteger> const& values) {
    return ChangeItems(path, MakeValues(values), kAppend);
}

// The answer tells whether path and values suit such a list, not whether something has changed:
// storing what is there already gives true as well.
bool Settings::ChangeItems(SettingIdWithContext const& path, ListOfValues::Values values, ListChange how,
                           bool isSpecified) {
    SettingId const& setting = path.GetSetting();
    if (path.NamesListItem() || setting.GetUniqueSyntax() != AVTE_LISTOFVALUES) return false;
    if (!values.empty()) {
        if (values.front()->IsList() || !setting.IsValidSyntax(values.front()->GetAttributeValueType()))
            return false;
        std::erase_if(values, IsUnknownOption);  // with them, no settings could be stored
        // If no option is known, the list stays untouched. Of three values with one unknown, two
        // are stored; with three unknown, the answer is false. This differs from an empty vector,
        // which clears the list.
        if (values.empty()) return false;
    }

    ListOfValues* const stored = FindListOfValues(path);
    if (!stored) {
        // Used twice: on the fresh list, and by AddSetting if a list made on the way already
        // begins with this setting. Appending C to a default of {A, B} then gives {A, B, C}, where
        // the fresh list would hold C alone.
        auto const change = [&](AttributeValue& list) {
            ChangeList(static_cast<ListOfValues&>(list.GetListValue()), values, how, isSpecified);
        };
        auto list = std::make_unique<ListOfValues>();
        change(*list);
        AddSetting(path, std::move(list), change);
        return true;
    }
    // Must be read before ChangeList, which may shorten the list.
    std::size_t const sizeBefore = stored->GetSize();
    bool const isChanged = ChangeList(*stored, values, how, isSpecified);
    std::vector<ListOfValuesItemId> deleted;
    // Replacing reuses the item numbers from 0 on, so only those past the new end are reported as
    // deleted. Going from five items to three reports 3 and 4; a list that grows reports none.
    for (std::size_t index = stored->GetSize(); index < sizeBefore; ++index)
        deleted.emplace_back(static_cast<std::uint32_t>(index));
    featureLists_.RemoveEntriesFrom(path);
    MassSet reports(*this);
    ReportListItemsDeleted(path, deleted);
    if (isChanged) ReportChange(path);
    reports.Close();
    return true;
}

bool Settings::SetFeatureIds(SettingIdWithContext const& path, FeatureIdSet const& features) {
    return ChangeFeatureIds(path, {features.begin(), features.end()}, kReplace);
}
bool Settings::SetFeatureIds(SettingIdWithContext const& path, std::vector<FeatureId> const& features) {
    return ChangeFeatureIds(path, MakeFeatures(features), kReplace);
}
bool Settings::AddFeatureIds(SettingIdWithContext const& path, FeatureIdSet const& features) {
    return ChangeFeatureIds(path, {features.begin(), features.end()}, kAppend);
}
bool Settings::AddFeatureIds(SettingIdWithContext const& path, std::vector<FeatureId> const& features) {
    return ChangeFeatureIds(path, MakeFeatures(features), kAppend);
}

// Unlike ChangeItems, this answers whether the list has changed, so false can also mean that it
// already held these features.
bool Settings::ChangeFeatureIds(SettingIdWithContext const& path,
                                std::vector<SharedPtr<FeatureId const>> const& features, ListChange how,
                                bool isSpecified) {
    SettingId const& setting = path.GetSetting();
    if (path.NamesListItem() || setting.GetUniqueSyntax() != AVTE_LISTOFVALUES ||
        !setting.IsValidSyntax(AVTE_OPTION))
        return false;
    // Taken before the change, as `added` and `removed` are worked out against it.
    SharedFeatureIdSet const before = featureLists_.GetOrComputeSupportedFeatures(*this, path);
    FeatureIdSet all, added, removed;
    ListOfValues::Values values;
    for (auto const& feature : features) {
        if (!all.insert(feature).second) continue;
        bool const isNew = !before.IsFeatureIdInSet(*feature);
        if (isNew) added.insert(feature);
        // With {A, B} stored and B, C, C given, appending stores C alone. Replacing stores B and
        // C, with C as added and A as removed.
        if (isNew || how == kReplace) values.push_back(std::make_unique<OptionValue>(feature));
    }
    if (how == kReplace) removed = Subtract(before.GetFeatures(), all);

    MassSet reports(*this);
    ListOfValues* const stored = FindListOfValues(path);
    // Decided on sets, not on order: setting B, A where A, B is stored changes nothing, and the
    // stored order stays.
    bool const isChanged =
        !stored || !added.empty() || !removed.empty() || stored->IsSpecified() != isSpecified;
    if (!stored) {
        auto list = std::make_unique<ListOfValues>();
        ChangeList(*list, values, how, isSpecified);
        AddSetting(path, std::move(list));
    } else {
        if (isChanged) ChangeList(*stored, values, how, isSpecified);
        // The cache is adjusted before the report, so that an observer who asks for the features
        // gets the new ones.
        if (how == kReplace)
            featureLists_.ReplaceSupportedFeatures(path, all);
        else
            featureLists_.AddSupportedFeatures(path, added);
        ReportWrittenValue(path, isChanged);
    }
    ReportFeaturesChanged(path, added, removed);
    reports.Close();
    return isChanged;
}

// `list` must be a view of the setting at `path`: the items are removed through the view, while
// cache and reports go by the path.
bool Settings::RemoveFeatureIdFromListOfFeatures(SettingIdWithContext const& path, FeatureId const& feature,
                                                 ListOfFeaturesSettingsReference& list) {
    if (!list.RemoveFeatureIdFromList(feature)) return false;
    while (list.RemoveFeatureIdFromList(feature)) continue;  // an import may have brought it twice
    // The result isn't needed. The call sees to it that the cache has a set for this path; one
    // computed now lacks the feature already, an older one loses it in the next line.
    featureLists_.GetOrComputeSupportedFeatures(*this, path);
    featureLists_.RemoveSupportedFeature(path, feature);
    MassSet reports(*this);
    ReportChange(path);
    ReportFeaturesChanged(path, {}, {MakeShared<FeatureId const>(feature)});
    reports.Close();
    return true;
}

// The callers here keep a MassSet open around this call. Without a notifier, or with both sets
// empty, there is nothing to tell.
void Settings::ReportFeaturesChanged(SettingIdWithContext const& path, FeatureIdSet const& added,
                                     FeatureIdSet const& removed) {
    if (GetListOfFeaturesNotifier() && !(added.empty() && removed.empty()))
        TryDuringMassSet(
            [&] { GetListOfFeaturesNotifier()->ReportListOfFeaturesChanges(path, added, removed, false); });
}

// The cast to CapabilityId is valid only after the check of the id type. The three capability
// types must also have the syntax of a list of options.
bool Settings::IsListOfFeaturesCapability(SettingIdWithContext const& path) {
    SettingId const& setting = path.GetSetting();
    if (setting.GetAttributeIdType() != AttributeId::kCapability) return false;
    switch (static_cast<CapabilityId const&>(setting).GetCapabilityTypeEnum()) {
        case CAPTYPE_SUPPORTED_FEATURES:
        case CAPTYPE_REQUIRED_FEATURES:
        case CAPTYPE_USER_DEFINABLE:
            return setting.GetUniqueSyntax() == AVTE_LISTOFVALUES && setting.IsValidSyntax(AVTE_OPTION) &&
                   setting.GetVraxSyntax() == VraxSyntax(EVRAX_1SETOF_KEYWORD);
        default:
            return false;
    }
}

void Settings::DeleteListItem(SettingIdWithContext const& item) {
    SharedPtr<ListOfValuesItemId> deleted;
    auto const list = item.GetWithoutLeafListOfValuesItemId(deleted);
    // Null when the path doesn't end in a list item; then nothing is deleted.
    if (deleted) DeleteListItems(*list, {*deleted});
}

void Settings::DeleteListItems(SettingIdWithContext const& list,
                               std::vector<ListOfValuesItemId> const& items) {
    std::set<std::uint32_t> indexes;
    for (ListOfValuesItemId const& item : items) indexes.insert(item.GetItemIndex());
    DeleteItems(list, indexes);
}

void Settings::DeleteAllListItems(SettingIdWithContext const& list) {
    std::set<std::uint32_t> indexes;
    for (std::size_t index = 0; index < GetNumberOfListItems(list); ++index) indexes.insert(index);
    DeleteItems(list, indexes);
}

// The indexes name places in the list as it is before the deletion. Those past the end are
// dropped, and if none remain, nothing is recorded or reported.
void Settings::DeleteItems(SettingIdWithContext const& path, std::set<std::uint32_t> const& indexes) {
    ListOfValues* const list = FindListOfValues(path);
    std::vector<ListOfValuesItemId> deleted;
    for (std::uint32_t const index : indexes)
        if (list && index < list->GetSize()) deleted.emplace_back(index);
    if (deleted.empty()) return;

    bool const holdsFeatures = IsListOfFeaturesCapability(path);
    FeatureIdSet before, after;
    // Features are compared before and after because one may stand in the list twice. Deleting
    // item 0 of A, B, A removes no feature; deleting item 1 removes B.
    if (holdsFeatures) GetFeatureIds(*list, before);
    {
        TransactorChange const change(list->GetTransactor());
        auto const position = list->GetIterator();
        // `index` counts the old places, while the iterator stays put after an erasure because the
        // next item moves up. With A, B, C, D and indexes 1 and 2, B and C go, and D is still met
        // as 3.
        for (std::uint32_t index = 0; list->IsValid(*position); ++index)
            if (indexes.count(index))
                list->EraseAttribute(*position);
            else
                list->Increment(*position);
        ListOfValues::Renumberings unused;
        // Item ids follow the places, so in that example D becomes item 1. The reports below use
        // the old numbers collected in `deleted`.
        list->RenumberListOfValuesItemIds(unused);
    }
    if (holdsFeatures) GetFeatureIds(*list, after);
    // The cache goes by path, and a path through a later item now names a different one.
    featureLists_.RemoveEntriesFrom(path);

    MassSet reports(*this);
    ReportListItemsDeleted(path, deleted);
    ReportChange(path);
    ReportFeaturesChanged(path, {}, Subtract(before, after));
    reports.Close();
}

void Settings::SwapListItems(SettingIdWithContext const& path, ListOfValuesItemId const& first,
                             ListOfValuesItemId const& second) {
    ListOfValues* const list = FindListOfValues(path);
    // Checking the larger index covers both. A swap of an item with itself is passed over without
    // a report.
    std::uint32_t const last = std::max(first.GetItemIndex(), second.GetItemIndex());
    if (!list || last >= list->GetSize() || first == second) return;
    list->SwapAttributes(first.GetItemIndex(), second.GetItemIndex());
    featureLists_.RemoveEntriesFrom(path);
    MassSet reports(*this);
    // Both directions are given, since each of the two items has taken the other's number.
    ReportListItemsReordered(path, {{first, second}, {second, first}});
    ReportChange(path);
    reports.Close();
}

}  // namespace drv
