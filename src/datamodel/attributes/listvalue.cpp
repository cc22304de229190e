/*
 * Carries out the changes and comparisons that sequences and collections have in common, on the
 * one vector members_. Remove and Replace first bring members_ into its new state, then call
 * PositionsChanged so that the derived class can follow, and last let go of the nodes that left.
 * FollowChanges does without that last step, since its list only shares the nodes. The kind of an
 * iterator is checked in one place, GetPosition.
 */
#include "datamodel/attributes/listvalue.h"

#include <algorithm>

#include "base/exception.h"
#include "datamodel/attributes/attributevaluefactory.h"

namespace drv {

Attribute* ListValue::GetAttributeByIndex(std::size_t index) {
    if (index >= GetSize())
        Throw<ExceptionIndexOutOfBounds>(GetAttributeValueType() == AVTE_LISTOFVALUES
                                             ? "ListOfValues::GetAttributeByIndex"
                                             : "ListOfAttributes::GetAttributeByIndex");
    return members_[index].Get();
}

ListValue& ListValue::AddListAttribute(AttributeId& id, AttributeValueEnum syntax) {
    auto value = AttributeValueFactory::CreateAttributeValue(syntax);
    // Taken now, because value is empty once it has been moved into the new node; the list itself
    // stays where it is.
    ListValue& list = value->GetListValue();
    TransactorChange const change(GetTransactor());
    Attribute* const added = AddAttribute(std::make_unique<Attribute>(id, std::move(value)));
    // The sequence may have put the item at another place than the one asked for, so the number is
    // read back from the node.
    if (id.GetAttributeIdType() == AttributeId::kListOfValuesItem)
        static_cast<ListOfValuesItemId&>(id) =
            static_cast<ListOfValuesItemId const&>(*added->GetAttributeIdPtr());
    return list;
}

void ListValue::DeleteAllAttributes() {
    TransactorChange const change(GetTransactor());
    Replace({});
}

std::unique_ptr<ListValueIterator> ListValue::GetIterator() const {
    return std::unique_ptr<ListValueIterator>(new ListValueIterator(GetAttributeValueType()));
}

void ListValue::EraseAttribute(ListValueIterator& iterator) {
    // Remove closes the gap, so position_ already names the next member: erasing at 1 in A, B, C
    // leaves 1 at C. Past the end nothing happens.
    if (IsValid(iterator)) Remove(iterator.position_);
}

// Members are told apart by node, not by identifier. With A, B before, B, C after and A, B, D
// here, A goes, D stays and C is appended: B, D, C.
void ListValue::FollowChanges(ListValue const& before, ListValue const& after) {
    auto const isMember = [](SharedPtr<Attribute> const& node, ListValue const& list) {
        return std::any_of(list.members_.begin(), list.members_.end(),
                           [&](auto const& member) { return member.Get() == node.Get(); });
    };
    std::erase_if(members_,
                  [&](auto const& member) { return isMember(member, before) && !isMember(member, after); });
    for (auto const& member : after.members_) {
        if (isMember(member, before) || isMember(member, *this)) continue;
        // Must come before push_back, or the new member would match itself and be erased. A
        // sequence skips this.
        if (GetAttributeValueType() == AVTE_LISTOFATTRIBUTES)
            std::erase_if(members_, [&](auto const& old) {
                return old->GetAttributeIdPtr()->IsEqual(*member->GetAttributeIdPtr());
            });
        members_.push_back(member);
    }
    PositionsChanged();
}

bool ListValue::IsEqualIgnoringAttributes(AttributeValue const& other, Ids const& ignored,
                                          bool topLevelOnly) const {
    if (other.GetAttributeValueType() != GetAttributeValueType() || !AttributeValue::operator==(other))
        return false;
    return !IsSpecified() || this == &other ||
           HasEqualMembers(static_cast<ListValue const&>(other), ignored, topLevelOnly);
}

bool ListValue::ContainsSpecifiedValue() const {
    return std::any_of(members_.begin(), members_.end(), [](auto const& member) {
        AttributeValue const& value = *member->GetAttributeValuePtr();
        return value.IsSpecified() || (value.IsList() && value.GetListValue().ContainsSpecifiedValue());
    });
}

void ListValue::ProcessTransactorChange(Transactor* transactor) {
    AttributeValue::ProcessTransactorChange(transactor);
    for (auto const& member : members_) member->ProcessParentTransactorChange(transactor);
}

std::size_t ListValue::FindPosition(Attribute const* attribute) const noexcept {
    return std::find_if(members_.begin(), members_.end(),
                        [&](auto const& member) { return member.Get() == attribute; }) -
           members_.begin();
}

void ListValue::Remove(std::size_t position) {
    // Holds the node until LetGo has run; without it, erase could destroy the node first.
    auto const removed = std::move(members_[position]);
    members_.erase(members_.begin() + static_cast<std::ptrdiff_t>(position));
    PositionsChanged();
    LetGo(removed);
}

void ListValue::Replace(Members members) {
    members_.swap(members);
    PositionsChanged();
    // After the swap, members holds the old nodes and gives them up when the method ends.
    for (auto const& member : members) LetGo(member);
}

void ListValue::TakeOver(ListValue& copy) {
    TransactorChange const change(GetTransactor());
    AttributeValue::operator=(copy);
    Replace(std::move(copy.members_));
    // A node that is in both the old and the new list may just have been cut off by Replace, so
    // the transactor is set after it, not before.
    for (auto const& member : members_) member->ProcessParentTransactorChange(GetTransactor());
}

std::size_t ListValue::GetPosition(ListValueIterator const& iterator) const {
    if (iterator.listType_ != GetAttributeValueType())
        Throw<ExceptionAttributeValueTypeMismatch>(GetAttributeValueType() == AVTE_LISTOFVALUES
                                                       ? "ListOfValues::GetListOfValuesIterator"
                                                       : "ListOfAttributes::GetListOfAttributesIterator");
    return iterator.position_;
}

// A member that lives on, in a copy kept for undo, must not point to a node that may be gone by then.
void ListValue::LetGo(SharedPtr<Attribute> const& member) const {
    // A node with no other holder is about to go and needs no word; one that reports to another
    // transactor is left as it is.
    if (!member.IsUnshared() && GetTransactor() && member->GetParentTransactorPtr() == GetTransactor())
        member->ProcessParentTransactorChange(nullptr);
}

}  // namespace drv
