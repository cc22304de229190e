#include "datamodel/dictionaries/valuetable.h"

#include <algorithm>
#include <array>
#include <iterator>

#include "datamodel/dictionaries/valuerows.h"

namespace drv {

namespace {

using vocabulary::kValueGroups;

constexpr std::size_t kGroupCount = std::size(kValueGroups);

// For each group, the positions of its first owner and value; at the end, their numbers.
struct GroupStart {
    std::uint16_t owner, value;
};

constexpr auto kGroups = [] {
    std::array<GroupStart, kGroupCount + 1> starts = {};
    for (std::size_t group = 0; group < kGroupCount; ++group) {
        starts[group + 1].owner = starts[group].owner + kValueGroups[group].owners.size();
        starts[group + 1].value = starts[group].value + kValueGroups[group].values.size();
    }
    return starts;
}();

constexpr auto kOwners = [] {
    std::array<tagFeatureEnum, kGroups.back().owner> owners = {};
    auto next = owners.begin();
    for (auto const& group : kValueGroups)
        for (int owner : group.owners) *next++ = tagFeatureEnum{owner};
    return owners;
}();

constexpr auto kValues = [] {
    std::array<ValueRow, kGroups.back().value> rows = {};
    auto next = rows.begin();
    for (std::uint16_t group = 0; group < kGroupCount; ++group)
        for (auto const& value : kValueGroups[group].values)
            *next++ = {tagValueEnum{value.number}, group, value.name};
    return rows;
}();

constexpr auto kGroupsByOwner = [] {
    std::array<std::uint16_t, *std::max_element(kOwners.begin(), kOwners.end()) + 1> groups =
        {};  // + 1, or 0
    for (std::size_t group = 0; group < kGroupCount; ++group)
        for (int owner : kValueGroups[group].owners) groups[owner] = static_cast<std::uint16_t>(group + 1);
    return groups;
}();

constexpr auto kRowsByNumber = [] {
    std::array<std::uint16_t, kFirstDynamicValue - kUnspecified> rows = {};  // position + 1, or 0
    for (std::size_t row = 0; row < kValues.size(); ++row)
        rows[kValues[row].number - kUnspecified] = static_cast<std::uint16_t>(row + 1);
    return rows;
}();

constexpr std::uint32_t HashOf(std::size_t group, std::u16string_view name) {
    return HashName(name) + static_cast<std::uint32_t>(group) * 0x9e3779b1;
}

constexpr NameIndex<8192> kValuesByName(
    kValues.size(), [](auto row) { return HashOf(kValues[row].group, kValues[row].name.View()); },
    [](auto row, auto other) {
        return kValues[row].group == kValues[other].group &&
               kValues[row].name.View() == kValues[other].name.View();
    });

// Where one of these fails, the compiler also says which number is meant.
static_assert(FindRepeated(kOwners, std::identity()) == 0, "this feature has two groups of values");
static_assert(FindRepeated(kValues, &ValueRow::number) == 0, "two values have this number");
static_assert(kValuesByName.GetRepeatedRow() < 0, "two values of a feature have one name");
static_assert(kFirstDynamicValue - kUnspecified - static_cast<int>(kValues.size()) ==
                  vocabulary::kFormerValues,
              "a new value has the number kFirstDynamicValue, which then moves up by one");

int GroupOf(tagFeatureEnum owner) {
    auto const index = static_cast<std::uint32_t>(owner);
    return index < kGroupsByOwner.size() ? kGroupsByOwner[index] - 1 : -1;
}

std::span<tagFeatureEnum const> OwnersOf(int group) {
    return std::span(kOwners).subspan(kGroups[group].owner, kGroups[group + 1].owner - kGroups[group].owner);
}

}  // namespace

std::span<tagFeatureEnum const> ValueRow::GetOwners() const noexcept { return OwnersOf(group); }

std::span<ValueRow const> ValueRows() noexcept { return kValues; }

std::span<ValueRow const> ValueRowsOf(tagFeatureEnum owner) noexcept {
    int const group = GroupOf(owner);
    if (group < 0) return {};
    return ValueRows().subspan(kGroups[group].value, kGroups[group + 1].value - kGroups[group].value);
}

ValueRow const* FindValueRow(tagValueEnum number) noexcept {
    auto const index = static_cast<std::uint32_t>(number) - kUnspecified;
    return index < kRowsByNumber.size() && kRowsByNumber[index] ? &kValues[kRowsByNumber[index] - 1]
                                                                : nullptr;
}

ValueRow const* FindValueRow(tagFeatureEnum owner, std::u16string_view name) noexcept {
    int const group = GroupOf(owner);
    if (group < 0) return nullptr;
    int const row = kValuesByName.Find(HashOf(group, name), [&](int row) {
        return kValues[row].group == group && kValues[row].name == name;
    });
    return row < 0 ? nullptr : &kValues[row];
}

ValueRow const* FindValueRow(tagFeatureEnum owner, std::string_view name) noexcept {
    return FindValueRow(owner, WideName(name).View());
}

std::span<tagFeatureEnum const> FeaturesWithSameValues(tagFeatureEnum feature) noexcept {
    int const group = GroupOf(feature);
    return group < 0 ? std::span<tagFeatureEnum const>() : OwnersOf(group);
}

}  // namespace drv
