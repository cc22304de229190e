// What a condition tests: a feature, and the places in which it counts. One stated condition so stands for
// the same feature at job level, on every special page and in every item of a list.
//
// The engine's host keeps one object for all equal constrainable features; conditions share it.
#pragma once

#include "constraintengine/constraintids.h"
#include "constraintengine/contexts/contextset.h"

namespace drv {

class ConstraintEngineMkII;
class FeatureInfo;

// That a list of collections has got, and that needs constraints.
struct NewListItem {
    FeatureIdWithContext const& list;
    std::uint32_t index;
};

class ConstrainableFeature {
public:
    ConstrainableFeature() = default;  // stands for nothing
    // At job level.
    ConstrainableFeature(tagFeatureEnum feature) : ConstrainableFeature(FeatureId(feature)) {}
    ConstrainableFeature(FeatureId const& feature);
    // In the place that the path names.
    ConstrainableFeature(FeatureIdWithContext const& path);
    ConstrainableFeature(FeatureId const& feature, FeatureIdWithContext const& context);
    // In the places of the set, or with SET_EXCLUDE in all others.
    ConstrainableFeature(FeatureId const& feature, ContextSet const& contexts,
                         tagSetIncludeOrExcludeEnum includeOrExclude = SET_INCLUDE);

    void Initialize(ConstraintEngineMkII* engine) noexcept { engine_ = engine; }

    FeatureId const& GetFeatureId() const noexcept { return feature_; }
    tagSetIncludeOrExcludeEnum GetIncludeOrExcludeEnum() const noexcept { return includeOrExclude_; }
    ContextSetIterator GetContextSetIterator() const noexcept { return contexts_.GetIterator(); }
    std::size_t GetNumberOfContexts() const noexcept { return contexts_.GetSize(); }

    bool IsRepresented(FeatureIdWithContext const& path) const;  // the setting is one that this stands for
    bool IsContextInvolved(FeatureIdWithContext const& path) const;  // a place lies at the path or below it
    // Appends the state of every setting that this stands for, made when there is none. A feature inside a
    // list of collections has one for item 0, which speaks for all of them, and one for each further item.
    // For a new item there is one for each place: in that item if the place lies in its list.
    void GetAllRepresentedFeatures(std::vector<SharedPtr<FeatureInfo>>& features,
                                   NewListItem const* newItem = nullptr) const;
    void Dump() const {}

    bool operator==(ConstrainableFeature const& other) const;
    bool operator<(ConstrainableFeature const& other) const;

private:
    FeatureId feature_;
    ContextSet contexts_;
    tagSetIncludeOrExcludeEnum includeOrExclude_ = SET_INCLUDE;
    ConstraintEngineMkII* engine_ = nullptr;  // not owned
};

}  // namespace drv
