// What both kinds of lists have in common: ListOfValues, a sequence, and ListOfAttributes, a collection. A
// list owns its members, which are nodes, and hands out pointers that stay good until the member leaves.
//
// Clone copies the members too. ShallowClone shares them: it keeps what a list consisted of, for undo. Such a
// copy is read, follows other changes of the list, or is put in the place of the list that it was taken from.
#pragma once

#include <vector>

#include "datamodel/attributes/attribute.h"

namespace drv {

// A place in a list, good until the list changes other than through EraseAttribute.
class ListValueIterator {
private:
    friend class ListValue;
    explicit ListValueIterator(AttributeValueEnum listType) noexcept : listType_(listType) {}

    AttributeValueEnum const listType_;
    std::size_t position_ = 0;
};

class ListValue : public AttributeValue {
public:
    using Ids = std::vector<SharedPtr<AttributeId, AttributeIdCompare>>;

    bool IsEmpty() const noexcept { return members_.empty(); }
    std::size_t GetSize() const noexcept { return members_.size(); }

    // The member, or null when there is none.
    Attribute* GetAttribute(AttributeId const& id) { return Find(id); }
    Attribute const* GetAttribute(AttributeId const& id) const { return Find(id); }
    Attribute* GetAttribute(std::size_t index) { return index < GetSize() ? members_[index].Get() : nullptr; }
    Attribute const* GetAttribute(std::size_t index) const {
        return index < GetSize() ? members_[index].Get() : nullptr;
    }
    void GetAttribute(tagFeatureEnum) const = delete;  // would be taken for an index: ask by FeatureId
    // The member; throws ExceptionIndexOutOfBounds when there is none.
    Attribute* GetAttributeByIndex(std::size_t index);
    Attribute const* GetAttributeByIndex(std::size_t index) const {
        return const_cast<ListValue*>(this)->GetAttributeByIndex(index);
    }

    // Every addition answers the new member. What the list can't take throws, and nothing has changed.
    virtual Attribute* AddAttribute(std::unique_ptr<Attribute> attribute) = 0;
    Attribute* AddAttribute(Attribute const& attribute) {
        return AddAttribute(std::make_unique<Attribute>(attribute));
    }
    // Adds an empty list and answers it. An item's identifier receives the place that it got.
    ListValue& AddListAttribute(AttributeId& id, AttributeValueEnum syntax);
    virtual void DeleteAttribute(Attribute const* attribute) = 0;  // nothing happens when it is no member
    void DeleteAllAttributes();

    // An iterator of the other kind of list throws ExceptionAttributeValueTypeMismatch.
    std::unique_ptr<ListValueIterator> GetIterator() const;
    bool IsValid(ListValueIterator const& iterator) const { return GetPosition(iterator) < GetSize(); }
    void Increment(ListValueIterator& iterator) const { iterator.position_ = GetPosition(iterator) + 1; }
    Attribute* GetAttribute(ListValueIterator const& iterator) { return GetAttribute(GetPosition(iterator)); }
    Attribute const* GetAttribute(ListValueIterator const& iterator) const {
        return GetAttribute(GetPosition(iterator));
    }
    // The iterator then stands at the next member. No node is told, and no item gets another number.
    void EraseAttribute(ListValueIterator& iterator);

    // For a copy that shares the members: what has come and gone between two states of the list comes and
    // goes here, too. A new member takes the place of one with the same identifier.
    void FollowChanges(ListValue const& before, ListValue const& after);

    // Members with these identifiers don't count: at the top level only, or at every level.
    bool IsEqualIgnoringAttributes(AttributeValue const& other, Ids const& ignored, bool topLevelOnly) const;
    bool ContainsSpecifiedValue() const;  // at any depth; an empty list that is specified counts

    bool IsList() const final { return true; }
    CKString GetAsVraxString() const final { return {}; }
    void ProcessTransactorChange(Transactor* transactor) final;
    bool IsEqual(AttributeValue const& other) const final {
        return IsEqualIgnoringAttributes(other, {}, true);
    }
    bool LessThan(AttributeValue const& other) const final { return AttributeValue::operator<(other); }

protected:
    using Members = std::vector<SharedPtr<Attribute>>;

    using AttributeValue::AttributeValue;
    ListValue(ListValue const& other) noexcept : AttributeValue(other) {}  // without the members
    ListValue(ListValue const& other, Members members) noexcept
        : AttributeValue(other), members_(std::move(members)) {}
    ListValue& operator=(ListValue const&) = delete;  // see Assign

    std::size_t FindPosition(Attribute const* attribute) const noexcept;  // the size when it is no member
    void Remove(std::size_t position);
    void Replace(Members members);
    void TakeOver(ListValue& copy);  // its members and its specified flag

    Members members_;

private:
    virtual Attribute* Find(AttributeId const& id) const = 0;
    virtual void PositionsChanged() = 0;  // members were removed or replaced
    virtual bool HasEqualMembers(ListValue const& other, Ids const& ignored, bool topLevelOnly) const = 0;

    std::size_t GetPosition(ListValueIterator const& iterator) const;
    void LetGo(SharedPtr<Attribute> const& member) const;
};

}  // namespace drv
