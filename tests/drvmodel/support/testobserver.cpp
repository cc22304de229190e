#include "drvmodel/support/testobserver.h"

#include <set>
#include <sstream>

#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

std::string ToText(Notification const& notification) {
    std::ostringstream text;
    auto const* const change = dynamic_cast<FeatureChangeNotification const*>(&notification);
    if (!change) {
        text << notification.GetObserverSubject().GetSubjectEnum();
        return text.str();
    }
    if (change->GetFeatureChangeId() != FEAT_CHANGE_VALUE_CHANGED)
        text << change->GetFeatureChangeId().GetFeatureChangeEnum() << ':';
    char const* separator = "";
    for (auto const& element : change->GetSettingIdWithContext().GetElements()) {
        text << std::exchange(separator, "/");
        if (element->GetAttributeIdType() == AttributeId::kListOfValuesItem)
            text << '#' << static_cast<ListOfValuesItemId const&>(*element).GetItemIndex();
        else
            text << static_cast<SettingId const&>(*element).GetFeatureEnum();
    }
    return text.str();
}

std::string ToText(NotificationBundle const& bundle) {
    std::set<std::string> texts;
    for (auto next = bundle.GetIterator(); next.MoreNotifications();) texts.insert(ToText(next.GetNext()));
    std::ostringstream all;
    char const* separator = "";
    for (auto const& text : texts) all << std::exchange(separator, " ") << text;
    return '[' + all.str() + ']';
}

}  // namespace

void TestObserver::ProcessNotification(INotification const& notification, unsigned) {
    auto const* const bundle = dynamic_cast<NotificationBundle const*>(&notification);
    told.push_back(bundle ? ToText(*bundle) : ToText(static_cast<Notification const&>(notification)));
    if (answer) answer();
}

}  // namespace drv
