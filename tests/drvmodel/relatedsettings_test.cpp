// Settings that follow from others.
#include <gtest/gtest.h>

#include <fstream>

#include "base/user.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/translators/attributebyteslisttranslator.h"
#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/paths.h"
#include "drvmodel/support/ticket.h"
#include "platform/files.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kInputTray = FeatureNamed("input-tray");

struct PaperHost final : ApplicationFeatureServicesBase {
    PageSizeDictionary sizes{nullptr, true};
    PageSizeDictionary& GetPageSizeDictionary() override { return sizes; }
};

OptionFeatureRef Option(DataModel& model, auto... path) {
    return model.services.GetOptionFeature(Path(path...));
}

std::unique_ptr<AttributeBytesListTranslator> GetTranslator(DataModel& model) {
    return model.services.GetAttributeBytesListTranslator(FPE_ALL_FEATURES, IOECONTEXT_INCLUSIVE,
                                                          IOEFE_INCLUSIVE);
}

constexpr tagFeatureEnum kJobType = FeatureNamed("kdrv-job-type");
constexpr tagFeatureEnum kHoldTime = FeatureNamed("job-hold-until-time");
constexpr tagFeatureEnum kFax = FeatureNamed("fax-out-col");
constexpr tagFeatureEnum kFaxSending = FeatureNamed("kdrv-lanfax-send");

std::int64_t SecondsFromNow(UtcTime const& time) {
    return UtcTime::Now().GetDeltaInSecondsBetweenTwoClocksUsingUTC(time);
}

}  // namespace

TEST(PrintWith, OffersTheJobsThatTheHostStatesWhenTheUserAsksForThem) {
    constexpr tagFeatureEnum kShared = FeatureNamed("kdrv-shared-saved-jobs");
    constexpr tagFeatureEnum kPersonal = FeatureNamed("kdrv-personal-saved-jobs");
    constexpr tagFeatureEnum kJobKey = FeatureNamed("kdrv-saved-job-key");
    // Plays the part of the host: it states the saved jobs only when it is told of the event, not
    // when the model is made.
    struct Host final : IObserver {
        // Must be set before the event is processed, as ProcessNotification goes through it to the
        // capabilities.
        DataModel* model = nullptr;
        void ProcessNotification(INotification const&, unsigned) override {
            auto& capabilities = model->manager.GetCapabilitiesIntegrator();
            auto const state = [&](tagFeatureEnum jobs, char const* key, char const* name) {
                // The key becomes the name of the value and the other text what the user sees.
                // kReplaceItems makes a second request state the list afresh instead of adding to
                // it.
                capabilities.AddOptionsCapability(Path(jobs, kJobKey),
                                                  {capabilities.GetValueIdForStringValue(kJobKey, key, name)},
                                                  kReplaceItems);
            };
            state(kShared, "17", "Letterhead");
            state(kPersonal, "23", "My notes");
        }
    } host;
    for (bool const canPrintWithThem : {true, false}) {
        DataModel model([&](auto& integrator) {
            if (canPrintWithThem) Capabilities(integrator).Add(FeatureNamed("job-print-with-saved-jobs"));
        });
        for (tagFeatureEnum const jobs : {kShared, kPersonal}) {
            EXPECT_EQ(model.services.IsFeatureSupported(Path(jobs)), canPrintWithThem);
            EXPECT_EQ(model.services.IsFeatureSupported(Path(jobs, kJobKey)), canPrintWithThem);
        }
        if (!canPrintWithThem) continue;
        host.model = &model;
        model.manager.RegisterObserver(host, EVENT_DRIVER_UI_UPDATE_PRINT_WITH_JOBS,
                                       OBSERVER_PRIORITY_EVENT_DEFAULT);
        model.manager.ProcessEvent(EventNotification(EVENT_DRIVER_UI_UPDATE_PRINT_WITH_JOBS));
        EXPECT_EQ(GetSupportedNames(model, Path(kShared, kJobKey)), "17");
        EXPECT_EQ(GetSupportedNames(model, Path(kPersonal, kJobKey)), "23");

        // The first shared job of the list. It is set by its key alone, and the display text must
        // come from what the host stated for that key.
        auto job = Option(model, kShared, Item{0}, kJobKey);
        job.SetValue(ValueId(kJobKey, "17"));
        EXPECT_EQ(job.GetValue().GetDisplayString(), "Letterhead");
    }
}

// The job types are not stated by the printer: they are worked out from its other capabilities.
// Each case states some of those and expects the whole list, in order.
TEST(JobTypeHandler, OffersWhatThePrinterCanDo) {
    constexpr tagFeatureEnum kSaving = FeatureNamed("job-save-disposition");
    constexpr tagFeatureEnum kSaveInfo = FeatureNamed("save-info");
    constexpr tagFeatureEnum kMailbox = FeatureNamed("save-location-mailbox-number");
    constexpr tagFeatureEnum kHold = FeatureNamed("job-hold-until");
    constexpr tagValueEnum kPersonal = ValueNamed(kHold, "personal-release");
    constexpr tagValueEnum kIndefinite = ValueNamed(kHold, "indefinite");
    struct Case {
        std::function<void(Capabilities&&)> state;
        char const* product;
        char const* types;
    };
    for (Case const& c : {
             // normal-print and none need nothing. A password, a hold time and a fax together
             // bring three more types. kSaving gives personal-saved-print for JAMC but not for
             // JAMD. indefinite alone gives hold-job, but with personal-release beside it there is
             // personal-print instead.
             Case{[](auto&&) {}, "", "normal-print, none"},
             {[&](auto&& job) { job.Add(FeatureNamed("job-password")).Add(kHoldTime).Add(kFax); }, "",
              "normal-print, none, secure-print, delayed-print, fax"},
             {[&](auto&& job) { job.Add(kSaving); }, "JAMC", "normal-print, none, personal-saved-print"},
             {[&](auto&& job) { job.Add(kSaving); }, "JAMD", "normal-print, none"},
             {[&](auto&& job) { job.Add(kHold, {kIndefinite, kPersonal}); }, "",
              "normal-print, none, personal-print"},
             {[&](auto&& job) { job.Add(kHold, {kIndefinite}); }, "", "normal-print, none, hold-job"},
         }) {
        DataModel model([&](SourceDataIntegratorInterfaces& integrator) {
            c.state(Capabilities(integrator));
            integrator.GetDefaultSettings()
                .GetStringFeature(FeatureId(FeatureNamed("kdrv-printer-product-uid")))
                .SetValue(c.product);
        });
        EXPECT_EQ(GetSupportedNames(model, Path(kJobType)), c.types);
        EXPECT_EQ(Option(model, kJobType).GetValue(), ValueId(ValueNamed(kJobType, "normal-print")));
    }

    // Saving to a numbered mailbox is stated level by level, each feature in the place of the one
    // before. With the mailbox number kSaving brings save, without any product being named.
    DataModel model([&](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator).Add(kSaving);
        Capabilities(integrator, Path(kSaving)).Add(kSaveInfo);
        Capabilities(integrator, Path(kSaving, kSaveInfo)).Add(kMailbox);
    });
    EXPECT_EQ(GetSupportedNames(model, Path(kJobType)), "normal-print, none, save");
    bool isSecure = false;
    EXPECT_TRUE(
        model.services.GetBooleanFeature(Path(FeatureNamed("kdrv-secure-saved-job"))).GetValue(isSecure));
    EXPECT_TRUE(isSecure);
}

// A time that has passed is moved rather than refused: the date gives way and the minute stays.
// The job's own hold time and that of the fax are both held to this.
TEST(JobTypeHandler, ADelayedJobLeavesWithinTheComingDay) {
    DataModel model([](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator).Add(kHoldTime).Add(kFax);
        Capabilities(integrator, Path(kFax)).Add(kHoldTime);
    });
    UtcTime longAgo;
    ASSERT_TRUE(longAgo.SetWithIso8601String("2016-07-28T09:30:00Z"));
    for (FeatureIdWithContext const& path : {Path(kHoldTime), Path(kFax, kHoldTime)}) {
        auto holdTime = model.services.GetDateTimeFeature(path);
        holdTime.SetValue(longAgo);
        UtcTime moved;
        EXPECT_TRUE(holdTime.GetValue(moved));
        // One second of leeway, because the clock goes on between the setting and the check.
        EXPECT_GE(SecondsFromNow(moved), -1);
        EXPECT_LE(SecondsFromNow(moved), 25 * 3600);  // an hour more when summer time ends
        EXPECT_EQ(moved.GetLocalTime().tm_min, longAgo.GetLocalTime().tm_min);
    }
}

// The time goes into the ticket only for a fax that is sent later. Choosing to send at once takes
// it out, and an undo of that choice puts it back.
TEST(JobTypeHandler, AFaxThatIsSentAtOnceHasNoTime) {
    DataModel model([](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator).Add(kFax);
        Capabilities(integrator, Path(kFax))
            .Add(kHoldTime)
            .Add(kFaxSending,
                 {ValueNamed(kFaxSending, "lanfax-send-now"), ValueNamed(kFaxSending, "lanfax-send-at")})
            .Require(kFaxSending);
    });
    model.services.RecordTransactions();
    auto const hasTime = [&] {
        return WriteTicket(model.services).find("job-hold-until-time") != std::string::npos;
    };
    // The fax begins as one that is sent at once.
    model.services.GetDateTimeFeature(Path(kFax, kHoldTime)).SetValue(UtcTime::Now());
    Option(model, kFax, kFaxSending).SetValue("lanfax-send-at");
    EXPECT_TRUE(hasTime());
    Option(model, kFax, kFaxSending).SetValue("lanfax-send-now");
    EXPECT_FALSE(hasTime());
    model.services.UndoLastTransaction();
    EXPECT_TRUE(hasTime());
}

// Older settings keep the delay of a fax as an hour, a minute and a half of the day. One model
// writes such settings, another reads them as possibly old and must come to a single time.
TEST(JobTypeHandler, DelaysOfOlderVersionsBecomeATime) {
    constexpr tagFeatureEnum kFaxHour = FeatureNamed("kdrv-lanfax-delay-hour");
    constexpr tagFeatureEnum kFaxMinute = FeatureNamed("kdrv-lanfax-delay-minute");
    constexpr tagFeatureEnum kFaxHalf = FeatureNamed("kdrv-lanfax-delay-am-pm");
    constexpr tagValueEnum kAm = ValueNamed(kFaxHalf, "AM"), kPm = ValueNamed(kFaxHalf, "PM");
    constexpr tagValueEnum kAt = ValueNamed(kFaxSending, "lanfax-send-at");
    constexpr tagValueEnum kNow = ValueNamed(kFaxSending, "lanfax-send-now");
    // The stream is a temporary, so the file is written and closed by the end of the line, before
    // the first model is made.
    std::ofstream(platform::StateFolder() / "session.ini") << "clock = 12-hour\n";

    auto const state = [](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator).Add(kFax);
        Capabilities(integrator, Path(kFax))
            .Add(kHoldTime)
            .Add(kFaxHour)
            .Add(kFaxMinute)
            .Add(kFaxHalf, {kAm, kPm})
            .Add(kFaxSending, {kAt, kNow});
    };
    constexpr int kUnset = -1;
    struct Case {
        char const* hour;
        tagValueEnum half, sending;
        int storedHour;  // in the setting that older versions don't have
        int hourNow;
    };
    for (Case const& c : {
             // 11 PM is 11 + 12 = 23, 12 PM stays 12 and 12 AM is 0. An hour that is not on the
             // clock, 25, ends as 0. A fax sent at once gets no time. A stored time wins: 7 stays
             // 7 although the old settings say 23.
             Case{"11", kPm, kAt, kUnset, 23},
             {"12", kPm, kAt, kUnset, 12},
             {"12", kAm, kAt, kUnset, 0},
             {"25", kAm, kAt, kUnset, 0},
             {"11", kPm, kNow, kUnset, kUnset},
             {"11", kPm, kAt, 7, 7},
         }) {
        DataModel writer(state);
        writer.services.GetStringFeature(Path(kFax, kFaxHour)).SetValue(c.hour);
        writer.services.GetStringFeature(Path(kFax, kFaxMinute)).SetValue("45");
        Option(writer, kFax, kFaxHalf).SetValue(ValueId(c.half));
        Option(writer, kFax, kFaxSending).SetValue(ValueId(c.sending));
        if (c.storedHour != kUnset) {
            std::tm calendar = UtcTime::Now().GetLocalTime();
            calendar.tm_hour = c.storedHour;
            writer.services.GetDateTimeFeature(Path(kFax, kHoldTime))
                .SetValue(UtcTime::FromLocalTime(calendar));
        }
        auto const stored = GetTranslator(writer)->ExportSettings();

        DataModel reader(state);
        GetTranslator(reader)->ImportSettings(stored, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
        UtcTime time;
        bool const isDelayed = reader.services.GetDateTimeFeature(Path(kFax, kHoldTime)).GetValue(time);
        EXPECT_EQ(isDelayed ? time.GetLocalTime().tm_hour : kUnset, c.hourNow)
            << c.hour << ' ' << c.half << ' ' << c.sending << ' ' << c.storedHour;
    }
}

// The resolution and the list of choices are two views of one setting. Each must follow the other
// in value and in being specified, and the choice is required because the resolution is.
TEST(ResolutionHandler, OffersTheResolutionsAsAListOfChoices) {
    constexpr tagFeatureEnum kResolution = FeatureNamed("printer-resolution");
    constexpr tagFeatureEnum kOption = FeatureNamed("kdrv-printer-resolution-option");
    Resolution const coarse(600, 600, UNITS_DPI), fine(2400, 1200, UNITS_DPI);
    DataModel model([&](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator).Add(kResolution).Require(kResolution);
        integrator.GetCapabilitiesIntegrator().AddResolutionsCapability(Path(kResolution), {coarse, fine},
                                                                        kReplaceItems);
        integrator.GetDefaultSettings().GetResolutionFeature(FeatureId(kResolution)).SetValue(coarse);
    });
    EXPECT_EQ(GetSupportedNames(model, Path(kOption)), "600 x 600 x 3, 2400 x 1200 x 3");
    EXPECT_TRUE(model.manager.GetCapabilitiesIntegrator().IsRequired(Path(kOption)));
    auto option = Option(model, kOption);
    EXPECT_EQ(option.GetValue().GetValueName(), "600 x 600 x 3");

    // The name is made of width, height and a third number; what the user sees leaves the third
    // out.
    ValueId const fineOption(kOption, "2400 x 1200 x 3");
    EXPECT_EQ(fineOption.GetDisplayString(), "2400 x 1200");
    EXPECT_EQ(option.GetValue().GetDisplayString(), "600 x 600");
    auto resolution = model.services.GetResolutionFeature(Path(kResolution));
    Resolution value;
    option.SetValue(fineOption);
    EXPECT_TRUE(resolution.GetValue(value));
    EXPECT_EQ(value, fine);
    resolution.SetValue(coarse);
    EXPECT_EQ(option.GetValue().GetValueName(), "600 x 600 x 3");

    // The resolution stays at 600 by 600, to which it was set before, rather than becoming 200 by
    // 200.
    option.SetValue(ValueId(kOption, "200 x 200 x 3"));  // stands for no resolution of this printer
    EXPECT_TRUE(resolution.GetValue(value));
    EXPECT_EQ(value, coarse);
    // Leaving one unspecified leaves the other so too, and giving one a value specifies both. The
    // resolution is set again in between so that the other direction can be tried.
    option.SetIsSpecified(false);
    EXPECT_FALSE(resolution.IsSpecified());
    resolution.SetValue(coarse);
    EXPECT_TRUE(option.IsSpecified());
    resolution.SetIsSpecified(false);
    EXPECT_FALSE(option.IsSpecified());
}

namespace {

constexpr tagFeatureEnum kFinishings = FeatureNamed("finishings-col");

// Sets up a printer for three things that must agree: the choice of a trim size, the finished size
// in kWidth and kHeight, and the user's own lengths in kCustomWidth and kCustomHeight. The trim
// mode decides which lengths the choice gives to the finished size. Each test gets a fresh
// fixture, so no setting of the model carries over.
class PerfectBinding : public testing::Test {
protected:
    static constexpr tagFeatureEnum kBinding = FeatureNamed("perfect-binding");
    static constexpr tagFeatureEnum kTrimMode = FeatureNamed("perfect-bind-trim-control");
    static constexpr tagFeatureEnum kSize = FeatureNamed("perfect-bind-finished-size-col");
    static constexpr tagFeatureEnum kWidth = FeatureNamed("perfect-bind-trim-width");
    static constexpr tagFeatureEnum kHeight = FeatureNamed("perfect-bind-trim-height");
    static constexpr tagFeatureEnum kChoices = FeatureNamed("kdrv-pb-trim-size-col");
    static constexpr tagFeatureEnum kChoice = FeatureNamed("kdrv-pb-trim-size-custom");
    static constexpr tagFeatureEnum kCustomWidth = FeatureNamed("kdrv-ui-pb-trim-width-custom");
    static constexpr tagFeatureEnum kCustomHeight = FeatureNamed("kdrv-ui-pb-trim-height-custom");
    static constexpr tagFeatureEnum kSizeOption = FeatureNamed("kdrv-media-size-option");
    // Looked up under kChoice, yet also stated for kSizeOption in the model below, so the two
    // features have to share these values.
    static constexpr tagValueEnum kA4 = ValueNamed(kChoice, "iso-a4");
    static constexpr tagValueEnum kA5 = ValueNamed(kChoice, "iso-a5");
    static constexpr tagValueEnum kCustom = ValueNamed(kChoice, "pb-trim-custom");

    void SetMode(std::string const& mode) {  // or none
        auto setting = Option(model, kFinishings, kBinding, kTrimMode);
        mode.empty() ? setting.SetIsSpecified(false) : void(setting.SetValue(CKString(mode)));
    }
    void SetLength(FeatureIdWithContext const& path, double millimetres) {
        model.services.GetDimensionFeature(path).SetValue(Dimension(millimetres, kMillimetre));
    }
    // In millimetres; 0 when it isn't specified.
    double GetLength(FeatureIdWithContext const& path) {
        Dimension length;
        bool const isSpecified = model.services.GetDimensionFeature(path).GetValue(length);
        return isSpecified ? length.GetDoubleValue(kMillimetre, 0) : 0;
    }
    double GetWidth() { return GetLength(Path(kFinishings, kBinding, kSize, kWidth)); }
    double GetHeight() { return GetLength(Path(kFinishings, kBinding, kSize, kHeight)); }
    ValueId GetChoice() { return Option(model, kChoices, kChoice).GetValue(); }

    // Stands before the model, which gets a pointer to it: members are made in this order and
    // destroyed in the reverse one, so the host outlives the model.
    PaperHost host;
    DataModel model{[](SourceDataIntegratorInterfaces& integrator) {
                        auto& capabilities = integrator.GetCapabilitiesIntegrator();
                        Capabilities(integrator).Add(kFinishings).Add(kMediaCollection);
                        Capabilities(integrator, Path(kMediaCollection)).Add(kSizeOption, {kA4, kA5});
                        Capabilities(integrator, Path(kFinishings)).Add(kBinding);
                        Capabilities(integrator, Path(kFinishings, kBinding))
                            .Add(kTrimMode, {ValueNamed(kTrimMode, "none"), ValueNamed(kTrimMode, "face"),
                                             ValueNamed(kTrimMode, "full-bleed")})
                            .Add(kSize);
                        Capabilities(integrator, Path(kFinishings, kBinding, kSize)).Add(kWidth).Add(kHeight);
                        // Only the width has a range. Its upper bound, 300, is where the user's
                        // own width begins; the height has no range here and begins at 279.
                        capabilities.AddDimensionRangeCapability(
                            Path(kFinishings, kBinding, kSize, kWidth),
                            {Dimension(100, kMillimetre), Dimension(300, kMillimetre)});
                    },
                    &host};
};

}  // namespace

TEST_F(PerfectBinding, OffersTheSizesOfPaperAndOnesOfTheUser) {
    EXPECT_EQ(GetSupportedNames(model, Path(kChoice)), "iso-a4, iso-a5, pb-trim-custom");
    EXPECT_EQ(GetLength(Path(kCustomWidth)), 300);
    EXPECT_EQ(GetLength(Path(kCustomHeight)), 279);
}

// Full-bleed trims to both lengths of the choice, face only to the width. Without trimming,
// whether the mode is none or not specified, there is no finished size.
TEST_F(PerfectBinding, TheFinishedSizeFollowsTheChoice) {
    SetMode("full-bleed");
    Option(model, kChoices, kChoice).SetValue(ValueId(kA4));
    EXPECT_EQ(GetWidth(), 210);
    EXPECT_EQ(GetHeight(), 297);
    SetMode("face");
    EXPECT_EQ(GetWidth(), 210);
    EXPECT_EQ(GetHeight(), 0);
    SetMode("full-bleed");
    Option(model, kChoices, kChoice).SetValue(ValueId(kCustom));
    SetLength(Path(kCustomWidth), 150);
    SetLength(Path(kCustomHeight), 200);
    for (char const* const mode : {"none", ""}) {
        // In the second round this follows mode none, and the size has to come back from the
        // choice and the custom lengths, which were left as they were.
        SetMode("full-bleed");
        EXPECT_EQ(GetWidth(), 150);
        EXPECT_EQ(GetHeight(), 200);
        SetMode(mode);
        EXPECT_EQ(GetWidth(), 0);
        EXPECT_EQ(GetHeight(), 0);
    }
}

// Here the finished size is set directly and no trim mode is specified: the choice has to be found
// from the size, and the size must stay as it was set.
TEST_F(PerfectBinding, TheChoiceFollowsAFinishedSizeWithoutTrimMode) {
    struct Case {
        double width, height;
        ValueId choice;
    };
    PageSizeDictionary& sizes = host.GetPageSizeDictionary();
    // The size is saved and deleted again, so 111 by 222 is the case of a size that the dictionary
    // no longer holds.
    sizes.DeleteCustomSize(sizes.SaveCustomSize("Gone", Dimension(111, kMillimetre),
                                                Dimension(222, kMillimetre), kMillimetres, nullptr));
    // 210 by 297 is found as iso-a4. 148 by 210 counts as the user's own and passes into the
    // custom lengths. 111 by 222 counts as such too, but leaves the custom width at 148.
    for (auto const& c : {Case{210, 297, kA4}, {148, 210, kCustom}, {111, 222, kCustom}}) {
        // Joins the two lengths into one change. Set one by one, they would pass through a size
        // that was not asked for, such as 148 by 297 between the first case and the second. Close
        // must come before the checks.
        MassSet massSet(model.services);
        SetLength(Path(kFinishings, kBinding, kSize, kWidth), c.width);
        SetLength(Path(kFinishings, kBinding, kSize, kHeight), c.height);
        massSet.Close();
        EXPECT_EQ(GetChoice(), c.choice) << c.width;
        EXPECT_EQ(GetWidth(), c.width);
        EXPECT_EQ(GetHeight(), c.height);
    }
    EXPECT_EQ(GetLength(Path(kCustomWidth)), 148);  // nobody knows the last size
}

// A ticket also speaks by what it leaves out: the size chosen after it was written must be gone
// once it is read.
TEST_F(PerfectBinding, ATicketWithoutAFinishedSizeGetsNoneOfTheJobBefore) {
    SetMode("full-bleed");
    std::string const ticket = WriteTicket(model.services);
    Option(model, kChoices, kChoice).SetValue(ValueId(kA4));
    ReadTicket(model.services, ticket);
    EXPECT_EQ(GetWidth(), 0);
    // Face would bring back the width of 210 if the choice of iso-a4 had outlived the ticket.
    SetMode("face");
    EXPECT_EQ(GetWidth(), 0);
    EXPECT_EQ(GetChoice(), ValueId());
}

// The size in the ticket decides, whatever was chosen before. 150 by 200 is none of the paper
// sizes stated here, so the choice becomes pb-trim-custom and the lengths become the user's own.
TEST_F(PerfectBinding, TheChoiceIsThatOfATicketWithAFinishedSize) {
    SetMode("full-bleed");
    SetLength(Path(kFinishings, kBinding, kSize, kWidth), 150);
    SetLength(Path(kFinishings, kBinding, kSize, kHeight), 200);
    std::string const ticket = WriteTicket(model.services);
    for (ValueId const& before : {ValueId(kA4), ValueId()}) {
        // Clears the finished size first, so that the one found afterwards must come from the
        // ticket and not from the round before.
        SetMode("none");
        Option(model, kChoices, kChoice).SetValue(before);
        ReadTicket(model.services, ticket);
        EXPECT_EQ(GetWidth(), 150);
        EXPECT_EQ(GetHeight(), 200);
        EXPECT_EQ(GetChoice(), ValueId(kCustom));
        EXPECT_EQ(GetLength(Path(kCustomWidth)), 150);
        EXPECT_EQ(GetLength(Path(kCustomHeight)), 200);
    }
}

// The width no longer fits the choice: it is 150 by 297 with iso-a4 chosen. The undo must bring
// back 150 as it was, not work out 210 from the choice again.
TEST_F(PerfectBinding, AnUndoBringsBackTheFinishedSizeAsItStood) {
    SetMode("full-bleed");
    Option(model, kChoices, kChoice).SetValue(ValueId(kA4));
    SetLength(Path(kFinishings, kBinding, kSize, kWidth), 150);
    model.services.RecordTransactions();
    Option(model, kFinishings, kBinding, kTrimMode).SetIsSpecified(false);
    model.services.UndoLastTransaction();
    EXPECT_EQ(GetWidth(), 150);
    EXPECT_EQ(GetHeight(), 297);
}

namespace {

// Sets up a printer with overlays stored in kDatabase. The user picks one by name in kChoice, its
// settings go to kOverlay for the job, and the tray in kMediaCollection becomes automatic. In the
// other direction, a change of paper by the user ends the overlay.
class ImageOverlay : public testing::Test {
protected:
    static constexpr tagFeatureEnum kDatabase = FeatureNamed("image-overlay-database");
    static constexpr tagFeatureEnum kOverlay = FeatureNamed("image-overlay");
    static constexpr tagFeatureEnum kName = FeatureNamed("overlay-save-name");
    static constexpr tagFeatureEnum kType = FeatureNamed("overlay-save-type");
    static constexpr tagFeatureEnum kMerge = FeatureNamed("overlay-merge-method");
    static constexpr tagFeatureEnum kChoice = FeatureNamed("kdrv-ui-image-overlay-name");
    static constexpr tagValueEnum kPublic = ValueNamed(kType, "public");
    static constexpr tagValueEnum kPrivate = ValueNamed(kType, "private");
    static constexpr tagValueEnum kBlend = ValueNamed(kMerge, "blend");
    static constexpr tagValueEnum kWatermark = ValueNamed(kMerge, "watermark");
    static constexpr tagValueEnum kAutomatic = ValueNamed(kInputTray, "automatic");
    static constexpr tagValueEnum kTray1 = ValueNamed(kInputTray, "tray-1");

    static void StatePrinter(SourceDataIntegratorInterfaces& integrator) {
        auto const define = [&](char const* name) {
            return integrator.GetCapabilitiesIntegrator()
                .DefineValue(kName, name, kUnspecified, nullptr)
                .GetValueEnum();
        };
        tagValueEnum const logo = define("Logo"), draft = define("Draft");
        auto const addOverlay = [&](FeatureIdWithContext const& place) {
            Capabilities(integrator, place).Add(kOverlay);
            Capabilities(integrator, {place, kOverlay})
                .Add(kName, {logo, draft})
                .Add(kType, {kPublic, kPrivate})
                .Add(kMerge, {kBlend, kWatermark});
        };
        Capabilities(integrator).Add(kDatabase).Add(kChoice).Add(kMediaCollection);
        Capabilities(integrator, Path(kMediaCollection)).Add(kInputTray, {kAutomatic, kTray1});
        addOverlay({});
        // Item 0 stands for the whole list: the three items filled below are not stated one by
        // one.
        addOverlay(Path(kDatabase, Item{0}));
        ListOfFeaturesRef const defaults = integrator.GetDefaultSettings();
        std::uint32_t count = 0;
        // Item 0 is Logo, public; item 1 is Draft, public; item 2 is Logo again, but private. The
        // doubled name lets the tests see which of two overlays a name stands for.
        for (auto const& [name, type] : {std::pair(logo, kPublic), {draft, kPublic}, {logo, kPrivate}}) {
            defaults.GetOptionFeature(Path(kDatabase, Item{count}, kOverlay, kName)).SetValue(ValueId(name));
            defaults.GetOptionFeature(Path(kDatabase, Item{count++}, kOverlay, kType))
                .SetValue(ValueId(type));
        }
    }

    DataModel model{StatePrinter};
    // These refer to settings of the model, so they stand after it: they are made once it exists
    // and are gone before it is destroyed.
    OptionFeatureRef choice = Option(model, kChoice);
    OptionFeatureRef tray = Option(model, kMediaCollection, kInputTray);
    ListOfFeaturesRef overlay = model.services.GetListOfFeatures(Path(kOverlay));
    ValueId const logo{kName, "Logo"}, draft{kName, "Draft"};
};

}  // namespace

// The choices come from the database, in its order and with doubles. Choosing one fills in the
// name, type and merge method of the overlay, and changing the name in the overlay itself moves
// the choice.
TEST_F(ImageOverlay, FollowsTheChosenName) {
    EXPECT_EQ(GetSupportedNames(model, Path(kChoice)), "Logo, Draft, Logo");
    tray.SetValue(ValueId(kTray1));
    choice.SetValue(logo);
    EXPECT_EQ(overlay.GetOptionFeature(FeatureId(kName)).GetValue(), logo);
    // Logo stands for item 2 here, not item 0: the private one is taken when both have the name.
    EXPECT_EQ(overlay.GetOptionFeature(FeatureId(kType)).GetValue(), ValueId(kPrivate));
    EXPECT_EQ(overlay.GetOptionFeature(FeatureId(kMerge)).GetValue(), ValueId(kBlend));
    EXPECT_EQ(tray.GetValue(), ValueId(kAutomatic));

    // Now from the other side: the name is set in the overlay, and the type has to go from private
    // to public with it, as item 1 has it.
    overlay.GetOptionFeature(FeatureId(kName)).SetValue(draft);
    EXPECT_EQ(choice.GetValue(), draft);
    EXPECT_EQ(overlay.GetOptionFeature(FeatureId(kType)).GetValue(), ValueId(kPublic));
    tray.SetIsSpecified(false);
    EXPECT_EQ(tray.GetValue(), ValueId(kAutomatic));

    tray.SetValue(ValueId(kTray1));
    EXPECT_EQ(choice.GetValue(), ValueId());
    EXPECT_FALSE(overlay.IsSpecified());
    // What the printer has stays as it is.
    EXPECT_EQ(Option(model, kDatabase, Item{1}, kOverlay, kName).GetValue(), draft);
}

// An empty choice can come as a specified value or as an unspecified one; both must end the
// overlay. The tray stays automatic and doesn't go back to tray-1.
TEST_F(ImageOverlay, GoesAloneWhenTheUserChoosesNone) {
    tray.SetValue(ValueId(kTray1));
    for (bool const isSpecified : {true, false}) {
        choice.SetValue(draft);
        EXPECT_TRUE(overlay.IsSpecified());
        choice.SetValue(ValueId(), isSpecified);
        EXPECT_FALSE(overlay.IsSpecified());
        EXPECT_EQ(choice.GetValue(), ValueId());
        EXPECT_EQ(tray.GetValue(), ValueId(kAutomatic));
    }
}

// The merge method is the telling one: a fresh choice gives blend, as FollowsTheChosenName shows,
// so watermark is found in the reader only if the import keeps what was stored instead of filling
// it in anew.
TEST_F(ImageOverlay, ComesBackAsItWasStored) {
    choice.SetValue(draft);
    overlay.GetOptionFeature(FeatureId(kMerge)).SetValue(ValueId(kWatermark));
    DataModel reader(StatePrinter);
    GetTranslator(reader)->ImportSettings(GetTranslator(model)->ExportSettings(),
                                          E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
    EXPECT_EQ(Option(reader, kChoice).GetValue(), draft);
    EXPECT_EQ(Option(reader, kOverlay, kName).GetValue(), draft);
    EXPECT_EQ(Option(reader, kOverlay, kMerge).GetValue(), ValueId(kWatermark));
}

// Paper that the user chooses ends an overlay, but a media type that is there because it is
// required must not. The job passes to a second model, is validated there and still has its
// overlay.
TEST_F(ImageOverlay, StaysWherePaperMustHaveAType) {
    constexpr tagFeatureEnum kMediaType = FeatureNamed("media-type");
    auto const type = [](DataModel& job) {
        return Option(job, FeatureNamed("kdrv-effective-col"), kMediaCollection, kMediaType);
    };
    auto const statePrinter = [](SourceDataIntegratorInterfaces& integrator) {
        StatePrinter(integrator);
        Capabilities(integrator, Path(kMediaCollection))
            .Add(kMediaType, {ValueNamed(kMediaType, "stationery"), ValueNamed(kMediaType, "labels")})
            .Require(kMediaType);
        integrator.GetDefaultSettings()
            .GetOptionFeature(Path(kMediaCollection, kMediaType))
            .SetValue(CKString("stationery"));
    };
    DataModel job(statePrinter), next(statePrinter);
    type(job).SetValue(CKString("labels"));
    Option(job, kChoice).SetValue(draft);
    EXPECT_EQ(type(job).GetValue().GetValueName(), "stationery");
    next.manager.ImportDataModelState(job.manager.ExportDataModelState(), E_INTERNAL_DATA_CURRENT_VERSION,
                                      E_ACTION_REPLACE);
    // Enforces the required features, the media type among them, which must not count as a choice
    // of paper that drops the overlay.
    next.services.ExecuteCapabilitiesValidationOnCurrentSettings(ENFORCE_REQUIRED_FEATURES_BY_NOTIFICATION);
    EXPECT_EQ(Option(next, kChoice).GetValue(), draft);

    type(next).SetValue(CKString("labels"));
    EXPECT_EQ(Option(next, kChoice).GetValue(), ValueId());
}

// The installable profiles follow the templates that the printer reports, but only while it is
// connected. Each report then replaces the list, in the order of the report.
TEST(FinisherProfiles, AreTheTemplatesOfAConnectedPrinter) {
    constexpr tagFeatureEnum kTemplate = FeatureNamed("finishing-template");
    constexpr tagFeatureEnum kProfiles = FeatureNamed("kdrv-installable-finishing-profiles");
    constexpr tagFeatureEnum kConnection = FeatureNamed("kdrv-device-connection");
    DataModel model([&](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator).Add(kFinishings).Add(kConnection);
        Capabilities(integrator, Path(kFinishings)).Add(kTemplate);
        auto& capabilities = integrator.GetCapabilitiesIntegrator();
        capabilities.AddOptionsCapability(
            Path(kFinishings, kTemplate),
            {capabilities.DefineValue(kTemplate, "Fold", kUnspecified, nullptr)}, kReplaceItems);
    });
    auto& capabilities = model.manager.GetCapabilitiesIntegrator();
    EXPECT_TRUE(capabilities.IsSupportingUserDefinedValues(Path(kProfiles)));
    auto const report = [&](std::initializer_list<char const*> names) {
        std::vector<ValueId> templates;
        for (char const* const name : names)
            templates.push_back(capabilities.DefineValue(kTemplate, name, kUnspecified, nullptr));
        capabilities.AddOptionsCapability(Path(kFinishings, kTemplate), templates, kReplaceItems);
    };
    auto const getProfiles = [&] {
        auto const list = model.services.GetListOfValues(Path(kProfiles));
        std::string names;
        for (unsigned i = 0; i < list.GetNumItems(); ++i)
            names += list.GetOptionFeature(i).GetValue().GetValueName().ToUtf8() + ' ';
        return names;
    };
    report({"Fold", "Punch"});
    EXPECT_EQ(getProfiles(), "");
    Option(model, kConnection).SetValue(ValueId(ValueNamed(kConnection, "device-connection-connected")));
    report({"Staple", "Punch", "Fold"});
    EXPECT_EQ(getProfiles(), "Staple Punch Fold ");
    report({"Staple"});
    EXPECT_EQ(getProfiles(), "Staple ");
}

namespace {

// The preferences belong to the user and outlive a document: they are kept in the registry, and a
// new model begins with them. The tests make a choice in one model and look at what was stored.
class JobNotification : public testing::Test {
protected:
    static constexpr tagFeatureEnum kNotification = FeatureNamed("kdrv-job-notification");
    static constexpr tagFeatureEnum kTone = FeatureNamed("kdrv-notification-alert-tone");
    static constexpr tagFeatureEnum kOthers = FeatureNamed("kdrv-notify-for-other-jobs");
    static constexpr tagValueEnum kOn = ValueNamed(kNotification, "kdrv-notification-on");
    static constexpr tagValueEnum kOff = ValueNamed(kNotification, "kdrv-notification-off");

    static void StatePrinter(SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator).Add(kNotification, {kOn, kOff});
    }
    static void StatePrinterThatNotifies(SourceDataIntegratorInterfaces& integrator) {
        StatePrinter(integrator);
        integrator.GetDefaultSettings().GetOptionFeature(FeatureId(kNotification)).SetValue(ValueId(kOn));
    }
    // Returns true also for what was not stored. A false therefore proves that something was
    // written, while a true may only mean that nothing was.
    static bool IsStored(char const* name) {
        return User("PrinterDriver").GetUserDataBooleanFromRegistry("JobTracker", name, true);
    }

    ValueId const on{kOn}, off{kOff};
    ValueId const silent{ValueNamed(kTone, "notification-alert-tone-disable")};
    ValueId const audible{ValueNamed(kTone, "notification-alert-tone-enable")};
    ValueId const ownOnly{ValueNamed(kOthers, "notify-for-other-jobs-disable")};
};

}  // namespace

// A preference chosen while notification is off stays in the model; one chosen while it is on is
// stored for the user.
TEST_F(JobNotification, PreferencesAreTheUsersOwnWhileItIsOn) {
    DataModel model(StatePrinter);
    EXPECT_EQ(Option(model, kTone).GetValue(), audible);
    Option(model, kNotification).SetValue(off);
    Option(model, kTone).SetValue(silent);
    EXPECT_TRUE(IsStored("PlaySound"));

    // Joins the two changes, so notification counts as on for kOthers although that is set first.
    MassSet massSet(model.services);
    Option(model, kOthers).SetValue(ownOnly);
    Option(model, kNotification).SetValue(on);
    massSet.Close();
    EXPECT_FALSE(IsStored("NotifyOnOtherJobs"));
    EXPECT_TRUE(IsStored("NotifyOnCompletedJobs"));

    // No settings are handed over to this model, so what it knows comes from the store. The silent
    // tone isn't there: it was chosen while notification was off, and turning notification on
    // later did not store it.
    DataModel next(StatePrinter);
    EXPECT_EQ(Option(next, kOthers).GetValue(), ownOnly);
    EXPECT_EQ(Option(next, kTone).GetValue(), audible);
}

// Reading a document must not overwrite what the user has stored since: the document says silent,
// the user has gone back to audible, and audible stays stored.
TEST_F(JobNotification, AnOlderDocumentChangesNoPreference) {
    DataModel model(StatePrinterThatNotifies);
    Option(model, kTone).SetValue(silent);
    EXPECT_FALSE(IsStored("PlaySound"));
    ByteBuffer const document = model.manager.ExportDataModelState();
    Option(model, kTone).SetValue(audible);
    model.manager.ImportDataModelState(document, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
    EXPECT_TRUE(IsStored("PlaySound"));
}

TEST_F(JobNotification, IsChosenAlsoWithoutARegistry) {
    // A directory takes this name before the model is made, so nothing can be opened as a file
    // there. The choice must hold in the model all the same.
    std::filesystem::create_directory(platform::StateFolder() / "user.db");
    DataModel model(StatePrinterThatNotifies);
    Option(model, kTone).SetValue(silent);
    EXPECT_EQ(Option(model, kTone).GetValue(), silent);
}

}  // namespace drv
