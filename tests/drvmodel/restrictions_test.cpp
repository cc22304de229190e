// What an administrator has set at the printer, from its reply to what the user can choose and read.
#include <gtest/gtest.h>

#include "base/environment.h"
#include "base/time.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/restrictions/cbrconstraints.h"
#include "datamodel/restrictions/cbrservices.h"
#include "datamodel/restrictions/cbrtranslator.h"
#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/paths.h"

namespace drv {
namespace {

// Feeds the data model the XML reply a printer gives about what its administrator forbids, then
// checks what a user can still choose and which texts explain a refusal. Small builders put the
// reply together, StatePrinter describes a printer with a few settings, and RestrictedModel joins
// both around a real DataModel. The reply is imported while the model is being set up, when it
// asks whether the user is restricted; Import and Restore act on a model that is already running.
// Tests that depend on the day or hour fix the clock with SetClock before they build a model.
constexpr tagFeatureEnum kColorEffects = FeatureNamed("color-effects-type");
constexpr tagValueEnum kColor = ValueNamed(kColorEffects, "color");
constexpr tagValueEnum kGray = ValueNamed(kColorEffects, "monochrome-grayscale");
constexpr tagFeatureEnum kColorAdjustment = FeatureNamed("color-adjustment-set");
constexpr tagValueEnum kAdjustGray = ValueNamed(kColorAdjustment, "monochrome-grayscale");
constexpr tagValueEnum kAdjustNothing = ValueNamed(kColorAdjustment, "none");
constexpr tagFeatureEnum kSides = FeatureNamed("sides");
constexpr tagValueEnum kOneSided = ValueNamed(kSides, "one-sided");
constexpr tagValueEnum kTwoSided = ValueNamed(kSides, "two-sided-long-edge");
constexpr tagFeatureEnum kQuality = FeatureNamed("print-quality-level");
constexpr tagValueEnum kStandard = ValueNamed(kQuality, "standard"),
                       kEnhanced = ValueNamed(kQuality, "enhanced"),
                       kPhotographic = ValueNamed(kQuality, "photographic");
constexpr tagFeatureEnum kTray = FeatureNamed("input-tray");
constexpr tagValueEnum kTray1 = ValueNamed(kTray, "tray-1"), kTray2 = ValueNamed(kTray, "tray-2");
constexpr tagFeatureEnum kDialogTray = FeatureNamed("kdrv-priv-ui-tray");
// Being consteval, this takes only names known at compile time, so a tray name computed at run
// time can't be passed.
consteval tagValueEnum DialogTray(char const* name) { return ValueNamed(kDialogTray, name); }
constexpr tagFeatureEnum kSeparators = FeatureNamed("kdrv-separator-col");
constexpr tagFeatureEnum kFinishings = FeatureNamed("finishings");
constexpr tagValueEnum kStaple = ValueNamed(kFinishings, "20"), kPunch = ValueNamed(kFinishings, "21");
constexpr tagFeatureEnum kCopies = FeatureNamed("copies");
constexpr tagFeatureEnum kJobType = FeatureNamed("kdrv-job-type");
consteval tagValueEnum JobType(char const* name) { return ValueNamed(kJobType, name); }
constexpr tagValueEnum kNormal = JobType("normal-print");
constexpr tagFeatureEnum kJobSave = FeatureNamed("job-save-disposition");
constexpr tagFeatureEnum kSaveInfo = FeatureNamed("save-info");
constexpr tagFeatureEnum kSaveContext = FeatureNamed("save-context");
constexpr tagValueEnum kPublic = ValueNamed(kSaveContext, "public");
constexpr tagValueEnum kPrivate = ValueNamed(kSaveContext, "private");
constexpr tagFeatureEnum kCover = FeatureNamed("cover-front");
constexpr char kRules[] = "http://printer/rules";

// Elements of a reply.
std::string Element(std::string const& name, std::string const& syntax, std::string const& content) {
    // The content goes in unescaped, which is what lets one element hold others. Plain text passed
    // here must therefore be free of markup characters.
    return "<" + name + " syntax=\"" + syntax + "\">" + content + "</" + name + ">";
}
// The syntax describes each value, while the list itself is always a 1setOf. Lists of settings use
// the default keyword, program names need "name", and numbered values such as finishings need
// "enum".
std::string List(std::string const& name, std::initializer_list<std::string> values,
                 std::string const& syntax = "keyword") {
    std::string items;
    for (auto const& value : values) items += Element("value", syntax, value);
    return Element(name, "1setOf", items);
}
// The context says when and for whom the restriction holds, the restricted part what it forbids.
// Replacements stand beside these two, not inside them, and are left out by default.
std::string Restriction(std::string const& context, std::string const& restricted,
                        std::string const& replacements = {}) {
    return Element("value", "collection",
                   Element("context", "collection", context) +
                       Element("restricted", "collection", restricted) + replacements);
}
// The extra elements go after the list of restrictions, directly under the root; the web link and
// the printer's own time are passed this way. An empty string for the restrictions still gives a
// well-formed reply, one that restricts nothing.
std::string Reply(std::string const& restrictions, std::string const& more = {}) {
    return R"(<?xml version="1.0" encoding="UTF-8"?><GetPrintContextBasedRestrictionsResponse version="2.0">)" +
           Element("context-based-restrictions", "1setOf", restrictions) + more +
           "</GetPrintContextBasedRestrictionsResponse>";
}

// Both bounds are seconds since midnight, so nine to noon is 32400 to 43200.
std::string Period(int start, int end) {
    return Element("value", "rangeOfInteger",
                   Element("lower-bound", "integer", std::to_string(start)) +
                       Element("upper-bound", "integer", std::to_string(end)));
}
// No days, or no periods, stand for all.
std::string Times(std::initializer_list<std::string> days, std::string const& periods = {}) {
    // Days and periods are joined into one string first, so the list holds a single collection in
    // which both apply together. Two values here would be two separate times. A part that is empty
    // is left out entirely instead of being written as an empty list.
    return List("job-creation-times",
                {(days.size() ? List("days-of-week", days) : "") +
                 (periods.empty() ? "" : Element("day-time-periods", "1setOf", periods))},
                "collection");
}
constexpr int kHour = 3600;  // seconds

// A Wednesday, on the user's clock.
void SetClock(int hour) {
    // tm_year counts from 1900 and tm_mon from 0, so 126, 6 and 1 are 1 July 2026, a Wednesday.
    // Tests that name weekdays rely on this, so another date has to fall on the same day of the
    // week.
    std::tm calendar{};
    calendar.tm_year = 126;
    calendar.tm_mon = 6;
    calendar.tm_mday = 1;
    calendar.tm_hour = hour;
    platform::FixNow(platform::FromLocalCalendar(calendar));
}

std::string const kWebLink = Element("web-link-user-restrictions", "uri", kRules);
std::string const kForUser = Element("user-name", "name", "jane");
// Despite the ending of its name, the list in a restriction holds the values that are forbidden,
// not those that remain: this one takes color away and leaves grey.
std::string const kNoColor = List("color-effects-type-supported", {"color"});

// Describes the printer that all models here start from. Color and quality are required on the
// job, so a refused choice has to end at another value there. Sides, finishings and copies aren't,
// and can end up with no value unless a test requires them. The cover's settings aren't required
// either, which is why its checks only say what the value must not be.
void StatePrinter(SourceDataIntegratorInterfaces& integrator) {
    Capabilities(integrator)
        .Add(kColorEffects, {kColor, kGray})
        .Add(kColorAdjustment, {kAdjustGray, kAdjustNothing})
        .Add(kSides, {kOneSided, kTwoSided})
        .Add(kQuality, {kStandard, kEnhanced, kPhotographic})
        .Add(kFinishings, {kStaple, kPunch})
        .Add(kCopies, RangeOfInteger(1, 99))
        .Add(kJobType,
             {kNormal, JobType("none"), JobType("fax"), JobType("proof-print"), JobType("secure-print"),
              JobType("save"), JobType("saved-print"), JobType("personal-print")})
        .Add(kDialogTray, {DialogTray("kdrv-priv-ui-tray-1"), DialogTray("kdrv-priv-ui-tray-1-manual-feed"),
                           DialogTray("kdrv-priv-ui-tray-2")})
        .Add(kMediaCollection)
        .Add(kCover)
        .Add(kSeparators)
        .Add(kJobSave)
        .Require(kColorEffects)
        .Require(kQuality);
    // Paper can come from a tray for the job, the cover and the separators. The job already has
    // its media collection from the chain above, so only the other two get one here; the tray then
    // goes inside each collection.
    for (FeatureIdWithContext const& page : {Path(), Path(kCover), Path(kSeparators)}) {
        if (!page.IsFeatJob()) Capabilities(integrator, page).Add(kMediaCollection);
        Capabilities(integrator, FeatureIdWithContext(page, kMediaCollection)).Add(kTray, {kTray1, kTray2});
    }
    // The place for saved jobs lies two levels down: the save disposition holds a list of save
    // infos, and the context belongs to an item of that list, here the first. Each level is stated
    // before the one below it.
    Capabilities(integrator, Path(kJobSave)).Add(kSaveInfo);
    Capabilities(integrator, Path(kJobSave, kSaveInfo, Item{0})).Add(kSaveContext, {kPublic, kPrivate});
    Capabilities(integrator, Path(kCover))
        .Add(kColorEffects, {kColor, kGray})
        .Add(kColorAdjustment, {kAdjustGray, kAdjustNothing})
        .Add(kSides, {kOneSided, kTwoSided});
}

// Reads the printer's reply when the device interface does: once the model wants to know of restrictions.
class RestrictedModel final : public IObserver {
public:
    // The replies are imported in the order given, so a later one meets what an earlier one left
    // behind. What stateMore adds comes after StatePrinter and can change or extend that printer.
    explicit RestrictedModel(
        std::vector<std::string> replies, DataModel::Integrate stateMore = [](auto&) {})
        : replies_(std::move(replies)), stateMore_(std::move(stateMore)) {}
    explicit RestrictedModel(
        std::string const& reply, DataModel::Integrate stateMore = [](auto&) {})
        : RestrictedModel(std::vector{reply}, std::move(stateMore)) {}

    // Serves two kinds of registration. Events are only recorded, for tests to compare with what
    // they expect. Whatever isn't an event is taken as the change of the setting that tells of
    // restrictions, and brings in all replies; observing a further setting with this object would
    // import them again.
    void ProcessNotification(INotification const& notification, unsigned) override {
        if (auto const* const event = dynamic_cast<EventNotification const*>(&notification))
            return heard.push_back(event->GetEventId().GetEventEnum());
        for (auto const& reply : replies_) integrator_->ImportCBRs({reply.data(), reply.size()});
    }
    // Goes through the manager of the finished model, unlike the replies given to the constructor,
    // which reach it through the integrator.
    void Import(std::string const& reply) { model_.manager.ImportCBRs({reply.data(), reply.size()}); }

    void Restore(ByteBuffer const& state) {
        model_.manager.ImportDataModelState(state, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
    }

    tagValueEnum Get(FeatureIdWithContext const& path) {
        return model_.services.GetOptionFeature(path).GetValue().GetValueEnum();
    }
    // Returns what the setting holds after the model has applied its rules, which needn't be the
    // value asked for. A refused choice shows as a different value, or as kUnspecified where the
    // setting can do without one.
    tagValueEnum Choose(FeatureIdWithContext const& path, tagValueEnum value) {
        model_.services.GetOptionFeature(path).SetValue(ValueId(value));
        return Get(path);
    }
    // The text that goes with the setting's capabilities; it is empty for a setting that nothing
    // restricts.
    std::string WhyNot(FeatureIdWithContext const& path) {
        return model_.services.GetOptionFeature(path)
            .GetOptionCapabilities()
            .GetCombinedOptionCbrButtonMsg()
            .ToUtf8();
    }
    // Puts each setting on its own entry, as its name in brackets and its description, ended by a
    // plain line feed. Line breaks within a description are carriage return and line feed, so the
    // expected texts show which are which.
    std::string Report() {
        CKString text;
        for (auto const& [name, description] : model_.manager.GetCbrServices().GetCbrReportForUi())
            text += "[" + name + "] " + description + "\n";
        return text.ToUtf8();
    }
    std::string GetWebLink() {  // empty when there is none
        CKString link;
        auto const setting =
            model_.services.GetStringFeature(Path(FeatureNamed("web-link-user-restrictions")));
        // The link is read only when the setting has a value; otherwise the string stays empty,
        // which is how tests see that a link has gone.
        if (setting.IsSpecified()) setting.GetValue(link);
        return link.ToUtf8();
    }
    FeatureServices& GetServices() { return model_.services; }

    // Holds the events in the order they came, repeats included, so comparing it with a
    // one-element vector also checks that nothing else was sent.
    std::vector<EventEnum> heard;

private:
    std::vector<std::string> replies_;
    DataModel::Integrate stateMore_;
    // Must stay declared before model_, as must the members above it. Members are initialized in
    // the order of declaration, and the function given to model_ uses all of them; declared later,
    // this pointer would be reset to null after it was set. Being last, model_ is also destroyed
    // first, while the observer it knows still has its members.
    SourceDataIntegratorInterfaces* integrator_ = nullptr;
    DataModel model_{[this](SourceDataIntegratorInterfaces& integrator) {
        integrator_ = &integrator;
        StatePrinter(integrator);
        stateMore_(integrator);
        auto& observers = dynamic_cast<DataModelObserverInterfaces&>(integrator);
        // The change of this setting is the cue to import the replies. Registration comes after
        // the printer and the test's additions are stated, so these are in place when the replies
        // are read.
        observers.RegisterObserver(*this, SETTINGS_DEFAULT, Path(FeatureNamed("kdrv-cbr-user-restricted")),
                                   FEAT_CHANGE_VALUE_CHANGED, OBSERVER_PRIORITY_DELAYED);
        for (EventEnum const event :
             {EVENT_COLOR_RESTRICTED, EVENT_SIDES_RESTRICTED, EVENT_PROOF_PRINT_RESTRICTED})
            observers.RegisterObserver(*this, event, OBSERVER_PRIORITY_EVENT_DEFAULT);
    }};
};

TEST(Restrictions, AreOffForTheUserWhoReadsWhy) {
    RestrictedModel model(Reply(Restriction(kForUser, kNoColor)));
    EXPECT_EQ(model.Choose(Path(kColorEffects), kColor), kGray);
    EXPECT_EQ(model.Choose(Path(kColorEffects), kGray), kGray);
    // The adjustment isn't named in the reply. It follows from the color: without an adjustment to
    // grey, pages would come out in color by another way.
    EXPECT_EQ(model.Choose(Path(kColorAdjustment), kAdjustNothing), kAdjustGray);
    EXPECT_EQ(model.WhyNot(kColorEffects), "Not allowed: color");
    EXPECT_EQ(model.WhyNot(kSides), "");
    EXPECT_EQ(model.heard, std::vector{EVENT_COLOR_RESTRICTED});
    // The cover must be switched on before its own settings can be chosen. The restriction names
    // color just once, yet it has to hold for the cover as well as for the job.
    model.GetServices().GetListOfFeatures(Path(kCover)).SetIsSpecified(true);
    EXPECT_NE(model.Choose(Path(kCover, kColorEffects), kColor), kColor);
    EXPECT_NE(model.Choose(Path(kCover, kColorAdjustment), kAdjustNothing), kAdjustNothing);
}

// The printer names it beside the color, and it is what every job has.
TEST(Restrictions, HoldWhereThePrintOperationBelongsToThem) {
    // Settings named together in one restriction are forbidden only in combination, as
    // OfSeveralSettingsHoldWhereTheirValuesMeet shows. An operation that each job has is always
    // met, so color is forbidden just as if it stood alone.
    RestrictedModel model(
        Reply(Restriction(kForUser, kNoColor + List("operations-supported", {"2"}, "enum"))));
    EXPECT_EQ(model.Choose(Path(kColorEffects), kColor), kGray);
    EXPECT_EQ(model.WhyNot(kColorEffects), "Not allowed: color");
}

TEST(Restrictions, HoldWhenTheSettingThatTellsOfThemIsCleared) {
    RestrictedModel model(Reply(Restriction(kForUser, kNoColor)));
    // This is the setting whose change makes RestrictedModel import the reply. Taking its value
    // away must not lift what the reply has brought.
    model.GetServices()
        .GetBooleanFeature(Path(FeatureNamed("kdrv-cbr-user-restricted")))
        .SetIsSpecified(false);
    EXPECT_EQ(model.Choose(Path(kColorEffects), kColor), kGray);
}

TEST(Restrictions, OfAWholeSettingLeaveItsDefaultOrNothing) {
    constexpr tagFeatureEnum kResolution = FeatureNamed("printer-resolution");
    Resolution const coarse(600, 600, UNITS_DPI), fine(1200, 1200, UNITS_DPI);
    // The names in this list are settings, not values, and each is forbidden as a whole. What
    // remains is the printer's default: grey, 2 copies and 600 dpi. Sides and finishings have no
    // default here, so they end with no value and an empty list.
    RestrictedModel model(Reply(Restriction(kForUser, List("job-creation-attributes-supported",
                                                           {"color-effects-type", "copies", "finishings",
                                                            "printer-resolution", "sides"}))),
                          [&](SourceDataIntegratorInterfaces& integrator) {
                              // Copies and resolution are made required for this test, so they
                              // must keep a value even though the user may not choose one.
                              Capabilities(integrator).Add(kResolution).Require(kResolution).Require(kCopies);
                              integrator.GetCapabilitiesIntegrator().AddResolutionsCapability(
                                  Path(kResolution), {coarse, fine}, kReplaceItems);
                              ListOfFeaturesRef const defaults = integrator.GetDefaultSettings();
                              defaults.GetResolutionFeature(kResolution).SetValue(coarse);
                              defaults.GetIntegerFeature(kCopies).SetValue(2);
                              defaults.GetOptionFeature(kColorEffects).SetValue(ValueId(kGray));
                          });
    EXPECT_EQ(model.Choose(Path(kColorEffects), kColor), kGray);
    // The message names the setting, since no single value is at fault; compare "Not allowed:
    // color" where only that value is forbidden.
    EXPECT_EQ(model.WhyNot(kColorEffects), "Not allowed: color-effects-type");
    EXPECT_EQ(model.Choose(Path(kSides), kTwoSided), kUnspecified) << "it can do without a value";

    auto copies = model.GetServices().GetIntegerFeature(Path(kCopies));
    copies.SetValue(5);
    std::int32_t number = 0;
    copies.GetValue(number);
    EXPECT_EQ(number, 2);
    auto resolution = model.GetServices().GetResolutionFeature(Path(kResolution));
    resolution.SetValue(fine);
    Resolution value;
    resolution.GetValue(value);
    EXPECT_EQ(value, coarse);
    auto finishings = model.GetServices().GetListOfValues(Path(kFinishings));
    finishings.CreateOptionFeature().SetValue(ValueId(kStaple));
    EXPECT_EQ(finishings.GetNumItems(), 0u);
    // One is a number and the other a list, but both are reached through their common base, to
    // check that a wholly forbidden setting is disabled and explained alike whatever it holds.
    for (FeatureRef const* const setting : std::initializer_list<FeatureRef const*>{&copies, &finishings}) {
        auto const capabilities = setting->GetCapabilities();
        EXPECT_TRUE(capabilities->GetInterpretedState().IsDisabled());
        EXPECT_EQ(capabilities->GetInterpretedState().GetCbrBtnMsg(),
                  "Not allowed: " + setting->GetFeatureIdRef().GetUniqueName());
    }
}

TEST(Restrictions, OfPaperAreOffWhereDialogsChooseIt) {
    constexpr tagFeatureEnum kMediaType = FeatureNamed("media-type");
    constexpr tagValueEnum kPlain = ValueNamed(kMediaType, "stationery"),
                           kLabels = ValueNamed(kMediaType, "labels");
    RestrictedModel model(
        Reply(Restriction(kForUser, List("media-type-supported", {"labels"}))),
        [](SourceDataIntegratorInterfaces& integrator) {
            Capabilities(integrator).Require(kMediaCollection);
            Capabilities(integrator, Path(kMediaCollection)).Add(kMediaType, {kPlain, kLabels});
        });
    // The test states the media type only for the job's own media collection. The message must
    // also appear under the effective collection, where the same paper is shown a second time.
    for (FeatureIdWithContext const& path :
         {Path(kMediaCollection, kMediaType),
          Path(FeatureNamed("kdrv-effective-col"), kMediaCollection, kMediaType)})
        EXPECT_EQ(model.WhyNot(path), "Not allowed: labels") << ToText(path);
}

// Of the printer: grey pages have no enhanced quality.
TEST(Restrictions, GoBeforeRulesOfThePrinter) {
    RestrictedModel model(Reply(Restriction(kForUser, kNoColor)),
                          [](SourceDataIntegratorInterfaces& integrator) {
                              // Enhanced quality conflicts with grey. That could be solved by
                              // switching to color, but color is forbidden to this user, so
                              // quality has to give way: it returns to standard and the color
                              // stays grey.
                              integrator.GetConstraintsIntegrator().AddConstraintDefinition(
                                  MakeShared<ConstraintMkIIDefinition>(
                                      Condition(FeatureId(kColorEffects), EQUAL_TO, kGray),
                                      Condition(FeatureId(kQuality), NOT_EQUAL_TO, kEnhanced)));
                          });
    EXPECT_EQ(model.Choose(Path(kQuality), kEnhanced), kStandard);
    EXPECT_EQ(model.Get(Path(kColorEffects)), kGray);
}

TEST(Restrictions, LeaveWhatThePrinterCannotDoWithout) {
    RestrictedModel model(Reply(Restriction(kForUser, kNoColor) +
                                Restriction(kForUser, List("sides-supported", {"two-sided-long-edge"}))),
                          [](SourceDataIntegratorInterfaces& integrator) {
                              // The color setting is stated again with color alone, and
                              // StatePrinter has made it required. Forbidding color would leave it
                              // without any value, so that restriction gives way, while the one on
                              // sides in the same reply still holds.
                              Capabilities(integrator).Add(kColorEffects, {kColor});
                          });
    EXPECT_EQ(model.Get(Path(kColorEffects)), kColor);
    EXPECT_NE(model.Choose(Path(kSides), kTwoSided), kTwoSided) << "the others hold";
}

TEST(Restrictions, HoldOnlyInTheirContext) {
    // Ten o'clock on Wednesday is the moment all the cases are judged by, 36000 seconds into the
    // day.
    SetClock(10);
    // Taken from the running process, so the cases for this program fit whatever the test
    // executable is called.
    std::string const application = Application::GetCallingApplicationFilenameWithoutExtension().ToUtf8();
    struct Case {
        char const* what;
        std::string context;
        bool isRestricted;
    };
    for (auto const& [what, context, isRestricted] : {
             // A restriction that doesn't say whom or when it concerns applies to nobody. Any
             // condition that is met is enough, though: the morning case names no user and still
             // holds.
             Case{"nothing is said", "", false},
             Case{"this program", List("applications", {application, "excel"}, "name"), true},
             Case{"another program", List("applications", {"excel"}, "name"), false},
             Case{"all but this program", List("applications-all-but", {application}, "name"), false},
             Case{"all but another one", List("applications-all-but", {"excel"}, "name"), true},
             Case{"today", kForUser + Times({"monday", "wednesday"}), true},
             Case{"tomorrow", kForUser + Times({"thursday"}), false},
             Case{"every day in the morning", Times({}, Period(9 * kHour, 12 * kHour)), true},
             Case{"every day in the afternoon", Times({}, Period(13 * kHour, 18 * kHour)), false},
             Case{"today in the evening", Times({"wednesday"}, Period(18 * kHour, 24 * kHour)), false},
             Case{"today at times that no day has", Times({"wednesday"}, Period(-5, 25 * kHour)), true},
         }) {
        // Each case gets a model of its own, since the reply is read while the model is built.
        // Getting anything but color back counts as restricted.
        RestrictedModel model(Reply(Restriction(context, kNoColor)));
        EXPECT_EQ(model.Choose(Path(kColorEffects), kColor) != kColor, isRestricted) << what;
    }
}

// It was asked at ten, and its clock showed eight. The answer is used later.
TEST(Restrictions, FollowThePrintersClock) {
    // The period is meant in the printer's time. With the user's clock two hours ahead, 13 to 14
    // at the printer is 15 to 16 for the user.
    std::string const context = Times({"wednesday"}, Period(13 * kHour, 14 * kHour));
    SetClock(8);
    // Made while the clock stands at eight, this string is the printer's time in the reply. It has
    // to be built before the clock moves on to ten, or the two would show no difference.
    std::string const time =
        Element("date-time-at-creation", "dateTime", UtcTime::Now().GetAsIso8601String().ToUtf8());
    SetClock(10);
    std::string const reply = Reply(Restriction(context, kNoColor), time);
    ByteBuffer kept(reply.data(), reply.size());
    // Called while the clock still shows the moment of arrival. The later models read the bytes in
    // this buffer, not the reply it was filled from.
    ASSERT_TRUE(CbrTranslator::NoteArrival(kept));
    // On the printer's clock these hours are 10, 11, 13 and 15, and only 13 lies in the period. At
    // 13 on the user's clock the restriction would hold if the difference were ignored.
    for (auto const& [hour, isRestricted] : {std::pair{12, false}, {13, false}, {15, true}, {17, false}}) {
        SetClock(hour);
        RestrictedModel model(std::string(kept.View()));
        EXPECT_EQ(model.Choose(Path(kColorEffects), kColor) != kColor, isRestricted) << "at " << hour;
    }
    SetClock(13);
    // Without a time in the reply there is no difference to reckon with, and the period is
    // compared with the user's clock directly.
    RestrictedModel model(Reply(Restriction(context, kNoColor)));
    EXPECT_NE(model.Choose(Path(kColorEffects), kColor), kColor) << "the printer doesn't tell its time";
}

TEST(Restrictions, ForbidEachKindOfJobByItself) {
    // Two of these names stand for kinds of job, the third for a setting. Each is forbidden alone,
    // not as a combination: fax and proof print are refused while secure print stays open. Copies
    // has neither a default nor a requirement here, so it ends without a value instead of keeping
    // one.
    RestrictedModel model(Reply(Restriction(
        kForUser, List("job-creation-attributes-supported", {"proof-print", "fax-out-col", "copies"}))));
    EXPECT_NE(model.Choose(Path(kJobType), JobType("fax")), JobType("fax"));
    EXPECT_NE(model.Choose(Path(kJobType), JobType("proof-print")), JobType("proof-print"));
    EXPECT_EQ(model.Choose(Path(kJobType), JobType("secure-print")), JobType("secure-print"));
    auto copies = model.GetServices().GetIntegerFeature(Path(kCopies));
    copies.SetValue(2);
    EXPECT_FALSE(copies.IsSpecified());
    // Fax and copies are restricted too, but of the events observed only the one for proof print
    // is sent.
    EXPECT_EQ(model.heard, std::vector{EVENT_PROOF_PRINT_RESTRICTED});
}

// A job without a type prints as a normal one.
TEST(Restrictions, OfNormalJobsLeaveNoWayAroundThem) {
    // The reply names no type of job, only the save disposition of jobs that aren't saved. The
    // model has to translate that to the types a user chooses from.
    std::string const reply = Reply(Restriction(kForUser, List("save-disposition-supported", {"none"})));
    RestrictedModel model(reply);
    for (tagValueEnum const jobType : {kNormal, JobType("none")})
        EXPECT_EQ(model.Choose(Path(kJobType), jobType), JobType("personal-saved-print"));

    RestrictedModel withoutOtherTypes(reply, [](SourceDataIntegratorInterfaces& integrator) {
        integrator.GetCapabilitiesIntegrator().AddSupportedFeature({}, kColorEffects, kReplaceItems);
    });
    EXPECT_EQ(withoutOtherTypes.WhyNot(kJobType), "Not allowed: normal-print");
}

TEST(Restrictions, ForbidSavedJobsToThoseWhoMayNotSave) {
    // Only saving without printing is named, yet printing and saving together is refused too,
    // since it would leave a saved job all the same. A normal job isn't touched.
    RestrictedModel model(Reply(Restriction(kForUser, List("save-disposition-supported", {"save-only"}))));
    for (tagValueEnum const jobType : {JobType("save"), JobType("saved-print")})
        EXPECT_NE(model.Choose(Path(kJobType), jobType), jobType);
    EXPECT_EQ(model.Choose(Path(kJobType), kNormal), kNormal);
}

TEST(Restrictions, TellWhereJobsMayBeSaved) {
    // Together with a context in the same restriction, these dispositions forbid saving in that
    // place, not saving as such. With only public forbidden, private remains and saved jobs can
    // still be chosen.
    std::string const saving = List("save-disposition-supported", {"save-only", "print-save"});
    RestrictedModel toPrivate(
        Reply(Restriction(kForUser, saving + List("save-context-supported", {"public"}))));
    FeatureIdWithContext const place = Path(kJobSave, kSaveInfo, Item{0}, kSaveContext);
    EXPECT_EQ(toPrivate.Choose(place, kPrivate), kPrivate);
    EXPECT_NE(toPrivate.Choose(place, kPublic), kPublic);
    EXPECT_EQ(toPrivate.Choose(Path(kJobType), JobType("saved-print")), JobType("saved-print"));

    // When every place the printer offers is forbidden, a saved job has nowhere to go, so the
    // types of job that save are refused as well.
    RestrictedModel nowhere(
        Reply(Restriction(kForUser, saving + List("save-context-supported", {"public", "private"}))));
    for (tagValueEnum const jobType : {JobType("save"), JobType("saved-print")})
        EXPECT_NE(nowhere.Choose(Path(kJobType), jobType), jobType);

    // Here two restrictions forbid one place each, and the second also has a time, 0 to 86400
    // seconds, which covers the whole day. Both hold at once, so neither place may be left open.
    RestrictedModel nowhereToday(
        Reply(Restriction(kForUser, saving + List("save-context-supported", {"public"})) +
              Restriction(kForUser + Times({}, Period(0, 24 * kHour)),
                          saving + List("save-context-supported", {"private"}))));
    for (tagValueEnum const saveContext : {kPublic, kPrivate})
        EXPECT_NE(nowhereToday.Choose(place, saveContext), saveContext);
}

TEST(Restrictions, OfSeveralSettingsHoldWhereTheirValuesMeet) {
    // Color and one-sided are each allowed but not together. Whichever is chosen last wins and the
    // other one moves away.
    RestrictedModel model(Reply(Restriction(kForUser, kNoColor + List("sides-supported", {"one-sided"}))));
    for (FeatureIdWithContext const& page : {Path(), Path(kCover)}) {
        if (!page.IsFeatJob()) model.GetServices().GetListOfFeatures(page).SetIsSpecified(true);
        FeatureIdWithContext const color(page, kColorEffects), sides(page, kSides);
        // Starting from two-sided makes color possible. Choosing one-sided then drives out color,
        // and choosing color again drives out one-sided, first for the job and then for the cover.
        model.Choose(sides, kTwoSided);
        EXPECT_EQ(model.Choose(color, kColor), kColor);
        EXPECT_EQ(model.Choose(sides, kOneSided), kOneSided) << "what the user wants last";
        EXPECT_NE(model.Get(color), kColor);
        EXPECT_EQ(model.Choose(color, kColor), kColor);
        EXPECT_NE(model.Get(sides), kOneSided);
    }
}

// With both sides, only the enhanced quality is left, which is off by itself.
TEST(Restrictions, OfOneSettingAreNoWayOutOfACombination) {
    // The first restriction leaves only photographic. The second forbids both-sided printing with
    // standard or photographic, which would leave enhanced, and that is off already. With no
    // quality to move to, the choice of both sides must be refused instead of releasing a
    // forbidden value.
    RestrictedModel model(
        Reply(Restriction(kForUser, List("print-quality-level-supported", {"standard", "enhanced"})) +
              Restriction(kForUser, List("print-quality-level-supported", {"standard", "photographic"}) +
                                        List("sides-supported", {"two-sided-long-edge"}))));
    EXPECT_NE(model.Choose(Path(kSides), kTwoSided), kTwoSided);
    EXPECT_EQ(model.Get(Path(kQuality)), kPhotographic);
}

TEST(Restrictions, ForbidAValueAmongOthers) {
    RestrictedModel model(Reply(Restriction(kForUser, List("finishings-supported", {"20"}, "enum"))));
    auto finishings = model.GetServices().GetListOfValues(Path(kFinishings));
    // The allowed value goes in first and the forbidden one after it. The second must be dropped
    // without taking the first along, and without leaving an empty item in the list.
    for (tagValueEnum const value : {kPunch, kStaple})
        finishings.CreateOptionFeature().SetValue(ValueId(value));
    std::vector<ValueId> left;
    for (unsigned i = 0; i < finishings.GetNumItems(); ++i)
        left.push_back(finishings.GetOptionFeature(i).GetValue());
    EXPECT_EQ(left, std::vector{ValueId(kPunch)});
}

TEST(Restrictions, OfATrayHoldWhereverPaperComesFromIt) {
    // The restriction brings its own replacement: whoever picks tray 1 is sent to tray 2, instead
    // of just losing the choice.
    RestrictedModel model(Reply(Restriction(kForUser, List("media-supported", {"tray-1"}),
                                            Element("input-tray", "keyword", "tray-2"))));
    // Both pages must be switched on before a tray can be chosen for them. The job needs no such
    // step.
    for (tagFeatureEnum const page : {kCover, kSeparators})
        model.GetServices().GetListOfFeatures(Path(page)).SetIsSpecified(true);
    for (auto const& path : {Path(kMediaCollection, kTray), Path(kCover, kMediaCollection, kTray),
                             Path(kSeparators, kMediaCollection, kTray)})
        EXPECT_EQ(model.Choose(path, kTray1), kTray2) << path.GetDumpDisplayString(false).ToUtf8();
    // Manual feed is a separate entry in the dialog but draws on the same tray, so it has to be
    // replaced as well.
    EXPECT_EQ(model.Choose(Path(kDialogTray), DialogTray("kdrv-priv-ui-tray-1-manual-feed")),
              DialogTray("kdrv-priv-ui-tray-2"));
}

TEST(Restrictions, AreSummedUpForPeople) {
    std::string const office =
        Times({"monday", "tuesday", "wednesday"}, Period(9 * kHour, 17 * kHour + kHour / 2));
    // Two restrictions forbid color, so they share one heading, each with its own conditions. The
    // three days in a row are shortened to monday-wednesday, and the end of 63000 seconds reads
    // 5:30PM. The user's name isn't printed as a condition. Of the last restriction only the place
    // is reported, not the save dispositions named with it.
    RestrictedModel model(Reply(Restriction(office, kNoColor) +
                                Restriction(List("applications-all-but", {"excel"}, "name"), kNoColor) +
                                Restriction(kForUser, List("save-disposition-supported", {"save-only"}) +
                                                          List("save-context-supported", {"public"}))));
    EXPECT_EQ(model.Report(),
              "[color-effects-type] Not allowed: color\r\nApplies: monday-wednesday/9AM-5:30PM"
              "\r\nNot allowed: color\r\nIn all applications except excel\n"
              "[save-context] Not allowed: Public\n");
}

TEST(Restrictions, ThatHoldAlwaysAreToldWithoutTheTimesOfOthers) {
    std::string const onMondays = Times({"monday"});
    // Settings are reported in the order in which the reply first mentions them, and lines on the
    // same setting are gathered under one heading.
    RestrictedModel model(Reply(Restriction(onMondays, List("finishings-supported", {"21"}, "enum")) +
                                Restriction(kForUser, List("finishings-supported", {"20"}, "enum")) +
                                Restriction(kForUser, List("job-creation-attributes-supported", {"sides"})) +
                                Restriction(onMondays, kNoColor) + Restriction(kForUser, kNoColor)));
    EXPECT_EQ(model.Report(),
              "[finishings] Not allowed: 21\r\nApplies: monday/all day\r\nNot allowed: 20\n"
              "[sides] Not allowed: sides\n"
              "[color-effects-type] Not allowed: color\r\nApplies: monday/all day\r\nNot allowed: color\n");
    // Color is forbidden on Mondays and also at all times. The message beside the setting leaves
    // the day out, since naming it would suggest that color is free on other days.
    EXPECT_EQ(model.WhyNot(kColorEffects), "Not allowed: color");
}

TEST(Restrictions, ThatCannotBeReadChangeNothing) {
    std::string const good = Reply(Restriction(kForUser, kNoColor), kWebLink);
    // Nothing at all, a reply cut off in the middle, and well-formed markup that isn't a reply.
    for (std::string const& bad :
         {std::string(), good.substr(0, good.size() / 2), std::string("<html><body/></html>")}) {
        // The bad reply comes twice, first right after the good one while the model starts and
        // then again once it runs. Neither may wipe out what the good one said, including the
        // link.
        RestrictedModel model({good, bad});
        EXPECT_EQ(model.Choose(Path(kColorEffects), kColor), kGray);
        model.Import(bad);
        EXPECT_EQ(model.Report(), "[color-effects-type] Not allowed: color\n");
        EXPECT_EQ(model.GetWebLink(), kRules);
    }
}

// Another program, or an older version, may have saved it.
TEST(Restrictions, StayWhenASavedStateComesBack) {
    constexpr tagFeatureEnum kApplication = FeatureNamed("creator-name-pdl");
    constexpr tagValueEnum kExplorer = ValueNamed(kApplication, "explorer");
    // The saved state holds two things that mustn't win over the reply: color as the chosen value,
    // and another program as the application. The second would end a restriction on this program
    // if the context were judged by the restored setting.
    DataModel saved(
        [](SourceDataIntegratorInterfaces& integrator) {
            StatePrinter(integrator);
            Capabilities(integrator).Add(kApplication, {kExplorer});
            integrator.GetDefaultSettings()
                .GetOptionFeature(FeatureId(kApplication))
                .SetValue(ValueId(kExplorer));
        },
        DataModel::kWithoutHandlers);
    saved.services.GetOptionFeature(Path(kColorEffects)).SetValue(ValueId(kColor));
    std::string const application = Application::GetCallingApplicationFilenameWithoutExtension().ToUtf8();
    for (std::string const& context : {kForUser, List("applications", {application}, "name")}) {
        RestrictedModel model(Reply(Restriction(context, kNoColor), kWebLink));
        // The state replaces the current settings after the reply has been read, so the link has
        // to outlast it and color has to return to grey without a new import.
        model.Restore(saved.manager.ExportDataModelState());
        EXPECT_EQ(model.GetWebLink(), kRules);
        EXPECT_EQ(model.Get(Path(kColorEffects)), kGray) << context;
        EXPECT_EQ(model.Choose(Path(kColorEffects), kColor), kGray) << context;
    }
}

// A setting that holds several values takes a constraint for each of them.
TEST(Restrictions, OfADamagedReplyEndSomewhere) {
    // Takes the place of the engine and only counts, so the test can call StateConstraints
    // directly without building a model.
    struct Counter final : IConstraintsIntegratorMkII {
        std::size_t constraints = 0;
        void AddConstraintDefinition(SharedPtr<ConstraintMkIIDefinition> const&) override { ++constraints; }
        void RemoveConstraintDefinition(SharedPtr<ConstraintMkIIDefinition> const&) override {}
        void RegisterMsgGenerator(SharedPtr<IConstraintMsgGenerator> const&) override {}
    } counter;
    ValSet values;
    // The numbers simply run on from kStaple; they needn't be finishings that the printer knows.
    for (int value = 0; value < 900; ++value) values.Add(tagValueEnum{kStaple + value});
    CbrContext context;
    context.userName = "jane";
    CbrList restrictions;
    for (int i = 0; i < 20; ++i)
        restrictions.push_back(
            MakeShared<CbrInstance>(context, CbrInstance::Restricted{{kFinishings, values, {}}}));
    StateConstraints(restrictions, counter);
    // Twenty restrictions of 900 values would take 18000 constraints. The count ends at 9900, as
    // many as eleven of them need, so a huge reply can't go on filling the engine.
    EXPECT_EQ(counter.constraints, 11u * 900);
}

// The engine takes no more constraints then.
TEST(Restrictions, ThatComeAfterTheStartAreOnlyTold) {
    // An empty list of replies, so the model starts without restrictions and the first reply
    // arrives by Import.
    RestrictedModel model(std::vector<std::string>{});
    model.GetServices().RecordTransactions();
    model.Import(Reply(Restriction(kForUser, kNoColor), kWebLink));
    // Color can still be chosen, as no constraint was added, but the report already tells that it
    // isn't allowed.
    EXPECT_EQ(model.Choose(Path(kColorEffects), kColor), kColor);
    EXPECT_EQ(model.Report(), "[color-effects-type] Not allowed: color\n");
    // Undo is for the user's own steps. The link came with an import while transactions were being
    // recorded, and must not be taken back with them.
    model.GetServices().UndoLastTransaction();
    EXPECT_EQ(model.GetWebLink(), kRules) << "the printer said it, not the user";
    // A readable reply without restrictions replaces what was known, so the report and the link
    // both become empty. An unreadable one, by contrast, leaves them as they are.
    model.Import(Reply(""));
    EXPECT_EQ(model.GetWebLink(), "");
    EXPECT_EQ(model.Report(), "");
}

}  // namespace
}  // namespace drv
