/*
 * Answers lookups of status features and turns changes of their values into changes of
 * capabilities. It registers with both kinds of default settings when constructed, and Activate
 * moves it over to the current settings, which also decides what IsSettingsInstanceHandled
 * accepts. Lookups collect the values of a setting and return them as a list or as one range of
 * lengths. Changed features are first grouped by their collection, and then each group is reported
 * to the lists of features and to the capabilities.
 */
#include "datamodel/datamodeldll/capabilities/statusfeaturemanager.h"

#include <limits>

#include "datamodel/attributes/scalarvalues.h"
#include "datamodel/datamodeldll/capabilities/statusfeaturenotifier.h"

namespace drv {

StatusFeatureManager::StatusFeatureManager(FeaturePolicies const& policies,
                                           IListOfFeaturesNotifier& listsOfFeatures, Settings& capabilities,
                                           IDefaultSettings& defaults, Settings& current)
    : policies_(policies),
      listsOfFeatures_(listsOfFeatures),
      capabilities_(capabilities),
      defaults_(defaults),
      current_(current) {
    for (auto const kind : {DEFAULT_SETTINGS_STANDARD, DEFAULT_SETTINGS_OVERRIDDEN})
        defaults_.GetSettings(kind).SetStatusFeatureManager(this);
}

void StatusFeatureManager::Activate() {
    // From here on the current settings are handled and the defaults no longer are, in step with
    // the registrations changed below.
    isActive_ = true;
    current_.SetStatusFeatureManager(this);
    for (auto const kind : {DEFAULT_SETTINGS_STANDARD, DEFAULT_SETTINGS_OVERRIDDEN})
        defaults_.GetSettings(kind).SetStatusFeatureManager(nullptr);
}

bool StatusFeatureManager::IsSettingsInstanceHandled(SettingsInstanceId const& settings,
                                                     DefaultSettingsEnum defaults) const {
    if (settings == SETTINGS_CURRENT) return isActive_;
    if (settings != SETTINGS_DEFAULT || isActive_) return false;
    // Before activation a caller may ask for the active defaults or name their kind. While the
    // standard ones are active, asking for the overridden ones gives false.
    return defaults == DEFAULT_SETTINGS_ACTIVE || defaults == defaults_.GetActiveDefaultSettings();
}

ListOfValuesSettingsReference StatusFeatureManager::GetListOfValuesSettingsReference(
    FeatureIdWithContext const& setting, bool& isFound) const {
    Settings::Values values;
    GetAnsweringSettings().CollectValues(setting, values);
    // As everywhere, a value of another kind counts as none.
    std::erase_if(values, [&](auto const& value) {
        return !setting.GetSetting().IsValidSyntax(value->GetAttributeValueType());
    });
    // Asked after the filter, so a setting with nothing but values of another kind counts as not
    // found and gets an empty list.
    isFound = !values.empty();
    auto list = MakeShared<ListOfValues>();
    list->AddSharedAttributeValues({values.begin(), values.end()});
    return ListOfValuesSettingsReference(list);
}

bool StatusFeatureManager::GetValueLengthRange(FeatureIdWithContext const& setting, std::int32_t& minimum,
                                               std::int32_t& maximum) const {
    Settings::Values values;
    GetAnsweringSettings().CollectValues(setting, values);
    // The bounds start the wrong way round, so that the first value sets both. A text of 5
    // characters gives 0 to 5, and a number 12 beside it widens that to 0 to 12.
    std::int32_t smallest = std::numeric_limits<std::int32_t>::max();
    std::int32_t greatest = std::numeric_limits<std::int32_t>::min();
    auto const widen = [&](std::int32_t low, std::int32_t high) {
        smallest = std::min(smallest, low);
        greatest = std::max(greatest, high);
    };
    for (auto const& value : values) switch (value->GetAttributeValueType()) {
            case AVTE_OPTION:
            case AVTE_STRING:
                // A text counts from zero up to its length, while a number or range below counts
                // with its own bounds.
                widen(0, static_cast<std::int32_t>(value->GetAsVraxString().GetLength()));
                break;
            case AVTE_BYTES:
                widen(0, static_cast<std::int32_t>(static_cast<BytesValue const&>(*value).GetValue().size()));
                break;
            case AVTE_INTEGER: {
                auto const number = static_cast<IntegerValue const&>(*value).GetValue();
                widen(number, number);
                break;
            }
            case AVTE_RANGEOFINTEGER: {
                auto const& range = static_cast<RangeOfIntegerValue const&>(*value);
                widen(range.GetLowerBound(), range.GetUpperBound());
                break;
            }
            default:
                break;  // it has no length
        }
    // Still the wrong way round when no value had a length. The caller's variables are then left
    // as they were.
    if (smallest > greatest) return false;
    minimum = smallest;
    maximum = greatest;
    return true;
}

// A status feature that has changed may have come just now: its collection supports it.
void StatusFeatureManager::ReportCapabilitiesChangesForAnyStatusFeatureValueChanges(
    SettingsInstanceId const&, SetOfSettingIds const& changed) {
    FeatureListCache featuresByParent("SupportedFeaturesByParentList");
    // Fills featuresByParent, so that each collection is reported once with its features together.
    changed.ForEach(StatusFeatureNotifier(policies_, featuresByParent));
    for (auto const& [path, features] : featuresByParent.GetEntries()) {
        auto const& parent = static_cast<FeatureIdWithContext const&>(*path);
        listsOfFeatures_.ReportListOfFeaturesChanges(
            CapabilityIdWithContext(parent, CAPTYPE_SUPPORTED_FEATURES), features.GetFeatures(), {}, true);
        // The features are also reported as settings of their own, after the list that names them.
        SetOfSettingIds settings;
        for (auto const& feature : features.GetFeatures())
            settings.InsertSetting(FeatureIdWithContext(parent, *feature));
        capabilities_.ReportChangesForSettings(settings, FEAT_CHANGE_VALUE_CHANGED);
    }
}

}  // namespace drv
