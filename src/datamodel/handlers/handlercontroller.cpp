#include "datamodel/handlers/handlercontroller.h"

#include "datamodel/handlers/appmediatypehandler.h"
#include "datamodel/handlers/clearmedianameifmediacolattributechangedhandler.h"
#include "datamodel/handlers/customsizedimensionsdefaulthandler.h"
#include "datamodel/handlers/customsizeeventhandler.h"
#include "datamodel/handlers/effectivecolrequiredfeaturecapabilitieshandler.h"
#include "datamodel/handlers/featurecloninghandler.h"
#include "datamodel/handlers/fittonewsizecapabilitieshandler.h"
#include "datamodel/handlers/installableoptionscapabilityhandler.h"
#include "datamodel/handlers/joblevelmediasizehandler.h"
#include "datamodel/handlers/jobnotificationhandler.h"
#include "datamodel/handlers/kpifimportedmediacolhandler.h"
#include "datamodel/handlers/mediacapabilityhandlers.h"
#include "datamodel/handlers/mediacoatingchangedsettingshandler.h"
#include "datamodel/handlers/medianamecapabilitieshandler.h"
#include "datamodel/handlers/medianamechangedsettingshandler.h"
#include "datamodel/handlers/namedpaperimporteventhandler.h"
#include "datamodel/handlers/processpagesizechangehandler.h"
#include "datamodel/handlers/tonersaverhandler.h"
#include "datamodel/handlers/updatescalevaluehandler.h"
#include "datamodel/handlers/userdefinablefeatureschangedhandler.h"

namespace drv {

void HandlerController::ProvideAdditionalDataSourceObjects(std::vector<DataSource*>& sources) {
    if (handlers_.empty()) {
        Add<EffectiveCapabilitiesHandler>();
        Add<CoatingCapabilitiesHandler>();
        Add<EffectiveMediaTypeHandler>();
        Add<MediaNameCapabilitiesHandler>();
        Add<FeatureCloningHandler>();
        Add<UserDefinableFeaturesChangedHandler>();
        Add<EffectiveColRequiredFeatureCapabilitiesHandler>();
        Add<KpifImportedMediaColHandler>();
        Add<ClearMediaNameIfMediaColAttributeChangedHandler>();
        sizeRanges_ = Add<MediaSizeRangeConditionHandler>(host_);
        sizeTypes_ = Add<MediaSizeTypeConditionHandler>(host_);
        trays_ = Add<TrayMediaTypeHandler>(host_);
        Add<InstallableOptionsCapabilityHandler>();
        Add<MediaCoatingChangedSettingsHandler>();
        Add<MediaNameChangedSettingsHandler>();
        Add<CustomSizeDimensionsDefaultHandler>(host_);
        Add<UpdateScaleValueHandler>(host_);
        Add<ProcessPageSizeChangeHandler>(host_);
        Add<JobLevelMediaSizeHandler>();  // when the name and the sides of each paper agree
        Add<NamedPaperImportEventHandler>(host_);
        Add<CustomSizeEventHandler>(host_);
        Add<JobNotificationHandler>();
        Add<FitToNewSizeCapabilitiesHandler>();
        Add<AppMediaTypeHandler>();
        Add<TonerSaverHandler>(host_);
    }
    for (auto const& handler : handlers_) sources.push_back(handler.get());
}

}  // namespace drv
