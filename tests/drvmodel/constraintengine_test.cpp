// The constraint engine at work on a small model.
#include "constraintengine/engine/constraintengine.h"

#include <gtest/gtest.h>

#include "support/memoryhost.h"
#include "support/newfeature.h"

inline namespace drv {

namespace {

constexpr tagValueEnum kA{5002}, kB{5003}, kC{5004};

FeatureInfo::Value Option(tagValueEnum value) { return MakeShared<OptionValue>(ValueId(value)); }

// A model with three settings, the strongest first. Each can be A, B or C, and is A.
struct ConstraintEngineTest : testing::Test {
    FeatureId const strong = NewFeature{.name = "strong"}.Create();
    FeatureId const middle = NewFeature{.name = "middle"}.Create();
    FeatureId const weak = NewFeature{.name = "weak"}.Create();
    SharedPtr<MemoryHost> host{new MemoryHost};
    ConstraintEngineMkII engine{host};

    ConstraintEngineTest() {
        for (FeatureId const& feature : {strong, middle, weak})
            (*host)[FeatureIdWithContext(feature)] = {
                .value = Option(kA), .defaultValue = Option(kA), .supportedValues = {kA, kB, kC}};
        engine.SetFeatureOrder(
            {FeatureIdWithContext(strong), FeatureIdWithContext(middle), FeatureIdWithContext(weak)});
    }

    void State(Condition const& trigger, Condition const& target, ConstraintMkIIOptions const& options = {}) {
        engine.AddConstraintDefinition(MakeShared<ConstraintMkIIDefinition>(trigger, target, options));
    }
    void Change(FeatureId const& feature, tagValueEnum value) {
        host->Change(FeatureIdWithContext(feature), Option(value));
        host->Settle();
    }
    tagValueEnum Get(FeatureId const& feature) {
        auto const& value = (*host)[FeatureIdWithContext(feature)].value;
        return static_cast<OptionValue const&>(*value).GetValueIdValueIncludeUnspecified().GetValueEnum();
    }
};

}  // namespace

TEST_F(ConstraintEngineTest, ARestrictionHoldsTheWeakerSettingWhileItsTriggerHolds) {
    State({strong, EQUAL_TO, kB}, {weak, EQUAL_TO, kC});
    engine.Initialize();
    Change(weak, kB);
    Change(strong, kB);
    EXPECT_EQ(Get(weak), kC);
    Change(strong, kA);
    EXPECT_EQ(Get(weak), kB) << "as the user left it";
    Change(strong, kB);
    Change(weak, kB);
    EXPECT_EQ(Get(weak), kB) << "the latest choice is the stronger one";
    EXPECT_EQ(Get(strong), kA);
}

}  // namespace drv
