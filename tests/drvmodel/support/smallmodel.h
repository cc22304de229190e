// A model with three settings and an engine for its constraints.
#pragma once

#include <gtest/gtest.h>

#include "datamodel/attributes/newfeature.h"
#include "memoryhost.h"

namespace drv {

constexpr tagValueEnum kA{5010}, kB{5011}, kC{5012};
using Values = std::vector<tagValueEnum>;

inline FeatureInfo::Value Option(tagValueEnum value) { return MakeShared<OptionValue>(ValueId(value)); }

// The strongest setting comes first. Each can be A, B or C, and is A.
struct SmallModel : testing::Test {
    FeatureId const weak = FeatureId::CreateNewFeature({.name = "weak"});
    FeatureId const middle = FeatureId::CreateNewFeature({.name = "middle"});
    FeatureId const strong = FeatureId::CreateNewFeature({.name = "strong"});
    // Must be declared before the engine, which is constructed with it.
    SharedPtr<MemoryHost> host{new MemoryHost};
    ConstraintEngineMkII engine{host};

    SmallModel() {
        std::vector<FeatureIdWithContext> order;
        // Strongest first, as the engine gets its order from this list.
        for (FeatureId const& feature : {strong, middle, weak}) {
            Setting(feature) = {
                .value = Option(kA), .defaultValue = Option(kA), .supportedValues = {kA, kB, kC}};
            order.emplace_back(feature);
        }
        engine.SetFeatureOrder(order);
    }

    MemoryHost::Setting& Setting(FeatureId const& feature) { return (*host)[FeatureIdWithContext(feature)]; }
    // States one more constraint for the engine; those stated before are kept. It changes no value
    // by itself.
    void State(Condition const& trigger, Condition const& target, ConstraintMkIIOptions const& options = {}) {
        engine.AddConstraintDefinition(MakeShared<ConstraintMkIIDefinition>(trigger, target, options));
    }
    // Settles after each single change. A test that wants several changes settled together has to
    // call the host itself.
    void Change(FeatureId const& feature, tagValueEnum value) {
        host->Change(FeatureIdWithContext(feature), Option(value));
        host->Settle();
    }
    // The setting must hold a value, and that of an option, since neither is checked. An
    // unspecified value is read like any other.
    tagValueEnum Get(FeatureIdWithContext const& path) {
        auto const& value = (*host)[path].value;
        return static_cast<OptionValue const&>(*value).GetValueIdValueIncludeUnspecified().GetValueEnum();
    }
    tagValueEnum Get(FeatureId const& feature) { return Get(FeatureIdWithContext(feature)); }
    // Strongest first: a new model gives A, A, A, and without constraints a change of the weak
    // setting to B gives A, A, B.
    std::vector<tagValueEnum> GetAll() { return {Get(strong), Get(middle), Get(weak)}; }
    // One value for each path, in the order given, so a path named twice is answered twice.
    std::vector<tagValueEnum> GetAll(std::vector<FeatureIdWithContext> const& paths) {
        std::vector<tagValueEnum> values;
        for (auto const& path : paths) values.push_back(Get(path));
        return values;
    }
};

}  // namespace drv
