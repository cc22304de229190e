#include "datamodel/translators/validation/settingsvalidator.h"

#include <ranges>

#include "base/executioncontext.h"
#include "datamodel/attributes/optionvalue.h"
#include "datamodel/attributes/scalarvalues.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/handlers/requiredfeaturehandler.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kTrays = FeatureNamed("input-trays-col");

template <class Range>
bool IsInRange(auto const& value, std::vector<Range> const& ranges) {
    return std::ranges::any_of(ranges, [&](Range const& range) { return range.IsInRange(value); });
}

// Nothing, if that is allowed; else the least that is.
template <class Value, class Range>
Value GetFallback(std::vector<Range> const& ranges) {
    return IsInRange(Value(), ranges) ? Value() : Value(ranges.front().GetLowerBound());
}

// Null when the value, or both of its bounds, lie in one of the ranges. Else the default, unless that is out,
// too.
template <class Single, class Pair, class Value, class Range>
std::unique_ptr<AttributeValue> Correct(AttributeValue const& value, std::vector<Range> const& ranges,
                                        auto makeDefault) {
    auto const isGood = [&](AttributeValue const& each) {
        if (each.GetAttributeValueType() == Single().GetAttributeValueType())
            return IsInRange(static_cast<Single const&>(each).GetValue(), ranges);
        if (each.GetAttributeValueType() != Pair().GetAttributeValueType()) return false;
        auto const& pair = static_cast<Pair const&>(each);
        return IsInRange(pair.GetLowerBound(), ranges) && IsInRange(pair.GetUpperBound(), ranges);
    };
    if (isGood(value)) return nullptr;
    auto corrected = makeDefault();
    if (corrected && corrected->GetAttributeValueType() == value.GetAttributeValueType() &&
        isGood(*corrected))
        return corrected;
    corrected = value.Clone();
    Value const fallback = GetFallback<Value>(ranges);
    if (value.GetAttributeValueType() == Single().GetAttributeValueType())
        static_cast<Single&>(*corrected).SetValue(fallback);
    else
        static_cast<Pair&>(*corrected).SetValue(fallback, fallback);
    return corrected;
}

}  // namespace

void SettingsValidator::ValidateSettings(SettingsValidatorModeEnum mode,
                                         EnforceRequiredFeaturesEnum enforcement) {
    ExecutionContextLifetime const context({0, "SettingsValidator::ValidateSettings"});
    isCorrecting_ = mode == SETTINGS_VALIDATOR_CORRECT || mode == SETTINGS_VALIDATOR_CORRECT_SUPPLEMENTAL;
    enforcement_ = enforcement;
    // Who hears at once may change the very lists that are gone through. Reading capabilities can add some.
    MassSet capabilityReports(capabilities_.GetCapabilitiesSettings());
    MassSet reports(settings_);
    ListOfAttributes& root = settings_.GetListOfAttributes();
    if (root.IsSpecified() || filter_->AdmitsAll() || filter_->GetScope() != AttributeFilter::kSpecifiedOnly)
        ValidateList(root, {}, {}, nullptr, true);
    settings_.ReportChangesForSettings(deleted_);
    settings_.ReportChangesForSettings(std::move(changed_));
    settings_.ReportChangesForSettings(std::move(completed_), FEAT_CHANGE_PARENT_SPECIFIED_OR_CREATED);
    FirstException failure;
    failure.Try([&] { capabilityReports.Close(); });
    failure.Try([&] { reports.Close(); });
    WithdrawNotificationsForDeletedSettings();
    failure.Close();
}

// Their collections are told of. But who has heard at once may have made some of them again.
void SettingsValidator::WithdrawNotificationsForDeletedSettings() {
    SetOfSettingIds gone;
    for (auto const& path : std::exchange(deleted_, {}))
        if (!settings_.Exists(*path)) gone.InsertSetting(path);
    settings_.RevokeNotificationsForDeletedSettings(gone, FEAT_CHANGE_ANY);
}

void SettingsValidator::ValidateList(ListValue& list, FeatureIdWithContext const& path,
                                     FeatureIdWithContext const& capabilityPath, Collection const* around,
                                     bool isParentSpecified) {
    bool const isCollection = list.GetAttributeValueType() == AVTE_LISTOFATTRIBUTES;
    bool const isStatusTree = capabilities_.IsStatusFeatureSettingsInstance(
        settings_.GetSettingsInstanceId(), settings_.GetDefaultSettingsEnum());
    std::optional<Collection> own;
    if (isCollection || !around)
        own.emplace(
            Collection{capabilities_.GetListOfFeaturesSupportedCapability(capabilityPath, !isStatusTree),
                       capabilities_.GetListOfFeaturesSupportingUserDefinedValues(capabilityPath)});
    Collection const& collection = own ? *own : *around;
    isParentSpecified &= list.IsSpecified();

    if (isCollection && isParentSpecified && enforcement_ != ENFORCE_REQUIRED_FEATURES_NOT) {
        if (enforcement_ != ENFORCE_REQUIRED_FEATURES_AT_ONCE)
            completed_.InsertSetting(path);
        else if (isCorrecting_)
            RequiredFeatureHandler::RequiredFeaturesSettingsValidation(settings_, capabilities_, path,
                                                                       capabilityPath, changed_);
    }

    std::vector<Attribute::IdHandle> unsupported;
    std::vector<Member> wrongItems;
    bool const arePassedOver =
        !filter_->AdmitsAll() && filter_->GetScope() == AttributeFilter::kSpecifiedOnly;
    for (std::size_t i = 0; i < list.GetSize(); ++i) {
        Attribute& node = *list.GetAttribute(i);
        AttributeValue& value = *node.GetAttributeValuePtr();
        if (!value.IsSpecified() && arePassedOver) continue;
        // The printer's trays are what they are, whatever its description knows of them.
        if (settings_.GetSettingsInstanceId() == SETTINGS_CURRENT &&
            node.GetAttributeIdPtr()->IsEqual(FeatureId(kTrays)))
            continue;
        auto const memberPath = settings_.CreateChildSettingId(path, *node.GetAttributeIdPtr(), false);
        auto const memberCapabilityPath =
            settings_.CreateChildSettingId(capabilityPath, *node.GetAttributeIdPtr(), false);
        if (!memberPath || !memberCapabilityPath || memberPath->GetKind() != AttributeId::kFeature) continue;
        Member const member{node, FeatureIdWithContext(*memberPath),
                            FeatureIdWithContext(*memberCapabilityPath), isParentSpecified};
        bool const isSupportValidated = filter_->IsSupportValidated(member.capabilityPath);
        bool const areValuesValidated = filter_->AreValuesValidated(member.capabilityPath);
        if (!isSupportValidated && !areValuesValidated && !filter_->AdmitsAll()) continue;

        bool const isFeature = node.GetAttributeIdPtr()->GetAttributeIdType() == AttributeId::kFeature;
        if (isCollection && isSupportValidated && isFeature && !IsSupported(member, collection))
            unsupported.push_back(node.GetAttributeIdAsSharedPtr());
        else if (areValuesValidated && value.IsList())
            ValidateList(value.GetListValue(), member.path, member.capabilityPath, &collection,
                         isParentSpecified);
        else if (areValuesValidated && isCollection)
            ValidateValue(member, collection);
        else if (areValuesValidated && GetCorrected(member, collection))
            wrongItems.push_back(member);
    }
    if (!isCorrecting_) return;
    for (auto const& id : unsupported) Delete(list, path, *id, isParentSpecified);
    if (wrongItems.empty()) return;

    bool const isFirstCorrected = wrongItems.size() == list.GetSize();
    if (isFirstCorrected) ValidateValue(wrongItems.front(), collection);
    std::vector<ListOfValuesItemId> gone;
    for (Member const& item : wrongItems | std::views::drop(isFirstCorrected ? 1 : 0))
        gone.push_back(static_cast<ListOfValuesItemId const&>(*item.node.GetAttributeIdPtr()));
    settings_.DeleteListItems(path, gone);
}

bool SettingsValidator::IsSupported(Member const& member, Collection const& collection) const {
    FeatureId const feature = member.path.GetFeatureId();
    bool const isStatus = capabilities_.IsStatusFeature(feature) &&
                          capabilities_.IsStatusFeatureSettingsInstance(settings_.GetSettingsInstanceId(),
                                                                        settings_.GetDefaultSettingsEnum());
    if (isStatus ? member.isParentSpecified && member.node.GetAttributeValuePtr()->IsSpecified()
                 : collection.supported.IsFeatureIdInList(feature))
        return true;
    bool isSupported = false;
    return CapabilityId::DoesCapabilityIdExist(feature.GetFeatureEnum(), CAPTYPE_IS_SUPPORTED) &&
           capabilities_.GetIsSupportedCapabilityValue_ThisIsNotATestForIsSupported(member.capabilityPath,
                                                                                    isSupported) &&
           isSupported;
}

void SettingsValidator::Delete(ListValue& list, FeatureIdWithContext const& path, AttributeId const& id,
                               bool isParentSpecified) {
    Attribute const* const node = list.GetAttribute(id);
    if (!node) return;
    AttributeValue const& value = *node->GetAttributeValuePtr();
    if (isParentSpecified && value.IsSpecified()) changed_.InsertSetting(path);
    auto const member = settings_.CreateChildSettingId(path, id, false);
    deleted_.InsertSetting(*member);
    if (value.IsList()) settings_.CollectSettingIds(*member, value.GetListValue(), deleted_);
    list.DeleteAttribute(node);
}

void SettingsValidator::ValidateValue(Member const& member, Collection const& collection) {
    auto corrected = GetCorrected(member, collection);
    if (!corrected || !isCorrecting_) return;
    bool const wasSpecified = member.node.GetAttributeValuePtr()->IsSpecified();
    if (!wasSpecified)
        corrected->SetIsSpecified(false);
    else if (!corrected->IsSpecified() && member.isParentSpecified &&
             capabilities_.IsRequired(member.capabilityPath))
        corrected->SetIsSpecified(true);  // unless nothing is left to choose
    bool const isReported = member.isParentSpecified && (wasSpecified || corrected->IsSpecified());
    member.node.SetAttributeValue(std::move(corrected));
    if (isReported) changed_.InsertSetting(member.path);
}

std::unique_ptr<AttributeValue> SettingsValidator::GetCorrected(Member const& member,
                                                                Collection const& collection) const {
    FeatureId const feature = member.path.GetFeatureId();
    if (!feature.IsValidSyntax(member.node.GetAttributeValuePtr()->GetAttributeValueType()))
        return settings_.CreateDefaultAttributeValue(member.capabilityPath);  // an old version has left it
    for (CapabilityTypeEnum const type : CapabilityId::GetCapabilityTypes(feature.GetFeatureEnum())) {
        std::unique_ptr<AttributeValue> corrected;
        if (type == CAPTYPE_INT_RANGE || type == CAPTYPE_LIST_OF_RANGES)
            corrected = CorrectNumber(member, type);
        else if (type == CAPTYPE_DIMENSION_RANGE)
            corrected = CorrectLength(member);
        else if (type == CAPTYPE_SUPPORTED_VALUES)
            corrected = CorrectOption(member, collection);
        if (corrected) return corrected;
    }
    return nullptr;
}

std::unique_ptr<AttributeValue> SettingsValidator::CorrectNumber(Member const& member,
                                                                 CapabilityTypeEnum type) const {
    AttributeValue const& value = *member.node.GetAttributeValuePtr();
    if (value.GetAttributeValueType() != AVTE_INTEGER && value.GetAttributeValueType() != AVTE_RANGEOFINTEGER)
        return nullptr;
    std::vector<RangeOfInteger> ranges;
    if (type == CAPTYPE_LIST_OF_RANGES)
        capabilities_.GetListOfRanges(member.capabilityPath, ranges);
    else if (RangeOfInteger range(0, 0); capabilities_.GetIntegerRange(member.capabilityPath, range))
        ranges.push_back(range);
    if (ranges.empty()) return nullptr;
    return Correct<IntegerValue, RangeOfIntegerValue, std::int32_t>(
        value, ranges, [&] { return settings_.CreateDefaultAttributeValue(member.capabilityPath); });
}

std::unique_ptr<AttributeValue> SettingsValidator::CorrectLength(Member const& member) const {
    AttributeValue const& value = *member.node.GetAttributeValuePtr();
    RangeOfDimension range;
    if (value.GetAttributeValueType() != AVTE_DIMENSION &&
        value.GetAttributeValueType() != AVTE_RANGEOFDIMENSION)
        return nullptr;
    if (!capabilities_.GetDimensionRange(member.capabilityPath, range)) return nullptr;
    return Correct<DimensionValue, RangeOfDimensionValue, Dimension>(value, std::vector{range}, [&] {
        return settings_.CreateDefaultAttributeValue(member.capabilityPath);
    });
}

std::unique_ptr<AttributeValue> SettingsValidator::CorrectOption(Member const& member,
                                                                 Collection const& collection) const {
    AttributeValue const& value = *member.node.GetAttributeValuePtr();
    if (value.GetAttributeValueType() != AVTE_OPTION) return nullptr;
    auto const& option = static_cast<OptionValue const&>(value);
    if (option.GetValue().GetAttributeIdType() != AttributeId::kValue) return nullptr;
    ValueId const& held = option.GetValueIdValueStaticCast();
    if (held == ValueId()) return nullptr;
    bool const canBeUsersOwn = collection.userDefinable.IsFeatureIdInList(member.path.GetFeatureId());
    if (canBeUsersOwn && held.IsDynamicallyGeneratedAttributeId()) return nullptr;
    ListOfValuesSettingsReference supported;
    capabilities_.GetSupportedValues(member.capabilityPath, supported);
    // A name that users give can also be a keyword, such as "labels".
    if (supported.IsValueIdInList(held) || (canBeUsersOwn && supported.GetSize() == 0)) return nullptr;

    auto byDefault = settings_.CreateDefaultAttributeValue(member.capabilityPath);
    ValueId const standard = byDefault && byDefault->GetAttributeValueType() == AVTE_OPTION
                                 ? static_cast<OptionValue const&>(*byDefault).GetValueIdValue()
                                 : ValueId();
    if (standard != ValueId() && supported.IsValueIdInList(standard)) return byDefault;
    if (supported.GetSize() > 0 && capabilities_.IsRequired(member.capabilityPath))
        return std::make_unique<OptionValue>(supported.GetValue(supported.GetIterator()));
    return std::make_unique<OptionValue>();
}

}  // namespace drv
