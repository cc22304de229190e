/*
 * Turns the printer's reply, already held as a settings tree, into a flat list of restrictions.
 * ReadCbrList goes through the items; for each one ReadContext works out when it holds and
 * RestrictedReader what it takes away, and one item can yield several instances that share a
 * context. Whether a context is in effect is settled here, once, from the circumstances passed in,
 * and isn't looked at again when time goes on. RestrictSavedJobs needs the finished list, because
 * it draws conclusions from several instances together.
 */
#include "datamodel/restrictions/cbrinstance.h"

#include <atomic>
#include <set>

#include "datamodel/attributes/optionvalue.h"
#include "datamodel/datamodeldll/settings/settings.h"
#include "datamodel/dictionaries/vocabulary.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kRestrictions = FeatureNamed("context-based-restrictions");
constexpr tagFeatureEnum kContext = FeatureNamed("context");
constexpr tagFeatureEnum kUserName = FeatureNamed("user-name");
constexpr tagFeatureEnum kUserDomain = FeatureNamed("user-domain");
constexpr tagFeatureEnum kApplications = FeatureNamed("applications");
constexpr tagFeatureEnum kApplicationsAllBut = FeatureNamed("applications-all-but");
constexpr tagFeatureEnum kTimes = FeatureNamed("job-creation-times");
constexpr tagFeatureEnum kDays = FeatureNamed("days-of-week");
constexpr tagFeatureEnum kPeriods = FeatureNamed("day-time-periods");
constexpr tagFeatureEnum kRestricted = FeatureNamed("restricted");
constexpr tagFeatureEnum kRestrictedAllBut = FeatureNamed("restricted-all-but");

constexpr tagFeatureEnum kMedia = FeatureNamed("media");
constexpr tagFeatureEnum kInputTray = FeatureNamed("input-tray");
constexpr tagFeatureEnum kJobHoldUntil = FeatureNamed("job-hold-until");
constexpr tagFeatureEnum kSaveDisposition = FeatureNamed("save-disposition");
constexpr tagFeatureEnum kSaveContext = FeatureNamed("save-context");
constexpr tagValueEnum kPublic = ValueNamed(kSaveContext, "public");
constexpr tagValueEnum kPrivate = ValueNamed(kSaveContext, "private");
constexpr tagFeatureEnum kOperations = FeatureNamed("operations");
constexpr tagFeatureEnum kJobType = FeatureNamed("kdrv-job-type");
consteval tagValueEnum JobType(char const* name) { return ValueNamed(kJobType, name); }

// In the order of std::tm.
constexpr tagValueEnum kWeek[] = {
    ValueNamed(kDays, "sunday"),    ValueNamed(kDays, "monday"),   ValueNamed(kDays, "tuesday"),
    ValueNamed(kDays, "wednesday"), ValueNamed(kDays, "thursday"), ValueNamed(kDays, "friday"),
    ValueNamed(kDays, "saturday"),
};

// Users choose these features of a job as its type.
constexpr struct {
    // One of the job's features, found when the reply lists it as a feature that is off; jobType
    // is the value under which that is then recorded.
    tagFeatureEnum feature;
    tagValueEnum jobType;
} kJobTypes[] = {
    {FeatureNamed("proof-print"), JobType("proof-print")},
    {FeatureNamed("fax-out-col"), JobType("fax")},
    {FeatureNamed("job-password"), JobType("secure-print")},
    {FeatureNamed("job-print-with-saved-jobs"), JobType("print-with")},
    {FeatureNamed("job-hold-until-time"), JobType("delayed-print")},
};

// No administrator means more: neither restrictions, nor settings whose values must meet for one.
constexpr std::size_t kMostRestrictions = 1000, kMostTogether = 10;

using Path = FeatureIdWithContext;

// The result is empty both when nothing could be read and when the only value was the unspecified
// one, so callers treat the two alike.
ValSet ReadOptions(Settings const& reply, SettingIdWithContext const& path) {
    std::vector<ValueId> values;
    if (reply.GetOptionValues(path, values) != kReadSpecified) return {};
    ValSet options(values);
    options.Remove(kUnspecified);
    return options;
}

// When.

std::optional<CbrTimeWindows> ReadTimes(Settings const& reply, Path const& times) {
    // One list of periods for each day, with Sunday at index 0 as in kWeek. Windows add to these
    // lists, so several windows may name the same day.
    std::array<CbrTimeWindows::Periods, std::size(kWeek)> week;
    bool hasWindows = false;
    for (auto const& window : reply.GetListItemSettingIds(times)) {
        Path const path(*window);
        ValSet const days = ReadOptions(reply, Path(path, kDays));
        CbrTimeWindows::Periods periods;
        reply.GetRangeOfIntegerValues(Path(path, kPeriods), periods);
        // Periods that reach outside a single day are dropped here, before the test for an empty
        // window.
        std::erase_if(periods, [](RangeOfInteger const& period) {
            return period.GetLowerBound() < 0 || period.GetUpperBound() > CbrTimeWindows::kMidnight;
        });
        // A window that names neither days nor periods says nothing. Counting it would make the
        // restriction depend on time without any reason.
        if (days.IsEmpty() && periods.empty()) continue;
        hasWindows = true;
        if (periods.empty()) periods = {CbrTimeWindows::kWholeDay};
        // A missing half means no limit: Monday and Tuesday without periods put the whole day into
        // week[1] and week[2], while a period without days goes into all seven lists.
        for (std::size_t day = 0; day < std::size(kWeek); ++day)
            if (days.IsEmpty() || days.Contains(kWeek[day]))
                week[day].insert(week[day].end(), periods.begin(), periods.end());
    }
    // No value means that time doesn't matter. An empty week would mean the opposite, a
    // restriction that holds at no time.
    if (!hasWindows) return std::nullopt;
    return Merge(std::move(week));
}

std::optional<CbrContext> ReadContext(Settings const& reply, Path const& path,
                                      CbrCircumstances const& circumstances) {
    CbrContext context;
    CKString userName;
    // The name stays without a value unless the reply specifies one, since the test at the end
    // asks whether it was given, not whether it is empty.
    if (reply.GetStringValue(Path(path, kUserName), userName) == kReadSpecified) context.userName = userName;
    reply.GetStringValue(Path(path, kUserDomain), context.userDomain);
    context.applications = ReadOptions(reply, Path(path, kApplications));
    context.applicationsAllBut = ReadOptions(reply, Path(path, kApplicationsAllBut));
    // Either list is enough. The second counts only when it has entries; otherwise an absent list
    // would seem to contain no application and so fit every one.
    context.isInApplication = context.applications.Contains(circumstances.application) ||
                              (!context.applicationsAllBut.IsEmpty() &&
                               !context.applicationsAllBut.Contains(circumstances.application));
    context.times = ReadTimes(reply, Path(path, kTimes));
    if (context.times) {
        // The windows come in the printer's time, but now is on this computer's clock. They must
        // be shifted before Contain is asked, and it is the shifted windows that the context
        // keeps.
        context.times = Shift(*context.times, circumstances.clockDifference);
        context.isInTime = context.times->Contain(circumstances.now);
    }
    // A domain alone isn't enough to make a context. Without a name, an application or a time,
    // ReadItem leaves out the whole item.
    if (!context.userName && !context.HasApplications() && !context.times) return std::nullopt;
    return context;
}

// What.

// Reads the capabilities that the printer takes away. Kinds of jobs, and features that are off as a whole,
// are restricted each by itself; values of other settings only where they meet, such as colour on both sides.
class RestrictedReader {
public:
    RestrictedReader(Settings const& reply, Path const& item) : reply_(reply), item_(item) {}

    // The order of the steps decides the order of the entries, and the first entry of a
    // combination is the one by which reports name it. The later steps rely on ReadOthers to skip
    // what was read before it.
    std::vector<CbrInstance::Restricted> Read() {
        ReadFeatures(CapabilityId(kJobFeature, CAPTYPE_SUPPORTED_FEATURES));
        Add(together_, kInputTray, ReadValues(kMedia));
        ReadSaving();
        if (ReadValues(kJobHoldUntil).Contains(ValueNamed(kJobHoldUntil, "personal-release")))
            Add(alone_, kJobType, {JobType("personal-print")});
        ReadOthers();
        // Every job prints, so this setting would be the one that gives way to the others.
        if (alone_.size() + together_.size() > 1)
            std::erase_if(together_, [](CbrRestrictedFeature const& each) {
                return each.feature == kOperations && each.values.Contains(ValueNamed(kOperations, "2"));
            });

        std::vector<CbrInstance::Restricted> combinations;
        // Beyond the limit the item yields nothing at all, not even its entries that stand alone:
        // 10 settings that meet are accepted, 11 are not.
        if (together_.size() > kMostTogether) return combinations;
        // Each entry that stands alone gets its own instance, with all settings that must meet
        // behind it. With A and B alone and X and Y together, the result is A+X+Y and B+X+Y; with
        // nothing alone it is X+Y.
        for (CbrRestrictedFeature const& feature : alone_) {
            combinations.push_back({feature});
            combinations.back().insert(combinations.back().end(), together_.begin(), together_.end());
        }
        if (alone_.empty() && !together_.empty()) combinations.push_back(together_);
        return combinations;
    }

private:
    // A setting is restricted once, with all its values.
    void Add(CbrInstance::Restricted& restricted, tagFeatureEnum feature, ValSet const& values) {
        // An entry without values stands for the feature as a whole, so adding an empty set would
        // restrict far more than the reply says.
        if (values.IsEmpty()) return;
        // Entries for a whole feature are passed over, because adding values to one would narrow
        // it to those values.
        auto known = std::find_if(restricted.begin(), restricted.end(), [=](auto const& each) {
            return each.feature == feature && !each.values.IsEmpty();
        });
        // The insertion may move the elements, so the iterator must be the one it returns.
        if (known == restricted.end())
            known = restricted.insert(known, {feature, {}, GetReplacement(feature)});
        known->values.AddSet(values);
        // Checked after the values are added, so it also works when normal printing joins an entry
        // made earlier for another job type. A replacement named by the printer is kept.
        if (feature == kJobType && known->replacement == ValueId() &&
            known->values.Contains(JobType("normal-print")))
            known->replacement = JobType("personal-print");
    }

    // It stands beside what is restricted.
    ValueId GetReplacement(FeatureId const& feature) const {
        // Looks in the item itself, not in its "restricted" collection. An absent member, or one
        // that holds something other than a value, gives the unspecified ValueId.
        Attribute const* const member = reply_.FindListValue(item_)->GetAttribute(feature);
        auto const* const option =
            member ? dynamic_cast<OptionValue const*>(member->GetAttributeValuePtr()) : nullptr;
        return option && option->GetValue().GetAttributeIdType() == AttributeId::kValue
                   ? option->GetValueIdValueIncludeUnspecified()
                   : ValueId();
    }

    // The path is new and belongs to the caller. ReadValues may dereference it at once, since the
    // temporary lives until the end of the full expression.
    std::unique_ptr<SettingIdWithContext> GetPath(CapabilityId const& capability) const {
        return reply_.CreateChildSettingId(Path(item_, kRestricted), capability, false);
    }
    ValSet ReadValues(FeatureId const& feature) const {
        return ReadOptions(reply_,
                           *GetPath(CapabilityId(feature.GetFeatureEnum(), CAPTYPE_SUPPORTED_VALUES)));
    }

    void ReadFeatures(CapabilityId const& capability) {
        auto const path = GetPath(capability);
        ListOfFeaturesSettingsReference list(reply_, *path);
        if (reply_.GetListOfFeaturesSettingsReference(*path, list) != kReadSpecified) return;
        std::vector<FeatureId> features;
        list.GetVectorOfFeatures(features);
        // The set drops features named twice and puts them in the order of their ids. Without it,
        // a repeated feature would make two equal instances.
        for (FeatureId const& feature : std::set<FeatureId>(features.begin(), features.end())) {
            auto const jobType =
                std::find_if(std::begin(kJobTypes), std::end(kJobTypes), [&](auto const& row) {
                    // Rows count only among the features of the job. If proof-print and
                    // job-password are both off, Add joins them into one job type entry with the
                    // values proof-print and secure-print.
                    return capability.GetFeatureEnum() == kJobFeature && feature == row.feature;
                });
            if (jobType != std::end(kJobTypes))
                Add(alone_, kJobType, {jobType->jobType});
            else
                alone_.push_back({feature, {}, {}});
        }
    }

    void ReadSaving() {
        ValSet const disposition = ReadValues(kSaveDisposition), context = ReadValues(kSaveContext);
        if (disposition.Contains(ValueNamed(kSaveDisposition, "none")))
            Add(alone_, kJobType, {JobType("normal-print")});
        // The places matter only if saving itself is restricted; a "save-context" without one of
        // these two dispositions is passed over.
        if (!disposition.AreAnyValuesCommon(
                {ValueNamed(kSaveDisposition, "save-only"), ValueNamed(kSaveDisposition, "print-save")}))
            return;
        // Both places end up in one entry, because Add joins them. So "save-only" with "private"
        // restricts private saving, while "save-only" with neither place restricts the job type
        // for saving.
        for (tagValueEnum const place : {kPublic, kPrivate})
            if (context.Contains(place)) Add(alone_, kSaveContext, {place});
        if (!context.AreAnyValuesCommon({kPublic, kPrivate})) Add(alone_, kJobType, {JobType("save")});
    }

    // In the order of their numbers.
    void ReadOthers() {
        // The earlier steps have dealt with these. Reading them again would add the raw settings
        // beside the job types made from them.
        constexpr tagFeatureEnum kRead[] = {kJobFeature, kMedia, kSaveDisposition, kSaveContext,
                                            kJobHoldUntil};
        std::set<CapabilityId> capabilities;
        ListValue const* const members = reply_.FindListValue(Path(item_, kRestricted));
        for (std::size_t i = 0; members && i < members->GetSize(); ++i)
            if (auto const* const id =
                    dynamic_cast<CapabilityId const*>(members->GetAttribute(i)->GetAttributeIdPtr()))
                capabilities.insert(*id);
        for (CapabilityId const& capability : capabilities) {
            // The kind of capability decides how it is restricted: features that are off stand
            // alone, values of a setting must meet with the others. Other kinds are passed over.
            tagFeatureEnum const feature = capability.GetFeatureEnum();
            if (std::find(std::begin(kRead), std::end(kRead), feature) != std::end(kRead)) continue;
            if (capability.GetCapabilityTypeEnum() == CAPTYPE_SUPPORTED_FEATURES) ReadFeatures(capability);
            if (capability.GetCapabilityTypeEnum() == CAPTYPE_SUPPORTED_VALUES)
                Add(together_, feature, ReadValues(feature));
        }
    }

    // Both are references, so the reader mustn't outlive the reply or the path. ReadItem uses it
    // within one expression.
    Settings const& reply_;
    Path const& item_;
    CbrInstance::Restricted alone_, together_;
};

void ReadItem(Settings const& reply, Path const& item, CbrCircumstances const& circumstances, CbrList& list) {
    // An item that names what is left restricts the rest, and only the printer knows what that is.
    ListValue const* const allowed = reply.FindListValue(Path(item, kRestrictedAllBut));
    if (allowed && !allowed->IsEmpty()) return;
    auto const context = ReadContext(reply, Path(item, kContext), circumstances);
    if (!context) return;
    for (auto& restricted : RestrictedReader(reply, item).Read())
        list.push_back(MakeShared<CbrInstance>(*context, std::move(restricted)));
}

// Who may not save jobs may not print saved ones either. Where both public and private saving are restricted
// in the same context, no job is saved at all.
void RestrictSavedJobs(CbrList& list) {
    // Where several instances fit, the last one found counts. One instance may be both toPublic
    // and toPrivate, when a single entry holds both places.
    SharedPtr<CbrInstance> save, toPublic, toPrivate;
    for (auto const& instance : list)
        for (auto const& restricted : instance->GetRestrictedFeatures()) {
            auto const isOff = [&](tagFeatureEnum feature, tagValueEnum value) {
                return restricted.feature == feature && restricted.values.Contains(value);
            };
            if (isOff(kJobType, JobType("save"))) save = instance;
            if (isOff(kSaveContext, kPublic)) toPublic = instance;
            if (isOff(kSaveContext, kPrivate)) toPrivate = instance;
        }
    bool const areBothOff = toPublic && toPrivate;
    if (!areBothOff && !save) return;
    bool const isSavingOff = areBothOff && toPublic->GetContext() == toPrivate->GetContext();
    // The chosen pointer can't be null: without save, the return above leaves only the case where
    // both places are off.
    CbrContext const context = (save && !isSavingOff ? save : toPublic)->GetContext();
    auto const restrict = [&](tagValueEnum jobType) {
        list.push_back(
            MakeShared<CbrInstance>(context, CbrInstance::Restricted{{kJobType, ValSet{jobType}, {}}}));
    };
    // Two instances for public and private saving in one context are replaced by one for saving as
    // such, and the two for printing saved jobs follow. If only "save" was found, nothing is
    // removed and just those two are added.
    if (isSavingOff) {
        std::erase_if(list,
                      [&](auto const& instance) { return instance == toPublic || instance == toPrivate; });
        restrict(JobType("save"));
    }
    restrict(JobType("personal-saved-print"));
    restrict(JobType("saved-print"));
}

}  // namespace

CbrInstance::CbrInstance(CbrContext context, Restricted restricted)
    : IConstraintMsgRequest(ConstraintMsgTypeEnum{0}),
      context_(std::move(context)),
      restricted_(std::move(restricted)),
      number_([] {
          // Shared by all instances and atomic, so that instances made on different threads get
          // different numbers.
          static std::atomic<std::uint32_t> next;
          return next++;
      }()) {}

// Requests of another class have no number and are ordered by their message type; among instances,
// the one made earlier comes first.
bool CbrInstance::LessThan(IConstraintMsgRequest const& other) const {
    auto const* const instance = dynamic_cast<CbrInstance const*>(&other);
    return instance ? number_ < instance->number_ : GetConstraintMsgType() < other.GetConstraintMsgType();
}

ValueId GetDayOfWeek(std::size_t day) { return kWeek[day % std::size(kWeek)]; }

// The limit is tested before each item, not within it, so the last item read and the restrictions
// for saved jobs can take the list above it.
CbrList ReadCbrList(Settings const& reply, CbrCircumstances const& circumstances) {
    CbrList list;
    for (auto const& item : reply.GetListItemSettingIds(Path(kRestrictions)))
        if (list.size() < kMostRestrictions) ReadItem(reply, Path(*item), circumstances, list);
    RestrictSavedJobs(list);
    return list;
}

}  // namespace drv
