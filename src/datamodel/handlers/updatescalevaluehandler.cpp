#include "datamodel/handlers/updatescalevaluehandler.h"

#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/datamodeldll/services/hostservices.h"
#include "datamodel/handlers/mediasizes.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

constexpr int kFullSize = 100;

FeatureIdWithContext GetAnySide(FeatureIdWithContext const& option) {
    return option.GetContext()->PushFeature(kMediaSize).PushFeature(kAnyFeature);
}

// To the nearest whole number.
std::int64_t GetPercentage(Dimension part, Dimension whole) {
    return (part.GetCount() * 100 + whole.GetCount() / 2) / whole.GetCount();
}

}  // namespace

UpdateScaleValueHandler::UpdateScaleValueHandler(ApplicationFeatureServicesBase* host)
    : host_(host),
      scaling_(kScaling),
      outputSize_(GetOutputSizePath()),
      applicationSize_(GetApplicationSizePath()) {}

void UpdateScaleValueHandler::RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) {
    if (!host_) return;
    // The user may give a size of his own other sides.
    for (auto const& path :
         {scaling_, outputSize_, applicationSize_, GetAnySide(outputSize_), GetAnySide(applicationSize_)})
        observers.RegisterObserver(*this, SETTINGS_CURRENT, path, FEAT_CHANGE_VALUE_CHANGED,
                                   OBSERVER_PRIORITY_FEATURE_SYNC);
}

void UpdateScaleValueHandler::ProcessNotification(INotification const&, unsigned) {
    if (!services_ ||
        services_->GetOptionFeature(scaling_).GetValue().GetValueEnum() != kScaledAutomatically ||
        !IsOneSize(services_->GetOptionFeature(outputSize_).GetValue()) ||
        !IsOneSize(services_->GetOptionFeature(applicationSize_).GetValue()))
        return;
    Set(services_->GetIntegerFeature(FeatureIdWithContext(FeatureNamed("kdrv-scaling-fit-to"))),
        CalculateAutoScale());
}

int UpdateScaleValueHandler::CalculateAutoScale() const {
    if (!host_ || !services_) return kFullSize;
    PageSizeDictionary const& sizes = host_->GetPageSizeDictionary();
    ValueId const output = services_->GetOptionFeature(outputSize_).GetValue();
    ValueId const application = services_->GetOptionFeature(applicationSize_).GetValue();
    if (!sizes.Exists(output) || !sizes.Exists(application)) return kFullSize;
    auto const &to = sizes.GetPageSizeEntryRef(output), &from = sizes.GetPageSizeEntryRef(application);
    if (to.GetWidth() <= Dimension() || from.GetWidth() <= Dimension()) return kFullSize;
    return static_cast<int>(std::min(GetPercentage(to.GetWidth(), from.GetWidth()),
                                     GetPercentage(to.GetLength(), from.GetLength())));
}

}  // namespace drv
