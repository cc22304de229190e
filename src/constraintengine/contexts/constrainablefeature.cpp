#include "constraintengine/contexts/constrainablefeature.h"

#include "constraintengine/engine/constraintengine.h"
#include "constraintengine/engine/constraintenginehost.h"

namespace drv {

ConstrainableFeature::ConstrainableFeature(FeatureId const& feature)
    : ConstrainableFeature(feature, ContextSet::Job()) {}
ConstrainableFeature::ConstrainableFeature(FeatureIdWithContext const& path)
    : ConstrainableFeature(path.GetFeatureId(), *path.GetContext()) {}
ConstrainableFeature::ConstrainableFeature(FeatureId const& feature, FeatureIdWithContext const& context)
    : feature_(feature) {
    contexts_.Add(context);
}
ConstrainableFeature::ConstrainableFeature(FeatureId const& feature, ContextSet const& contexts,
                                           tagSetIncludeOrExcludeEnum includeOrExclude)
    : feature_(feature), contexts_(contexts), includeOrExclude_(includeOrExclude) {}

bool ConstrainableFeature::IsRepresented(FeatureIdWithContext const& path) const {
    return path.GetFeatureId() == feature_ &&
           contexts_.Contains(*path.GetContext()) == (includeOrExclude_ == SET_INCLUDE);
}

bool ConstrainableFeature::IsContextInvolved(FeatureIdWithContext const& path) const {
    return includeOrExclude_ == SET_EXCLUDE ||
           std::any_of(contexts_.begin(), contexts_.end(),
                       [&path](auto const& context) { return context->StartsWith(path); });
}

void ConstrainableFeature::GetAllRepresentedFeatures(std::vector<SharedPtr<FeatureInfo>>& features) const {
    IConstraintEngineMkIIHost& host = engine_->GetHost();
    auto const append = [&](FeatureIdWithContext const& path) {
        if (auto const feature = host.GetFeatureInfo(path, true)) features.push_back(feature);
    };

    std::optional<std::vector<FeatureIdWithContext>> existing;
    for (auto const& context : contexts_) {
        FeatureIdWithContext path(*context, feature_);
        if (!context->ContainsListOfValuesOfListOfAttributes()) {
            append(path);
            continue;
        }
        path.EnsureParentListOfValuesHaveItemIds();
        append(path);
        if (!existing) host.GetAllContextsForFeature(feature_, existing.emplace());
        for (FeatureIdWithContext const& each : *existing)
            if (each.ContainsNonZeroListOfValuesItemId() && each.IsEqualIgnoringListOfValuesItemIds(*context))
                append(FeatureIdWithContext(each, feature_));
    }
}

bool ConstrainableFeature::operator==(ConstrainableFeature const& other) const {
    return feature_ == other.feature_ && includeOrExclude_ == other.includeOrExclude_ &&
           contexts_ == other.contexts_;
}
bool ConstrainableFeature::operator<(ConstrainableFeature const& other) const {
    if (!(feature_ == other.feature_)) return feature_ < other.feature_;
    if (includeOrExclude_ != other.includeOrExclude_) return includeOrExclude_ < other.includeOrExclude_;
    return !(contexts_ == other.contexts_) && contexts_ < other.contexts_;
}

}  // namespace drv
