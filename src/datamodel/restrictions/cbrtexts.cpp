/*
 * Turns a list of restrictions into lines of text for people. Describe joins up to three parts:
 * what isn't allowed, at which times, and in which applications. Each part ends in Introduce,
 * which puts an opening before a list or yields nothing when the list is empty. The instances are
 * pooled, not told one by one: their values go into one set and their hours into one week, which
 * the functions of cbrtimewindows.h merge and group. Texts come from the system's resources or the
 * product's strings, with names from the settings to fall back on.
 */
#include "datamodel/restrictions/cbrtexts.h"

#include "base/product.h"
#include "base/textresources.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "platform/clock.h"

namespace drv {

namespace {

// The system's own texts.
constexpr std::uint32_t kNotAllowed = 2959, kPublicText = 4173, kPrivateText = 564, kApplies = 3878,
                        kEveryDay = 982, kAllDay = 2879, kInAllApplicationsExcept = 1721,
                        kInApplications = 2842;

constexpr tagFeatureEnum kSaveContext = FeatureNamed("save-context");

// DescribeDays gives an empty entry for days that need no mention. Without the first check it
// would leave a stray comma.
void AddToList(CKString& list, CKString const& entry) {
    if (entry.IsEmpty()) return;
    if (!list.IsEmpty()) list += ", ";
    list += entry;
}

CKString Introduce(std::uint32_t opening, CKString const& list) {
    return list.IsEmpty() ? CKString() : TextResourceLoader::LoadStringW(opening) + " " + list;
}

// The two values of save-context have texts among the system's own. The others are looked up by
// their number in the product's strings, and one without a text there shows its display string
// rather than nothing.
CKString GetValueText(ValueId const& value, ProductStringLoader const& texts) {
    if (value == ValueNamed(kSaveContext, "public")) return TextResourceLoader::LoadStringW(kPublicText);
    if (value == ValueNamed(kSaveContext, "private")) return TextResourceLoader::LoadStringW(kPrivateText);
    CKString const text = texts.GetStringForValue(static_cast<std::uint32_t>(value.GetValueEnum()));
    return text.IsEmpty() ? value.GetDisplayString() : text;
}

// Values, and settings that are restricted as a whole.
CKString DescribeValues(CbrList const& restrictions, ProductStringLoader const& texts) {
    ValSet values;
    std::vector<CKString> named;  // values of several settings may have one text
    CKString list;
    auto const add = [&](CKString const& text) {
        if (std::find(named.begin(), named.end(), text) != named.end()) return;
        named.push_back(text);
        AddToList(list, text);
    };
    // A feature that comes without values is restricted as a whole, so its own name is told. These
    // names are added at once and thus stand before the values, which wait in the set until the
    // loop is over.
    for (auto const& instance : restrictions)
        for (CbrRestrictedFeature const& restricted : instance->GetRestrictedFeatures())
            if (restricted.values.IsEmpty())
                add(GetSettingText(restricted.feature, texts));
            else
                values.AddSet(restricted.values);
    for (ValueId const value : values) add(GetValueText(value, texts));
    return Introduce(kNotAllowed, list);
}

// Seconds are dropped, and so are minutes of zero: 61200 gives 5PM and 34200 gives 9:30AM. The end
// of the day, 86400, is hour 24 and wraps to 0, so it reads 12AM.
CKString DescribeTime(std::int32_t seconds) {
    std::tm time{};
    time.tm_hour = seconds / 3600 % 24;
    time.tm_min = seconds / 60 % 60;
    return platform::FormatCalendar(time.tm_min ? "%#I:%M%p" : "%#I%p", time);
}

// There must be at least one period, as the first is read unasked. GetDaysWithSameHours makes no
// run without hours.
CKString DescribeDays(CbrDays const& days, ProductStringLoader const& texts) {
    auto const getDay = [&](std::size_t day) { return GetValueText(GetDayOfWeek(day), texts); };
    // Merged periods don't touch, so one that fills the day stands alone and a look at the first
    // is enough.
    bool const isAllDay = days.periods.front() == CbrTimeWindows::kWholeDay, isEveryDay = days.count == 7;
    CKString times = isAllDay ? TextResourceLoader::LoadStringW(kAllDay) : CKString();
    for (RangeOfInteger const& period : days.periods)
        if (!isAllDay && period.GetLowerBound() < period.GetUpperBound())
            AddToList(times,
                      DescribeTime(period.GetLowerBound()) + "-" + DescribeTime(period.GetUpperBound()));
    // All day on every day is no limit worth telling. No times are left either when each period
    // ends where it starts.
    if (times.IsEmpty() || (isAllDay && isEveryDay)) return {};
    if (isEveryDay) return TextResourceLoader::LoadStringW(kEveryDay) + "/" + times;
    // A run may pass the end of the week: Saturday and Sunday have first 6 and count 2, so the
    // last day is asked for as 7. Monday to Friday gives 1 + 5 - 1 = 5.
    CKString const last = days.count > 1 ? "-" + getDay(days.first + days.count - 1) : CKString();
    return getDay(days.first) + last + "/" + times;
}

// Hours of all instances are put together before the merge, so 9AM-12PM from one and 12PM-5PM from
// another read 9AM-5PM. Instances without times add nothing.
CKString DescribeTimes(CbrList const& restrictions, ProductStringLoader const& texts) {
    std::array<CbrTimeWindows::Periods, 7> week;
    for (auto const& instance : restrictions)
        if (auto const& times = instance->GetContext().times)
            for (std::size_t day = 0; day < week.size(); ++day)
                week[day].insert(week[day].end(), times->days[day].begin(), times->days[day].end());
    CKString list;
    for (CbrDays const& days : GetDaysWithSameHours(Merge(std::move(week))))
        AddToList(list, DescribeDays(days, texts));
    return Introduce(kApplies, list);
}

CKString DescribeApplications(CbrList const& restrictions) {
    ValSet applications, allBut;
    for (auto const& instance : restrictions) {
        applications.AddSet(instance->GetContext().applications);
        allBut.AddSet(instance->GetContext().applicationsAllBut);
    }
    // As soon as one instance names exceptions, the text lists exceptions. An application that
    // another instance names outright is no longer one: all but excel and word, together with one
    // for excel, leaves word.
    bool const isExcept = !allBut.IsEmpty();
    if (isExcept) allBut.RemoveSet(applications);
    CKString names;
    for (ValueId const application : isExcept ? allBut : applications)
        AddToList(names, application.GetValueName());
    return Introduce(isExcept ? kInAllApplicationsExcept : kInApplications, names);
}

}  // namespace

CKString Describe(CbrList const& restrictions, bool onlyInEffect, ProductStringLoader const& texts) {
    CKString text = DescribeValues(restrictions, texts);
    auto const alwaysHolds = [](auto const& instance) {
        return !instance->GetContext().times && !instance->GetContext().HasApplications();
    };
    // One instance without times or applications is enough to end here with the values alone,
    // whatever limits the others have.
    if (std::any_of(restrictions.begin(), restrictions.end(), alwaysHolds)) return text;
    // The same instance must be in effect and have the flag set; flags of instances that aren't in
    // effect don't count. Once a line is shown, though, it is made from all the restrictions
    // given.
    auto const isShown = [&](auto const& matters) {
        return !onlyInEffect ||
               std::any_of(restrictions.begin(), restrictions.end(), [&](auto const& instance) {
                   return instance->GetContext().IsInEffect() && matters(instance->GetContext());
               });
    };
    CKString times, applications;
    if (isShown([](CbrContext const& context) { return context.isInTime; }))
        times = DescribeTimes(restrictions, texts);
    if (isShown([](CbrContext const& context) { return context.isInApplication; }))
        applications = DescribeApplications(restrictions);
    if (!times.IsEmpty()) text += "\r\n" + times;
    // Summary pages set the last line apart with the second return.
    if (!applications.IsEmpty()) text += (onlyInEffect || times.IsEmpty() ? "\r\n" : "\r\r\n") + applications;
    return text;
}

CKString GetSettingText(FeatureId const& setting, ProductStringLoader const& texts) {
    CKString const text = texts.GetStringForFeature(static_cast<std::uint32_t>(setting.GetFeatureEnum()));
    return text.IsEmpty() ? setting.GetUniqueName() : text;
}

}  // namespace drv
