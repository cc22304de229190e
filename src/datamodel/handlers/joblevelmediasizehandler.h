// A job has three paper sizes: the one that the application has made its pages for, the one that they are
// printed on, and that of the job's own media collection, which printers are told where it differs. This
// handler keeps them consistent, whichever is changed. The handler controller owns it.
#pragma once

#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/handlers/handler.h"

namespace drv {

class OptionFeatureRef;

class JobLevelMediaSizeHandler final : public Handler {
public:
    JobLevelMediaSizeHandler();

    void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override;
    void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;

    // Also of EVENT_POST_IMPORT_SAVED_SETTINGS_PRE_NOTIFICATION, which a host sends when it has loaded
    // settings that a user had saved, before observers hear of them: the output takes the application's size.
    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    struct Changes {
        bool ofApplication = false, ofOutput = false, ofPlain = false, ofPlainSides = false, ofHonor = false,
             ofScaling = false;
    };

    OptionFeatureRef GetOption(FeatureIdWithContext const& path) const;
    bool IsPaperPutAside() const;
    bool IsOutputSizeHonored() const;
    bool IsApplicationSizeNew() const;
    bool IsScaled() const;
    bool IsPlainSizeNeeded() const;
    void Follow(FeatureIdWithContext const& from, FeatureIdWithContext const& to);
    void PrintOnSavedApplicationSize();
    void PrintOnNewApplicationSize(Changes const& changes);
    void PrintOnApplicationSizeLater();
    void FollowApplicationOrOutputSize(Changes const& changes);
    void FollowPlainSize(Changes const& changes);

    FeatureIdWithContext const application_, output_, plain_;
};

}  // namespace drv
