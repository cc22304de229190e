// Users choose paper by one value, the effective media type: "cardstock-glossy". Printers and job tickets
// take it apart: plain paper of so many grams, with a glossy coating. These functions lead from one form to
// the other and back.
#pragma once

#include "datamodel/attributes/datamodelids.h"

namespace drv {

// What a media collection says. Values are kUnspecified, and numbers 0, where it says nothing.
struct MediaDescription {
    tagValueEnum type = kUnspecified;
    std::int32_t weight = 0;  // g/m²
    tagValueEnum frontCoating = kUnspecified;
    tagValueEnum holeCount = kUnspecified;
    tagValueEnum tooth = kUnspecified;
    tagValueEnum prePrinted = kUnspecified;
    tagValueEnum recycled = kUnspecified;
    std::int32_t orderCount = 0;  // sheets in a set

    friend bool operator==(MediaDescription const&, MediaDescription const&) = default;
};

tagValueEnum GetEffectiveMediaType(MediaDescription const& media);
// Recycled paper and letterhead are types of their own: no other one stands beside them.
tagValueEnum GetPlainMediaType(MediaDescription const& media);
// Without order count.
MediaDescription DescribeEffectiveMediaType(tagValueEnum effectiveType);
// Of papers that come in sets, such as tabs; 0 for all others.
std::int32_t GetUsualOrderCount(tagValueEnum effectiveType);

}  // namespace drv
