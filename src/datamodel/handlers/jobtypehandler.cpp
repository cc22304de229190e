/*
 * Works out which job types a printer can offer, and looks after the time until which a print or a
 * fax is held. IntegrateSourceData derives the types from the capabilities that are there by then,
 * so those must be complete enough to ask. Afterwards, observers on the default and the current
 * settings report hold times and the older settings for hour, minute and half of the day.
 * ProcessNotification sorts these by settings and collection, then either corrects the time or
 * converts the older settings into one. Print and fax share this path and differ only in their
 * Delay.
 */
#include "datamodel/handlers/jobtypehandler.h"

#include "base/environment.h"
#include "base/number.h"
#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/datamodeldll/services/sourcedataintegrator.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/featureref/listfeaturerefs.h"
#include "datamodel/handlers/differences.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kJobType = FeatureNamed("kdrv-job-type");
constexpr tagFeatureEnum kHoldTime = FeatureNamed("job-hold-until-time");
constexpr tagFeatureEnum kFax = FeatureNamed("fax-out-col");
constexpr tagFeatureEnum kFaxSending = FeatureNamed("kdrv-lanfax-send");
constexpr tagFeatureEnum kPassword = FeatureNamed("job-password");
constexpr tagFeatureEnum kPasswordOverride = FeatureNamed("kdrv-job-password-override");
constexpr tagFeatureEnum kPasswordBackup = FeatureNamed("kdrv-job-password-backup");
constexpr tagFeatureEnum kSaving = FeatureNamed("job-save-disposition");
constexpr tagFeatureEnum kSaveInfo = FeatureNamed("save-info");
constexpr tagFeatureEnum kMailbox = FeatureNamed("save-location-mailbox-number");
constexpr tagFeatureEnum kSaveLocation = FeatureNamed("save-location");
constexpr tagFeatureEnum kSecureSavedJob = FeatureNamed("kdrv-secure-saved-job");
constexpr tagFeatureEnum kHold = FeatureNamed("job-hold-until");
constexpr tagFeatureEnum kProduct = FeatureNamed("kdrv-printer-product-uid");

// What can leave later: the collection with its time, and the settings in which older versions kept that.
struct Delay {
    tagFeatureEnum collection;
    tagFeatureEnum hour, minute, halfOfDay;
    tagFeatureEnum mode;
    tagValueEnum delayed;  // the mode in which the time counts

    FeatureIdWithContext GetMember(tagFeatureEnum member) const { return {collection, member}; }
};
constexpr Delay kDelayedPrint{
    kJobFeature,
    FeatureNamed("kdrv-delay-print-hour"),
    FeatureNamed("kdrv-delay-print-minute"),
    FeatureNamed("kdrv-delay-print-am-pm"),
    kJobType,
    ValueNamed(kJobType, "delayed-print"),
};
constexpr Delay kDelayedFax{
    kFax,
    FeatureNamed("kdrv-lanfax-delay-hour"),
    FeatureNamed("kdrv-lanfax-delay-minute"),
    FeatureNamed("kdrv-lanfax-delay-am-pm"),
    kFaxSending,
    ValueNamed(kFaxSending, "lanfax-send-at"),
};
// Pointers, not copies: ConvertDelay recognises kDelayedPrint by its address.
constexpr Delay const* kDelays[] = {&kDelayedPrint, &kDelayedFax};

std::vector<ValueId> GetJobTypes(ICapabilitiesIntegrator const& capabilities, CKString const& product) {
    std::vector<ValueId> types;
    auto const addIf = [&types](bool isOffered, tagValueEnum type) {
        if (isOffered) types.push_back(type);
    };
    auto const isSupported = [&](auto... path) { return capabilities.IsSupported({path...}); };

    // These two need no capability. So the list is never empty, and "normal-print", which
    // IntegrateSourceData makes the default, is among the types.
    addIf(true, ValueNamed(kJobType, "normal-print"));
    addIf(true, ValueNamed(kJobType, "none"));
    addIf(isSupported(kPassword), ValueNamed(kJobType, "secure-print"));
    addIf(isSupported(FeatureNamed("proof-print")), ValueNamed(kJobType, "proof-print"));
    addIf(isSupported(kHoldTime), ValueNamed(kJobType, "delayed-print"));
    addIf(isSupported(kFax), ValueNamed(kJobType, "fax"));
    // At most one type for saving is offered. A printer with both mailboxes and a save location
    // gets "save" alone. "personal-saved-print" is left for one that can save but has neither,
    // unless it is one of the two products named below.
    if (isSupported(kSaving, kSaveInfo, kMailbox))
        types.push_back(ValueNamed(kJobType, "save"));
    else if (isSupported(kSaving, kSaveInfo, kSaveLocation))
        types.push_back(ValueNamed(kJobType, "saved-print"));
    else
        addIf(isSupported(kSaving) && product != "JAMD" && product != "JAMV",
              ValueNamed(kJobType, "personal-saved-print"));
    if (isSupported(kHold)) {
        std::vector<ValueId> holds;
        capabilities.GetSupportedValueIds(kHold, holds);
        auto const canHold = [&](tagValueEnum hold) {
            return std::find(holds.begin(), holds.end(), ValueId(hold)) != holds.end();
        };
        // Again one type at most: a printer that can hold both for personal release and
        // indefinitely offers "personal-print" and not "hold-job".
        if (canHold(ValueNamed(kHold, "personal-release")))
            types.push_back(ValueNamed(kJobType, "personal-print"));
        else
            addIf(canHold(ValueNamed(kHold, "indefinite")), ValueNamed(kJobType, "hold-job"));
    }
    addIf(isSupported(FeatureNamed("job-print-with-saved-jobs")), ValueNamed(kJobType, "print-with"));
    addIf(isSupported(FeatureNamed("form-save")), ValueNamed(kJobType, "create-background-form"));
    return types;
}

void KeepWithinOneDay(DateTimeFeatureRef holdTime) {
    UtcTime time;
    // Without a time there is nothing to correct. This handler also observes the time that it sets
    // here, so it writes only if the move returns true. Writing regardless could call it again and
    // again.
    if (holdTime.GetValue(time) && time.MoveWithinOneDayAfterNow()) holdTime.SetValue(time);
}

// Of a clock with 24 hours. With the other clock, 12 AM is midnight and 12 PM noon.
int GetHour(int hour, ValueId const& halfOfDay) {
    if (OperatingSystem::Uses24HourClock()) return hour;
    bool const isAfternoon = halfOfDay.GetValueEnum() == ValueNamed(kDelayedPrint.halfOfDay, "PM");
    bool const isMorning = halfOfDay.GetValueEnum() == ValueNamed(kDelayedPrint.halfOfDay, "AM");
    // 3 PM becomes 15. 12 PM isn't below 12, so it passes this line and stays 12, and 12 AM
    // becomes 0 below. An hour that is past 12 already, such as 15 PM, stays 15, and one above 23,
    // such as 30, becomes 0.
    if (isAfternoon && hour < 12) return hour + 12;
    return (isMorning && hour == 12) || hour > 23 ? 0 : hour;
}

// Gives the hold time what older versions have kept as hour and minute.
void ConvertDelay(ListOfFeaturesRef const& settings, Delay const& delay) {
    auto holdTime = settings.GetDateTimeFeature(delay.GetMember(kHoldTime));
    CKString hour, minute;
    // The hour decides whether there is anything to convert. Without one, the hold time keeps its
    // value, and only the mode is looked at below.
    if (settings.GetStringFeature(delay.GetMember(delay.hour)).GetValue(hour)) {
        settings.GetStringFeature(delay.GetMember(delay.minute)).GetValue(minute);
        // Any number may have been stored, and only the time of day counts.
        constexpr int kHours = 24, kMinutes = 24 * 60;
        // The date stays as it comes from here, and only hour, minute and second are replaced.
        // With a 24-hour clock, GetHour lets a stored 30 through, and the remainder makes it 6.
        std::tm calendar = KDateTime::GetTickCount();
        calendar.tm_hour = GetHour(Number(hour).GetLongValue(),
                                   settings.GetOptionFeature(delay.GetMember(delay.halfOfDay)).GetValue()) %
                           kHours;
        calendar.tm_min = Number(minute).GetLongValue() % kMinutes;
        calendar.tm_sec = 0;
        UtcTime time = UtcTime::FromLocalTime(calendar);
        // The converted time has the current date and may be past: a stored 9:00 that is read at
        // 15:00, for example. It is moved before it is set, and set whatever the move returns, as
        // it is new in either case.
        time.MoveWithinOneDayAfterNow();
        holdTime.SetValue(time);
    }
    tagValueEnum const mode =
        settings.GetOptionFeature(delay.GetMember(delay.mode)).GetValue().GetValueEnum();
    // A print without a job type keeps its time, but a fax without a sending mode doesn't. With
    // the job type "proof-print", the time goes as well, even if it has just been converted.
    bool const isDelayed = mode == delay.delayed || (mode == kUnspecified && &delay == &kDelayedPrint);
    if (!isDelayed && holdTime.IsSpecified()) holdTime.SetIsSpecified(false);
}

}  // namespace

void JobTypeHandler::IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) {
    ICapabilitiesIntegrator& capabilities = integrator.GetCapabilitiesIntegrator();
    ListOfFeaturesRef const defaults = integrator.GetDefaultSettings();
    CKString product;
    defaults.GetStringFeature(kProduct).GetValue(product);

    // The empty path stands for the job itself, to which the members are added.
    FeatureIdWithContext const job;
    std::vector<FeatureId> members{kJobType};
    // The same condition by which GetJobTypes offers "save", so the setting for secure saved jobs
    // comes along with that type.
    bool const hasMailboxes = capabilities.IsSupported({kSaving, kSaveInfo, kMailbox});
    if (hasMailboxes) members.push_back(kSecureSavedJob);
    if (capabilities.IsSupported(kPassword))
        members.insert(members.end(), {kPasswordOverride, kPasswordBackup});
    capabilities.AddListOfFeaturesSupportedCapability(job, members, kMergeItems);
    capabilities.AddOptionsCapability(kJobType, GetJobTypes(capabilities, product), kReplaceItems);
    defaults.GetOptionFeature(kJobType).SetValue(ValueId(ValueNamed(kJobType, "normal-print")));
    if (hasMailboxes) defaults.GetBooleanFeature(kSecureSavedJob).SetValue(true);
}

void JobTypeHandler::RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) {
    Register(observers, SETTINGS_DEFAULT);
}
void JobTypeHandler::RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) {
    Register(observers, SETTINGS_CURRENT);
    // Registered for the current settings alone, and besides the upgrade observer in Register:
    // this one tells when the sending mode gets a new value, which can make a hold time obsolete.
    observers.RegisterObserver(*this, SETTINGS_CURRENT, kDelayedFax.GetMember(kFaxSending),
                               FEAT_CHANGE_VALUE_CHANGED, OBSERVER_PRIORITY_FEATURE_SYNC);
}

void JobTypeHandler::Register(DataModelObserverInterfaces& observers, SettingsEnum settings) {
    auto const watchImports = [&](FeatureIdWithContext const& path) {
        observers.RegisterUpgradeObserver(*this, settings, path, OBSERVER_PRIORITY_FEATURE_SYNC);
    };
    for (Delay const* const delay : kDelays) {
        for (tagFeatureEnum const old : {delay->hour, delay->minute, delay->halfOfDay})
            watchImports(delay->GetMember(old));
        // Who has written the time itself needs no conversion.
        watchImports(delay->GetMember(kHoldTime));
        // The time is watched in both ways. This observer also hears of later changes, so that a
        // new time is brought within one day too.
        observers.RegisterObserver(*this, settings, delay->GetMember(kHoldTime), FEAT_CHANGE_VALUE_CHANGED,
                                   OBSERVER_PRIORITY_FEATURE_SYNC);
    }
    // An import may bring the sending mode without any older time. ConvertDelay must still run
    // then, to drop a hold time that doesn't fit the mode.
    watchImports(kDelayedFax.GetMember(kFaxSending));
}

void JobTypeHandler::ProcessNotification(INotification const& notification, unsigned) {
    // Being sets, they merge what belongs together: hour, minute and half of the day of one fax
    // give a single entry, and so one conversion, after all the changes have been gathered.
    std::set<std::pair<SettingsEnum, tagFeatureEnum>> withNewTime, withOldSettings;  // by their collections
    bool hasSendingChanged = false;
    ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
        SettingIdWithContext const& path = change.GetSettingIdWithContext();
        bool const isTime = path.GetSetting().GetFeatureEnum() == kHoldTime;
        // Apart from the hold time, the sending mode is the only setting registered for
        // FEAT_CHANGE_VALUE_CHANGED, so its path needn't be checked. Another setting watched in
        // that way would be taken for it. The return ends only the work on this one change.
        if (!isTime && change.GetFeatureChangeId() == FEAT_CHANGE_VALUE_CHANGED) {
            hasSendingChanged = true;
            return;
        }
        (isTime ? withNewTime : withOldSettings)
            .emplace(change.GetSettingsInstanceId().GetSettingsEnum(),
                     path.Contains(FeatureId(kFax)) ? kFax : kJobFeature);
    });
    // A time that came by itself wins: if a notification brings both the hold time and an old hour
    // for the same collection, only KeepWithinOneDay runs. Print and fax are decided separately,
    // as are default and current settings.
    auto const update = [&](SettingsEnum instance, ListOfFeaturesRef const& settings) {
        for (Delay const* const delay : kDelays)
            if (withNewTime.contains({instance, delay->collection}))
                KeepWithinOneDay(settings.GetDateTimeFeature(delay->GetMember(kHoldTime)));
            else if (withOldSettings.contains({instance, delay->collection}))
                ConvertDelay(settings, *delay);
    };
    if (services_) {
        MassSet massSet(*services_);
        update(SETTINGS_CURRENT, services_->GetFeatures());
        if (hasSendingChanged) {
            tagValueEnum const sending =
                services_->GetOptionFeature(kDelayedFax.GetMember(kFaxSending)).GetValue().GetValueEnum();
            // The flag is renewed at each change of the mode, whoever made it, so that the next
            // comparison starts from the right state. If the user goes from "lanfax-send-at" to
            // "lanfax-send-now", the old value is true and the hold time is dropped. If a load
            // does the same, the flag changes but the time stays.
            bool const wasDelayed = std::exchange(isFaxDelayed_, sending == kDelayedFax.delayed);
            if (wasDelayed && sending == ValueNamed(kFaxSending, "lanfax-send-now") &&
                GetOrigin(notification) == ChangeOrigin::kUser)
                SetIsSpecified(services_->GetDateTimeFeature(kDelayedFax.GetMember(kHoldTime)), false);
        }
        massSet.Close();
    }
    // The defaults can be updated without the services, and the current settings without the
    // integrator. This is outside the MassSet, which belongs to the services.
    if (integrator_) update(SETTINGS_DEFAULT, integrator_->GetDefaultSettings());
}

}  // namespace drv
