// A print dialog without windows: starts a data model for a printer, changes settings, shows what follows
// from that, takes it back, and brings saved settings into a second model.
//
//   demo FOLDER                                             the changes that it knows
//   demo FOLDER media-type=transparency copies=5            changes of your own
//   demo FOLDER media=Letterhead                            also of texts, and of names that users give
//   demo FOLDER kdrv-cover-options=cover-front-only cover-front/media-col/media-color=blue   a cover
//   demo FOLDER ticket=FILE                                 also writes the settings as a job ticket
//   demo FOLDER 192.0.2.17                                  asks the printer there how it is
#include <cstdio>

#include <printerdriver/drvlink.h>

#include "host.h"

using namespace drv;

namespace {

using Text = std::string;

// GetValues, ShowAll and ShowChanges all go through this list, and match values to names by
// position. Each name in it must be one that Find knows, because its result is used there without
// a check.
std::vector<Text> shown = {"copies",
                           "sheet-collate",
                           "sides",
                           "color-effects-type",
                           "print-quality-level",
                           "media-type",
                           "media-color",
                           "kdrv-media-size-option",
                           "input-tray",
                           "output-bin",
                           "finishings"};  // and what else is changed

// Null for a name that nobody knows.
std::unique_ptr<FeatureRef> Find(FeatureServices& services, Text const& name) {
    FeatureIdWithContext path;
    // Turns a name, or a path with slashes, into ids. Text that can't be turned into ids ends
    // here, before the services are asked.
    if (!AttributeStringConverter::CreateFeatureIdWithContextFromAttributeString(CKString(name), path))
        return nullptr;
    ListOfFeaturesRef const all = services.GetFeatures();
    // A path such as cover-front/media-col/media-color needs all its elements to be found. A plain
    // name has one element and is looked up by its id.
    return path.GetElements().size() > 1 ? all.GetFeature(path) : all.GetFeature(path.GetFeatureId());
}

// Gives the value as text, and "-" for one that is unset or empty. The kind of a setting shows
// only in its dynamic type, so the casts are tried one after the other.
Text GetValue(FeatureRef const& setting) {
    if (auto const* const list = dynamic_cast<ListOfValuesRef const*>(&setting)) {
        Text values;
        for (unsigned i = 0; i < list->GetNumItems(); ++i) {
            if (i) values += ' ';
            // Calls itself for each item and puts blanks between them: items 3 and 20 become "3
            // 20". An unset item still counts, as "-".
            values += GetValue(*list->GetFeature(i));
        }
        return values.empty() ? "-" : values;
    }
    if (auto const* const option = dynamic_cast<OptionFeatureRef const*>(&setting))
        return option->IsSpecified() ? option->GetValue().GetAsVraxString().ToUtf8() : "-";
    if (auto const* const text = dynamic_cast<StringFeatureRef const*>(&setting)) {
        CKString value;
        text->GetValue(value);
        return value.IsEmpty() ? "-" : value.ToUtf8();
    }
    std::int32_t number = 0;
    auto const* const integer = dynamic_cast<IntegerFeatureRef const*>(&setting);
    // The number is used only if GetValue says that there is one; otherwise the 0 from above would
    // look like a real value. Kinds that none of the casts fit end here as "-".
    return integer && integer->GetValue(number) ? std::to_string(number) : "-";
}

// The choices of a setting; those that are off stand in brackets, and the reason comes behind them.
Text GetChoices(FeatureRef const& setting) {
    Text text;
    // The first item speaks for the whole list.
    if (auto const* const list = dynamic_cast<ListOfValuesRef const*>(&setting))
        return GetChoices(*list->GetFeature(0));
    if (auto const* const integer = dynamic_cast<IntegerFeatureRef const*>(&setting)) {
        std::int32_t lower = 0, upper = 0;
        integer->GetRangeCapabilities().GetRangeValues(lower, upper);
        // A range is given by its ends, such as "1 to 999".
        return std::to_string(lower) + " to " + std::to_string(upper);
    }
    auto const* const option = dynamic_cast<OptionFeatureRef const*>(&setting);
    // A text setting has no list of choices, so its line stays empty here.
    if (!option) return text;
    auto const choices = option->GetOptionCapabilities();
    for (std::size_t i = 0; i < choices.GetNumberOfValues(); ++i) {
        auto const& choice = choices.GetOptionWithState(i);
        Text const name = choice.GetValueId().GetAsVraxString().ToUtf8();
        // With three choices of which the second is off, this gives "a [b] c".
        text += (i ? " " : "") + (choice.GetInterpretedState().IsDisabled() ? "[" + name + "]" : name);
    }
    Text const reason = choices.GetCombinedOptionInfoButtonMsg().ToUtf8();
    return reason.empty() ? text : text + "   " + reason;
}

// A snapshot in the order of the shown names. Two of them can be compared only if no name was
// added in between.
std::vector<Text> GetValues(FeatureServices& services) {
    std::vector<Text> values;
    for (Text const& name : shown) values.push_back(GetValue(*Find(services, name)));
    return values;
}

void ShowAll(FeatureServices& services) {
    for (Text const& name : shown) {
        auto const setting = Find(services, name);
        InterpretedState const state = setting->GetCapabilities()->GetInterpretedState();
        Text choices = GetChoices(*setting);
        // Here the setting as a whole is off, so the brackets go round all its choices, including
        // those that have brackets of their own.
        if (state.IsDisabled()) choices = "[" + choices + "]   " + state.GetInfoBtnMsg().ToUtf8();
        // The widths are minimums: a longer name or value pushes the rest to the right and isn't
        // cut.
        std::printf("  %-23s %-21s %s\n", name.c_str(), GetValue(*setting).c_str(), choices.c_str());
    }
}

void ShowChanges(FeatureServices& services, std::vector<Text> const& before) {
    std::vector<Text> const now = GetValues(services);
    // Compares everything shown, not just the setting that was asked for, and so also finds what
    // constraints changed along with it. The older snapshot must have as many values as the new
    // one, or the index would run past its end.
    for (std::size_t i = 0; i < now.size(); ++i)
        if (now[i] != before[i])
            std::printf("  %-23s %s -> %s\n", shown[i].c_str(), before[i].c_str(), now[i].c_str());
}

// As the user does it: only what the printer offers can be chosen, and nothing that is off.
bool Change(FeatureServices& services, Text const& change) {
    // Splits at the first equals sign, so a value may contain others: "copies=5" gives "copies"
    // and "5". Without a sign the whole text is the name and the value is empty.
    std::size_t const end = change.find('=');
    Text const name = change.substr(0, end), value = end == Text::npos ? Text() : change.substr(end + 1);
    auto setting = Find(services, name);
    // A name can be known to the vocabulary and still not be supported by this printer. Both cases
    // get the same answer.
    if (!setting || !services.IsFeatureSupported(setting->GetFeatureIdWithContextRef())) {
        std::fprintf(stderr, "The printer has no setting \"%s\".\n", name.c_str());
        return false;
    }
    // Asked for the setting as a whole, before a list is swapped for its first item below.
    InterpretedState const state = setting->GetCapabilities()->GetInterpretedState();
    if (state.IsDisabled()) {
        std::fprintf(stderr, "\"%s\" can't be changed now. %s\n", name.c_str(),
                     state.GetInfoBtnMsg().ToUtf8().c_str());
        return false;
    }
    // The first item of a list is replaced. Else "3", which stands for no finishing, would stay beside a
    // staple.
    if (auto const* const list = dynamic_cast<ListOfValuesRef const*>(setting.get()))
        setting = list->GetFeature(0);
    if (auto* const integer = dynamic_cast<IntegerFeatureRef*>(setting.get())) {
        auto const number = WholeNumberFromText(CKString(value));
        auto const range = integer->GetRangeCapabilities().GetLargestAndSmallestRangeValues();
        // The limit is checked before the cast. 3000000000 doesn't fit into 32 bits and would turn
        // into a negative number, and the range would then be asked about the wrong value.
        if (number && *number <= 0x7fffffff && range.IsInRange(static_cast<std::int32_t>(*number))) {
            integer->SetValue(static_cast<std::int32_t>(*number));
            return true;
        }
    } else if (auto* const option = dynamic_cast<OptionFeatureRef*>(setting.get())) {
        auto const choices = option->GetOptionCapabilities();
        // The starting answer for a value that isn't among the choices: allowed if the setting
        // takes names that users give.
        bool isOffered = choices.SupportsUserDefinedValues() && !value.empty();
        for (std::size_t i = 0; i < choices.GetNumberOfValues(); ++i) {
            auto const& choice = choices.GetOptionWithState(i);
            if (choice.GetValueId().GetAsVraxString().ToUtf8() == value)
                isOffered = !choice.GetInterpretedState().IsDisabled();
        }
        if (isOffered) {
            option->SetValue(CKString(value));
            return true;
        }
    } else if (auto* const text = dynamic_cast<StringFeatureRef*>(setting.get())) {
        // Any text is accepted, also an empty one.
        text->SetValue(CKString(value));
        return true;
    }
    // Reached by numbers out of range, choices that aren't offered, and kinds of settings that
    // can't be changed here. For a list, the choices shown are those of its first item.
    std::fprintf(stderr, "\"%s\" can't be \"%s\". It can be: %s\n", name.c_str(), value.c_str(),
                 GetChoices(*setting).c_str());
    return false;
}

// Adds special pages to the job, where the printer has them, and lists them as a dialog does.
void ShowSpecialPages(FeatureServices& services) {
    FeatureId const color("color-effects-type"), media("media-col"), mediaColor("media-color");
    FeatureIdWithContext const exceptions(FeatureId("page-overrides")), inserts(FeatureId("insert-sheet"));
    // Without both kinds of pages, nothing is added or printed.
    if (!services.IsFeatureSupported(exceptions) || !services.IsFeatureSupported(inserts)) return;

    SpecialPagesServices& pages = services.GetSpecialPagesServices();
    // Empties the draft for a new insert. The order matters: the color is written to the draft,
    // and AddInserts then makes the insert from it for page 1.
    pages.InitializeTempInsertCollectionForAddOrEdit({});
    services.GetListOfFeatures(pages.GetInserts().GetDraftPath())
        .GetListOfFeatures(media)
        .GetOptionFeature(mediaColor)
        .SetValue("blue");
    pages.AddInserts({1}, 100);
    // Exceptions have a draft of their own, which goes through the same three steps. The pair
    // stands for one range, pages 2 to 4.
    pages.InitializeTempExceptionCollectionForAddOrEdit({});
    services.GetListOfFeatures(pages.GetExceptions().GetDraftPath())
        .GetOptionFeature(color)
        .SetValue("monochrome-grayscale");
    pages.AddExceptions({{2, 4}}, 100);

    std::printf("\nA blue sheet behind page 1, and pages 2 to 4 in gray\n");
    SpecialPagesSummaryItemList rows;
    rows.PopulateFromSpecialPages({&pages.GetCovers(), &pages.GetExceptions(), &pages.GetInserts()});
    while (rows.HasMoreItems()) {
        SpecialPageSummaryItem const& row = rows.GetNextItem();
        // A row only describes the page; its settings are reached through this reference.
        ListOfFeaturesRef const item = pages.GetSpecialPageFeatureRef(row);
        bool const isInsert = InsertSummaryItem::IsAnInstanceOf(row);
        std::printf("  %-24s%s\n", row.GetPagesControlString().ToUtf8().c_str(),
                    GetValue(isInsert ? item.GetListOfFeatures(media).GetOptionFeature(mediaColor)
                                      : item.GetOptionFeature(color))
                        .c_str());
    }
}

// The object identifier of the printer at an address. Also computers answer when they are asked who they are.
Text FindPrinter(Text const& address) {
    PrintingDevice::ForgetFailure(address);  // whoever starts this wants it asked now
    PrintingDevice device;
    // What kind of device it is gets asked only after it has identified itself. An empty result
    // stands both for no answer and for a device that isn't a printer.
    bool const isPrinter = device.GetIdentification(address, false, false, true, "") &&
                           (device.IsKelvoDevice() || device.IsPrinter(""));
    return isPrinter ? device.objectId.ToUtf8() : "";
}

// What the printer tells of itself. The first answer takes a moment.
void ShowStatus(Host& host, Text const& objectId) {
    constexpr char const* kConnected = "device-connection-connected-with-data";
    auto const get = [](ListOfFeaturesRef const& item, char const* name) {
        return GetValue(*item.GetFeature(FeatureId(CKString(name))));
    };
    // Taken once, before the waiting starts, and read again in each round. So it has to show
    // values that arrive later.
    ListOfFeaturesRef const all = host.services.GetFeatures();
    // There are two ways to get here: no printer was found, and then the id is empty, or one
    // answered but has no description that fits it.
    if (!host.device.IsValid()) {
        std::printf("%s, so this is what the folder says.\n",
                    objectId.empty() ? "No printer answers"
                                     : ("No description names the printer " + objectId).c_str());
        return;
    }
    std::printf("It calls itself %s, and is asked for its trays and toner.\n",
                host.device.GetModelName().ToUtf8().c_str());
    // Brings the line to the screen before a wait that can last for seconds.
    std::fflush(stdout);
    auto const isAnswered = [&] { return get(all, "kdrv-device-connection") == kConnected; };
    // The answer is looked for before each wait, so one that is already there costs no time.
    // Messages are pumped rather than slept through, so that they are handled meanwhile. 100
    // rounds of 100 milliseconds make the 10 seconds in the text below; the two must change
    // together.
    for (int i = 0; i < 100 && !isAnswered(); ++i) platform::PumpMessage(std::chrono::milliseconds(100));
    if (!isAnswered()) std::printf("It has told nothing of them for 10 seconds.\n");
    // For each list, the two settings of an item that are printed side by side. Alerts have no
    // level, so their text takes that column. The lists are printed even when the wait ended
    // without an answer.
    struct {
        char const *list, *name, *level;
    } const parts[] = {{"input-trays-col", "tray-name", "tray-level"},
                       {"colorant-housing-col", "colorant", "colorant-level"},
                       {"alert-status-col", "alert-severity-level", "alert-text-detailed"}};
    for (auto const& part : parts) {
        auto const items = all.GetListOfValues(FeatureId(CKString(part.list)));
        for (unsigned i = 0; i < items.GetNumItems(); ++i)
            std::printf("  %-24s%s\n", get(items.GetListOfFeatures(i), part.name).c_str(),
                        get(items.GetListOfFeatures(i), part.level).c_str());
    }
}

}  // namespace

// The try covers the whole function, so an exception from starting a model also ends in the
// handler at the bottom.
int main(int argc, char** argv) try {
    // Without an argument the path is empty, which the check below has to turn away.
    std::filesystem::path const folder(argc > 1 ? argv[1] : "");
    if (!ProductData(folder).IsInitialized()) {
        std::fprintf(stderr,
                     "usage: demo FOLDER [ADDRESS] [SETTING=VALUE...] [ticket=FILE]\nFOLDER must describe a "
                     "printer.\n");
        return 2;
    }
    // With only a folder, argc is 2 and the range is empty. Without one it would run backwards, so
    // this must stay behind the return above.
    std::vector<Text> changes(argv + 2, argv + argc);
    Text address;
    Text ticket;  // the file for it
    // Sorts the arguments while it removes them: "ticket=" names the file, and anything without an
    // equals sign is the address. Only changes remain. If either is given twice, the last one
    // counts.
    std::erase_if(changes, [&](Text const& argument) {
        bool const isTicket = argument.starts_with("ticket="), isAddress = argument.find('=') == Text::npos;
        if (isTicket) ticket = argument.substr(argument.find('=') + 1);
        if (isAddress) address = argument;
        return isTicket || isAddress;
    });
    // Also applies when just an address or a ticket was given.
    if (changes.empty()) changes = {"sides=two-sided-long-edge", "copies=3", "media-type=transparency"};

    bool const isAsked = !address.empty();
    Text const objectId = isAsked ? FindPrinter(address) : "";
    // The host gets the address only if a printer answered there. Otherwise it starts from the
    // folder alone.
    Host host(folder, objectId.empty() ? "" : address);
    // Must come before the changes, or there would be nothing to undo later.
    host.services.RecordTransactions();
    for (Text const& change : changes) {
        Text const name = change.substr(0, change.find('='));
        // The list grows only here, before the first snapshot. Unknown names are left out, since
        // GetValues couldn't handle them; Change reports them later. Names already present aren't
        // added twice.
        if (Find(host.services, name) && std::ranges::find(shown, name) == shown.end()) shown.push_back(name);
    }
    std::printf("%s\n", host.product.GetModelName().ToUtf8().c_str());
    if (isAsked) ShowStatus(host, objectId);
    ShowAll(host.services);
    for (Text const& change : changes) {
        std::vector<Text> const before = GetValues(host.services);
        // The first change that is refused ends the program, so neither the ticket nor the undo
        // comes about.
        if (!Change(host.services, change)) return 1;
        std::printf("\n%s\n", change.c_str());
        ShowChanges(host.services, before);
    }
    std::printf("\nNow\n");
    ShowAll(host.services);

    // Before the undo, so the ticket contains all the changes.
    if (!ticket.empty())
        host.services.GetKpifTranslator(FPE_KPIF_FILE_FEATURES)
            ->ExportFile(CKString(ticket), AttributeTranslatorForXml::E_RAW_XML_OUTPUT, true);

    // The saved state and the values must both be taken before the undo. The values serve twice:
    // to show what the undo changed, and to check the second model at the end.
    ByteBuffer const saved = host.model.ExportDataModelState();
    std::vector<Text> const before = GetValues(host.services);
    host.services.UndoLastTransaction();
    std::printf("\nundo\n");
    ShowChanges(host.services, before);
    // Comes after saving, so these pages don't reach the second model.
    ShowSpecialPages(host.services);

    Host other(folder);
    other.model.ImportDataModelState(saved, E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
    // Compares the names in the shown list, now read from the second model. Settings outside it
    // aren't looked at.
    std::printf("\nA second model with what was saved before that %s.\n",
                GetValues(other.services) == before ? "has the same settings" : "has other settings");
} catch (std::exception const& failure) {
    // The exit code is 1 here, as for a refused change; 2 stands for a folder that doesn't
    // describe a printer.
    std::fprintf(stderr, "%s\n", failure.what());
    return 1;
}
