// Job tickets: what they hold, and which jobs carry one.
#include <fstream>

#include "datamodel/specialpages/specialpagesservices.h"
#include "datamodel/translators/attributebyteslisttranslator.h"
#include "datamodel/translators/xml/kpifparseexception.h"
#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/settingstree.h"
#include "drvmodel/support/ticket.h"
#include "support/testdata.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kExceptions = FeatureNamed("page-overrides");
constexpr tagFeatureEnum kExceptionDraft = FeatureNamed("kdrv-ui-page-overrides-temp-col");
constexpr tagFeatureEnum kInsertDraft = FeatureNamed("kdrv-ui-insert-sheet-temp-col");
constexpr tagFeatureEnum kQuantity = FeatureNamed("insert-count");
constexpr tagFeatureEnum kFront = FeatureNamed("cover-front");
constexpr tagFeatureEnum kBack = FeatureNamed("cover-back");
constexpr tagFeatureEnum kCovers = FeatureNamed("kdrv-cover-options");
constexpr tagFeatureEnum kClientDefaults = FeatureNamed("client-default-attributes-col");
constexpr tagFeatureEnum kOverlay = FeatureNamed("image-overlay");
constexpr tagFeatureEnum kMerging = FeatureNamed("overlay-merge-method");
constexpr tagFeatureEnum kTicket = FeatureNamed("kdrv-print-kpif");
constexpr tagFeatureEnum kUserName = FeatureNamed("requesting-user-name");
constexpr tagFeatureEnum kHold = FeatureNamed("hold-for-authentication");
constexpr tagValueEnum kHoldForUser = ValueNamed(kHold, "user-id"), kNoHold = ValueNamed(kHold, "none");
constexpr tagFeatureEnum kOrderCount = FeatureNamed("media-order-count");

// The settings of the job come first, then the members of each collection under the path of that
// collection. A member is supported only where it is added, so paper weight has a place in
// media-col, the covers, the exceptions and the inserts, but not at the top level.
void StatePrinter(SourceDataIntegratorInterfaces& integrator) {
    Capabilities(integrator)
        .Add(kCopies, RangeOfInteger(1, 99))
        .Add(kSides, {ValueNamed(kSides, "one-sided"), kTwoSided})
        .Add(kFinishings, {kStaple, kPunch})
        .Add(kJobName)
        .Add(kMediaCollection)
        .Add(kExceptions)
        .Add(kInserts)
        .Add(kFront)
        .Add(kBack)
        .Add(kOverlay)
        .Add(kUserName)
        .Add(kHold, {kHoldForUser, kNoHold});
    // With "none" as the default, a job that is held for a user differs from an untouched one.
    integrator.GetDefaultSettings().GetOptionFeature(FeatureId(kHold)).SetValue(ValueId(kNoHold));
    Capabilities(integrator, Path(kMediaCollection))
        .Add(kMediaWeight, RangeOfInteger(1, 400))
        .Add(kOrderCount, RangeOfInteger(1, 9));
    Capabilities(integrator, Path(kExceptions)).Add(kPages).Add(kMediaCollection).Add(kSides);
    Capabilities(integrator, Path(kInserts)).Add(kAfterPage).Add(kQuantity).Add(kMediaCollection);
    for (tagFeatureEnum const cover : {kFront, kBack})
        Capabilities(integrator, Path(cover)).Add(kMediaCollection);
}

// A host whose product takes these settings from tickets.
struct DescribedProduct final : ApplicationFeatureServicesBase {
    // DRV_ROOT must be set, because a path cannot be made from the null pointer that getenv
    // returns otherwise. The stream is closed before ProductData gets the folder. All hosts write
    // the same product.ini, so a new host replaces what the one before it wrote.
    explicit DescribedProduct(char const* takes) {
        auto const folder = std::filesystem::path(std::getenv("DRV_ROOT")) / "product";
        std::filesystem::create_directories(folder);
        std::ofstream(folder / "product.ini") << "ticket-attributes = " << takes << "\n";
        product = ProductData(folder);
    }
    PageSizeDictionary& GetPageSizeDictionary() override { return sizes; }
    // The pointer is to a member, so it is good only as long as the host lives. The tests declare
    // the host before the job, which makes the job go first.
    ProductData const* GetProductData() const override { return &product; }

    PageSizeDictionary sizes{nullptr, true};
    ProductData product;
};

struct Job : DataModel {
    explicit Job(Integrate integrate = StatePrinter, ApplicationFeatureServicesBase* host = nullptr)
        : DataModel(std::move(integrate), host) {}

    // Both references lead into the manager of the base class, which is complete before they are
    // bound. What a test changes through them is the job itself and no copy.
    Settings& settings = manager.GetCurrentSettingsRef();
    SpecialPagesServices& pages = manager.GetSpecialPagesServices();

    // Exceptions are made in two steps: the draft collection is prepared and given its paper, then
    // AddExceptions applies it to the page ranges. The weight must be set in between, or the
    // exceptions would not have it.
    void AddExceptions(int weight, std::vector<PageRange> const& ranges) {
        pages.InitializeTempExceptionCollectionForAddOrEdit({});
        settings.SetIntegerValue(Path(kExceptionDraft, kMediaCollection, kMediaWeight), weight);
        pages.AddExceptions(ranges, 10);
    }
    // Works by way of a draft as AddExceptions does, but with a quantity as well. The pages are
    // those after which the sheets go, so 0 puts a sheet before the first page.
    void AddInserts(int weight, int quantity, std::vector<std::uint32_t> const& afterPages) {
        pages.InitializeTempInsertCollectionForAddOrEdit({});
        settings.SetIntegerValue(Path(kInsertDraft, kMediaCollection, kMediaWeight), weight);
        settings.SetIntegerValue(Path(kInsertDraft, kQuantity), quantity);
        pages.AddInserts(afterPages, 10);
    }

    // The summary is filled from the inserts alone, so exceptions and covers are never selected.
    // All its items are taken, and DeleteItems can then remove every insert at once.
    SelectedSpecialPageItems SelectInserts() {
        SpecialPagesSummaryItemList summary;
        summary.PopulateFromSpecialPages({&pages.GetInserts()});
        SelectedSpecialPageItems selected;
        while (summary.HasMoreItems()) selected.AddSelectedItem(summary.GetNextItem());
        return selected;
    }

    std::string WriteTicket(FeaturesParticipatingInFormatEnum set = FPE_KPIF_FILE_FEATURES) {
        // The namespace must be named here, since this method hides the free function with the
        // same name.
        return drv::WriteTicket(services, set);
    }
    void ReadTicket(std::string_view ticket) { drv::ReadTicket(services, ticket); }
    // A setting that is absent and one that is there but not specified both give "-", so a test
    // need not tell them apart.
    std::string GetText(tagFeatureEnum setting) const {
        auto const value = settings.CloneAttributeValue(Path(setting));
        return value && value->IsSpecified() ? ToText(*value) : "-";
    }
};

// A printer of which an administrator wants his settings in all new jobs.
DataModel::Integrate StartLike(Job& administrator, DataModel::Integrate const& statePrinter) {
    constexpr auto kDefaults = FPE_DEFAULT_SETTINGS_DOCUMENT_FEATURES;
    // The current settings must become the defaults before the export below, because it is the
    // defaults that are exported.
    administrator.manager.GetDefaultSettingsRef().MakeCurrentSettingsTheActiveDefaults(kDefaults);
    auto const defaults =
        administrator.services.GetAttributeBytesListTranslatorForDefaults(kDefaults)->ExportSettings();
    // The lambda holds copies of the exported bytes and of statePrinter, so it can still build
    // jobs when the administrator's job is gone.
    return [=](SourceDataIntegratorInterfaces& integrator) {
        // The capabilities are stated first, so the defaults are imported into a model that
        // already knows the settings they belong to.
        statePrinter(integrator);
        integrator.GetAdvancedDefaultSettingsInterface().ImportOverriddenDefaults(kDefaults, defaults);
    };
}

}  // namespace

TEST(JobTicket, TakesCoversInsertsAndExceptionsToAnotherModel) {
    Job from;
    from.services.GetIntegerFeature(Path(kCopies)).SetValue(3);
    from.services.GetStringFeature(Path(kJobName)).SetValue("a & b");
    from.settings.SetIntegerValue(Path(kFront, kMediaCollection, kMediaWeight), 200);
    // One call with two ranges and one with a single range give exceptions of two kinds of paper,
    // so the ticket has to keep apart which pages have which weight.
    from.AddExceptions(80, {{2, 3}, {9, 9}});
    from.AddExceptions(90, {{5, 5}});
    from.AddInserts(120, 2, {4, 0});
    from.AddInserts(130, 1, {4});
    std::string const ticket = from.WriteTicket();
    std::string text(ticket);
    // Line ends differ between platforms, so carriage returns are dropped for the comparison with
    // the file. The ticket itself keeps them and is read unchanged below.
    std::erase(text, '\r');
    EXPECT_EQ(text, ReadTestData("jobticket.xml"));

    Job to;
    // This job starts with two-sided printing and an exception for page 1, neither of which is in
    // the ticket. Both must be gone after reading, or the texts compared below would differ.
    to.services.GetOptionFeature(Path(kSides)).SetValue(ValueId(kTwoSided));
    to.AddExceptions(70, {{1, 1}});
    to.ReadTicket(ticket);
    for (tagFeatureEnum const setting : {kCopies, kJobName, kSides, kFinishings, kFront, kBack, kExceptions})
        EXPECT_EQ(to.GetText(setting), from.GetText(setting)) << setting;
    // Three sheets were added: weight 120 after pages 4 and 0, and weight 130 after page 4. The
    // first two have the same paper and quantity, so they share one item, which makes two items in
    // all.
    EXPECT_EQ(to.settings.GetNumberOfListItems(Path(kInserts)), 2u) << "sheets that are alike are one item";
    // Writing again must give the same ticket byte for byte, which also covers what the loop above
    // leaves out, such as the pages and papers of the inserts.
    EXPECT_EQ(to.WriteTicket(), ticket);
}

// Who knows that this version wrote it has nothing upgraded.
TEST(JobTicket, BringsItsInsertsAlsoWithoutAnUpgrade) {
    Job from, to;
    from.AddInserts(120, 2, {4, 0});
    from.AddInserts(130, 1, {4});
    std::string const ticket = from.WriteTicket();
    // Calls the translator itself instead of the ReadTicket helper, so that the test can choose
    // how the version of the data is declared.
    to.services.GetKpifTranslator(FPE_KPIF_FILE_FEATURES)
        ->ImportFromBuffer({ticket.data(), ticket.size()}, E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
    EXPECT_EQ(to.WriteTicket(), ticket);
    // This follows from the sheet after page 0. The flag is not set by the test, so reading the
    // ticket has to work it out from the insert.
    EXPECT_EQ(to.GetText(FeatureNamed("kdrv-insert-Before-one")), "true");
}

TEST(JobTicket, BringsBothCoversToAJobWhereTheyWereTheSame) {
    Job from, to;
    // The weights differ, so a reader that still used one cover for both would lose either 200 or
    // 90, and the tickets compared below would not be the same.
    for (auto const& [cover, weight] : {std::pair(kFront, 200), {kBack, 90}})
        from.settings.SetIntegerValue(Path(cover, kMediaCollection, kMediaWeight), weight);
    OptionFeatureRef covers = to.services.GetOptionFeature(kCovers);
    covers.SetValue(CKString("cover-both-same"));
    to.ReadTicket(from.WriteTicket());
    EXPECT_EQ(to.WriteTicket(), from.WriteTicket());
    // Nobody sets this value: the option has to follow from the two covers that were read, in
    // place of the one set before.
    EXPECT_EQ(covers.GetValue().GetValueName(), "cover-both-different");
}

TEST(JobTicket, BringsCoversOfWhichNothingElseIsSaid) {
    for (char const* const covers :
         {"cover-none", "cover-front-only", "cover-back-only", "cover-both-different"}) {
        Job from, to;
        // Only the option is set and no paper for either cover, so the ticket has nothing else
        // from which the covers could be told.
        from.services.GetOptionFeature(kCovers).SetValue(CKString(covers));
        // A paper that the ticket does not mention. If it survived the reading, the ticket written
        // from this job would have it and would differ from the original.
        to.settings.SetIntegerValue(Path(kFront, kMediaCollection, kMediaWeight), 200);
        to.ReadTicket(from.WriteTicket());
        EXPECT_EQ(to.GetText(kCovers), covers);
        EXPECT_EQ(to.WriteTicket(), from.WriteTicket());
    }
}

TEST(JobTicket, IsReadAsOneChangeBetweenTwoEvents) {
    Job from, to;
    from.services.GetIntegerFeature(Path(kCopies)).SetValue(3);
    from.services.GetStringFeature(Path(kJobName)).SetValue("letter");
    std::string const ticket = from.WriteTicket();

    to.services.RecordTransactions();
    // Set after recording began and before the ticket is read, so the undo below has a state to
    // return to that is neither the ticket's nor empty.
    to.services.GetIntegerFeature(Path(kCopies)).SetValue(2);
    TestObserver observer;
    for (EventEnum const event : {EVENT_PRE_IMPORT_KPIF, EVENT_POST_IMPORT_KPIF})
        to.services.RegisterObserver(observer, event, OBSERVER_PRIORITY_EVENT_DEFAULT);
    for (tagFeatureEnum const setting : {kCopies, kJobName})
        to.services.RegisterObserver(observer, SETTINGS_CURRENT, Path(setting), FEAT_CHANGE_VALUE_CHANGED,
                                     OBSERVER_PRIORITY_FEATURE_DEFAULT);
    // The two settings are told in one notification between the events. A reader that set them one
    // by one would give two entries here.
    Told const all{"EVENT_PRE_IMPORT_KPIF", "[copies job-name]", "EVENT_POST_IMPORT_KPIF"};
    // The list is complete only when the event after the import is told, so sides is changed at
    // that very moment. The observer is not registered for sides, so its own change adds nothing
    // to the list.
    observer.answer = [&] {
        if (observer.told == all) to.services.GetOptionFeature(Path(kSides)).SetValue(ValueId(kTwoSided));
    };
    to.ReadTicket(ticket);
    EXPECT_EQ(observer.told, all);
    EXPECT_NE(to.GetText(kSides), "-");
    // One undo takes back the ticket and also what the observer changed during the last event, so
    // both are in one transaction. Copies returns to 2, the value before the reading, and not to
    // being unset.
    to.services.UndoLastTransaction();
    for (auto const& [setting, before] : {std::pair{kCopies, "2"}, {kJobName, "-"}, {kSides, "-"}})
        EXPECT_EQ(to.GetText(setting), before) << setting;

    // The list only grows, and the undo has been told as well, so it must be emptied before the
    // next reading is compared.
    observer.told.clear();
    // The observer now throws each time it is told something. The reading still has to tell all
    // three and only then pass an exception on, and the ticket stays in the job, as the 3 copies
    // below show.
    observer.answer = [] { throw std::runtime_error("an observer fails"); };
    EXPECT_THROW(to.ReadTicket(ticket), std::runtime_error);
    EXPECT_EQ(observer.told, all);
    EXPECT_EQ(to.GetText(kCopies), "3");

    TestObserver early;
    // Moves the failure to the other observer and leaves the first one without an answer. This has
    // to come before the undo, which would otherwise run into the exception.
    early.answer = std::exchange(observer.answer, nullptr);
    // Copies must be back at 2, since reading the same ticket into a job that already has 3 would
    // change nothing and nobody would be told. The early observer is registered afterwards, so the
    // undo does not reach it.
    to.services.UndoLastTransaction();
    to.services.RegisterObserver(early, SETTINGS_CURRENT, Path(kCopies), FEAT_CHANGE_VALUE_CHANGED,
                                 OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION);
    observer.told.clear();
    EXPECT_THROW(to.ReadTicket(ticket), std::runtime_error);
    // A failure in the immediate notification, while settings are still being changed, must not
    // keep the later observers from being told, nor leave out the closing event.
    EXPECT_EQ(observer.told, all);
}

TEST(JobTicket, CostsNobodyHisSettingsWhenItIsNone) {
    Job job;
    job.services.GetIntegerFeature(Path(kCopies)).SetValue(3);
    std::string const ticket = job.WriteTicket();
    // Three ways to be no ticket: nothing at all, a ticket cut off halfway, and well-formed XML
    // with a different root.
    for (std::string const& document :
         {std::string(), ticket.substr(0, ticket.size() / 2), std::string("<html><body/></html>")}) {
        EXPECT_THROW(job.ReadTicket(document), KpifParseException) << document;
        // The job is the same one in all rounds, so this also shows that no failed reading has
        // harmed it for the next.
        EXPECT_EQ(job.GetText(kCopies), "3") << document;
    }
}

TEST(JobTicket, IsReadWithoutWhatStandsInAPlaceThatItLacks) {
    Job job;
    // Paper weight has a place only within a collection such as media-col, and here it stands
    // directly among the job's settings. It is left out without an exception, and the copies
    // beside it are still taken.
    job.ReadTicket(
        "<kpif><job-template-attributes><copies syntax='integer'>3</copies>"
        "<media-weight-metric syntax='integer'>80</media-weight-metric></job-template-attributes></kpif>");
    EXPECT_EQ(job.GetText(kCopies), "3");
    EXPECT_EQ(job.GetText(kMediaWeight), "-");
}

TEST(JobTicket, PutsApartWhatGivesWayToTheDocument) {
    Job job([](SourceDataIntegratorInterfaces& integrator) {
        StatePrinter(integrator);
        Capabilities(integrator).Add(kClientDefaults);
        // Of the job's settings only copies is a member of this collection, so only copies moves
        // into it and sides stays outside.
        Capabilities(integrator, Path(kClientDefaults)).Add(kCopies);
    });
    job.services.GetIntegerFeature(Path(kCopies)).SetValue(3);
    job.services.GetOptionFeature(Path(kSides)).SetValue(ValueId(kTwoSided));
    std::string const ticket = job.WriteTicket();
    std::string_view const text = ticket;
    // Only positions are compared. The first "<copies" must lie between the two tags of the
    // collection and the first "<sides" behind it, so copies standing in front of the collection
    // would fail.
    std::size_t const defaults = text.find("<client-default-attributes-col>"), copies = text.find("<copies"),
                      end = text.find("</client-default-attributes-col>"), sides = text.find("<sides");
    EXPECT_LT(defaults, copies);
    EXPECT_LT(copies, end);
    EXPECT_LT(end, sides);
    EXPECT_LT(sides, text.find("</job-template-attributes>"));

    // A value other than the ticket's 3 shows that copies is read back into the job itself,
    // although the ticket has it inside the collection.
    job.services.GetIntegerFeature(Path(kCopies)).SetValue(5);
    job.ReadTicket(text);
    EXPECT_EQ(job.GetText(kCopies), "3");
}

TEST(JobTicket, IsWrittenWithoutTheSettingsThatHaveNoPlaceInIt) {
    FeatureId ofTheHost;
    Job job([&](SourceDataIntegratorInterfaces& integrator) {
        StatePrinter(integrator);
        // The identifier is known only when the integration runs, which happens while the job is
        // built. It is therefore captured by reference and declared before the job.
        ofTheHost = integrator.GetCapabilitiesIntegrator().DefineFeature(
            "cost-limit", AVTE_INTEGER, EVRAX_INTEGER, DM_MODE_DOCUMENT, true);
    });
    job.settings.SetOptionValue(Path(kOverlay, kMerging), ValueId(ValueNamed(kMerging, "watermark")));
    job.services.GetIntegerFeature(ofTheHost).SetValue(7);
    job.services.GetIntegerFeature(Path(kCopies)).SetValue(3);
    // Only the writing is captured, so the messages looked for below can come from nothing else.
    testing::internal::CaptureStderr();
    std::string const ticket = job.WriteTicket();
    std::string const told = testing::internal::GetCapturedStderr();
    EXPECT_NE(ticket.find("<copies syntax=\"integer\">3</copies>"), std::string_view::npos);
    for (std::string const name : {"image-overlay", "cost-limit"}) {
        EXPECT_EQ(ticket.find(name), std::string_view::npos);
        // The closing quote is not part of the search, so a name that merely begins like this
        // would be found too.
        EXPECT_NE(told.find("there is no place for \"" + name), std::string::npos) << told;
    }
}

TEST(JobTicket, HasForThePrinterWhatItTakesFromTickets) {
    DescribedProduct host("covers-inserts-exceptions-order-count");
    Job job(StatePrinter, &host);
    // All four settings get the same value, so what is missing from the ticket is missing because
    // of its place and not because it was not set.
    for (auto const& path :
         {Path(kCopies), Path(kMediaCollection, kOrderCount), Path(kMediaCollection, kMediaWeight),
          Path(kFront, kMediaCollection, kMediaWeight)})
        job.services.GetIntegerFeature(path).SetValue(2);
    // The set for printing leaves out what the product does not take from tickets, while the set
    // for files that the other tests use keeps, for example, the copies.
    std::string const ticket = job.WriteTicket(FPE_KPIF_PRINT_FEATURES);
    MicrosoftXmlParser parser("ticket", false);
    parser.parse(ticket.data(), ticket.size());
    XmlDomNode const settings =
        parser.getDocument().GetDocumentElement().FindNamedChildElementNode("job-template-attributes");
    EXPECT_EQ(settings.GetNumberOfElementNodes("copies"), 0);
    XmlDomNode const paper = settings.FindNamedChildElementNode("media-col");
    // Order count is named by the product, so media-col is written for its sake, but the weight
    // beside it is not. In the cover the same kind of weight is written, because covers are taken
    // with their paper.
    EXPECT_EQ(paper.GetNumberOfElementNodes("media-order-count"), 1);
    EXPECT_EQ(paper.GetNumberOfElementNodes("media-weight-metric"), 0);
    EXPECT_EQ(settings.FindNamedChildElementNode("cover-front")
                  .FindNamedChildElementNode("media-col")
                  .GetNumberOfElementNodes("media-weight-metric"),
              1);
}

TEST(JobTicket, GoesWithTheJobsThatNeedOne) {
    auto const change = [](auto... path) {
        // The path is captured by value, because the outer call has long returned when the edit is
        // run.
        return [=](Job& job) { job.services.GetIntegerFeature(Path(path...)).SetValue(2); };
    };
    std::map<std::string, std::function<void(Job&)>> const edits{
        {"nothing", [](Job&) {}},
        {"copies", change(kCopies)},
        {"cover", change(kFront, kMediaCollection, kMediaWeight)},
        {"exception", [](Job& job) { job.AddExceptions(80, {{1, 1}}); }},
        {"insert", [](Job& job) { job.AddInserts(80, 1, {1}); }},
        {"order count", change(kMediaCollection, kOrderCount)},
        {"user name", [](Job& job) { job.services.GetStringFeature(Path(kUserName)).SetValue("ann"); }},
        {"hold",
         [](Job& job) { job.services.GetOptionFeature(Path(kHold)).SetValue(ValueId(kHoldForUser)); }},
    };
    struct Case {
        char const* takes;  // of the job's settings, from tickets
        char const* edit;
        // "-" is not the same as "false". A product that takes nothing leaves the setting
        // unspecified, and one that takes something gives an answer even for an untouched job.
        char const* hasTicket;
    };
    // The same edit can go either way. A cover needs no ticket with "inserts-exceptions" but does
    // with "covers-inserts-exceptions". With "account" the hold brings a ticket and the user name
    // alone does not, and with "all" even an untouched job has one.
    for (auto const& [takes, edit, hasTicket] : {
             Case{"", "insert", "-"},
             Case{"all", "nothing", "true"},
             Case{"inserts-exceptions", "nothing", "false"},
             Case{"inserts-exceptions", "copies", "false"},
             Case{"inserts-exceptions", "insert", "true"},
             Case{"inserts-exceptions", "exception", "true"},
             Case{"inserts-exceptions", "cover", "false"},
             Case{"covers-inserts-exceptions", "cover", "true"},
             Case{"covers-inserts-exceptions", "order count", "false"},
             Case{"covers-inserts-exceptions-order-count", "order count", "true"},
             Case{"inserts-exceptions-order-count", "order count", "true"},
             Case{"inserts-exceptions-order-count", "copies", "false"},
             Case{"covers-inserts-exceptions-account", "user name", "false"},
             Case{"covers-inserts-exceptions-account", "hold", "true"},
         }) {
        // The host is made anew in each round, since the product reads its description only when
        // it is built.
        DescribedProduct host(takes);
        Job job(StatePrinter, &host);
        edits.at(edit)(job);
        // Nothing is written or asked for between the edit and this line, so the setting has to
        // follow the edit by itself.
        EXPECT_EQ(job.GetText(kTicket), hasTicket) << takes << ": " << edit;
    }
}

TEST(JobTicket, GoesWithACoverOfTheAdministratorsDefaults) {
    DescribedProduct host("covers-inserts-exceptions");
    Job administrator(StatePrinter, &host);
    administrator.services.GetIntegerFeature(Path(kFront, kMediaCollection, kMediaWeight)).SetValue(200);
    // This job is not edited, so its cover can come only from the defaults, and that must be
    // enough for a ticket.
    Job job(StartLike(administrator, StatePrinter), &host);
    EXPECT_EQ(job.GetText(kTicket), "true");
    // Taking back the cover as a whole also covers the default, so the last reason for a ticket is
    // gone.
    job.services.GetListOfFeatures(Path(kFront)).SetIsSpecified(false);
    EXPECT_EQ(job.GetText(kTicket), "false");
}

TEST(JobTicket, BringsItsPagesAlsoWhereTheAdministratorHasSomeInHisDefaults) {
    auto const statePrinter = [](SourceDataIntegratorInterfaces& integrator) {
        StatePrinter(integrator);
        // With these requirements an exception or insert that lacks its paper, weight or quantity
        // is incomplete, which gives the validation below something to act on.
        for (tagFeatureEnum const pages : {kExceptions, kInserts}) {
            Capabilities(integrator, Path(pages)).Require(kMediaCollection);
            Capabilities(integrator, Path(pages, kMediaCollection)).Require(kMediaWeight);
        }
        Capabilities(integrator, Path(kInserts)).Require(kQuantity).Require(kAfterPage);
    };
    // "usual" has the same printer but none of the administrator's defaults, so it shows what the
    // ticket gives by itself.
    Job administrator(statePrinter), usual(statePrinter);
    administrator.AddExceptions(300, {{1, 1}});
    administrator.AddInserts(300, 5, {4});
    Job job(StartLike(administrator, statePrinter));
    // Makes sure that the defaults have arrived. Without them the comparison at the end would hold
    // for no good reason.
    EXPECT_EQ(job.GetText(kExceptions), administrator.GetText(kExceptions));
    for (Job* const reader : {&usual, &job}) {
        // The ticket says only to which pages the exception applies and after which page the
        // insert comes. Paper and quantity are left open, and the administrator's 300 and 5 must
        // not slip into these gaps.
        reader->ReadTicket(
            "<kpif><job-template-attributes><page-overrides syntax='1setOf'><value syntax='collection'>"
            "<pages syntax='1setOf'><value syntax='rangeOfInteger'><lower-bound>3</lower-bound>"
            "<upper-bound>5</upper-bound></value></pages></value></page-overrides>"
            "<insert-sheet syntax='1setOf'><value syntax='collection'>"
            "<insert-after-page-number syntax='integer'>7</insert-after-page-number>"
            "</value></insert-sheet></job-template-attributes></kpif>");
        // Validation comes after the reading, because the members that the ticket leaves open are
        // dealt with only here.
        reader->services.ExecuteCapabilitiesValidationOnCurrentSettings(
            ENFORCE_REQUIRED_FEATURES_BY_NOTIFICATION);
    }
    for (tagFeatureEnum const pages : {kExceptions, kInserts})
        EXPECT_EQ(job.GetText(pages), usual.GetText(pages)) << pages;
}

TEST(JobTicket, StaysWithACoverThatCameBeforeTheInserts) {
    DescribedProduct host("covers-inserts-exceptions");
    Job job(StatePrinter, &host);
    job.services.GetIntegerFeature(Path(kFront, kMediaCollection, kMediaWeight)).SetValue(200);
    job.AddInserts(80, 1, {1});
    // Deleting the inserts takes away the later of two reasons. The earlier cover must still be
    // found, so it is not enough to undo what the inserts did.
    job.pages.DeleteItems(job.SelectInserts());
    EXPECT_EQ(job.GetText(kTicket), "true");
    job.services.GetListOfFeatures(Path(kFront)).SetIsSpecified(false);
    EXPECT_EQ(job.GetText(kTicket), "false");
}

TEST(JobTicket, StaysUntilTheLastReasonHasGone) {
    DescribedProduct host("covers-inserts-exceptions");
    Job job(StatePrinter, &host);
    // Returns the feature for the paper weight of either cover, so that setting it makes the cover
    // a reason for a ticket.
    auto const cover = [&](tagFeatureEnum cover) {
        return job.services.GetIntegerFeature(Path(cover, kMediaCollection, kMediaWeight));
    };
    cover(kFront).SetValue(200);
    job.AddInserts(80, 1, {1});
    cover(kBack).SetValue(200);
    job.services.ClearPrevious();
    // The reasons go in the order in which they came: front cover, inserts, back cover. After each
    // of the first two something still needs the ticket, and only the last removal may give
    // "false".
    job.services.GetListOfFeatures(Path(kFront)).SetIsSpecified(false);
    EXPECT_EQ(job.GetText(kTicket), "true");
    job.pages.DeleteItems(job.SelectInserts());
    EXPECT_EQ(job.GetText(kTicket), "true");
    job.services.GetListOfFeatures(Path(kBack)).SetIsSpecified(false);
    EXPECT_EQ(job.GetText(kTicket), "false");
}

}  // namespace drv
