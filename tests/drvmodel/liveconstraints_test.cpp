// The constraint engine on a live model: settings, capabilities, defaults and observers are the real ones.
#include <gtest/gtest.h>

#include "constraintengine/engine/stateinfomanager.h"
#include "datamodel/datamodeldll/identifiers/setofsettingids.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/paths.h"
#include "drvmodel/support/testobserver.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kSides = FeatureNamed("sides");
constexpr tagValueEnum kOneSided = ValueNamed(kSides, "one-sided");
constexpr tagValueEnum kLongEdge = ValueNamed(kSides, "two-sided-long-edge");
constexpr tagFeatureEnum kMediaType = FeatureNamed("media-type");
constexpr tagValueEnum kLabels = ValueNamed(kMediaType, "labels");
constexpr tagValueEnum kTransparency = ValueNamed(kMediaType, "transparency");
constexpr tagFeatureEnum kInserts = FeatureNamed("insert-sheet");

// Labels and transparencies are printed on one side.
void StatePrinter(SourceDataIntegratorInterfaces& integrator) {
    // The media type sits inside the media collection, so its capability needs the path of the
    // collection and can't be added in the chain for the job.
    Capabilities(integrator).Add(kSides, {kOneSided, kLongEdge}).Add(kMediaCollection).Add(kInserts);
    Capabilities(integrator, Path(kMediaCollection)).Add(kMediaType, {kLabels, kTransparency});
    // Two-sided is the default so that a rule which demands one side has something to change,
    // without a test having to choose the second side first. The media type gets no default here
    // and is unspecified until something sets it.
    auto defaults = integrator.GetDefaultSettings();
    defaults.GetOptionFeature(FeatureId(kSides)).SetValue(ValueId(kLongEdge));
    // The first condition is the trigger, the second the target: while the media type is
    // transparency, sides has to be one-sided. Where the user later chooses something that breaks
    // the target, the tests below expect the older choice to give way to the newer one.
    integrator.GetConstraintsIntegrator().AddConstraintDefinition(MakeShared<ConstraintMkIIDefinition>(
        Condition(ConstrainableFeature(Path(kMediaCollection, kMediaType)), EQUAL_TO, kTransparency),
        Condition(ConstrainableFeature(kSides), EQUAL_TO, kOneSided), ConstraintMkIIOptions()));
}
// Adds a softer rule with the same target for labels. It moves sides when labels are chosen, but
// the user may go back to two sides afterwards and keep the labels, which a rule with
// ConstraintMkIIOptions doesn't allow. It relies on the capabilities from StatePrinter, so that
// has to run first.
void PreferOneSideForLabels(SourceDataIntegratorInterfaces& integrator) {
    integrator.GetConstraintsIntegrator().AddConstraintDefinition(MakeShared<ConstraintMkIIDefinition>(
        Condition(ConstrainableFeature(Path(kMediaCollection, kMediaType)), EQUAL_TO, kLabels),
        Condition(ConstrainableFeature(kSides), EQUAL_TO, kOneSided), CT_INTERATTRIBUTE_PREFERENCE));
}

}  // namespace

TEST(LiveConstraints, ARuleSettlesTheSettingsAndOneUndoGivesAllOfThemBack) {
    DataModel model(StatePrinter);
    // Recording starts once the model is complete, so the first thing that can be undone is the
    // choice of the test.
    model.services.RecordTransactions();
    // These references read the current value with each call. That is why sides can be const and
    // still show what the rule has done to it.
    auto const sides = model.services.GetOptionFeature(Path(kSides));
    auto mediaType = model.services.GetOptionFeature(Path(kMediaCollection, kMediaType));
    ASSERT_EQ(sides.GetValue(), ValueId(kLongEdge));

    mediaType.SetValue(ValueId(kTransparency));
    EXPECT_EQ(sides.GetValue(), ValueId(kOneSided));

    // The user made one change and the engine a second one in answer to it. Both have to be in the
    // same transaction, or this single undo would leave sides one-sided without a reason.
    model.services.UndoLastTransaction();
    EXPECT_EQ(sides.GetValue(), ValueId(kLongEdge));
    // Not merely another value: the media type had none before the choice, so the undo has to make
    // it unspecified again.
    EXPECT_FALSE(mediaType.IsSpecified());
}

TEST(LiveConstraints, HoldForWhatAValidationBringsBack) {
    for (auto const enforcement :
         {ENFORCE_REQUIRED_FEATURES_BY_NOTIFICATION, ENFORCE_REQUIRED_FEATURES_AT_ONCE}) {
        // Requiring the collection is what makes the validation restore it after it has been
        // switched off.
        DataModel model([](SourceDataIntegratorInterfaces& integrator) {
            StatePrinter(integrator);
            Capabilities(integrator).Require(kMediaCollection);
        });
        auto media = model.services.GetListOfFeatures(Path(kMediaCollection));
        // Takes the whole collection away, and the media type that the rule watches with it. The
        // validation then brings the collection back by one of two ways, and the rule has to watch
        // the restored member as it did the first one.
        media.SetIsSpecified(false);
        model.services.ExecuteCapabilitiesValidationOnCurrentSettings(enforcement);
        EXPECT_TRUE(media.IsSpecified());
        // If the engine had lost sight of the collection, the media type would change here and
        // sides would stay two-sided by default.
        media.GetOptionFeature(FeatureId(kMediaType)).SetValue(ValueId(kTransparency));
        EXPECT_EQ(model.services.GetOptionFeature(Path(kSides)).GetValue(), ValueId(kOneSided))
            << enforcement;
    }
}

TEST(LiveConstraints, AnUndoGivesBackAChoiceAgainstAPreference) {
    DataModel model([](SourceDataIntegratorInterfaces& integrator) {
        StatePrinter(integrator);
        PreferOneSideForLabels(integrator);
    });
    model.services.RecordTransactions();
    auto sides = model.services.GetOptionFeature(Path(kSides));
    auto mediaType = model.services.GetOptionFeature(Path(kMediaCollection, kMediaType));
    for (int i = 0; i < 2; ++i) {  // the preference is at work again after the undo
        mediaType.SetValue(ValueId(kLabels));
        EXPECT_EQ(sides.GetValue(), ValueId(kOneSided));
        // This goes against the preference, which is permitted: the labels stay.
        sides.SetValue(ValueId(kLongEdge));
        mediaType.SetIsSpecified(false);
        // Takes back just the step before, in which the media type was cleared. Labels return, and
        // with them the trigger of the preference. Sides must still keep the long edge, since that
        // was the user's choice when labels were last in force.
        model.services.UndoLastTransaction();
        EXPECT_EQ(mediaType.GetValue(), ValueId(kLabels));
        EXPECT_EQ(sides.GetValue(), ValueId(kLongEdge));
        // Clears the trigger again so that the next round starts with a real change to labels. In
        // that round sides begins with the long edge and has to turn one-sided, which shows that
        // the undo hasn't switched the preference off for good.
        mediaType.SetIsSpecified(false);
    }
}

// Such as the second side, while transparencies rule it out.
TEST(LiveConstraints, WhatComesBackWhenARuleLetsGoIsWhatAnUndoHasLeft) {
    constexpr tagFeatureEnum kCopies = FeatureNamed("copies");
    DataModel model([](SourceDataIntegratorInterfaces& integrator) {
        StatePrinter(integrator);
        Capabilities(integrator).Add(kCopies, RangeOfInteger(1, 99));
    });
    model.services.RecordTransactions();
    auto sides = model.services.GetOptionFeature(Path(kSides));
    auto mediaType = model.services.GetOptionFeature(Path(kMediaCollection, kMediaType));
    // Changes the media type as well as reading: labels release the rule for transparencies, and
    // what sides held before it was ruled out may come back. With recording on, the call also adds
    // a transaction that a later undo takes back.
    auto const getSidesOnLabels = [&] {
        mediaType.SetValue(ValueId(kLabels));
        return sides.GetValue().GetValueEnum();
    };
    // The rule turns sides from the long edge to one-sided, and the engine has to remember the
    // long edge for later.
    mediaType.SetValue(ValueId(kTransparency));
    model.services.GetIntegerFeature(Path(kCopies)).SetValue(3);
    // Takes back the copies alone. The transparency is still chosen, so the remembered long edge
    // must survive this undo.
    model.services.UndoLastTransaction();
    EXPECT_EQ(getSidesOnLabels(), kLongEdge) << "something else was undone";
    // This undo takes back the labels that the helper has just set. The transparency is in force
    // again and sides is ruled out a second time, so the long edge has to be remembered anew.
    model.services.UndoLastTransaction();
    EXPECT_EQ(sides.GetValue(), ValueId(kOneSided));
    EXPECT_EQ(getSidesOnLabels(), kLongEdge) << "it had come back before";

    sides.SetValue(ValueId(kOneSided));
    {
        // Both changes in this block count as one transaction. The reference needs a name so that
        // it lives to the end of the block; the undo comes after it, when the group is closed.
        TransactionRef const group = model.services.GetOpenGroupTransactionRef();
        sides.SetValue(ValueId(kLongEdge));
        // Within the group the long edge is chosen and at once ruled out again, so it is now the
        // value waiting to come back.
        mediaType.SetValue(ValueId(kTransparency));
    }
    // Undoes the choice of the long edge together with its being ruled out. What was waiting has
    // to be dropped too: from here on sides is one-sided by the user's choice, so a transparency
    // followed by labels must give one-sided and not the long edge.
    model.services.UndoLastTransaction();
    mediaType.SetValue(ValueId(kTransparency));
    EXPECT_EQ(getSidesOnLabels(), kOneSided) << "the second side was undone";
}

// Two-sided jobs go to the bin "main". While they were ruled out, the user has chosen another one.
TEST(LiveConstraints, WhatComesBackTakesNoChoiceFromTheUser) {
    constexpr tagFeatureEnum kBin = FeatureNamed("output-bin");
    constexpr tagValueEnum kAutomatic = ValueNamed(kBin, "automatic"), kMain = ValueNamed(kBin, "main"),
                           kTop = ValueNamed(kBin, "top");
    // Both runs follow the same path apart from the user's choice of a bin. The first shows that
    // the second side does come back, the other that it holds back when it would cost the user
    // something.
    for (bool const isBinChosen : {false, true}) {
        DataModel model([](SourceDataIntegratorInterfaces& integrator) {
            StatePrinter(integrator);
            Capabilities(integrator).Add(kBin, {kAutomatic, kMain, kTop}).Require(kBin);
            // Chained to the rule in StatePrinter: when labels let sides go back to the long edge,
            // this rule in turn demands the bin "main".
            integrator.GetConstraintsIntegrator().AddConstraintDefinition(
                MakeShared<ConstraintMkIIDefinition>(
                    Condition(ConstrainableFeature(kSides), EQUAL_TO, kLongEdge),
                    Condition(ConstrainableFeature(kBin), EQUAL_TO, kMain), ConstraintMkIIOptions()));
        });
        auto const sides = model.services.GetOptionFeature(Path(kSides));
        auto bin = model.services.GetOptionFeature(Path(kBin));
        auto mediaType = model.services.GetOptionFeature(Path(kMediaCollection, kMediaType));
        mediaType.SetValue(ValueId(kTransparency));
        // Permitted at this point, since sides is one-sided and the rule for the bin is at rest.
        if (isBinChosen) bin.SetValue(ValueId(kTop));
        mediaType.SetValue(ValueId(kLabels));
        // With "top" chosen, the long edge would force the bin to "main" and so overwrite a newer
        // choice. The engine leaves sides one-sided instead. Without that choice both settings
        // move: sides to the long edge and the bin to "main".
        EXPECT_EQ(sides.GetValue(), ValueId(isBinChosen ? kOneSided : kLongEdge));
        EXPECT_EQ(bin.GetValue(), ValueId(isBinChosen ? kTop : kMain));
    }
}

TEST(LiveConstraints, AChoiceAgainstADefaultRestrictionStaysUntilAReset) {
    constexpr tagFeatureEnum kName = FeatureNamed("job-name");
    // Kept as a function so that two models can be built from the same statements. The second one
    // later loads what the first has saved.
    auto const state = [](SourceDataIntegratorInterfaces& integrator) {
        StatePrinter(integrator);
        Capabilities(integrator).Add(kName);
        // GetFeature returns a general reference. The cast to a reference throws std::bad_cast if
        // the media type isn't an option.
        auto type = integrator.GetDefaultSettings().GetFeature(Path(kMediaCollection, kMediaType));
        dynamic_cast<OptionFeatureRef&>(*type).SetValue(ValueId(kLabels));
        // Here the defaults contradict each other on purpose: labels and the long edge. This type
        // of rule corrects the default of sides but yields to an explicit choice.
        integrator.GetConstraintsIntegrator().AddConstraintDefinition(MakeShared<ConstraintMkIIDefinition>(
            Condition(ConstrainableFeature(Path(kMediaCollection, kMediaType)), EQUAL_TO, kLabels),
            Condition(ConstrainableFeature(kSides), EQUAL_TO, kOneSided),
            CT_INTERATTRIBUTE_DEFAULT_RESTRICTION));
    };
    DataModel model(state), other(state);
    model.services.RecordTransactions();
    auto const getSides = [](DataModel& of) {
        return of.services.GetOptionFeature(Path(kSides)).GetValue().GetValueEnum();
    };
    // Nothing has been chosen yet. The stated default is the long edge, so one-sided can come from
    // the restriction alone.
    EXPECT_EQ(getSides(model), kOneSided) << "at the start";
    model.services.GetOptionFeature(Path(kSides)).SetValue(ValueId(kLongEdge));
    // Any recorded change will do here. Undoing it must not make the engine apply the restriction
    // again and overwrite the choice of sides made before.
    model.services.GetStringFeature(Path(kName)).SetValue("Letter");
    model.services.UndoLastTransaction();
    EXPECT_EQ(getSides(model), kLongEdge) << "after an undo";
    // Puts the second model into a different state first, so that the import has to replace the
    // media type and the trigger of the restriction changes while loading. The saved long edge
    // must come through that.
    other.services.GetOptionFeature(Path(kMediaCollection, kMediaType)).SetValue(ValueId(kTransparency));
    other.manager.ImportDataModelState(model.manager.ExportDataModelState(), E_INTERNAL_DATA_CURRENT_VERSION,
                                       E_ACTION_REPLACE);
    EXPECT_EQ(getSides(other), kLongEdge) << "loaded";
    // A reset ends the user's choice. After it the restriction shapes the defaults as it did at
    // the start.
    model.manager.ProcessEvent(EventNotification(EVENT_DRIVER_DEFAULT_ALL));
    EXPECT_EQ(getSides(model), kOneSided) << "after a reset";
    model.services.SetToDefaultValues({}, FPE_ALL_FEATURES, IOECONTEXT_INCLUSIVE, IOEFE_INCLUSIVE);
    // The three changes are handled as one batch. The media type goes away and comes back as
    // labels, so the trigger of the restriction is touched in the same batch in which sides is
    // chosen. The choice has to win, whatever order the engine looks at them in.
    ChangeInMassSet(model.services, [&] {
        model.services.GetOptionFeature(Path(kMediaCollection, kMediaType)).SetIsSpecified(false);
        model.services.GetOptionFeature(Path(kMediaCollection, kMediaType)).SetValue(ValueId(kLabels));
        model.services.GetOptionFeature(Path(kSides)).SetValue(ValueId(kLongEdge));
    });
    EXPECT_EQ(getSides(model), kLongEdge) << "chosen together with what the restriction follows";
}

// What the user has changed, the printer has changed since.
TEST(LiveConstraints, APreferenceIsFollowedAfterNothingWasLeftToUndo) {
    constexpr tagFeatureEnum kMargin = FeatureNamed("kdrv-dev-custom-size-margin-left");
    DataModel model([](SourceDataIntegratorInterfaces& integrator) {
        StatePrinter(integrator);
        Capabilities(integrator).Add(kMargin, RangeOfInteger(0, 9));
        PreferOneSideForLabels(integrator);
    });
    model.services.RecordTransactions();
    auto margin = model.services.GetIntegerFeature(Path(kMargin));
    // The first of three changes to the margin. The next two overwrite it, one in an ordinary
    // transaction and one in a transaction of the device.
    margin.SetValue(1);
    {
        // The block keeps the transaction open for the change and ends it before the device's
        // begins.
        TransactionRef const transaction = model.services.GetOpenTransactionRef();
        margin.SetValue(2);
    }
    {
        // The device has the last word on the margin, which leaves the undo below without a change
        // of the user's to take back.
        TransactionRef const transaction = model.services.GetOpenDeviceTransactionRef();
        margin.SetValue(3);
    }
    model.services.UndoLastTransaction();
    // An undo must not set off a preference, as the test above with labels shows. That must end
    // with the undo even if it had nothing to do: labels chosen now have to turn sides one-sided.
    model.services.GetOptionFeature(Path(kMediaCollection, kMediaType)).SetValue(ValueId(kLabels));
    EXPECT_EQ(model.services.GetOptionFeature(Path(kSides)).GetValue(), ValueId(kOneSided));
}

// It hears of the engine's own notices, too. What it changes then is delivered while the engine asks for
// more.
TEST(LiveConstraints, RulesStayAtWorkWhenAnObserverAnswersAtOnce) {
    DataModel model(StatePrinter);
    // Answers a notice with a change of its own, from within the delivery. It holds its own
    // reference to sides and counts what it hears.
    struct Answerer final : IObserver {
        OptionFeatureRef sides;
        int heard = 0;
        explicit Answerer(OptionFeatureRef const& sides) : sides(sides) {}
        void ProcessNotification(INotification const&, unsigned) override {
            // The count goes up before the change is made. The notices that this change causes
            // therefore find 3 or more and aren't answered, so the observer can't call itself
            // without end.
            if (++heard == 2) sides.SetValue(ValueId(kOneSided));
        }
    } answerer(model.services.GetOptionFeature(Path(kSides)));
    // It listens to the current settings under the path for any feature and with the immediate
    // priority, so it is called in the middle of the engine's work and not when that is finished.
    model.services.RegisterObserver(answerer, SETTINGS_CURRENT, Path(kAnyFeature), FEAT_CHANGE_ANY,
                                    OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION);
    auto mediaType = model.services.GetOptionFeature(Path(kMediaCollection, kMediaType));
    mediaType.SetValue(ValueId(kLabels));
    // Puts sides back to the long edge, whatever the observer has made of it. The next line then
    // has something to correct, and one-sided at the end shows that the rule still answers after
    // the nested change.
    answerer.sides.SetValue(ValueId(kLongEdge));
    mediaType.SetValue(ValueId(kTransparency));
    EXPECT_EQ(answerer.sides.GetValue(), ValueId(kOneSided));
}

TEST(LiveConstraints, RulesSettleTheSettingsThoughAnObserverFails) {
    // One observer without any special priority and one with a high priority. The failure may thus
    // come at different points relative to the engine's own work, and the rule has to be applied
    // in both runs.
    for (unsigned const priority : {0u, unsigned{OBSERVER_PRIORITY_FEATURE_SYNC_HIGH}}) {
        DataModel model(StatePrinter);
        TestObserver failing;
        // The observer throws when it is told of a change, here of a change to the media type.
        failing.answer = [] { Throw<ExceptionUserFailure>("Test"); };
        model.services.RegisterObserver(failing, SETTINGS_CURRENT, Path(kMediaCollection, kMediaType),
                                        FEAT_CHANGE_VALUE_CHANGED, priority);
        auto mediaType = model.services.GetOptionFeature(Path(kMediaCollection, kMediaType));
        // The exception reaches the caller of SetValue, yet the change itself stands. Sides has to
        // follow it nonetheless, or the settings would be left in a state that the rule forbids.
        EXPECT_THROW(mediaType.SetValue(ValueId(kTransparency)), ExceptionUserFailure);
        EXPECT_EQ(model.services.GetOptionFeature(Path(kSides)).GetValue(), ValueId(kOneSided)) << priority;
    }
}

// Whether it is stated or loaded, and whatever an observer of the new settings does.
TEST(LiveConstraints, HoldInACollectionThatThePrinterGetsLater) {
    constexpr tagFeatureEnum kCover = FeatureNamed("cover-front");
    // The path leads through a collection that the model under test doesn't support at first. The
    // rule refers to it from the beginning.
    FeatureIdWithContext const mediaType = Path(kCover, kMediaCollection, kMediaType);
    // States what is inside the cover but not the cover itself. A model built with this alone
    // knows the rule and the members, while the collection that leads to them is still missing.
    auto const state = [&](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator).Add(kSides, {kOneSided, kLongEdge});
        Capabilities(integrator, Path(kCover)).Add(kMediaCollection);
        Capabilities(integrator, Path(kCover, kMediaCollection)).Add(kMediaType, {kLabels, kTransparency});
        integrator.GetConstraintsIntegrator().AddConstraintDefinition(MakeShared<ConstraintMkIIDefinition>(
            Condition(ConstrainableFeature(mediaType), EQUAL_TO, kTransparency),
            Condition(ConstrainableFeature(kSides), EQUAL_TO, kOneSided), ConstraintMkIIOptions()));
    };
    // The same printer with the cover added. Its export serves as the saved state that already has
    // the collection, for the runs that load it.
    DataModel withCover([&](SourceDataIntegratorInterfaces& integrator) {
        state(integrator);
        Capabilities(integrator).Add(kCover);
    });
    ByteBuffer const saved = withCover.manager.ExportDataModelState();
    // Four runs: the cover arrives through a capability or through an import, and an observer that
    // throws is either registered or not.
    for (bool const isLoaded : {false, true})
        for (bool const isObserved : {false, true}) {
            DataModel model(state);
            TestObserver failing, other;
            failing.answer = [] { Throw<ExceptionUserFailure>("Test"); };
            // This one listens to the capabilities and doesn't throw. It has to be told even in
            // the runs where the other observer fails, so one failure must not cut off the rest of
            // the notices.
            model.services.RegisterObserver(other, SETTINGS_CAPABILITIES, Path(kCover),
                                            FEAT_CHANGE_SUPPORTED_CHANGED, OBSERVER_PRIORITY_FEATURE_DEFAULT);
            // The failing observer is told at once when the cover appears among the current
            // settings, which is in the middle of the work that also has to connect the rule to
            // it.
            if (isObserved)
                model.services.RegisterObserver(failing, SETTINGS_CURRENT, Path(kCover),
                                                FEAT_CHANGE_VALUE_CHANGED,
                                                OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION);
            // An exception is accepted here but not demanded. The check in the handler makes sure
            // that it doesn't turn up in a run without the failing observer.
            try {
                if (isLoaded)
                    model.manager.ImportDataModelState(saved, E_INTERNAL_DATA_CURRENT_VERSION,
                                                       E_ACTION_REPLACE);
                else
                    model.manager.GetCapabilitiesIntegrator().AddSupportedFeature({}, kCover, kMergeItems);
            } catch (ExceptionUserFailure const&) {
                EXPECT_TRUE(isObserved);
            }
            // The failing observer must have been told in exactly the runs in which it is
            // registered. Otherwise the runs with it would prove nothing.
            EXPECT_EQ(failing.told.empty(), !isObserved);
            EXPECT_FALSE(other.told.empty()) << isLoaded << isObserved;
            // The observer stays registered. Without its answer it no longer throws, so the
            // changes below can go through.
            failing.answer = nullptr;
            auto sides = model.services.GetOptionFeature(Path(kSides));
            // Sides is chosen first and the transparency after it. The newer choice is the one
            // that triggers the rule, so sides has to give way.
            sides.SetValue(ValueId(kLongEdge));
            model.services.GetOptionFeature(mediaType).SetValue(ValueId(kTransparency));
            EXPECT_EQ(sides.GetValue(), ValueId(kOneSided)) << isLoaded << isObserved;
        }
}

TEST(LiveConstraints, BringNothingBackFromBeforeAReset) {
    DataModel model([](SourceDataIntegratorInterfaces& integrator) {
        StatePrinter(integrator);
        // Set after StatePrinter, so it replaces the default of the long edge. With one-sided as
        // the default, a value that comes back can be told from one that was reset.
        integrator.GetDefaultSettings().GetOptionFeature(FeatureId(kSides)).SetValue(ValueId(kOneSided));
    });
    auto sides = model.services.GetOptionFeature(Path(kSides));
    auto mediaType = model.services.GetOptionFeature(Path(kMediaCollection, kMediaType));
    // The first run shows what normally happens: the long edge is ruled out by the transparency
    // and returns with labels. The second resets sides in between.
    for (bool const isReset : {false, true}) {
        sides.SetValue(ValueId(kLongEdge));
        mediaType.SetValue(ValueId(kTransparency));
        SetOfSettingIds settings;
        // Just sides is named for the reset. The transparency stays in force, so sides is reset
        // while the long edge is still waiting to come back.
        settings.InsertSetting(Path(kSides));
        if (isReset)
            model.services.SetToDefaultValues(settings, FPE_ALL_FEATURES, IOECONTEXT_INCLUSIVE,
                                              IOEFE_INCLUSIVE);
        // Releases the rule. After the reset the waiting long edge must be gone, and sides shows
        // its default.
        mediaType.SetValue(ValueId(kLabels));
        EXPECT_EQ(sides.GetValue(), ValueId(isReset ? kOneSided : kLongEdge));
    }
}

TEST(LiveConstraints, HoldOnEveryPageForWhatThePrinterGetsLater) {
    DataModel model([](SourceDataIntegratorInterfaces& integrator) {
        StatePrinter(integrator);
        Capabilities(integrator, Path(kInserts)).Add(kMediaCollection);
        Capabilities(integrator, Path(kInserts, kMediaCollection)).Add(kMediaType, {kLabels, kTransparency});
        // Both conditions refer to any insert sheet instead of a certain one. The rule has to be
        // worked out page by page: the paper of a page decides over the sides of that same page.
        integrator.GetConstraintsIntegrator().AddConstraintDefinition(MakeShared<ConstraintMkIIDefinition>(
            Condition(ConstrainableFeature(kMediaType, ContextSet::AnyInsertMediaCol()), EQUAL_TO,
                      kTransparency),
            Condition(ConstrainableFeature(kSides, ContextSet::AnyInsert()), EQUAL_TO, kOneSided)));
    });
    // Sets one value on three pages, with the path built up step by step. For page 1, with the
    // media collection, it runs insert-sheet, item 1, collection, feature.
    auto const setAll = [&](tagFeatureEnum collection, tagFeatureEnum feature, tagValueEnum value) {
        for (std::uint32_t i = 0; i < 3; ++i) {
            FeatureIdWithContext path = Path(kInserts, Item{i});
            // kAnyFeature stands for a feature that lies directly on the page, so no collection is
            // put into the path.
            if (collection != kAnyFeature) path.PushFeature(collection);
            path.PushFeature(feature);
            model.services.GetOptionFeature(path).SetValue(ValueId(value));
        }
    };
    // The three pages get their paper while sides isn't yet supported on them. At this time the
    // target of the rule has nothing to act on.
    setAll(kMediaCollection, kMediaType, kLabels);
    auto& capabilities = model.manager.GetCapabilitiesIntegrator();
    // The printer now offers sides on insert sheets. The pages exist already, so the rule has to
    // be connected to each of them afterwards, not merely to pages that are added later.
    capabilities.AddSupportedFeature(Path(kInserts), kSides, kMergeItems);
    capabilities.AddOptionsCapability(Path(kInserts, kSides), {ValueId(kOneSided), ValueId(kLongEdge)},
                                      kReplaceItems);
    setAll(kAnyFeature, kSides, kLongEdge);
    // Each page starts with the long edge from the line above. Transparencies have to change it on
    // pages 0, 1 and 2 alike, which is why the loop below looks at every one of them.
    setAll(kMediaCollection, kMediaType, kTransparency);
    for (std::uint32_t i = 0; i < 3; ++i)
        EXPECT_EQ(model.services.GetOptionFeature(Path(kInserts, Item{i}, kSides)).GetValue(),
                  ValueId(kOneSided))
            << i;
}

// Its own choice "as the job" is ruled out by what the job has.
TEST(LiveConstraints, TellWhenAPageMayFollowTheJob) {
    // Being unspecified is a choice here as well: the page then takes its sides from the job.
    FeatureIdWithContext const sidesOfPage = Path(kInserts, Item{0}, kSides);
    DataModel model([&](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator).Add(kInserts);
        Capabilities(integrator, Path(kInserts)).Add(kSides, {kOneSided, kLongEdge}).Add(kMediaCollection);
        Capabilities(integrator, Path(kInserts, kMediaCollection)).Add(kMediaType, {kLabels, kTransparency});
        // For a page with transparencies the long edge is ruled out. Leaving the page unspecified
        // is therefore permitted or not depending on what the job has at the moment.
        integrator.GetConstraintsIntegrator().AddConstraintDefinition(MakeShared<ConstraintMkIIDefinition>(
            Condition(ConstrainableFeature(kMediaType, ContextSet::AnyInsertMediaCol()), EQUAL_TO,
                      kTransparency),
            Condition(ConstrainableFeature(kSides, ContextSet::AnyInsert()), NOT_EQUAL_TO, kLongEdge)));
    });
    // The page says one-sided itself, so its own value never breaks the rule during this test.
    // What changes is whether it could go back to following the job.
    model.services.GetOptionFeature(sidesOfPage).SetValue(ValueId(kOneSided));
    // The printer gets its duplex unit later.
    auto& capabilities = model.manager.GetCapabilitiesIntegrator();
    capabilities.AddSupportedFeature({}, kSides, kMergeItems);
    capabilities.AddOptionsCapability(Path(kSides), {ValueId(kOneSided), ValueId(kLongEdge)}, kReplaceItems);

    TestObserver observer;
    // It listens for changes to the state of "unspecified" on this page alone, not for changes of
    // values.
    model.services.RegisterObserver(observer, SETTINGS_CAPABILITIES, sidesOfPage,
                                    FEAT_CHANGE_UNSPECIFIED_STATE_CHANGED, OBSERVER_PRIORITY_DELAYED);
    // Makes one change and returns whether "unspecified" is now off for the page, together with
    // the number of notices that this change has caused.
    auto const change = [&](FeatureIdWithContext const& path, tagValueEnum value) {
        // Forgets the notices of the step before, so the count belongs to the one change that
        // follows.
        observer.told.clear();
        model.services.GetOptionFeature(path).SetValue(ValueId(value));
        bool const isOff =
            model.services.GetStateInfoManagerPtr()->GetUnspecifiedInterpretedState(sidesOfPage).IsDisabled();
        return std::pair(isOff, observer.told.size());
    };
    auto const typeOfPage = Path(kInserts, Item{0}, kMediaCollection, kMediaType);
    // The job is two-sided, but the page has no transparency yet, so the rule is at rest. The
    // state stays as it was and nobody has to be told.
    EXPECT_EQ(change(Path(kSides), kLongEdge), std::pair(false, std::size_t{0}));
    // Now the page may not have the long edge, and that is what it would get from the job.
    EXPECT_EQ(change(typeOfPage, kTransparency), std::pair(true, std::size_t{1}));
    // The rule is still at work, but the job has become one-sided and the page may follow it
    // again. The change is made to the job and the notice is due for the page.
    EXPECT_EQ(change(Path(kSides), kOneSided), std::pair(false, std::size_t{1}));
    EXPECT_EQ(change(Path(kSides), kLongEdge), std::pair(true, std::size_t{1}));
    // This time the job stays two-sided and the page lets go of the rule by its paper.
    EXPECT_EQ(change(typeOfPage, kLabels), std::pair(false, std::size_t{1}));
}

TEST(LiveConstraints, TheUserSeesWhichChoicesAreOff) {
    DataModel model(StatePrinter);
    model.services.GetOptionFeature(Path(kMediaCollection, kMediaType)).SetValue(ValueId(kTransparency));
    auto const choices = model.services.GetOptionFeature(Path(kSides)).GetOptionCapabilities();
    // A choice that is ruled out stays in the list, marked as disabled. The count is therefore
    // still 2.
    ASSERT_EQ(choices.GetNumberOfValues(), 2);
    for (unsigned i = 0; i < 2; ++i) {
        auto const& choice = choices.GetOptionWithState(i);
        // One comparison covers both directions: the long edge has to be off, and one-sided has to
        // be on.
        EXPECT_EQ(choice.GetInterpretedState().IsDisabled(), choice.GetValueId() == ValueId(kLongEdge));
    }
}

// The type of paper comes before the sides of a page in the order of settings, so these never rule it out: on
// no page, and also when all pages come together with it.
TEST(LiveConstraints, ANewStartOffersWhatTheJobHasOffered) {
    FeatureIdWithContext const type = Path(kMediaCollection, kMediaType);
    // The rule runs from a page to the job: a page with the long edge rules out transparencies for
    // the job. The capability is stated for item 0, yet the test uses it for item 1 as well.
    auto const integrate = [&](SourceDataIntegratorInterfaces& integrator) {
        StatePrinter(integrator);
        Capabilities(integrator, Path(kInserts, Item{0})).Add(kSides, {kOneSided, kLongEdge});
        integrator.GetConstraintsIntegrator().AddConstraintDefinition(MakeShared<ConstraintMkIIDefinition>(
            Condition(ConstrainableFeature(kSides, Path(kInserts)), EQUAL_TO, kLongEdge),
            Condition(ConstrainableFeature(type), NOT_EQUAL_TO, kTransparency), ConstraintMkIIOptions()));
    };
    // Two models with the same statements. In the first the pages come one after the other, in the
    // second they arrive together in one import.
    DataModel job(integrate), next(integrate);
    job.services.GetOptionFeature(type).SetValue(ValueId(kLabels));
    for (std::uint32_t i = 0; i < 2; ++i)
        job.services.GetOptionFeature(Path(kInserts, Item{i}, kSides)).SetValue(ValueId(kLongEdge));
    next.manager.ImportDataModelState(job.manager.ExportDataModelState(), E_INTERNAL_DATA_CURRENT_VERSION,
                                      E_ACTION_REPLACE);
    // Both models have to offer the same. Transparency stays enabled in each, although two pages
    // have the long edge.
    for (DataModel* const model : {&job, &next}) {
        auto const choices = model->services.GetOptionFeature(type).GetOptionCapabilities();
        ASSERT_EQ(choices.GetNumberOfValues(), 2);
        for (unsigned i = 0; i < 2; ++i)
            EXPECT_FALSE(choices.GetOptionWithState(i).GetInterpretedState().IsDisabled())
                << (model == &next ? "after a new start" : "in the job");
    }
}

TEST(LiveConstraints, AListThatIsRuledOutIsEmptyAndItsNextItemCounts) {
    constexpr tagFeatureEnum kFinishings = FeatureNamed("finishings");
    constexpr tagValueEnum kStaple = ValueNamed(kFinishings, "20"), kPunch = ValueNamed(kFinishings, "21"),
                           kNone = ValueNamed(kFinishings, "3");
    DataModel model([&](SourceDataIntegratorInterfaces& integrator) {
        StatePrinter(integrator);
        Capabilities(integrator).Add(kFinishings, {kStaple, kPunch, kNone});
        // Labels rule out the staple in the list but not the other finishings.
        integrator.GetConstraintsIntegrator().AddConstraintDefinition(MakeShared<ConstraintMkIIDefinition>(
            Condition(ConstrainableFeature(Path(kMediaCollection, kMediaType)), EQUAL_TO, kLabels),
            Condition(ConstrainableFeature(kFinishings), DOES_NOT_CONTAIN, ValSet{kStaple}),
            ConstraintMkIIOptions()));
    });
    auto finishings = model.services.GetListOfValues(Path(kFinishings));
    // A new item is added to the list and gets its value through the reference that the call
    // returns. The staple is now the single item.
    finishings.CreateOptionFeature().SetValue(ValueId(kStaple));
    model.services.GetOptionFeature(Path(kMediaCollection, kMediaType)).SetValue(ValueId(kLabels));
    // The engine takes the forbidden item out of the list. It doesn't put another finishing in its
    // place, so nothing is left.
    EXPECT_EQ(finishings.GetNumItems(), 0u);
    // The list was emptied by the engine and not by the user. A new item still has to count as the
    // user's choice and make the list specified again.
    finishings.CreateOptionFeature().SetValue(ValueId(kNone));
    EXPECT_EQ(finishings.GetNumItems(), 1u);
    EXPECT_TRUE(finishings.IsSpecified());
}

// A fold goes neither with a staple nor with labels.
TEST(LiveConstraints, OfFinishingsThatExcludeEachOtherTheLatestStays) {
    constexpr tagFeatureEnum kFinishings = FeatureNamed("finishings");
    constexpr tagValueEnum kStaple = ValueNamed(kFinishings, "20"), kPunch = ValueNamed(kFinishings, "21"),
                           kFold = ValueNamed(kFinishings, "28");
    using Finishings = std::set<tagValueEnum>;
    // Staple and fold come in both orders, and the second of them is the one that has to remain.
    for (auto const& [first, second] : {std::pair(kStaple, kFold), {kFold, kStaple}})
        for (bool const isReplaced : {false, true}) {
            // Both rules forbid the fold, one because of a staple in the same list and the other
            // because of labels. A new staple makes an older fold go; in the other direction, a
            // new fold has to push out what forbids it.
            DataModel model([&](SourceDataIntegratorInterfaces& integrator) {
                StatePrinter(integrator);
                Capabilities(integrator).Add(kFinishings, {kStaple, kPunch, kFold});
                for (Condition const& trigger :
                     {Condition(FeatureId(kFinishings), CONTAINS, ValSet{kStaple}),
                      Condition(ConstrainableFeature(Path(kMediaCollection, kMediaType)), EQUAL_TO, kLabels)})
                    integrator.GetConstraintsIntegrator().AddConstraintDefinition(
                        MakeShared<ConstraintMkIIDefinition>(
                            trigger, Condition(FeatureId(kFinishings), DOES_NOT_CONTAIN, ValSet{kFold})));
            });
            // Labels are chosen before the finishings, so they are the oldest choice and don't
            // keep a fold out that is added later.
            model.services.GetOptionFeature(Path(kMediaCollection, kMediaType)).SetValue(ValueId(kLabels));
            auto const finishings = model.services.GetListOfValues(Path(kFinishings));
            // The punch goes with both others. It comes second, which puts it at index 1, where
            // the next step can replace it.
            for (tagValueEnum const finishing : {first, kPunch})
                finishings.CreateOptionFeature().SetValue(ValueId(finishing));
            (isReplaced ? finishings.GetOptionFeature(1) : finishings.CreateOptionFeature())
                .SetValue(ValueId(second));
            Finishings left;
            for (unsigned i = 0; i < finishings.GetNumItems(); ++i)
                left.insert(finishings.GetOptionFeature(i).GetValue().GetValueEnum());
            // With the staple first and the fold appended, the staple goes and punch and fold
            // remain. If the fold takes the place of the punch at index 1 instead, just the fold
            // is left. They are collected in a set, so their order in the list isn't checked.
            EXPECT_EQ(left, isReplaced ? Finishings{second} : (Finishings{kPunch, second}))
                << first << isReplaced;
        }
}

TEST(LiveConstraints, AnUndoGivesBackAFinishingThatAnotherHasReplaced) {
    constexpr tagFeatureEnum kFinishings = FeatureNamed("finishings");
    constexpr tagValueEnum kNone = ValueNamed(kFinishings, "3"), kFold = ValueNamed(kFinishings, "28");
    DataModel model([&](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator).Add(kSides, {kOneSided, kLongEdge}).Add(kFinishings, {kNone, kFold});
        // StatePrinter isn't used here, so sides has no stated default and the long edge is there
        // because the user chose it.
        integrator.GetConstraintsIntegrator().AddConstraintDefinition(MakeShared<ConstraintMkIIDefinition>(
            Condition(FeatureId(kSides), EQUAL_TO, kLongEdge),
            Condition(FeatureId(kFinishings), DOES_NOT_CONTAIN, ValSet{kFold})));
    });
    auto sides = model.services.GetOptionFeature(Path(kSides));
    auto const finishings = model.services.GetListOfValues(Path(kFinishings));
    sides.SetValue(ValueId(kLongEdge));
    finishings.CreateOptionFeature().SetValue(ValueId(kNone));
    // Recording begins after the setup. The replacement of the item below is then the one thing to
    // undo.
    model.services.RecordTransactions();
    // An existing item is overwritten, not a new one added. The fold is the latest choice, so the
    // long edge gives way to it.
    finishings.GetOptionFeature(0).SetValue(ValueId(kFold));
    // Sides may become one-sided or unspecified; what counts is that the long edge is gone.
    EXPECT_NE(sides.GetValue(), ValueId(kLongEdge));
    model.services.UndoLastTransaction();
    EXPECT_EQ(sides.GetValue(), ValueId(kLongEdge));
    // The undo has to restore both sides and the item. If it took the fold for a new item, the
    // list would come back with the wrong length.
    ASSERT_EQ(finishings.GetNumItems(), 1u);
    EXPECT_EQ(finishings.GetOptionFeature(0).GetValue(), ValueId(kNone));
}

// Pages of several sizes are no way out for a fold and a staple that no size suits.
TEST(LiveConstraints, AFinishingGivesWayToTheLatestWhereNoSizeIsLeftForBoth) {
    constexpr tagFeatureEnum kFinishings = FeatureNamed("finishings"),
                             kSize = FeatureNamed("kdrv-media-size-option");
    constexpr tagValueEnum kStaple = ValueNamed(kFinishings, "20"), kFold = ValueNamed(kFinishings, "28"),
                           kA4 = ValueNamed(kSize, "iso-a4"), kA3 = ValueNamed(kSize, "iso-a3"),
                           kMixedSizes = ValueNamed(kSize, "Mixed_Sizes");
    // A4 excludes the fold and A3 excludes the staple. With both in the list just the mixed sizes
    // are free of a rule, and the test makes sure that the engine doesn't escape to them.
    DataModel model(
        [&](SourceDataIntegratorInterfaces& integrator) {
            StatePrinter(integrator);
            Capabilities(integrator).Add(kFinishings, {kStaple, kFold});
            Capabilities(integrator, Path(kMediaCollection))
                .Add(kSize, {kA4, kA3, kMixedSizes})
                .Require(kSize);
            // In these pairs the size is the one that rules out the finishing beside it.
            for (auto const& [finishing, size] : {std::pair(kStaple, kA3), {kFold, kA4}})
                integrator.GetConstraintsIntegrator().AddConstraintDefinition(
                    MakeShared<ConstraintMkIIDefinition>(
                        Condition(ConstrainableFeature(Path(kMediaCollection, kSize)), EQUAL_TO, size),
                        Condition(FeatureId(kFinishings), DOES_NOT_CONTAIN, ValSet{finishing})));
        },
        DataModel::kWithoutHandlers);
    auto size = model.services.GetOptionFeature(Path(kMediaCollection, kSize));
    // The staple that is added first is allowed with A4, so nothing has to move until the fold
    // comes.
    size.SetValue(ValueId(kA4));
    auto const finishings = model.services.GetListOfValues(Path(kFinishings));
    for (tagValueEnum const finishing : {kStaple, kFold})
        finishings.CreateOptionFeature().SetValue(ValueId(finishing));
    // The fold can't stay with A4, so the size changes to A3. A3 in turn forbids the staple, which
    // is older than the fold and has to go.
    ASSERT_EQ(finishings.GetNumItems(), 1u);
    EXPECT_EQ(finishings.GetOptionFeature(0).GetValue(), ValueId(kFold));
    EXPECT_EQ(size.GetValue(), ValueId(kA3));
}

TEST(LiveConstraints, TheFirstChoiceInAListOrCollectionIsTheUsersAsWell) {
    constexpr tagFeatureEnum kFinishings = FeatureNamed("finishings"),
                             kEnhancement = FeatureNamed("edge-enhancement-col"),
                             kLevel = FeatureNamed("enhancement-level");
    constexpr tagValueEnum kStaple = ValueNamed(kFinishings, "20"), kPunch = ValueNamed(kFinishings, "21"),
                           kHeavy = ValueNamed(kLevel, "heavy"), kLight = ValueNamed(kLevel, "light");
    DataModel model([&](SourceDataIntegratorInterfaces& integrator) {
        StatePrinter(integrator);
        Capabilities(integrator).Add(kFinishings, {kStaple, kPunch}).Add(kEnhancement);
        Capabilities(integrator, Path(kEnhancement)).Add(kLevel, {kHeavy, kLight});
        // One trigger for two targets: the long edge rules out a staple in the list and a heavy
        // level in the collection. Both live in containers that don't hold anything at the start.
        for (Condition const& target :
             {Condition(ConstrainableFeature(kFinishings), DOES_NOT_CONTAIN, ValSet{kStaple}),
              Condition(ConstrainableFeature(Path(kEnhancement, kLevel)), NOT_EQUAL_TO, kHeavy)})
            integrator.GetConstraintsIntegrator().AddConstraintDefinition(
                MakeShared<ConstraintMkIIDefinition>(
                    Condition(ConstrainableFeature(kSides), EQUAL_TO, kLongEdge), target));
    });
    auto sides = model.services.GetOptionFeature(Path(kSides));
    auto finishings = model.services.GetListOfValues(Path(kFinishings));
    // This first item also brings the list itself into being. The engine must treat it as the
    // user's newest choice and change sides, not take the staple out again because the list was
    // new.
    finishings.CreateOptionFeature().SetValue(ValueId(kStaple));
    EXPECT_EQ(finishings.GetNumItems(), 1u);
    EXPECT_NE(sides.GetValue(), ValueId(kLongEdge));

    // The long edge is chosen anew, so the rule is broken by the next step and not by what is left
    // from the last.
    sides.SetValue(ValueId(kLongEdge));
    auto level = model.services.GetOptionFeature(Path(kEnhancement, kLevel));
    // The same for a collection: its first member is set while the collection has no other
    // settings. Heavy stays and sides gives way.
    level.SetValue(ValueId(kHeavy));
    EXPECT_EQ(level.GetValue(), ValueId(kHeavy));
    EXPECT_NE(sides.GetValue(), ValueId(kLongEdge));
}

// Where no value that the printer takes would keep to the rule, the setting stays as it is.
TEST(LiveConstraints, KeepNumbersAndLengthsWithinTheLimitsOfThePrinter) {
    constexpr tagFeatureEnum kCopies = FeatureNamed("copies");
    constexpr tagFeatureEnum kTrim = FeatureNamed("booklet-trim-width");
    constexpr tagFeatureEnum kWeight = FeatureNamed("media-weight-metric");
    FeatureIdWithContext const weight = Path(kMediaCollection, kWeight);
    // The lengths in this test are given in hundredths of a millimetre, so 400 is 4 mm.
    auto const length = [](int hundredths) { return Dimension(hundredths, kHundredthMillimetre); };
    // One target and what the three numbers have to be once it is in force. All of them start at
    // 50 copies, a weight of 80 and a trim of 100.
    struct Case {
        char const* what;
        Condition target;
        std::int32_t copies, weight, trim;
    };
    // The printer takes 3 to 99 copies, weights from 60 to 80 and from 150 to 200, and a trim from
    // 0 to 500. Less than 4 copies leaves 3; less than 3 leaves nothing, so the 50 stay. A weight
    // above 90 falls into the gap and goes on to 150. Copies from 1 to 9 become 3, the least that
    // both sides allow. A trim above 400 becomes 401.
    for (auto const& c :
         {Case{"the least number", Condition(FeatureId(kCopies), LESS_THAN, 4), 3, 80, 100},
          Case{"one below it", Condition(FeatureId(kCopies), LESS_THAN, 3), 50, 80, 100},
          Case{"one in another range", Condition(ConstrainableFeature(weight), GREATER_THAN, 90), 50, 150,
               100},
          Case{"one above all ranges", Condition(ConstrainableFeature(weight), GREATER_THAN, 200), 50, 80,
               100},
          Case{"a range that begins below it", Condition(FeatureId(kCopies), EQUAL_TO, RangeOfInteger(1, 9)),
               3, 80, 100},
          Case{"one that begins between two",
               Condition(ConstrainableFeature(weight), EQUAL_TO, RangeOfInteger(90, 300)), 50, 150, 100},
          Case{"a length", Condition(FeatureId(kTrim), GREATER_THAN, length(400)), 50, 80, 401},
          Case{"one above all", Condition(FeatureId(kTrim), GREATER_THAN, length(500)), 50, 80, 100}}) {
        DataModel model(
            [&](SourceDataIntegratorInterfaces& integrator) {
                StatePrinter(integrator);
                Capabilities(integrator).Add(kCopies, RangeOfInteger(3, 99)).Add(kTrim);
                Capabilities(integrator).Require(kCopies).Require(kTrim);
                Capabilities(integrator, Path(kMediaCollection)).Add(kWeight).Require(kWeight);
                auto& capabilities = integrator.GetCapabilitiesIntegrator();
                // The two ranges leave a gap from 81 to 149. A value computed from the rule alone,
                // such as 91, wouldn't be one that the printer takes.
                capabilities.AddListOfRangesCapability(weight, {{60, 80}, {150, 200}}, kReplaceItems);
                capabilities.AddDimensionRangeCapability(Path(kTrim), {length(0), length(500)});
                // The target comes from the case, the trigger is the same throughout. Labels are
                // chosen last, so the numbers are the older choices and have to move where they
                // can.
                integrator.GetConstraintsIntegrator().AddConstraintDefinition(
                    MakeShared<ConstraintMkIIDefinition>(
                        Condition(ConstrainableFeature(Path(kMediaCollection, kMediaType)), EQUAL_TO,
                                  kLabels),
                        c.target, ConstraintMkIIOptions()));
            },
            DataModel::kWithoutHandlers);
        auto copies = model.services.GetIntegerFeature(Path(kCopies));
        auto grams = model.services.GetIntegerFeature(weight);
        auto trim = model.services.GetDimensionFeature(Path(kTrim));
        // These values lie within the printer's limits but outside each of the targets, so a case
        // in which the number doesn't move can't pass for one in which the rule was already met.
        copies.SetValue(50);
        grams.SetValue(80);
        trim.SetValue(length(100));
        model.services.GetOptionFeature(Path(kMediaCollection, kMediaType)).SetValue(ValueId(kLabels));
        // GetValue writes into its argument. The zeros are there so that the variables are never
        // read without a value.
        std::int32_t number = 0, weightNow = 0;
        Dimension trimNow;
        copies.GetValue(number);
        grams.GetValue(weightNow);
        trim.GetValue(trimNow);
        // All three are compared in every case, so a rule for the weight that also changed the
        // copies would be noticed.
        EXPECT_EQ(std::tuple(number, weightNow, trimNow), std::tuple(c.copies, c.weight, length(c.trim)))
            << c.what;
    }
}

TEST(LiveConstraints, ActAlsoWhereTheirRangeReachesBeyondThatOfThePrinter) {
    constexpr tagFeatureEnum kCopies = FeatureNamed("copies"), kCollate = FeatureNamed("sheet-collate");
    constexpr tagValueEnum kCollated = ValueNamed(kCollate, "collated"),
                           kUncollated = ValueNamed(kCollate, "uncollated");
    DataModel model([&](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator).Add(kCopies, RangeOfInteger(1, 999)).Add(kCollate, {kCollated, kUncollated});
        // The rule covers 50 to 1000 copies while the printer ends at 999. The number 1000 can't
        // be set, yet the rule has to hold for the part that can.
        integrator.GetConstraintsIntegrator().AddConstraintDefinition(MakeShared<ConstraintMkIIDefinition>(
            Condition(FeatureId(kCopies), EQUAL_TO, RangeOfInteger(50, 1000)),
            Condition(FeatureId(kCollate), EQUAL_TO, kUncollated), ConstraintMkIIOptions()));
    });
    auto collate = model.services.GetOptionFeature(Path(kCollate));
    collate.SetValue(ValueId(kCollated));
    // 49 is the last number below the rule and leaves the sheets collated. 999 is the printer's
    // highest and inside the rule, so the sheets must become uncollated.
    for (auto const& [copies, value] : {std::pair(49, kCollated), {999, kUncollated}}) {
        model.services.GetIntegerFeature(Path(kCopies)).SetValue(copies);
        EXPECT_EQ(collate.GetValue(), ValueId(value)) << copies;
    }
}

// Else there would be paper that doesn't exist.
TEST(LiveConstraints, ChangeTheWidthOfPaperOnlyToOneThatTheyName) {
    constexpr tagFeatureEnum kOption = FeatureNamed("kdrv-media-size-option");
    constexpr tagValueEnum kA3 = ValueNamed(kOption, "iso-a3"), kA4 = ValueNamed(kOption, "iso-a4");
    constexpr tagFeatureEnum kSize = FeatureNamed("media-size"), kWidth = FeatureNamed("x-dimension");
    FeatureIdWithContext const path = Path(kMediaCollection, kSize, kWidth);
    auto const length = [](int millimetres) { return Dimension(millimetres, kMillimetre); };
    DataModel model(
        [&](SourceDataIntegratorInterfaces& integrator) {
            StatePrinter(integrator);
            Capabilities(integrator, Path(kMediaCollection)).Add(kSize).Add(kOption, {kA3, kA4});
            Capabilities(integrator, Path(kMediaCollection, kSize)).Add(kWidth);
            integrator.GetCapabilitiesIntegrator().AddDimensionRangeCapability(path,
                                                                               {length(98), length(297)});
            ConstrainableFeature const width(path), option(Path(kMediaCollection, kOption));
            // Three rules about the width. From 98 to 200 mm the paper is printed on one side. A4
            // names a single width, 210 mm. A3 names just a range, from 290 to 300 mm.
            for (auto const& [trigger, target] :
                 {std::pair(Condition(width, EQUAL_TO, RangeOfDimension(length(98), length(200))),
                            Condition(ConstrainableFeature(kSides), EQUAL_TO, kOneSided)),
                  {Condition(option, EQUAL_TO, kA4), Condition(width, EQUAL_TO, length(210))},
                  {Condition(option, EQUAL_TO, kA3),
                   Condition(width, EQUAL_TO, RangeOfDimension(length(290), length(300)))}})
                integrator.GetConstraintsIntegrator().AddConstraintDefinition(
                    MakeShared<ConstraintMkIIDefinition>(trigger, target, ConstraintMkIIOptions()));
        },
        DataModel::kWithoutHandlers);
    auto width = model.services.GetDimensionFeature(path);
    auto const expectWidth = [&](int millimetres) {
        Dimension value;
        width.GetValue(value);
        EXPECT_EQ(value, length(millimetres));
    };
    // Inside the range of the first rule, so printing on both sides is ruled out.
    width.SetValue(length(148));
    // The newer choice would normally win. Here that would take a width above 200 mm which no rule
    // names, so sides falls back to one-sided and the 148 mm stay.
    model.services.GetOptionFeature(Path(kSides)).SetValue(ValueId(kLongEdge));
    EXPECT_EQ(model.services.GetOptionFeature(Path(kSides)).GetValue(), ValueId(kOneSided));
    expectWidth(148);
    // A4 moves the width from 148 to 210, the one value that its rule names. A3 would accept
    // anything from 290 mm on, but choosing a number from that range would be a guess, so the
    // width stays at 210.
    for (tagValueEnum const option : {kA4, kA3}) {
        model.services.GetOptionFeature(Path(kMediaCollection, kOption)).SetValue(ValueId(option));
        expectWidth(210);
    }
}

// Its last sheet takes from the job what it doesn't say itself.
TEST(LiveConstraints, CountForThePadOfAJob) {
    constexpr tagFeatureEnum kPad = FeatureNamed("pad-printing");
    // A collection within a collection: the last sheet lies inside the pad.
    FeatureIdWithContext const lastSheet = Path(kPad, FeatureNamed("cover-back-pad"));
    DataModel model(
        [&](SourceDataIntegratorInterfaces& integrator) {
            StatePrinter(integrator);
            Capabilities(integrator).Add(kPad);
            Capabilities(integrator, Path(kPad)).Add(lastSheet.GetFeatureId().GetFeatureEnum());
            Capabilities(integrator, lastSheet).Add(kSides, {kOneSided, kLongEdge});
            // The rule reaches from the paper of the job into the pad. It is about the last sheet
            // alone and says nothing about the sides of the job.
            integrator.GetConstraintsIntegrator().AddConstraintDefinition(
                MakeShared<ConstraintMkIIDefinition>(
                    Condition(ConstrainableFeature(Path(kMediaCollection, kMediaType)), EQUAL_TO, kLabels),
                    Condition(ConstrainableFeature(kSides, lastSheet), NOT_EQUAL_TO, kLongEdge),
                    ConstraintMkIIOptions()));
        },
        DataModel::kWithoutHandlers);
    // Outer collection first, then the one inside it. Both have to be switched on for the sheet to
    // count at all; its sides aren't set.
    for (auto const& collection : {Path(kPad), lastSheet})
        model.services.GetListOfFeatures(collection).SetIsSpecified(true);
    model.services.GetOptionFeature(Path(kMediaCollection, kMediaType)).SetValue(ValueId(kLabels));
    EXPECT_EQ(model.services.GetOptionFeature(Path(kSides)).GetValue(), ValueId(kLongEdge));
    // The sheet has followed the job with the long edge, which the labels now forbid for it. It
    // gets a value of its own, while the job keeps the one it had.
    EXPECT_EQ(model.services.GetOptionFeature({lastSheet, kSides}).GetValue(), ValueId(kOneSided));
}

// The user's own sizes, those of a single job, and forms of the system.
TEST(LiveConstraints, OnCustomSizesHoldForAllKindsOfThem) {
    constexpr tagFeatureEnum kSize = FeatureNamed("kdrv-media-size-option");
    // The model asks this host for the dictionary of page sizes. It is declared before the model
    // and so outlives it.
    struct Host final : ApplicationFeatureServicesBase {
        PageSizeDictionary sizes{nullptr, true};
        PageSizeDictionary& GetPageSizeDictionary() override { return sizes; }
    } host;
    // The first size is a standard one and serves as the counterexample. The three that follow are
    // custom sizes, one of each type.
    std::vector<ValueId> sizes{ValueId(ValueNamed(kSize, "iso-a4"))};
    // The dictionary gives out the id of each new entry, and the list collects these ids for the
    // capability below. The width depends on the last digit of the type.
    for (PageSizeTypeEnum const type :
         {PAGE_SIZE_TYPE_KELVO_CUSTOM, PAGE_SIZE_TYPE_TRANSIENT, PAGE_SIZE_TYPE_MS_CUSTOM})
        sizes.push_back(host.sizes
                            .AddNewEntry(Dimension(100 + type % 10, kMillimetre), Dimension(200, kMillimetre),
                                         ValueId(), type, "Size " + CKString(std::to_string(type)), 0, "")
                            .GetValueId());
    DataModel model(
        [&](SourceDataIntegratorInterfaces& integrator) {
            StatePrinter(integrator);
            Capabilities(integrator, Path(kMediaCollection)).Add(kSize);
            integrator.GetCapabilitiesIntegrator().AddOptionsCapability(Path(kMediaCollection, kSize), sizes,
                                                                        kReplaceItems);
            integrator.GetConstraintsIntegrator().AddConstraintDefinition(
                MakeShared<ConstraintMkIIDefinition>(
                    Condition(MediaSizeTypeCondition(ConstrainableFeature(Path(kMediaCollection, kSize)),
                                                     EQUAL_TO, PAGE_SIZE_TYPE_ANY_CUSTOM,
                                                     *integrator.GetMediaSizeTypeConditionHandler())),
                    Condition(ConstrainableFeature(kSides), EQUAL_TO, kOneSided), ConstraintMkIIOptions()));
        },
        &host);
    auto size = model.services.GetOptionFeature(Path(kMediaCollection, kSize));
    auto sides = model.services.GetOptionFeature(Path(kSides));
    for (ValueId const& each : sizes) {
        // Goes back to A4 so that the rule lets go, and then chooses the long edge. Each size is
        // thus tested from the same start, and the size is the newest choice.
        size.SetValue(sizes[0]);
        sides.SetValue(ValueId(kLongEdge));
        size.SetValue(each);
        // One-sided for each of the custom sizes and not for A4, which is also in the list and
        // leaves sides as it is.
        EXPECT_EQ(sides.GetValue() == ValueId(kOneSided), each != sizes[0]) << each.GetValueName().ToUtf8();
    }
}

// Paper that is fed with its short edge first may be as long as the printer is; the same limits hold for it
// turned round.
TEST(LiveConstraints, ConditionsOnPaperFollowTheSizesThatThePrinterOffers) {
    constexpr tagFeatureEnum kSize = FeatureNamed("kdrv-media-size-option");
    constexpr tagValueEnum kA4 = ValueNamed(kSize, "iso-a4"), kA3 = ValueNamed(kSize, "iso-a3"),
                           kA5 = ValueNamed(kSize, "iso-a5");
    struct Host final : ApplicationFeatureServicesBase {
        PageSizeDictionary sizes{nullptr, true};
        PageSizeDictionary& GetPageSizeDictionary() override { return sizes; }
    } host;
    // Kept from the callback so that the printer's sizes can be changed after the model has been
    // built.
    ICapabilitiesIntegrator* capabilities = nullptr;
    DataModel model(
        [&](SourceDataIntegratorInterfaces& integrator) {
            StatePrinter(integrator);
            Capabilities(integrator, Path(kMediaCollection)).Add(kSize, {kA4, kA3});
            capabilities = &integrator.GetCapabilitiesIntegrator();
            // One edge may be 200 to 300 mm and the other 140 to 210 mm. A4 with 297 by 210 and A5
            // with 210 by 148 fit, A3 with 420 by 297 doesn't.
            MediaSizeRangeCondition::Limits const small{
                {200, kMillimetre}, {300, kMillimetre}, {140, kMillimetre}, {210, kMillimetre}};
            integrator.GetConstraintsIntegrator().AddConstraintDefinition(
                MakeShared<ConstraintMkIIDefinition>(
                    Condition(MediaSizeRangeCondition(ConstrainableFeature(Path(kMediaCollection, kSize)),
                                                      EQUAL_TO, small,
                                                      *integrator.GetMediaSizeRangeConditionHandler())),
                    Condition(ConstrainableFeature(kSides), EQUAL_TO, kOneSided), ConstraintMkIIOptions()));
        },
        &host);
    auto size = model.services.GetOptionFeature(Path(kMediaCollection, kSize));
    auto sides = model.services.GetOptionFeature(Path(kSides));
    // The media collection says a size only where it isn't the application's.
    model.services.GetOptionFeature(Path(FeatureNamed("kdrv-application-col"), kMediaCollection, kSize))
        .SetValue(CKString("na-legal"));
    auto const getSides = [&](tagValueEnum value) {
        size.SetValue(ValueId(value));
        return sides.GetValue().GetValueEnum();
    };
    // Too large for the limits, so the default of the long edge stays. A4 then brings the rule
    // into force, and going back to A3 releases it and gives the long edge back.
    EXPECT_EQ(getSides(kA3), kLongEdge);
    EXPECT_EQ(getSides(kA4), kOneSided);
    EXPECT_EQ(getSides(kA3), kLongEdge);
    // A5 is added when the rule is already at work. The condition has to check the new size
    // against its limits; with the sizes known at the start alone, sides would stay two-sided.
    capabilities->AddOptionsCapability(Path(kMediaCollection, kSize), {ValueId(kA5)}, kMergeItems);
    EXPECT_EQ(getSides(kA5), kOneSided);
}

// An application chooses a tray that stands for labels. What the printer offers may have changed by then.
TEST(LiveConstraints, ATrayCanStandForAMediaType) {
    constexpr tagFeatureEnum kTray = FeatureNamed("input-tray");
    constexpr tagFeatureEnum kEffective = FeatureNamed("kdrv-effective-col");
    constexpr tagValueEnum kTray1 = ValueNamed(kTray, "tray-1"), kTray2 = ValueNamed(kTray, "tray-2");
    // Plays the part of an application whose trays can stand for a media type. Until it has been
    // asked to refresh, it says of every tray that it doesn't.
    struct Host final : ApplicationFeatureServicesBase {
        PageSizeDictionary sizes{nullptr, true};
        bool isLoaded = false;
        PageSizeDictionary& GetPageSizeDictionary() override { return sizes; }
        bool IsTrayMediaType(ValueId const& tray) const override {
            return isLoaded && tray == ValueId(kTray2);
        }
        // Labels for whichever tray is asked about. IsTrayMediaType decides whether the answer
        // means anything.
        ValueId GetTrayMediaType(ValueId const&) const override { return ValueId(kLabels); }
        void RefreshMediaTypeTrays() override { isLoaded = true; }
    } host;
    FeatureIdWithContext const effectiveType = Path(kEffective, kMediaCollection, kMediaType);
    ICapabilitiesIntegrator* capabilities = nullptr;
    DataModel model(
        [&](SourceDataIntegratorInterfaces& integrator) {
            StatePrinter(integrator);
            capabilities = &integrator.GetCapabilitiesIntegrator();
            Capabilities(integrator).Add(kEffective);
            Capabilities(integrator, Path(kEffective)).Add(kMediaCollection);
            Capabilities(integrator, Path(kEffective, kMediaCollection)).Add(kMediaType, {kTransparency});
            Capabilities(integrator, Path(kMediaCollection)).Add(kTray, {kTray1, kTray2});
            // The trigger holds for a tray that stands for a media type, not for a fixed tray.
            // Tray 2 fulfils it, but only after RefreshMediaTypeTrays has been called on the host.
            integrator.GetConstraintsIntegrator().AddConstraintDefinition(
                MakeShared<ConstraintMkIIDefinition>(
                    Condition(TrayTypeCondition(ConstrainableFeature(Path(kMediaCollection, kTray)), EQUAL_TO,
                                                TRAY_TYPE_MEDIA_TYPE, *integrator.GetTrayMediaTypeHandler())),
                    Condition(ConstrainableFeature(kSides), EQUAL_TO, kOneSided), ConstraintMkIIOptions()));
        },
        &host);
    auto const sides = model.services.GetOptionFeature(Path(kSides));
    auto const type = model.services.GetOptionFeature(effectiveType);
    auto tray = model.services.GetOptionFeature(Path(kMediaCollection, kTray));
    // The printer's list of types changes before the tray is chosen. It now has transparency and
    // envelope but not the labels that the tray stands for.
    capabilities->AddOptionsCapability(effectiveType, {ValueId(ValueNamed(kMediaType, "envelope"))},
                                       kMergeItems);
    tray.SetValue(ValueId(kTray2));
    EXPECT_EQ(sides.GetValue(), ValueId(kOneSided));
    // The effective type follows the tray, even though labels aren't among the types that were
    // stated for it.
    EXPECT_EQ(type.GetValue(), ValueId(kLabels));

    // From now on the user decides.
    model.services.GetOptionFeature(effectiveType).SetValue(ValueId(kTransparency));
    // Goes by way of tray 1 so that choosing tray 2 is a real change again. The type has been set
    // by hand meanwhile, so it must not go back to labels.
    tray.SetValue(ValueId(kTray1));
    tray.SetValue(ValueId(kTray2));
    EXPECT_EQ(type.GetValue(), ValueId(kTransparency));
}

TEST(LiveConstraints, RequiredMembersOfANewPageCountAtOnce) {
    DataModel model([](SourceDataIntegratorInterfaces& integrator) {
        StatePrinter(integrator);
        FeatureIdWithContext const paper = Path(kInserts, Item{0}, kMediaCollection);
        // The page requires the collection, and the collection requires the type. The type names
        // transparency first, which is the value that triggers the rule.
        Capabilities(integrator, Path(kInserts, Item{0})).Add(kMediaCollection).Require(kMediaCollection);
        Capabilities(integrator, paper).Add(kMediaType, {kTransparency, kLabels}).Require(kMediaType);
        integrator.GetConstraintsIntegrator().AddConstraintDefinition(MakeShared<ConstraintMkIIDefinition>(
            Condition(ConstrainableFeature(kMediaType, paper), EQUAL_TO, kTransparency),
            Condition(ConstrainableFeature(kSides), EQUAL_TO, kOneSided), ConstraintMkIIOptions()));
    });
    // Nobody sets a media type here. Switching the page on has to fill in both levels of required
    // members, and the rule has to see the result in the same step.
    model.services.GetListOfValues(Path(kInserts)).CreateListOfFeatures().SetIsSpecified(true);
    EXPECT_TRUE(
        model.services.GetOptionFeature(Path(kInserts, Item{0}, kMediaCollection, kMediaType)).IsSpecified());
    // Sides changes from its default of the long edge, so the filled-in transparency has set off
    // the rule without any further change.
    EXPECT_EQ(model.services.GetOptionFeature(Path(kSides)).GetValue(), ValueId(kOneSided));
}

// Whatever the page is copied from, such as a cover for which the rule doesn't count.
TEST(LiveConstraints, APageThatIsCopiedInGivesWayToTheJob) {
    constexpr tagFeatureEnum kCover = FeatureNamed("cover-front");
    DataModel model([&](SourceDataIntegratorInterfaces& integrator) {
        StatePrinter(integrator);
        Capabilities(integrator).Add(kCover);
        // The cover and the insert sheets offer the same sides, which lets a value pass from one
        // to the other.
        for (auto const& page : {Path(kInserts, Item{0}), Path(kCover)})
            Capabilities(integrator, page).Add(kSides, {kOneSided, kLongEdge});
        // The target is limited to the insert sheets. A cover may have the long edge although the
        // job has transparencies.
        integrator.GetConstraintsIntegrator().AddConstraintDefinition(MakeShared<ConstraintMkIIDefinition>(
            Condition(ConstrainableFeature(Path(kMediaCollection, kMediaType)), EQUAL_TO, kTransparency),
            Condition(ConstrainableFeature(kSides, Path(kInserts)), EQUAL_TO, kOneSided),
            ConstraintMkIIOptions()));
    });
    auto const jobType = model.services.GetOptionFeature(Path(kMediaCollection, kMediaType));
    model.services.GetOptionFeature(Path(kMediaCollection, kMediaType)).SetValue(ValueId(kTransparency));
    model.services.GetOptionFeature(Path(kCover, kSides)).SetValue(ValueId(kLongEdge));
    // The copy brings the long edge onto a page where the rule forbids it. It arrives with the
    // page and not as a choice of its own, so here the newest value loses: the job keeps its
    // transparency and the page becomes one-sided.
    model.services.GetListOfValues(Path(kInserts))
        .CreateListOfFeatures()
        .CopyFrom(model.services.GetListOfFeatures(Path(kCover)));
    EXPECT_EQ(jobType.GetValue(), ValueId(kTransparency));
    EXPECT_EQ(model.services.GetOptionFeature(Path(kInserts, Item{0}, kSides)).GetValue(),
              ValueId(kOneSided));
}

// The others change their places then.
TEST(LiveConstraints, HoldForPagesAfterAnUndoHasBroughtSomeBackOrTakenSomeAway) {
    constexpr tagFeatureEnum kSize = FeatureNamed("kdrv-media-size-option");
    constexpr tagValueEnum kA4 = ValueNamed(kSize, "iso-a4");
    constexpr tagValueEnum kStationery = ValueNamed(kMediaType, "stationery");
    // In the first run the undo brings a page back. In the second, an earlier undo has also taken
    // one away, so the engine has had to follow the pages in both directions.
    for (bool const isPageTakenAway : {false, true}) {
        DataModel model([&](SourceDataIntegratorInterfaces& integrator) {
            StatePrinter(integrator);
            FeatureIdWithContext const paper = Path(kInserts, Item{0}, kMediaCollection);
            Capabilities(integrator, Path(kInserts, Item{0})).Add(kMediaCollection);
            Capabilities(integrator, paper).Add(kSize, {kA4}).Add(kMediaType, {kStationery, kLabels});
            integrator.GetConstraintsIntegrator().AddConstraintDefinition(
                MakeShared<ConstraintMkIIDefinition>(
                    Condition(ConstrainableFeature(kSize, paper), EQUAL_TO, kA4),
                    Condition(ConstrainableFeature(kMediaType, paper), EQUAL_TO, kStationery),
                    ConstraintMkIIOptions()));
        });
        model.services.RecordTransactions();
        auto pages = model.services.GetListOfValues(Path(kInserts));
        // Each call is a transaction of its own, so one undo takes away one page.
        auto const addPage = [&] { pages.CreateListOfFeatures().SetIsSpecified(true); };
        // Made before there is a page and used until the end, while pages come, go and move. It
        // names item 0, so it has to show whichever page stands there.
        auto type = model.services.GetOptionFeature(Path(kInserts, Item{0}, kMediaCollection, kMediaType));
        addPage();
        // Page 0 gets labels, which is allowed as long as it has no size.
        type.SetValue(ValueId(kLabels));
        addPage();
        // There are two pages at this point. Two more make four, the undo leaves three and the
        // deletion leaves two, as in the other run.
        if (isPageTakenAway) {
            addPage();
            addPage();
            model.services.UndoLastTransaction();
            pages.DeleteItem(2);
        }
        // The second page moves to index 0. The undo puts the first one back before it, which
        // moves the second to index 1 again.
        pages.DeleteItem(0);
        model.services.UndoLastTransaction();
        ASSERT_EQ(pages.GetNumItems(), 2u);
        auto size = model.services.GetOptionFeature(Path(kInserts, Item{0}, kMediaCollection, kSize));
        // A4 on page 0 has to turn its labels into stationery. If the engine still had the pages
        // at their old places, the rule would miss this page or act on the other one.
        size.SetValue(ValueId(kA4));
        EXPECT_EQ(type.GetValue(), ValueId(kStationery)) << isPageTakenAway;
        // The reverse: labels are now the newer choice, and A4 is the one size offered.
        type.SetValue(ValueId(kLabels));
        // Either of the two may give way. What must not happen is that both stand together.
        EXPECT_FALSE(size.IsSpecified() && type.GetValue() == ValueId(kLabels)) << isPageTakenAway;
    }
}

TEST(LiveConstraints, HoldForPagesThatHaveBeenSwitchedOff) {
    constexpr tagFeatureEnum kScaling = FeatureNamed("kdrv-fit-force-to-page");
    constexpr tagFeatureEnum kCover = FeatureNamed("cover-front");
    constexpr tagValueEnum kScaled = ValueNamed(kScaling, "auto-scale");
    constexpr tagValueEnum kNotScaled = ValueNamed(kScaling, "no-scale");
    DataModel model([&](SourceDataIntegratorInterfaces& integrator) {
        StatePrinter(integrator);
        Capabilities(integrator).Add(kCover).Add(kScaling, {kNotScaled, kScaled});
        for (auto const& page : {Path(kInserts, Item{0}), Path(kCover)})
            Capabilities(integrator, page)
                .Add(kSides, {kOneSided, kLongEdge})
                .Add(kScaling, {kNotScaled, kScaled});
        // The rule counts for the job and for the insert sheets but not for the cover. Within it,
        // the scaling of a place decides over the sides of that place.
        ContextSet places = ContextSet::Job();
        places.Add(Path(kInserts));
        integrator.GetConstraintsIntegrator().AddConstraintDefinition(MakeShared<ConstraintMkIIDefinition>(
            Condition(ConstrainableFeature(FeatureId(kScaling), places), EQUAL_TO, kScaled),
            Condition(ConstrainableFeature(FeatureId(kSides), places), EQUAL_TO, kOneSided),
            ConstraintMkIIOptions()));
    });
    model.services.RecordTransactions();
    auto pages = model.services.GetListOfValues(Path(kInserts));
    // Two pages, of which the second is used, so that a rule connected to the first page alone
    // would be noticed.
    for (int i = 0; i < 2; ++i) pages.CreateListOfFeatures().SetIsSpecified(true);
    auto const choose = [&](FeatureIdWithContext const& path, tagValueEnum value) {
        model.services.GetOptionFeature(path).SetValue(ValueId(value));
    };
    choose(Path(kSides), kOneSided);

    // Switches the list of pages off as a whole. The engine has to keep track of what is changed
    // in them meanwhile.
    pages.SetIsSpecified(false);
    // Made while the pages are off. Once they are on again, this value is what forbids the long
    // edge on page 1.
    choose(Path(kInserts, Item{1}, kScaling), kScaled);
    // The cover is outside the rule. Its change is there to be undone in the next step.
    choose(Path(kCover, kScaling), kScaled);
    model.services.UndoLastTransaction();  // the job has lost a collection: all in it is looked at
    // Allowed for the job, which isn't scaled. Page 1 has no sides of its own and would take the
    // long edge from here.
    choose(Path(kSides), kLongEdge);
    // With the pages on again, the scaling on page 1 meets the long edge of the job. The page
    // needs one-sided as a value of its own, which it gets only if the rule has survived both the
    // switching off and the undo.
    pages.SetIsSpecified(true);
    EXPECT_EQ(model.services.GetOptionFeature(Path(kInserts, Item{1}, kSides)).GetValue(),
              ValueId(kOneSided));
}

}  // namespace drv
