/*
 * Puts three job settings and a web link into the model. IntegrateSourceData declares the settings
 * as supported and required and gives them their defaults, and UpdateCurrentSettings writes the
 * same values into the current settings. The link takes another way: it is kept in a member,
 * because it can be set before there are current settings. A new link, new current settings and a
 * notification all end in UpdateWebLink, which brings the setting in line with the member.
 */
#include "datamodel/restrictions/cbrdatasource.h"

#include "base/environment.h"
#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/datamodeldll/services/sourcedataintegrator.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/featureref/listfeaturerefs.h"
#include "datamodel/notifications/notification.h"
#include "datamodel/transactions/transactionmanager.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kOperations = FeatureNamed("operations");
constexpr tagValueEnum kPrintJob = ValueNamed(kOperations, "2");
constexpr tagFeatureEnum kUserRestricted = FeatureNamed("kdrv-cbr-user-restricted");
constexpr tagFeatureEnum kTimeRestricted = FeatureNamed("kdrv-cbr-time-restricted");
constexpr tagFeatureEnum kApplication = FeatureNamed("creator-name-pdl");
constexpr tagFeatureEnum kWebLink = FeatureNamed("web-link-user-restrictions");

void SetValues(ListOfFeaturesRef const& settings) {
    settings.GetOptionFeature(kOperations).SetValue(ValueId(kPrintJob));
    settings.GetBooleanFeature(kUserRestricted).SetValue(true);
    settings.GetBooleanFeature(kTimeRestricted).SetValue(true);
}

}  // namespace

void CbrDataSource::IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) {
    ICapabilitiesIntegrator& capabilities = integrator.GetCapabilitiesIntegrator();
    FeatureIdWithContext const job;
    capabilities.AddListOfFeaturesSupportedCapability(job, {kOperations, kUserRestricted, kTimeRestricted},
                                                      kMergeItems);
    capabilities.AddListOfFeaturesRequiredCapability(job, {kUserRestricted, kTimeRestricted}, kMergeItems);
    capabilities.AddOptionsCapability(kOperations, {ValueId(kPrintJob)}, kMergeItems);
    SetValues(integrator.GetDefaultSettings());
}

void CbrDataSource::RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) {
    observers.RegisterObserver(*this, SETTINGS_CURRENT, FeatureIdWithContext(kWebLink),
                               FEAT_CHANGE_VALUE_CHANGED, OBSERVER_PRIORITY_FEATURE_DEFAULT);
}

void CbrDataSource::UpdateCurrentSettings(FeatureServices& services) {
    services_ = &services;
    SetValues(services.GetFeatures());
    UpdateWebLink();
}

void CbrDataSource::SetWebLinkUserRestrictions(CKString const& link) {
    webLink_ = link;
    UpdateWebLink();
}

void CbrDataSource::UpdateWebLink() {
    // Until UpdateCurrentSettings has run, the link only waits in webLink_; that call then writes
    // it.
    if (!services_) return;
    auto link = services_->GetStringFeature(kWebLink);
    CKString present;
    if (link.IsSpecified()) link.GetValue(present);
    // An unspecified setting reads as empty, so it equals an empty link. Stopping here also ends
    // the round in which this object's own write is reported back to it as a change.
    if (present == webLink_) return;
    TransactionRef const transaction = services_->GetOpenDeviceTransactionRef();
    // No link means an unspecified setting, not a specified empty string.
    if (webLink_.IsEmpty())
        link.SetIsSpecified(false);
    else
        link.SetValue(webLink_);
}

ValueId CbrDataSource::GetCallingApplicationValueId() {
    CKString const name = Application::GetCallingApplicationFilenameWithoutExtension();
    // The setting needs a value even when no file name can be had, so that lists of applications
    // can be compared with it.
    if (name.IsEmpty()) return ValueNamed(kApplication, "unknown-application");
    return ValueId::GetValueIdForStringValue(kApplication, name);
}

}  // namespace drv
