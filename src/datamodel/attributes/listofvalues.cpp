/*
 * Keeps the number in each node in step with the node's place, so that Find can use a number as an
 * index while isInOrder_ holds and has to search otherwise. New elements go through AddAttribute,
 * which numbers them and settles the kind of the list; deleting and sorting go through Renumber,
 * which also records what moved. PositionsChanged lowers the flag whenever the order can no longer
 * be relied on, and the callers that restore the numbering raise it again. Operations on several
 * values check all of them first, so a bad one leaves the list unchanged. Equality and the search
 * for missing values work by rank, then by IsEqual within a rank.
 */
#include "datamodel/attributes/listofvalues.h"

#include "base/exception.h"
#include "datamodel/attributes/optionvalue.h"
#include "datamodel/attributes/valuehash.h"

namespace drv {

namespace {

AttributeValue const& ValueOf(SharedPtr<Attribute> const& element) {
    return *element->GetAttributeValuePtr();
}

// The type has to be tested first, since the cast is valid for an OptionValue alone.
bool HoldsFeature(SharedPtr<Attribute> const& element) {
    return ValueOf(element).GetAttributeValueType() == AVTE_OPTION &&
           static_cast<OptionValue const&>(ValueOf(element)).GetValue().GetAttributeIdType() ==
               AttributeId::kFeature;
}

// Values may differ though neither is less than the other, so those of one rank are all compared. Lists have
// no order of their own.
class Ranked {
public:
    // Lists are ranked by hash, which needs equal lists to have equal hashes. Other values all get
    // hash 0 and are ranked by LessThan.
    explicit Ranked(AttributeValue const& value)
        : value_(&value), hash_(value.IsList() ? GetHash(value) : 0) {}

    AttributeValue const& Get() const noexcept { return *value_; }
    bool operator<(Ranked const& other) const {
        return hash_ != other.hash_ ? hash_ < other.hash_ : value_->LessThan(*other.value_);
    }

private:
    // Not owned: the value must outlive this object.
    AttributeValue const* value_;
    std::uint32_t hash_;
};

}  // namespace

// The kind is copied separately, so that an empty copy still accepts the same values as its
// source. The nodes are numbered afresh: a source with the numbers 0 and 2 gives a copy with 0 and
// 1.
ListOfValues::ListOfValues(ListOfValues const& other)
    : ListValue(other), elementSyntax_(other.elementSyntax_) {
    members_.reserve(other.GetSize());
    for (auto const& element : other.members_) AddAttribute(*element);
}

AttributeValue* ListOfValues::GetAttributeValueByIndex(std::size_t index) {
    if (index >= GetSize()) Throw<ExceptionIndexOutOfBounds>("ListOfValues::GetAttributeValueByIndex");
    return members_[index]->GetAttributeValuePtr();
}

void ListOfValues::DeleteAttributeByIndex(std::size_t index) {
    if (index >= GetSize()) Throw<ExceptionIndexOutOfBounds>("ListOfValues::DeleteAttributeByIndex");
    TransactorChange const change(GetTransactor());
    // Removal can lower the flag through PositionsChanged, and Renumber raises it just when it
    // starts at 0. Elements before the index aren't touched, so the list is in order afterwards if
    // it was before. Deleting element 1 of 4 turns the numbers 2 and 3 into 1 and 2.
    bool const wasInOrder = isInOrder_;
    Remove(index);
    Renumberings unreported;
    Renumber(index, unreported);
    isInOrder_ = wasInOrder;
}

Attribute* ListOfValues::AddAttribute(std::unique_ptr<Attribute> attribute) {
    constexpr char const* kFunction = "ListOfValues::AddAttribute";
    if (!attribute || !attribute->GetAttributeValuePtr())
        Throw<ExceptionInvalidAttributeOperationParamter>(kFunction);
    if (attribute->GetAttributeIdPtr()->GetAttributeIdType() != AttributeId::kListOfValuesItem)
        Throw<ExceptionInappropriateAttributeId>(kFunction);
    AttributeValueEnum const type = attribute->GetAttributeValuePtr()->GetAttributeValueType();
    if (!IsValidSyntax(type)) Throw<ExceptionAttributeValueTypeMismatch>(kFunction);

    TransactorChange const change(GetTransactor());
    // The place decides, whatever number the node came with: a node numbered 7 that joins three
    // elements becomes number 3. An append therefore keeps a list that is in order in order.
    ListOfValuesItemId const id(static_cast<std::uint32_t>(GetSize()));
    if (!attribute->GetAttributeIdPtr()->IsEqual(id)) attribute->SetItemIndex(id);
    Attribute* const added = members_.emplace_back(std::move(attribute)).Get();
    // Settles the kind of a list that had none; otherwise the type is the same already.
    elementSyntax_ = type;
    added->ProcessParentTransactorChange(GetTransactor());
    return added;
}

void ListOfValues::DeleteAttribute(Attribute const* attribute) {
    std::size_t const position = FindPosition(attribute);
    if (position < GetSize()) DeleteAttributeByIndex(position);
}

Attribute* ListOfValues::AddAttributeValue(std::unique_ptr<AttributeValue> value) {
    if (!value) Throw<ExceptionInvalidAttributeOperationParamter>("ListOfValues::AddAttributeValue");
    return Append(std::move(value));
}

Attribute* ListOfValues::AddAttributeValueIfNotPresent(std::unique_ptr<AttributeValue> value) {
    // Null isn't taken for a present value: it goes on to AddAttributeValue, which throws.
    return value && Holds(*value) ? nullptr : AddAttributeValue(std::move(value));
}

bool ListOfValues::AddAttributeValuesIfNotPresent(Values const& values) {
    constexpr std::size_t kManyValues = 5;
    // Rules out null before the values are dereferenced below.
    CheckValues(values);
    Values missing;
    if (values.size() < kManyValues) {
        for (auto const& value : values) {
            auto const isValue = [&](auto const& known) { return known->IsEqual(*value); };
            // The values are also compared with those already chosen, so one that is given twice
            // is added once: a list of 1 and 2 that is offered 3, 2, 3 gets a single 3.
            if (std::none_of(missing.begin(), missing.end(), isValue) && !Holds(*value))
                missing.push_back(value);
        }
    } else {
        // Avoids comparing each value with all others. A list of 4 that is offered the numbers 9,
        // 4, 7, 9, 1 looks at them as 1, 4, 7, 9, 9 and appends 1, 7, 9.
        std::multiset<Ranked> known;
        for (auto const& element : members_) known.emplace(ValueOf(element));
        Values sorted = values;
        std::stable_sort(sorted.begin(), sorted.end(), AttributeValueLessComparison());
        for (auto const& value : sorted) {
            Ranked const ranked(*value);
            auto const [from, to] = known.equal_range(ranked);
            if (std::any_of(from, to, [&](Ranked const& other) { return other.Get().IsEqual(*value); }))
                continue;
            // New values become known too, so that a later duplicate is skipped. The end of the
            // range is the right place for one of this rank and saves a second search.
            known.insert(to, ranked);
            missing.push_back(value);
        }
    }
    AddSharedAttributeValues(missing);
    return !missing.empty();
}

void ListOfValues::AddSharedAttributeValues(Values const& values) {
    if (values.empty()) return;
    CheckValues(values);
    TransactorChange const change(GetTransactor());
    // A value with a transactor already belongs to a tree, so the list takes a clone of it. The
    // others are taken as they are and stay shared with the caller.
    for (auto const& value : values) Append(value->GetTransactor() ? value->Clone() : value);
}

void ListOfValues::MoveAttributeValuesToVector(Values& values) {
    TransactorChange const change(GetTransactor());
    // A node that nobody else holds can give its value away, as the list is about to drop it. A
    // shared node still needs its value, so the caller gets a clone. What the vector held before
    // stays in it.
    for (auto const& element : members_)
        values.push_back(element.IsUnshared() ? element->GetAttributeValueAsSharedPtr()
                                              : ValueOf(element).Clone());
    Replace({});
}

void ListOfValues::MoveFeatureIdsToSet(FeatureIdSet& features) {
    // All or nothing: one element that isn't a feature leaves both the list and the set alone. The
    // test for an empty list is needed because all_of is true for it.
    if (IsEmpty() || !std::all_of(members_.begin(), members_.end(), HoldsFeature)) return;
    TransactorChange const change(GetTransactor());
    // Features that the set has already are not inserted again: a set with 5 and a list of 5 and 8
    // give a set of 5 and 8.
    for (auto const& element : members_)
        features.insert(static_cast<OptionValue const&>(ValueOf(element)).GetFeatureIdValueAsSharedPtr());
    Replace({});
}

void ListOfValues::SwapAttributes(std::size_t first, std::size_t second) {
    if (first >= GetSize() || second >= GetSize()) return;
    TransactorChange const change(GetTransactor());
    // Each node gets the number of the place it is about to take, so numbers and places agree
    // again after the swap and isInOrder_ needs no update.
    members_[first]->SetListOfValuesItemId(std::make_unique<ListOfValuesItemId>(second));
    members_[second]->SetListOfValuesItemId(std::make_unique<ListOfValuesItemId>(first));
    members_[first].Swap(members_[second]);
}

bool ListOfValues::SortAttributes(Comparison const& isLess, Renumberings& renumberings) {
    TransactorChange const change(GetTransactor());
    Members sorted = members_;  // if the comparison throws, the list is as it was
    // Elements that compare as equal keep their order. Sorting 30, 10, 20 upwards brings the nodes
    // into the order 1, 2, 0, which is reported as 1 to 0, 2 to 1 and 0 to 2.
    std::stable_sort(sorted.begin(), sorted.end(), [&](auto const& left, auto const& right) {
        return isLess(ValueOf(left), ValueOf(right));
    });
    members_.swap(sorted);
    return RenumberListOfValuesItemIds(renumberings);
}

bool ListOfValues::Renumber(std::size_t from, Renumberings& renumberings) {
    TransactorChange const change(GetTransactor());
    bool isAnyChanged = false;
    for (std::size_t index = from; index < GetSize(); ++index) {
        Attribute& element = *members_[index];
        AttributeId const& id = *element.GetAttributeIdPtr();
        ListOfValuesItemId const newId(static_cast<std::uint32_t>(index));
        if (id.GetAttributeIdType() == AttributeId::kListOfValuesItem && !id.IsEqual(newId)) {
            // The old number must be recorded first, since id refers to the identifier inside the
            // node that is renumbered next. Entries are added to what the caller's vector holds
            // already.
            renumberings.emplace_back(static_cast<ListOfValuesItemId const&>(id), newId);
            element.SetItemIndex(newId);
            isAnyChanged = true;
        }
        element.ProcessParentTransactorChange(GetTransactor());
    }
    // A pass that starts later says nothing about the elements before it, so it leaves the flag to
    // the caller.
    if (from == 0) isInOrder_ = true;
    return isAnyChanged;
}

// An empty list is in order by definition; any other must be renumbered or searched. A list that
// has become empty keeps its kind, and so still refuses values of another one.
void ListOfValues::PositionsChanged() {
    isInOrder_ = IsEmpty();
    if (!IsEmpty()) elementSyntax_ = ValueOf(members_.front()).GetAttributeValueType();
}

Attribute* ListOfValues::Append(SharedPtr<AttributeValue> value) {
    auto id = std::make_unique<ListOfValuesItemId>(static_cast<std::uint32_t>(GetSize()));
    return AddAttribute(std::make_unique<Attribute>(std::move(id), std::move(value)));
}

void ListOfValues::CheckValues(Values const& values) const {
    // In a list without a kind, the first value sets it for the rest, without changing the list:
    // an integer followed by a string throws before either is added.
    AttributeValueEnum syntax = elementSyntax_;
    for (auto const& value : values) {
        if (!value)
            Throw<ExceptionInvalidAttributeOperationParamter>("ListOfValues::AddSharedAttributeValues");
        if (syntax == AVTE_UNSPECIFIED) syntax = value->GetAttributeValueType();
        if (value->GetAttributeValueType() != syntax)
            Throw<ExceptionAttributeValueTypeMismatch>("ListOfValues::AddSharedAttributeValues");
    }
}

bool ListOfValues::Holds(AttributeValue const& value) const {
    return std::any_of(members_.begin(), members_.end(),
                       [&](auto const& element) { return ValueOf(element).IsEqual(value); });
}

Attribute* ListOfValues::Find(AttributeId const& id) const {
    if (id.GetAttributeIdType() != AttributeId::kListOfValuesItem) return nullptr;
    // In order, the number is the index. Otherwise the nodes are searched: with the numbers 0 and
    // 2 left, 2 finds the second element and 1 finds nothing.
    if (isInOrder_) {
        std::size_t const index = static_cast<ListOfValuesItemId const&>(id).GetItemIndex();
        return index < GetSize() ? members_[index].Get() : nullptr;
    }
    auto const found = std::find_if(members_.begin(), members_.end(), [&](auto const& element) {
        return element->GetAttributeIdPtr()->IsEqual(id);
    });
    return found == members_.end() ? nullptr : found->Get();
}

// Lists of lists are compared in order. All others are equal when they hold the same values in any order.
bool ListOfValues::HasEqualMembers(ListValue const& otherList, Ids const& ignored, bool topLevelOnly) const {
    auto const& other = static_cast<ListOfValues const&>(otherList);
    // A list without a kind matches one of any kind, but two empty lists of different kinds are
    // not equal.
    if (GetSize() != other.GetSize() || !IsValidSyntax(other.elementSyntax_) ||
        !other.IsValidSyntax(elementSyntax_))
        return false;
    if (IsEmpty()) return true;
    // All elements are of one kind, so the first speaks for the rest.
    if (ValueOf(members_.front()).IsList())
        return std::equal(members_.begin(), members_.end(), other.members_.begin(),
                          [&](auto const& left, auto const& right) {
                              return ValueOf(left).GetListValue().IsEqualIgnoringAttributes(
                                  ValueOf(right), ignored, topLevelOnly);
                          });
    // Spares lists in the same order the sorting below.
    if (std::equal(members_.begin(), members_.end(), other.members_.begin(),
                   [](auto const& left, auto const& right) { return ValueOf(left).IsEqual(ValueOf(right)); }))
        return true;

    // Values may differ though neither is less than the other: those of one rank are matched one by one.
    auto const left = GetSortedValues();
    auto const right = other.GetSortedValues();
    // Goes through both sorted sequences one rank at a time. 1, 2, 2 against 2, 1, 2 gives the
    // runs 1 and 2, 2 on both sides, so they are equal. Both have the same length and advance by
    // the same step, so otherFrom can't run past the end.
    for (auto from = left.begin(), otherFrom = right.begin(); from != left.end();) {
        auto const to = std::upper_bound(from, left.end(), *from, AttributeValueLessComparison());
        if (!std::is_permutation(from, to, otherFrom,
                                 [](auto const* one, auto const* two) { return one->IsEqual(*two); }))
            return false;
        otherFrom += to - from;
        from = to;
    }
    return true;
}

// Sorts pointers, so the list keeps its order. They are good as long as the elements stay where
// they are.
std::vector<AttributeValue const*> ListOfValues::GetSortedValues() const {
    std::vector<AttributeValue const*> values;
    values.reserve(GetSize());
    for (auto const& element : members_) values.push_back(&ValueOf(element));
    std::sort(values.begin(), values.end(), AttributeValueLessComparison());
    return values;
}

bool ListOfValues::Assign(AttributeValue const& other) {
    if (other.GetAttributeValueType() != AVTE_LISTOFVALUES) return false;
    if (this == &other) return true;
    ListOfValues copy(static_cast<ListOfValues const&>(other));
    TransactorChange const change(GetTransactor());
    // Set explicitly because PositionsChanged can't derive a kind from an empty list.
    elementSyntax_ = copy.elementSyntax_;
    TakeOver(copy);
    // The copy numbered its nodes from 0, so the order is known to be right even if taking them
    // over lowered the flag.
    isInOrder_ = true;
    return true;
}

CKString ListOfValues::GetDumpDisplayString(bool verbose) const {
    return KelvoUtilities::SafeFormatString(
        "%s: ListOfValues contains %ld elements of type %s. More info available from Dump() method.",
        AttributeValue::GetDumpDisplayString(verbose), GetSize(), GetDebugName(elementSyntax_));
}

}  // namespace drv
