// A job has three paper sizes: the document's ("kdrv-application-col"), the output size on which it is
// printed ("kdrv-effective-col"), and the plain one that printers are told ("media-col"). Who follows whom:
//
//   what changes             what follows
//   the document's size      the output, unless "kdrv-honor-output-size" keeps it
//   the output               the document's size, if the output becomes mixed
//   either, to the other's   "honor" goes off: from now on, the output follows the document again
//   the plain size           the output, which takes the document's size where the plain one goes
//   any, or scaling begins   the plain size: it becomes that of the output, or goes where nobody needs it
//
// ProcessPageSizeChangeHandler is served first: the name and the sides of each agree by then.
#pragma once

#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/handlers/handler.h"
#include "datamodel/handlers/watchedsettings.h"

namespace drv {

class OptionFeatureRef;
enum class ChangeOrigin;

// The way back to the document's size, also for paper that was put aside, as while the job has it by name.
void PrintOnApplicationSize(FeatureServices& services, ICapabilitiesIntegrator const& capabilities);

// The handler controller owns it.
class JobLevelMediaSizeHandler final : public Handler {
public:
    JobLevelMediaSizeHandler();

    void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override;
    void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;

    // Also of EVENT_POST_IMPORT_SAVED_SETTINGS_PRE_NOTIFICATION, which a host sends when it has loaded
    // settings that a user had saved, before observers hear of them.
    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    struct Changes {
        bool ofApplication = false, ofOutput = false, ofPlain = false, ofHonor = false;
    };

    OptionFeatureRef GetOption(FeatureIdWithContext const& path) const;
    void PrintOnApplicationSizeUnlessHonored();
    void FollowApplication(Changes const& changes);
    void FollowOutputAndPlainSize(Changes changes, ChangeOrigin origin);
    void ReportOutputSize();

    FeatureIdWithContext const application_, output_, plain_;
    WatchedSettings watched_;
};

}  // namespace drv
