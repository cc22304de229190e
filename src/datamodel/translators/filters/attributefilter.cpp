/*
 * Turns membership in a filter's set into a verdict for export, import and the two validations.
 * The uses differ only in who is asked about membership: Matches for export and import, the
 * policies for validation.
 */
#include "datamodel/translators/filters/attributefilter.h"

#include "datamodel/attributes/optionvalue.h"

namespace drv {

bool AttributeFilter::IsListItemIncluded(AttributeValue const& item) const {
    if (item.GetAttributeValueType() != AVTE_OPTION) return true;
    AttributeId const& option = static_cast<OptionValue const&>(item).GetValue();
    return option.GetAttributeIdType() != AttributeId::kFeature ||
           IsFeatureIdOptionValueIncluded(static_cast<FeatureId const&>(option));
}

bool AttributeFilter::IsContextAllowed(SettingIdWithContext const& path) const {
    return AreContextsIncluded() || !IsFeature(path) ||
           !static_cast<FeatureId const&>(path.GetSetting()).IsVraxContextFeature();
}

bool AttributeFilter::Decide(SettingIdWithContext const& path, Use use) const {
    if (!AsksAboutCapabilities() && !IsFeature(path)) return IsInclusive();
    bool const matches = (use == Use::kSupportValidation ? policies_.IsSupportForFeatureValidated(path)
                          : use == Use::kValueValidation ? policies_.AreValuesForFeatureValidated(path)
                                                         : Matches(path, use)) &&
                         IsContextAllowed(path);
    // What passes this line is a member of an exclusive set, and it takes the verdict of its
    // parent. With B in the set and A not, A/B is admitted because A is. With A in it too, and
    // above A no parent or a FeatJob, both are refused.
    if (IsInclusive() || !matches) return matches == IsInclusive();
    auto const parent = path.GetSettingParent();
    return parent && !parent->IsFeatJob() && Decide(*parent, use);
}

}  // namespace drv
