// Puts a condition together from what a constraint file says of it, in the order in which it says so: first
// the feature, then the operation and the values, which are read as the feature's. One builder makes one
// condition.
#pragma once

#include <string_view>
#include <variant>

#include "constraintengine/stating/condition.h"
#include "datamodel/datamodeldll/enginehost/mediaconditions.h"

namespace drv {

class IConstraintsIntegratorMkII;

// Where the constraints of a file go, and who knows the values of conditions on paper; null in a model that
// has no such handlers.
struct ConstraintDestination {
    IConstraintsIntegratorMkII& engine;
    IMediaSizeRangeConditionHandler* sizeRanges = nullptr;
    IMediaSizeTypeConditionHandler* sizeTypes = nullptr;
    ITrayMediaTypeHandler* trays = nullptr;
};

class ConditionBuilder {
public:
    explicit ConditionBuilder(ConstraintDestination const& destination) : destination_(destination) {}

    void SetFeature(FeatureId const& feature) { feature_.id = feature; }
    void AddContext(FeatureIdWithContext const& context) { feature_.contexts.push_back(context); }
    void SetOperation(std::string_view operation) { operation_ = operation; }
    void MergeConditionOptions(ConditionOptions const& options) { options_ = options_ | options; }

    // The last kind of value counts. Keywords add up, and so do the types of page sizes; these, limits of
    // sizes and kinds of trays only count when there is no other value.
    void AddKeywordValue(std::string_view name);
    void SetIntegerValue(std::int32_t value);  // for a length, in hundredths of a millimetre; ranges likewise
    void SetRangeValue(RangeOfInteger const& value);
    void SetDimensionValue(Dimension const& value) { value_ = value; }
    void SetBooleanValue(bool value) { value_ = value; }
    void SetTextValue(CKString const& value) { value_ = value; }
    void SetValueFeature(FeatureId const& feature);
    void AddValueFeatureContext(FeatureIdWithContext const& context) { right_.contexts.push_back(context); }
    void AddPageSizeType(PageSizeTypeEnum type);
    void SetMediaSizeRange(RangeOfInteger const& x, RangeOfInteger const& y);
    void SetTrayKind(TrayTypeEnum type) { trayType_ = type; }

    // Empty when there is no feature or no value.
    Condition BuildCondition();
    Condition BuildDisableCondition() const;
    // The condition needs a handler that the model doesn't have.
    bool IsHandlerMissing() const noexcept { return isHandlerMissing_; }

private:
    struct Feature {
        FeatureId id;  // the wildcard until it is set
        std::vector<FeatureIdWithContext> contexts;

        bool IsSet() const { return id.GetFeatureEnum() != kAnyFeature; }
        ConstrainableFeature Make() const;
    };
    struct Keywords {};
    struct OtherFeature {};

    tagComparisonEnum GetComparison();
    bool IsLength() const;
    bool HoldsSet() const;  // of options
    Condition BuildPaperCondition(tagComparisonEnum comparison);
    template <class Paper>
    Condition Make(tagComparisonEnum comparison, auto const& values, auto* handler);

    ConstraintDestination const& destination_;
    Feature feature_;
    Feature right_;  // the one that the feature is compared with
    std::string operation_;
    std::variant<std::monostate, Keywords, OtherFeature, std::int32_t, bool, CKString, RangeOfInteger,
                 Dimension, RangeOfDimension>
        value_;
    std::vector<ValueId> keywords_;
    std::vector<PageSizeTypeEnum> pageSizeTypes_;
    std::optional<MediaSizeRangeCondition::Limits> limits_;
    std::optional<TrayTypeEnum> trayType_;
    ConditionOptions options_;
    bool isHandlerMissing_ = false;
};

}  // namespace drv
