#include "datamodel/featureref/featureref.h"

#include <algorithm>
#include <iterator>

#include "base/exception.h"
#include "datamodel/featureref/featurerefsupport.h"

namespace drv {

namespace {

struct Kind {
    FeatureRefEnum kind;
    AttributeValueEnum syntax;
    char const* name;
};

constexpr Kind kKinds[] = {
    {FEATURE_REF_LIST_OF_FEATURES, AVTE_LISTOFATTRIBUTES, "FEATURE_REF_LIST_OF_FEATURES"},
    {FEATURE_REF_LIST_OF_VALUES, AVTE_LISTOFVALUES, "FEATURE_REF_LIST_OF_VALUES"},
    {FEATURE_REF_OPTION_FEATURE, AVTE_OPTION, "FEATURE_REF_OPTION_FEATURE"},
    {FEATURE_REF_INTEGER_FEATURE, AVTE_INTEGER, "FEATURE_REF_INTEGER_FEATURE"},
    {FEATURE_REF_DIMENSION_FEATURE, AVTE_DIMENSION, "FEATURE_REF_DIMENSION_FEATURE"},
    {FEATURE_REF_STRING_FEATURE, AVTE_STRING, "FEATURE_REF_STRING_FEATURE"},
    {FEATURE_REF_RESOLUTION_FEATURE, AVTE_RESOLUTION, "FEATURE_REF_RESOLUTION_FEATURE"},
    {FEATURE_REF_RANGE_FEATURE, AVTE_RANGEOFINTEGER, "FEATURE_REF_RANGE_FEATURE"},
    {FEATURE_REF_RANGE_OF_DIMENSION_FEATURE, AVTE_RANGEOFDIMENSION, "FEATURE_REF_RANGE_OF_DIMENSION_FEATURE"},
    {FEATURE_REF_BOOLEAN_FEATURE, AVTE_BOOLEAN, "FEATURE_REF_BOOLEAN_FEATURE"},
    {FEATURE_REF_BYTES_FEATURE, AVTE_BYTES, "FEATURE_REF_BYTES_FEATURE"},
    {FEATURE_REF_DATETIME_FEATURE, AVTE_DATETIME, "FEATURE_REF_DATETIME_FEATURE"},
};

}  // namespace

FeatureRefEnum FeatureRef::GetKind(AttributeValueEnum syntax) {
    for (Kind const& kind : kKinds)
        if (kind.syntax == syntax) return kind.kind;
    return FEATURE_REF_OPTION_FEATURE;
}

CKString FeatureRef::GetDebugDisplayString(FeatureRefEnum kind) {
    for (Kind const& known : kKinds)
        if (known.kind == kind) return known.name;
    return "UNKNOWN!";
}

AttributeValueEnum FeatureRef::GetSyntax(FeatureIdWithContext const& path) {
    SharedPtr<ListOfValuesItemId> item;
    SettingId const& setting = path.GetSetting(item);
    if (setting.GetFeatureEnum() == kAnyFeature) return AVTE_OPTION;  // it has no entry that says so
    return !item && setting.GetUniqueSyntax() == AVTE_LISTOFVALUES ? AVTE_LISTOFVALUES : setting.GetSyntax();
}

FeatureRef::FeatureRef(FeatureRefComponents const& components, FeatureIdWithContext const& path,
                       FeatureRefEnum kind)
    : components_(components), path_(path) {
    path_.EnsureParentListOfValuesHaveItemIds();
    AttributeValueEnum syntax = GetSyntax(path_);
    if (syntax == AVTE_LISTOFVALUES && kind != FEATURE_REF_LIST_OF_VALUES) {
        path_.PushListOfValuesItemId(ListOfValuesItemId(0));
        syntax = GetSyntax(path_);
    }
    if (GetKind(syntax) != kind)
        Throw<ExceptionFeatureIsOfADifferentType>(
            "FeatureRef::FeatureRef",
            KelvoUtilities::SafeFormatString("%s is a %s, not a %s", GetFeatureIdRef().GetUniqueName(),
                                             GetDebugDisplayString(GetKind(syntax)),
                                             GetDebugDisplayString(kind)));
}

SettingsInstanceId const& FeatureRef::GetSettingsInstanceId() const {
    return components_.settings.GetSettingsInstanceId();
}

bool FeatureRef::Exists() const { return components_.settings.Exists(path_); }
bool FeatureRef::IsSpecified() const { return components_.settings.IsSpecified(path_); }

bool FeatureRef::IsDefaultSpecified() const {
    auto const value = components_.defaults.GetFeatureDefaultAttributeValue(path_);
    return value && value->IsSpecified();
}

void FeatureRef::SetIsSpecified(bool isSpecified) {
    ChangeSettings(components_, [&](Settings& settings) { settings.SetIsSpecified(path_, isSpecified); });
}

void FeatureRef::SetToDefaultValue() {
    ChangeSettings(components_, [&](Settings& settings) {
        settings.SetValueOrClear(path_, components_.defaults.GetFeatureDefaultAttributeValue(path_));
    });
}

void FeatureRef::CopyFrom(FeatureRef const& other) {
    ChangeSettings(components_, [&](Settings& settings) {
        settings.CopySetting(other.components_.settings, other.path_, path_);
    });
}

void FeatureRef::CopyFromIfValuesLogicallyDiffer(FeatureRef const& other) {
    ReadStatus status, otherStatus;
    auto const value = components_.settings.CloneAttributeValue(path_, &status);
    auto const otherValue = other.components_.settings.CloneAttributeValue(other.path_, &otherStatus);
    bool const isSpecified = status == kReadSpecified;
    if (isSpecified != (otherStatus == kReadSpecified) || (isSpecified && !value->IsEqual(*otherValue)))
        CopyFrom(other);
}

void FeatureRef::RegisterObserver(IObserver& observer, SettingsInstanceId const& settings,
                                  unsigned priority) const {
    components_.services.RegisterObserver(observer, settings, path_, priority);
}

void FeatureRef::UnregisterObserver(IObserver& observer, SettingsInstanceId const& settings,
                                    unsigned priority) const {
    components_.services.UnregisterObserver(observer, settings, path_, priority);
}

}  // namespace drv
