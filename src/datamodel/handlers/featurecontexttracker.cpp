#include "datamodel/handlers/featurecontexttracker.h"

#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/datamodeldll/services/sourcedataintegrator.h"
#include "datamodel/featureref/listfeaturerefs.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

void FeatureContextTracker::RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) {
    observers.RegisterObserver(*this, SETTINGS_CAPABILITIES, FeatureIdWithContext(kAnyFeature),
                               FEAT_CHANGE_SUPPORTED_FEATURES_CHANGED,
                               OBSERVER_PRIORITY_FEATURES_SUPPORTED_SYNC);
}

void FeatureContextTracker::IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) {
    capabilities_ = &integrator.GetCapabilitiesIntegrator();
}

void FeatureContextTracker::ProcessNotification(INotification const& notification, unsigned) {
    ForEachFeatureChange(notification, [this](FeatureChangeNotification const& change) {
        if (change.GetSettingsInstanceId() != SETTINGS_CAPABILITIES) return;
        FeatureIdWithContext context;
        FeatureIdWithContext(change.GetSettingIdWithContext()).GetCopyWithZeroedListOfValueItemIds(context);
        while (!context.IsFeatJob() && !context.GetFeatureId().IsContextParentFeature())
            context = *context.GetContext();
        if (context.NamesListItem()) {
            SharedPtr<ListOfValuesItemId> item;
            context = FeatureIdWithContext(*context.GetWithoutLeafListOfValuesItemId(item));
        }
        contexts_.insert(context);
        answers_.clear();
    });
}

std::vector<FeatureIdWithContext const*> const& FeatureContextTracker::FindContexts(
    FeatureId const& feature) const {
    auto const [answer, isNew] = answers_.try_emplace(feature);
    if (isNew)
        for (auto const& context : contexts_)
            if (feature.GetFeatureEnum() == kAnyFeature ||
                (!context.Contains(feature) && capabilities_->IsSupported(context, feature)))
                answer->second.push_back(&context);
    return answer->second;
}

void FeatureContextTracker::GetAllSupportedContextsForFeature(
    FeatureId const& feature, std::vector<FeatureIdWithContext>& contexts) const {
    contexts.clear();
    for (auto const* const context : FindContexts(feature)) {
        contexts.push_back(*context);
        if (context->IsListOfValuesOfListOfAttributes())
            contexts.back().PushListOfValuesItemId(ListOfValuesItemId(0));
    }
}

void FeatureContextTracker::GetAllContextsForFeature(FeatureId const& feature,
                                                     std::vector<FeatureIdWithContext>& contexts) const {
    contexts.clear();
    for (auto const* const context : FindContexts(feature)) AppendExpanded(*context, contexts);
}

void FeatureContextTracker::AppendExpanded(FeatureIdWithContext const& context,
                                           std::vector<FeatureIdWithContext>& out) const {
    unsigned const numberOfLists = context.GetNumberOfListOfValuesOfListOfAttributes();
    if (numberOfLists == 0) return out.push_back(context);
    if (numberOfLists > 1 || !services_) return;
    FeatureIdWithContext list, rest;
    SharedPtr<ListOfValuesItemId> item;
    context.SplitAtListOfValuesOfListOfAttributes(0, list, rest, item);
    auto const size = services_->GetListOfValues(list).GetNumItems();
    for (std::uint32_t i = 0; i < size; ++i) {
        out.push_back(list);
        out.back().PushListOfValuesItemId(ListOfValuesItemId(i)).PushSettingIdWithContext(rest);
    }
}

}  // namespace drv
