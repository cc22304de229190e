#include "constraintengine/contexts/constrainablefeature.h"

#include "constraintengine/engine/constraintenginehost.h"
#include "datamodel/datamodeldll/identifiers/perthreadstorage.h"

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

bool ConstrainableFeature::IsAtJobLevel() const {
    return includeOrExclude_ == SET_INCLUDE && contexts_.GetSize() == 1 && (*contexts_.begin())->IsFeatJob();
}
SharedPtr<ConstrainableFeature> ConstrainableFeature::Share() const {
    if (!IsAtJobLevel()) return MakeShared<ConstrainableFeature>(*this);
    auto& storage = CoreDllPerThreadStorage::GetCoreDllPerThreadStorageObject();
    auto& shared = storage.GetConstrainableJobFeatures()[feature_.GetFeatureEnum()];
    if (!shared) shared = MakeShared<ConstrainableFeature>(*this);
    return shared;
}

bool ConstrainableFeature::IsRepresented(FeatureIdWithContext const& path) const {
    return path.GetFeatureId() == feature_ &&
           contexts_.Contains(*path.GetContext()) == (includeOrExclude_ == SET_INCLUDE);
}

bool ConstrainableFeature::IsContextInvolved(FeatureIdWithContext const& path) const {
    return includeOrExclude_ == SET_EXCLUDE ||
           std::any_of(contexts_.begin(), contexts_.end(),
                       [&path](auto const& context) { return context->StartsWith(path); });
}

void ConstrainableFeature::GetAllRepresentedFeatures(IConstraintEngineMkIIHost& host,
                                                     std::optional<NewListItem> const& newItem,
                                                     FeatureInfos& features) const {
    for (auto const& context : contexts_) {
        FeatureIdWithContext path(*context, feature_);
        path.EnsureParentListOfValuesHaveItemIds();
        auto const first = host.GetFeatureInfo(path, true);
        if (!first) continue;

        std::uint32_t item = 0, end = 1;
        if (context->GetNumberOfListOfValuesOfListOfAttributes() == 1) {  // items of lists in lists have none
            FeatureIdWithContext list, rest;
            SharedPtr<ListOfValuesItemId> unused;
            path.SplitAtListOfValuesOfListOfAttributes(0, list, rest, unused);
            if (!newItem)
                end = std::max(end, host.GetNumberOfListItems(list));
            else if (newItem->list == list)
                item = newItem->index, end = item + 1;
        }
        if (end == 1) {
            features.push_back(first);
            continue;
        }
        for (; item < end; ++item) {
            path.ChangeLastListOfValuesItemId(ListOfValuesItemId(item));
            features.push_back(host.GetFeatureInfo(path, true));
        }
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

void RepresentedFeatures::SetNewItem(NewListItem const& item) {
    if (newItem_ == item) return;
    newItem_ = item;
    found_.clear();
}
FeatureInfos const& RepresentedFeatures::Find(ConstrainableFeature const& feature) {
    auto const [found, isNew] = found_.try_emplace(&feature);
    if (isNew) feature.GetAllRepresentedFeatures(host_, newItem_, found->second);
    return found->second;
}

}  // namespace drv
