// All that the constraint engine sees of the data model. The model implements the pure operations; the
// registries of settings and of constrainable features, and the passes over changed settings, stand here.
#pragma once

#include <map>
#include <set>

#include "constraintengine/contexts/constrainablefeature.h"
#include "constraintengine/contexts/valset.h"
#include "constraintengine/state/featureinfo.h"
#include "datamodel/attributes/ranges.h"

inline namespace drv {

class ConstraintEngineMkII;

class IConstraintEngineMkIIHost {
public:
    using Value = SharedPtr<AttributeValue const>;

    virtual ~IConstraintEngineMkIIHost() = default;

    // Equal constrainable features become one object: the handle is exchanged for the one that is known.
    void RegisterConstrainableFeature(SharedPtr<ConstrainableFeature>& feature) {
        feature = *constrainableFeatures_.insert(feature).first;
    }
    // The state of a setting. Null when there is none, unless it is to be made; and null for kinds of
    // settings that have no state.
    virtual SharedPtr<FeatureInfo> GetFeatureInfo(SettingIdWithContext const& path, bool create) = 0;

    // Answers about a setting.
    virtual bool AreConstraintsInvolvingFeatureAllowed(FeatureIdWithContext const& path) = 0;
    virtual bool IsNotStatusFeature(FeatureId const& feature) = 0;
    virtual bool IsFeatureAccepted(FeatureIdWithContext const& path) = 0;
    virtual bool IsSupported(FeatureIdWithContext const& path) = 0;
    virtual bool IsRequired(FeatureIdWithContext const& path) = 0;
    virtual bool IsUserDefinable(FeatureIdWithContext const& path) = 0;
    virtual bool IsFeatureStateOnly(FeatureIdWithContext const& path) = 0;
    virtual bool IsImmutable(FeatureIdWithContext const& path) = 0;
    virtual unsigned GetNumberOfListItems(FeatureIdWithContext const& path) = 0;
    virtual Value GetCurrentValue(FeatureIdWithContext const& path) = 0;  // null when absent
    virtual Value GetDefaultValue(FeatureIdWithContext const& path) = 0;
    virtual Value GetDefaultValueAsSpecified(FeatureIdWithContext const& path) = 0;
    virtual ValSet GetSupportedValues(FeatureIdWithContext const& path) = 0;
    virtual std::vector<RangeOfInteger> GetIntegerRanges(FeatureIdWithContext const& path) = 0;
    virtual RangeOfDimension GetDimensionRange(FeatureIdWithContext const& path) = 0;
    // The places in which the feature exists now, in the order of their paths.
    virtual void GetAllContextsForFeature(FeatureId const& feature,
                                          std::vector<FeatureIdWithContext>& contexts) = 0;
    // The same setting of the job, for a setting of a special page; else null.
    virtual SharedPtr<FeatureInfo> GetFeatureInfoOutsideCollection(FeatureIdWithContext const& path) = 0;

    // Changes. The constraint's number is for diagnostics.
    virtual void SetValue(FeatureIdWithContext const& path, AttributeValue const& value,
                          std::uint32_t constraintNumber) = 0;
    virtual void SetIsSpecified(FeatureIdWithContext const& path, bool isSpecified,
                                std::uint32_t constraintNumber, bool notify) = 0;
    virtual void SetOptionValues(FeatureIdWithContext const& path, std::vector<ValueId> const& values,
                                 bool replace) = 0;
    virtual void RemoveFeature(FeatureIdWithContext const& path) = 0;
    virtual void AddRequiredFeatureToParent(FeatureIdWithContext const& path) = 0;
    virtual void BeginMassSet() = 0;
    virtual void EndMassSet() = 0;  // delivers the notifications, and may throw

    // Notifications.
    virtual void WatchFeatureInfo(FeatureInfo const& feature) = 0;
    virtual void RequestNotifierPass(ObserverPriorityEnum priority, bool isNew) = 0;
    virtual void PostFeatureChange(SharedPtr<FeatureIdWithContext> const& path, FeatureChangeEnum change) = 0;

private:
    std::set<SharedPtr<ConstrainableFeature>> constrainableFeatures_;
};

}  // namespace drv
