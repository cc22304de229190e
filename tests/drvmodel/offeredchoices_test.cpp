// What a user chooses stays chosen. Random users sit before described printers and choose only what a dialog
// offers. After each choice, nothing takes it away that he didn't do: no validation, no restart, no preset
// and no ticket. Undo, a cancelled dialog and a reset give back exactly what was.
//
// A run that fails is shortened to the choices that matter.
#include <gtest/gtest.h>

#include <map>
#include <numeric>
#include <random>
#include <set>
#include <sstream>

#include "datamodel/datamodeldll/services/hostservices.h"
#include "datamodel/namedpaper/namedpaperservices.h"
#include "datamodel/specialpages/specialpagesservices.h"
#include "datamodel/translators/attributebyteslisttranslator.h"
#include "datamodel/translators/filters/attributefilterfactory.h"
#include "deviceinterface/deviceinterface.h"
#include "drvmodel/support/fullprinter.h"
#include "drvmodel/support/longrun.h"
#include "drvmodel/support/ticket.h"
#include "drvmodel/support/treetext.h"
#include "support/testdata.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kFrontCover = FeatureNamed("cover-front");
constexpr tagFeatureEnum kBackCover = FeatureNamed("cover-back");
constexpr tagFeatureEnum kExceptions = FeatureNamed("page-overrides");
constexpr tagFeatureEnum kInserts = FeatureNamed("insert-sheet");
constexpr tagFeatureEnum kEffective = FeatureNamed("kdrv-effective-col");
constexpr tagFeatureEnum kApplication = FeatureNamed("kdrv-application-col");
constexpr tagFeatureEnum kMediaType = FeatureNamed("media-type");
constexpr tagFeatureEnum kMediaSize = FeatureNamed("media-size");
constexpr tagFeatureEnum kSizeOption = FeatureNamed("kdrv-media-size-option");
constexpr tagFeatureEnum kOverlay = FeatureNamed("image-overlay");
constexpr tagFeatureEnum kOverlayChoice = FeatureNamed("kdrv-ui-image-overlay-name");

void AddEveryPaper(SourceDataIntegratorInterfaces& integrator) {
    full::StatePaper(integrator, {});
    for (FeatureIdWithContext const& page : full::GetPages()) full::StatePaper(integrator, page);
}

void AddNamedPapers(SourceDataIntegratorInterfaces& integrator) {
    constexpr tagFeatureEnum kMedia = FeatureNamed("media");
    for (FeatureIdWithContext const& place :
         {Path(), Path(kFrontCover), Path(kBackCover), Path(kExceptions), Path(kInserts)}) {
        Capabilities(integrator, place).Add(kMedia);
        integrator.GetCapabilitiesIntegrator().AddUserDefinableFeature(place, kMedia, kMergeItems);
    }
}

struct Printer {
    char const* name;
    char const* folder;  // from the test data
    void (*extras)(SourceDataIntegratorInterfaces&);
};
void PrintTo(Printer const& printer, std::ostream* out) { *out << printer.name; }
constexpr Printer kPrinters[]{
    {"Example", "../../examples/products/EC20", nullptr},
    {"WithOverlays", "../../examples/products/EC20", full::StateOverlays},
    {"WithEveryPaper", "../../examples/products/EC20", AddEveryPaper},
    {"Office", "office", nullptr},
    {"WithNamedPapers", "office", AddNamedPapers},
};

// What dialogs prepare is no setting of the job.
std::set<tagFeatureEnum> const kDrafts{FeatureNamed("kdrv-new-edit-named-paper-col"),
                                       FeatureNamed("kdrv-ui-page-overrides-temp-col"),
                                       FeatureNamed("kdrv-ui-insert-sheet-temp-col")};

// One start of a program that prints.
class Session {
public:
    explicit Session(Printer const& printer) : product_(GetTestDataPath(printer.folder)) {
        if (printer.extras) extras_.integrate = printer.extras;
        std::vector<DataSource*> sources{&device_, &extras_};
        model_.PopulateFromSourceData(sources, true);
        services.RecordTransactions();
    }

    NamedTexts GetTexts(SettingsInText which = kSpecifiedOnly, std::set<tagFeatureEnum> without = {}) {
        without.insert(kDrafts.begin(), kDrafts.end());
        NamedTexts texts = ToTexts(model_.GetCurrentSettingsRef().GetListOfAttributes(), which, without);
        if (which == kSpecifiedOnly)
            std::erase_if(texts, [](auto const& setting) { return setting.second == "{}"; });
        return texts;
    }
    // What the dialog offers, with what is switched off in brackets.
    NamedTexts GetOffers() {
        NamedTexts offers;
        ForEachChoice({}, [&](FeatureIdWithContext const& path, FeatureRef const& setting) {
            std::string& text = offers[ToText(path)];
            if (auto const* const option = dynamic_cast<OptionFeatureRef const*>(&setting)) {
                OptionCapability const choices = option->GetOptionCapabilities();
                for (std::size_t i = 0; i < choices.GetNumberOfValues(); ++i) {
                    OptionWithState const& choice = choices.GetOptionWithState(i);
                    std::string const name = choice.GetValueId().GetAsVraxString().ToUtf8();
                    text += choice.GetInterpretedState().IsDisabled() ? " [" + name + "]" : " " + name;
                }
            } else if (auto const* const integer = dynamic_cast<IntegerFeatureRef const*>(&setting)) {
                auto const range = integer->GetRangeCapabilities().GetLargestAndSmallestRangeValues();
                text = std::to_string(range.GetLowerBound()) + " to " + std::to_string(range.GetUpperBound());
            }
        });
        return offers;
    }

    ByteBuffer Save() { return model_.ExportDataModelState(); }
    void Restore(ByteBuffer const& state) {
        model_.ImportDataModelState(state, E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
    }
    AttributeBytesRawList SavePreset() { return GetPresetTranslator()->ExportSettings(); }
    void LoadPreset(AttributeBytesRawList const& preset) {
        MassSet massSet(services);
        GetPresetTranslator()->ImportSettings(preset, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
        services.ProcessEvent(EventNotification(EVENT_POST_IMPORT_SAVED_SETTINGS_PRE_NOTIFICATION));
        massSet.Close();
    }
    NamedTexts GetTicketLines() {  // each with how often it is there
        std::istringstream ticket(WriteTicket(services));
        std::map<std::string, int> counts;
        for (std::string line; std::getline(ticket, line);) ++counts[line];
        NamedTexts lines;
        for (auto const& [line, count] : counts) lines[line] = std::to_string(count);
        return lines;
    }
    void Validate() {
        services.ExecuteCapabilitiesValidationOnCurrentSettings(ENFORCE_REQUIRED_FEATURES_BY_NOTIFICATION);
    }
    void Reset() { services.ProcessEvent(EventNotification(EVENT_DRIVER_DEFAULT_ALL)); }

    // Every setting with a plain value that a dialog has in that place, and that presets hold.
    template <class Visit>
    void ForEachChoice(FeatureIdWithContext const& place, Visit const& visit) {
        auto const filter = CreateAttributeFilter(model_.GetCurrentSettingsRef().GetFeaturePolicies(),
                                                  DM_MODE_DOCUMENT, FPE_SAVED_SETTINGS_DOCUMENT_FEATURES,
                                                  IOECONTEXT_INCLUSIVE, IOEFE_INCLUSIVE);
        ForEachChoice(*filter, services.GetListOfFeatures(place), visit);
    }

private:
    template <class Visit>
    void ForEachChoice(AttributeFilter const& filter, ListOfFeaturesRef const& collection,
                       Visit const& visit) {
        ListOfFeaturesCapability const members = collection.GetListOfFeaturesCapabilities();
        for (std::size_t i = 0; i < members.GetNumberOfFeatures(); ++i) {
            FeatureIdWithContext const path(collection.GetFeatureIdWithContextRef(), members.GetFeatureId(i));
            tagFeatureEnum const member = members.GetFeatureId(i).GetFeatureEnum();
            // Covers have a dialog of their own, paper sizes a list of names.
            if (member == kFrontCover || member == kBackCover || member == kApplication ||
                member == kMediaSize || member == kOverlay || member == FeatureNamed("kdrv-prev_media-type"))
                continue;
            if (!filter.IsSettingIncludedOnExport(path) && member != kOverlayChoice) continue;
            // Dialogs choose sizes and types there; the rest of the paper stands in "media-col".
            if (collection.GetFeatureIdWithContextRef().Contains(FeatureId(kEffective)) &&
                member != kMediaCollection && member != kSizeOption && member != kMediaType)
                continue;
            auto const setting = services.GetFeature(path);
            if (setting->GetCapabilities()->IsReadOnly()) continue;
            if (setting->GetFeatureRefType() == FEATURE_REF_LIST_OF_FEATURES)
                ForEachChoice(filter, static_cast<ListOfFeaturesRef const&>(*setting), visit);
            else if (setting->GetFeatureRefType() != FEATURE_REF_LIST_OF_VALUES)
                visit(path, *setting);
        }
    }
    std::unique_ptr<AttributeBytesListTranslator> GetPresetTranslator() {
        return services.GetAttributeBytesListTranslator(FPE_SAVED_SETTINGS_DOCUMENT_FEATURES,
                                                        IOECONTEXT_INCLUSIVE, IOEFE_INCLUSIVE);
    }

    struct Host final : ApplicationFeatureServicesBase {
        Host() {
            sizes.AddCustomSize("Strip", Dimension(160, kMillimetre), Dimension(320, kMillimetre),
                                kMillimetres, 0);
        }
        PageSizeDictionary& GetPageSizeDictionary() override { return sizes; }
        PageSizeDictionary sizes{nullptr, true};
    };
    ProductData product_;
    ProductStringLoader const texts_{product_};
    Host host_;
    TestPrinter extras_;
    DataModelManager model_{DM_MODE_DOCUMENT, {}, texts_, &host_, false, false};

public:
    FeatureServices& services = model_.GetFeatureServices();

private:
    DeviceInterface device_{"Choices", "", nullptr, DeviceInterface::kNoBidi, 0, product_, ""};
};

// Answers each time what he did, and whether it holds.
class User {
public:
    explicit User(unsigned seed) : random_(seed) {}
    std::size_t Pick(std::size_t count) { return random_() % count; }

    std::string Choose(Session& session) {
        wanted_ = {};
        switch (Pick(10)) {
            case 0:
                return ChooseFinishing(session);
            case 1:
                return ChooseForPages(session, kExceptions);
            case 2:
                return ChooseForPages(session, kInserts);
            case 3:
                return ChooseForCover(session, Pick(2) ? kFrontCover : kBackCover);
            default:
                return ChooseIn(session, {});
        }
    }
    // What has become of his last choice, if that is something else.
    std::string FindLostChoice(Session& session) const {
        if (wanted_.empty()) return {};
        std::string const now = GetValue(*session.services.GetFeature(wantedPath_));
        return now == wanted_ ? "" : wanted_ + " became " + now;
    }

private:
    static std::string GetValue(FeatureRef const& setting) {
        if (!setting.IsSpecified()) return "nothing";
        if (auto const* const option = dynamic_cast<OptionFeatureRef const*>(&setting))
            return option->GetValue().GetAsVraxString().ToUtf8();
        std::int32_t number = 0;
        if (auto const* const integer = dynamic_cast<IntegerFeatureRef const*>(&setting))
            integer->GetValue(number);
        return std::to_string(number);
    }

    // Sets one of the settings in that place to something that is offered for it and that it isn't.
    std::string ChooseIn(Session& session, FeatureIdWithContext const& place) {
        std::vector<FeatureIdWithContext> paths;
        session.ForEachChoice(place, [&](auto const& path, FeatureRef const& setting) {
            if (dynamic_cast<OptionFeatureRef const*>(&setting) ||
                dynamic_cast<IntegerFeatureRef const*>(&setting))
                paths.push_back(path);
        });
        if (paths.empty()) return "nothing to choose in " + ToText(place);
        FeatureIdWithContext const path = paths[Pick(paths.size())];
        auto const setting = session.services.GetFeature(path);
        if (auto* const integer = dynamic_cast<IntegerFeatureRef*>(setting.get())) {
            RangeOfInteger const range = integer->GetRangeCapabilities().GetLargestAndSmallestRangeValues();
            integer->SetValue(range.GetLowerBound() + std::int32_t(Pick(3)));
        } else {
            auto& option = static_cast<OptionFeatureRef&>(*setting);
            OptionCapability const choices = option.GetOptionCapabilities();
            std::vector<ValueId> values;
            for (std::size_t i = 0; i < choices.GetNumberOfValues(); ++i)
                if (OptionWithState const& choice = choices.GetOptionWithState(i);
                    !choice.GetInterpretedState().IsDisabled() && !(choice.GetValueId() == option.GetValue()))
                    values.push_back(choice.GetValueId());
            if (values.empty()) return "nothing else to choose for " + ToText(path);
            ValueId const value = values[Pick(values.size())];
            option.SetValue(value);
            wantedPath_ = path;
            wanted_ = value.GetAsVraxString().ToUtf8();
        }
        return ToText(path) + " = " + GetValue(*setting);
    }

    // In a dialog that switches it on.
    std::string ChooseForCover(Session& session, tagFeatureEnum cover) {
        if (session.services.GetListOfFeatures(cover).IsSpecified()) return ChooseIn(session, Path(cover));
        auto const* const option = cover == kFrontCover ? "cover-front-only" : "cover-back-only";
        session.services.GetOptionFeature(FeatureNamed("kdrv-cover-options")).SetValue(CKString(option));
        return option;
    }

    std::string ChooseFinishing(Session& session) {
        ListOfValuesRef finishings = session.services.GetListOfValues(Path(FeatureNamed("finishings")));
        std::size_t const count = finishings.GetNumItems();
        if (count > 1) {
            finishings.DeleteItem(unsigned(Pick(count)));
            return "one finishing less";
        }
        OptionFeatureRef finishing = finishings.CreateOptionFeature();
        OptionCapability const choices = finishing.GetOptionCapabilities();
        finishing.SetValue(choices.GetOptionWithState(Pick(choices.GetNumberOfValues())).GetValueId());
        return "finishing " + GetValue(finishing);
    }

    // In the dialog for a new one, or for those that the job has.
    std::string ChooseForPages(Session& session, tagFeatureEnum list) {
        SpecialPagesServices& pages = session.services.GetSpecialPagesServices();
        bool const areExceptions = list == kExceptions;
        SpecialPagesSummaryItemList rows;
        if (Pick(2)) {
            if (areExceptions)
                rows.PopulateFromSpecialPages({&pages.GetExceptions()});
            else
                rows.PopulateFromSpecialPages({&pages.GetInserts()});
        }
        SelectedSpecialPageItems selected;
        while (rows.HasMoreItems()) selected.AddSelectedItem(rows.GetNextItem());
        auto const page = std::uint32_t(1 + Pick(9));
        std::string what = selected.AreAnySelected() ? "all" : "new on page " + std::to_string(page);
        TransactionRef dialog = session.services.GetOpenTransactionRef();
        if (areExceptions) {
            pages.InitializeTempExceptionCollectionForAddOrEdit(selected);
            what = "exceptions, " + what + ": " + ChooseIn(session, pages.GetExceptions().GetDraftPath());
            if (selected.AreAnySelected())
                pages.EditAndCreateExceptions(selected, {}, 100);
            else
                pages.AddExceptions({{page, page + 1}}, 100);
        } else {
            pages.InitializeTempInsertCollectionForAddOrEdit(selected);
            what = "inserts, " + what + ": " + ChooseIn(session, pages.GetInserts().GetDraftPath());
            if (selected.AreAnySelected())
                pages.EditAndCreateInserts(selected, {}, 100);
            else
                pages.AddInserts({page}, 100);
        }
        dialog.Close(true);
        wanted_ = {};  // it was chosen for the draft
        return what;
    }

    std::mt19937 random_;
    FeatureIdWithContext wantedPath_;
    std::string wanted_;
};

// What follows the paper size of the document, which presets leave alone.
std::set<tagFeatureEnum> const kSizes{kApplication, kMediaSize, kSizeOption,
                                      FeatureNamed("kdrv-media-size-units"),
                                      FeatureNamed("kdrv-last-ui-app-media-size-option")};

class Day {
public:
    explicit Day(Printer const& printer) : printer_(printer), session_(std::make_unique<Session>(printer)) {}

    void Step(unsigned seed) {
        User user(seed);
        NamedTexts const before = session_->GetTexts(kAllSettings);
        what = "a choice";
        try {
            what = user.Choose(*session_);
            Expect("a choice that was offered stands", user.FindLostChoice(*session_));
            CheckCopies(user);
            NamedTexts const chosen = session_->GetTexts();
            session_->Validate();
            Expect("a validation changes nothing", Compare(chosen, session_->GetTexts()));
            if (session_->GetTexts(kAllSettings) == before || user.Pick(3)) return;
            what += ", undone";
            session_->services.UndoLastTransaction();
            Expect("undo gives back what was there", Compare(before, session_->GetTexts(kAllSettings)));
            if (user.Pick(2)) return;
            what += ", and a cancelled dialog";
            NamedTexts const undone = session_->GetTexts(kAllSettings);
            TransactionRef dialog = session_->services.GetOpenTransactionRef();
            for (int i = 0; i < 2; ++i) what += ", " + user.Choose(*session_);
            dialog.Close(false);
            Expect("a cancelled dialog changes nothing", Compare(undone, session_->GetTexts(kAllSettings)));
        } catch (std::exception const& exception) {
            Expect("nothing throws", exception.what());
        }
    }

    std::string what;   // has happened last
    NamedTexts broken;  // promises, and how each was broken first

private:
    void Expect(std::string const& text, std::string const& how) {
        if (!how.empty()) broken.emplace(text, how);
    }
    void CheckCopies(User& user) {
        NamedTexts const texts = session_->GetTexts();
        NamedTexts const ticket = session_->GetTicketLines();
        auto next = std::make_unique<Session>(printer_);
        NamedTexts const fresh = next->GetTexts();
        next->Restore(session_->Save());
        Expect("a new start finds all settings", Compare(texts, next->GetTexts()));
        Expect("a new start offers the same", Compare(session_->GetOffers(), next->GetOffers()));
        Expect("a new start writes the same ticket", Compare(ticket, next->GetTicketLines()));
        next->Reset();
        Expect("a reset gives what a fresh model has", Compare(fresh, next->GetTexts()));

        Session other(printer_), reader(printer_);
        std::string choices;
        for (int i = 0; i < 2; ++i) choices += "\nafter " + user.Choose(other);
        other.LoadPreset(session_->SavePreset());
        if (std::string const lost =
                Compare(session_->GetTexts(kSpecifiedOnly, kSizes), other.GetTexts(kSpecifiedOnly, kSizes));
            !lost.empty())
            Expect("a preset wins with all that it holds", lost + choices);
        // A ticket can't say that the pages have sizes of their own.
        if (std::ranges::any_of(texts, [](auto const& setting) {
                return setting.second.find("Mixed_Sizes") != std::string::npos;
            }))
            return;
        ReadTicket(reader.services, WriteTicket(session_->services));
        Expect("a ticket that a fresh model reads gives the same one",
               Compare(ticket, reader.GetTicketLines()));
    }

    Printer const& printer_;
    std::unique_ptr<Session> session_;
};

using Steps = std::vector<unsigned>;

struct Outcome {
    NamedTexts broken;
    std::string story;
};
Outcome Live(Printer const& printer, Steps const& steps) {
    Day day(printer);
    std::string story;
    for (unsigned const step : steps) {
        day.Step(step);
        story += "\n  " + std::to_string(step) + ": " + day.what;
    }
    return {day.broken, story};
}

}  // namespace

class OfferedChoices : public testing::TestWithParam<Printer> {};
INSTANTIATE_TEST_SUITE_P(Printers, OfferedChoices, testing::ValuesIn(kPrinters),
                         [](auto const& test) { return std::string(test.param.name); });

TEST_P(OfferedChoices, StayWhateverHappens) {
    Printer const& printer = GetParam();
    std::set<std::string> broken;  // each promise once
    for (int run = 0; run < ChangesToTry(10); ++run) {
        Steps steps(15);
        std::iota(steps.begin(), steps.end(), unsigned(steps.size()) * unsigned(run));
        for (auto const& [promise, unused] : Live(printer, steps).broken) {
            if (!broken.insert(promise).second) continue;
            Steps const fewest = FindFewest(
                steps, [&](Steps const& fewer) { return Live(printer, fewer).broken.contains(promise); });
            Outcome const outcome = Live(printer, fewest);
            ADD_FAILURE() << promise << ":" << outcome.broken.at(promise) << "\nafter:" << outcome.story;
        }
    }
}

}  // namespace drv
