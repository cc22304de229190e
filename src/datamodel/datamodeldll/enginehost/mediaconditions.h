// Conditions on paper that no fixed set of values can state: a size within limits, a size of a kind, a tray
// that stands for a media type. Which values that are depends on the printer and on the host. Handlers know,
// and keep the values of each condition up to date once it is bound to a setting.
#pragma once

#include "base/dimension.h"
#include "constraintengine/conditions/valueconditions.h"

namespace drv {

class MediaSizeRangeCondition;
class MediaSizeTypeCondition;
class TrayTypeCondition;

// These give the condition a set of values that follows the printer from now on.
class IMediaSizeRangeConditionHandler {
public:
    virtual void RegisterMediaSizeRangeCondition(MediaSizeRangeCondition& condition) = 0;

protected:
    ~IMediaSizeRangeConditionHandler() = default;
};
class IMediaSizeTypeConditionHandler {
public:
    virtual void RegisterMediaSizeTypeCondition(MediaSizeTypeCondition& condition) = 0;

protected:
    ~IMediaSizeTypeConditionHandler() = default;
};
class ITrayMediaTypeHandler {
public:
    virtual void RegisterTrayTypeCondition(TrayTypeCondition& condition) = 0;

protected:
    ~ITrayMediaTypeHandler() = default;
};

// What they have in common.
class MediaCondition : public MultiValueCondition {
public:
    // The tested setting. Before the condition is bound, that of the job's media collection.
    FeatureIdWithContext GetTestedFeature() const;
    void Specialize(ConstraintMkII* constraint, FeatureInfos const& features, unsigned& index,
                    bool isTrigger) final;

protected:
    MediaCondition(ConstrainableFeature const& feature, tagComparisonEnum comparison,
                   ConditionOptions const& options, DerivedClassEnum kind, tagFeatureEnum tested)
        : MultiValueCondition(feature, comparison, {}, options, kind), tested_(tested) {}

    virtual void Register() = 0;
    template <class Derived>
    static SharedPtr<IConditionMkII> ClonePattern(Derived const& condition) {
        auto const clone = CloneUnbound(condition);
        static_cast<Derived&>(*clone).SetValSet(MakeShared<ValSet>());  // the other one keeps its own
        return clone;
    }

private:
    tagFeatureEnum const tested_;  // in the media collection
};

// Both sides of a size lie within the limits, whichever way round it is fed.
class MediaSizeRangeCondition final : public MediaCondition {
public:
    struct Limits {
        Dimension minProcess, maxProcess;            // along the way through the printer
        Dimension minCrossProcess, maxCrossProcess;  // across it

        bool operator==(Limits const&) const = default;
    };

    // The handler must outlive the condition.
    MediaSizeRangeCondition(ConstrainableFeature const& feature, tagComparisonEnum comparison,
                            Limits const& limits, IMediaSizeRangeConditionHandler& handler,
                            ConditionOptions const& options = {});

    Limits const& GetLimits() const noexcept { return limits_; }

    SharedPtr<IConditionMkII> Clone() const override { return MakeShared<MediaSizeRangeCondition>(*this); }
    SharedPtr<IConditionMkII> CloneToPreSpecializeState() const override { return ClonePattern(*this); }
    bool IsEqual(IConditionMkII const& other) const override;

protected:
    void Register() override { handler_.RegisterMediaSizeRangeCondition(*this); }

private:
    Limits limits_;
    IMediaSizeRangeConditionHandler& handler_;
};

class MediaSizeTypeCondition final : public MediaCondition {
public:
    using Types = std::vector<PageSizeTypeEnum>;

    MediaSizeTypeCondition(ConstrainableFeature const& feature, tagComparisonEnum comparison,
                           Types const& types, IMediaSizeTypeConditionHandler& handler,
                           ConditionOptions const& options = {});
    // One type, or one of those that stand for several.
    MediaSizeTypeCondition(ConstrainableFeature const& feature, tagComparisonEnum comparison,
                           PageSizeTypeEnum type, IMediaSizeTypeConditionHandler& handler,
                           ConditionOptions const& options = {})
        : MediaSizeTypeCondition(feature, comparison, Expand(type), handler, options) {}

    static Types Expand(PageSizeTypeEnum type);  // those that it stands for
    Types const& GetPageSizeTypes() const noexcept { return types_; }
    // The one type that stands for all of them; 0 when there is none.
    PageSizeTypeEnum GetPageSizeType() const;

    SharedPtr<IConditionMkII> Clone() const override { return MakeShared<MediaSizeTypeCondition>(*this); }
    SharedPtr<IConditionMkII> CloneToPreSpecializeState() const override { return ClonePattern(*this); }
    bool IsEqual(IConditionMkII const& other) const override;

protected:
    void Register() override { handler_.RegisterMediaSizeTypeCondition(*this); }

private:
    Types types_;
    IMediaSizeTypeConditionHandler& handler_;
};

enum TrayTypeEnum : std::int32_t {
    TRAY_TYPE_MEDIA_TYPE = 0,  // stands for a media type, in whatever tray that is loaded
    TRAY_TYPE_TRAY = 1,
};

class TrayTypeCondition final : public MediaCondition {
public:
    TrayTypeCondition(ConstrainableFeature const& feature, tagComparisonEnum comparison, TrayTypeEnum type,
                      ITrayMediaTypeHandler& handler, ConditionOptions const& options = {});

    TrayTypeEnum GetTrayType() const noexcept { return type_; }

    SharedPtr<IConditionMkII> Clone() const override { return MakeShared<TrayTypeCondition>(*this); }
    SharedPtr<IConditionMkII> CloneToPreSpecializeState() const override { return ClonePattern(*this); }
    bool IsEqual(IConditionMkII const& other) const override;

protected:
    void Register() override { handler_.RegisterTrayTypeCondition(*this); }

private:
    TrayTypeEnum type_;
    ITrayMediaTypeHandler& handler_;
};

}  // namespace drv
