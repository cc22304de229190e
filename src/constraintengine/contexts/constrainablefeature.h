// What a condition tests: a feature, and the places in which it counts. One stated condition so stands for
// the same feature at job level, on every special page and in every item of a list.
//
// The engine's host keeps one object for all equal constrainable features; conditions share it.
#pragma once

#include <unordered_map>

#include "constraintengine/constraintids.h"
#include "constraintengine/contexts/contextset.h"

namespace drv {

class FeatureInfo;
class IConstraintEngineMkIIHost;

using FeatureInfos = SmallVector<SharedPtr<FeatureInfo>, 4>;

// That a list of collections has got, and that needs constraints.
struct NewListItem {
    FeatureIdWithContext list;
    std::uint32_t index;

    bool operator==(NewListItem const&) const = default;
};

class ConstrainableFeature {
public:
    ConstrainableFeature() = default;  // stands for nothing
    // At job level.
    ConstrainableFeature(tagFeatureEnum feature) : ConstrainableFeature(FeatureId(feature)) {}
    ConstrainableFeature(FeatureId const& feature);
    // In the place that the path names, such as {kMediaCollection, kMediaType}.
    ConstrainableFeature(FeatureIdWithContext const& path);
    ConstrainableFeature(std::initializer_list<FeatureId> path)
        : ConstrainableFeature(FeatureIdWithContext(path)) {}
    ConstrainableFeature(FeatureId const& feature, FeatureIdWithContext const& context);
    // In the places of the set, or with SET_EXCLUDE in all others.
    ConstrainableFeature(FeatureId const& feature, ContextSet const& contexts,
                         tagSetIncludeOrExcludeEnum includeOrExclude = SET_INCLUDE);

    // A copy; for a feature at job level the one that the thread keeps for all conditions.
    SharedPtr<ConstrainableFeature> Share() const;

    FeatureId const& GetFeatureId() const noexcept { return feature_; }
    tagSetIncludeOrExcludeEnum GetIncludeOrExcludeEnum() const noexcept { return includeOrExclude_; }
    ContextSetIterator GetContextSetIterator() const noexcept { return contexts_.GetIterator(); }
    std::size_t GetNumberOfContexts() const noexcept { return contexts_.GetSize(); }

    bool IsAtJobLevel() const;                                   // and nowhere else
    bool IsRepresented(FeatureIdWithContext const& path) const;  // the setting is one that this stands for
    bool IsContextInvolved(FeatureIdWithContext const& path) const;  // a place lies at the path or below it
    // Appends the state of every setting that this stands for, made when there is none. A feature inside a
    // list of collections has one for item 0, which speaks for all of them, and one for each further item.
    // For a new item there is one for each place: in that item if the place lies in its list.
    void GetAllRepresentedFeatures(IConstraintEngineMkIIHost& host, std::optional<NewListItem> const& newItem,
                                   FeatureInfos& features) const;
    void Dump() const {}

    bool operator==(ConstrainableFeature const& other) const;
    bool operator<(ConstrainableFeature const& other) const;

private:
    FeatureId feature_;
    ContextSet contexts_;
    tagSetIncludeOrExcludeEnum includeOrExclude_ = SET_INCLUDE;
};

// The settings that features stand for, found once for all constraints that are made together.
class RepresentedFeatures {
public:
    explicit RepresentedFeatures(IConstraintEngineMkIIHost& host) noexcept : host_(host) {}

    void SetNewItem(NewListItem const& item);  // from now on those that count for it
    FeatureInfos const& Find(ConstrainableFeature const& feature);

private:
    IConstraintEngineMkIIHost& host_;
    std::optional<NewListItem> newItem_;
    std::unordered_map<ConstrainableFeature const*, FeatureInfos> found_;
};

}  // namespace drv
