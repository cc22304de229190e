/*
 * Writes the percentage for automatic scaling whenever the scaling mode, one of the two sizes or a
 * side of them changes. ProcessNotification decides whether a scale is wanted and can be told, and
 * CalculateAutoScale works it out from the sides. No result is kept here, so each call reads the
 * current settings afresh.
 */
#include "datamodel/handlers/updatescalevaluehandler.h"

#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/handlers/mediasizes.h"
#include "datamodel/notifications/observersubject.h"

namespace drv {

namespace {

constexpr int kFullSize = 100;

// Leads from the option to the media size beside it, and there to any member, so that one path
// covers width and length.
FeatureIdWithContext GetAnySide(FeatureIdWithContext const& option) {
    return option.GetContext()->PushFeature(kMediaSize).PushFeature(kAnyFeature);
}

// To the nearest whole number.
std::int64_t GetPercentage(Dimension part, Dimension whole) {
    // Adding half of the divisor rounds the result: 210 of 297 gives (21000 + 148) / 297 = 71. The
    // whole must not be zero.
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
    // The sides are watched as well as the options, because they can change while the option stays
    // the same.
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
    Set(services_->GetIntegerFeature(FeatureNamed("kdrv-scaling-fit-to")), CalculateAutoScale());
}

// The sides say more than the names of sizes: not every size has one, and the user may change his own.
int UpdateScaleValueHandler::CalculateAutoScale() const {
    if (!services_) return kFullSize;
    auto const getSides = [this](FeatureIdWithContext const& option) {
        ListOfFeaturesRef const size = services_->GetListOfFeatures({*option.GetContext(), kMediaSize});
        Dimension width, length;
        size.GetDimensionFeature(kWidth).GetValue(width);
        size.GetDimensionFeature(kLength).GetValue(length);
        // The shorter side comes first, so orientation plays no part: 297 x 210 is compared as 210
        // x 297.
        return std::pair(std::min(width, length), std::max(width, length));
    };
    auto const to = getSides(outputSize_), from = getSides(applicationSize_);
    // Testing the shorter sides is enough, since the longer ones are at least as large. This also
    // protects the divisions in GetPercentage.
    if (to.first <= Dimension() || from.first <= Dimension()) return kFullSize;
    // The smaller percentage lets the page fit both ways. From 210 x 297 to 148 x 210 the sides
    // give 70 and 71, so the scale is 70. Larger paper gives more than 100.
    return static_cast<int>(
        std::min(GetPercentage(to.first, from.first), GetPercentage(to.second, from.second)));
}

}  // namespace drv
