// What a user chooses stays chosen, and what he has kept comes back whole. Random users sit before described
// printers and choose only what a dialog offers. After each step, nothing takes a choice away that they
// didn't do: no validation, no restart, no preset and no ticket. Undo, a cancelled dialog and a reset give
// back exactly what was, and what was kept earlier is read over whatever stands by then.
//
// A run that fails is shortened to the steps that matter.
#include <gtest/gtest.h>

#include <numeric>

#include "datamodel/namedpaper/paperfeatures.h"
#include "drvmodel/support/fullprinter.h"
#include "drvmodel/support/longrun.h"
#include "drvmodel/support/randomuser.h"
#include "platform/files.h"
#include "support/testdata.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kApplication = FeatureNamed("kdrv-application-col");
constexpr tagFeatureEnum kSizeOption = FeatureNamed("kdrv-media-size-option");

void AddEveryPaper(SourceDataIntegratorInterfaces& integrator) {
    full::StatePaper(integrator, {});
    for (FeatureIdWithContext const& page : full::GetPages()) full::StatePaper(integrator, page);
}

void AddNamedPapers(SourceDataIntegratorInterfaces& integrator) {
    constexpr tagFeatureEnum kMedia = FeatureNamed("media");
    std::vector<FeatureIdWithContext> places = full::GetPages();
    places.emplace_back();
    for (FeatureIdWithContext const& place : places) {
        Capabilities(integrator, place).Add(kMedia);
        integrator.GetCapabilitiesIntegrator().AddUserDefinableFeature(place, kMedia, kMergeItems);
    }
}

// Two descriptions serve five printers, bare or with features stated on top. The names end up in
// the names of the tests, so they have to be unique and made of letters, digits or underscores.
std::vector<DescribedPrinter> GetPrinters() {
    std::filesystem::path const example = GetTestDataPath("../../examples/products/EC20"),
                                office = GetTestDataPath("office");
    return {{"Example", example},
            {"WithOverlays", example, full::StateOverlays},
            {"WithEveryPaper", example, AddEveryPaper},
            {"Office", office},
            {"WithNamedPapers", office, AddNamedPapers}};
}

// What follows the paper size of the document, which presets leave alone.
std::set<tagFeatureEnum> const kSizes{kApplication, FeatureNamed("media-size"), kSizeOption,
                                      FeatureNamed("kdrv-last-ui-app-media-size-option")};

// Two sessions live through the same steps, but the twin is spared what gets undone or cancelled.
// Where they differ afterwards, something left a trace. Each step is driven by its seed, so a list
// of seeds tells the whole day again.
class Day {
public:
    // Judges one promise alone, if one is given.
    explicit Day(DescribedPrinter const& printer, std::string promise = {})
        : printer_(printer), promise_(std::move(promise)) {
        // The sizes that a user saves outlast a session. Without this a replay would begin with
        // those of the day before and might not fail the same way.
        DialogSession::ResetOwnSizes();
        session_ = std::make_unique<DialogSession>(printer_);
        twin_ = std::make_unique<DialogSession>(printer_);
    }

    void Step(unsigned seed) {
        RandomUser user(seed);
        what = "a step";
        try {
            Happen(user);
            if (user.Pick(2)) CheckCopies(user);
        } catch (std::exception const& exception) {
            // The line break makes the fault non-empty even when the exception has no text, as an
            // empty fault means that the promise was kept.
            Expect("nothing throws", [&] { return std::string("\n") + exception.what(); });
        }
    }

    std::string what;   // has happened last
    NamedTexts broken;  // promises, and how each was broken first

private:
    template <class FindFault>
    void Expect(char const* promise, FindFault const& findFault) {
        // findFault isn't run for a promise that isn't judged or is already broken. Whatever later
        // lines rely on must therefore happen outside of it.
        if ((!promise_.empty() && promise_ != promise) || broken.contains(promise)) return;
        if (std::string const fault = findFault(); !fault.empty()) broken.emplace(promise, fault);
    }

    struct Kept {
        NamedTexts texts;
        ByteBuffer state;
        AttributeBytesRawList preset;
        std::string ticket;
    };
    static Kept Keep(DialogSession& session) {
        return {session.GetTexts(), session.SaveState(), session.SavePreset(), session.WriteTicket()};
    }

    void Happen(RandomUser& user) {
        // Cases 0 to 4 get one step in twenty each, which leaves fifteen in twenty to ordinary
        // changes.
        switch (user.Pick(20)) {
            case 0:
                return ChangeOwnSizes(user);
            case 1:
                what = "a new start";
                for (auto* const session : {&session_, &twin_}) {
                    // The state has to be taken before the old session is replaced. Both sessions
                    // restart, so that they stay comparable.
                    ByteBuffer const state = (*session)->SaveState();
                    *session = std::make_unique<DialogSession>(printer_);
                    (*session)->LoadState(state);
                }
                return;
            case 2:
                what = "the job is kept";
                kept_ = Keep(*session_);
                return;
            case 3:
                return CancelDialog(user);
            case 4:
                return UndoInGroup(user);
            default:
                return ChangeAndUndo(user);
        }
    }

    void ChangeAndUndo(RandomUser& user) {
        bool const isUndone = user.Pick(4) == 0;
        NamedTexts const before = session_->GetTexts(kAllSettings);
        // The copy draws the same numbers as user, so the twin gets the same change. It has to be
        // made after the draw above and before Change draws from user.
        RandomUser same = user;
        what = Change(*session_, user);
        Expect("a choice that was offered stands", [&] { return user.FindLostChoice(*session_); });
        Validate();
        // An undo after a change that did nothing could take back an earlier one, so such a step
        // counts as not undone and the twin makes it too.
        if (isUndone && session_->GetTexts(kAllSettings) != before) {
            what += ", undone";
            session_->services.UndoLastTransaction();
            // A load forgets what rules would give back, also one that is undone.
            if (hasLoaded_) twin_->services.ClearPrevious();
            Expect("an undo gives back what was there",
                   [&] { return Compare(before, session_->GetTexts(kAllSettings)); });
        } else {
            Change(*twin_, same);
            twin_->Validate();
        }
        // Holds in both branches: after an undo the twin hasn't seen the change, otherwise both
        // have made it.
        Expect("what was undone leaves no trace",
               [&] { return Compare(twin_->GetTexts(), session_->GetTexts()); });
    }

    void Validate() {
        NamedTexts const chosen = session_->GetTexts();
        session_->Validate();
        Expect("a validation changes nothing", [&] { return Compare(chosen, session_->GetTexts()); });
        Expect("paper has the sides of its size", [&] { return session_->FindWrongSides(); });
        Expect("no rule is broken", [&] { return session_->FindBrokenRule(); });
    }

    std::string Change(DialogSession& session, RandomUser& user) {
        std::size_t const choice = user.Pick(20);
        // Cases 0, 2 and 3 read over the whole job, which ChangeAndUndo needs to know when it
        // undoes one of them.
        hasLoaded_ = choice == 0 || choice == 2 || choice == 3;
        switch (choice) {
            case 0:
                session.Reset();
                return "defaults";
            case 1:
                return ChooseDocument(session, user);
            case 2:
                // Nothing is kept at first or after a change of the user's own sizes. The step
                // then leaves the texts as they are, so it isn't undone either.
                if (!kept_) return "nothing";
                session.LoadPreset(kept_->preset);
                return "the preset comes back";
            case 3:
                if (!kept_) return "nothing";
                session.ReadTicket(kept_->ticket);
                return "the ticket comes back";
            default:
                return user.Choose(session);
        }
    }
    static std::string ChooseDocument(DialogSession& session, RandomUser& user) {
        char const* const size = std::array{"iso-a4", "na-letter", "iso-a3"}[user.Pick(3)];
        session.SetDocumentSize(ValueId::GetValueIdForStringValue(kSizeOption, size));
        return std::string("a document on ") + size;
    }

    // They are no settings of the job, and no undo brings them back.
    void ChangeOwnSizes(RandomUser& user) {
        Dimension const width(200 + int(user.Pick(3)) * 10, kMillimetre), length(300, kMillimetre);
        std::size_t const choice = user.Pick(4);
        char const* const name = user.Pick(2) ? "Poster" : "Strip";
        // The draws are done before the loop, so both sessions get the same size. Where there is
        // nothing to delete or change, the story says "nothing".
        for (auto* const session : {session_.get(), twin_.get()})
            if (choice == 0)
                what = session->DeleteOwnSize() ? "his size is deleted" : "nothing";
            else if (choice == 1)
                what = session->ChangeOwnSize(width, length) ? "his size is changed" : "nothing";
            else
                session->SaveOwnSize(name, width, length), what = std::string("a size of his own, ") + name;
        kept_ = {};  // it may have another size of that name
        Validate();
        twin_->Validate();
    }

    void CancelDialog(RandomUser& user) {
        NamedTexts const before = session_->GetTexts(kAllSettings);
        TransactionRef dialog = session_->services.GetOpenTransactionRef();
        what = "a cancelled dialog";
        for (int i = 0; i < 2; ++i) what += ", " + user.Choose(*session_);
        // Closing with false discards both choices. The twin isn't touched, as nothing should
        // remain, and the next ChangeAndUndo compares the two.
        dialog.Close(false);
        Expect("a cancelled dialog changes nothing",
               [&] { return Compare(before, session_->GetTexts(kAllSettings)); });
    }

    // A dialog with an undo of its own.
    void UndoInGroup(RandomUser& user) {
        TransactionRef group = session_->services.GetOpenGroupTransactionRef();
        // Lets the twin make the first choice as well. It doesn't get the second, which is undone.
        RandomUser same = user;
        what = "in a group, " + user.Choose(*session_);
        same.Choose(*twin_);
        // Taken between the two choices: the undo has to stop here, with the first one still in
        // place.
        NamedTexts const before = session_->GetTexts();
        what += ", " + user.Choose(*session_);
        bool const isChanged = session_->GetTexts() != before;
        if (user.Pick(2)) {
            // A cancelled dialog in between must not count as the last change. The undo still has
            // to take back the second choice, and not the first.
            TransactionRef dialog = session_->services.GetOpenTransactionRef();
            what += ", a cancelled dialog, " + user.Choose(*session_);
            dialog.Close(false);
        }
        if (isChanged) {
            what += ", undone";
            session_->services.UndoLastTransaction();
            Expect("an undo in a group takes back the last change",
                   [&] { return Compare(before, session_->GetTexts()); });
        }
        group.Close(true);
        Validate();
        twin_->Validate();
    }

    // Other programs that get this job.
    void CheckCopies(RandomUser& user) {
        // The checks change sessions of their own and just read session_, so it stays the job that
        // is kept here.
        Kept const job = Keep(*session_);
        switch (user.Pick(6)) {
            case 0:
                return CheckNewStart(job);
            case 3:
                return Expect("a choice takes as well after something was read over it",
                              [&] { return FindChoiceLostAfterReading(job, user); });
            case 1:
                return Expect("several settings at once are as one after the other",
                              [&] { return CompareMassSet(job, user); });
            case 2:
                return Expect("the size of a document counts as well while paper is chosen by name",
                              [&] { return CompareWayThroughName(job, user); });
            default:
                return CheckWhatComesOverOtherChoices(job, user);
        }
    }

    void CheckNewStart(Kept const& job) {
        DialogSession next(printer_);
        next.LoadState(job.state);
        Expect("a new start finds all settings", [&] { return Compare(job.texts, next.GetTexts()); });
        Expect("a new start offers the same",
               [&] { return Compare(session_->GetOffers(), next.GetOffers()); });
        Expect("a new start writes the same ticket",
               [&] { return Compare(session_->GetTicketLines(), next.GetTicketLines()); });
        next.Reset();
        Expect("a reset gives what a fresh model has", [&] {
            DialogSession fresh(printer_);
            // The reset is expected to leave the document's size alone, so the fresh model is told
            // it before the two are compared.
            fresh.SetDocumentSize(next.GetDocumentSize());
            return Compare(fresh.GetTexts(), next.GetTexts());
        });
    }

    std::string CompareMassSet(Kept const& job, RandomUser& user) {
        // Both start from the same state. The one takes the choices step by step, the other within
        // one MassSet, in the same order.
        DialogSession together(printer_), each(printer_);
        for (DialogSession* const session : {&together, &each}) session->LoadState(job.state);
        auto const choices = user.FindChoices(together, 3);
        std::string text = "\nwith";
        for (auto const& choice : choices) {
            choice.Make(each);
            text += "\n  " + choice.GetText();
        }
        // Where they rule each other out, the last one wins.
        for (auto const& choice : choices)
            if (!choice.Stands(each)) return {};
        MassSet massSet(together.services);
        for (auto const& choice : choices) choice.Make(together);
        massSet.Close();
        std::string const fault = Compare(each.GetTexts(), together.GetTexts());
        // The choices are added to a fault alone. On their own they would turn a kept promise into
        // a broken one.
        return fault.empty() ? "" : fault + text;
    }

    std::string CompareWayThroughName(Kept const& job, RandomUser& user) {
        DialogSession through(printer_), straight(printer_);
        for (DialogSession* const session : {&through, &straight}) {
            session->LoadState(job.state);
            // Both begin with described paper, so that the way through the name is the single
            // difference.
            session->DescribePaper();
        }
        // Without paper of that name there is nothing to compare, and the empty result counts as
        // kept.
        if (!through.ChoosePaperByName("Cedar")) return {};
        RandomUser same = user;
        std::string const text = "\nwith " + ChooseDocument(through, user);
        ChooseDocument(straight, same);
        // Leaves the name again, so that both sessions end with described paper.
        through.DescribePaper();
        // The name stays for the next time, and who has a size of his own keeps it until he chooses another.
        std::set<tagFeatureEnum> const kept{paper::kNameInJob, FeatureNamed("kdrv-honor-output-size")};
        std::string const fault =
            Compare(straight.GetTexts(kSpecifiedOnly, kept), through.GetTexts(kSpecifiedOnly, kept));
        return fault.empty() ? "" : fault + text;
    }

    // Made once more, a choice that the job doesn't have takes as it does in a model that had none.
    std::string FindChoiceLostAfterReading(Kept const& job, RandomUser& user) {
        std::size_t const form = user.Pick(3);
        auto const read = [&](DialogSession& session) {
            if (form == 0)
                session.LoadState(job.state);
            else if (form == 1)
                session.LoadPreset(job.preset);
            else
                session.ReadTicket(job.ticket);
        };
        for (int i = 0; i < 5; ++i) {
            // One session makes the choice, has the job read over it and makes it again. The fresh
            // one makes it just once, after reading.
            DialogSession fresh(printer_), other(printer_);
            for (auto const& choice : user.FindChoices(other, 1)) {
                choice.Make(other);
                for (DialogSession* const session : {&fresh, &other}) {
                    read(*session);
                    choice.Make(*session);
                }
                // Where the choice doesn't stand in the fresh model either, the job itself rules
                // it out, and nothing was lost through reading.
                if (choice.Stands(fresh) && !choice.Stands(other))
                    return "\n" + choice.GetText() + " after a " +
                           std::array{"state", "preset", "ticket"}[form];
            }
        }
        return {};
    }

    // Exceptions that differ only in what no ticket says become one when it is read.
    static std::string CompareTickets(DialogSession& writer, DialogSession& reader) {
        auto const count = [](DialogSession& session) {
            return session.services.GetListOfValues(Path(full::kExceptions)).GetNumItems();
        };
        // Three exceptions that come back as two count as merged and aren't compared. If none
        // comes back, they are lost rather than merged, and the comparison has to show it.
        bool const isMerged = count(reader) > 0 && count(reader) < count(writer);
        return isMerged ? "" : Compare(writer.GetTicketLines(), reader.GetTicketLines());
    }

    void CheckWhatComesOverOtherChoices(Kept const& job, RandomUser& user) {
        DialogSession other(printer_);
        std::string choices;
        for (int i = 0; i < 3; ++i) choices += "\nover " + user.Choose(other);
        auto const tell = [&](std::string const& fault) { return fault.empty() ? "" : fault + choices; };
        // Lets the preset and the ticket be read over the same choices as the state, and not over
        // what was read before.
        ByteBuffer const state = other.SaveState();
        Expect("a state comes back over other choices", [&] {
            other.LoadState(job.state);
            return tell(Compare(job.texts, other.GetTexts()));
        });
        // Stands outside of the check above, which may not have run.
        other.LoadState(state);
        Expect("a preset wins with all that it holds", [&] {
            other.LoadPreset(job.preset);
            // Read from session_, which still is the job, because the kept texts were taken
            // without these filters.
            NamedTexts wanted = session_->GetTexts(kSpecifiedOnly, kSizes);
            NamedTexts const texts = other.GetTexts(kSpecifiedOnly, kSizes);
            // Described paper has its name from its key, which not every printer has.
            constexpr char const* kName = "kdrv-media-or-media-key-name";
            if (!wanted.contains("media") && !texts.contains(kName)) wanted.erase(kName);
            return tell(Compare(wanted, texts));
        });
        // A ticket can't say that the pages have sizes of their own.
        if (std::ranges::any_of(job.texts, [](auto const& setting) {
                return setting.second.find("Mixed_Sizes") != std::string::npos;
            }))
            return;
        // Read outside of the checks, because the first and the last of them both use it.
        DialogSession reader(printer_);
        reader.ReadTicket(job.ticket);
        Expect("a ticket that a fresh model reads gives the same one",
               [&] { return CompareTickets(*session_, reader); });
        Expect("a ticket of this version is read as any other", [&] {
            DialogSession ours(printer_);
            ours.ReadTicket(job.ticket, E_INTERNAL_DATA_CURRENT_VERSION);
            return CompareTickets(*session_, ours);
        });
        Expect("a ticket wins over other choices", [&] {
            other.LoadState(state);
            other.ReadTicket(job.ticket);
            // Compared with the fresh reader and not with the job, since what a ticket can't say
            // is missing from both.
            return tell(Compare(reader.GetTicketLines(), other.GetTicketLines()));
        });
    }

    // A copy, declared before the sessions and so destroyed after them. Each new start builds its
    // sessions from it.
    DescribedPrinter const printer_;
    std::string const promise_;
    std::unique_ptr<DialogSession> session_;
    std::unique_ptr<DialogSession> twin_;  // without what is undone
    std::optional<Kept> kept_;
    bool hasLoaded_ = false;  // with the last change
};

using Steps = std::vector<unsigned>;

struct Outcome {
    NamedTexts broken;
    std::string story;
};
Outcome Live(DescribedPrinter const& printer, Steps const& steps, std::string const& promise = {}) {
    Day day(printer, promise);
    std::string story;
    for (unsigned const step : steps) {
        day.Step(step);
        story += "\n  " + std::to_string(step) + ": " + day.what;
        // A search for one promise ends at the step that breaks it, so the story has that step
        // last.
        if (!promise.empty() && !day.broken.empty()) break;
    }
    return {day.broken, story};
}

Steps GetSteps(int run) {
    Steps steps(40);
    // Run 0 has the seeds 0 to 39, run 1 has 40 to 79, so that runs don't repeat each other's
    // steps.
    std::iota(steps.begin(), steps.end(), unsigned(steps.size()) * unsigned(run));
    return steps;
}
// As each step has a seed of its own, leaving one out doesn't shift the random numbers of the
// others. Just the named promise is judged, so that a shorter list can't pass for failing because
// of something else.
Steps FindFewestSteps(DescribedPrinter const& printer, Steps const& steps, std::string const& promise) {
    return FindFewest(
        steps, [&](Steps const& fewer) { return Live(printer, fewer, promise).broken.contains(promise); });
}
std::string Tell(DescribedPrinter const& printer, Steps const& steps, std::string const& promise) {
    // Lives the steps once more for their story. The promise has to break in them, as at() throws
    // otherwise.
    Outcome const outcome = Live(printer, steps, promise);
    return promise + ":" + outcome.broken.at(promise) + "\nafter:" + outcome.story;
}

// What the driver has beside the description. A job begins without faxes and separator sheets.
void AddFaxAndBooklets(SourceDataIntegratorInterfaces& integrator) {
    constexpr tagFeatureEnum kSending = FeatureNamed("kdrv-lanfax-send");
    constexpr tagFeatureEnum kSheets = FeatureNamed("separator-sheets");
    Capabilities(integrator).Add(FeatureNamed("kdrv-booklet")).Add(full::kFax).Add(kSheets);
    full::AddOptions(integrator, Path(kSheets), FeatureNamed("separator-sheets-type"),
                     {"slip-sheets", "none"});
    full::AddOptions(integrator, Path(full::kFax), kSending, {"lanfax-send-now", "lanfax-send-at"});
}

}  // namespace

class OfferedChoices : public testing::TestWithParam<DescribedPrinter> {};
INSTANTIATE_TEST_SUITE_P(Printers, OfferedChoices, testing::ValuesIn(GetPrinters()),
                         [](auto const& test) { return test.param.name; });

TEST_P(OfferedChoices, StayWhateverHappens) {
    DescribedPrinter const& printer = GetParam();
    std::set<std::string> broken;  // each promise once
    for (int run = 0; run < ChangesToTry(10); ++run) {
        Steps const steps = GetSteps(run);
        // The loop runs over a member of a temporary, which C++ keeps alive until the loop ends.
        // This first pass judges all promises together, and shortening then takes them one by one.
        for (auto const& [promise, unused] : Live(printer, steps).broken)
            if (broken.insert(promise).second)
                ADD_FAILURE() << Tell(printer, FindFewestSteps(printer, steps, promise), promise);
    }
}

TEST(RandomPrinters, KeepWhatTheyOffer) {
    // One folder serves all printers, and each write puts its printer in place of the one before.
    // A printer therefore has to be written right before it is used.
    std::filesystem::path const folder = platform::StateFolder() / "random";
    auto const write = [&](RandomPrinter const& printer) {
        printer.Write(folder);
        return DescribedPrinter{"Random", folder, AddFaxAndBooklets, printer.exclusions};
    };
    std::set<std::string> broken;  // each promise once
    for (int run = 0; run < ChangesToTry(10); ++run) {
        RandomPrinter const printer{unsigned(run)};
        Steps const steps = GetSteps(run);
        for (auto const& [promise, unused] : Live(write(printer), steps).broken) {
            if (!broken.insert(promise).second) continue;
            // Written anew, as shortening for an earlier promise has left a smaller printer in the
            // folder.
            Steps const fewest = FindFewestSteps(write(printer), steps, promise);
            RandomPrinter needed = printer;
            // Takes the part of the printer to cut down and returns the test for FindFewest: does
            // the promise still break when that part has fewer entries? The steps stay as they
            // were shortened.
            auto const fails = [&](auto RandomPrinter::* part) {
                // The member pointer is captured by value, since the parameter is gone when the
                // returned test runs. The printer is taken by reference, so that later cuts build
                // on earlier ones.
                return [&, part](auto const& fewer) {
                    RandomPrinter smaller = needed;
                    smaller.*part = fewer;
                    return Live(write(smaller), fewest, promise).broken.contains(promise);
                };
            };
            needed.exclusions = FindFewest(needed.exclusions, fails(&RandomPrinter::exclusions));
            // Searched with the exclusions already cut, because the line above has stored its
            // result before this search begins.
            needed.settings = FindFewest(needed.settings, fails(&RandomPrinter::settings));
            ADD_FAILURE() << "printer " << run << ", " << Tell(write(needed), fewest, promise)
                          << "\nof:" << needed.GetText();
        }
    }
}

}  // namespace drv
