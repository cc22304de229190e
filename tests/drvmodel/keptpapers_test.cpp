// Two programs of a user keep papers at the same time. Each shows what was in the file when it read it, with
// the user's changes since; the file has the changes of both. No undo, no saved state and no other program
// brings back or takes away a paper.
#include <gtest/gtest.h>

#include <numeric>

#include "datamodel/namedpaper/paperfeatures.h"
#include "drvmodel/support/dialogsession.h"
#include "drvmodel/support/longrun.h"
#include "drvmodel/support/paperfile.h"
#include "drvmodel/support/randomuser.h"
#include "support/testdata.h"

namespace drv {

namespace {

using Names = std::set<std::string>;

// Puts a space before every name, so callers join the result without one: `", not" +
// ToText(expected)` reads ", not Paper3 Paper7". An empty set gives an empty text.
std::string ToText(Names const& names) {
    std::string text;
    for (std::string const& name : names) text += " " + name;
    return text;
}

// The static is built on the first call and then serves all sessions of the test process, so
// nothing may depend on a fresh printer per run.
DescribedPrinter const& GetPrinter() {
    static DescribedPrinter const printer{"Example", GetTestDataPath("../../examples/products/EC20")};
    return printer;
}

// One running program and what the test expects of it. `made` and `gone` are the changes that OK
// still has to bring to the file; `shown` is the whole list that the session must return.
struct Program {
    std::unique_ptr<DialogSession> session = std::make_unique<DialogSession>(GetPrinter());
    std::optional<Names> shown;  // once the papers were read
    Names made, gone;            // since then, or since OK
};

// Drives two real sessions and keeps a simple model of sets of names beside them. After a step,
// the sessions or the file are compared with the model, and the first difference is kept in
// `promise` and `fault`.
class Day {
public:
    // The seed alone determines the draws of a step, and a new paper is named after it. Leaving
    // out other steps therefore doesn't shift the draws of this one, which `FindFewest` relies on.
    // Different seeds can't make two papers of the same name.
    void Step(unsigned seed) {
        RandomUser user(seed);
        std::size_t const number = user.Pick(2);
        Program& program = programs_[number];
        what = "program " + std::to_string(number + 1) + ": ";
        try {
            Happen(program, user, "Paper" + std::to_string(seed));
        } catch (std::exception const& exception) {
            Expect("nothing throws", exception.what());
        }
    }

    std::string what, promise, fault;  // the first one that was broken

private:
    // An empty `newFault` means that the promise was kept. Later faults are dropped, as they may
    // just follow from the first.
    void Expect(char const* newPromise, std::string const& newFault) {
        if (newFault.empty() || !promise.empty()) return;
        promise = newPromise;
        fault = newFault;
    }
    // Compares names alone; a paper with the right name and other contents passes here.
    void ExpectNames(char const* newPromise, NamedTexts const& papers, Names const& expected) {
        Names names;
        for (auto const& [name, unused] : papers) names.insert(name);
        if (names != expected) Expect(newPromise, ToText(names) + ", not" + ToText(expected));
    }

    // Five of the eleven draws have a case of their own, the other six change papers. Cases that
    // `break` go on to the comparison at the end, those that `return` skip it.
    void Happen(Program& program, RandomUser& user, std::string const& newName) {
        DialogSession& session = *program.session;
        switch (user.Pick(11)) {
            case 0:
                what += "a new start";
                // The new session is made before the old one is destroyed. Changes that weren't
                // confirmed are forgotten with it, and `shown` is empty until the papers are read
                // again.
                program = {};
                return;
            case 1:
                what += "its state is saved";
                // Both programs share `state_`, so one may load what the other has saved, and the
                // state may be older than the papers now shown.
                state_ = session.SaveState();
                return;
            case 2:
                if (!state_) return;
                what += "the state is loaded";
                // The model isn't touched here: after loading, the program must still show the
                // same papers as before.
                session.LoadState(*state_);
                break;
            case 3:
                what += "OK";
                session.Confirm();
                // Mirrors what OK does to the file. If program 1 changed Paper3 while program 2
                // deleted it and pressed OK, the OK of program 1 puts Paper3 back, since it is in
                // `made`.
                file_.insert(program.made.begin(), program.made.end());
                for (std::string const& name : program.gone) file_.erase(name);
                program.made = program.gone = {};
                // A new session reads the file for itself, independent of what either program
                // shows. `shown` stays as it is, so the other program's papers don't appear in
                // this one.
                return ExpectNames("the file has the changes of both",
                                   DialogSession(GetPrinter()).GetPapers(), file_);
            case 4:
                if (!program.shown) return;
                ChangeSize(program, user.Pick(2) == 0);
                break;
            default:
                ChangePapers(program, user, newName);
        }
        if (program.shown)
            ExpectNames("a program shows what its user has", session.GetPapers(), *program.shown);
    }

    // A paper that was changed stays, whoever has deleted it elsewhere meanwhile.
    static void NoteChanges(Program& program, NamedTexts const& before) {
        // A paper counts as changed if its name was there before with another text. New and
        // deleted papers are left out, as `ChangePapers` records those itself.
        for (auto const& [name, text] : program.session->GetPapers())
            if (auto const old = before.find(name); old != before.end() && old->second != text)
                program.made.insert(name);
    }

    // Papers of that size change with it.
    void ChangeSize(Program& program, bool isDeleted) {
        DialogSession& session = *program.session;
        NamedTexts const papers = session.GetPapers();
        // If the session returns false, the step ends without a change to the model.
        if (isDeleted ? !session.DeleteOwnSize()
                      : !session.ChangeOwnSize({170, kMillimetre}, {300, kMillimetre}))
            return;
        what +=
            isDeleted ? "the size of the job is deleted, and made anew" : "the size of the job is changed";
        // Uses the name that `custom_size[Strip]` in `Describe` refers to, with other sides than
        // the change above, so papers of that size may get a new text.
        if (isDeleted) session.SaveOwnSize("Strip", {160, kMillimetre}, {320, kMillimetre});
        NoteChanges(program, papers);
    }

    void ChangePapers(Program& program, RandomUser& user, std::string const& newName) {
        DialogSession& session = *program.session;
        NamedTexts const papers = session.GetPapers();
        if (!program.shown) {
            // The first look at the papers fixes what this program shows: the file as it is now,
            // with later changes of the other program left out.
            program.shown = file_;
            ExpectNames("a program shows what is in the file", papers, file_);
        }
        // Kept for the undo below. The null session avoids starting another one just for the copy.
        Program const before{nullptr, program.shown, program.made, program.gone};
        // Without papers there is nothing to pick from, so a new one is made.
        if (papers.empty() || user.Pick(2)) {
            what += "new " + newName;
            session.SavePaper(nullptr, [&](ListOfFeaturesRef const& draft) {
                draft.GetOptionFeature(paper::kNameInJob).SetValue(CKString(newName));
                Describe(draft, user);
            });
            program.shown->insert(newName);
            program.made.insert(newName);
        } else {
            std::string const name =
                std::next(papers.begin(), std::ptrdiff_t(user.Pick(papers.size())))->first;
            NamedPaperItem* const paper = session.FindPaper(name);
            if (!paper) return Expect("each paper can be found", name);
            switch (user.Pick(4)) {
                case 0:
                    what += "delete " + name;
                    session.services.GetNamedPaperServices().DeleteItem(*paper);
                    // The name moves from `made` to `gone`, so it is never in both. A paper made
                    // and deleted before OK was never in the file, where erasing it then does
                    // nothing.
                    program.shown->erase(name);
                    program.made.erase(name);
                    program.gone.insert(name);
                    break;
                case 1:
                    what += "open and keep " + name;
                    // The draft is left alone, and the texts are compared, not just the names.
                    session.SavePaper(paper, [](auto const&) {});
                    Expect("a paper that is opened and kept stays as it is",
                           Compare(papers, session.GetPapers()));
                    break;
                case 2:
                    what += "print on " + name;
                    session.services.GetNamedPaperServices().UseInJob(*paper, {});
                    Expect("paper has the sides of its size", session.FindWrongSides());
                    break;
                default:
                    what += "change " + name;
                    session.SavePaper(paper, [&](auto const& draft) { Describe(draft, user); });
                    // `Describe` may draw the values the paper already has. Its text is then the
                    // same and it isn't noted as changed.
                    NoteChanges(program, papers);
            }
        }
        // A step that left the papers as they were is not undone.
        if (user.Pick(4) || session.GetPapers() == papers) return;
        what += ", undone";
        session.services.UndoLastTransaction();
        Expect("an undo brings back the papers", Compare(papers, session.GetPapers()));
        // Takes back the model with the papers, but not the session, which is null in `before`.
        program.shown = before.shown;
        program.made = before.made;
        program.gone = before.gone;
    }

    // Every value drawn is also added to `what`, so the story of a failure tells how the paper was
    // described.
    void Describe(ListOfFeaturesRef const& draft, RandomUser& user) {
        auto const choose = [&](tagFeatureEnum setting, std::initializer_list<char const*> values) {
            char const* const value = values.begin()[user.Pick(values.size())];
            draft.GetOptionFeature({kMediaCollection, setting}).SetValue(CKString(value));
            what += std::string(" ") + value;
        };
        choose(paper::kType, {"stationery", "labels", "transparency"});
        choose(paper::kColor, {"white", "blue", "green"});
        choose(paper::kSizeOption, {"iso-a4", "na-letter", "custom_size[Strip]"});
    }

    Program programs_[2];
    // What the file is expected to hold, updated at OK.
    Names file_;
    std::optional<ByteBuffer> state_;
};

using Steps = std::vector<unsigned>;

struct Outcome {
    std::string promise, fault, story;
};
// Clears the papers and own sizes first, so that the same steps can be replayed from the same
// start. `Day` has to come after that, because its sessions start when it is constructed.
Outcome Live(Steps const& steps) {
    std::filesystem::remove_all(GetUserPaperFile().parent_path());
    DialogSession::ResetOwnSizes();
    Day day;
    std::string story;
    for (unsigned const step : steps) {
        day.Step(step);
        story += "\n  " + std::to_string(step) + ": " + day.what;
        if (!day.promise.empty()) break;
    }
    return {day.promise, day.fault, story};
}

}  // namespace

TEST(KeptPapers, StayUntilTheirUserDeletesThem) {
    std::set<std::string> broken;  // each promise once
    for (int run = 0; run < ChangesToTry(20); ++run) {
        Steps steps(40);
        // Run 2 gets the seeds 80 to 119, so no two runs share a step.
        std::iota(steps.begin(), steps.end(), unsigned(steps.size()) * unsigned(run));
        std::string const promise = Live(steps).promise;
        if (promise.empty() || !broken.insert(promise).second) continue;
        // Shortens the first run that broke a promise to fewer steps that still break the same
        // one. The fault may differ, so the steps are lived once more for the report.
        steps = FindFewest(steps, [&](Steps const& fewer) { return Live(fewer).promise == promise; });
        auto const [unused, fault, story] = Live(steps);
        ADD_FAILURE() << promise << ":" << fault << "\nafter:" << story;
    }
}

}  // namespace drv
