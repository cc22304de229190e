/*
 * Compares, intersects, joins and copies sets of features, singly and in lists reached by index. A
 * list gets its storage on the first write, and most readers take missing storage for an empty
 * list. Intersections and unions are built as new sets, so the operands stay as they were.
 */
#include "datamodel/attributes/featureidsets.h"

#include <algorithm>

namespace drv {

namespace {

FeatureIdSet Intersect(FeatureIdSet const& left, FeatureIdSet const& right) {
    FeatureIdSet common;
    // Both sets must be sorted by the comparison passed here, since they are walked side by side:
    // {1, 3, 5} and {3, 4, 5} give {3, 5}.
    std::set_intersection(left.begin(), left.end(), right.begin(), right.end(),
                          std::inserter(common, common.end()), FeatureIdLessComparison());
    return common;
}

}  // namespace

SharedFeatureIdSet SharedFeatureIdSet::GetIntersection(SharedFeatureIdSet const& other) const {
    return SharedFeatureIdSet(Intersect(GetFeatures(), other.GetFeatures()));
}

// Compares the features, not the handles, so separate sets with the same content are equal. Both
// ends are passed, so sets of different size are unequal.
bool SharedFeatureIdSet::operator==(SharedFeatureIdSet const& other) const {
    return std::equal(features_->begin(), features_->end(), other.features_->begin(), other.features_->end());
}

bool SharedFeatureIdSet::operator<(SharedFeatureIdSet const& other) const {
    return std::lexicographical_compare(features_->begin(), features_->end(), other.features_->begin(),
                                        other.features_->end(), FeatureIdLessComparison());
}

// Copies each set as well, so a change to the copy doesn't reach the source. A source without
// storage gives a copy without storage.
SharedFeatureIdIndexedSets SharedFeatureIdIndexedSets::CreateDeepCopy(
    SharedFeatureIdIndexedSets const& other) {
    SharedFeatureIdIndexedSets copy;
    if (other.sets_) {
        Sets& sets = copy.GetOrCreateVectorOfSharedFeatureIdSet();
        for (auto const& set : *other.sets_) sets.push_back(SharedFeatureIdSet::CreateDeepCopy(set));
    }
    return copy;
}

std::vector<SharedFeatureIdSet>& SharedFeatureIdIndexedSets::GetOrCreateVectorOfSharedFeatureIdSet() {
    if (!sets_) sets_ = MakeShared<Sets>();
    return *sets_;
}

// An index past the end falls back to set 0: of two sets, index 5 gives the first. The list must
// hold at least one set.
SharedFeatureIdSet const& SharedFeatureIdIndexedSets::GetSharedFeatureIdSetRef(std::size_t index) const {
    return (*sets_)[index < sets_->size() ? index : 0];
}

void SharedFeatureIdIndexedSets::SetSharedFeatureIdSet(SharedFeatureIdSet set, std::size_t index) {
    Sets& sets = GetOrCreateVectorOfSharedFeatureIdSet();
    while (sets.size() <= index) sets.emplace_back();  // each a set of its own
    sets[index] = std::move(set);
}

// A feature that is in two sets counts twice here, but once in GetUnion.
std::size_t SharedFeatureIdIndexedSets::GetTotalSize() const noexcept {
    std::size_t size = 0;
    if (sets_)
        for (auto const& set : *sets_) size += set.GetSize();
    return size;
}

bool SharedFeatureIdIndexedSets::IsFeatureIdInAnySet(FeatureId const& feature) const {
    return sets_ && std::any_of(sets_->begin(), sets_->end(),
                                [&](auto const& set) { return set.IsFeatureIdInSet(feature); });
}

// Joins each side before comparing, so positions don't matter: {1, 2}, {3} and {3}, {1} have 1 and
// 3 in common.
SharedFeatureIdSet SharedFeatureIdIndexedSets::GetIntersection(
    SharedFeatureIdIndexedSets const& other) const {
    return SharedFeatureIdSet(Intersect(GetUnion(), other.GetUnion()));
}

FeatureIdSet SharedFeatureIdIndexedSets::GetUnion() const {
    FeatureIdSet all;
    if (sets_)
        for (auto const& set : *sets_) all.insert(set.GetFeatures().begin(), set.GetFeatures().end());
    return all;
}

}  // namespace drv
