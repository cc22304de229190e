// A live model with all that keeps its settings in order: handlers, covers, exception pages and inserts, and
// constraints. Whatever is changed in it, and wherever:
// - it comes to rest, and stays as it is;
// - no restriction stays broken;
// - one undo gives back what one change has made;
// - another model that takes its state over is the same.
#include <gtest/gtest.h>
#include <malloc.h>

#include <array>
#include <random>
#include <span>

#include "constraintengine/engine/constraintengine.h"
#include "datamodel/attributes/newfeature.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/specialpages/specialpagesservices.h"
#include "drvmodel/support/fullprinter.h"
#include "drvmodel/support/longrun.h"
#include "drvmodel/support/paths.h"
#include "drvmodel/support/treetext.h"

namespace drv {

namespace {

using namespace full;

constexpr tagFeatureEnum kWidth = FeatureNamed("x-dimension"), kLength = FeatureNamed("y-dimension");
constexpr tagFeatureEnum kLastApplicationSize = FeatureNamed("kdrv-last-ui-app-media-size-option");
// What handlers keep of what they have seen, the collections that they put aside, and the fields that they
// fill for a dialog.
std::set<tagFeatureEnum> const kOfHandlers{kOutput,
                                           kApplication,
                                           FeatureNamed("kdrv-media-size-custom-width"),
                                           FeatureNamed("kdrv-media-size-custom-length"),
                                           FeatureNamed("kdrv-media-size-custom-units"),
                                           FeatureNamed("kdrv-media-size-custom-name"),
                                           kLastApplicationSize,
                                           FeatureNamed("kdrv-prev_media-type"),
                                           FeatureNamed("kdrv-one-or-more-exceptions"),
                                           FeatureNamed("kdrv-one-or-more-inserts"),
                                           FeatureNamed("kdrv-insert-Before-one")};

// Each setting takes the values 0 to 3. With 60 restrictions between 20 settings, one setting can
// be the target of several and the trigger of others, so that one change may run through a whole
// chain.
constexpr int kSettings = 20;
constexpr int kRules = 60;
constexpr int kValues = 4;
// Holds for the exceptions and for the inserts on their own: ChangePages adds nothing to a list
// that has reached it, so a long run doesn't pile up pages.
constexpr std::size_t kMostPages = 4;

// Plain settings of the job and its pages, with restrictions between them: where one has its trigger, another
// can't have the refused value.
class Rules {
public:
    // The same seed gives the same restrictions, since the output of mt19937 is fixed by the
    // standard. So a fault can be found again in a new Trial that gets the same seed.
    explicit Rules(unsigned seed) {
        std::mt19937 random(seed);
        // The count must be above 0, as it divides.
        auto const pick = [&](int count) {
            return static_cast<int>(random() % static_cast<unsigned>(count));
        };
        // The value 0 is never refused, so that everything can be settled.
        for (int i = 0; i < kRules; ++i) {
            // The target comes after its trigger, so that restrictions can't run in a circle.
            // Where from is 18, the highest, the last pick has a count of 1 and gives 0, and the
            // target is 19.
            int const from = pick(kSettings - 1), to = from + 1 + pick(kSettings - 1 - from);
            // Both values are 1 to 3. {2, 1, 5, 3} means that setting 5 can't be 3 while setting 2
            // is 1. Braces are evaluated from left to right, so the trigger is drawn before the
            // refused value.
            rules_.push_back({from, 1 + pick(kValues - 1), to, 1 + pick(kValues - 1)});
        }
        for (std::size_t i = 0; i < kSettings; ++i) {
            std::string const name = "live-setting-" + std::to_string(i);
            CKString const text(name);
            // Features are known by name beyond the life of one Rules, and the tests build several
            // of them: what an earlier one has created is taken up again, not created twice.
            features_[i] = FeatureId::DoesFeatureIdExist(text)
                               ? FeatureId(text)
                               : FeatureId::CreateNewFeature({.name = name.c_str()});
            CapabilityId::EnsureCapabilityIdsExistForFeature(features_[i]);
            for (std::size_t value = 0; value < kValues; ++value)
                values_[i][value] =
                    ValueId::GetValueIdForStringValue(features_[i], CKString(std::to_string(value)));
        }
    }

    // Makes the settings known on the job and on the given pages, but gives a default to the job
    // alone, so that pages begin by following it. Rules itself stays unchanged, so that two models
    // can share it.
    void State(SourceDataIntegratorInterfaces& integrator,
               std::vector<FeatureIdWithContext> const& pages) const {
        ContextSet places = ContextSet::Job();
        for (FeatureIdWithContext const& page : pages) places.Add(page);
        std::vector<FeatureIdWithContext> order;
        for (std::size_t i = 0; i < kSettings; ++i) {
            tagFeatureEnum const feature = features_[i].GetFeatureEnum();
            Capabilities(integrator).Add(feature);
            for (FeatureIdWithContext const& page : pages) Capabilities(integrator, page).Add(feature);
            integrator.GetCapabilitiesIntegrator().AddOptionsCapability(
                Path(feature), {values_[i].begin(), values_[i].end()}, kReplaceItems);
            // The value 0 is neither a trigger nor refused, so the defaults break none of the
            // restrictions.
            integrator.GetDefaultSettings().GetOptionFeature(features_[i]).SetValue(values_[i][0]);
            order.emplace_back(features_[i]);
        }
        // A restriction leaves a target alone that ranks above its trigger.
        auto& constraints = integrator.GetConstraintsIntegrator();
        // The order is that of the indices. As a target has a higher index than its trigger, it
        // ranks below it, and so the restrictions can take effect. The cast throws std::bad_cast
        // if the model runs with another engine.
        dynamic_cast<ConstraintEngineMkII&>(constraints).SetFeatureOrder(order);
        for (auto const& [from, trigger, to, refused] : rules_)
            constraints.AddConstraintDefinition(MakeShared<ConstraintMkIIDefinition>(
                Condition(ConstrainableFeature(features_[from], places), EQUAL_TO, values_[from][trigger]),
                Condition(ConstrainableFeature(features_[to], places), NOT_EQUAL_TO, values_[to][refused]),
                ConstraintMkIIOptions()));
    }

    // A page follows the job in what it doesn't say itself.
    std::string FindViolation(ListOfFeaturesRef const& job, ListOfFeaturesRef const& page) const {
        // Compares what holds on the page: its own value, or the job's where its own is empty. If
        // the job has 1 in setting 2 and the page leaves that open, the page is held to a
        // restriction with this trigger too.
        auto const isValue = [&](std::size_t setting, std::size_t value) {
            ValueId const own = page.GetOptionFeature(features_[setting]).GetValue();
            return (own == ValueId() ? job.GetOptionFeature(features_[setting]).GetValue() : own) ==
                   values_[setting][value];
        };
        // The first broken restriction is enough; an empty text says that there is none.
        for (auto const& [from, trigger, to, refused] : rules_)
            if (isValue(from, trigger) && isValue(to, refused))
                return "setting " + std::to_string(to) + " doesn't follow " + std::to_string(from);
        return {};
    }

private:
    // The constructor takes int, as the numbers are drawn. Without it, the braces above would
    // refuse to narrow a variable int to std::size_t.
    struct Rule {
        std::size_t from, trigger, to, refused;
        Rule(int newFrom, int newTrigger, int newTo, int newRefused)
            : from(std::size_t(newFrom)),
              trigger(std::size_t(newTrigger)),
              to(std::size_t(newTo)),
              refused(std::size_t(newRefused)) {}
    };

    std::array<FeatureId, kSettings> features_;
    std::array<std::array<ValueId, kValues>, kSettings> values_;  // of each
    std::vector<Rule> rules_;
};

// A model of the full printer with the restrictions added, which can be changed at random, taken
// back, undone and loaded from another. Its randomness comes from the generators passed in. It
// keeps a reference to the Rules, which must outlive it.
class LiveModel {
public:
    explicit LiveModel(Rules const& rules)
        : rules_(rules),
          model_(
              [&rules](SourceDataIntegratorInterfaces& integrator) {
                  StatePrinter(integrator);
                  rules.State(integrator, GetPages());
              },
              &host_) {
        // Undo needs the recording. It begins once the model is built, so that a run starts with
        // no change behind it.
        model_.services.RecordTransactions();
        // Registered for the whole of the current settings, so that what handlers and restrictions
        // change in answer is counted as well as the change itself.
        model_.services.RegisterObserver(counter_, SETTINGS_CURRENT, Path(kAnyFeature),
                                         FEAT_CHANGE_VALUE_CHANGED, OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION);
    }

    // About one change in ten adds or deletes pages, the others set a value. Each starts a new
    // line of the story, even if it then finds nothing to do.
    void Change(std::mt19937& random) {
        auto const pick = [&](std::size_t count) { return random() % count; };
        changes_ += "\n  ";
        if (pick(10) == 0)
            ChangePages(random);
        else
            ChangeSetting(random);
    }
    // As one change for the user.
    void ChangeAll(std::vector<std::mt19937> const& each) {
        counter_.changes = 0;
        changes_.clear();
        // Held until the function returns, so that the changes belong to one transaction, which a
        // single Undo takes back.
        auto const transaction = model_.services.GetOpenTransactionRef();
        // Works on a copy of each generator. Every change has numbers of its own, so leaving one
        // out doesn't shift those of the next.
        for (std::mt19937 random : each) Change(random);
    }
    int GetNumberOfChanges() const { return counter_.changes; }
    std::string const& GetChanges() const { return changes_; }  // of the last call, and what was taken back
    void ChangeAndTakeBack(std::mt19937 random) {
        auto transaction = model_.services.GetOpenTransactionRef();
        changes_ += "\n  and back:";
        Change(random);
        // Closing with false gives the transaction up: Step expects the settings to be as they
        // were before it.
        transaction.Close(false);
    }
    void Undo() { model_.services.UndoLastTransaction(); }
    // A mass set with nothing in it. Step takes it as a fault if its closing still changes
    // something.
    void Settle() { MassSet(model_.services).Close(); }
    void TakeOver(LiveModel& other) {
        model_.manager.ImportDataModelState(other.model_.manager.ExportDataModelState(),
                                            E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
    }

    // Without the drafts of dialogs, which come and go without the user's changes, and without what a handler
    // remembers of the application.
    std::string GetText(SettingsInText which = kAllSettings) {
        return ToText(
            model_.manager.GetCurrentSettingsRef().GetListOfAttributes(), which,
            {FeatureNamed("kdrv-ui-page-overrides-temp-col"), FeatureNamed("kdrv-ui-insert-sheet-temp-col")});
    }
    std::string FindViolation() {
        ListOfFeaturesRef const job = model_.services.GetFeatures();
        // The places are listed anew, since changes may have added or deleted pages. The job is
        // among them and is compared with itself.
        for (FeatureIdWithContext const& place : GetPlaces())
            if (auto const violation = rules_.FindViolation(job, model_.services.GetListOfFeatures(place));
                !violation.empty())
                return place.GetDumpDisplayString(false).ToUtf8() + ": " + violation;
        return {};
    }

private:
    // The job and its pages.
    std::vector<FeatureIdWithContext> GetPlaces() {
        // The job comes first, and ChangeSetting relies on that. The items of both lists are
        // counted at the time of the call, so the result is out of date once pages are added or
        // deleted.
        std::vector<FeatureIdWithContext> places{Path(), Path(kFrontCover), Path(kBackCover)};
        for (tagFeatureEnum const list : {kExceptions, kInserts})
            for (std::uint32_t i = 0; i < model_.services.GetListOfValues(Path(list)).GetNumItems(); ++i)
                places.push_back(Path(list, Item{i}));
        return places;
    }

    void ChangePages(std::mt19937& random) {
        auto const pick = [&](std::size_t count) { return static_cast<std::uint32_t>(random() % count); };
        SpecialPagesServices& pages = model_.services.GetSpecialPagesServices();
        SpecialPagesSummaryItemList summary;
        summary.PopulateFromSpecialPages({&pages.GetExceptions(), &pages.GetInserts()});
        // About a third of the rows is chosen, whatever the switch below then does with them.
        SelectedSpecialPageItems selected;
        while (summary.HasMoreItems()) {
            auto const& row = summary.GetNextItem();
            if (pick(3) == 0) selected.AddSelectedItem(row);
        }
        std::uint32_t const page = pick(9);
        // Adding an exception, adding an insert and deleting the selected pages take one number of
        // five each; the deletion of a single item takes the other two.
        switch (pick(5)) {
            case 0:
                if (pages.GetExceptions().GetTotalPageRanges() >= kMostPages) return;
                changes_ += "add an exception";
                // AddExceptions makes its page from the draft that a dialog fills, so the draft is
                // set up first.
                pages.InitializeTempExceptionCollectionForAddOrEdit({});
                // The range starts at 1 to 9 and is one to three pages long: with page 4 and a
                // pick of 2 it is 5 to 7.
                return pages.AddExceptions({{page + 1, page + 1 + pick(3)}}, 100);
            case 1:
                if (pages.GetInserts().GetTotalInserts() >= kMostPages) return;
                changes_ += "add an insert";
                pages.InitializeTempInsertCollectionForAddOrEdit({});
                return pages.AddInserts({page}, 100);
            case 2:
                changes_ += "delete selected pages";
                return pages.DeleteItems(selected);
            default:
                changes_ += "delete an item";
                auto lists = model_.services.GetListOfValues(Path(pick(2) ? kInserts : kExceptions));
                // An empty list is left alone; a pick from 0 would divide by 0.
                if (lists.GetNumItems() > 0) lists.DeleteItem(pick(lists.GetNumItems()));
        }
    }

    void ChangeSetting(std::mt19937& random) {
        auto const pick = [&](std::size_t count) { return static_cast<std::uint32_t>(random() % count); };
        auto const places = GetPlaces();
        // Half of the changes go to the job straight away, the others to a place drawn from the
        // whole list, the job included. With the job and two covers alone, the job gets two
        // thirds.
        FeatureIdWithContext collection = places[pick(2) ? 0 : pick(places.size())];
        bool const isJob = collection.IsFeatJob();
        // The steps to go down from the place; the empty list stays at the place itself. For the
        // job the empty one comes twice, which makes its own settings more likely.
        std::vector<std::vector<tagFeatureEnum>> inside{{},
                                                        {kMediaCollection},
                                                        {kMediaCollection, kSize},
                                                        {kOutput, kMediaCollection},
                                                        {kOutput, kMediaCollection, kSize}};
        if (isJob)
            inside.insert(inside.end(),
                          {{}, {kApplication, kMediaCollection}, {kFinishings, kBinding}, {kFax}});
        if (isJob && model_.services.GetListOfFeatures(Path(kOverlay)).IsSpecified())
            inside.push_back({kOverlay});
        for (tagFeatureEnum const member : inside[pick(inside.size())]) collection.PushFeature(member);

        std::vector<FeatureId> members;
        // The members come from the capabilities, not from a fixed list, so that settings stated
        // by the printer or by the rules are reached without being named here. What handlers keep
        // for themselves is left out.
        auto const sets =
            model_.manager.GetCapabilitiesIntegrator().GetSupportedFeatureSets(collection, false);
        for (std::size_t i = 0; i < sets.GetNumSharedFeatureIdSets(); ++i)
            for (auto const& feature : sets.GetSharedFeatureIdSetRef(i).GetFeatures())
                if (!kOfHandlers.contains(feature->GetFeatureEnum())) members.push_back(*feature);
        // The place may lack the collection that was drawn; then nothing changes, and there is
        // nothing to pick from.
        if (members.empty()) return;
        FeatureIdWithContext const path(collection, members[pick(members.size())]);
        SetAnyValue(path, random);
        // Read back after the change, so that the story shows what the model has made of the
        // value, not what was asked for.
        auto const value = model_.manager.GetCurrentSettingsRef().CloneAttributeValue(path);
        changes_ += path.GetDumpDisplayString(true).ToUtf8() + " = " + (value ? ToText(*value) : "nothing");
    }

    // Chooses a value by the kind of setting that the services return. A kind without a branch
    // below stays as it is.
    void SetAnyValue(FeatureIdWithContext const& path, std::mt19937& random) {
        auto const pick = [&](std::size_t count) { return random() % count; };
        auto const setting = model_.services.GetFeature(path);
        // Required settings, those of the overlay and the overlay's name get other values but
        // aren't switched off.
        bool const isRequired = model_.manager.GetCapabilitiesIntegrator().IsRequired(path) ||
                                path.Contains(FeatureId(kOverlay)) ||
                                path.Contains(FeatureId(FeatureNamed("kdrv-ui-image-overlay-name")));
        // The draw stands before the question whether the setting is required, so it uses up one
        // number in either case.
        if (pick(8) == 0 && !isRequired) return setting->SetIsSpecified(!setting->IsSpecified());
        if (auto* const option = dynamic_cast<OptionFeatureRef*>(setting.get())) {
            std::vector<ValueId> values;
            model_.manager.GetCapabilitiesIntegrator().GetSupportedValueIds(path, values);
            if (!values.empty()) return option->SetValue(values[pick(values.size())]);
            option->SetValue(CKString(pick(2) ? "Letterhead" : "Draft"));
        } else if (auto* const flag = dynamic_cast<BooleanFeatureRef*>(setting.get())) {
            flag->SetValue(pick(2) == 0);
        } else if (auto* const number = dynamic_cast<IntegerFeatureRef*>(setting.get())) {
            number->SetValue(static_cast<std::int32_t>(1 + pick(300)));
        } else if (dynamic_cast<DimensionFeatureRef*>(setting.get())) {
            constexpr int kSides[][2]{{210, 297}, {216, 279}, {297, 420}, {123, 234}};
            auto const& sides = kSides[pick(std::size(kSides))];
            // Both sides are set together as one size, such as 210 by 297, whichever dimension was
            // drawn. A side that the collection lacks is passed over. The mass set holds them
            // together, so that a new width isn't left with the old length.
            MassSet massSet(model_.services);
            for (auto const& [side, length] : {std::pair(kWidth, sides[0]), {kLength, sides[1]}})
                if (FeatureIdWithContext const member(*path.GetContext(), side);
                    model_.services.IsFeatureSupported(member))
                    model_.services.GetDimensionFeature(member).SetValue(Dimension(length, kMillimetre));
            massSet.Close();
        } else if (auto* const resolution = dynamic_cast<ResolutionFeatureRef*>(setting.get())) {
            resolution->SetValue(pick(2) ? Resolution(600, 600, UNITS_DPI)
                                         : Resolution(2400, 1200, UNITS_DPI));
        }
    }

    // Counts notifications. ChangeAll sets it back to 0, and Step reads it right after that,
    // before settling and undoing add to it.
    struct Counter final : IObserver {
        int changes = 0;
        void ProcessNotification(INotification const&, unsigned) override { ++changes; }
    } counter_;
    std::string changes_;
    Rules const& rules_;
    Host host_;
    // Declared last: the model is given the host and the counter, so both are made before it and
    // destroyed after it.
    DataModel model_;
};

// A run goes in steps: some changes as one for the user, then a load into another model, then an undo. Each
// part is a choice of its own, so that a run can be repeated without some of them.
enum Part : unsigned { kFirstChange, kLastChange = 2, kLoad, kUndo, kParts };
// Of the parts of a step, 0 to 2 are changes, 3 is the load and 4 the undo. The pair also seeds
// the generator of the choice.
struct Choice {
    unsigned step, part;
};
using Choices = std::vector<Choice>;

// The list is ordered by step, then by part, and Step and FindFault rely on it. Steps take turns
// with three, two and one changes: step 0 has the parts 0 to 4, step 1 has 1, 2 and 4, step 2 has
// 2 and 4. Step 10 has 1 to 4, as a load comes with one step in ten.
Choices GetChoices(int steps) {
    Choices choices;
    for (unsigned step = 0; step < static_cast<unsigned>(steps); ++step)
        for (unsigned part = step % (kLastChange + 1); part < kParts; ++part)
            if (part != kLoad || step % 10 == 0) choices.push_back({step, part});
    return choices;
}

// A model, and another one that takes over its state.
class Trial {
public:
    explicit Trial(unsigned seed) : seed_(seed), rules_(seed) {}

    // All choices of one step. Answers what is wrong after it, if anything is.
    std::string Step(std::span<Choice const> choices) {
        // What the step before has left, to compare with after an undo. If a fault ends this step
        // early, the members can remain moved from, and FindFault goes no further.
        std::string const before = std::move(text_), chosenBefore = std::move(chosen_);
        std::vector<std::mt19937> changes;
        // The changes are taken off the front, then the load, if there is one; what is left is the
        // undo. Each of them may be missing from a shortened run.
        while (!choices.empty() && choices.front().part <= kLastChange) {
            changes.push_back(GetRandom(choices.front()));
            choices = choices.subspan(1);
        }
        model_.ChangeAll(changes);
        // So many notifications are taken for handlers and restrictions that keep answering each
        // other.
        if (model_.GetNumberOfChanges() >= 1000) return "the model doesn't come to rest";
        if (auto violation = model_.FindViolation(); !violation.empty()) return violation;
        text_ = model_.GetText();
        chosen_ = model_.GetText(kSpecifiedOnly);
        model_.Settle();
        if (auto fault = Compare("settled again", model_.GetText(), text_); !fault.empty()) return fault;
        if (!choices.empty() && choices.front().part == kLoad) {
            // The other model still holds what it took over last, so this also shows that nothing
            // of that remains.
            other_.TakeOver(model_);
            auto fault = Compare("loaded", other_.GetText(kSpecifiedOnly), model_.GetText(kSpecifiedOnly));
            if (!fault.empty()) return fault;
            choices = choices.subspan(1);
        }
        if (choices.empty()) return {};
        // Four steps in five make one more change and give it up; the steps 0, 5, 10 and so on
        // undo the changes that were kept.
        if (choices.front().step % 5 != 0) {
            model_.ChangeAndTakeBack(GetRandom(choices.front()));
            return Compare("taken back", model_.GetText(), text_);
        }
        // If nothing specified has changed, an undo might take back an earlier step instead.
        if (chosen_ == chosenBefore) return {};
        model_.Undo();
        // The next step starts from the undone state, so both texts go back with the model.
        text_ = model_.GetText();
        chosen_ = chosenBefore;
        return Compare("undone", text_, before);
    }
    std::string const& GetChanges() const { return model_.GetChanges(); }

private:
    std::mt19937 GetRandom(Choice const& choice) const {
        // A number of its own for each choice: seed 1, step 10 and part 4 give 1000003 + 50 + 4 =
        // 1000057. It doesn't depend on what was drawn before, so the choices left in a shortened
        // run draw the same numbers as in the full one.
        return std::mt19937(seed_ * 1'000'003 + choice.step * kParts + choice.part);
    }
    static std::string Compare(char const* what, std::string const& now, std::string const& expected) {
        if (now == expected) return {};
        return std::string(what) + ":\n  " + now + "\ninstead of\n  " + expected;
    }

    unsigned const seed_;
    // The order of the members matters: the models keep a reference to the rules, and the texts
    // are read from the first model.
    Rules const rules_;
    LiveModel model_{rules_}, other_{rules_};
    std::string text_ = model_.GetText(), chosen_ = model_.GetText(kSpecifiedOnly);
};

// Leaves out what comes after the first fault.
std::string FindFault(Trial& trial, Choices& choices, std::string* story = nullptr) {
    // One pass for each step still in the list, with the choices that bear its number; numbers may
    // be missing in between.
    for (auto next = choices.begin(); next != choices.end();) {
        auto const first = next;
        next =
            std::find_if(first, choices.end(), [&](Choice const& each) { return each.step != first->step; });
        std::string fault = trial.Step({first, next});
        if (story) *story += "step " + std::to_string(first->step) + ":" + trial.GetChanges() + '\n';
        if (fault.empty()) continue;
        // The step with the fault is kept, as it is needed to show it again.
        choices.erase(next, choices.end());
        return fault;
    }
    return {};
}

// Takes a new Trial, so that nothing of an earlier run has a part in the result.
std::string FindFault(unsigned seed, Choices& choices, std::string* story = nullptr) {
    Trial trial(seed);
    return FindFault(trial, choices, story);
}

}  // namespace

TEST(LiveSettling, EverythingAgreesAfterAnyChange) {
    for (unsigned seed = 1; seed <= 5; ++seed) {
        Choices choices = GetChoices(ChangesToTry(200));
        if (FindFault(seed, choices).empty()) continue;
        // The call above has already cut off what came after the fault. Here FindFault gets a
        // copy, since it shortens the list that it is given.
        choices = FindFewest(choices, [&](Choices fewer) { return !FindFault(seed, fewer).empty(); });
        std::string story;
        // Runs the few choices left once more, this time to write down what they did.
        std::string const fault = FindFault(seed, choices, &story);
        ADD_FAILURE() << "seed " << seed << ":\n" << story << fault;
    }
}

TEST(LiveSettling, TakesNoMoreMemoryWithTime) {
    Trial trial(1);
    Choices choices = GetChoices(ChangesToTry(100));
    // The number comes from glibc's allocator and counts the bytes in use in the whole process,
    // not those of the trial alone.
    auto const getMemoryAfterChanges = [&] {
        EXPECT_EQ(FindFault(trial, choices), "");
        return mallinfo2().uordblks;
    };
    // The first run fills what is allocated once and then kept. The second repeats the choices on
    // the same trial and must add less than 1000000 bytes.
    std::size_t const before = getMemoryAfterChanges();
    EXPECT_LT(getMemoryAfterChanges(), before + 1'000'000);
}

}  // namespace drv
