// Sets of features, such as the members that a collection supports. They are shared by handle, so that asking
// for one copies nothing: who wants to change a set that others hold takes a deep copy first.
#pragma once

#include <set>
#include <vector>

#include "datamodel/attributes/attributeid.h"

namespace drv {

// Orders features and handles on them by number, so that a set can be asked for a feature as it stands.
struct FeatureIdLessComparison {
    using is_transparent = void;

    template <class Left, class Right>
    bool operator()(Left const& left, Right const& right) const noexcept {
        return Feature(left) < Feature(right);
    }

private:
    static FeatureId const& Feature(FeatureId const& feature) noexcept { return feature; }
    static FeatureId const& Feature(SharedPtr<FeatureId const> const& feature) noexcept { return *feature; }
};

using FeatureIdSet = std::set<SharedPtr<FeatureId const>, FeatureIdLessComparison>;

class SharedFeatureIdSet {
public:
    SharedFeatureIdSet() : SharedFeatureIdSet(FeatureIdSet()) {}
    explicit SharedFeatureIdSet(FeatureIdSet features)
        : features_(MakeShared<FeatureIdSet>(std::move(features))) {}
    static SharedFeatureIdSet CreateDeepCopy(SharedFeatureIdSet const& other) {
        return SharedFeatureIdSet(other.GetFeatures());
    }

    FeatureIdSet& GetFeatures() noexcept { return *features_; }
    FeatureIdSet const& GetFeatures() const noexcept { return *features_; }
    bool IsEmpty() const noexcept { return features_->empty(); }
    std::size_t GetSize() const noexcept { return features_->size(); }
    bool IsFeatureIdInSet(FeatureId const& feature) const {
        return features_->find(feature) != features_->end();
    }
    SharedFeatureIdSet GetIntersection(SharedFeatureIdSet const& other) const;

    bool operator==(SharedFeatureIdSet const& other) const;
    bool operator<(SharedFeatureIdSet const& other) const;

private:
    SharedPtr<FeatureIdSet> features_;
};

// One set for each place that contributes to a list of features.
class SharedFeatureIdIndexedSets {
public:
    SharedFeatureIdIndexedSets() = default;  // without a vector
    explicit SharedFeatureIdIndexedSets(SharedFeatureIdSet const& set) : sets_(MakeShared<Sets>(Sets{set})) {}
    static SharedFeatureIdIndexedSets CreateDeepCopy(SharedFeatureIdIndexedSets const& other);

    bool IsVectorMemberInitialized() const noexcept { return static_cast<bool>(sets_); }
    std::vector<SharedFeatureIdSet>& GetOrCreateVectorOfSharedFeatureIdSet();
    std::size_t GetNumSharedFeatureIdSets() const noexcept { return sets_ ? sets_->size() : 0; }
    // Set 0 when there is no such set. There must be one at least.
    SharedFeatureIdSet const& GetSharedFeatureIdSetRef(std::size_t index) const;
    SharedFeatureIdSet& GetSharedFeatureIdSetRef(std::size_t index) {
        return const_cast<SharedFeatureIdSet&>(std::as_const(*this).GetSharedFeatureIdSetRef(index));
    }
    void SetSharedFeatureIdSet(SharedFeatureIdSet set, std::size_t index);  // fills gaps with empty sets

    bool AreAllEmpty() const noexcept { return GetTotalSize() == 0; }
    std::size_t GetTotalSize() const noexcept;
    bool IsFeatureIdInAnySet(FeatureId const& feature) const;
    SharedFeatureIdSet GetIntersection(SharedFeatureIdIndexedSets const& other) const;  // of the two unions

private:
    using Sets = std::vector<SharedFeatureIdSet>;

    FeatureIdSet GetUnion() const;

    SharedPtr<Sets> sets_;
};

}  // namespace drv
