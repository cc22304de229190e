// All of the driver at once, as a program uses it: a described printer whose state changes, rules from its
// description, from code and from an administrator, and a user who sets up job after job. Whatever happens,
// in whatever order, the settings come to rest, no rule stays broken, one undo takes back one change, and a
// model that is saved comes back as it was.
#include <gtest/gtest.h>
#include <malloc.h>

#include <fstream>
#include <numeric>
#include <optional>
#include <random>
#include <set>

#include "constraintengine/conditions/simplecondition.h"
#include "constraintengine/stating/constraintsintegrator.h"
#include "datamodel/datamodeldll/services/hostservices.h"
#include "datamodel/namedpaper/namedpaperservices.h"
#include "datamodel/specialpages/specialpagesservices.h"
#include "datamodel/translators/attributebyteslisttranslator.h"
#include "deviceinterface/deviceinterface.h"
#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/longrun.h"
#include "drvmodel/support/paths.h"
#include "drvmodel/support/ticket.h"
#include "drvmodel/support/treetext.h"
#include "platform/files.h"
#include "platform/spooler.h"
#include "support/testdata.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kCopies = FeatureNamed("copies");
constexpr tagFeatureEnum kSides = FeatureNamed("sides");
constexpr tagFeatureEnum kColor = FeatureNamed("color-effects-type");
constexpr tagFeatureEnum kQuality = FeatureNamed("print-quality-level");
constexpr tagFeatureEnum kBooklet = FeatureNamed("kdrv-booklet");
constexpr tagFeatureEnum kJobType = FeatureNamed("kdrv-job-type");
constexpr tagFeatureEnum kBookletMaking = FeatureNamed("booklet-making");
constexpr tagFeatureEnum kFinishingsCol = FeatureNamed("finishings-col");
constexpr tagFeatureEnum kSaving = FeatureNamed("job-save-disposition");
constexpr tagFeatureEnum kSaveInfo = FeatureNamed("save-info");
constexpr tagFeatureEnum kFinishings = FeatureNamed("finishings");
constexpr tagFeatureEnum kBin = FeatureNamed("output-bin");
constexpr tagFeatureEnum kMediaType = FeatureNamed("media-type");
constexpr tagFeatureEnum kMediaColor = FeatureNamed("media-color");
constexpr tagFeatureEnum kWeight = FeatureNamed("media-weight-metric");
constexpr tagFeatureEnum kFrontCoating = FeatureNamed("media-front-coating");
constexpr tagFeatureEnum kSizeOption = FeatureNamed("kdrv-media-size-option");
constexpr tagFeatureEnum kTray = FeatureNamed("input-tray");
constexpr tagFeatureEnum kEffective = FeatureNamed("kdrv-effective-col");
constexpr tagFeatureEnum kPaperName = FeatureNamed("kdrv-media-or-media-key-name");
constexpr tagFeatureEnum kPaperDraft = FeatureNamed("kdrv-new-edit-named-paper-col");
constexpr tagFeatureEnum kUserPapers = FeatureNamed("kdrv-user-paper-col");
constexpr tagFeatureEnum kPaperList = FeatureNamed("kdrv-active-named-paper-list");
constexpr tagFeatureEnum kCoverOption = FeatureNamed("kdrv-cover-options");
constexpr tagFeatureEnum kFrontCover = FeatureNamed("cover-front");
constexpr tagFeatureEnum kBackCover = FeatureNamed("cover-back");
constexpr tagFeatureEnum kExceptions = FeatureNamed("page-overrides");
constexpr tagFeatureEnum kInserts = FeatureNamed("insert-sheet");
constexpr tagFeatureEnum kExceptionDraft = FeatureNamed("kdrv-ui-page-overrides-temp-col");
constexpr tagFeatureEnum kInsertDraft = FeatureNamed("kdrv-ui-insert-sheet-temp-col");
constexpr tagFeatureEnum kInsertCount = FeatureNamed("insert-count");
constexpr tagFeatureEnum kInstalled = FeatureNamed("installable-options-actual-col");
constexpr tagFeatureEnum kDuplexUnit = FeatureNamed("installable-duplex-unit-actual");
constexpr tagFeatureEnum kFinisher = FeatureNamed("installable-output-delivery-unit-actual");
constexpr tagFeatureEnum kRestrictedUser = FeatureNamed("kdrv-cbr-user-restricted");

// Withholds two-sided-short-edge from jane, the user that InstallPrinter writes into session.ini.
// The last of GetRules says the same, so the two have to change together. It is an array and not a
// pointer, because ProcessNotification takes its length with sizeof.
constexpr char kRestrictions[] =
    "<GetPrintContextBasedRestrictionsResponse version='2.0'><context-based-restrictions syntax='1setOf'>"
    "<value syntax='collection'><context syntax='collection'><user-name syntax='name'>jane</user-name>"
    "</context><restricted syntax='collection'><sides-supported syntax='1setOf'>"
    "<value syntax='keyword'>two-sided-short-edge</value></sides-supported></restricted></value>"
    "</context-based-restrictions></GetPrintContextBasedRestrictionsResponse>";

// Has to run before a Session is made, because Program opens the printer "Office" while it is
// being constructed.
void InstallPrinter() {
    auto const state = platform::StateFolder();
    std::filesystem::create_directories(state / "printers");
    std::filesystem::create_directories(state / "products/OFFI");
    // The product named here is also the name of the folder that takes the three files below.
    std::ofstream(state / "printers/office.ini") << "name = Office\nproduct = OFFI\naddress = 10.0.0.7\n";
    std::ofstream(state / "session.ini") << "user-name = jane\n";
    // Opening a file this way empties it first, so a line that a test has appended to settings.ini
    // is gone before the next test.
    for (char const* const file : {"product.ini", "settings.ini", "constraints.xml"})
        std::ofstream(state / "products/OFFI" / file) << ReadTestData(std::string("office/") + file);
}

// What a program brings to the driver: its knowledge of paper, rules of its own, and the printer's reply to
// who may print what.
class Program final : public ApplicationFeatureServicesBase, public DataSource, public IObserver {
public:
    // The body of a destructor runs before the members go, so the printer is closed while product,
    // which was made from it, still exists.
    ~Program() override { platform::ClosePrinter(printer); }

    PageSizeDictionary& GetPageSizeDictionary() override { return sizes_; }
    ProductData const* GetProductData() const override { return &product; }

    // The restrictions are not there from the start: they come when the model changes the default
    // of kRestrictedUser, as a real reply would come after the question.
    void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override {
        observers.RegisterObserver(*this, SETTINGS_DEFAULT, Path(kRestrictedUser), FEAT_CHANGE_VALUE_CHANGED,
                                   OBSERVER_PRIORITY_DELAYED);
    }
    void ProcessNotification(INotification const&, unsigned) override {
        // Needs the integrator that IntegrateSourceData has kept. The length leaves out the zero
        // at the end of the literal.
        integrator->ImportCBRs({kRestrictions, sizeof kRestrictions - 1});
    }
    void IntegrateSourceData(SourceDataIntegratorInterfaces& newIntegrator) override {
        // Kept beyond this call, because ProcessNotification and Session::Hear bring in more data
        // later through the same integrator.
        integrator = &newIntegrator;
        auto& capabilities = integrator->GetCapabilitiesIntegrator();
        Capabilities(*integrator)
            .Add(FeatureNamed("media"))
            .Add(kBooklet)
            .Add(kJobType, {ValueNamed(kJobType, "normal-print"), ValueNamed(kJobType, "secure-print"),
                            ValueNamed(kJobType, "saved-print")});
        Capabilities(*integrator, Path(kMediaCollection)).Add(FeatureNamed("media-key"));
        capabilities.AddUserDefinableFeature({}, FeatureNamed("media"), kMergeItems);
        for (tagFeatureEnum const pages : {kFrontCover, kBackCover, kInserts, kExceptions})
            Capabilities(*integrator, Path(pages, kMediaCollection)).Require(kMediaType).Require(kMediaColor);
        // Pages in gray need no better quality.
        ContextSet const& pages = ContextSet::AnyJobOrException();
        // When the first condition holds, the second has to hold too. The contexts take in page
        // exceptions, so an exception in gray is bound as the job is. GetRules repeats the rule
        // for the job, and Session::FindBrokenRule repeats it for the exceptions.
        integrator->GetConstraintsIntegrator().AddConstraintDefinition(MakeShared<ConstraintMkIIDefinition>(
            Condition(ConstrainableFeature(kColor, pages), EQUAL_TO,
                      ValueNamed(kColor, "monochrome-grayscale")),
            Condition(ConstrainableFeature(kQuality, pages), NOT_EQUAL_TO, ValueNamed(kQuality, "enhanced")),
            ConstraintMkIIOptions()));
    }
    void UpdateCurrentSettings(FeatureServices&) override {}

    // These three are initialised in the order in which they stand: product needs the open
    // printer, and texts needs product.
    void* const printer = platform::OpenPrinter("Office");
    ProductData product{printer};
    ProductStringLoader texts{product};
    SourceDataIntegratorInterfaces* integrator = nullptr;

private:
    PageSizeDictionary sizes_{nullptr, true};
};

// The same rules in a plain form: with one of the triggers, none of the values is allowed.
struct Rule {
    FeatureIdWithContext from;
    std::vector<std::string> triggers;
    FeatureIdWithContext to;
    std::vector<std::string> refused;
};
// A second statement of the rules, against which FindBrokenRule holds what the engine has settled.
// Values are compared as written text, hence "20" and "28" for finishings. The gray rule repeats
// the constraint of Program. The last one repeats the restriction of jane, and names both colors
// that User can choose, so that it applies with either of them.
std::vector<Rule> const& GetRules() {
    static std::vector<Rule> const rules{
        {Path(kMediaCollection, kMediaType),
         {"labels", "transparency"},
         Path(kSides),
         {"two-sided-long-edge", "two-sided-short-edge"}},
        {Path(kInstalled, kDuplexUnit),
         {"not-installed"},
         Path(kSides),
         {"two-sided-long-edge", "two-sided-short-edge"}},
        {Path(kInstalled, kFinisher), {"not-installed"}, Path(kFinishings), {"20", "28"}},
        {Path(kEffective, kMediaCollection, kSizeOption), {"iso-a3"}, Path(kBin), {"main"}},
        {Path(kColor), {"monochrome-grayscale"}, Path(kQuality), {"enhanced"}},
        {Path(kColor), {"color", "monochrome-grayscale"}, Path(kSides), {"two-sided-short-edge"}},  // jane
    };
    return rules;
}

// One run of the program.
class Session {
public:
    Session() {
        std::vector<DataSource*> sources{&device_, &program_};
        model.PopulateFromSourceData(sources, true);
        model.GetNamedPaperServices().GetNamedPaperItemList();  // reads the files of papers
        // Comes last, so that filling the model and reading the papers are not among the changes
        // that undo can take back.
        services.RecordTransactions();
    }

    // Without the paper that a dialog prepares: to open one is no change that a user takes back.
    NamedTexts GetTexts(SettingsInText which = kAllSettings) {
        return ToTexts(model.GetCurrentSettingsRef().GetListOfAttributes(), which, {kPaperDraft});
    }
    // What a state brings to another program. Named papers are kept in files of their own.
    NamedTexts GetTextsOfState() {
        return ToTexts(model.GetCurrentSettingsRef().GetListOfAttributes(), kSpecifiedOnly,
                       {kPaperDraft, kUserPapers});
    }
    ByteBuffer Save() { return model.ExportDataModelState(); }
    void Restore(ByteBuffer const& state) {
        model.ImportDataModelState(state, E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
    }
    std::string GetTicket() { return WriteTicket(services); }
    void ReadTicket(std::string const& ticket) {
        // Makes one change of the many settings in a ticket, and is closed before the caller looks
        // at the result.
        MassSet massSet(services);
        // The member of the same name hides the free function, so without the qualification this
        // would not find it.
        drv::ReadTicket(services, ticket);
        massSet.Close();
    }
    // What the printer tells of itself.
    void Hear(std::string const& document, std::vector<CKString> const& question = {}) {
        // Open until the end of the method, so the whole import belongs to a transaction of the
        // device. Undo is expected to pass over such a one and take back what the user did.
        TransactionRef const transaction = services.GetOpenDeviceTransactionRef();
        program_.integrator->ImportKsdfDocument({document.data(), document.size()}, true, question, {},
                                                E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
    }

    // Answers with the first breach in words, or with an empty string when there is none, which is
    // what Day::Expect and the tests take as kept. With labels in the job and both sides printed
    // it gives "labels with two-sided-long-edge". The page exceptions are looked through after the
    // job, for the two rules that are checked inside them.
    std::string FindBrokenRule() {
        for (auto const& [from, triggers, to, refused] : GetRules())
            for (std::string const& value : GetValues(from))
                if (std::ranges::count(triggers, value))
                    for (std::string const& target : GetValues(to))
                        if (std::ranges::count(refused, target)) return value + " with " + target;
        for (unsigned i = 0; i < services.GetListOfValues(Path(kExceptions)).GetNumItems(); ++i) {
            // Takes the first value, so there has to be one. GetValues gives exactly one for a
            // path that doesn't end in kFinishings, but may give none for that list, so don't ask
            // for finishings here.
            auto const get = [&](auto... path) {
                return GetValues(Path(kExceptions, Item{i}, path...)).front();
            };
            if (get(kColor) == "monochrome-grayscale" && get(kQuality) == "enhanced")
                return "an exception in gray with enhanced quality";
            // Both long edge and short edge begin like this, so one test covers the two.
            if (get(kMediaCollection, kMediaType) == "labels" && get(kSides).starts_with("two-sided"))
                return "an exception on both sides of labels";
        }
        return {};
    }

private:
    std::vector<std::string> GetValues(FeatureIdWithContext const& path) {
        // Finishings are a list, where each item can break a rule, while the other features in the
        // rules have a single value.
        if (path.GetFeatureId() != FeatureId(kFinishings))
            return {services.GetOptionFeature(path).GetValue().GetAsVraxString().ToUtf8()};
        std::vector<std::string> values;
        ListOfValuesRef const list = services.GetListOfValues(path);
        for (unsigned i = 0; i < list.GetNumItems(); ++i)
            values.push_back(list.GetOptionFeature(i).GetValue().GetAsVraxString().ToUtf8());
        return values;
    }

    // Stands before model and device_, because both are built from its members. It is therefore
    // also destroyed after them.
    Program program_;

public:
    DataModelManager model{DM_MODE_DOC_AND_DEVICE, {}, program_.texts, &program_, false, false};
    // Refers into model, and so has to stay below it.
    FeatureServices& services = model.GetFeatureServices();

private:
    DeviceInterface device_{"Office", "127.0.0.1",      program_.printer, DeviceInterface::kNoBidi,
                            2,        program_.product, "public"};
};

// Whoever sits in front of it. Each step answers what it was.
class User {
public:
    explicit User(unsigned seed = 0) : random_(seed) {}

    // Day::Step calls this with the number of the step, so the picks of a step don't depend on how
    // many were made before it. Without that, leaving out one step would turn the later ones into
    // different steps.
    void Decide(unsigned seed) { random_.seed(seed); }
    // The count must not be 0, since this is a remainder. The sequence of std::mt19937 is fixed by
    // the standard, so a seed stands for the same picks wherever the test runs.
    std::size_t Pick(std::size_t count) { return random_() % count; }

    std::string Change(Session& session) {
        // The cases 5 to 7 share the default, so three changes in eight go to a plain option of
        // the job.
        switch (Pick(8)) {
            case 0:
                return ChangeCovers(session);
            case 1:
                return ChangeExceptions(session);
            case 2:
                return ChangeInserts(session);
            case 3:
                return ChangePapers(session);
            case 4:
                return ChangeFinishings(session);
            default:
                return ChangeOption(session, {}, kJobOptions);
        }
    }

    void ChangeRuledOption(Session& session) {
        // Each of the four appears in GetRules, so a change here has a good chance of meeting a
        // rule. Meddler uses it for that.
        ChangeOption(session, {}, {kTypes, kSidesChoice, kColorChoice, kQualityChoice});
    }

private:
    struct Choice {
        std::vector<tagFeatureEnum> path;
        // An empty string stands for taking the setting away. A boolean is written "0" or "1".
        std::vector<char const*> values;
    };
    using Choices = std::vector<Choice>;

    // Picks a choice, then one of its values, and puts the path of the choice behind the given
    // place. With kFrontCover as the place, kTypes leads to the type of the paper of the front
    // cover; with an empty place it leads to that of the job.
    std::string ChangeOption(Session& session, FeatureIdWithContext const& place, Choices const& choices) {
        auto const& [members, values] = choices[Pick(choices.size())];
        FeatureIdWithContext path = place;
        for (tagFeatureEnum const member : members) path.PushFeature(member);
        std::string const value = values[Pick(values.size())];
        // The feature itself decides how the text is taken. An integer goes through std::stoi, so
        // its choices must be numbers, a boolean is true for "1" alone, and what is neither is set
        // as an option by name.
        auto const setting = session.services.GetFeature(path);
        if (value.empty())
            setting->SetIsSpecified(false);
        else if (auto* const integer = dynamic_cast<IntegerFeatureRef*>(setting.get()))
            integer->SetValue(std::stoi(value));
        else if (auto* const boolean = dynamic_cast<BooleanFeatureRef*>(setting.get()))
            boolean->SetValue(value == "1");
        else
            session.services.GetOptionFeature(path).SetValue(CKString(value));
        return path.GetDumpDisplayString(false).ToUtf8() + " = " + value;
    }

    std::string ChangeFinishings(Session& session) {
        auto finishings = session.services.GetListOfValues(Path(kFinishings));
        auto const size = static_cast<unsigned>(finishings.GetNumItems());
        // The last finishing is not taken away here, so a list that has an item keeps at least
        // one.
        if (size > 1 && Pick(2)) {
            auto const item = static_cast<unsigned>(Pick(size));
            finishings.DeleteItem(item);
            return "no finishing " + std::to_string(item);
        }
        // The rule about a missing finisher refuses 20 and 28 but not 3, so both outcomes come up.
        char const* const value = std::array{"3", "20", "28"}[Pick(3)];
        finishings.CreateOptionFeature().SetValue(CKString(value));
        return std::string("finishing ") + value;
    }

    std::string ChangeCovers(Session& session) {
        static Choices const option{{{kCoverOption},
                                     {"cover-none", "cover-front-only", "cover-back-only", "cover-both-same",
                                      "cover-both-different"}}};
        // One time in four special pages are deleted, of covers, exceptions and inserts alike. The
        // selection may be empty, so DeleteItems is also tried with nothing to delete.
        if (Pick(4) == 0) {
            SpecialPagesServices& pages = session.services.GetSpecialPagesServices();
            auto const selected =
                SelectSome({&pages.GetCovers(), &pages.GetExceptions(), &pages.GetInserts()});
            pages.DeleteItems(selected);
            return "no special pages " + selected.GetPagesControlString().ToUtf8();
        }
        if (Pick(2)) return ChangeOption(session, {}, option);
        // The cover may be one that the job doesn't print at the moment; its settings are changed
        // all the same.
        return ChangeOption(session, Path(Pick(2) ? kFrontCover : kBackCover), kPageOptions);
    }

    // Mostly one row, or none.
    SelectedSpecialPageItems SelectSome(std::initializer_list<ISpecialPagesSource const*> sources) {
        SpecialPagesSummaryItemList rows;
        rows.PopulateFromSpecialPages(sources);
        SelectedSpecialPageItems selected;
        // The next row is fetched before Pick decides, so the walk also moves on past rows that
        // are not chosen. Each row is taken one time in three.
        while (rows.HasMoreItems())
            if (SpecialPageSummaryItem const& row = rows.GetNextItem(); Pick(3) == 0)
                selected.AddSelectedItem(row);
        return selected;
    }

    // In a dialog, which is one change for the user.
    std::string ChangeExceptions(Session& session) {
        SpecialPagesServices& pages = session.services.GetSpecialPagesServices();
        SelectedSpecialPageItems const selected = SelectSome({&pages.GetExceptions()});
        if (selected.AreAnySelected() && Pick(4) == 0) {
            pages.DeleteItems(selected);
            return "no exception " + selected.GetPagesControlString().ToUtf8();
        }
        // Opened before the draft is filled and closed after the exceptions are made, so that a
        // single undo takes back the draft and the pages together.
        TransactionRef dialog = session.services.GetOpenTransactionRef();
        // Fills the draft at kExceptionDraft from the selected rows, or for a new exception when
        // none is selected. The change below goes to the draft, and the exceptions get it when
        // they are added or edited.
        pages.InitializeTempExceptionCollectionForAddOrEdit(selected);
        std::string const what = ChangeOption(session, Path(kExceptionDraft), kExceptionOptions);
        // The first page is 1 to 9 and the range has one to three pages, so page 11 is the
        // highest. Ranges of different steps often overlap, which puts several exceptions on the
        // same page.
        auto const from = static_cast<std::uint32_t>(1 + Pick(9));
        PageRange const range(from, from + static_cast<std::uint32_t>(Pick(3)));
        if (selected.AreAnySelected())
            pages.EditAndCreateExceptions(selected, {range}, 100);
        else
            pages.AddExceptions({range}, 100);
        dialog.Close(true);
        return "exception " + selected.GetPagesControlString().ToUtf8() + " now " +
               range.GetRange().ToUtf8() + ": " + what;
    }

    std::string ChangeInserts(Session& session) {
        SpecialPagesServices& pages = session.services.GetSpecialPagesServices();
        SelectedSpecialPageItems const selected = SelectSome({&pages.GetInserts()});
        std::string const which = "insert " + selected.GetPagesControlString().ToUtf8();
        // Without a selection there is nothing to delete or move, so the switch is left out and a
        // new insert is made. The cases 3 and 4 go on to the dialog, which then edits the selected
        // ones.
        if (selected.AreAnySelected()) switch (Pick(5)) {
                case 0:
                    pages.DeleteItems(selected);
                    return "no " + which;
                case 1:
                    // Not each selection can move, so the services are asked first. When they say
                    // no, the step changes nothing, though its words are the same.
                    if (pages.AreSelectedInsertsPromotable(selected)) pages.PromoteInserts(selected);
                    return which + " up";
                case 2:
                    if (pages.AreSelectedInsertsDemotable(selected)) pages.DemoteInserts(selected);
                    return which + " down";
                default:
                    break;
            }
        TransactionRef dialog = session.services.GetOpenTransactionRef();
        pages.InitializeTempInsertCollectionForAddOrEdit(selected);
        std::string const what = ChangeOption(session, Path(kInsertDraft), kInsertOptions);
        // From 0 to 4: unlike the pages of an exception, that of an insert may be 0.
        auto const page = static_cast<std::uint32_t>(Pick(5));
        if (selected.AreAnySelected())
            pages.EditAndCreateInserts(selected, {page}, 100);
        else
            pages.AddInserts({page}, 100);
        dialog.Close(true);
        return which + " now " + std::to_string(page) + ": " + what;
    }

    std::string ChangePapers(Session& session) {
        NamedPaperServices& papers = session.model.GetNamedPaperServices();
        NamedPaperItemList& list = papers.GetNamedPaperItemList();
        // No paper means that a new one is made. The test for an empty list has to come first,
        // because Pick can't choose among 0 items.
        NamedPaperItem* const paper =
            list.IsEmpty() || Pick(3) == 0 ? nullptr : list.GetItems()[Pick(list.GetSize())].Get();
        if (paper) {
            // Copied while the paper still exists, because the words of the step need it after
            // DeleteItem.
            std::string const name = paper->GetName().GetAsVraxString().ToUtf8();
            switch (Pick(3)) {
                case 0:
                    papers.DeleteItem(*paper);
                    return "no paper " + name;
                case 1:
                    papers.UseInJob(*paper, {});
                    return "job on " + name;
                default:
                    break;
            }
        }
        TransactionRef dialog = session.services.GetOpenTransactionRef();
        // Starts a new paper when the pointer is null, and otherwise edits the given one.
        // SaveNewEditNamedPaper has to get the same pointer again.
        papers.InitializeNewEditNamedPaper(paper);
        // With three names a paper soon gets one that another paper already has, and this case
        // must hold too.
        char const* const name = std::array{"Ash", "Birch", "Cork"}[Pick(3)];
        session.services.GetOptionFeature(Path(kPaperDraft, kPaperName)).SetValue(CKString(name));
        std::string const what = ChangeOption(session, Path(kPaperDraft), kPaperOptions);
        papers.SaveNewEditNamedPaper(paper);
        dialog.Close(true);
        return std::string("paper ") + name + ": " + what;
    }

    // The lists further down copy these choices while they are initialised, so the single choices
    // have to stay above the lists.
    static inline Choice const kTypes{{kMediaCollection, kMediaType},
                                      {"stationery", "labels", "transparency", "cardstock-glossy"}};
    static inline Choice const kEffectiveTypes{{kEffective, kMediaCollection, kMediaType},
                                               {"stationery", "labels", "cardstock-glossy"}};
    static inline Choice const kColors{{kMediaCollection, kMediaColor}, {"white", "blue", "green"}};
    static inline Choice const kTrays{{kMediaCollection, kTray}, {"automatic", "tray-1", "bypass-tray"}};
    static inline Choice const kSidesChoice{{kSides},
                                            {"one-sided", "two-sided-long-edge", "two-sided-short-edge"}};
    static inline Choice const kColorChoice{{kColor}, {"color", "monochrome-grayscale"}};
    static inline Choice const kQualityChoice{{kQuality}, {"standard", "enhanced"}};
    static inline Choices const kPaperOptions{kTypes, kColors, kEffectiveTypes};
    static inline Choices const kPageOptions{kTypes,
                                             kColors,
                                             kTrays,
                                             kEffectiveTypes,
                                             {{FeatureNamed("cover-type")}, {"print-none", "print-front"}}};
    static inline Choices const kInsertOptions{
        kTypes, kColors, kEffectiveTypes, {{kInsertCount}, {"1", "3"}}};
    static inline Choices const kExceptionOptions{kTypes,       kColors,      kEffectiveTypes,
                                                  kSidesChoice, kColorChoice, kQualityChoice};
    // More paths than the rules know, so that settings which only hang together inside the model
    // are moved as well. An empty value takes the setting away again.
    static inline Choices const kJobOptions{
        kTypes,
        kColors,
        kTrays,
        kSidesChoice,
        kColorChoice,
        kQualityChoice,
        {{kCopies}, {"1", "2", "999"}},
        {{kBin}, {"automatic", "main", ""}},
        {{kBooklet}, {"0", "1"}},
        {{kJobType}, {"normal-print", "secure-print", "saved-print"}},
        {{FeatureNamed("toner-saver")}, {"none", "standard", ""}},
        {{FeatureNamed("skip-blank-page")}, {"none", "all", ""}},
        {{FeatureNamed("job-sheets")}, {"none", "standard", ""}},
        {{FeatureNamed("hold-for-authentication")}, {"none", "user-id"}},
        {{FeatureNamed("kdrv-job-identification")}, {"print-id-banner-sheet", "print-id-first-page"}},
        {{kFinishingsCol, kBookletMaking, FeatureNamed("booklet-fold-type")},
         {"short-edge-n-sheet-convex", ""}},
        {{kSaving, kSaveInfo, FeatureNamed("save-context")}, {"public", "private", ""}},
        {{kSaving, kSaveInfo, FeatureNamed("force-color-pdl")}, {"color", "monochrome-grayscale", ""}},
        {{kPaperName}, {"Ash", "Other", ""}},
        {{kPaperList}, {"named-paper-printer", "named-paper-user"}},
        {{kMediaCollection, kWeight}, {"80", "200", ""}},
        {{kMediaCollection, kFrontCoating}, {"none", "glossy", ""}},
        {{kMediaCollection, kSizeOption}, {"iso-a4", "na-letter", "iso-a3"}},
        {{kEffective, kMediaCollection, kMediaType},
         {"stationery", "labels", "transparency", "cardstock-glossy"}},
        {{kEffective, kMediaCollection, kSizeOption}, {"iso-a4", "na-letter", "iso-a3"}},
        {{FeatureNamed("kdrv-application-col"), kMediaCollection, kSizeOption},
         {"iso-a4", "na-letter", "iso-a3"}},
    };

    std::mt19937 random_;
};

// Reports whatever the picks give: a tray is missing one time in four, and its level is 0 to 99.
// Both options are named in each report, installed or not, so a report can switch on the rules
// about the duplex unit and the finisher while the job already breaks them.
std::string DescribePrinter(User& user) {
    std::string trays, options;
    for (char const* const tray : {"tray-1", "bypass-tray"})
        if (user.Pick(4))
            trays += std::string("<value syntax='collection'><tray-name syntax='keyword'>") + tray +
                     "</tray-name><tray-level syntax='integer'>" + std::to_string(user.Pick(100)) +
                     "</tray-level></value>";
    for (auto const& [option, value] :
         {std::pair("duplex-unit", "installed"), {"output-delivery-unit", "office-finisher"}}) {
        std::string const element = std::string("installable-") + option + "-actual";
        options += "<" + element + " syntax='keyword'>" + (user.Pick(2) ? value : "not-installed") + "</" +
                   element + ">";
    }
    // When no tray was picked, the whole element is left out; the report then says nothing of
    // trays, instead of giving an empty set.
    return "<ksdf vrax-version='2.07' version='3.0'>" +
           (trays.empty() ? "" : "<input-trays-col syntax='1setOf'>" + trays + "</input-trays-col>") +
           "<installable-options-actual-col syntax='collection'>" + options +
           "</installable-options-actual-col></ksdf>";
}

class WholeDriver : public testing::Test {
protected:
    // Runs before each test, and so puts back the files that the test before may have changed.
    void SetUp() override { InstallPrinter(); }
};

// What happens to a program: its user, the printer, the next start, a file with a job ticket. Every step is a
// choice of its own, so that a run can be repeated without some of its steps.
class Day {
public:
    Day() {
        // Papers are files and outlive a Session. They have to go before the new one is made,
        // because its constructor reads them, and papers left over would make the same steps end
        // differently.
        std::filesystem::remove_all(platform::StateFolder() / "papers");  // of the last one
        session_ = std::make_unique<Session>();
    }

    // Notes the settings, lets one thing happen and checks what must hold afterwards. An exception
    // counts as a broken promise as well, so that FindFewest can look for the steps that lead to
    // it.
    void Step(unsigned choice) {
        user_.Decide(choice);
        // Taken with all settings, to compare after an undo or a cancelled dialog. The second one
        // has the specified settings alone and tells whether the step chose anything at all.
        before_ = session_->GetTexts();
        chosenBefore_ = session_->GetTexts(kSpecifiedOnly);
        // Stays if User::Change throws, since the words of the change are assigned when it
        // returns.
        what_ = "a change";
        isUndoable_ = false;
        try {
            Happen();
            CheckSettings();
        } catch (std::exception const& exception) {
            Expect(what_ + " throws", exception.what());
        }
    }
    std::string const& GetWhat() const { return what_; }
    // The first promise that wasn't kept, and how it was broken.
    std::string const& GetPromise() const { return promise_; }
    std::string const& GetFault() const { return fault_; }

private:
    void Expect(std::string const& promise, std::string const& fault) {
        // An empty fault means that the promise was kept. Later faults are dropped, because they
        // may just follow from the first.
        if (fault.empty() || !promise_.empty()) return;
        promise_ = promise;
        fault_ = fault;
    }

    void Happen() {
        // The cases 7 to 13 share the default, so half of the steps are changes by the user. Those
        // and the return to the defaults are the steps that an undo should take back.
        switch (user_.Pick(14)) {
            case 0:
                what_ = "the printer reports";
                session_->Hear(DescribePrinter(user_));
                break;
            case 1:
                what_ = "a new start";
                Restart();
                break;
            case 2:
                what_ = "a ticket is written and read";
                ReadOwnTicket();
                break;
            case 3:
                what_ = "a cancelled dialog";
                CancelDialog();
                break;
            case 4:
                what_ = "back to the defaults";
                session_->services.ProcessEvent(EventNotification(EVENT_DRIVER_DEFAULT_ALL));
                isUndoable_ = true;
                break;
            case 5:
                UseState();
                break;
            case 6:
                UseTicket();
                break;
            default:
                what_ = user_.Change(*session_);
                isUndoable_ = true;
        }
    }
    // What was written comes back later, to a job that has changed.
    void UseState() {
        // state_ and saved_ are written together, so the texts belong to the bytes. They live in
        // Day and not in the session, so a state may come back after a new start.
        if (state_.empty() || user_.Pick(2)) {
            what_ = "the state is saved";
            state_ = session_->Save();
            saved_ = session_->GetTextsOfState();
        } else {
            what_ = "the saved state comes back";
            session_->Restore(state_);
            Expect("a state comes back as it was saved", Compare(saved_, session_->GetTextsOfState()));
        }
    }
    void UseTicket() {
        // What a ticket brings isn't compared here, as it need not carry the whole state; the
        // checks after the step still apply.
        if (ticket_.empty() || user_.Pick(2)) {
            what_ = "a ticket is written";
            ticket_ = session_->GetTicket();
        } else {
            what_ = "the ticket is read";
            session_->ReadTicket(ticket_);
        }
    }
    void Restart() {
        // The new session is made and compared while the old one exists. The old one goes when the
        // pointer is replaced, which therefore comes last.
        auto next = std::make_unique<Session>();
        next->Restore(session_->Save());
        Expect("a new start finds what was saved",
               Compare(session_->GetTextsOfState(), next->GetTextsOfState()));
        session_ = std::move(next);
    }
    void ReadOwnTicket() {
        session_->ReadTicket(session_->GetTicket());  // makes one exception of those that are alike
        // The first reading may have joined exceptions, so this second ticket is the one to
        // measure by: reading it must lead to the same text again.
        std::string const ticket = session_->GetTicket();
        session_->ReadTicket(ticket);
        if (std::string const again = session_->GetTicket(); again != ticket)
            Expect("a ticket that is read is written the same", "\n" + ticket + "\n" + again);
    }
    void CancelDialog() {
        std::optional<MassSet> around;  // whoever opens it may have more to do
        if (user_.Pick(2)) around.emplace(session_->services);
        // Opened inside the mass set, if there is one. Cancelling has to give back the settings
        // although the outer one is still open.
        TransactionRef dialog = session_->services.GetOpenTransactionRef();
        for (int i = 0; i < 2; ++i) what_ += ", " + user_.Change(*session_);
        dialog.Close(false);
        // Has to be closed before the comparison, so that whatever it still does at its end is
        // seen as well.
        if (around) around->Close();
        Expect("a cancelled dialog changes nothing", Compare(before_, session_->GetTexts()));
    }
    void CheckSettings() {
        // Worked out before the checks below, which open a mass set and may undo the step.
        bool const isChanged = session_->GetTexts(kSpecifiedOnly) != chosenBefore_;
        CheckOrder();
        // One change in three is undone. A step that chose nothing is left out: undo could then
        // take back an earlier step, and before_ would be the wrong measure.
        if (!isUndoable_ || !isChanged || user_.Pick(3)) return;
        what_ += ", undone";
        if (user_.Pick(4)) {
            session_->services.UndoLastTransaction();
            Expect("undo gives back what was there", Compare(before_, session_->GetTexts()));
        } else {  // which passes over what the printer says meanwhile
            what_ += " after the printer reports";
            // The report may change settings for good, so before_ no longer tells what to expect.
            // What is checked instead is that the rules hold and the settings are at rest.
            session_->Hear(DescribePrinter(user_));
            session_->services.UndoLastTransaction();
            CheckOrder();
        }
    }
    void CheckOrder() {
        Expect("no rule is broken", session_->FindBrokenRule());
        NamedTexts const settings = session_->GetTexts();
        // An empty mass set brings no change of its own. If the settings differ after it is
        // closed, something was still waiting to be worked out when the step ended.
        MassSet(session_->services).Close();
        Expect("the settings are at rest", Compare(settings, session_->GetTexts()));
    }

    User user_;
    std::unique_ptr<Session> session_;
    NamedTexts before_, chosenBefore_, saved_;
    ByteBuffer state_;
    std::string ticket_;
    std::string what_, promise_, fault_;
    bool isUndoable_ = false;
};

using Steps = std::vector<unsigned>;
// Gives each run numbers of its own: with 80 steps, run 0 has 0 to 79 and run 2 has 160 to 239. A
// number is the seed of its step, so the runs try different things.
Steps GetSteps(int run, std::size_t count) {
    Steps steps(count);
    std::iota(steps.begin(), steps.end(), static_cast<unsigned>(count) * static_cast<unsigned>(run));
    return steps;
}

struct BrokenPromise {
    std::string promise, fault, story;
};
// Lives a whole day from the start, with a new session and no papers, and stops at the first
// broken promise. Equal steps should give an equal result, which FindFewest relies on. An empty
// promise means that all were kept.
BrokenPromise Live(Steps const& steps) {
    Day day;
    std::string story;
    for (unsigned const step : steps) {
        day.Step(step);
        story += "\n  " + std::to_string(step) + ": " + day.GetWhat();
        if (!day.GetPromise().empty()) break;
    }
    return {day.GetPromise(), day.GetFault(), story};
}

}  // namespace

TEST_F(WholeDriver, KeepsItsPromisesWhateverHappens) {
    std::set<std::string> broken;  // each promise once
    for (int run = 0; run < ChangesToTry(10); ++run) {
        Steps steps = GetSteps(run, 80);
        std::string const promise = Live(steps).promise;
        // The insertion fails for a promise that an earlier run has broken, so the long search for
        // the fewest steps is made once for each promise.
        if (promise.empty() || !broken.insert(promise).second) continue;
        // Fewer steps count as long as they break the same promise; the fault itself may read
        // differently. Hence the last run below, which gets the fault and the story that belong to
        // the steps that are left.
        steps = FindFewest(steps, [&](Steps const& fewer) { return Live(fewer).promise == promise; });
        auto const [unused, fault, story] = Live(steps);
        ADD_FAILURE() << "run " << run << ", " << promise << ":" << fault << "\nafter:" << story;
    }
}

// Their paper is that of the job, whatever the job's is then.
TEST_F(WholeDriver, SavedSettingsBringPagesWithoutPaperOfTheirOwn) {
    Session from, to;
    SpecialPagesServices& pages = from.services.GetSpecialPagesServices();
    // An empty selection prepares a new insert. Nothing is chosen in the draft, so the insert has
    // no paper of its own.
    pages.InitializeTempInsertCollectionForAddOrEdit({});
    pages.AddInserts({2}, 1);
    auto const getTranslator = [](Session& session) {
        return session.services.GetAttributeBytesListTranslator(FPE_ALL_SAVED_SETTINGS_FEATURES,
                                                                IOECONTEXT_INCLUSIVE, IOEFE_INCLUSIVE);
    };
    MassSet massSet(to.services);
    getTranslator(to)->ImportSettings(getTranslator(from)->ExportSettings(),
                                      E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
    massSet.Close();
    EXPECT_TRUE(to.services.GetListOfFeatures(Path(kInserts, Item{0})).IsSpecified());
    // The insert arrives, but its paper has to stay unspecified. If the import wrote the paper of
    // the first job into it, the insert would no longer follow the job that it comes to.
    EXPECT_FALSE(to.services.GetListOfFeatures(Path(kInserts, Item{0}, kMediaCollection)).IsSpecified());
}

// Also one that had the other cover before.
TEST_F(WholeDriver, AJobWithACoverCarriesATicket) {
    Session session;
    for (char const* const covers : {"cover-back-only", "cover-front-only", "cover-back-only"}) {
        session.services.GetOptionFeature(kCoverOption).SetValue(CKString(covers));
        // Set to false anew for each cover, so that an answer from the round before can't make the
        // check pass.
        bool hasTicket = false;
        session.services.GetBooleanFeature(FeatureNamed("kdrv-print-kpif")).GetValue(hasTicket);
        EXPECT_TRUE(hasTicket) << covers;
    }
}

// Also the usual one, in a job on other paper.
TEST_F(WholeDriver, AnyPaperCanBeChosenForAPage) {
    Session session;
    FeatureServices& services = session.services;
    SpecialPagesServices& pages = services.GetSpecialPagesServices();
    // Another type than the "stationery" that is chosen below, so that the choice really differs
    // from what the pages would take from the job.
    services.GetOptionFeature(Path(kMediaCollection, kMediaType)).SetValue(CKString("cardstock-glossy"));
    // Chooses through the effective paper, as a dialog does, while getType reads the paper of the
    // page itself. The tests thus show that the choice is carried from one to the other.
    auto const choose = [&](FeatureIdWithContext const& page) {
        FeatureIdWithContext const media({page, kEffective}, kMediaCollection);
        services.GetOptionFeature({media, kMediaType}).SetValue(CKString("stationery"));
    };
    auto const getType = [&](tagFeatureEnum list, unsigned index) {
        return services.GetOptionFeature(Path(list, Item{index}, kMediaCollection, kMediaType))
            .GetValue()
            .GetAsVraxString()
            .ToUtf8();
    };
    // The first round adds pages without a choice and the second with one, on page 2 and then on
    // page 4. Item 0 of each list is therefore the one that follows the job, and item 1 the one
    // with its own paper.
    for (bool const isChosen : {false, true}) {
        pages.InitializeTempInsertCollectionForAddOrEdit({});
        if (isChosen) choose(Path(kInsertDraft));
        pages.AddInserts({isChosen ? 4u : 2u}, 2);
        pages.InitializeTempExceptionCollectionForAddOrEdit({});
        if (isChosen) choose(Path(kExceptionDraft));
        pages.AddExceptions({isChosen ? PageRange(4, 4) : PageRange(2, 2)}, 2);
    }
    for (tagFeatureEnum const list : {kInserts, kExceptions}) {
        EXPECT_EQ(getType(list, 0), "");
        EXPECT_EQ(getType(list, 1), "stationery");
    }

    // The same by editing: the first insert is saved once without a choice, which must not give it
    // a paper, and then with one. The rows are read again each time, because the edit before may
    // have replaced the insert.
    for (bool const isChosen : {false, true}) {
        SpecialPagesSummaryItemList rows;
        rows.PopulateFromSpecialPages({&pages.GetInserts()});
        SelectedSpecialPageItems first;
        first.AddSelectedItem(rows.GetNextItem());
        pages.InitializeTempInsertCollectionForAddOrEdit(first);
        if (isChosen) choose(Path(kInsertDraft));
        pages.EditAndCreateInserts(first, {}, 2);
        EXPECT_EQ(getType(kInserts, 0), isChosen ? "stationery" : "");
    }
    // Directly on an exception in the list, without a draft or a dialog.
    choose(Path(kExceptions, Item{0}));
    EXPECT_EQ(getType(kExceptions, 0), "stationery");
}

// Part of a program that hears of each change at once, and now and then answers with one of its own.
class Meddler final : public IObserver {
public:
    Meddler(Session& session, User& user) : session_(session), user_(user) {
        // Immediate, so that Meddler is called in the middle of a change by the user, before the
        // rules have been worked out for it.
        session_.services.RegisterObserver(*this, SETTINGS_CURRENT, Path(kAnyFeature), FEAT_CHANGE_ANY,
                                           OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION);
    }
    ~Meddler() override {
        // Takes the same arguments as the registration. The session must still exist here, so a
        // Meddler has to be declared after it.
        session_.services.UnregisterObserver(*this, SETTINGS_CURRENT, Path(kAnyFeature), FEAT_CHANGE_ANY,
                                             OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION);
    }

    void ProcessNotification(INotification const&, unsigned) override {
        // Its own change is notified as well, and without the flag it would answer itself again
        // and again. The flag is asked first, so these inner calls use up no picks. Otherwise one
        // notification in ten gets an answer.
        if (isBusy_ || user_.Pick(10)) return;
        isBusy_ = true;
        user_.ChangeRuledOption(session_);
        isBusy_ = false;
    }

private:
    Session& session_;
    // The same user who makes the changes in the test, so both draw from one sequence and a seed
    // repeats the whole run.
    User& user_;
    bool isBusy_ = false;
};

TEST_F(WholeDriver, KeepsItsRulesAgainstThoseWhoMeddle) {
    for (int seed = 1; seed <= ChangesToTry(10); ++seed) {
        User user(static_cast<unsigned>(seed));
        Session session;
        Meddler const meddler(session, user);
        for (int i = 0; i < 40; ++i) {
            std::string const what = user.Change(session);
            // Ends the test at the first breach, because the steps after it would start from
            // settings that already break a rule.
            ASSERT_EQ(session.FindBrokenRule(), "") << "seed " << seed << ", step " << i << ": " << what;
        }
    }
}

TEST_F(WholeDriver, KeepsWhatThePrinterReportsWhenAUserTakesBackHisChanges) {
    User user(1);
    Session session;
    auto const getReported = [&] {
        NamedTexts const texts = session.GetTexts();
        return texts.at("input-trays-col") + texts.at("installable-options-actual-col");
    };
    for (int i = 0; i < 30; ++i) {
        session.Hear(DescribePrinter(user));
        TransactionRef dialog = session.services.GetOpenTransactionRef();
        std::string const what = user.Change(session);
        // Comes while the dialog is open, and so lies between the changes of the user. It must
        // stay whether the dialog is kept or cancelled.
        session.Hear(DescribePrinter(user));
        std::string const reported = getReported();
        dialog.Close(i % 2 == 0);
        // After a cancelled dialog this reaches for an earlier change, so the reports are also
        // tested against undoing something older than themselves.
        session.services.UndoLastTransaction();
        EXPECT_EQ(getReported(), reported) << what;
    }
}

TEST_F(WholeDriver, GivesBackWhatARuleHasTakenAwayAlsoAfterThePrinterHasReported) {
    Session session;
    auto sides = session.services.GetOptionFeature(Path(kSides));
    auto type = session.services.GetOptionFeature(Path(kMediaCollection, kMediaType));
    sides.SetValue(CKString("two-sided-long-edge"));
    // The first rule allows no printing on both sides with this type, so sides has to give way and
    // becomes one-sided. The choice of the user must be remembered for the time when the rule no
    // longer applies.
    type.SetValue(CKString("transparency"));
    EXPECT_EQ(sides.GetValue().GetValueName(), "one-sided");
    // Says nothing about sides or paper, and so must not make the model forget the choice that it
    // holds back.
    session.Hear("<ksdf><color-supported syntax='boolean'>true</color-supported></ksdf>", {"job-template"});
    type.SetValue(CKString("stationery"));
    EXPECT_EQ(sides.GetValue().GetValueName(), "two-sided-long-edge");
}

// Also a tray that its description doesn't know.
TEST_F(WholeDriver, ShowsWhatIsInThePrintersTraysWhateverIsLoaded) {
    // Added to the file that SetUp has written, and before the Session is made, so that the new
    // session finds it.
    std::ofstream(platform::StateFolder() / "products/OFFI/settings.ini", std::ios::app)
        << "input-trays-col/media-col/kdrv-media-size-option? = , iso-a4, iso-a3\n";
    Session session;
    // The tray comes with an empty paper. Its size is set below, as if somebody had loaded it.
    session.Hear(
        "<ksdf><input-trays-col syntax='1setOf'><value syntax='collection'><tray-name syntax='keyword'>"
        "tray-5</tray-name><media-col syntax='collection'/></value></input-trays-col></ksdf>");
    session.services
        .GetOptionFeature(Path(FeatureNamed("input-trays-col"), Item{0}, kMediaCollection, kSizeOption))
        .SetValue(CKString("iso-a3"));
    // The trays must also survive a ticket that the session has written itself.
    session.ReadTicket(session.GetTicket());
    std::string const trays = session.GetTexts().at("input-trays-col");
    EXPECT_NE(trays.find("tray-name=tray-5"), trays.npos) << trays;
    EXPECT_NE(trays.find("media-col={kdrv-media-size-option=iso-a3"), trays.npos) << trays;
}

// A host may run for weeks, and make a model for each document.
TEST_F(WholeDriver, GivesBackItsMemory) {
    auto const work = [] {
        for (int run = 0; run < ChangesToTry(5); ++run) Live(GetSteps(run, 15));
        // The bytes that malloc has given out and not got back, as glibc counts them. The sessions
        // are gone by then, since Live returns nothing but text.
        return mallinfo2().uordblks;
    };
    // The first round is not measured: it fills what is made once and kept, such as the rules in
    // GetRules. The two after it repeat the same steps, so what the last one adds is memory that
    // was not given back, apart from a small margin.
    work();
    std::size_t const before = work();
    EXPECT_LT(work(), before + 10'000);
}

}  // namespace drv
