// One change on a live data model, with all that follows from it: the transaction, the constraints, the
// observers.
//
// 1,400 settings, 150 or all of them with ten values each and 1,000 constraints between them. One change in
// ten breaks a constraint. Pages of the job follow it, each with constraints of its own.
#include <benchmark/benchmark.h>

#include <memory>
#include <random>

#include "constraintengine/engine/constraintengine.h"
#include "datamodel/attributes/newfeature.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/paths.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kInserts = FeatureNamed("insert-sheet");
constexpr int kSettings = 1400;
constexpr int kValues = 10;
constexpr int kConstraints = 1000;

class LiveModel {
public:
    LiveModel(int options, int pages) : numberOfOptions_(options) {
        model_ = std::make_unique<DataModel>(
            [this](SourceDataIntegratorInterfaces& integrator) { State(integrator); },
            DataModel::kWithoutHandlers);
        model_->services.RecordTransactions();
        auto inserts = model_->services.GetListOfValues(Path(kInserts));
        for (int i = 0; i < pages; ++i) inserts.CreateListOfFeatures().SetIsSpecified(true);
        auto const job = model_->services.GetFeatures();
        for (FeatureId const& feature : options_) handles_.push_back(job.GetOptionFeature(feature));
    }

    // Whether the change broke a constraint.
    bool ChangeOne() {
        int setting = Pick(numberOfOptions_);
        int value = Pick(kValues);
        bool isBroken = false;
        for (int tries = Pick(10) == 0 ? 50 : 0; tries > 0 && !isBroken; --tries) {
            Rule const& rule = rules_[static_cast<std::size_t>(Pick(kConstraints))];
            if (handles_[static_cast<std::size_t>(rule.from)].GetValue() != GetValue(rule.from, rule.trigger))
                continue;
            setting = rule.to;
            value = rule.refused;
            isBroken = true;
        }
        handles_[static_cast<std::size_t>(setting)].SetValue(GetValue(setting, value));
        return isBroken;
    }

private:
    struct Rule {
        int from, trigger, to, refused;
    };

    int Pick(int count) { return static_cast<int>(random_() % static_cast<unsigned>(count)); }
    ValueId const& GetValue(int setting, int value) const {
        return values_[static_cast<std::size_t>(setting)][static_cast<std::size_t>(value)];
    }

    void State(SourceDataIntegratorInterfaces& integrator) {
        Capabilities job(integrator), insert(integrator, Path(kInserts, Item{0}));
        job.Add(kInserts);
        ContextSet places = ContextSet::Job();
        places.Add(Path(kInserts));
        std::vector<FeatureIdWithContext> order;
        for (int i = 0; i < kSettings; ++i) {
            std::string const name = "live-" + std::to_string(i);
            CKString const text(name);
            FeatureId const feature = FeatureId::DoesFeatureIdExist(text)
                                          ? FeatureId(text)
                                          : FeatureId::CreateNewFeature({.name = text});
            CapabilityId::EnsureCapabilityIdsExistForFeature(feature);
            job.Add(feature.GetFeatureEnum());
            if (i >= numberOfOptions_) continue;
            insert.Add(feature.GetFeatureEnum());
            order.emplace_back(feature);
            options_.push_back(feature);
            auto& values = values_.emplace_back();
            for (int value = 0; value < kValues; ++value)
                values.push_back(ValueId::GetValueIdForStringValue(feature, CKString(std::to_string(value))));
            integrator.GetCapabilitiesIntegrator().AddOptionsCapability(Path(feature.GetFeatureEnum()),
                                                                        values, kReplaceItems);
            integrator.GetDefaultSettings().GetOptionFeature(feature).SetValue(values[0]);
        }
        auto& constraints = integrator.GetConstraintsIntegrator();
        dynamic_cast<ConstraintEngineMkII&>(constraints).SetFeatureOrder(order);
        for (int i = 0; i < kConstraints; ++i) {
            int const from = Pick(numberOfOptions_ - 1);
            int const to = from + 1 + Pick(numberOfOptions_ - 1 - from);
            Rule const rule{from, 1 + Pick(kValues - 1), to, 1 + Pick(kValues - 1)};
            rules_.push_back(rule);
            constraints.AddConstraintDefinition(MakeShared<ConstraintMkIIDefinition>(
                Condition(ConstrainableFeature(order[static_cast<std::size_t>(from)].GetFeatureId(), places),
                          EQUAL_TO, GetValue(from, rule.trigger)),
                Condition(ConstrainableFeature(order[static_cast<std::size_t>(to)].GetFeatureId(), places),
                          NOT_EQUAL_TO, GetValue(to, rule.refused))));
        }
    }

    int const numberOfOptions_;
    std::minstd_rand random_;
    std::vector<FeatureId> options_;
    std::vector<std::vector<ValueId>> values_;  // of each option
    std::vector<Rule> rules_;
    std::unique_ptr<DataModel> model_;
    std::vector<OptionFeatureRef> handles_;
};

void ChangeOneSettingOfALiveModel(benchmark::State& state) {
    LiveModel model(static_cast<int>(state.range(0)), static_cast<int>(state.range(1)));
    std::int64_t broken = 0;
    for (auto _ : state) broken += model.ChangeOne();
    state.counters["broken"] =
        benchmark::Counter(static_cast<double>(broken), benchmark::Counter::kAvgIterations);
}
BENCHMARK(ChangeOneSettingOfALiveModel)->ArgNames({"options", "pages"})->ArgsProduct({{150, 1400}, {0, 3}});

}  // namespace

}  // namespace drv
