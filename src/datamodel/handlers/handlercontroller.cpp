#include "datamodel/handlers/handlercontroller.h"

#include "datamodel/handlers/appmediatypehandler.h"
#include "datamodel/handlers/clearmedianameifmediacolattributechangedhandler.h"
#include "datamodel/handlers/effectivecolrequiredfeaturecapabilitieshandler.h"
#include "datamodel/handlers/featurecloninghandler.h"
#include "datamodel/handlers/installableoptionscapabilityhandler.h"
#include "datamodel/handlers/jobnotificationhandler.h"
#include "datamodel/handlers/kpifimportedmediacolhandler.h"
#include "datamodel/handlers/mediacapabilityhandlers.h"
#include "datamodel/handlers/mediacoatingchangedsettingshandler.h"
#include "datamodel/handlers/medianamecapabilitieshandler.h"
#include "datamodel/handlers/medianamechangedsettingshandler.h"
#include "datamodel/handlers/tonersaverhandler.h"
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
        Add<JobNotificationHandler>();
        Add<AppMediaTypeHandler>();
        Add<TonerSaverHandler>(host_);
    }
    for (auto const& handler : handlers_) sources.push_back(handler.get());
}

}  // namespace drv
