/*
 * Keeps the value numbers in one sorted vector without duplicates, so that set operations can
 * search by halves or walk in order. Values enter through Add, which hands to Insert what doesn't
 * belong at the end; only RemoveSet fills a vector directly, from values already in order. The
 * lists and vectors it makes are new objects.
 */
#include "constraintengine/contexts/valset.h"

#include "base/exception.h"
#include "datamodel/attributes/listofvalues.h"
#include "datamodel/attributes/optionvalue.h"

namespace drv {

ValSet::ValSet(std::vector<ValueId> const& values) {
    for (ValueId const& value : values) Add(value);
}
ValSet::ValSet(ListOfValues const& options) {
    // The cast is unchecked, so each entry of the list must be an OptionValue.
    for (std::size_t i = 0; i < options.GetSize(); ++i)
        Add(static_cast<OptionValue const&>(*options.GetAttributeValueByIndex(i)).GetValueIdValue());
}

void ValSet::Insert(tagValueEnum value) {
    auto* const place = std::lower_bound(values_.begin(), values_.end(), value);
    if (place == values_.end() || *place != value) values_.insert(place, value);
}
void ValSet::AddSet(ValSet const& other) {
    for (tagValueEnum const value : other) Add(value);
}
void ValSet::Remove(ValueId const& value) {
    // The range holds one value at most. It is empty when the value isn't there, and then nothing
    // is erased.
    auto const [first, last] = std::equal_range(values_.begin(), values_.end(), value.GetValueEnum());
    values_.erase(first, last);
}
void ValSet::RemoveSet(ValSet const& other) {
    ValSet rest;
    for (tagValueEnum const value : *this)
        if (!other.Contains(value)) rest.values_.push_back(value);
    *this = std::move(rest);
}

bool ValSet::Contains(ValSet const& other) const noexcept {
    // This needs both sides sorted alike. An empty other set is contained in any set.
    return std::includes(begin(), end(), other.begin(), other.end());
}
bool ValSet::AreAnyValuesCommon(ValSet const& other) const noexcept {
    return std::any_of(begin(), end(), [&other](tagValueEnum value) { return other.Contains(value); });
}

SharedPtr<std::vector<ValueId>> ValSet::GetValuesAsVectorOfValueId() const {
    return MakeShared<std::vector<ValueId>>(begin(), end());
}

SharedPtr<ListOfValues> ValSet::MakeListOfValues() const {
    auto const list = MakeShared<ListOfValues>(AVTE_OPTION);
    for (ValueId const value : *this) list->AddAttributeValue(std::make_unique<OptionValue>(value));
    return list;
}

CKString ValSet::GetDumpDisplayString(bool) const {
    CKString text;
    // The first separator is the opening brace: two values give {A, B}. An empty set never gets
    // one, hence the case at the end.
    char const* separator = "{";
    for (ValueId const value : *this) {
        text += separator;
        text += value.IsDynamicallyGeneratedAttributeId()
                    ? value.GetDisplayString()
                    : ValueId::GetValueEnumDumpString(value.GetValueEnum());
        separator = ", ";
    }
    return IsEmpty() ? "{}" : text + "}";
}

ValueId ValSetIterator::GetItemThenIncrement() {
    if (!MoreItems()) Throw<ExceptionIteratorOutOfBounds>("ValSetIterator::GetItemThenIncrement");
    return *next_++;
}

}  // namespace drv
