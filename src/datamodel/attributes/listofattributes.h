// A collection of settings: the root of every settings tree, and every setting that consists of others, such
// as a media collection. Members are found by their identifier, a FeatureId or a CapabilityId, and keep the
// order in which they were added.
#pragma once

#include "datamodel/attributes/listvalue.h"

namespace drv {

class ListOfAttributes final : public ListValue, public Pooled<PoolId::kListOfAttributes> {
public:
    ListOfAttributes() : ListValue(AVTE_LISTOFATTRIBUTES, true) {}
    ListOfAttributes(ListOfAttributes const& other);

    using ListValue::AddAttribute;
    Attribute* AddAttribute(std::unique_ptr<Attribute> attribute) override;
    void DeleteAttribute(Attribute const* attribute) override;
    // Whether there was such a member, whose value is then replaced; else one is added. Null does nothing.
    bool SetAttributeValue(AttributeId const& id, std::unique_ptr<AttributeValue> value);
    bool SetAttributeValue(std::unique_ptr<Attribute> attribute);

    std::unique_ptr<AttributeValue> Clone() const override {
        return std::make_unique<ListOfAttributes>(*this);
    }
    std::unique_ptr<AttributeValue> ShallowClone() const override {
        return std::unique_ptr<AttributeValue>(new ListOfAttributes(*this, members_));
    }
    bool Assign(AttributeValue const& other) override;
    CKString GetDumpDisplayString(bool verbose) const override;

private:
    // Where a member stands, by the checksum of its identifier. Position 0 marks a free slot.
    struct Slot {
        std::uint32_t checksum;
        std::uint32_t positionFrom1;
    };

    ListOfAttributes(ListOfAttributes const& other, Members members) : ListValue(other, std::move(members)) {}

    Attribute* Find(AttributeId const& id) const override;
    void PositionsChanged() override { slots_.clear(); }
    bool HasEqualMembers(ListValue const& other, Ids const& ignored, bool topLevelOnly) const override;

    void BuildSlots() const;
    void EnterSlot(std::size_t position) const noexcept;
    std::size_t FirstSlot(std::uint32_t checksum) const noexcept;
    std::size_t NextSlot(std::size_t slot) const noexcept { return (slot + 1) & (slots_.size() - 1); }

    // A hash table with open addressing. It is built when a member is looked for and dropped when members
    // change places, so that copies for undo don't pay for it.
    mutable std::vector<Slot> slots_;
};

}  // namespace drv
