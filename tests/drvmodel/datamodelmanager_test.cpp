/*
 * Runs whole data models, built on small made-up printers, through starting, choosing, resetting,
 * undoing, storing and reading. A test hands DataModel a function that states what the printer can
 * do and, where needed, its defaults; choices then go through model.services, while model.manager
 * gives stored states, defaults and raw settings. Where settings pass between two models, they go
 * as exported bytes. An undo needs RecordTransactions before the change. Later tests cover how the
 * validator corrects settings and how those from older versions are taken over.
 */
#include <gtest/gtest.h>

#include "base/attributebytes.h"
#include "datamodel/attributes/optionvalue.h"
#include "datamodel/attributes/scalarvalues.h"
#include "datamodel/datamodeldll/identifiers/setofsettingids.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/translators/attributebyteslisttranslator.h"
#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/paths.h"
#include "drvmodel/support/testobserver.h"
#include "drvmodel/support/ticket.h"
#include "drvmodel/support/treetext.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kCopies = FeatureNamed("copies");
constexpr tagFeatureEnum kSides = FeatureNamed("sides");
constexpr tagValueEnum kOneSided = ValueNamed(kSides, "one-sided");
constexpr tagValueEnum kTwoSided = ValueNamed(kSides, "two-sided-long-edge");
constexpr tagFeatureEnum kInserts = FeatureNamed("insert-sheet");
constexpr tagFeatureEnum kFinishings = FeatureNamed("finishings");
constexpr tagValueEnum kNoFinishing = ValueNamed(kFinishings, "3"), kStaple = ValueNamed(kFinishings, "20"),
                       kFold = ValueNamed(kFinishings, "13");

FeatureIdWithContext CopiesPath() { return FeatureIdWithContext(kCopies); }

// The printer that many tests share. They rely on its numbers: 2 copies on one side is what a
// reset or an undo must bring back, and the 5 and 7 copies they choose lie within 1 to 99, so
// validation has no cause to alter them.
void StatePrinter(SourceDataIntegratorInterfaces& integrator) {
    Capabilities(integrator).Add(kCopies, RangeOfInteger(1, 99)).Add(kSides, {kOneSided, kTwoSided});
    integrator.GetDefaultSettings().GetIntegerFeature(FeatureId(kCopies)).SetValue(2);
    integrator.GetDefaultSettings().GetOptionFeature(FeatureId(kSides)).SetValue(ValueId(kOneSided));
}

}  // namespace

// Nothing is chosen after the start, so the values can only be StatePrinter's defaults, which must
// have become current settings during construction.
TEST(DataModelManager, StartsWithTheDefaultsOfItsSources) {
    DataModel model(StatePrinter);
    std::int32_t copies = 0;
    EXPECT_TRUE(model.services.GetIntegerFeature(CopiesPath()).GetValue(copies));
    EXPECT_EQ(copies, 2);
    EXPECT_EQ(model.services.GetOptionFeature(kSides).GetValue(), ValueId(kOneSided));
}

// Two changes are recorded, the choice of 7 copies and the reset to 2. One undo must lead back to
// 7, so the reset has to be a transaction of its own.
TEST(DataModelManager, GivesTheDriversDefaultsBackOnRequestAndTakesThatBackAlone) {
    // Declared before the model and so destroyed after it: a registered observer has to outlive
    // the model that knows it.
    struct Listener final : IObserver {
        int heard = 0;
        void ProcessNotification(INotification const&, unsigned) override { ++heard; }
    } completed;
    DataModel model(StatePrinter);
    model.services.RegisterObserver(completed, EVENT_DRIVER_DEFAULT_ALL_COMPLETED,
                                    OBSERVER_PRIORITY_EVENT_DEFAULT);
    model.services.RecordTransactions();
    auto copies = model.services.GetIntegerFeature(CopiesPath());
    copies.SetValue(7);

    // The event that tells of the end must come exactly once and before this call returns, as
    // heard is compared with no further notification in between.
    model.services.ProcessEvent(EventNotification(EVENT_DRIVER_DEFAULT_ALL));

    std::int32_t value = 0;
    copies.GetValue(value);
    EXPECT_EQ(value, 2);
    EXPECT_EQ(completed.heard, 1);
    model.services.UndoLastTransaction();
    copies.GetValue(value);
    EXPECT_EQ(value, 7);
}

// The printer requires a setting for which no source gives a default. What stands there at the
// start is only noted in before; each reset must lead back to just that.
TEST(DataModelManager, AResetForgetsWhatNoSourceHasADefaultFor) {
    constexpr tagFeatureEnum kFax = FeatureNamed("fax-out-col");
    constexpr tagFeatureEnum kSending = FeatureNamed("kdrv-lanfax-send");
    constexpr tagValueEnum kNow = ValueNamed(kSending, "lanfax-send-now"),
                           kLater = ValueNamed(kSending, "lanfax-send-at");
    DataModel model([](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator).Add(kFax);
        Capabilities(integrator, Path(kFax)).Add(kSending, {kNow, kLater}).Require(kSending);
    });
    model.services.RecordTransactions();
    OptionFeatureRef sending = model.services.GetOptionFeature(Path(kFax, kSending));
    ValueId const before = sending.GetValue();
    // The second round shows that a reset leaves the setting able to take a choice again. The undo
    // after the loop takes back the second reset alone.
    for (int day = 0; day < 2; ++day) {
        sending.SetValue(ValueId(kLater));
        EXPECT_EQ(sending.GetValue(), ValueId(kLater));
        model.services.ProcessEvent(EventNotification(EVENT_DRIVER_DEFAULT_ALL));
        EXPECT_EQ(sending.GetValue(), before);
        EXPECT_FALSE(model.services.GetListOfFeatures(Path(kFax)).IsSpecified());
    }
    model.services.UndoLastTransaction();
    EXPECT_EQ(sending.GetValue(), ValueId(kLater));
}

// A preset can hold a collection that is in force but has nothing chosen in it. Reading it must
// clear a color chosen since, and the color must then still take a new choice, which is why the
// steps run twice.
TEST(DataModelManager, WhatWasEmptyInAPresetTakesChoicesAfterIt) {
    constexpr tagFeatureEnum kColor = FeatureNamed("media-color");
    constexpr tagValueEnum kBlue = ValueNamed(kColor, "blue");
    DataModel model([](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator).Add(kMediaCollection);
        Capabilities(integrator, Path(kMediaCollection)).Add(kColor, {kBlue});
    });
    model.services.GetListOfFeatures(kMediaCollection).SetIsSpecified(true);
    auto const presets = model.services.GetAttributeBytesListTranslator(
        FPE_SAVED_SETTINGS_DOCUMENT_FEATURES, IOECONTEXT_INCLUSIVE, IOEFE_INCLUSIVE);
    AttributeBytesRawList const preset = presets->ExportSettings();
    OptionFeatureRef color = model.services.GetOptionFeature(Path(kMediaCollection, kColor));
    for (int day = 0; day < 2; ++day) {
        color.SetValue(kBlue);
        EXPECT_TRUE(color.IsSpecified());
        presets->ImportSettings(preset, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
        EXPECT_FALSE(color.IsSpecified());
    }
}

// Nobody had used the collections when the settings were kept.
TEST(DataModelManager, ChoicesTakeInCollectionsThatAreNotInWhatWasRead) {
    constexpr tagFeatureEnum kColor = FeatureNamed("media-color"), kCover = FeatureNamed("cover-front"),
                             kSheets = FeatureNamed("separator-sheets"),
                             kKind = FeatureNamed("separator-sheets-type"),
                             kWrapCover = FeatureNamed("wrap-cover-col"),
                             kPads = FeatureNamed("pad-printing"),
                             kPadCover = FeatureNamed("pad-printing-type");
    // Makes four collections that are unused in different ways when the settings are stored: the
    // sheets are untouched, the cover has its sides chosen but not its paper, the wrap cover has a
    // default color that isn't in force, and the pads have a default that is switched off below.
    DataModel model([](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator).Add(kSheets).Add(kCover).Add(kWrapCover).Add(kPads);
        Capabilities(integrator, Path(kSheets)).Add(kKind, {ValueNamed(kKind, "slip-sheets")});
        Capabilities(integrator, Path(kCover)).Add(kMediaCollection).Add(kSides, {kTwoSided});
        Capabilities(integrator, Path(kWrapCover)).Add(kMediaCollection);
        for (tagFeatureEnum const cover : {kCover, kWrapCover})
            Capabilities(integrator, Path(cover, kMediaCollection)).Add(kColor, {ValueNamed(kColor, "blue")});
        Capabilities(integrator, Path(kPads)).Add(kPadCover, {ValueNamed(kPadCover, "pads-single-no-cover")});
        // A reader that fell back on defaults for what it doesn't find would bring this value
        // back, and the last check in the loops would fail.
        integrator.GetDefaultSettings()
            .GetOptionFeature(Path(kPads, kPadCover))
            .SetValue(ValueId(ValueNamed(kPadCover, "pads-single-no-cover")));
        // This one has a default, too, in which all is open.
        OptionFeatureRef color =
            integrator.GetDefaultSettings().GetOptionFeature(Path(kWrapCover, kMediaCollection, kColor));
        color.SetValue(ValueId(ValueNamed(kColor, "blue")));
        color.SetIsSpecified(false);
    });
    model.services.GetOptionFeature(Path(kCover, kSides)).SetValue(ValueId(kTwoSided));
    model.services.GetListOfFeatures(kPads).SetIsSpecified(false);
    auto const presets = model.services.GetAttributeBytesListTranslator(
        FPE_SAVED_SETTINGS_DOCUMENT_FEATURES, IOECONTEXT_INCLUSIVE, IOEFE_INCLUSIVE);
    // Stored in three forms before the loops make their choices, so none of the four choices can
    // be in what is read.
    AttributeBytesRawList const preset = presets->ExportSettings();
    std::string const ticket = WriteTicket(model.services);
    ByteBuffer const state = model.manager.ExportDataModelState();
    struct Case {
        char const* what;
        std::function<void()> read;
    };
    for (Case const& c :
         {Case{
              "preset",
              [&] { presets->ImportSettings(preset, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE); }},
          Case{"ticket", [&] { ReadTicket(model.services, ticket); }},
          Case{"state", [&] {
                   model.manager.ImportDataModelState(state, E_INTERNAL_DATA_CURRENT_VERSION,
                                                      E_ACTION_REPLACE);
               }}})
        for (auto const& [path, value] :
             {std::pair(Path(kSheets, kKind), ValueNamed(kKind, "slip-sheets")),
              {Path(kPads, kPadCover), ValueNamed(kPadCover, "pads-single-no-cover")},
              {Path(kCover, kMediaCollection, kColor), ValueNamed(kColor, "blue")},
              {Path(kWrapCover, kMediaCollection, kColor), ValueNamed(kColor, "blue")}}) {
            OptionFeatureRef choice = model.services.GetOptionFeature(path);
            // The first round shows that reading clears the choice; the second, that a choice
            // still takes after a reading, when its collection was missing from the data.
            for (int day = 0; day < 2; ++day) {
                choice.SetValue(ValueId(value));
                EXPECT_TRUE(choice.IsSpecified()) << ToText(path) << " after a " << c.what;
                c.read();
                EXPECT_FALSE(choice.IsSpecified()) << ToText(path) << " is not in the " << c.what;
            }
        }
}

// Capabilities and defaults leave one model as bytes and enter another whose sources say nothing,
// so what the second knows of copies comes from the bytes alone.
TEST(DataModelManager, GivesSourcesCapabilitiesAndDefaultsToKeep) {
    AttributeBytesRawList capabilities, defaults;
    DataModel from(StatePrinter);
    SourceDataIntegratorInterfaces& old = from.manager;
    capabilities = old.GetAttributeBytesListTranslatorForCapabilities(FPE_DEVCAP_FEATURES)->ExportSettings();
    defaults = old.GetAttributeBytesListTranslatorForActiveDefaults(FPE_ALL_FEATURES)->ExportSettings();
    DataModel to([](auto&) {});
    SourceDataIntegratorInterfaces& next = to.manager;
    next.GetAttributeBytesListTranslatorForCapabilities(FPE_DEVCAP_FEATURES)
        ->ImportSettings(capabilities, E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
    next.GetAttributeBytesListTranslatorForActiveDefaults(FPE_ALL_FEATURES)
        ->ImportSettings(defaults, E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
    EXPECT_TRUE(to.services.IsFeatureSupported(CopiesPath()));
    std::int32_t copies = 0;
    // Asks for the default and not for the current value, since only capabilities and defaults
    // were brought over.
    EXPECT_TRUE(to.services.GetIntegerFeature(CopiesPath()).GetDefaultValue(copies));
    EXPECT_EQ(copies, 2);
}

// The set names the list, three pages and the media collection of each: 1 + 3 * 2 = 7 settings.
// Once the list is back at its default without pages, the other six stand nowhere, and resetting
// them must not create pages to have a place for it.
TEST(DataModelManager, AResetOfAListAndWhatStoodInItMakesNoNewPages) {
    DataModel model(
        [](SourceDataIntegratorInterfaces& integrator) { Capabilities(integrator).Add(kInserts); });
    auto inserts = model.services.GetListOfValues(kInserts);
    SetOfSettingIds settings;
    settings.InsertSetting(Path(kInserts));
    for (unsigned i = 0; i < 3; ++i) {
        inserts.CreateListOfFeatures().SetIsSpecified(true);
        FeatureIdWithContext page(kInserts, ListOfValuesItemId(i));
        settings.InsertSetting(page);
        settings.InsertSetting(page.PushFeature(kMediaCollection));
    }
    model.services.SetToDefaultValues(settings, FPE_ALL_FEATURES, IOECONTEXT_INCLUSIVE, IOEFE_INCLUSIVE);
    EXPECT_EQ(inserts.GetNumItems(), 0u);
}

// The model must still answer while it tells its host that it goes, so settings and services have
// to exist until that call returns. The host's count starts at 0, so 2 proves that the call came
// and could read.
TEST(DataModelManager, TheHostCanUseAModelUntilItHasForgottenIt) {
    struct Host final : ApplicationFeatureServicesBase {
        PageSizeDictionary sizes{nullptr, true};
        std::int32_t copies = 0;
        PageSizeDictionary& GetPageSizeDictionary() override { return sizes; }
        void ForgetDataModel(FeatureServices& model) noexcept override {
            model.GetIntegerFeature(CopiesPath()).GetValue(copies);
        }
    } host;
    {
        // The inner scope ends the model while the host still lives; in the other order the model
        // would call a host that is gone.
        DataModel const model(StatePrinter, &host);
    }
    EXPECT_EQ(host.copies, 2);
}

// An observer changes the sides in answer to a change of the copies. One undo must take back both,
// so what observers do in answer belongs to the transaction that roused them.
TEST(DataModelManager, UndoesAChangeWithWhatObserversHaveMadeOfIt) {
    DataModel model(StatePrinter);
    // Holds a reference to the services, so the model must exist first. The observer is therefore
    // destroyed before the model, and is unregistered by hand before that.
    struct Follower final : IObserver {
        FeatureServices& services;
        explicit Follower(FeatureServices& services) : services(services) {}
        void ProcessNotification(INotification const&, unsigned) override {
            services.GetOptionFeature(kSides).SetValue(ValueId(kTwoSided));
        }
    } follower(model.services);
    model.services.RegisterObserver(follower, SETTINGS_CURRENT, CopiesPath(), FEAT_CHANGE_VALUE_CHANGED,
                                    OBSERVER_PRIORITY_FEATURE_SYNC);
    model.services.RecordTransactions();
    auto copies = model.services.GetIntegerFeature(CopiesPath());
    auto sides = model.services.GetOptionFeature(kSides);

    copies.SetValue(7);
    // If the follower had not acted, the sides would be one-sided at the end anyway and the test
    // would pass for nothing.
    ASSERT_EQ(sides.GetValue(), ValueId(kTwoSided));
    ASSERT_TRUE(model.services.CanUndo());
    // Done before the undo: otherwise a change of copies made by the undo could call the follower,
    // which would set two sides again.
    model.services.UnregisterObserver(follower, SETTINGS_CURRENT, CopiesPath(), FEAT_CHANGE_VALUE_CHANGED,
                                      OBSERVER_PRIORITY_FEATURE_SYNC);
    model.services.UndoLastTransaction();

    std::int32_t value = 0;
    copies.GetValue(value);
    EXPECT_EQ(value, 2);
    EXPECT_EQ(sides.GetValue(), ValueId(kOneSided));
}

// The log notes who is called, with a stroke after the name in the second phase. Sources handed
// over come first, then those they provide, then those that these provide in turn, so provided
// follows second although it belongs to first. Current settings are updated only after the last
// source has integrated its data.
TEST(DataModelManager, SourcesTakePartInTheOrderInWhichTheyWereProvided) {
    struct Source final : DataSource {
        std::string name;
        std::string& log;
        std::vector<DataSource*> provided;
        Source(std::string name, std::string& log, std::vector<DataSource*> provided = {})
            : name(std::move(name)), log(log), provided(std::move(provided)) {}
        void ProvideAdditionalDataSourceObjects(std::vector<DataSource*>& sources) override {
            sources = provided;
        }
        void IntegrateSourceData(SourceDataIntegratorInterfaces&) override { log += name + " "; }
        void UpdateCurrentSettings(FeatureServices&) override { log += name + "' "; }
    };
    std::string log;
    // Built from the inside out, as a source takes the addresses of those it provides. Only first
    // and second are handed over; the model must find the other two by asking.
    Source deep("deep", log), provided("provided", log, {&deep}), first("first", log, {&provided}),
        second("second", log);
    std::vector<DataSource*> sources{&first, &second};
    ProductStringLoader const texts{ProductData()};
    DataModelManager model(DM_MODE_DOCUMENT, {}, texts, nullptr, false, false);
    model.PopulateFromSourceData(sources, false);
    EXPECT_EQ(log, "first second provided deep first' second' provided' deep' ");
}

// The exception leaves the constructor, so the first model never comes about. The second shows
// that nothing set up by then stands in the way of another.
TEST(DataModelManager, AFailingSourceLeavesAHostThatCanStartAnotherModel) {
    EXPECT_THROW(DataModel([](auto&) { throw std::runtime_error("no description"); }), std::runtime_error);
    DataModel model(StatePrinter);
    EXPECT_TRUE(model.services.IsFeatureSupported(CopiesPath()));
}

// Otherwise what the job requires would count for the cover, too.
TEST(DataModelManager, ASavedStateSaysWhereNothingIsRequired) {
    constexpr tagFeatureEnum kCover = FeatureNamed("cover-front");
    FeatureIdWithContext const cover(kCover);
    // The job requires sides; the cover can have sides, too, but gets an empty list of
    // requirements. An empty list says something other than no list, and the saved state has to
    // keep the difference.
    DataModel saved([&](SourceDataIntegratorInterfaces& integrator) {
        StatePrinter(integrator);
        Capabilities(integrator).Require(kSides).Add(kCover);
        Capabilities(integrator, cover).Add(kSides);
        integrator.GetCapabilitiesIntegrator().AddListOfFeaturesRequiredCapability(cover, {}, kReplaceItems);
    });
    DataModel other(StatePrinter);
    other.manager.ImportDataModelState(saved.manager.ExportDataModelState(), E_INTERNAL_DATA_CURRENT_VERSION,
                                       E_ACTION_REPLACE);
    for (DataModel* const model : {&saved, &other}) {
        auto& capabilities = model->manager.GetCapabilitiesIntegrator();
        EXPECT_TRUE(capabilities.IsRequired(Path(kSides)));
        EXPECT_FALSE(capabilities.IsRequired(FeatureIdWithContext(cover, kSides)));
    }
}

// Three layers differ here: the source's defaults are 2 copies on one side, the active defaults 7
// on one side, the current settings 7 on two sides. That depends on the order, as the sides are
// chosen only after the current settings have become the defaults.
TEST(DataModelManager, ASavedStateComesBackInAnotherModel) {
    DataModel saved(StatePrinter);
    saved.services.GetIntegerFeature(CopiesPath()).SetValue(7);
    saved.manager.GetDefaultSettingsRef().MakeCurrentSettingsTheActiveDefaults(FPE_ALL_FEATURES);
    saved.services.GetOptionFeature(kSides).SetValue(ValueId(kTwoSided));
    ByteBuffer const state = saved.manager.ExportDataModelState();

    DataModel other(StatePrinter);
    other.services.RecordTransactions();
    other.manager.ImportDataModelState(state, E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
    // The bytes are the same, so nothing of the other model's own settings is left among what was
    // read.
    EXPECT_EQ(other.manager.ExportDataModelState(), state);
    // The import is one transaction: a single undo leads back past it to StatePrinter's 2 copies.
    other.services.UndoLastTransaction();
    std::int32_t copies = 0;
    other.services.GetIntegerFeature(CopiesPath()).GetValue(copies);
    EXPECT_EQ(copies, 2);

    // This model gets no sources, so its 7 copies come out of the state. It has no manager of
    // state information, and callers must expect a null pointer there.
    ProductStringLoader const texts{ProductData()};
    auto const viewer = DataModelManager::CreateReadOnlyDataModelFromStateData(
        state, DM_MODE_DOCUMENT, {}, texts, nullptr, E_INTERNAL_DATA_CURRENT_VERSION);
    viewer->GetFeatureServices().GetIntegerFeature(CopiesPath()).GetValue(copies);
    EXPECT_EQ(copies, 7);
    EXPECT_EQ(viewer->GetStateInfoManagerPtr(), nullptr);

    // A damaged state costs no more than what can't be read of it.
    for (std::size_t i = 0; i < state.size(); i += 3) {
        // Each round starts from the whole state, so one byte is wrong at a time: number 0, then
        // 3, then 6. XOR with 0x55 changes a byte whatever it holds: 0x00 becomes 0x55, and 0x55
        // becomes 0x00. The import must answer false and not throw.
        ByteBuffer damaged = state;
        damaged.getLpbyte()[i] ^= 0x55;
        EXPECT_FALSE(other.manager.ImportDataModelState(damaged, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION,
                                                        E_ACTION_REPLACE));
    }
    ByteBuffer damaged = state;
    damaged.getLpbyte()[state.size() / 2] ^= 0x55;
    // Reads the damaged bytes and writes them anew. The result must still count as not whole, or
    // storing a state once more would hide a loss.
    ByteBuffer const storedAgain = AttributeBytesNameSpaces(damaged).GetAttributeBytesNameSpacesState();
    AttributeBytesNameSpaces const lists(state);
    AttributeBytesNameSpaces withoutCurrentSettings;
    // The last element is converted to the type of the others, as a list in braces needs a single
    // type to be deduced. The state built here is well formed but lacks a list.
    for (std::int32_t const id : {0, 1, 2, 3, 4, std::int32_t{SETTINGS_CAPABILITIES}})
        withoutCurrentSettings.SetNameSpaceAttributes(id, lists.GetNameSpaceAttributes(id));
    // The caller now says that the data is internal and current; even so, a state that isn't whole
    // must be answered with false.
    for (ByteBuffer const& notWhole :
         {storedAgain, withoutCurrentSettings.GetAttributeBytesNameSpacesState(), ByteBuffer("hello", 5)})
        EXPECT_FALSE(
            other.manager.ImportDataModelState(notWhole, E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE));
    // The same model has been through the failed imports, and a whole state must still get in. Two
    // sides aren't StatePrinter's default, so they show that it did.
    EXPECT_TRUE(other.manager.ImportDataModelState(state, E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE));
    EXPECT_EQ(other.services.GetOptionFeature(kSides).GetValue(), ValueId(kTwoSided));
}

// The observer's exception must reach the caller, and yet the state must be in the model
// completely. A caller can thus not conclude from an exception that nothing was loaded.
TEST(DataModelManager, ObserversThatFailKeepNoPartOfAStateFromBeingLoaded) {
    DataModel saved(StatePrinter), other(StatePrinter);
    saved.services.GetIntegerFeature(CopiesPath()).SetValue(7);
    // Makes the active defaults differ as well, so the comparison of states would show it if
    // loading stopped short of them.
    saved.manager.GetDefaultSettingsRef().MakeCurrentSettingsTheActiveDefaults(FPE_ALL_FEATURES);
    ByteBuffer const state = saved.manager.ExportDataModelState();
    TestObserver failing;
    failing.answer = [] { throw std::runtime_error("an observer fails"); };
    // Heard at once, so the exception can strike in the middle of the import and not only when the
    // work is done.
    other.services.RegisterObserver(failing, SETTINGS_CURRENT, CopiesPath(),
                                    OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION);
    EXPECT_THROW(other.manager.ImportDataModelState(state, E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE),
                 std::runtime_error);
    EXPECT_EQ(other.manager.ExportDataModelState(), state);
}

// The reader has its own choice of 5 copies when the writer's 7 come in. Its observer must be told
// once and within the import, as nothing notifies it afterwards. The undo must give 5 and not 2,
// so the import is a transaction apart from the choice.
TEST(DataModelManager, LoadedSettingsAreToldAtOnceAndTakenBackByOneUndo) {
    auto const getTranslator = [](DataModel& model) {
        return model.services.GetAttributeBytesListTranslator(FPE_ALL_FEATURES, IOECONTEXT_INCLUSIVE,
                                                              IOEFE_INCLUSIVE);
    };
    DataModel writer(StatePrinter), reader(StatePrinter);
    auto copies = reader.services.GetIntegerFeature(CopiesPath());
    writer.services.GetIntegerFeature(CopiesPath()).SetValue(7);
    reader.services.RecordTransactions();
    copies.SetValue(5);
    TestObserver observer;
    reader.services.RegisterObserver(observer, SETTINGS_CURRENT, CopiesPath(),
                                     OBSERVER_PRIORITY_FEATURE_DEFAULT);
    getTranslator(reader)->ImportSettings(getTranslator(writer)->ExportSettings(),
                                          E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
    EXPECT_EQ(observer.told, Told{"[copies]"});
    reader.services.UndoLastTransaction();
    std::int32_t value = 0;
    copies.GetValue(value);
    EXPECT_EQ(value, 5);
}

// A cleared setting is a default like others. If it were kept as no default at all, the reset
// could fall back on StatePrinter's one side, and the sides would be specified.
TEST(DefaultSettings, ThatTheUserHasClearedStayCleared) {
    DataModel model(StatePrinter);
    auto sides = model.services.GetOptionFeature(kSides);
    sides.SetIsSpecified(false);
    model.manager.GetDefaultSettingsRef().MakeCurrentSettingsTheActiveDefaults(FPE_ALL_FEATURES);
    sides.SetValue(ValueId(kTwoSided));
    sides.SetToDefaultValue();
    EXPECT_FALSE(sides.IsSpecified());
}

// A copied default must be found among the active and the standard defaults, whether or not the
// user has made defaults of his own; in one kind only, it would be missing when the other is
// asked.
TEST(DefaultSettings, AreCopiedToAnotherSettingWhicheverAreActive) {
    FeatureIdWithContext const ofCover{FeatureNamed("cover-front"), kSides};
    for (bool const isOverridden : {false, true}) {
        DataModel model(StatePrinter);
        DefaultSettings& defaults = model.manager.GetDefaultSettingsRef();
        if (isOverridden) defaults.MakeCurrentSettingsTheActiveDefaults(FPE_ALL_FEATURES);
        defaults.CopyDefault(kSides, ofCover);
        for (auto const kind : {DEFAULT_SETTINGS_ACTIVE, DEFAULT_SETTINGS_STANDARD})
            EXPECT_TRUE(defaults.GetSettings(kind).IsSpecified(ofCover)) << isOverridden << kind;
        // The back cover has no default to copy. That must leave the target as it is, so the
        // default from the first copy is still there.
        defaults.CopyDefault({FeatureNamed("cover-back"), kSides}, ofCover);
        EXPECT_TRUE(defaults.GetSettings(DEFAULT_SETTINGS_ACTIVE).IsSpecified(ofCover)) << "no source";
    }
}

// The source's own defaults don't fit the printer and are corrected as the model starts: 300
// copies lie outside 3 to 99 and become 3, two sides aren't offered and become one, and the color,
// which the printer lacks, goes out of force.
TEST(SettingsValidator, SettingsFollowWhatThePrinterCanDo) {
    constexpr tagFeatureEnum kColor = FeatureNamed("color-effects-type");
    DataModel model([](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator).Add(kCopies, RangeOfInteger(3, 99)).Add(kSides, {kOneSided}).Require(kSides);
        auto defaults = integrator.GetDefaultSettings();
        defaults.GetIntegerFeature(FeatureId(kCopies)).SetValue(300);
        defaults.GetOptionFeature(FeatureId(kSides)).SetValue(ValueId(kTwoSided));
        defaults.GetOptionFeature(FeatureId(kColor)).SetValue(ValueId(ValueNamed(kColor, "color")));
    });
    std::int32_t copies = 0;
    EXPECT_TRUE(model.services.GetIntegerFeature(CopiesPath()).GetValue(copies));
    EXPECT_EQ(copies, 3);
    EXPECT_EQ(model.services.GetOptionFeature(kSides).GetValue(), ValueId(kOneSided));
    EXPECT_FALSE(model.services.GetOptionFeature(kColor).IsSpecified());

    // The source's default of 300 is no help here, and the lower end of the range takes its place:
    // 1000 becomes 3, not the nearer 99.
    model.services.GetIntegerFeature(CopiesPath()).SetValue(1000);
    model.services.ExecuteCapabilitiesValidationOnCurrentSettings(ENFORCE_REQUIRED_FEATURES_NOT);
    model.services.GetIntegerFeature(CopiesPath()).GetValue(copies);
    EXPECT_EQ(copies, 3);
}

// Writes values into the current settings one by one, runs the validator and compares the result
// as text. A value that fits stays; one that doesn't gives way to the default, as with the
// weights, or, where there is none, to one that the printer offers, as with the color.
TEST(SettingsValidator, CorrectsValuesAndNothingElse) {
    constexpr tagFeatureEnum kColor = FeatureNamed("color-effects-type");
    constexpr tagFeatureEnum kWeight = FeatureNamed("media-weight-metric");
    constexpr tagFeatureEnum kExceptions = FeatureNamed("page-overrides");
    constexpr tagFeatureEnum kPages = FeatureNamed("pages");
    constexpr tagFeatureEnum kMedia = FeatureNamed("media");
    DataModel model([](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator)
            .Add(kCopies, RangeOfInteger(3, 99))
            .Add(kMedia)
            .Add(kSides, {kOneSided})
            .Add(kColor, {ValueNamed(kColor, "color")})
            .Add(kFinishings, {kNoFinishing, kStaple})
            .Add(kMediaCollection)
            .Add(kExceptions);
        Capabilities(integrator, Path(kMediaCollection)).Add(kWeight);
        Capabilities(integrator, Path(kExceptions)).Add(kPages, RangeOfInteger(1, 100));
        auto& capabilities = integrator.GetCapabilitiesIntegrator();
        // Users may give names of their own to sides and media but not to colors. The two are
        // added by separate calls, so the second has to merge and not replace.
        for (tagFeatureEnum const feature : {kSides, kMedia})
            capabilities.AddUserDefinableFeature({}, feature, kMergeItems);
        // Between the ranges lies a gap: 80 and 100 are allowed, 90 is not. The default is 80 and
        // not the lowest weight, so the cases can tell a fall back on the default from one on 60.
        capabilities.AddListOfRangesCapability(Path(kMediaCollection, kWeight), {{60, 80}, {100, 300}},
                                               kReplaceItems);
        integrator.GetDefaultSettings().GetIntegerFeature(Path(kMediaCollection, kWeight)).SetValue(80);
        integrator.GetDefaultSettings()
            .GetOptionFeature(Path(kFinishings, Item{0}))
            .SetValue(ValueId(kNoFinishing));
        integrator.GetDefaultSettings().GetIntegerFeature(FeatureId(kCopies)).SetValue(5);
    });
    // Written to directly and not through the services, so that values of the wrong kind can be
    // put in, such as a yes or no for a color.
    Settings& settings = model.manager.GetCurrentSettingsRef();
    FeatureIdWithContext const pages = Path(kExceptions, Item{0}, kPages, Item{0});
    auto const makeOption = [](tagFeatureEnum feature) {
        return MakeShared<OptionValue>(ValueId::GetValueIdForStringValue(feature, "my own"));
    };
    auto const makeFinishings = [](std::initializer_list<tagValueEnum> finishings) {
        auto list = MakeShared<ListOfValues>();
        for (tagValueEnum const finishing : finishings)
            list->AddAttributeValue(std::make_unique<OptionValue>(ValueId(finishing)));
        return list;
    };
    // The 500 is out of range but not in force. The correction changes the number and must not put
    // it in force, hence the default 5 in parentheses, unlike the plain 80 of a weight.
    auto const notInForce = MakeShared<IntegerValue>(500);
    notInForce->SetIsSpecified(false);
    struct Case {
        char const* what;
        FeatureIdWithContext setting;
        SharedPtr<AttributeValue const> value;
        char const* corrected;
    };
    // Lists are corrected item by item: 13 drops out beside 20, while a list of nothing but 13
    // becomes the default [3]. A range is replaced as a whole: 2 to 101 becomes 1 to 100, not 2 to
    // 100. For sides a user's own name stays, but a keyword that the printer doesn't list gives
    // way; media have no such list, so labels stays.
    for (auto const& [what, setting, value, corrected] :
         {Case{"a number that isn't in force", Path(kCopies), notInForce, "(5)"},
          Case{"a value of the user's own", Path(kSides), makeOption(kSides), "my own"},
          Case{"one where there are none", Path(kColor), makeOption(kColor), "(color)"},
          Case{"a choice that was a yes or no", Path(kColor), MakeShared<BooleanValue>(true), "(color)"},
          Case{"a weight", Path(kMediaCollection, kWeight), MakeShared<IntegerValue>(300), "300"},
          Case{"one that is too heavy", Path(kMediaCollection, kWeight), MakeShared<IntegerValue>(350), "80"},
          Case{"one between two ranges", Path(kMediaCollection, kWeight), MakeShared<IntegerValue>(90), "80"},
          Case{"a finishing beside one that there isn't", Path(kFinishings), makeFinishings({kFold, kStaple}),
               "[20]"},
          Case{"only such that there aren't", Path(kFinishings), makeFinishings({kFold, kFold}), "[3]"},
          Case{"pages that there are", pages, MakeShared<RangeOfIntegerValue>(2, 100), "2x100"},
          Case{"pages up to one that there isn't", pages, MakeShared<RangeOfIntegerValue>(2, 101), "1x100"},
          Case{"pages from one that there isn't", pages, MakeShared<RangeOfIntegerValue>(0, 100), "1x100"},
          Case{"a keyword where users give names", Path(kMedia),
               MakeShared<OptionValue>(ValueId(ValueNamed(kMedia, "labels"))), "labels"},
          Case{"one where the printer lists others", Path(kSides),
               MakeShared<OptionValue>(ValueId(kTwoSided)), "(one-sided)"}}) {
        // The table's value is shared and constant, so the settings get a clone. The cases run on
        // one model: 350 comes after 300 and must still become the default 80, not the 300 from
        // before.
        settings.SetValue(setting, value->Clone());
        model.services.ExecuteCapabilitiesValidationOnCurrentSettings(ENFORCE_REQUIRED_FEATURES_NOT);
        EXPECT_EQ(ToText(*settings.CloneAttributeValue(setting)), corrected) << what;
    }
}

// The sides stand in a cover that can't have any, so the validator must remove them. An observer
// of the setting hears its path, while one of the cover hears of the cover, which itself stays.
TEST(SettingsValidator, TellsWhatItTakesOut) {
    constexpr tagFeatureEnum kCover = FeatureNamed("cover-front");
    DataModel model([](SourceDataIntegratorInterfaces& integrator) { Capabilities(integrator).Add(kCover); });
    model.manager.GetCurrentSettingsRef().SetOptionValue(Path(kCover, kSides), ValueId(kOneSided));
    // Delivers what is pending from the line above while nobody listens, so that the observers
    // registered next hear only of the validator's work.
    model.manager.NotifyObservers();
    TestObserver atOnce, later;
    model.services.RegisterObserver(atOnce, SETTINGS_CURRENT, Path(kCover, kSides),
                                    OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION);
    model.services.RegisterObserver(later, SETTINGS_CURRENT, Path(kCover), OBSERVER_PRIORITY_DELAYED);
    model.services.ExecuteCapabilitiesValidationOnCurrentSettings(ENFORCE_REQUIRED_FEATURES_NOT);
    EXPECT_EQ(atOnce.told, Told{"cover-front/sides"});
    EXPECT_EQ(later.told, Told{"[cover-front]"}) << "the collection has changed";
}

// Each page has two settings that the printer lacks. An observer that hears at once removes the first page.
TEST(SettingsValidator, PagesMayGoWhileItTellsOfThem) {
    DataModel model(
        [](SourceDataIntegratorInterfaces& integrator) { Capabilities(integrator).Add(kInserts); });
    Settings& settings = model.manager.GetCurrentSettingsRef();
    for (std::uint32_t i = 0; i < 3; ++i) {
        settings.SetIntegerValue(Path(kInserts, Item{i}, kCopies), 2);
        settings.SetOptionValue(Path(kInserts, Item{i}, kSides), ValueId(kOneSided));
    }
    TestObserver observer;
    // Runs in the middle of the validator's work. Deleting page 0 moves the others down by one, so
    // a walk that kept pointers or a count of 3 would go wrong. The test for 3 items lets it
    // happen once; with 2 left, later calls do nothing.
    observer.answer = [&] {
        auto inserts = model.services.GetListOfValues(Path(kInserts));
        if (inserts.GetNumItems() == 3) inserts.DeleteItem(0);
    };
    model.services.RegisterObserver(observer, SETTINGS_CURRENT, Path(kAnyFeature), FEAT_CHANGE_VALUE_CHANGED,
                                    OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION);
    model.services.ExecuteCapabilitiesValidationOnCurrentSettings(ENFORCE_REQUIRED_FEATURES_NOT);
    // Two pages remain with nothing specified in them, so neither was skipped when the numbers
    // shifted.
    EXPECT_EQ(ToText(*settings.FindListValue(Path(kInserts)), kSpecifiedOnly), "[{} {}]");
}

// A store of an old version names features that are no more.
TEST(UpgradeImportedData, OnlySettingsOfOtherVersionsGetTheirSuccessors) {
    constexpr tagFeatureEnum kBanner = FeatureNamed("kdrv-banner-sheet");
    constexpr tagFeatureEnum kSheets = FeatureNamed("job-sheets");
    constexpr tagFeatureEnum kHigh = FeatureNamed("kdrv-driver-version-high");
    constexpr tagFeatureEnum kLow = FeatureNamed("kdrv-driver-version-low");
    // The printer offers both the old setting and its successor, so validation need not remove
    // either. The version ranges reach 1073741824, enough for 5130 shifted by 16 bits, which is
    // 336199680.
    auto const state = [](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator)
            .Add(kBanner, {ValueNamed(kBanner, "Enabled")})
            .Add(kSheets, {ValueNamed(kSheets, "job-start-sheet"), ValueNamed(kSheets, "none")})
            .Add(kHigh, RangeOfInteger(0, 1 << 30))
            .Add(kLow, RangeOfInteger(0, 1 << 30));
    };
    auto const getTranslator = [](DataModel& model) {
        return model.services.GetAttributeBytesListTranslator(FPE_ALL_FEATURES, IOECONTEXT_INCLUSIVE,
                                                              IOEFE_INCLUSIVE);
    };
    // Both imports are declared as possibly old, so the version among the stored settings decides.
    // Data from 5000 gets the start sheet for its banner; data from 5130 gets nothing.
    for (std::int32_t const majorVersion : {5000, 5130}) {  // the second is this one
        DataModel writer(state);
        writer.services.GetOptionFeature(kBanner).SetValue(ValueId(ValueNamed(kBanner, "Enabled")));
        writer.services.GetIntegerFeature(kHigh).SetValue(majorVersion << 16 | 1);
        writer.services.GetIntegerFeature(kLow).SetValue(0);
        auto const stored = getTranslator(writer)->ExportSettings();

        DataModel reader(state);
        getTranslator(reader)->ImportSettings(stored, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
        auto const sheets = reader.services.GetOptionFeature(kSheets);
        EXPECT_EQ(sheets.GetValue(),
                  majorVersion == 5130 ? ValueId() : ValueId(ValueNamed(kSheets, "job-start-sheet")));
    }
}

// The user's own defaults come back from an old version, too, not only the standard ones.
TEST(UpgradeImportedData, SavedDefaultsGetTheirSuccessors) {
    constexpr tagFeatureEnum kDraft = FeatureNamed("kdrv-draft-mode");
    constexpr tagFeatureEnum kSaver = FeatureNamed("toner-saver");
    auto const state = [](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator)
            .Add(kDraft, {ValueNamed(kDraft, "Enabled")})
            .Add(kSaver, {ValueNamed(kSaver, "standard"), ValueNamed(kSaver, "none")});
    };
    DataModel writer(state);
    writer.services.GetOptionFeature(kDraft).SetValue(ValueId(ValueNamed(kDraft, "Enabled")));
    writer.manager.GetDefaultSettingsRef().MakeCurrentSettingsTheActiveDefaults(FPE_ALL_FEATURES);

    DataModel reader(state);
    reader.manager.ImportDataModelState(writer.manager.ExportDataModelState(),
                                        E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
    // Read from the defaults, as the current settings could have got their successor even if the
    // defaults had not.
    EXPECT_EQ(reader.manager.GetDefaultSettings().GetOptionFeature(FeatureId(kSaver)).GetValue(),
              ValueId(ValueNamed(kSaver, "standard")));
}

// Else jobs would be stored that were always printed.
TEST(UpgradeImportedData, AnUnspecifiedChoiceStaysOne) {
    constexpr tagFeatureEnum kOld = FeatureNamed("kdrv-personal-saved-and-print");
    constexpr tagFeatureEnum kSaving = FeatureNamed("job-save-disposition");
    constexpr tagFeatureEnum kDisposition = FeatureNamed("save-disposition");
    constexpr tagValueEnum kSavedJob = ValueNamed(kOld, "saved-job");
    constexpr tagValueEnum kSaveOnly = ValueNamed(kDisposition, "save-only");
    FeatureIdWithContext const disposition{kSaving, kDisposition};
    auto const state = [](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator).Add(kOld, {kSavedJob}).Add(kSaving);
        Capabilities(integrator, kSaving).Add(kDisposition, {kSaveOnly});
    };
    auto const getTranslator = [](DataModel& model) {
        return model.services.GetAttributeBytesListTranslator(FPE_ALL_FEATURES, IOECONTEXT_INCLUSIVE,
                                                              IOEFE_INCLUSIVE);
    };
    // With false the value is stored but not in force, and the upgrade must carry that over with
    // it. The successor lies a level deeper, in a collection.
    for (bool const isSpecified : {true, false}) {
        DataModel writer(state), reader(state);
        writer.services.GetOptionFeature(kOld).SetValue(ValueId(kSavedJob), isSpecified);
        getTranslator(reader)->ImportSettings(getTranslator(writer)->ExportSettings(),
                                              E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
        EXPECT_EQ(reader.services.GetOptionFeature(disposition).IsSpecified(), isSpecified);
    }
}

// The tray stood beside the paper once. A cover had one, too, when nothing else was said of its paper.
TEST(UpgradeImportedData, ACoverWithoutPaperKeepsItsTray) {
    constexpr tagFeatureEnum kCover = FeatureNamed("cover-front");
    constexpr tagFeatureEnum kOld = FeatureNamed("kdrv-input-tray-no-parent-deprecated");
    constexpr tagFeatureEnum kTray = FeatureNamed("input-tray");
    auto const state = [](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator).Add(kCover);
        Capabilities(integrator, Path(kCover)).Add(kOld, {ValueNamed(kOld, "tray-1")}).Add(kMediaCollection);
        Capabilities(integrator, Path(kCover, kMediaCollection))
            .Add(kTray, {ValueNamed(kTray, "tray-1"), ValueNamed(kTray, "tray-2")});
    };
    // The reader starts with tray-2, so tray-1 at the end must come from the writer's old setting.
    // The writer chose nothing in the media collection, and that must not keep the tray out.
    DataModel writer(state), reader(state);
    writer.services.GetOptionFeature(Path(kCover, kOld)).SetValue(CKString("tray-1"));
    reader.services.GetOptionFeature(Path(kCover, kMediaCollection, kTray)).SetValue(CKString("tray-2"));
    auto const getTranslator = [](DataModel& model) {
        return model.services.GetAttributeBytesListTranslator(FPE_ALL_FEATURES, IOECONTEXT_INCLUSIVE,
                                                              IOEFE_INCLUSIVE);
    };
    getTranslator(reader)->ImportSettings(getTranslator(writer)->ExportSettings(),
                                          E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
    EXPECT_EQ(
        reader.services.GetOptionFeature(Path(kCover, kMediaCollection, kTray)).GetValue().GetValueName(),
        "tray-1");
}

namespace {

// Reads options that an older version has stored.
class UpgradedOptions : public testing::Test {
protected:
    struct Option {
        tagFeatureEnum setting;
        char const* value;
        bool isSpecified = true;
    };
    using Options = std::vector<Option>;

    // An empty text means that the setting isn't stored at all, which is not the same as stored
    // but out of force.
    static void Add(AttributeBytesRawList& list, Options const& options) {
        for (auto const& [setting, value, isSpecified] : options)
            if (*value)
                list.AddAttributeBytes(
                    {AttributeBytesFeatureId{setting},
                     AttributeBytesOptionValue{AttributeBytesValueId{ValueId(setting, value).GetValueEnum()}},
                     isSpecified});
    }
    // Packs a list as a collection that is in force. Tests build from the inside out: the size
    // into the paper, the paper into the output, the output into the job.
    static void Add(AttributeBytesRawList& list, tagFeatureEnum collection,
                    AttributeBytesRawList const& members) {
        list.AddAttributeBytes(
            {AttributeBytesFeatureId{collection}, AttributeBytesListValue{true, members}, true});
    }
    // Takes the list by value, as it adds the version, which the caller's list should not get.
    // Replacing lets a test read several rows into one model without the settings of one row
    // counting in the next.
    void Read(AttributeBytesRawList list, std::int32_t majorVersion) {
        list.AddAttributeBytes(
            {AttributeBytesFeatureId{FeatureNamed("kdrv-driver-version-high")}, majorVersion << 16});
        list.AddAttributeBytes({AttributeBytesFeatureId{FeatureNamed("kdrv-driver-version-low")}, 0});
        model.services
            .GetAttributeBytesListTranslator(FPE_ALL_FEATURES, IOECONTEXT_INCLUSIVE, IOEFE_INCLUSIVE)
            ->ImportSettings(list, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
    }
    // Gives the name alone and doesn't ask whether the setting is in force. Where no value has
    // come in, the tables expect the text unspecified.
    std::string Get(FeatureIdWithContext const& setting) {
        return model.services.GetOptionFeature(setting).GetValue().GetValueName().ToUtf8();
    }

    static constexpr tagFeatureEnum kMode = FeatureNamed("kdrv-ms-color-mode");
    static constexpr tagFeatureEnum kEffects = FeatureNamed("color-effects-type");
    static constexpr tagFeatureEnum kCorrection = FeatureNamed("kdrv-color-output-correction");
    static constexpr tagFeatureEnum kAdjustment = FeatureNamed("color-adjustment-set");
    static constexpr tagFeatureEnum kFamily = FeatureNamed("kdrv-printer-controller-family");
    static constexpr tagFeatureEnum kScaling = FeatureNamed("kdrv-fit-force-to-page");
    static constexpr tagFeatureEnum kHonor = FeatureNamed("kdrv-honor-output-size");
    static constexpr tagFeatureEnum kFitToNewSize = FeatureNamed("kdrv-fit-to-new-size");
    static constexpr tagFeatureEnum kOutput = FeatureNamed("kdrv-effective-col");
    static constexpr tagFeatureEnum kSize = FeatureNamed("kdrv-media-size-option");
    static constexpr tagFeatureEnum kBanner = FeatureNamed("kdrv-banner-sheet");
    static constexpr tagFeatureEnum kSheets = FeatureNamed("job-sheets");
    static constexpr tagFeatureEnum kOldEdges = FeatureNamed("kdrv-edge-enhancement-col-deprecated");
    static constexpr tagFeatureEnum kEdges = FeatureNamed("edge-enhancement-col");
    static constexpr tagFeatureEnum kLevel = FeatureNamed("enhancement-level");

    // The old edge collection is not among the members, so what is stored in it must be taken over
    // although this printer doesn't have it.
    DataModel model{[](SourceDataIntegratorInterfaces& integrator) {
        Capabilities job(integrator);
        for (tagFeatureEnum const member : {kMode, kEffects, kCorrection, kAdjustment, kFamily, kScaling,
                                            kHonor, kFitToNewSize, kOutput, kBanner, kSheets, kEdges})
            job.Add(member);
        Capabilities(integrator, kOutput).Add(kMediaCollection);
        Capabilities(integrator, {kOutput, kMediaCollection}).Add(kSize);
        Capabilities(integrator, kEdges).Add(kLevel);
    }};
};

}  // namespace

// In data of 5091 both newer settings follow from the color of the job, gray for gray and
// automatic for color; in data of 5092 neither does. A missing mode is no hindrance, and an
// automatic correction gives way to gray. A mode that contradicts the effects, a gray correction,
// a stored adjustment or the family in the seventh row prevents it, and what was stored stays.
TEST_F(UpgradedOptions, SayTheColorOfTheJobInTwoMoreSettings) {
    constexpr char kGray[] = "monochrome-grayscale";
    struct Case {
        std::int32_t version;
        char const *family, *mode, *effects, *correction, *adjustment;  // what was stored
        char const *newCorrection, *newAdjustment;
    };
    for (auto const& c : {
             Case{5091, "", kGray, kGray, "", "", kGray, kGray},
             {5091, "", "", kGray, "automatic", "", kGray, kGray},
             {5091, "", "color", "color", "", "", "automatic", "automatic"},
             {5091, "", "color", kGray, "", "", "unspecified", "unspecified"},
             {5091, "", kGray, kGray, kGray, "", kGray, "unspecified"},
             {5091, "", kGray, kGray, "", "automatic", "unspecified", "automatic"},
             {5091, "kdrv-ravmon", kGray, kGray, "", "", "unspecified", "unspecified"},
             {5092, "", kGray, kGray, "", "", "unspecified", "unspecified"},
         }) {
        AttributeBytesRawList stored;
        Add(stored, {{kFamily, c.family},
                     {kMode, c.mode},
                     {kEffects, c.effects},
                     {kCorrection, c.correction},
                     {kAdjustment, c.adjustment}});
        Read(stored, c.version);
        EXPECT_EQ(Get(kCorrection), c.newCorrection) << c.mode << ' ' << c.effects;
        EXPECT_EQ(Get(kAdjustment), c.newAdjustment) << c.mode << ' ' << c.effects;
    }
}

// If the last output size was to be honored, the paper of the output, iso-a4, becomes the size to
// fit to. If not, and no new size was stored, the scaling is dropped. Without scaling no size is
// filled in, and a stored na-letter stays along with its scaling.
TEST_F(UpgradedOptions, SayTheSizeToWhichPagesAreScaled) {
    struct Case {
        char const *scaling, *honor, *fitToNewSize;
        char const *newScaling, *newFitToNewSize;
    };
    for (auto const& c : {
             Case{"auto-scale", "honor-last-output-size-true", "", "auto-scale", "iso-a4"},
             {"auto-scale", "honor-last-output-size-false", "", "unspecified", "unspecified"},
             {"no-scale", "honor-last-output-size-true", "", "no-scale", "unspecified"},
             {"auto-scale", "honor-last-output-size-false", "na-letter", "auto-scale", "na-letter"},
         }) {
        AttributeBytesRawList stored, output, paper;
        Add(paper, {{kSize, "iso-a4"}});
        Add(output, kMediaCollection, paper);
        Add(stored, kOutput, output);
        Add(stored, {{kScaling, c.scaling}, {kHonor, c.honor}, {kFitToNewSize, c.fitToNewSize}});
        Read(stored, 5000);
        EXPECT_EQ(Get(kScaling), c.newScaling) << c.scaling << ' ' << c.honor;
        EXPECT_EQ(Get(kFitToNewSize), c.newFitToNewSize) << c.scaling << ' ' << c.honor;
    }
}

// A successor must be in force just when the old setting was, whether it stands alone or in a
// collection.
TEST_F(UpgradedOptions, CountAsTheyDidBefore) {
    for (bool const isSpecified : {true, false}) {
        AttributeBytesRawList stored, edges, oldEdges;
        Add(stored, {{kBanner, "Enabled", isSpecified}});
        Add(oldEdges, {{kLevel, "standard", isSpecified}});
        Add(stored, kOldEdges, oldEdges);
        // Stores the new collection as well, in force but empty. Its presence alone must not stop
        // the level in the old one from being taken over.
        Add(stored, kEdges, edges);
        Read(stored, 5000);
        EXPECT_EQ(Get(kSheets), isSpecified ? "job-start-sheet" : "unspecified");
        EXPECT_EQ(Get({kEdges, kLevel}), isSpecified ? "standard" : "unspecified");
    }
}

// The places where a setting can stand must follow the list as pages come and go. The job and the
// draft make 2, three pages add one each, which gives 5, and deleting one leaves 4.
TEST(FeatureContextTracker, FollowsTheItemsOfLists) {
    constexpr tagFeatureEnum kTray = FeatureNamed("input-tray");
    DataModel model([](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator).Add(kMediaCollection).Add(kInserts);
        Capabilities(integrator, kMediaCollection).Add(kTray, {ValueNamed(kTray, "tray-1")});
        // Item 0 in the capabilities is the draft and not a page that exists: the list is still
        // empty when 2 places are counted.
        FeatureIdWithContext insert(kInserts, ListOfValuesItemId(0));
        Capabilities(integrator, insert).Add(kMediaCollection);
        Capabilities(integrator, insert.PushFeature(kMediaCollection)).Add(kTray);
    });
    auto const count = [&](FeatureId const& feature) {
        std::vector<FeatureIdWithContext> contexts;
        model.services.GetAllContextsForFeature(feature, contexts);
        return contexts.size();
    };
    EXPECT_EQ(count(kTray), 2u);  // in the job, and in the draft of an insert
    auto inserts = model.services.GetListOfValues(kInserts);
    for (int i = 0; i < 3; ++i) inserts.CreateListOfFeatures().SetIsSpecified(true);
    EXPECT_EQ(count(kTray), 5u);
    inserts.DeleteItem(1);
    EXPECT_EQ(count(kTray), 4u);
}

}  // namespace drv
