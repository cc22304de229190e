// What the manager consists of, and what policies depend on the printer.
#include "datamodel/datamodeldll/capabilities/capabilitiesmanager.h"

#include "datamodel/datamodeldll/capabilities/statusfeaturemanager.h"
#include "datamodel/translators/attributebyteslisttranslator.h"

namespace drv {

// The settings receive this object both as their policies and as their lists of features while it
// is still being built. A call back at that moment could meet members that aren't initialised yet.
CapabilitiesManager::CapabilitiesManager(ICapabilitiesServices& services, DataModelModeEnum mode,
                                         bool isReadOnlyModel, FeatureChangeObserverManager& changes,
                                         EventObserverManager* events, ApplicationFeatureServicesBase* host)
    : FeaturePolicies(mode),
      services_(services),
      changes_(changes),
      host_(host),
      isReadOnlyModel_(isReadOnlyModel),
      settings_(
          SettingsContext(SETTINGS_CAPABILITIES,
                          {.changes = changes, .policies = *this, .events = events, .listsOfFeatures = this},
                          IOECONTEXT_INCLUSIVE)) {}

std::unique_ptr<AttributeBytesListTranslator> CapabilitiesManager::CreateAttributeBytesListTranslator(
    std::unique_ptr<AttributeFilter> filter) {
    return std::make_unique<AttributeBytesListTranslator>(std::move(filter), settings_);
}

// Answers remembered until now may rest on capabilities that were still incomplete, so they are
// dropped and worked out again.
void CapabilitiesManager::MarkCapabilitiesPopulated() noexcept {
    isPopulated_ = true;
    answers_.ForgetAll();
}

bool CapabilitiesManager::IsStatusFeatureSettingsInstance(SettingsInstanceId const& settings,
                                                          DefaultSettingsEnum defaults) const {
    return services_.GetStatusFeatureManager().IsSettingsInstanceHandled(settings, defaults);
}

// A setting that is no feature must be a Capability that belongs to one: neither the cast nor the
// dereference checks it.
FeatureIdWithContext CapabilitiesManager::GetFeaturePath(SettingIdWithContext const& setting) {
    return setting.GetKind() == AttributeId::kFeature
               ? FeatureIdWithContext(setting)
               : *static_cast<Capability const&>(setting).GetFeatureIdWithContext();
}

// The policy decides alone unless it says maybe. Then the feature must be in the list of required
// features kept for the context that holds it.
bool CapabilitiesManager::IsRequired(SettingIdWithContext const& setting) const {
    if (setting.IsFeatJob()) return true;
    FeatureIdWithContext const path = GetFeaturePath(setting);
    FeatureId const feature = path.GetFeatureId();
    switch (GetRequiredPolicyEnum(feature)) {
        case E_REQUIRED_ALWAYS:
            return true;
        case E_REQUIRED_MAYBE:
            return GetMembers(*path.GetContext(), CAPTYPE_REQUIRED_FEATURES).IsFeatureIdInList(feature);
        default:
            return false;
    }
}

// One reason is enough. The last one joins two: a required setting with a single choice can be
// neither left out nor changed, while an optional one with a single choice can still be left out
// and stays writable.
bool CapabilitiesManager::IsReadOnly(SettingIdWithContext const& setting) const {
    FeatureIdWithContext const path = GetFeaturePath(setting);
    return isReadOnlyModel_ || IsStatusFeature(path) || IsNonDocumentFeatureInDocumentMode(path) ||
           IsNonDeviceFeatureInDeviceMode(path) || IsCodeDriven(path.GetFeatureId()) || IsImmutable(path) ||
           (IsRequired(path) && HasOneChoice(path));
}

// Says whether the printer leaves nothing to choose. If the values or the range can't be read, the
// answer is false, so missing capabilities don't make a setting read-only through this test.
bool CapabilitiesManager::HasOneChoice(FeatureIdWithContext const& setting) const {
    switch (setting.GetSetting().GetSyntax()) {
        case AVTE_OPTION: {
            ListOfValuesSettingsReference values;
            // A single listed value isn't the only choice when users may define their own.
            return GetSupportedValues(setting, values) && values.GetSize() == 1 &&
                   !IsSupportingUserDefinedValues(setting);
        }
        case AVTE_INTEGER:
        case AVTE_RANGEOFINTEGER: {
            RangeOfInteger range;
            // A range from 1 to 1 leaves one choice, a range from 1 to 2 doesn't.
            return GetIntegerRange(setting, range) && range.GetLowerBound() == range.GetUpperBound();
        }
        case AVTE_DIMENSION:
        case AVTE_RANGEOFDIMENSION: {
            RangeOfDimension range;
            return GetDimensionRange(setting, range) && range.GetLowerBound() == range.GetUpperBound();
        }
        // Texts, booleans and other kinds never count as having one choice here.
        default:
            return false;
    }
}

// The check that needs no capabilities comes first and can only rule a setting out. After that the
// list kept under kPrintedInKpif in the same context decides.
bool CapabilitiesManager::IsPrintedInKpif(SettingIdWithContext const& setting) const {
    if (!IsPrintedKpifCapable_ThisDoesNotConsiderCapabilities(setting)) return false;
    FeatureIdWithContext const path = GetFeaturePath(setting);
    Capability const printed(FeatureIdWithContext(*path.GetContext(), kPrintedInKpif),
                             CAPTYPE_SUPPORTED_FEATURES);
    ListOfFeaturesSettingsReference list(settings_, printed);
    // A list that isn't there restricts nothing, so the setting is printed. A list that was found
    // has to name the feature.
    return settings_.GetListOfFeaturesSettingsReference(printed, list) == kReadNotFound ||
           list.IsFeatureIdInList(path.GetFeatureId());
}

}  // namespace drv
