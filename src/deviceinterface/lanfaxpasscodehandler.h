// Some printers keep their fax address book behind a passcode, which the user is asked for then. For the
// models that may do so, this handler asks the printer as soon as the model has a default for that question.
// The device interface owns it.
#pragma once

#include "base/ckstring.h"
#include "base/observer.h"
#include "datamodel/datamodeldll/services/datasource.h"

namespace drv {

class ListOfFeaturesRef;
class ProductData;

class LanFaxPasscodeHandler final : public DataSource, public IObserver {
public:
    // Without an address, as that of a printer that is off, nobody is asked and there is no passcode.
    LanFaxPasscodeHandler(ProductData const& product, CKString address);

    void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override;
    void IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) override {
        integrator_ = &integrator;
    }
    void UpdateCurrentSettings(FeatureServices&) override {}

    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    void SetLanFaxPassCodeState(ListOfFeaturesRef const& defaults) const;

    ProductData const& product_;
    CKString const address_;
    DataModelObserverInterfaces* observers_ = nullptr;
    SourceDataIntegratorInterfaces* integrator_ = nullptr;
};

}  // namespace drv
