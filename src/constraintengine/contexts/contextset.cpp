#include "constraintengine/contexts/contextset.h"

#include "base/exception.h"

namespace drv {

ContextSet::Contexts& ContextSet::Edit() {
    if (!contexts_.IsUnshared()) contexts_ = MakeShared<Contexts>(*contexts_);
    return *contexts_;
}

void ContextSet::Add(Context const& context) {
    containsWildcards_ = containsWildcards_ || context->ContainsWildcards();
    Edit().push_back(context);
}
void ContextSet::Add(ContextSet const& other) {
    containsWildcards_ = containsWildcards_ || other.containsWildcards_;
    contexts_ = other.contexts_;
}

ContextSet ContextSet::operator|(ContextSet const& other) const {
    ContextSet both(*this);
    both.containsWildcards_ = containsWildcards_ || other.containsWildcards_;
    both.Edit().insert(both.end(), other.begin(), other.end());
    return both;
}

void ContextSet::Erase(FeatureIdWithContext const& context) {
    auto const found = std::find_if(begin(), end(), [&](Context const& each) { return *each == context; });
    if (found == end()) return;
    auto const position = found - begin();
    Contexts& contexts = Edit();
    contexts.erase(contexts.begin() + position);
}

bool ContextSet::Contains(FeatureIdWithContext const& context) const {
    if (!containsWildcards_ && !context.ContainsWildcards())
        return std::any_of(begin(), end(), [&](Context const& each) {
            return each->IsEqualIgnoringListOfValuesItemIds(context);
        });
    FeatureIdWithContext wanted;
    context.GetCopyWithoutListOfValueItemIds(wanted);
    return std::any_of(begin(), end(),
                       [&](Context const& each) { return each->IsEqualWithWildcards(wanted); });
}

FeatureIdWithContext const& ContextSetIterator::GetItemThenIncrement() {
    if (!MoreItems()) Throw<ExceptionIteratorOutOfBounds>("ContextSetIterator::GetItemThenIncrement");
    return *set_->begin()[static_cast<std::ptrdiff_t>(index_++)];
}

}  // namespace drv
