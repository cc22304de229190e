// The current settings that a handler keeps in step. It hears of what others change in them, and not of its
// own changes, which it would take for new choices.
#pragma once

#include "base/observer.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/notifications/observersubject.h"

namespace drv {

class WatchedSettings {
public:
    // The paths may hold wildcards. The handler must outlive this.
    WatchedSettings(IObserver& handler, std::vector<FeatureIdWithContext> paths)
        : handler_(handler), paths_(std::move(paths)) {}

    void Register(DataModelObserverInterfaces& observers) {
        for (FeatureIdWithContext const& path : paths_)
            observers.RegisterObserver(handler_, SETTINGS_CURRENT, path, FEAT_CHANGE_VALUE_CHANGED,
                                       OBSERVER_PRIORITY_FEATURE_SYNC);
    }
    // For the handler's own changes. It hears again afterwards, also when somebody has failed who was told.
    template <class Function>
    void Change(DataModelObserverInterfaces& observers, Function const& change) {
        for (FeatureIdWithContext const& path : paths_)
            observers.UnregisterObserver(handler_, SETTINGS_CURRENT, path, FEAT_CHANGE_VALUE_CHANGED,
                                         OBSERVER_PRIORITY_FEATURE_SYNC);
        try {
            change();
        } catch (...) {
            Register(observers);
            throw;
        }
        Register(observers);
    }

private:
    IObserver& handler_;
    std::vector<FeatureIdWithContext> const paths_;
};

}  // namespace drv
