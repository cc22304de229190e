// Which rules an administrator has set at the printer for who may print what, when and from which program.
// The printer's reply becomes constraints, and this tells the user why a value is off. The data model owns
// it, and all calls come on its thread.
#pragma once

#include "datamodel/restrictions/cbrinstance.h"

namespace drv {

class ByteBuffer;
class CbrDataSource;
class DataModelObserverInterfaces;
class FeaturePolicies;
class IConstraintsIntegratorMkII;
class ProductStringLoader;

class CbrServices final : public IConstraintMsgGenerator {
public:
    // All must outlive the services.
    CbrServices(CbrDataSource& dataSource, FeaturePolicies const& policies,
                DataModelObserverInterfaces& observers, ProductStringLoader const& texts);

    // Takes the place of an earlier reply; constraints that this one has made stay. One that can't be read is
    // reported on the standard error stream and changes nothing. `constraints` is null once no more are
    // taken: then the reply only tells people of the restrictions, and restricts nothing before the next
    // start.
    void ImportCbrXmlData(ByteBuffer const& reply, IConstraintsIntegratorMkII* constraints);

    // For a page that sums up all restrictions: names of settings, each with what is restricted and when.
    std::vector<std::pair<CKString, CKString>> GetCbrReportForUi() const;

    CKString GenerateMessage(std::vector<SharedPtr<IConstraintMsgRequest>> const& requests) const override;
    bool IsEqual(IConstraintMsgGenerator const& other) const override { return this == &other; }
    bool LessThan(IConstraintMsgGenerator const& other) const override {
        return GetConstraintMsgType() < other.GetConstraintMsgType();
    }

private:
    CbrDataSource& dataSource_;
    FeaturePolicies const& policies_;
    DataModelObserverInterfaces& observers_;
    ProductStringLoader const& texts_;
    std::tm const now_;  // restrictions don't come and go while a user sets up his job
    CbrList list_;
};

}  // namespace drv
