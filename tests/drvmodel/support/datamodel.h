// A data model for tests, with a printer that the test describes. It is made as a host makes it.
#pragma once

#include <functional>

#include "base/product.h"
#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/manager/datamodelmanager.h"
#include "datamodel/datamodeldll/services/datasource.h"
#include "datamodel/featureref/listfeaturerefs.h"

namespace drv {

class TestPrinter final : public DataSource {
public:
    // Both functions do nothing until a test replaces them. They must not be left empty, since
    // calling an empty std::function throws.
    std::function<void(SourceDataIntegratorInterfaces&)> integrate = [](auto&) {};
    std::function<void(FeatureServices&)> update = [](auto&) {};

    void IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) override { integrate(integrator); }
    void UpdateCurrentSettings(FeatureServices& services) override { update(services); }
};

// States members and values shortly:
//   Capabilities(integrator).Add(kCopies, RangeOfInteger(1, 99)).Add(kSides, {kOneSided, kTwoSided});
class Capabilities {
public:
    // Keeps a reference to the capabilities integrator, so the object must not outlive it. Without
    // a collection the members are added at the top, under the empty path.
    explicit Capabilities(SourceDataIntegratorInterfaces& integrator, FeatureIdWithContext collection = {})
        : integrator_(integrator.GetCapabilitiesIntegrator()), collection_(std::move(collection)) {}

    Capabilities& Add(tagFeatureEnum member) {
        integrator_.AddSupportedFeature(collection_, member, kMergeItems);
        return *this;
    }
    Capabilities& Add(tagFeatureEnum member, std::initializer_list<tagValueEnum> values) {
        Add(member);
        // Members are merged with those already there, but values are replaced: after {kOneSided},
        // a second call with {kTwoSided} asks for the latter alone.
        integrator_.AddOptionsCapability({collection_, member}, {values.begin(), values.end()},
                                         kReplaceItems);
        return *this;
    }
    Capabilities& Add(tagFeatureEnum member, RangeOfInteger const& range) {
        Add(member);
        integrator_.AddIntegerRangeCapability({collection_, member}, range);
        return *this;
    }
    // Marks the member as required without adding it as a supported one, which remains the task of
    // Add.
    Capabilities& Require(tagFeatureEnum member) {
        integrator_.AddRequiredFeature(collection_, member, kMergeItems);
        return *this;
    }

private:
    ICapabilitiesIntegrator& integrator_;
    FeatureIdWithContext collection_;
};

// Owns the texts and the printer that its manager works with. They are declared before the manager
// because it is built with the texts, and services comes last because it is taken from the
// manager.
class DataModel {
public:
    using Integrate = std::function<void(SourceDataIntegratorInterfaces&)>;
    // Without handlers only what the test states is in the model.
    enum Handlers { kWithHandlers, kWithoutHandlers };

    explicit DataModel(Integrate integrate, ApplicationFeatureServicesBase* host = nullptr,
                       bool isPassive = false)
        : DataModel(std::move(integrate), kWithHandlers, host, isPassive) {}
    DataModel(Integrate integrate, Handlers handlers, ApplicationFeatureServicesBase* host = nullptr,
              bool isPassive = false)
        : manager(DM_MODE_DOC_AND_DEVICE, {}, texts_, host, false, isPassive) {
        // Has to happen before the model is populated, or the printer would still have the
        // function that does nothing.
        printer_.integrate = std::move(integrate);
        sources.push_back(&printer_);
        manager.PopulateFromSourceData(sources, handlers == kWithHandlers);
    }

private:
    ProductStringLoader texts_{ProductData()};
    TestPrinter printer_;

public:
    std::vector<DataSource*> sources;
    DataModelManager manager;
    FeatureServices& services = manager.GetFeatureServices();
};

// Joins the names in the order in which the integrator gives them, as in "one-sided, two-sided".
// The separator goes before each name but the first, and a setting without values gives an empty
// text.
inline std::string GetSupportedNames(DataModel& model, FeatureIdWithContext const& setting) {
    std::vector<ValueId> values;
    model.manager.GetCapabilitiesIntegrator().GetSupportedValueIds(setting, values);
    std::string names;
    for (ValueId const& value : values) names += (names.empty() ? "" : ", ") + value.GetValueName().ToUtf8();
    return names;
}

}  // namespace drv
