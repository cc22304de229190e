// The built-in values of option settings: constant data that all threads share. A thread's dictionary makes
// its entries from these rows and keeps what changes at run time.
#pragma once

#include <span>

#include "datamodel/attributes/datamodelids.h"
#include "datamodel/dictionaries/constanttable.h"

namespace drv {

struct ValueRow {
    tagValueEnum number;
    std::uint16_t group;  // the rows of a group stand together and have the same owners
    TableName<55> name;   // unique among the values of an owner

    std::span<tagFeatureEnum const> GetOwners() const noexcept;
};

std::span<ValueRow const> ValueRows() noexcept;                        // in the order of adding
std::span<ValueRow const> ValueRowsOf(tagFeatureEnum owner) noexcept;  // likewise; may be empty

// Null when there is no such built-in value. Names are compared exactly.
ValueRow const* FindValueRow(tagValueEnum number) noexcept;
ValueRow const* FindValueRow(tagFeatureEnum owner, std::u16string_view name) noexcept;
ValueRow const* FindValueRow(tagFeatureEnum owner, std::string_view name) noexcept;

// All features that share one set of values, the given one among them, in an order that is the same for each.
// Just the given one when it has its values alone; none when it has neither values nor partners.
std::span<tagFeatureEnum const> FeaturesWithSameValues(tagFeatureEnum feature) noexcept;

}  // namespace drv
