// Those who know which values media conditions stand for. Conditions that ask for the same share one set of
// values; when the printer's choice of sizes or trays changes, all of them follow. The handler controller
// owns the handlers.
#pragma once

#include <functional>
#include <map>
#include <set>

#include "base/observer.h"
#include "datamodel/datamodeldll/enginehost/mediaconditions.h"
#include "datamodel/datamodeldll/services/datasource.h"

namespace drv {

class ApplicationFeatureServicesBase;
class ICapabilitiesIntegrator;
class PageSizeDictionaryEntry;

class MediaConditionHandler : public IObserver, public DataSource {
public:
    explicit MediaConditionHandler(ApplicationFeatureServicesBase* host) : host_(host) {}

    void IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) override;
    void UpdateCurrentSettings(FeatureServices&) override {}

protected:
    // What a condition asks for, as numbers: with the setting, they tell its set from others.
    using Parameters = std::vector<std::int64_t>;
    using Test = std::function<bool(ValueId const&)>;
    // `ofUnspecified`: the values that count like an unspecified one.
    void ShareValues(MediaCondition& condition, Parameters parameters, Test const& accepts,
                     ValSet const& ofUnspecified);
    // Settings that capabilities name, with item 0 for lists on the way.
    void RefreshValues(std::set<FeatureIdWithContext> const& settings);

    ApplicationFeatureServicesBase* const host_;  // null: no size and no tray is known

private:
    struct Values {
        SharedPtr<ValSet> values;
        Test accepts;
        ValSet always;
    };
    void Fill(FeatureIdWithContext const& setting, Values const& values) const;

    std::map<FeatureIdWithContext, std::map<Parameters, Values>> values_;
    ICapabilitiesIntegrator const* capabilities_ = nullptr;
};

// What conditions on sizes have in common.
class MediaSizeConditionHandler : public MediaConditionHandler {
public:
    using MediaConditionHandler::MediaConditionHandler;
    void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override;
    void ProcessNotification(INotification const& notification, unsigned priority) override;

protected:
    void ShareSizes(MediaCondition& condition, Parameters parameters,
                    std::function<bool(PageSizeDictionaryEntry const&)> const& accepts);
};

class MediaSizeRangeConditionHandler final : public MediaSizeConditionHandler,
                                             public IMediaSizeRangeConditionHandler {
public:
    using MediaSizeConditionHandler::MediaSizeConditionHandler;
    void RegisterMediaSizeRangeCondition(MediaSizeRangeCondition& condition) override;
};

class MediaSizeTypeConditionHandler final : public MediaSizeConditionHandler,
                                            public IMediaSizeTypeConditionHandler {
public:
    using MediaSizeConditionHandler::MediaSizeConditionHandler;
    void RegisterMediaSizeTypeCondition(MediaSizeTypeCondition& condition) override;
};

// An application may choose a tray that stands for a media type. The first time that the tray changes after
// the start of the model, the job's effective media type becomes that one; from then on the user decides, and
// the handler rests.
class TrayMediaTypeHandler final : public MediaConditionHandler, public ITrayMediaTypeHandler {
public:
    using MediaConditionHandler::MediaConditionHandler;
    void RegisterTrayTypeCondition(TrayTypeCondition& condition) override;

    void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override;
    void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;
    void SaveFeatureServicesReferenceForUpgradeHandling(FeatureServices& services) override;
    void UnregisterForCurrentSettingsChanges(DataModelObserverInterfaces&) override { hasStarted_ = true; }
    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    void UpdateEffectiveMediaTypeToReflectTrayChange();

    DataModelObserverInterfaces* observers_ = nullptr;
    FeatureServices* services_ = nullptr;
    bool hasStarted_ = false;
};

}  // namespace drv
