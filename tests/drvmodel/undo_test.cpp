// Undo in a whole model. Many settings follow from others: an undo brings back all of them as they stood, and
// those who keep them consistent must not take that for a new choice.
#include <gtest/gtest.h>

#include "drvmodel/support/fullprinter.h"
#include "drvmodel/support/treetext.h"

namespace drv {

using namespace full;

namespace {

struct Choice {
    FeatureIdWithContext setting;
    char const* value;  // none: unspecified
};

void Choose(DataModel& model, std::vector<Choice> const& choices) {
    for (auto const& [setting, value] : choices) {
        OptionFeatureRef option = model.services.GetOptionFeature(setting);
        if (value)
            option.SetValue(CKString(value));
        else
            option.SetIsSpecified(false);
    }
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
    struct Case {
        std::vector<Choice> before, undone;
    };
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
            auto const getText = [&] {
                return ToText(model.manager.GetCurrentSettingsRef().GetListOfAttributes());
            };
            model.services.RecordTransactions();
            Choose(model, before);
            std::string const text = getText();
            if (isMassSet) {
                MassSet massSet(model.services);
                Choose(model, undone);
                massSet.Close();
            } else {
                TransactionRef const transaction = model.services.GetOpenTransactionRef();
                Choose(model, undone);
            }
            EXPECT_NE(getText(), text);
            model.services.UndoLastTransaction();
            EXPECT_EQ(getText(), text)
                << undone.front().setting.GetDumpDisplayString(true).ToUtf8() << isMassSet;
        }
}

}  // namespace drv
