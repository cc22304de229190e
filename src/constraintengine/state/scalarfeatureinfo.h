// The states of settings that hold a number, a length, a text, yes or no, a point of time, or bytes.
#pragma once

#include "constraintengine/state/featureinfo.h"

namespace drv {

// Numbers and lengths, and ranges of them. All are handled as ranges of whole numbers.
class NumberFeatureInfo : public FeatureInfo {
protected:
    // Contains asks for full cover, not overlap: {1, 99} contains {10, 20}, since 1 <= 10 and 20
    // <= 99, but not {90, 120}, since 120 > 99.
    struct Range {
        std::int64_t lower, upper;
        bool Contains(Range const& other) const noexcept {
            return lower <= other.lower && other.upper <= upper;
        }
    };
    using Ranges = SmallVector<Range, 4>;

    using FeatureInfo::FeatureInfo;

    // The three functions that subclasses supply must agree on one unit, because the base class
    // sees only their whole numbers. What GetRange makes of a value has to be comparable with
    // ReadSupportedRanges, and MakeValue has to lead back.
    virtual std::optional<Range> GetRange(AttributeValue const& value) const = 0;  // none for other kinds
    virtual Value MakeValue(std::int64_t number) const = 0;
    virtual Ranges ReadSupportedRanges() const = 0;

    Ranges const& GetSupportedRanges();
    bool IsValueSupported(AttributeValue const& value) final;

private:
    // Closed to subclasses: integers and lengths share this logic and differ in the conversions
    // above.
    bool Fits(AttributeValue const& value, ValueTest const& test) final;
    Value GetValueThatFollows(ValueTest const& test) final;
    Value GetCandidate(std::size_t index, ValueTest const& test) final;
    // Assigning {} empties the optional itself instead of storing an empty list, so the state is
    // again "not known" rather than "nothing supported".
    void ForgetCapabilities() final { supportedRanges_ = {}; }

    Ranges GetFittingRanges(ValueTest const& test) const;
    static Ranges Intersect(Ranges const& left, Ranges const& right);

    // References into this list don't outlive ForgetCapabilities, which destroys it.
    std::optional<Ranges> supportedRanges_;
};

class IntegerFeatureInfo final : public NumberFeatureInfo {
public:
    IntegerFeatureInfo(FeatureIdWithContext const& path, ConstraintEngineMkII& engine)
        : NumberFeatureInfo(kInteger, path, engine) {}

private:
    std::optional<Range> GetRange(AttributeValue const& value) const override;
    Value MakeValue(std::int64_t number) const override;
    Ranges ReadSupportedRanges() const override;
    // Replaced for integers, while lengths keep the inherited answer.
    bool HasOnlyOneValue() override;
};

// Lengths count as equal when they are so in hundredths of a millimetre.
class DimensionFeatureInfo final : public NumberFeatureInfo {
public:
    DimensionFeatureInfo(FeatureIdWithContext const& path, ConstraintEngineMkII& engine)
        : NumberFeatureInfo(kDimension, path, engine) {}

private:
    std::optional<Range> GetRange(AttributeValue const& value) const override;
    Value MakeValue(std::int64_t number) const override;
    Ranges ReadSupportedRanges() const override;
};

// Values that are equal or not, and nothing else.
class SimpleValueBaseFeatureInfo : public FeatureInfo {
protected:
    // Each subclass passes a matching pair, such as kBoolean with AVTE_BOOLEAN. A wrong `syntax`
    // would make IsValueSupported turn away the setting's own values.
    SimpleValueBaseFeatureInfo(KindEnum kind, AttributeValueEnum syntax, FeatureIdWithContext const& path,
                               ConstraintEngineMkII& engine)
        : FeatureInfo(kind, path, engine), syntax_(syntax) {}

private:
    bool Fits(AttributeValue const& value, ValueTest const& test) final;
    // Looks at the type alone. The content plays no part, so for a text setting every value of
    // type AVTE_STRING counts as supported.
    bool IsValueSupported(AttributeValue const& value) final {
        return value.GetAttributeValueType() == syntax_;
    }
    Value GetValueThatFollows(ValueTest const& test) final;

    AttributeValueEnum const syntax_;
};

class BooleanFeatureInfo final : public SimpleValueBaseFeatureInfo {
public:
    BooleanFeatureInfo(FeatureIdWithContext const& path, ConstraintEngineMkII& engine)
        : SimpleValueBaseFeatureInfo(kBoolean, AVTE_BOOLEAN, path, engine) {}

private:
    Value GetCandidate(std::size_t index, ValueTest const& test) override;
};

// Options that it is tested with count by their names.
class StringFeatureInfo final : public SimpleValueBaseFeatureInfo {
public:
    StringFeatureInfo(FeatureIdWithContext const& path, ConstraintEngineMkII& engine)
        : SimpleValueBaseFeatureInfo(kString, AVTE_STRING, path, engine) {}

    // Overridden together with RectifyValue: both have to read an option in `test` the same way,
    // or a value set by the one would fail the test of the other.
    CompareResultEnum CompareValue(tagComparisonEnum comparison, AttributeValue const& test,
                                   ConditionOptions const& options) override;
    bool RectifyValue(RectifyRequest const& request, Value const& test, FeaturePriority& blocking) override;

private:
    Value GetCandidate(std::size_t index, ValueTest const& test) override;
};

class BytesFeatureInfo final : public SimpleValueBaseFeatureInfo {
public:
    BytesFeatureInfo(FeatureIdWithContext const& path, ConstraintEngineMkII& engine)
        : SimpleValueBaseFeatureInfo(kBytes, AVTE_BYTES, path, engine) {}

private:
    Value GetCandidate(std::size_t index, ValueTest const& test) override;
};

// Adds no GetCandidate of its own, unlike the other three kinds of simple values here, so the
// inherited one stays in force.
class DateTimeFeatureInfo final : public SimpleValueBaseFeatureInfo {
public:
    DateTimeFeatureInfo(FeatureIdWithContext const& path, ConstraintEngineMkII& engine)
        : SimpleValueBaseFeatureInfo(kDateTime, AVTE_DATETIME, path, engine) {}
};

}  // namespace drv
