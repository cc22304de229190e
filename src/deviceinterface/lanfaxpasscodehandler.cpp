#include "deviceinterface/lanfaxpasscodehandler.h"

#include "base/product.h"
#include "communications/commdll/devicememory.h"
#include "communications/commdll/lasterror.h"
#include "communications/commdll/services/faxaddressbook.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/datamodeldll/services/sourcedataintegrator.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/featureref/listfeaturerefs.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kPasscode = FeatureNamed("kdrv-ui-installable-fax-passcode");
constexpr tagValueEnum kEnabled = ValueNamed(kPasscode, "kdrv-ui-fax-passcode-enable");
constexpr tagValueEnum kDisabled = ValueNamed(kPasscode, "kdrv-ui-fax-passcode-disable");
constexpr std::uint32_t kTimeoutMs = 2000;  // the host waits for its model

}  // namespace

LanFaxPasscodeHandler::LanFaxPasscodeHandler(ProductData const& product, CKString address)
    : product_(product), address_(std::move(address)) {}

void LanFaxPasscodeHandler::RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) {
    CKString const id = product_.GetPrinterProductUniqueId();
    if (id != "VAQE" && id != "VSUL") return;
    observers_ = &observers;
    observers.RegisterObserver(*this, SETTINGS_DEFAULT, FeatureIdWithContext(kPasscode),
                               FEAT_CHANGE_VALUE_CHANGED, OBSERVER_PRIORITY_FEATURE_DEFAULT);
}

void LanFaxPasscodeHandler::ProcessNotification(INotification const&, unsigned) {
    // Once, and not for its own change.
    observers_->UnregisterObserver(*this, SETTINGS_DEFAULT, FeatureIdWithContext(kPasscode),
                                   FEAT_CHANGE_VALUE_CHANGED, OBSERVER_PRIORITY_FEATURE_DEFAULT);
    SetLanFaxPassCodeState(integrator_->GetDefaultSettings());
}

void LanFaxPasscodeHandler::SetLanFaxPassCodeState(ListOfFeaturesRef const& defaults) const {
    DeviceMemory failures(u"LastFailedFaxAddressBook");
    auto& errors = CErrorMap::GetInstance();
    errors.SetErrorCode(0);
    KFernhollow addressBook(failures.HasFailedRecently(address_) ? CKString() : address_, true, kTimeoutMs);
    bool const isRequired = addressBook.IsReady() && addressBook.IsPasswordRequired();
    if (errors.HasTimedOut()) failures.KeepFailure(address_);
    defaults.GetOptionFeature(kPasscode).SetValue(ValueId(isRequired ? kEnabled : kDisabled));
}

}  // namespace drv
