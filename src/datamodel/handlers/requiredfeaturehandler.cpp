#include "datamodel/handlers/requiredfeaturehandler.h"

#include <algorithm>

#include "base/executioncontext.h"
#include "datamodel/datamodeldll/capabilities/capabilitiesmanager.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/datamodeldll/settings/settings.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/handlers/effectivemediatype.h"
#include "datamodel/handlers/mediasizes.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

// A collection, or one of those in a list.
bool IsCollection(FeatureIdWithContext const& path) {
    FeatureId const feature = path.GetFeatureId();
    return (path.NamesListItem() ? feature.GetSyntax() : feature.GetUniqueSyntax()) == AVTE_LISTOFATTRIBUTES;
}

// What several pages differ in stays open while a dialog edits them.
bool IsLeftOpen(Settings const& settings, FeatureIdWithContext const& setting) {
    auto const& outermost = static_cast<FeatureId const&>(*setting.GetElements()[0]);
    return settings.GetFeaturePolicies().IsDraft(outermost) && settings.Exists(setting) &&
           !settings.IsSpecified(setting);
}

// Paper that is described has no name, paper of mixed sizes no sides, and letterhead or recycled paper no
// type beside what it is. Where there are sides, the name of the size follows from them. And no pages are the
// usual ones of an exception.
bool IsRuledOut(FeatureId const& member, Settings const& settings, FeatureIdWithContext const& collection) {
    auto const get = [&](tagFeatureEnum feature) {
        ValueId value;
        return settings.GetOptionValue(FeatureIdWithContext(collection, feature), value) == kReadSpecified
                   ? value.GetValueEnum()
                   : kUnspecified;
    };
    switch (member.GetFeatureEnum()) {
        case FeatureNamed("pages"):
            return true;
        case FeatureNamed("media"):
            return settings.IsSpecified(FeatureIdWithContext(collection, kMediaCollection));
        case kMediaSize:
            return get(kSizeOption) == kMixedSizes;
        case kSizeOption:
            return settings.IsSpecified(FeatureIdWithContext({collection, kMediaSize}, kWidth));
        case FeatureNamed("media-type"): {
            MediaDescription const media{.prePrinted = get(FeatureNamed("media-pre-printed")),
                                         .recycled = get(FeatureNamed("media-recycled"))};
            return GetEffectiveMediaType(media) != kUnspecified;
        }
        default:
            return false;
    }
}

// With a list, what was already specified in it begins to count.
void AddSpecifiedMembers(Settings const& settings, SettingIdWithContext const& path, ListValue const& list,
                         SetOfSettingIds& members) {
    for (std::size_t i = 0; i < list.GetSize(); ++i) {
        Attribute const& member = *list.GetAttribute(i);
        AttributeValue const& value = *member.GetAttributeValuePtr();
        if (!value.IsSpecified()) continue;
        auto const memberPath = settings.CreateChildSettingId(path, *member.GetAttributeIdPtr(), true);
        members.InsertSetting(*memberPath);
        if (value.IsList()) AddSpecifiedMembers(settings, *memberPath, value.GetListValue(), members);
    }
}

}  // namespace

void RequiredFeatureHandler::StartEnforcingRequiredFeatures() {
    ExecutionContextLifetime const context({0, "RequiredFeatureHandler::StartEnforcingRequiredFeatures"});
    observers_.RegisterObserver(*this, SETTINGS_CURRENT, FeatureIdWithContext(kAnyFeature),
                                FEAT_CHANGE_PARENT_SPECIFIED_OR_CREATED,
                                OBSERVER_PRIORITY_REQUIRED_FEATURE_ENFORCEMENT);
}

void RequiredFeatureHandler::ProcessNotification(INotification const& notification, unsigned) {
    // Reading capabilities can add some. Who hears of that may change settings, and others must hear of it.
    MassSet capabilityReports(capabilities_.GetCapabilitiesSettings());
    SetOfSettingIds added;
    {
        DisableSettingsNotifications const suspended(settings_, true);
        ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
            FeatureIdWithContext const path(change.GetSettingIdWithContext());
            if (IsCollection(path) && settings_.IsSpecified(path))
                RequiredFeaturesSettingsValidation(settings_, capabilities_, path, path, added);
        });
    }
    // At the start everybody hears of everything, and only after this.
    if (GetOrigin(notification) != ChangeOrigin::kStart) {
        DeferSettingsNotifications const deferral(settings_);  // as those of a new collection are
        settings_.ReportChangesForSettings(std::move(added));
    }
    capabilityReports.Close();
}

void RequiredFeatureHandler::RequiredFeaturesSettingsValidation(Settings& settings,
                                                                CapabilitiesManager const& capabilities,
                                                                FeatureIdWithContext const& path,
                                                                FeatureIdWithContext const& capabilityPath,
                                                                SetOfSettingIds& added) {
    ExecutionContextLifetime const context({0, "RequiredFeatureHandler::RequiredFeaturesSettingsValidation"});
    DisableSettingsNotifications const suspended(settings, true);
    for (FeatureId const& member : capabilities.GetRequiredFeatures(capabilityPath)) {
        // A collection that requires itself would never be complete.
        if (capabilities.IsStatusFeature(member) || path.Contains(member) ||
            IsRuledOut(member, settings, path))
            continue;
        auto const getMember = [&](FeatureIdWithContext const& collection) {
            return FeatureIdWithContext(*settings.CreateChildSettingId(collection, member, false));
        };
        FeatureIdWithContext setting = getMember(path);
        bool const isList = member.GetUniqueSyntax() == AVTE_LISTOFVALUES;
        bool const holdsCollections = member.GetSyntax() == AVTE_LISTOFATTRIBUTES;
        if (isList && !holdsCollections) setting.PushListOfValuesItemId(ListOfValuesItemId(0));
        if (IsLeftOpen(settings, setting)) continue;
        if (!settings.IsSpecified(setting)) {
            // Where a ticket or a preset says nothing, the value from before it is still there.
            if (!holdsCollections && !isList && settings.Exists(setting))
                settings.SetValue(setting, settings.CreateDefaultAttributeValue(setting));
            settings.SetIsSpecified(setting, true);
            added.InsertSetting(setting);
            if (ListValue const* const list = settings.FindListValue(setting))
                AddSpecifiedMembers(settings, setting, *list, added);
        }
        if (holdsCollections && !isList)
            RequiredFeaturesSettingsValidation(settings, capabilities, setting, getMember(capabilityPath),
                                               added);
    }
}

}  // namespace drv
