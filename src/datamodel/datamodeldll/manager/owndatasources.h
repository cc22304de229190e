// The data sources that every data model brings itself: they add the driver's own settings to those of the
// printer, and keep all of them consistent. The model owns them. Only its own files include this header, so
// little is built anew when a handler's header changes.
#pragma once

#include "datamodel/handlers/bkafinisherprofilehandler.h"
#include "datamodel/handlers/brivant5310defaultlumenomodelhandler.h"
#include "datamodel/handlers/featurecontexttracker.h"
#include "datamodel/handlers/handlercontroller.h"
#include "datamodel/handlers/imageoverlayhandler.h"
#include "datamodel/handlers/jobtypehandler.h"
#include "datamodel/handlers/kpifcapabilitieshandler.h"
#include "datamodel/handlers/mediahandler.h"
#include "datamodel/handlers/perfectbindinghandler.h"
#include "datamodel/handlers/printkpifdatasource.h"
#include "datamodel/handlers/printwith.h"
#include "datamodel/handlers/resolutionhandler.h"
#include "datamodel/handlers/upgradeimporteddatahandler.h"
#include "datamodel/restrictions/cbrdatasource.h"
#include "datamodel/specialpages/specialpagesdatasource.h"

namespace drv {

struct OwnDataSources {
    OwnDataSources(DataModelFeatureServices& model, ApplicationFeatureServicesBase* host)
        : lumenoModelHandler(host),
          handlerController(host),
          perfectBindingHandler(host),
          kpifCapabilitiesHandler(host),
          mediaHandler(host),
          specialPagesSource(model) {}

    FeatureContextTracker contextTracker;
    Brivant5310DefaultLumenoModelHandler lumenoModelHandler;
    HandlerController handlerController;
    ResolutionHandler resolutionHandler;
    ImageOverlayHandler imageOverlayHandler;
    UpgradeImportedDataHandler upgradeHandler;
    JobTypeHandler jobTypeHandler;
    BKAFinisherProfileHandler finisherProfileHandler;
    PerfectBindingHandler perfectBindingHandler;
    KpifCapabilitiesHandler kpifCapabilitiesHandler;
    PrintWith printWith;
    MediaHandler mediaHandler;
    SpecialPagesDataSource specialPagesSource;
    PrintKpifDataSource printKpifSource;
    CbrDataSource cbrSource;
};

}  // namespace drv
