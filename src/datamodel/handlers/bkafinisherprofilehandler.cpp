#include "datamodel/handlers/bkafinisherprofilehandler.h"

#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/datamodeldll/services/sourcedataintegrator.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/featureref/listfeaturerefs.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kProfiles = FeatureNamed("kdrv-installable-finishing-profiles");
constexpr tagFeatureEnum kConnection = FeatureNamed("kdrv-device-connection");

FeatureIdWithContext GetTemplates() {
    return {FeatureNamed("finishings-col"), FeatureNamed("finishing-template")};
}

bool IsConnected(FeatureServices& services) {
    switch (services.GetOptionFeature(kConnection).GetValue().GetValueEnum()) {
        case ValueNamed(kConnection, "device-connection-connected"):
        case ValueNamed(kConnection, "device-connection-connected-with-data"):
            return true;
        default:
            return false;
    }
}

}  // namespace

void BKAFinisherProfileHandler::RegisterForIntegrateSourceDataChanges(
    DataModelObserverInterfaces& observers) {
    for (FeatureChangeEnum const change : {FEAT_CHANGE_SUPPORTED_CHANGED, FEAT_CHANGE_VALUE_CHANGED})
        observers.RegisterObserver(*this, SETTINGS_CAPABILITIES, GetTemplates(), change,
                                   OBSERVER_PRIORITY_FEATURES_SUPPORTED_SYNC);
}
void BKAFinisherProfileHandler::ProcessNotification(INotification const& notification, unsigned) {
    bool hasSupportChanged = false, haveTemplatesChanged = false;
    ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
        (change.GetFeatureChangeId() == FEAT_CHANGE_SUPPORTED_CHANGED ? hasSupportChanged
                                                                      : haveTemplatesChanged) = true;
    });
    if (!capabilities_) return;
    if (hasSupportChanged && capabilities_->IsSupported(GetTemplates())) {
        FeatureIdWithContext const job;
        capabilities_->AddSupportedFeature(job, kProfiles, kMergeItems);
        capabilities_->AddUserDefinableFeature(job, kProfiles, kMergeItems);
    }
    // While the model starts there are no settings yet, and no connection to the printer.
    if (haveTemplatesChanged && services_ && IsConnected(*services_)) UpdateProfiles();
}

void BKAFinisherProfileHandler::UpdateProfiles() {
    FeatureIdWithContext const path(kProfiles);
    ListOfValuesRef profiles = services_->GetListOfValues(path);
    std::vector<ValueId> old;
    for (unsigned i = 0, size = static_cast<unsigned>(profiles.GetNumItems()); i < size; ++i)
        old.push_back(profiles.GetOptionFeature(i).GetValue());
    if (old.size() > 1) capabilities_->RemoveOptionsCapability(path, old);

    std::vector<ValueId> templates;
    capabilities_->GetSupportedValueIds(GetTemplates(), templates);
    MassSet massSet(*services_);
    profiles.DeleteAllItems();
    for (ValueId const& finishing : templates)
        profiles.CreateOptionFeature().SetValue(
            capabilities_->DefineValue(kProfiles, finishing.GetValueName(), kUnspecified, nullptr));
    massSet.Close();
}

}  // namespace drv
