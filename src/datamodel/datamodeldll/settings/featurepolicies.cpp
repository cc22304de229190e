/*
 * Answers policy questions by taking the last feature of a path, reading one of its policy values
 * and comparing that with the values that mean yes. Where the feature alone can't decide, the
 * enclosing features of the path or the mode of the data model are consulted too. The mode
 * questions build on IsOnlyIn, and the immutability and device settings questions build on those
 * in turn. The object keeps no state but its mode, so the questions can be asked in any order.
 */
#include "datamodel/datamodeldll/settings/featurepolicies.h"

#include <optional>

#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/settings/driverversionattributes.h"
#include "datamodel/dictionaries/vocabulary.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kEffectiveCollection = FeatureNamed("kdrv-effective-col");
constexpr tagFeatureEnum kContextBasedRestrictions = FeatureNamed("context-based-restrictions");
constexpr tagFeatureEnum kWebLinkForUserRestrictions = FeatureNamed("web-link-user-restrictions");

// A setting that is not a feature itself, such as a capability, is judged by the feature whose
// number it carries. The type test must come before the cast, which is valid for features alone.
FeatureId FeatureOf(SettingId const& setting) {
    return setting.GetAttributeIdType() == AttributeId::kFeature ? static_cast<FeatureId const&>(setting)
                                                                 : FeatureId(setting.GetFeatureEnum());
}
FeatureId FeatureOf(SettingIdWithContext const& setting) { return FeatureOf(setting.GetSetting()); }

// The features of a path from the last one outwards, without the job feature.
class FeaturesFromLast {
public:
    // Holds a reference to the path's elements and not a copy, so the path must outlive this
    // object. The count is read through that reference, which is why elements_ has to be declared
    // before left_.
    explicit FeaturesFromLast(SettingIdWithContext const& setting)
        : elements_(setting.GetElements()), left_(elements_.size()) {}

    // Item identifiers are stepped over because they say which item of a list is meant, not which
    // feature. For a path of collection, item, member, the calls give the member, then the
    // collection, then nothing.
    std::optional<FeatureId> Next() {
        while (left_ > 0) {
            AttributeId const& id = *elements_[--left_];
            if (id.GetAttributeIdType() != AttributeId::kListOfValuesItem)
                return FeatureOf(static_cast<SettingId const&>(id));
        }
        return {};
    }

private:
    SettingIdWithContext::Elements const& elements_;
    std::size_t left_;
};

// Both sides can be open: asking for both modes accepts every feature, and a feature of both modes
// fits every question. Only a document feature asked about for the device, or the reverse, is
// turned down.
bool FitsMode(FeatureId const& feature, DataModelModeEnum mode) {
    return mode == DM_MODE_DOC_AND_DEVICE || feature.GetMode() == DM_MODE_DOC_AND_DEVICE ||
           feature.GetMode() == mode;
}

bool IsSavedWithEverything(FeatureId const& feature) {
    return DriverVersionAttributes::IsDriverVersionAttributeFeature(
        feature, DriverVersionAttributes::KODD_SAVED_ATTRIBUTE_BYTES);
}

// E_STOCK_LIST_ANY_IF_PARENT_OR_PRINTER is enough by itself for the printer list alone. For other
// lists this returns false, and IsParticipatingInStockList goes on to ask the enclosing features.
bool IsInStockList(FeatureId const& feature, StockListParticipateEnum list) {
    auto const policy = feature.GetStockListParticipateEnum();
    return policy == E_STOCK_LIST_ANY || policy == list ||
           (list == E_STOCK_LIST_PRINTER_ONLY && policy == E_STOCK_LIST_ANY_IF_PARENT_OR_PRINTER);
}

// Whether the policy is one of those listed.
template <class Policy, class... Listed>
bool IsOneOf(Policy policy, Listed... listed) {
    return ((policy == listed) || ...);
}

}  // namespace

// Looks at the dictionary's policy alone. It is virtual, so a derived class can narrow the answer.
bool FeaturePolicies::IsExportKpifCapable(SettingIdWithContext const& setting) const {
    return IsOneOf(FeatureOf(setting).GetKpifParticipationEnum(), E_KPIF_EXPORT_ONLY,
                   E_KPIF_PRINT_AND_EXPORT_ONLY, E_KPIF_EXPORT_AND_IMPORT_ONLY,
                   E_KPIF_PRINT_EXPORT_AND_IMPORT);
}
bool FeaturePolicies::IsImportKpifCapable(SettingIdWithContext const& setting) const {
    return IsOneOf(FeatureOf(setting).GetKpifParticipationEnum(), E_KPIF_IMPORT_ONLY,
                   E_KPIF_PRINT_AND_IMPORT_ONLY, E_KPIF_EXPORT_AND_IMPORT_ONLY,
                   E_KPIF_PRINT_EXPORT_AND_IMPORT);
}
bool FeaturePolicies::IsPrintedKpifCapable_ThisDoesNotConsiderCapabilities(
    SettingIdWithContext const& setting) const {
    return IsOneOf(FeatureOf(setting).GetKpifParticipationEnum(), E_KPIF_PRINT_ONLY,
                   E_KPIF_PRINT_AND_EXPORT_ONLY, E_KPIF_PRINT_AND_IMPORT_ONLY,
                   E_KPIF_PRINT_EXPORT_AND_IMPORT);
}

bool FeaturePolicies::IsStateOnlyFeature(SettingIdWithContext const& setting) const {
    return FeatureOf(setting).GetStateOnlyFlagEnum() == E_IS_STATE_ONLY;
}
bool FeaturePolicies::IsStatusFeature(SettingIdWithContext const& setting) const {
    return IsStatusFeature(FeatureOf(setting));
}
bool FeaturePolicies::IsManagedParent(SettingIdWithContext const& setting) const {
    return FeatureOf(setting).GetParentTypeEnum() == E_MANAGED_CONTEXT_PARENT;
}
// Wider than IsManagedParent: whatever is a managed parent is a context parent too.
bool FeaturePolicies::IsContextParent(SettingIdWithContext const& setting) const {
    return IsOneOf(FeatureOf(setting).GetParentTypeEnum(), E_UNMANAGED_CONTEXT_PARENT,
                   E_MANAGED_CONTEXT_PARENT);
}

bool FeaturePolicies::IsDraft(FeatureId const& feature) const {
    constexpr auto kDrafts = FeaturesNamed("kdrv-ui-page-overrides-temp-col", "kdrv-ui-insert-sheet-temp-col",
                                           "kdrv-new-edit-named-paper-col");
    return std::ranges::count(kDrafts, feature.GetFeatureEnum()) > 0;
}

// A feature with a mode of its own is decided at once. One of both modes takes the mode of its
// direct parent, and no further ancestor is asked: if the parent is of both modes as well, the
// answer is false for the device and for the document.
bool FeaturePolicies::IsOnlyIn(DataModelModeEnum mode, SettingIdWithContext const& setting) const {
    auto const own = FeatureOf(setting).GetMode();
    if (own != DM_MODE_DOC_AND_DEVICE) return own == mode;
    FeaturesFromLast features(setting);
    // Drops the feature itself, so that the next call yields its parent, or nothing at the top.
    features.Next();
    auto const parent = features.Next();
    return parent && parent->GetMode() == mode;
}
// Not the same as the device-only question below. A top-level feature of both modes is neither
// document-only nor device-only, so in document mode it gets true here and false there.
bool FeaturePolicies::IsNonDocumentFeatureInDocumentMode(SettingIdWithContext const& setting) const {
    return mode_ == DM_MODE_DOCUMENT && !IsDocumentOnly(setting);
}
bool FeaturePolicies::IsDeviceOnlyFeatureInDocumentMode(SettingIdWithContext const& setting) const {
    return mode_ == DM_MODE_DOCUMENT && IsDeviceOnly(setting);
}
bool FeaturePolicies::IsNonDeviceFeatureInDeviceMode(SettingIdWithContext const& setting) const {
    return mode_ == DM_MODE_DEVICE && !IsDeviceOnly(setting);
}
bool FeaturePolicies::IsDocumentOnlyFeatureInDeviceMode(SettingIdWithContext const& setting) const {
    return mode_ == DM_MODE_DEVICE && IsDocumentOnly(setting);
}

// A status feature is never immutable here, whatever its policy says, so that test comes first.
// E_IMMUTABLE_MAYBE locks a feature that belongs solely to the other mode: a device-only feature
// is immutable in document mode and changeable in device mode. In a model of both modes neither
// condition holds, so only E_IMMUTABLE_ALWAYS locks.
bool FeaturePolicies::IsImmutable(SettingIdWithContext const& setting) const {
    FeatureId const feature = FeatureOf(setting);
    if (IsStatusFeature(feature)) return false;
    auto const policy = feature.GetImmutablePolicyEnum();
    return policy == E_IMMUTABLE_ALWAYS ||
           (policy == E_IMMUTABLE_MAYBE &&
            (IsDeviceOnlyFeatureInDocumentMode(setting) || IsDocumentOnlyFeatureInDeviceMode(setting)));
}
bool FeaturePolicies::AreConstraintsInvolvingFeatureAllowed(SettingIdWithContext const& setting) const {
    return !IsDocumentOnlyFeatureInDeviceMode(setting);
}
// The kind must be tested on the path itself, since FeatureOf would turn a capability into its
// feature and lose the difference.
bool FeaturePolicies::IsTransactable(SettingIdWithContext const& setting) const {
    return setting.GetKind() == AttributeId::kFeature && IsTransactable(FeatureOf(setting));
}
// The job feature passes before its flags are looked at. Any other feature is ruled out by a
// single one of the three flags: status, code-driven or state-only.
bool FeaturePolicies::IsTransactable(FeatureId const& feature) const {
    return feature == kJobFeature || (!IsStatusFeature(feature) && !IsCodeDriven(feature) &&
                                      feature.GetStateOnlyFlagEnum() != E_IS_STATE_ONLY);
}

bool FeaturePolicies::IsAllValidationDenied(SettingIdWithContext const& setting) const {
    return FeatureOf(setting).GetCapabilitiesValidationPolicyEnum() == E_CAPABILITIES_NOT_VALIDATED;
}
// Support and values are validated separately. E_CAPABILITIES_ALL_BUT_VALUE_VALIDATED gives true
// here and false in AreValuesForFeatureValidated, while E_CAPABILITIES_ONLY_CHILDREN_VALIDATED
// gives the reverse. The conditional policy counts as full validation when the effective
// collection occurs in the path.
bool FeaturePolicies::IsSupportForFeatureValidated(SettingIdWithContext const& setting) const {
    auto const policy = FeatureOf(setting).GetCapabilitiesValidationPolicyEnum();
    return IsOneOf(policy, E_CAPABILITIES_FULLY_VALIDATED, E_CAPABILITIES_ALL_BUT_VALUE_VALIDATED) ||
           (policy == E_CAPABILITIES_FULLY_VALIDATED_IF_IN_EFFECTIVE_COL &&
            setting.Contains(FeatureId(kEffectiveCollection)));
}
bool FeaturePolicies::AreValuesForFeatureValidated(SettingIdWithContext const& setting) const {
    auto const policy = FeatureOf(setting).GetCapabilitiesValidationPolicyEnum();
    return IsOneOf(policy, E_CAPABILITIES_FULLY_VALIDATED, E_CAPABILITIES_ONLY_CHILDREN_VALIDATED) ||
           (policy == E_CAPABILITIES_FULLY_VALIDATED_IF_IN_EFFECTIVE_COL &&
            setting.Contains(FeatureId(kEffectiveCollection)));
}

// Status features are included here, unlike in IsSavedInDeviceCapabilties, which reads the same
// capability source.
bool FeaturePolicies::IsSavedInDeviceDefaults(SettingIdWithContext const& setting) const {
    return FeatureOf(setting).GetCapabilitySourceEnum() == E_CAPSOURCE_DEVICE;
}
bool FeaturePolicies::IsSavedInDevMode(SettingIdWithContext const& setting) const {
    return IsOneOf(FeatureOf(setting).GetDevmodeParticipationEnum(), E_DEVMODE_SAVE_AND_LOAD,
                   E_DEVMODE_SAVE_ONLY);
}
bool FeaturePolicies::IsLoadedFromDevMode(SettingIdWithContext const& setting) const {
    return IsOneOf(FeatureOf(setting).GetDevmodeParticipationEnum(), E_DEVMODE_SAVE_AND_LOAD,
                   E_DEVMODE_LOAD_ONLY);
}
// The attributes that describe who made the settings are saved whatever their participation and
// mode. Other features need both a saving policy and a fitting mode.
bool FeaturePolicies::IsSavedInSavedSettings(SettingIdWithContext const& setting,
                                             DataModelModeEnum mode) const {
    FeatureId const feature = FeatureOf(setting);
    return IsSavedWithEverything(feature) ||
           (IsOneOf(feature.GetSavedSettingsParticipationEnum(), E_SAVED_SETTINGS_SAVE_AND_LOAD,
                    E_SAVED_SETTINGS_SAVE_ONLY) &&
            FitsMode(feature, mode));
}
// Has no exception for the describing attributes: they are loaded only if their own participation
// policy and mode allow it, although they are always saved.
bool FeaturePolicies::IsLoadedFromSavedSettings(SettingIdWithContext const& setting,
                                                DataModelModeEnum mode) const {
    FeatureId const feature = FeatureOf(setting);
    return IsOneOf(feature.GetSavedSettingsParticipationEnum(), E_SAVED_SETTINGS_SAVE_AND_LOAD,
                   E_SAVED_SETTINGS_LOAD_ONLY) &&
           FitsMode(feature, mode);
}
// Follows the same pattern as saved settings, including the describing attributes, but reads the
// participation in default settings.
bool FeaturePolicies::IsSavedInDefaultSettings(SettingIdWithContext const& setting,
                                               DataModelModeEnum mode) const {
    FeatureId const feature = FeatureOf(setting);
    return IsSavedWithEverything(feature) ||
           (IsOneOf(feature.GetDefaultSettingsParticipationEnum(), E_DEFAULT_SETTINGS_SAVE_AND_LOAD,
                    E_DEFAULT_SETTINGS_SAVE_ONLY) &&
            FitsMode(feature, mode));
}
bool FeaturePolicies::IsLoadedFromDefaultSettings(SettingIdWithContext const& setting,
                                                  DataModelModeEnum mode) const {
    FeatureId const feature = FeatureOf(setting);
    return IsOneOf(feature.GetDefaultSettingsParticipationEnum(), E_DEFAULT_SETTINGS_SAVE_AND_LOAD,
                   E_DEFAULT_SETTINGS_LOAD_ONLY) &&
           FitsMode(feature, mode);
}
// Stricter than FitsMode: a feature of both modes is affected only when the question is about both
// modes. Asked for DM_MODE_DEVICE, it gets false here, where FitsMode would give true.
bool FeaturePolicies::IsAffectedByDriverDefaults(SettingIdWithContext const& setting,
                                                 DataModelModeEnum mode) const {
    FeatureId const feature = FeatureOf(setting);
    return feature.GetDriverDefaultsParticipationEnum() == E_DRIVER_DEFAULTS_FULL_PARTICIPATION &&
           (mode == DM_MODE_DOC_AND_DEVICE || feature.GetMode() == mode);
}

// The first call must find a feature and the second must not, so the path holds exactly one
// feature. An empty path fails at the first call, before its setting is looked up as an attribute.
bool FeaturePolicies::IsSpecialCbrRootFeature(SettingIdWithContext const& setting) const {
    FeaturesFromLast features(setting);
    return features.Next() && !features.Next() &&
           DriverVersionAttributes::IsDriverVersionAttributeFeature(setting.GetSetting(),
                                                                    DriverVersionAttributes::KODD_CBR);
}
bool FeaturePolicies::IsSavedInCbrs(SettingIdWithContext const& setting) const {
    auto const& elements = setting.GetElements();
    // The first element is read below, so an empty path has to leave here.
    if (elements.empty()) return false;
    // Everything below the restrictions collection is saved with it, as only the first element is
    // compared. The web link counts just when it is the whole path.
    return elements[0]->IsEqual(FeatureId(kContextBasedRestrictions)) ||
           (elements.size() == 1 && elements[0]->IsEqual(FeatureId(kWebLinkForUserRestrictions))) ||
           IsSpecialCbrRootFeature(setting);
}

bool FeaturePolicies::IsSavedInDeviceCapabilties(SettingIdWithContext const& setting) const {
    return IsSavedInDeviceCapabilties(FeatureOf(setting));
}
bool FeaturePolicies::IsSavedInDeviceCapabilties(FeatureId const& feature) const {
    return feature.GetCapabilitySourceEnum() == E_CAPSOURCE_DEVICE && !IsStatusFeature(feature);
}
// Features are compared by their order: those from kFirstPrivateFeature onwards stay out, even
// when they are device-only. The describing attributes are saved here in either mode, but
// IsLoadedFromDeviceSettings doesn't let them in on that ground.
bool FeaturePolicies::IsSavedInDeviceSettings(SettingIdWithContext const& setting) const {
    FeatureId const feature = FeatureOf(setting);
    return feature < kFirstPrivateFeature && (IsDeviceOnly(setting) || IsSavedWithEverything(feature));
}
bool FeaturePolicies::IsLoadedFromDeviceSettings(SettingIdWithContext const& setting) const {
    return FeatureOf(setting) < kFirstPrivateFeature && IsDeviceOnly(setting);
}

bool FeaturePolicies::IsParticipatingInStockList(SettingIdWithContext const& setting,
                                                 StockListParticipateEnum list) const {
    FeaturesFromLast features(setting);
    auto const feature = features.Next();
    if (!feature) return true;  // the root
    // Tested before all else, so enclosing features can't bring in a feature that opts out.
    if (feature->GetStockListParticipateEnum() == E_STOCK_LIST_NO_PARTICIPATION) return false;
    if (IsInStockList(*feature, list)) return true;
    // Only the two policies that refer to a parent may go on to the walk outwards. A feature tied
    // to a different list ends here.
    if (!IsOneOf(feature->GetStockListParticipateEnum(), E_STOCK_LIST_ANY_IF_PARENT,
                 E_STOCK_LIST_ANY_IF_PARENT_OR_PRINTER))
        return false;
    // Any enclosing feature will do, not just the direct parent. If the feature and its parent
    // both have E_STOCK_LIST_ANY_IF_PARENT and the grandparent has E_STOCK_LIST_ANY, the first
    // step fails, the second succeeds and the answer is true.
    while (auto const parent = features.Next())
        if (IsInStockList(*parent, list)) return true;
    return false;
}

}  // namespace drv
