#include "datamodel/translators/importstate.h"

#include "datamodel/attributes/attributevaluefactory.h"
#include "datamodel/attributes/scalarvalues.h"
#include "datamodel/dictionaries/vocabulary.h"

namespace drv {

namespace {

constexpr std::size_t kDeepest = 64;  // lists within each other; settings have a few
constexpr tagFeatureEnum kTimeZoneOffset = FeatureNamed("time-zone-offset");

bool IsListOfValues(AttributeValue const& value) {
    return value.GetAttributeValueType() == AVTE_LISTOFVALUES;
}

// Lists that are specified, but empty, say nothing.
bool IsNothingSaidIn(AttributeValue const& value) {
    if (!value.IsList()) return !value.IsSpecified();
    ListValue const& list = value.GetListValue();
    for (std::size_t i = 0; i < list.GetSize(); ++i)
        if (!IsNothingSaidIn(*list.GetAttribute(i)->GetAttributeValuePtr())) return false;
    return true;
}

// A list of values, a collection, or a plain value of any kind: those who read settings convert these.
AttributeValueEnum GetForm(AttributeValueEnum type) {
    return type == AVTE_LISTOFVALUES || type == AVTE_LISTOFATTRIBUTES ? type : AVTE_UNSPECIFIED;
}

}  // namespace

SingleSettingsImportState::SingleSettingsImportState(Settings& settings, AttributeFilter const& filter,
                                                     ImportOptions const& options,
                                                     SettingIdWithContext const& path,
                                                     ListOfAttributes& collection)
    : settings_(settings),
      filter_(filter),
      options_(options),
      areItemsMerged_(settings.GetSettingsInstanceId() == SETTINGS_CAPABILITIES &&
                      (options.action == E_ACTION_MERGE || options.isLaidOver)),
      report_(settings, filter, options.source, path, collection) {
    bool const isSpecified = settings.IsSpecified(path);
    lists_.push_back({{settings, path.Clone()}, &collection, nullptr, isSpecified, isSpecified});
}

SingleSettingsImportState::Place SingleSettingsImportState::FindPlace(IdHandle const& id,
                                                                      AttributeValueEnum type) {
    OpenedList& open = lists_.back();
    bool const isItem = id->GetAttributeIdType() == AttributeId::kListOfValuesItem;
    if (isItem != IsListOfValues(*open.list)) return {};
    Attribute* const member = !isItem        ? open.list->GetAttribute(*id)
                              : open.newList ? nullptr
                                             : open.list->GetAttribute(std::size_t{0});  // it stands for all
    auto const* const path = open.paths.GetMember(member ? member->GetAttributeIdAsSharedPtr() : id);
    if (!IsAdmitted(path) || !CanHold(*id, member, type)) return {};
    if (!open.newList) report_.AddImportedSetting(*path);  // the items of a new list get other numbers
    return {path, member};
}

// What a printer can do on one page of a list, it can do on all. The first item says so.
bool SingleSettingsImportState::HasItemForAll(Attribute const* list) const {
    if (!areItemsMerged_ || !list) return false;
    auto const* const first = list->GetAttributeValuePtr()->GetListValue().GetAttribute(std::size_t{0});
    return first && first->GetAttributeValuePtr()->GetAttributeValueType() == AVTE_LISTOFATTRIBUTES;
}

bool SingleSettingsImportState::CanHold(AttributeId const& id, Attribute const* member,
                                        AttributeValueEnum type) const {
    if (member) return GetForm(member->GetAttributeValuePtr()->GetAttributeValueType()) == GetForm(type);
    ListValue const& list = *lists_.back().list;
    if (!IsListOfValues(list))
        return GetForm(static_cast<SettingId const&>(id).GetUniqueSyntax()) == GetForm(type);
    return GetForm(GetPath().GetSetting().GetSyntax()) == GetForm(type) &&
           static_cast<ListOfValues const&>(list).IsValidSyntax(type);
}

void SingleSettingsImportState::ImportNewAttribute(IdHandle const& id,
                                                   std::unique_ptr<AttributeValue> value) {
    if (IsPassedOver(value->IsSpecified())) return;
    auto [path, member] = FindPlace(id, value->GetAttributeValueType());
    OpenedList const& open = lists_.back();
    if (!path || (IsListOfValues(*open.list) && !filter_.IsListItemIncluded(*value))) return;

    bool const isSpecified = open.isSpecified && value->IsSpecified();
    bool const wasSpecified = member && member->GetAttributeValuePtr()->IsSpecified();
    bool const isEqual = member && member->GetAttributeValuePtr()->IsEqual(*value);
    if (!member)
        member = &AddMember(id, std::move(value));
    else if (isEqual)
        member->ConfirmValue();
    else
        member->SetAttributeValue(std::move(value));
    CollectTimes(*member);
    if (open.newList) return;
    named_.push_back({member, wasSpecified});
    bool const wasEffective = open.wasSpecified && wasSpecified;
    if (!isEqual || wasEffective != isSpecified) report_.AddChange(*path, wasEffective, isSpecified);
}

Attribute& SingleSettingsImportState::AddMember(IdHandle const& id, std::unique_ptr<AttributeValue> value) {
    ListValue& list = *lists_.back().list;
    return IsListOfValues(list) ? *static_cast<ListOfValues&>(list).AddAttributeValue(std::move(value))
                                : *list.AddAttribute(std::make_unique<Attribute>(id, std::move(value)));
}

bool SingleSettingsImportState::OpenList(IdHandle const& id, AttributeValueEnum syntax, bool isSpecified) {
    if (IsPassedOver(isSpecified) || lists_.size() == kDeepest) return false;
    auto [place, member] = FindPlace(id, syntax);
    if (!place) return false;

    auto path = place->Clone();
    OpenedList const& open = lists_.back();
    bool const isEffective = open.isSpecified && isSpecified;
    if (open.newList || (syntax == AVTE_LISTOFVALUES && !HasItemForAll(member))) {
        auto value = AttributeValueFactory::CreateAttributeValue(syntax);
        value->SetIsSpecified(isSpecified);
        ListValue& list = value->GetListValue();
        lists_.push_back({{settings_, std::move(path)}, &list, std::move(value), false, isEffective});
        return true;
    }

    // A managed parent that is new begins with its defaults, since the filter may refuse some members.
    bool const isManaged = filter_.IsManagedParentIncluded(*path);
    bool const wasSpecified = member && member->GetAttributeValuePtr()->IsSpecified();
    bool const wasEffective = open.wasSpecified && wasSpecified;
    if (!member) {
        auto value = isManaged ? settings_.CreateDefaultAttributeValue(*path)
                               : AttributeValueFactory::CreateAttributeValue(syntax);
        value->SetIsSpecified(isSpecified);
        member = &AddMember(id, std::move(value));
        report_.AddNewSetting(*path, *member->GetAttributeValuePtr());
    } else if (isManaged || wasSpecified != isSpecified) {
        member->GetAttributeValuePtr()->SetIsSpecified(isSpecified);
        report_.AddChange(*path, wasEffective, isEffective);
        if (isEffective) report_.AddSpecifiedParent(*path);
        if (wasEffective != isEffective)
            report_.AddSwitchedCollection(*path, member->GetAttributeValueAsSharedPtr(), isEffective);
    }
    named_.push_back({member, wasSpecified});
    lists_.push_back({{settings_, std::move(path)},
                      &member->GetAttributeValuePtr()->GetListValue(),
                      nullptr,
                      wasEffective,
                      isEffective});
    return true;
}

void SingleSettingsImportState::CloseList() {
    OpenedList closed = std::move(lists_.back());
    lists_.pop_back();
    if (!closed.newList) return;
    SettingIdWithContext const& path = closed.paths.GetList();
    OpenedList const& open = lists_.back();
    if (!open.newList)
        PutIntoTree(path, std::move(closed.newList));
    else if (IsListOfValues(*open.list))
        static_cast<ListOfValues*>(open.list)->AddAttributeValue(std::move(closed.newList));
    else
        static_cast<ListOfAttributes*>(open.list)->SetAttributeValue(path.GetLeafAttributeId(),
                                                                     std::move(closed.newList));
}

// A list of values that is complete. Its items replace those in the tree, or follow them. Whoever answers
// what a collection can have doesn't know the driver's own settings.
void SingleSettingsImportState::PutIntoTree(SettingIdWithContext const& path,
                                            std::unique_ptr<AttributeValue> value) {
    IdHandle const& id = path.GetElements().back();
    Attribute* member = lists_.back().list->GetAttribute(*id);
    if (!member) {
        member = &AddMember(id, std::move(value));
        named_.push_back({member, false});
        report_.AddImportedValue(path, *member->GetAttributeValuePtr());
        return;
    }
    auto& list = static_cast<ListOfValues&>(member->GetAttributeValuePtr()->GetListValue());
    auto& items = static_cast<ListOfValues&>(*value);
    std::size_t const sizeBefore = list.GetSize();
    bool const wasSpecified = list.IsSpecified(), isSpecified = items.IsSpecified();
    bool const onlyAdds = options_.isLaidOver && Settings::IsListOfFeaturesCapability(path);
    named_.push_back({member, wasSpecified});
    if (sizeBefore == 0 || (options_.action == E_ACTION_REPLACE && !onlyAdds)) {
        if (sizeBefore == 0 && items.IsEmpty() && wasSpecified == isSpecified) return;
        report_.AddEmptiedList(path, sizeBefore);
        member->SetAttributeValue(std::move(value));
        report_.AddImportedValue(path, *member->GetAttributeValuePtr());
        report_.AddChange(path, lists_.back().wasSpecified && wasSpecified,
                          lists_.back().isSpecified && isSpecified);
        return;
    }
    if (list.IsValidSyntax(items.GetElementSyntax())) {
        ListOfValues::Values values;
        items.MoveAttributeValuesToVector(values);
        if (options_.action == E_ACTION_ADD)
            list.AddSharedAttributeValues(values);
        else
            list.AddAttributeValuesIfNotPresent(values);
    }
    list.SetIsSpecified(isSpecified);
    if (list.GetSize() == sizeBefore && wasSpecified == isSpecified) return;
    report_.AddChange(path, wasSpecified, isSpecified);
    MemberPaths paths(settings_, path.Clone());
    for (std::size_t i = sizeBefore; i < list.GetSize(); ++i) {
        Attribute const& item = *list.GetAttribute(i);
        report_.AddImportedValue(*paths.GetMember(item.GetAttributeIdAsSharedPtr()),
                                 *item.GetAttributeValuePtr());
    }
}

void SingleSettingsImportState::Complete() {
    OpenedList const& root = lists_.front();
    if (!options_.isLaidOver)
        ClearOthers(root.paths.GetList().Clone(), *root.list, {root.wasSpecified, root.isSpecified, true});
    SetTimeZones();
}

// Data mostly comes in the order of the tree. Of a setting that came twice, the first time tells what it was.
SingleSettingsImportState::NamedSetting const* SingleSettingsImportState::FindNamedSetting(
    Attribute const& setting) {
    if (nextNamed_ < named_.size() && named_[nextNamed_].setting == &setting) return &named_[nextNamed_++];
    if (sortedNamed_.size() < named_.size()) {
        sortedNamed_ = named_;
        std::stable_sort(sortedNamed_.begin(), sortedNamed_.end());
    }
    auto const found =
        std::lower_bound(sortedNamed_.begin(), sortedNamed_.end(), NamedSetting{&setting, false});
    return found != sortedNamed_.end() && found->setting == &setting ? &*found : nullptr;
}

void SingleSettingsImportState::ClearOthers(std::unique_ptr<SettingIdWithContext> path, ListValue& list,
                                            Parent const& parent) {
    MemberPaths paths(settings_, std::move(path));
    std::vector<Attribute const*> gone;
    for (std::size_t i = 0; i < list.GetSize(); ++i) {
        Attribute& member = *list.GetAttribute(i);
        bool const isCollection =
            member.GetAttributeValuePtr()->GetAttributeValueType() == AVTE_LISTOFATTRIBUTES;
        auto const* const named = FindNamedSetting(member);
        if (named && !isCollection) continue;
        auto const* const memberPath = paths.GetMember(member.GetAttributeIdAsSharedPtr());
        if (!IsAdmitted(memberPath)) continue;

        bool const isCapability =
            options_.areCapabilities &&
            member.GetAttributeIdPtr()->GetAttributeIdType() == AttributeId::kCapability;
        bool isGone = false;
        if (isCapability)
            isGone = ClearCapability(*memberPath, member, parent);
        else if (isCollection)
            isGone = ClearCollection(*memberPath, member, named, parent);
        else
            ClearValue(*memberPath, member, parent);
        if (isGone) gone.push_back(&member);
    }
    for (Attribute const* const member : gone) list.DeleteAttribute(member);
}

bool SingleSettingsImportState::ClearCapability(SettingIdWithContext const& path, Attribute const& capability,
                                                Parent const& parent) {
    if (options_.action != E_ACTION_REPLACE) return false;
    report_.AddChange(path, parent.wasSpecified && capability.GetAttributeValuePtr()->IsSpecified(), false);
    return true;
}

bool SingleSettingsImportState::ClearCollection(SettingIdWithContext const& path, Attribute& collection,
                                                NamedSetting const* named, Parent const& parent) {
    AttributeValue& value = *collection.GetAttributeValuePtr();
    bool const wasSpecified = named ? named->wasSpecified : value.IsSpecified();
    if (!named && parent.isSpecified && wasSpecified && !options_.areCapabilities &&
        filter_.IsManagedParentIncluded(path)) {
        value.SetIsSpecified(false);
        report_.AddChange(path, parent.wasSpecified, false);
        if (parent.wasSpecified)
            report_.AddSwitchedCollection(path, collection.GetAttributeValueAsSharedPtr(), false);
    }
    ClearOthers(path.Clone(), value.GetListValue(),
                {.wasSpecified = parent.wasSpecified && wasSpecified,
                 .isSpecified = parent.isSpecified && value.IsSpecified(),
                 .clearsValues = named || (parent.clearsValues && wasSpecified)});
    if (named || !wasSpecified || !IsNothingSaidIn(value) || !IsMadeByWriting(path)) return false;
    if (value.IsSpecified()) report_.AddChange(path, parent.wasSpecified, false);
    return true;
}

void SingleSettingsImportState::ClearValue(SettingIdWithContext const& path, Attribute& setting,
                                           Parent const& parent) {
    AttributeValue& value = *setting.GetAttributeValuePtr();
    if (IsListOfValues(value)) {
        ListValue& items = value.GetListValue();
        if (options_.action != E_ACTION_REPLACE || items.IsEmpty()) return;
        report_.AddEmptiedList(path, items.GetSize());
        items.DeleteAllAttributes();
        report_.AddChange(path, false, true);
    } else if (parent.clearsValues && value.IsSpecified()) {
        value.SetIsSpecified(false);
        if (parent.wasSpecified) report_.AddChange(path, true, false);
    }
}

// A job begins without the collections that have no default, or one in which all is open. A choice in one
// makes it, but would be hidden in paper that stayed there unspecified. An unspecified default is that of a
// less specific place.
bool SingleSettingsImportState::IsMadeByWriting(SettingIdWithContext const& collection) const {
    if (settings_.GetSettingsInstanceId() != SETTINGS_CURRENT) return false;
    auto const byDefault = settings_.CreateDefaultAttributeValue(collection);
    return !byDefault->IsSpecified() || IsNothingSaidIn(*byDefault);
}

// Times were written down by the clock of a zone that the data may name.
void SingleSettingsImportState::CollectTimes(Attribute const& attribute) {
    AttributeValueEnum const type = attribute.GetAttributeValuePtr()->GetAttributeValueType();
    if (!attribute.GetAttributeValuePtr()->IsSpecified()) return;
    if (type == AVTE_DATETIME) times_.push_back(attribute.GetAttributeValueAsSharedPtr());
    if (type == AVTE_INTEGER && GetPath().IsFeatJob() &&
        attribute.GetAttributeIdPtr()->IsEqual(FeatureId(kTimeZoneOffset)))
        timeZoneOffset_ = static_cast<IntegerValue const&>(*attribute.GetAttributeValuePtr()).GetValue();
}

void SingleSettingsImportState::SetTimeZones() {
    if (!timeZoneOffset_) return;
    for (auto const& value : times_) {
        auto& dateTime = static_cast<DateTimeValue&>(*value);
        UtcTime time = dateTime.GetValue();
        if (time.SetOriginalTimeZoneOffset(*timeZoneOffset_) &&
            time.GetDeltaInSecondsBetweenTwoClocks(dateTime.GetValue()) != 0)
            dateTime.SetValue(time);
    }
}

}  // namespace drv
