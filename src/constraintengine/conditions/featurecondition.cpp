#include "constraintengine/conditions/featurecondition.h"

#include "constraintengine/engine/constraintengine.h"
#include "constraintengine/engine/constraintenginehost.h"
#include "datamodel/attributes/optionvalue.h"

namespace drv {

void TestedFeature::Initialize(ConstraintEngineMkII& engine) {
    if (!feature_->IsAtJobLevel()) engine.GetHost().RegisterConstrainableFeature(feature_);
}
void TestedFeature::Specialize(ConstraintMkII* constraint, SharedPtr<FeatureInfo> const& info) {
    info_ = info;
    info_->AddParticipatingConstraint(constraint);
}

bool TestedFeature::IsSetting(FeatureIdWithContext const& path) const {
    return info_ ? info_->GetFeatureIdWithContext() == path : feature_->IsRepresented(path);
}

FeatureInfo::Value TestedFeature::GetValueToCompare() const {
    if (info_->IsCurrentSpecified()) return info_->GetCurrentValue();
    return MakeShared<OptionValue>();
}

bool TestedFeature::operator==(TestedFeature const& other) const {
    if (info_ && other.info_)
        return info_->GetFeatureIdWithContext() == other.info_->GetFeatureIdWithContext();
    return feature_ == other.feature_;
}

bool FeatureCondition::DoesFeatureParticipate(FeatureIdWithContext const& path) const {
    return GetConstrainableFeature().IsRepresented(path);
}
bool FeatureCondition::IsAnySetting(FeatureIdWithContext const& path) const {
    return std::any_of(features_.begin(), features_.end(),
                       [&path](TestedFeature const& feature) { return feature.IsSetting(path); });
}
bool FeatureCondition::DoesContextParticipate(FeatureIdWithContext const& path) const {
    return std::any_of(features_.begin(), features_.end(), [&path](TestedFeature const& feature) {
        return feature.GetConstrainableFeature().IsContextInvolved(path);
    });
}
void FeatureCondition::GetParticipatingFeatureIds(std::vector<FeatureId>& features) const {
    for (TestedFeature const& feature : features_)
        features.push_back(feature.GetConstrainableFeature().GetFeatureId());
}
bool FeatureCondition::CanCapabilityConstraintIncludeThisCondition(ConstraintEngineMkII& engine) const {
    return std::all_of(features_.begin(), features_.end(), [&engine](TestedFeature const& feature) {
        return engine.GetHost().IsNotStatusFeature(feature.GetConstrainableFeature().GetFeatureId());
    });
}
void FeatureCondition::GetRepresentedFeatures(RepresentedFeatures& represented,
                                              FeatureInfoLists& lists) const {
    for (TestedFeature const& feature : features_)
        lists.push_back(&represented.Find(feature.GetConstrainableFeature()));
}

void FeatureCondition::Initialize(ConstraintEngineMkII* engine) {
    IConditionMkII::Initialize(engine);
    for (TestedFeature& feature : features_) feature.Initialize(*engine);
}
void FeatureCondition::Specialize(ConstraintMkII* constraint, FeatureInfos const& features, unsigned& index,
                                  bool) {
    for (TestedFeature& feature : features_) feature.Specialize(constraint, features[index++]);
}

bool FeatureCondition::DoesConditionReferenceUnsupportedFeatures() const {
    return !std::all_of(features_.begin(), features_.end(),
                        [](TestedFeature const& feature) { return feature->IsSupported(); });
}
bool FeatureCondition::AreFeaturesApplicable() const {
    return std::all_of(features_.begin(), features_.end(), [](TestedFeature const& feature) {
        return feature->AreConstraintsAllowed() && feature->IsApplicable();
    });
}
IConditionMkII::ValueChangeEnum FeatureCondition::IsValueChanged() const {
    auto const changed = std::count_if(features_.begin(), features_.end(), [](TestedFeature const& feature) {
        return feature->IsValueChanged();
    });
    if (changed == 0) return kUnchanged;
    return static_cast<std::size_t>(changed) == features_.size() ? kChanged : kPartlyChanged;
}

FeaturePriority FeatureCondition::GetLowestNaturalPriority() const { return Feature()->GetNaturalPriority(); }
FeaturePriority FeatureCondition::GetLowestPriority() const { return Feature()->GetAssignedPriority(); }

void FeatureCondition::ClearCachedFeatureAndValueStates(ConstraintMkII const* constraint,
                                                        bool unlessInForce) {
    for (TestedFeature const& feature : features_) feature->RemoveConstraintMarks(constraint, unlessInForce);
}

bool FeatureCondition::IsEqual(IConditionMkII const& other) const {
    return GetDerivedClassEnum() == other.GetDerivedClassEnum() &&
           features_ == static_cast<FeatureCondition const&>(other).features_;
}

}  // namespace drv
