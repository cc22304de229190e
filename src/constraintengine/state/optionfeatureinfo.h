// The states of settings with options, and of collections.
#pragma once

#include "constraintengine/state/featureinfo.h"

namespace drv {

// What settings with one option and those with several have in common. Tests with one value are tests with a
// set of one.
class OptionBaseFeatureInfo : public FeatureInfo {
public:
    CompareResultEnum CompareValue(tagComparisonEnum comparison, AttributeValue const& test,
                                   ConditionOptions const& options) override {
        return CompareValueSet(comparison, GetOptions(test), options);
    }
    bool RectifyValue(RectifyRequest const& request, Value const& test, FeaturePriority& blocking) override {
        return RectifyValueSet(request, GetOptions(*test), blocking);
    }
    void ApplyCapabilityRemoval(tagComparisonEnum comparison, AttributeValue const& test,
                                ConditionOptions const& options, ConstraintMkII const* constraint) override {
        ApplyCapabilityRemovalForSet(comparison, GetOptions(test), options, constraint);
    }
    CompareResultEnum CompareValueSet(tagComparisonEnum comparison, ValSet const& test,
                                      ConditionOptions const& options) final {
        return Compare({comparison, test, options});
    }
    bool RectifyValueSet(RectifyRequest const& request, ValSet const& test, FeaturePriority& blocking) final {
        return Rectify(request, {request.comparison, test, request.options}, blocking);
    }
    void ApplyCapabilityRemovalForSet(tagComparisonEnum comparison, ValSet const& test,
                                      ConditionOptions const& options,
                                      ConstraintMkII const* constraint) final {
        RemoveCapabilities({comparison, test, options}, *constraint);
    }
    bool IsAnyValueSupported(ValSet const& values) final;
    bool AreAllValuesSupported(ValSet const& values) final;

protected:
    using FeatureInfo::FeatureInfo;

    static ValSet GetOptions(AttributeValue const& value);  // the unspecified one when there is no other
    ValSet GetCurrentOptions();
    ValSet const& GetSupportedValues();
    virtual bool HasOption(tagValueEnum value);    // those made at run time aren't among them
    bool IsOptionSupported(ValueId const& value);  // these are, where the setting accepts such
    bool IsValueSupported(AttributeValue const& value) final;
    void ForgetCapabilities() override { supportedValues_ = {}; }

private:
    std::optional<ValSet> supportedValues_;
};

class OptionFeatureInfo final : public OptionBaseFeatureInfo {
public:
    OptionFeatureInfo(FeatureIdWithContext const& path, ConstraintEngineMkII& engine)
        : OptionBaseFeatureInfo(kOption, path, engine) {}

    bool AreValuesAcceptable(tagComparisonEnum comparison, AttributeValue const& test) override {
        return CanTakeValueSet(comparison, GetOptions(test));
    }
    bool DoesSetCoverFeature(ValSet const& values) override;
    // Whether one of its options is in the set, or, for NOT_EQUAL_TO, outside it.
    bool CanTakeValueSet(tagComparisonEnum comparison, ValSet const& values);
    // Constraints can disable single values instead of the whole setting.
    bool EvaluateDisable(ValSet const& values, tagSetIncludeOrExcludeEnum includeOrExclude) override;
    void ApplyDisable(ConditionStateEnum desired, ConstraintMkII const* constraint, ValSet const& values,
                      tagSetIncludeOrExcludeEnum includeOrExclude) override;
    Value GetJobLevelDefaultValue() const override;

private:
    bool Fits(AttributeValue const& value, ValueTest const& test) override;
    Value GetValueThatFollows(ValueTest const& test) override;
    Value GetCandidate(std::size_t index, ValueTest const& test) override;
    bool HasOption(tagValueEnum value) override;

    bool HasOptionOutside(ValSet const& values);
    bool IsRuledOut(ValueId const& value);
};

class MultiOptionFeatureInfo final : public OptionBaseFeatureInfo {
public:
    MultiOptionFeatureInfo(FeatureIdWithContext const& path, ConstraintEngineMkII& engine)
        : OptionBaseFeatureInfo(kMultiOption, path, engine) {}

    // A list can be made equal to another, or empty, but not to one of its options.
    bool RectifyValue(RectifyRequest const& request, Value const& test, FeaturePriority& blocking) override;
    void ApplyCapabilityRemoval(tagComparisonEnum, AttributeValue const&, ConditionOptions const&,
                                ConstraintMkII const*) override {}
    bool AreValuesAcceptable(tagComparisonEnum comparison, AttributeValue const& test) override;
    bool DoesSetCoverFeature(ValSet const& values) override;
    bool KeepsChange(AttributeValue const& value, AttributeValue const* before) override;

private:
    bool Fits(AttributeValue const& value, ValueTest const& test) override;
    Value GetValueThatFollows(ValueTest const& test) override;
    Value GetReducedValue(ValueTest const& test) override;
    Value GetCandidate(std::size_t index, ValueTest const& test) override;
};

// A collection or a list of collections: all that counts is whether it is there. Its value here is true, or
// unspecified; the model keeps what is in it.
class ContextFeatureInfo final : public FeatureInfo {
public:
    ContextFeatureInfo(FeatureIdWithContext const& path, ConstraintEngineMkII& engine)
        : FeatureInfo(kContext, path, engine),
          numberOfItemsWithConstraints_(std::max(1u, GetNumberOfItems())) {}

    bool IsValueAllowed(AttributeValue const& value) override;
    bool AreValuesAcceptable(tagComparisonEnum, AttributeValue const&) override { return true; }

    // Item 0 stands for all items, and has its constraints even while the list is empty.
    unsigned GetNumberOfItems() const;
    unsigned GetNumberOfItemsWithConstraints() const noexcept { return numberOfItemsWithConstraints_; }
    void SetNumberOfItemsWithConstraints(unsigned number) noexcept {
        numberOfItemsWithConstraints_ = std::max(1u, number);
    }
    // The others have come since constraints last heard of the list.
    unsigned GetNumberOfKnownItems() const noexcept { return numberOfKnownItems_; }
    void SetNumberOfKnownItems(unsigned number) noexcept { numberOfKnownItems_ = number; }

private:
    Value ReadCurrentValue() const override;
    bool Fits(AttributeValue const&, ValueTest const&) override { return true; }
    bool IsValueSupported(AttributeValue const& value) override;
    Value GetValueThatFollows(ValueTest const&) override { return nullptr; }
    Value GetCandidate(std::size_t index, ValueTest const& test) override;
    void Store(Value const& value, std::uint32_t constraintNumber) override;

    unsigned numberOfItemsWithConstraints_;
    unsigned numberOfKnownItems_ = 0;
};

}  // namespace drv
