// Settling a model after one change, and reading what the user interface shows.
//
// 1,400 settings with five values each, and 1,000 constraints between random pairs of them: when the stronger
// setting has a certain value, the weaker one must not have a certain other. One change in ten breaks a
// constraint. Further constraints stand between settings that don't change: they cost nothing.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include <ctime>
#include <random>

#include "../../tests/drvmodel/support/memoryhost.h"
#include "constraintengine/engine/stateinfomanager.h"
#include "datamodel/attributes/newfeature.h"

namespace drv {

namespace {

constexpr int kSettings = 1400;
// These follow the others, at indexes 1400 to 1499, and ChangeOne doesn't pick them.
constexpr int kQuietSettings = 100;
constexpr int kValues = 5;

// Values are numbered from 0 here, so 0 to 4 stand for the enum values 5002 to 5006.
tagValueEnum MakeValue(int value) { return tagValueEnum{5002 + value}; }
FeatureInfo::Value MakeOption(int value) { return MakeShared<OptionValue>(ValueId(MakeValue(value))); }

class Model {
public:
    // Settings come first, then their order, then the constraints, and Initialize last, when the
    // engine has been told everything.
    explicit Model(int quietConstraints = 0) {
        host_->isLogging = false;
        ValSet values;
        for (int i = 0; i < kValues; ++i) values.Add(MakeValue(i));
        for (int i = 0; i < kSettings + kQuietSettings; ++i) {
            // The counter goes on across models, so a second model starts at setting-1500 and
            // doesn't collide with the names of the first.
            static int created = 0;  // names are taken for good
            std::string const name = "setting-" + std::to_string(created++);
            paths_.emplace_back(FeatureId::CreateNewFeature({.name = name.c_str()}));
            (*host_)[paths_.back()] = {.value = MakeOption(0),
                                       .defaultValue = MakeOption(0),
                                       .supportedValues = values,
                                       .isRequired = true};
        }
        engine_.SetFeatureOrder(paths_);
        // Only these constraints are remembered, as ChangeOne looks among them for one to break.
        // The quiet ones go to the engine alone.
        for (int i = 0; i < 1000; ++i) rules_.push_back(AddConstraint(0, kSettings));
        for (int i = 0; i < quietConstraints; ++i) AddConstraint(kSettings, kQuietSettings);
        engine_.Initialize();
    }

    // Whether the change broke a constraint.
    bool ChangeOne() {
        // This random change is what happens unless a rule is found below that can be broken.
        int setting = Pick(kSettings);
        int value = Pick(kValues);
        // Random changes break a constraint too seldom; some are made to.
        for (int tries = Pick(20) == 0 ? 10 : 0; tries > 0; --tries) {
            // One call in twenty tries up to ten rules. A rule can be broken only while its
            // stronger setting holds the trigger; the weaker one is then given the forbidden
            // value. If none of the ten fits, the random change stands.
            Rule const& rule = rules_[Pick(static_cast<int>(rules_.size()))];
            if (Get(rule.from) != rule.trigger) continue;
            setting = rule.to;
            value = rule.forbidden;
            break;
        }
        host_->Change(paths_[setting], MakeOption(value));
        // Read between the change and the settling, so that any increase comes from the
        // constraints' reaction to this change.
        unsigned const changesBefore = host_->changesByConstraints;
        host_->Settle();
        return host_->changesByConstraints > changesBefore;
    }

    FeatureIdWithContext const& GetPath(int setting) const { return paths_[setting]; }
    ConstraintEngineMkII& GetEngine() { return engine_; }
    // Gives 0 to count - 1, so count must be at least 1. The generator has its default seed, which
    // makes each model go through the same sequence.
    int Pick(int count) { return static_cast<int>(random_() % count); }

private:
    // Settings are indexes into paths_, and trigger and forbidden are value numbers from 1 to 4.
    struct Rule {
        int from, trigger, to, forbidden;
    };

    // The weaker setting has a higher index than the stronger one, so constraints can't form a
    // circle. With 100 settings, from is at most 98; then Pick(1) gives 0 and to is 99.
    Rule AddConstraint(int firstSetting, int settings) {
        int const from = Pick(settings - 1);
        int const to = from + 1 + Pick(settings - from - 1);
        // Value 0 is left out because every setting starts with it, so a new model breaks no
        // constraint. Within braces the two picks are made from left to right.
        Rule const rule{firstSetting + from, 1 + Pick(kValues - 1), firstSetting + to, 1 + Pick(kValues - 1)};
        // The pair reads as: if the first condition holds, the second must hold too.
        engine_.AddConstraintDefinition(MakeShared<ConstraintMkIIDefinition>(
            Condition(paths_[rule.from].GetFeatureId(), EQUAL_TO, MakeValue(rule.trigger)),
            Condition(paths_[rule.to].GetFeatureId(), NOT_EQUAL_TO, MakeValue(rule.forbidden))));
        return rule;
    }

    // The cast relies on every value in the host being an option, as MakeOption makes them.
    // Subtracting value 0 gives the number back: 5004 becomes 2.
    int Get(int setting) {
        auto const& value = static_cast<OptionValue const&>(*(*host_)[paths_[setting]].value);
        return value.GetValueIdValue().GetValueEnum() - MakeValue(0);
    }

    std::minstd_rand random_;
    // The host stands before the engine because the engine is constructed with it.
    SharedPtr<MemoryHost> host_{new MemoryHost};
    ConstraintEngineMkII engine_{host_};
    std::vector<FeatureIdWithContext> paths_;
    std::vector<Rule> rules_;
};

// What a print dialog does when it opens: 1,000 rules between 150 options are stated, their constraints are
// made, and all options are settled for the first time.
class Start {
public:
    explicit Start(ContextSet const& contexts) : contexts_(contexts) {
        // Names can be taken only once in a process, so the features are made by the first Start
        // and shared by all later ones.
        static std::vector<FeatureId> const features = [] {
            std::vector<FeatureId> made;
            for (int i = 0; i < kOptions; ++i)
                made.push_back(
                    FeatureId::CreateNewFeature({.name = ("option-" + std::to_string(i)).c_str()}));
            return made;
        }();
        features_ = &features;
        host_->isLogging = false;
        // The host gets each option once per context, so a larger context set means more settings
        // for the same 150 options.
        ValSet const values{MakeValue(0), MakeValue(1), MakeValue(2), MakeValue(3), MakeValue(4)};
        for (FeatureId const& feature : features)
            for (auto const& context : contexts_)
                (*host_)[FeatureIdWithContext(*context, feature)] = {
                    .value = MakeOption(0), .defaultValue = MakeOption(0), .supportedValues = values};
    }

    // The generator is local and has the default seed, so each Start states the same rules and
    // rounds can be compared. As in Model, rules point from a lower to a higher option and leave
    // out value 0.
    void StateRules() {
        std::minstd_rand random;
        auto const pick = [&random](int count) { return static_cast<int>(random() % count); };
        for (int i = 0; i < 1000; ++i) {
            int const from = pick(kOptions - 1), to = from + 1 + pick(kOptions - from - 1);
            // One definition covers all contexts at once, so the number of definitions stays at
            // 1,000 whichever set is used.
            engine_.AddConstraintDefinition(MakeShared<ConstraintMkIIDefinition>(
                Condition(ConstrainableFeature((*features_)[from], contexts_), EQUAL_TO,
                          MakeValue(1 + pick(4))),
                Condition(ConstrainableFeature((*features_)[to], contexts_), NOT_EQUAL_TO,
                          MakeValue(1 + pick(4)))));
        }
    }
    void MakeConstraints() { engine_.Initialize(); }
    // Reports every option in every context as changed, though it keeps value 0. The rules are
    // triggered by values 1 to 4, so none of them applies.
    void Settle() {
        for (FeatureId const& feature : *features_)
            for (auto const& context : contexts_)
                host_->Change(FeatureIdWithContext(*context, feature), MakeOption(0));
        host_->Settle();
    }

private:
    static constexpr int kOptions = 150;

    ContextSet const contexts_;
    std::vector<FeatureId> const* features_;
    SharedPtr<MemoryHost> host_{new MemoryHost};
    ConstraintEngineMkII engine_{host_};
};

// A list of pages, each with settings of its own and 50 constraints between them.
class PagesModel {
public:
    // Builds a chain: for i from 1 to 50, value 1 in setting i - 1 forbids value 2 in setting i.
    PagesModel() {
        host_->isLogging = false;
        for (int i = 0; i < kSettingsOfPage; ++i) {
            static int created = 0;
            std::string const name = "setting-of-page-" + std::to_string(created++);
            features_.push_back(FeatureId::CreateNewFeature({.name = name.c_str()}));
        }
        ContextSet pages;
        // The constraints are stated for the list as a whole and not for a certain page, so they
        // needn't be stated again when a page is added.
        pages.Add(list_);
        for (int i = 1; i < kSettingsOfPage; ++i)
            engine_.AddConstraintDefinition(MakeShared<ConstraintMkIIDefinition>(
                Condition(ConstrainableFeature(features_[i - 1], pages), EQUAL_TO, MakeValue(1)),
                Condition(ConstrainableFeature(features_[i], pages), NOT_EQUAL_TO, MakeValue(2))));
        // The list is still empty here; pages are added only after the engine has been
        // initialized.
        engine_.Initialize();
    }
    void AddPage() {
        FeatureIdWithContext page(list_);
        // The old number of items becomes the new page's id, so ids run 0, 1, 2 and the count
        // stays right for the next call.
        page.PushListOfValuesItemId(ListOfValuesItemId((*host_)[list_].items++));
        auto const there = MakeShared<BooleanValue>(true);
        (*host_)[page].value = there;
        for (FeatureId const& feature : features_)
            (*host_)[FeatureIdWithContext(page, feature)] = {
                .value = MakeOption(0), .defaultValue = MakeOption(0), .supportedValues = {MakeValue(0)}};
        // The page and its settings are put into the host directly, and only the list is reported
        // as changed. They must be in place before this, since settling reads the host.
        host_->Change(list_, there);
        host_->Settle();
    }

private:
    static constexpr int kSettingsOfPage = 51;

    FeatureIdWithContext const list_{tagFeatureEnum{199}};
    SharedPtr<MemoryHost> host_{new MemoryHost};
    ConstraintEngineMkII engine_{host_};
    std::vector<FeatureId> features_;
};

}  // namespace

void ChangeOneSettingAndSettle(benchmark::State& state) {
    Model model(static_cast<int>(state.range(0)));
    std::int64_t broken = 0;
    for (auto _ : state) broken += model.ChangeOne();
    state.counters["broken"] =
        benchmark::Counter(static_cast<double>(broken), benchmark::Counter::kAvgIterations);
}
BENCHMARK(ChangeOneSettingAndSettle)
    ->ArgName("quiet")
    ->Arg(0)
    ->Arg(9000)
    ->Repetitions(9)
    ->ReportAggregatesOnly();

void ReadTheStateOfASetting(benchmark::State& state) {
    Model model;
    // The changes spread the settings over different values, so that the reads don't all meet a
    // model in its first state.
    for (int i = 0; i < 1000; ++i) model.ChangeOne();
    auto const states = model.GetEngine().GetStateInfoManager();
    for (auto _ : state)
        benchmark::DoNotOptimize(states->GetInterpretedState(model.GetPath(model.Pick(kSettings))));
}
BENCHMARK(ReadTheStateOfASetting)->Repetitions(9)->ReportAggregatesOnly();

// Prints how long each phase takes, in microseconds, and the memory that is taken.
void StartTheEngine(benchmark::State& state, ContextSet const& (*getContexts)()) {
    double phases[3] = {};
    double memory = 0;
    for (auto _ : state) {
        state.PauseTiming();
        auto start = std::make_unique<Start>(getContexts());
        // Taken once the host is filled, so the difference below covers only what the three phases
        // have allocated and not yet freed.
        std::size_t const before = mallinfo2().uordblks;
        state.ResumeTiming();
        auto const measure = [&](double& phase, void (Start::*act)()) {
            // Measures processor time. With a million clocks per second, as POSIX has it, 250
            // ticks come out as 250 microseconds.
            std::clock_t const begin = std::clock();
            (*start.*act)();
            phase += static_cast<double>(std::clock() - begin) * 1e6 / CLOCKS_PER_SEC;
        };
        // The phases depend on one another: constraints are made from the stated rules, and
        // settling needs the constraints.
        measure(phases[0], &Start::StateRules);
        measure(phases[1], &Start::MakeConstraints);
        measure(phases[2], &Start::Settle);
        state.PauseTiming();
        // Has to be read before start is destroyed, or the memory would be gone already.
        memory += static_cast<double>(mallinfo2().uordblks - before);
        start.reset();
        state.ResumeTiming();
    }
    using benchmark::Counter;
    // Counters are kept sorted by name, so the digits list the phases in the order in which they
    // run.
    state.counters["1 state"] = Counter(phases[0], Counter::kAvgIterations);
    state.counters["2 make"] = Counter(phases[1], Counter::kAvgIterations);
    state.counters["3 settle"] = Counter(phases[2], Counter::kAvgIterations);
    state.counters["bytes"] = Counter(memory, Counter::kAvgIterations);
}
// Run alone, the first one shows what a fresh process takes.
BENCHMARK_CAPTURE(StartTheEngine, once, &ContextSet::Job)->Iterations(1)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(StartTheEngine, job, &ContextSet::Job)->Unit(benchmark::kMicrosecond);
// The same rules as above, but for a set of several contexts instead of the job's.
BENCHMARK_CAPTURE(StartTheEngine, pages, &ContextSet::AnyJobOrSpecialPage)->Unit(benchmark::kMicrosecond);

// Growing a list to so many pages. One more costs the same, however many there are.
void AddPages(benchmark::State& state) {
    for (auto _ : state) {
        state.PauseTiming();
        // Every round grows its own list from nothing, as pages can't be taken away again.
        auto model = std::make_unique<PagesModel>();
        state.ResumeTiming();
        for (auto i = state.range(0); i > 0; --i) model->AddPage();
        state.PauseTiming();
        model.reset();
        state.ResumeTiming();
    }
    // The flags multiply the pages by the rounds, divide by the time and invert the result, which
    // gives seconds per page. Ten rounds of 100 pages in one second show as 0.001.
    state.counters["each"] =
        benchmark::Counter(static_cast<double>(state.range(0)),
                           benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}
BENCHMARK(AddPages)->ArgName("pages")->Arg(10)->Arg(100)->Arg(800)->Unit(benchmark::kMillisecond);

}  // namespace drv
