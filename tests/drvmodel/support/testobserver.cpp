/*
 * Turns each notification into one text for the test to compare. A single one becomes its kind and
 * subject; a bundle becomes the sorted texts of its parts in brackets. TestObserver adds the text
 * to its list and then runs the answer, if the test has set one.
 */
#include "drvmodel/support/testobserver.h"

#include <set>

#include "datamodel/notifications/notificationbundle.h"
#include "drvmodel/support/paths.h"

namespace drv {

namespace {

struct Kind {
    FeatureChangeEnum change;
    char const* text;
};
constexpr Kind kKinds[] = {
    {FEAT_CHANGE_VALUE_CHANGED, ""},
    {FEAT_CHANGE_STATE_CHANGED, "state:"},
    {FEAT_CHANGE_FEATURE_IMPORTED, "imported:"},
    {FEAT_CHANGE_SUPPORTED_CHANGED, "supported:"},
    {FEAT_CHANGE_REQUIRED_CHANGED, "required:"},
    {FEAT_CHANGE_USER_DEFINABLE_CHANGED, "definable:"},
    {FEAT_CHANGE_SUPPORTED_FEATURES_CHANGED, "supported-members:"},
    {FEAT_CHANGE_REQUIRED_FEATURES_CHANGED, "required-members:"},
    {FEAT_CHANGE_PARENT_SPECIFIED_OR_CREATED, "specified:"},
};

std::string KindText(FeatureChangeEnum change) {
    for (Kind const& kind : kKinds)
        if (kind.change == change) return kind.text;
    // Kinds without an entry in the table still show, under their debug names.
    return GetDebugName(change) + std::string(":");
}

// The kind of change, then what has changed.
std::pair<std::string, std::string> GetTexts(Notification const& notification) {
    if (auto const* const change = dynamic_cast<FeatureChangeNotification const*>(&notification))
        return {KindText(change->GetFeatureChangeId().GetFeatureChangeEnum()),
                ToText(change->GetSettingIdWithContext())};
    // Whatever is not a change of a setting is taken for an event.
    return {"", GetDebugName(EventEnum(notification.GetObserverSubject().GetSubjectEnum()))};
}

std::string ToText(NotificationBundle const& bundle) {
    // The set makes the text independent of the order of delivery and drops repeats. The empty
    // kind sorts first: "state:sides" and "copies" twice give "[copies state:sides]".
    std::set<std::pair<std::string, std::string>> texts;
    for (auto next = bundle.GetIterator(); next.MoreNotifications();) texts.insert(GetTexts(next.GetNext()));
    std::string all;
    for (auto const& [kind, subject] : texts) all += (all.empty() ? "" : " ") + kind + subject;
    return '[' + all + ']';
}

}  // namespace

void TestObserver::ProcessNotification(INotification const& notification, unsigned) {
    origin = GetOrigin(notification);
    auto const* const bundle = dynamic_cast<NotificationBundle const*>(&notification);
    if (bundle) {
        told.push_back(ToText(*bundle));
    } else {
        // What is not a bundle must be a Notification; the cast does not check it.
        auto const [kind, subject] = GetTexts(static_cast<Notification const&>(notification));
        told.push_back(kind + subject);
    }
    // Comes last because the answer may cause further notifications, whose texts then follow this
    // one.
    if (answer) answer();
}

}  // namespace drv
