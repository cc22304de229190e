// The built-in features and their capabilities: constant data that all threads share. The dictionaries of a
// thread make their entries from these rows and keep what changes at run time.
#pragma once

#include <span>

#include "base/ckstring.h"
#include "datamodel/attributes/datamodelids.h"
#include "datamodel/dictionaries/constanttable.h"
#include "datamodel/dictionaries/policysets.h"

namespace drv {

struct FeatureRow {
    tagFeatureEnum number;
    TableName<54> name;  // the unique name
    AttributeValueEnum syntax;
    VraxSyntaxEnum vraxSyntax;
    FeaturePolicySet policies;

    // The feature's value is a list, and `syntax` the kind of its elements.
    constexpr bool IsList() const noexcept { return vraxSyntax >= EVRAX_1SETOF; }
};

std::span<FeatureRow const> FeatureRows() noexcept;  // in the order of adding

// Null when the number or name is no built-in feature's. A feature that has a default is also found by its
// name followed by "-default".
FeatureRow const* FindFeatureRow(tagFeatureEnum number) noexcept;
FeatureRow const* FindFeatureRow(std::u16string_view name) noexcept;
FeatureRow const* FindFeatureRow(std::string_view name) noexcept;

struct CapabilityRow {
    tagFeatureEnum feature;
    CapabilityTypeEnum type;
    AttributeValueEnum syntax;
    VraxSyntaxEnum vraxSyntax;
    VraxDefinedFlagEnum vraxDefined;
    bool hasStandardName;  // see GetCapabilitySuffix

    // The capability's value is a list, and `syntax` the kind of its elements.
    constexpr bool IsList() const noexcept { return vraxSyntax >= EVRAX_1SETOF; }
    CKString GetUniqueName() const;
};

std::span<CapabilityRow const> CapabilityRows() noexcept;                          // in the order of adding
std::span<CapabilityRow const> CapabilityRowsOf(tagFeatureEnum feature) noexcept;  // likewise; may be empty

// Null when there is no such built-in capability.
CapabilityRow const* FindCapabilityRow(tagFeatureEnum feature, CapabilityTypeEnum type) noexcept;
CapabilityRow const* FindCapabilityRow(std::u16string_view name) noexcept;
CapabilityRow const* FindCapabilityRow(std::string_view name) noexcept;

// What follows a feature's unique name in the name of its capability. One feature can have several
// capabilities: those without the standard name say what they limit. Built-in rows have a few exceptions.
constexpr std::u16string_view GetCapabilitySuffix(CapabilityTypeEnum type, bool hasStandardName,
                                                  AttributeValueEnum syntaxOfFeature) noexcept {
    if (hasStandardName) return u"-supported";
    if (type == CAPTYPE_SUPPORTED_CHARS) return u"-characters-supported";
    switch (syntaxOfFeature) {
        case AVTE_INTEGER:
        case AVTE_DIMENSION:
        case AVTE_RANGEOFINTEGER:
        case AVTE_RANGEOFDIMENSION:
            return u"-range";
        default:
            return u"-length";
    }
}

}  // namespace drv
