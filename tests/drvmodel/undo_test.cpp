// Undo in a whole model. Many settings follow from others: an undo brings back all of them as they stood, and
// those who keep them consistent must not take that for a new choice.
#include <gtest/gtest.h>

#include <optional>

#include "datamodel/specialpages/specialpagesservices.h"
#include "datamodel/translators/attributebyteslisttranslator.h"
#include "drvmodel/support/fullprinter.h"
#include "drvmodel/support/testobserver.h"
#include "drvmodel/support/treetext.h"

namespace drv {

using namespace full;

namespace {

// One setting to make. A null value stands for taking the setting back to unspecified, which is a
// change too and can set off others, so the tables below can hold both kinds.
struct Choice {
    FeatureIdWithContext setting;
    char const* value;  // none: unspecified
};

// Makes the choices in the order given, which matters where a later one undoes an earlier: in the
// last case below, the overlay becomes "Draft" and then unspecified. It opens no transaction
// itself, so the caller decides whether several choices count as one step.
void Choose(DataModel& model, std::vector<Choice> const& choices) {
    for (auto const& [setting, value] : choices) {
        OptionFeatureRef option = model.services.GetOptionFeature(setting);
        if (value)
            option.SetValue(CKString(value));
        else
            option.SetIsSpecified(false);
    }
}

// Takes in the whole list of current attributes rather than the chosen setting alone. So a setting
// that merely followed from a choice, and was not brought back, makes the comparison fail as well.
std::string GetText(DataModel& model) {
    return ToText(model.manager.GetCurrentSettingsRef().GetListOfAttributes());
}

}  // namespace

TEST(Undo, BringsBackSettingsAsTheyStood) {
    FeatureIdWithContext const tray = Path(kMediaCollection, FeatureNamed("input-tray"));
    FeatureIdWithContext const overlay = Path(FeatureNamed("kdrv-ui-image-overlay-name"));
    FeatureIdWithContext const size = Path(kMediaCollection, kSizeOption);
    FeatureIdWithContext const outputSize = Path(kOutput, kMediaCollection, kSizeOption);
    FeatureIdWithContext const applicationSize = Path(kApplication, kMediaCollection, kSizeOption);
    FeatureIdWithContext const outputType = Path(kOutput, kMediaCollection, kMediaType);
    FeatureIdWithContext const honor = Path(FeatureNamed("kdrv-honor-output-size"));
    FeatureIdWithContext const fitToNewSize = Path(FeatureNamed("kdrv-fit-to-new-size"));
    // The choices in "before" must survive the undo, those in "undone" must go together with all
    // that followed from them.
    struct Case {
        std::vector<Choice> before, undone;
    };
    // Each case runs twice, with a mass set and with a plain transaction around the choices, and
    // has a host and a model of its own each time, so no history is carried over.
    for (bool const isMassSet : {false, true})
        for (auto const& [before, undone] : std::vector<Case>{
                 {{{honor, "honor-last-output-size-true"}}, {{fitToNewSize, "iso-a4"}}},
                 {{{size, "iso-a4"}},
                  {{honor, "honor-last-output-size-true"}, {applicationSize, "na-letter"}}},
                 {{{overlay, "Draft"}, {tray, nullptr}},
                  {{Path(kMediaCollection, kMediaType), "transparency"}}},
                 {{{overlay, "Draft"}, {overlay, nullptr}, {outputSize, "na-letter"}},
                  {{outputType, "stationery"}}},
             }) {
            Host host;
            DataModel model(StatePrinter, &host);
            // Recording starts ahead of "before", so those choices are in the history as well. The
            // single undo below must stop short of them.
            model.services.RecordTransactions();
            Choose(model, before);
            std::string const text = GetText(model);
            if (isMassSet) {
                MassSet massSet(model.services);
                Choose(model, undone);
                massSet.Close();
            } else {
                // Held until the closing brace, so that two choices, such as the output size and
                // the application size in the second case, are one step. It has to end before the
                // undo.
                TransactionRef const transaction = model.services.GetOpenTransactionRef();
                Choose(model, undone);
            }
            // Without a visible change, the comparison after the undo would hold even if undo did
            // nothing.
            EXPECT_NE(GetText(model), text);
            model.services.UndoLastTransaction();
            EXPECT_EQ(GetText(model), text)
                << undone.front().setting.GetDumpDisplayString(true).ToUtf8() << isMassSet;
        }
}

TEST(Undo, BringsBackWhatALoadHasReplaced) {
    FeatureIdWithContext const type = Path(kOutput, kMediaCollection, kMediaType);
    Host host;
    DataModel model(StatePrinter, &host), other(StatePrinter, &host);
    // Export and import go through translators made with the same arguments, so both cover the
    // same features.
    auto const getTranslator = [](DataModel& each) {
        return each.services.GetAttributeBytesListTranslator(FPE_ALL_FEATURES, IOECONTEXT_INCLUSIVE,
                                                             IOEFE_INCLUSIVE);
    };
    Choose(model, {{type, "cardstock"}});
    Choose(other, {{type, "cardstock-glossy"}});  // the type before was the same
    std::string const text = GetText(model);
    // Only now, so that the import is the one thing to undo. The choice of "cardstock" belongs to
    // the state that has to come back.
    model.services.RecordTransactions();
    getTranslator(model)->ImportSettings(getTranslator(other)->ExportSettings(),
                                         E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
    EXPECT_NE(GetText(model), text);
    model.services.UndoLastTransaction();
    EXPECT_EQ(GetText(model), text);
}

// Handlers answer that, too. The user hasn't asked for it, so it is no change of its own.
TEST(Undo, TakesBackWhatHasPutAChangeInOrder) {
    struct Case {
        Choice choice;
        std::function<void(DataModel&)> putInOrder;
    };
    for (auto const& [choice, putInOrder] : std::vector<Case>{
             {{Path(kFrontCover, kMediaCollection, FeatureNamed("media-key")), "Draft"},
              [](DataModel& model) {
                  model.services.ExecuteCapabilitiesValidationOnCurrentSettings(
                      ENFORCE_REQUIRED_FEATURES_BY_NOTIFICATION);
              }},
             {{Path(FeatureNamed("kdrv-cover-options")), "cover-front-only"},
              [](DataModel& model) {
                  model.services.GetSpecialPagesServices().MakePrintInstructionAdjustments();
              }},
         })
        for (bool const isRecorded : {true, false}) {
            Host host;
            DataModel model(StatePrinter, &host);
            std::string const before = GetText(model);
            if (isRecorded) model.services.RecordTransactions();
            Choose(model, {choice});
            std::string const chosen = GetText(model);
            // A second call in the recorded case. It must keep the history, for the undo below
            // still has to reach the choice.
            model.services.RecordTransactions();
            putInOrder(model);
            EXPECT_NE(GetText(model), chosen) << choice.value;
            EXPECT_EQ(model.services.CanUndo(), isRecorded) << choice.value;
            if (!isRecorded) continue;
            // One undo takes back both the choice and what answered it: the text must be that from
            // before the choice, not the one in "chosen".
            model.services.UndoLastTransaction();
            EXPECT_EQ(GetText(model), before) << choice.value;
        }
}

TEST(Undo, WorksAfterWhoHeardOfAMassSetHasOpenedAnother) {
    Host host;
    DataModel model(StatePrinter, &host);
    model.services.RecordTransactions();
    Choose(model, {{Path(kMediaCollection, kMediaType), "transparency"}});
    // Declared ahead of the observer and of the outer mass set, as the handler fills it by
    // reference and it has to outlast both.
    std::optional<MassSet> inner;
    TestObserver button;
    button.answer = [&] {
        // Later events find it filled and leave it alone. Without the check, emplace would destroy
        // the mass set that is still open and begin another.
        if (!inner) inner.emplace(model.services);
    };
    model.services.RegisterObserver(button, EVENT_SETTINGS_UNDO_STATE_CHANGED,
                                    OBSERVER_PRIORITY_EVENT_DEFAULT);
    MassSet outer(model.services);
    EXPECT_TRUE(inner);
    // The outer one closes first although the inner one is still open, so the two don't end in
    // nested order. The choice made before them must still be there to undo afterwards.
    outer.Close();
    inner->Close();
    EXPECT_TRUE(model.services.CanUndo());
}

TEST(Undo, TakesBackACancelledDialogAloneDuringAMassSet) {
    FeatureIdWithContext const type = Path(kMediaCollection, kMediaType);
    Host host;
    DataModel model(StatePrinter, &host);
    model.services.RecordTransactions();
    std::string const before = GetText(model);
    MassSet massSet(model.services);
    Choose(model, {{Path(kFrontCover, kMediaCollection, kMediaType), "cardstock"}});
    std::string const chosen = GetText(model);
    // Opened inside the mass set and after the front cover was chosen, so cancelling has to find
    // the border between the two: the cover stays, the two choices below go.
    TransactionRef dialog = model.services.GetOpenTransactionRef();
    Choose(model, {{type, "transparency"}, {Path(kOutput, kMediaCollection, kSizeOption), "na-letter"}});
    dialog.Close(false);
    EXPECT_EQ(GetText(model), chosen);
    massSet.Close();
    // Asked again once the mass set has closed, since its end must not bring back the cancelled
    // "transparency".
    EXPECT_EQ(model.services.GetOptionFeature(type).GetValue().GetAsVraxString(), CKString("stationery"));
    // The cancelled dialog leaves no step of its own, so this one undo takes back the front cover.
    model.services.UndoLastTransaction();
    EXPECT_EQ(GetText(model), before);
}

}  // namespace drv
