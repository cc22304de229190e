// A job, a cover or an insert gets its paper by name alone ("media"), or by a media collection that describes
// it and may have a name, too. This handler sees to it that only one of them counts, and that the name which
// the user sees is that of the paper. The handler controller owns it.
#pragma once

#include <map>
#include <set>
#include <vector>

#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/handlers/handler.h"

namespace drv {

class EventId;
class ListOfFeaturesRef;
enum class ChangeOrigin;

class MediaNameChangedSettingsHandler final : public Handler {
public:
    void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;

    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    struct Changes {
        std::set<tagFeatureEnum> settings;
        bool isPageNew = false;

        bool contains(tagFeatureEnum setting) const { return settings.contains(setting); }
    };
    // `settings`: the collection in which "media" and the media collection stand.
    bool ChooseForm(ListOfFeaturesRef const& settings, Changes const& changed, ChangeOrigin origin);
    void UpdateName(ListOfFeaturesRef const& settings, Changes const& changed, bool isByName);
    void ProcessEvent(EventId const& event);

    // By where they are used: the described papers from before the job ticket that is being read.
    std::map<FeatureIdWithContext, std::vector<std::int32_t>> papers_;
};

}  // namespace drv
