/*
 * Finds members by identifier through a hash table of positions that lies beside the member
 * vector, so the vector alone sets the order. An empty table means "not built": Find builds it on
 * demand, AddAttribute enters new members into it while there is room, and PositionsChanged drops
 * it, because the stored positions would then point at the wrong members. Additions run through
 * AddAttribute, which refuses unsuitable or duplicate identifiers before the list is touched.
 * Assign works on a full copy, and comparison looks at both lists in turn.
 */
#include "datamodel/attributes/listofattributes.h"

#include <algorithm>
#include <bit>

#include "base/exception.h"

namespace drv {

namespace {

bool IsSet(Attribute const* member) { return member && member->GetAttributeValuePtr()->IsSpecified(); }

}  // namespace

ListOfAttributes::ListOfAttributes(ListOfAttributes const& other) : ListValue(other) {
    members_.reserve(other.GetSize());
    for (auto const& member : other.members_) AddAttribute(*member);
}

// All checks come before the change is opened, so a refused node leaves the list as it was. The
// node must be in members_ before EnterSlot runs, which reads the identifier from there.
Attribute* ListOfAttributes::AddAttribute(std::unique_ptr<Attribute> attribute) {
    constexpr char const* kFunction = "ListOfAttributes::AddAttribute";
    if (!attribute || !attribute->GetAttributeValuePtr())
        Throw<ExceptionInvalidAttributeOperationParamter>(kFunction);
    AttributeId const& id = *attribute->GetAttributeIdPtr();
    if (id.GetAttributeIdType() == AttributeId::kListOfValuesItem)
        Throw<ExceptionInappropriateAttributeId>(kFunction);
    if (Find(id)) Throw<ExceptionDuplicateAttributeId>(kFunction);

    TransactorChange const change(GetTransactor());
    Attribute* const added = members_.emplace_back(std::move(attribute)).Get();
    // The table may be three quarters full at most. With 8 slots the sixth member still fits (24 >
    // 24 is false), while the seventh (28 > 24) drops the table, and the next search builds one of
    // 16. A table that isn't built has size 0 and so stays empty.
    if (GetSize() * 4 > slots_.size() * 3)
        slots_.clear();  // too full: the next search builds a larger one
    else
        EnterSlot(GetSize() - 1);
    added->ProcessParentTransactorChange(GetTransactor());
    return added;
}

void ListOfAttributes::DeleteAttribute(Attribute const* attribute) {
    std::size_t const position = FindPosition(attribute);
    if (position == GetSize()) return;
    TransactorChange const change(GetTransactor());
    Remove(position);
}

bool ListOfAttributes::SetAttributeValue(AttributeId const& id, std::unique_ptr<AttributeValue> value) {
    if (!value) return false;
    TransactorChange const change(GetTransactor());
    if (Attribute* const member = Find(id)) {
        member->SetAttributeValue(std::move(value));
        return true;
    }
    AddAttribute(std::make_unique<Attribute>(id, std::move(value)));
    return false;
}

bool ListOfAttributes::SetAttributeValue(std::unique_ptr<Attribute> attribute) {
    if (!attribute || !attribute->GetAttributeValuePtr()) return false;
    // Just the identifier and a clone of the value are used. The node passed in is destroyed on
    // return and never becomes a member itself.
    return SetAttributeValue(*attribute->GetAttributeIdPtr(), attribute->GetAttributeValuePtr()->Clone());
}

bool ListOfAttributes::Assign(AttributeValue const& other) {
    if (other.GetAttributeValueType() != AVTE_LISTOFATTRIBUTES) return false;
    if (this == &other) return true;
    // The copy is complete before this list changes. If copying throws, nothing is lost, and the
    // source may even sit somewhere inside this list.
    ListOfAttributes copy(static_cast<ListOfAttributes const&>(other));
    TakeOver(copy);
    return true;
}

CKString ListOfAttributes::GetDumpDisplayString(bool verbose) const {
    return KelvoUtilities::SafeFormatString(
        "%s: ListOfAttributes: %ld elements. More info available from Dump() method.",
        AttributeValue::GetDumpDisplayString(verbose), GetSize());
}

Attribute* ListOfAttributes::Find(AttributeId const& id) const {
    if (IsEmpty()) return nullptr;
    if (slots_.empty()) BuildSlots();
    std::uint32_t const checksum = id.GetValueForChecksum();
    // The search ends at a free slot, so the table must have one. Different identifiers can share
    // a checksum, which is why a match is confirmed with IsEqual.
    for (std::size_t slot = FirstSlot(checksum); slots_[slot].positionFrom1 != 0; slot = NextSlot(slot)) {
        if (slots_[slot].checksum != checksum) continue;
        Attribute* const member = members_[slots_[slot].positionFrom1 - 1].Get();
        if (member->GetAttributeIdPtr()->IsEqual(id)) return member;
    }
    return nullptr;
}

// A member that is missing equals one that isn't specified.
bool ListOfAttributes::HasEqualMembers(ListValue const& otherList, Ids const& ignored,
                                       bool topLevelOnly) const {
    auto const& other = static_cast<ListOfAttributes const&>(otherList);
    Ids const none;
    // With topLevelOnly the exclusions end at this level: nested lists get an empty set of ignored
    // identifiers.
    Ids const& ignoredBelow = topLevelOnly ? none : ignored;
    auto const isIgnored = [&](AttributeId const& id) {
        return std::any_of(ignored.begin(), ignored.end(), [&](auto const& one) { return one->IsEqual(id); });
    };

    for (auto const& member : members_) {
        AttributeId const& id = *member->GetAttributeIdPtr();
        if (isIgnored(id)) continue;
        Attribute const* const counterpart = other.Find(id);
        // A specified member opposite a missing or unspecified one makes the lists differ. Past
        // the next line both are specified, so counterpart can't be null.
        if (IsSet(member.Get()) != IsSet(counterpart)) return false;
        if (!IsSet(member.Get())) continue;
        AttributeValue const& value = *member->GetAttributeValuePtr();
        AttributeValue const& otherValue = *counterpart->GetAttributeValuePtr();
        if (!(value.IsList()
                  ? value.GetListValue().IsEqualIgnoringAttributes(otherValue, ignoredBelow, topLevelOnly)
                  : value.IsEqual(otherValue)))
            return false;
    }
    // The first pass can't see what the other list has in addition. A member found here under the
    // same identifier was already compared, so a specified one that is missing here and not
    // ignored decides.
    return std::all_of(other.members_.begin(), other.members_.end(), [&](auto const& member) {
        AttributeId const& id = *member->GetAttributeIdPtr();
        return !IsSet(member.Get()) || Find(id) || isIgnored(id);
    });
}

void ListOfAttributes::BuildSlots() const {
    constexpr std::size_t kSmallest = 8;
    // The size is a power of two, which NextSlot needs for its mask, and at least twice the number
    // of members: 5 members give 16 slots.
    slots_.resize(std::max(kSmallest, std::bit_ceil(GetSize() * 2)));
    for (std::size_t position = 0; position < GetSize(); ++position) EnterSlot(position);
}

void ListOfAttributes::EnterSlot(std::size_t position) const noexcept {
    std::uint32_t const checksum = members_[position]->GetAttributeIdPtr()->GetValueForChecksum();
    std::size_t slot = FirstSlot(checksum);
    while (slots_[slot].positionFrom1 != 0) slot = NextSlot(slot);
    slots_[slot] = {checksum, static_cast<std::uint32_t>(position + 1)};
}

// Takes the top bits of the product, as many as a slot number has. For 8 slots, 7 has 29 leading
// zeros, so the shift leaves 3 bits: checksum 1 starts at slot 4, checksum 2 at slot 1. A table of
// one slot would need a shift by 32, which is undefined; kSmallest prevents that.
std::size_t ListOfAttributes::FirstSlot(std::uint32_t checksum) const noexcept {
    constexpr std::uint32_t kSpread = 0x9E3779B1;  // 2^32 divided by the golden ratio
    return (checksum * kSpread) >> std::countl_zero(static_cast<std::uint32_t>(slots_.size() - 1));
}

}  // namespace drv
