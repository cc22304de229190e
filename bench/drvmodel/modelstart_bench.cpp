// What a print dialog waits for when it opens: a data model starts, for a printer with 150 options, 1,500
// choices and 1,000 rules between them, which a data source states. Then its state leaves the process and
// becomes another model.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include <chrono>
#include <random>

#include "constraintengine/conditions/simplecondition.h"
#include "datamodel/dictionaries/featuretable.h"
#include "drvmodel/support/datamodel.h"

namespace drv {

namespace {

constexpr std::size_t kOptions = 150, kChoices = 10, kRules = 1000;

using Clock = std::chrono::steady_clock;

// States the same options, choices and rules to each model that asks, and notes the time at the
// points where the model calls it. One printer can serve many models in turn; the marks are those
// of the latest.
class Printer final : public DataSource {
public:
    Printer() {
        // Takes the first 150 rows that are single options, not status, and come from the device.
        // Once there are enough, the remaining rows are skipped.
        for (FeatureRow const& row : FeatureRows()) {
            if (row.syntax != AVTE_OPTION || row.IsList() || row.policies.status == E_IS_STATUS ||
                row.policies.capabilitySource != E_CAPSOURCE_DEVICE || options_.size() == kOptions)
                continue;
            auto& option = options_.emplace_back(Option{row.number, {}});
            for (std::size_t i = 0; i < kChoices; ++i)
                option.choices.push_back(
                    ValueId::GetValueIdForStringValue(FeatureId(row.number), CKString(std::to_string(i))));
        }
        // The rules pick positions up to kOptions - 1 without a check, so a shorter list must not
        // get through.
        if (options_.size() != kOptions) throw std::logic_error("the vocabulary lacks options");
    }

    void IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) override {
        begin = Clock::now();
        auto& capabilities = integrator.GetCapabilitiesIntegrator();
        auto const defaults = integrator.GetDefaultSettings();
        std::vector<FeatureId> features;
        for (Option const& option : options_) features.emplace_back(option.feature);
        // States which features there are; the loop below gives each its choices and makes the
        // first one the default.
        capabilities.AddListOfFeaturesSupportedCapability({}, features, kMergeItems);
        for (Option const& option : options_) {
            capabilities.AddOptionsCapability(FeatureIdWithContext(option.feature), option.choices,
                                              kReplaceItems);
            defaults.GetOptionFeature(FeatureId(option.feature)).SetValue(option.choices[0]);
        }
        // Made anew for each call, so each model gets the same 1,000 rules and the iterations can
        // be compared.
        std::minstd_rand random;
        auto const pick = [&random](std::size_t count) { return random() % count; };
        for (std::size_t i = 0; i < kRules; ++i) {
            // `to` always comes after `from`: if `from` is 148, pick(1) gives 0 and `to` is 149.
            // The choices below are 1 to 9, so no rule has its trigger set while the defaults
            // hold.
            std::size_t const from = pick(kOptions - 1), to = from + 1 + pick(kOptions - 1 - from);
            Option const &trigger = options_[from], &target = options_[to];
            integrator.GetConstraintsIntegrator().AddConstraintDefinition(
                MakeShared<ConstraintMkIIDefinition>(
                    Condition(trigger.feature, EQUAL_TO, trigger.choices[1 + pick(kChoices - 1)]),
                    Condition(target.feature, NOT_EQUAL_TO, target.choices[1 + pick(kChoices - 1)])));
        }
        stated = Clock::now();
    }
    // Changes no settings; the call only marks the moment at which the model has got this far.
    void UpdateCurrentSettings(FeatureServices&) override { hasSettings = Clock::now(); }

    Clock::time_point begin, stated, hasSettings;

private:
    struct Option {
        tagFeatureEnum feature;
        std::vector<ValueId> choices;
    };
    std::vector<Option> options_;
};

class Model {
public:
    // Keeps the address of the printer, which must therefore outlive the model.
    explicit Model(Printer& printer) : sources_{&printer} { manager.PopulateFromSourceData(sources_, true); }

private:
    // Stands before the manager, because members are made in the order of their declaration and
    // the manager takes the texts in its initializer. It is also destroyed after the manager.
    ProductStringLoader texts_{ProductData()};
    std::vector<DataSource*> sources_;

public:
    DataModelManager manager{DM_MODE_DOC_AND_DEVICE, {}, texts_, nullptr, false, false};
};

// Prints how long each phase takes, in microseconds, and the memory that the model takes.
void StartAModel(benchmark::State& state) {
    // Made outside the loop, so choosing the options and making their value ids is not part of the
    // time.
    Printer printer;
    double phases[4] = {}, memory = 0;
    for (auto _ : state) {
        std::size_t const before = mallinfo2().uordblks;
        auto const start = Clock::now();
        auto model = std::make_unique<Model>(printer);
        auto const end = Clock::now();
        state.SetIterationTime(std::chrono::duration<double>(end - start).count());
        // Read while the model is alive and after the end time is taken, so the reading itself is
        // not timed. The model is destroyed when the pass ends, which is not timed either.
        memory += static_cast<double>(mallinfo2().uordblks - before);
        // Five marks bound four phases. Marks at 0, 2, 5, 6 and 9 ms add 2000, 3000, 1000 and 3000
        // microseconds to them. This relies on the printer being called in the order begin,
        // stated, hasSettings.
        Clock::time_point const marks[] = {start, printer.begin, printer.stated, printer.hasSettings, end};
        for (std::size_t i = 0; i < std::size(phases); ++i)
            phases[i] += std::chrono::duration<double, std::micro>(marks[i + 1] - marks[i]).count();
    }
    using benchmark::Counter;
    // The sums are divided by the number of iterations. Counters are sorted by name, so the digits
    // keep the phases in their order.
    state.counters["1 make"] = Counter(phases[0], Counter::kAvgIterations);
    state.counters["2 state"] = Counter(phases[1], Counter::kAvgIterations);
    state.counters["3 set"] = Counter(phases[2], Counter::kAvgIterations);
    state.counters["4 settle"] = Counter(phases[3], Counter::kAvgIterations);
    state.counters["bytes"] = Counter(memory, Counter::kAvgIterations);
}
BENCHMARK(StartAModel)->UseManualTime()->Unit(benchmark::kMillisecond);
// Run alone, this shows what a fresh process takes.
BENCHMARK(StartAModel)
    ->Name("StartTheFirstModel")
    ->UseManualTime()
    ->Iterations(1)
    ->Unit(benchmark::kMillisecond);

void SaveTheState(benchmark::State& state) {
    Printer printer;
    Model model(printer);
    // The same unchanged model is exported each time; releasing the returned buffer is part of the
    // time.
    for (auto _ : state) benchmark::DoNotOptimize(model.manager.ExportDataModelState());
}
BENCHMARK(SaveTheState)->Unit(benchmark::kMicrosecond);

void MakeAModelFromItsState(benchmark::State& state) {
    Printer printer;
    ProductStringLoader const texts{ProductData()};
    // The model that is saved is a temporary and is gone after this line; only its bytes remain
    // for the loop.
    ByteBuffer const saved = Model(printer).manager.ExportDataModelState();
    // Kept outside the loop so that it can be destroyed while the clock is paused. Declared after
    // the texts, so it never outlives them.
    std::unique_ptr<DataModelManager> model;
    for (auto _ : state) {
        model = DataModelManager::CreateReadOnlyDataModelFromStateData(
            saved, DM_MODE_DOC_AND_DEVICE, {}, texts, nullptr, E_INTERNAL_DATA_CURRENT_VERSION);
        state.PauseTiming();
        model.reset();
        state.ResumeTiming();
    }
}
BENCHMARK(MakeAModelFromItsState)->Unit(benchmark::kMicrosecond);

}  // namespace

}  // namespace drv
