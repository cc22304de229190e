// What all conditions on features have in common, whatever they test.
#pragma once

#include "constraintengine/conditions/conditionmkii.h"
#include "constraintengine/contexts/constrainablefeature.h"
#include "constraintengine/state/featureinfo.h"

namespace drv {

// A feature, and once the condition is bound, the state of the setting that it then stands for.
class TestedFeature {
public:
    explicit TestedFeature(ConstrainableFeature const& feature) : feature_(feature.Share()) {}

    void Initialize(ConstraintEngineMkII& engine);  // all conditions share one object for equal features
    void Specialize(ConstraintMkII* constraint, SharedPtr<FeatureInfo> const& info);
    void Unbind() { info_ = nullptr; }

    ConstrainableFeature const& GetConstrainableFeature() const noexcept { return *feature_; }
    SharedPtr<FeatureInfo> const& GetFeatureInfo() const noexcept { return info_; }
    FeatureInfo* operator->() const noexcept { return info_.Get(); }

    // The setting itself; before there is one, any that the feature stands for.
    bool IsSetting(FeatureIdWithContext const& path) const;
    // The current value as a test for another setting: the unspecified option when nothing is set.
    FeatureInfo::Value GetValueToCompare() const;

    bool operator==(TestedFeature const& other) const;

private:
    SharedPtr<ConstrainableFeature> feature_;
    SharedPtr<FeatureInfo> info_;  // null while unbound
};

class FeatureCondition : public IConditionMkII {
public:
    // Of the first feature.
    ConstrainableFeature const& GetConstrainableFeature() const noexcept {
        return Feature().GetConstrainableFeature();
    }
    SharedPtr<FeatureInfo> const& GetFeatureInfo() const noexcept { return Feature().GetFeatureInfo(); }

    bool DoesFeatureParticipate(FeatureIdWithContext const& path) const override;
    bool DoesContextParticipate(FeatureIdWithContext const& path) const final;
    void GetParticipatingFeatureIds(std::vector<FeatureId>& features) const final;
    bool CanCapabilityConstraintIncludeThisCondition(ConstraintEngineMkII& engine) const override;
    void GetRepresentedFeatures(RepresentedFeatures& represented, FeatureInfoLists& lists) const final;
    void Initialize(ConstraintEngineMkII* engine) final;
    void Specialize(ConstraintMkII* constraint, FeatureInfos const& features, unsigned& index,
                    bool isTrigger) override;
    bool DoesConditionReferenceUnsupportedFeatures() const final;
    bool AreFeaturesApplicable() const override;
    ValueChangeEnum IsValueChanged() const override;
    FeaturePriority GetLowestNaturalPriority() const override;
    FeaturePriority GetLowestPriority() const override;
    void ClearCachedFeatureAndValueStates(ConstraintMkII const* constraint, bool unlessInForce) final;
    bool IsEqual(IConditionMkII const& other) const override;

protected:
    FeatureCondition(ConstrainableFeature const& feature, DerivedClassEnum kind) : IConditionMkII(kind) {
        AddFeature(feature);
    }
    void AddFeature(ConstrainableFeature const& feature) { features_.push_back(TestedFeature(feature)); }

    TestedFeature const& Feature() const noexcept { return features_[0]; }
    bool IsAnySetting(FeatureIdWithContext const& path) const;

    template <class Derived>
    static SharedPtr<IConditionMkII> CloneUnbound(Derived const& condition) {
        auto const clone = MakeShared<Derived>(condition);
        for (TestedFeature& feature : clone->features_) feature.Unbind();
        return clone;
    }

    SmallVector<TestedFeature, 1> features_;
};

}  // namespace drv
