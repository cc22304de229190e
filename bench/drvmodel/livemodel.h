// A live data model for measurements: 1,400 settings, 150 or all of them with ten values each and 1,000
// constraints between them. One change in ten breaks a constraint. The pages of the job that have settings of
// their own offer the first of these, with the same constraints.
#pragma once

#include <memory>
#include <random>

#include "constraintengine/engine/constraintengine.h"
#include "datamodel/attributes/newfeature.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/paths.h"

namespace drv {

// Builds a model from random rules and then changes it one option at a time. An option is known by
// its position, which is the same in options_, values_ and handles_. The number of options must
// lie between 2 and kSettings: with one option the choice of a rule would divide by zero, and with
// more the positions would run past the vectors.
class LiveModel {
public:
    static constexpr int kValues = 10;

    // The features under which options are offered a second time, and how many of the options,
    // counted from the first. Without kinds the job alone has settings.
    struct Pages {
        std::vector<tagFeatureEnum> kinds;
        int numberOfOptions;
    };
    LiveModel(
        int options, Pages pages, DataModel::Handlers handlers = DataModel::kWithoutHandlers,
        DataModel::Integrate const& stateMore = [](auto&) {}, ApplicationFeatureServicesBase* host = nullptr)
        : numberOfOptions_(options), pages_(std::move(pages)) {
        model_ = std::make_unique<DataModel>(
            [&](SourceDataIntegratorInterfaces& integrator) {
                // State comes first, so stateMore finds the settings and constraints of this class
                // already stated and adds to them.
                State(integrator);
                stateMore(integrator);
            },
            handlers, host);
        model_->services.RecordTransactions();
        auto const job = model_->services.GetFeatures();
        // Reads options_, which State fills, so the handles can be fetched only after the model
        // has been made.
        for (FeatureId const& feature : options_) handles_.push_back(job.GetOptionFeature(feature));
    }

    // Whether the change broke a constraint.
    bool ChangeOne() {
        int setting = Pick(numberOfOptions_);
        int value = Pick(kValues);
        bool isBroken = false;
        // One call in ten searches for a rule that can be broken now, in at most 50 random picks.
        // If none of them fits, the random setting and value chosen above are used after all.
        for (int tries = Pick(10) == 0 ? 50 : 0; tries > 0 && !isBroken; --tries) {
            // A rule can be broken only while its trigger is set. With {3, 2, 7, 5}, option 3 must
            // have value 2 now; setting option 7 to value 5 then goes against the rule.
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

    // Gives 0 to count - 1. The count must be positive, as it is the divisor.
    int Pick(int count) { return static_cast<int>(random_() % static_cast<unsigned>(count)); }
    FeatureId const& GetOption(int setting) const { return options_[static_cast<std::size_t>(setting)]; }
    ValueId const& GetValue(int setting, int value) const {
        return values_[static_cast<std::size_t>(setting)][static_cast<std::size_t>(value)];
    }
    DataModelManager& GetManager() const noexcept { return model_->manager; }

private:
    static constexpr int kSettings = 1400;
    static constexpr int kConstraints = 1000;

    // While option `from` has the value `trigger`, option `to` must not have the value `refused`.
    // All four are positions, not ids.
    struct Rule {
        int from, trigger, to, refused;
    };

    void State(SourceDataIntegratorInterfaces& integrator) {
        Capabilities job(integrator);
        // The job and each page kind. Both conditions of a constraint get this same set.
        ContextSet places = ContextSet::Job();
        for (tagFeatureEnum const kind : pages_.kinds) {
            job.Add(kind);
            places.Add(Path(kind));
        }
        std::vector<FeatureIdWithContext> order;
        for (int i = 0; i < kSettings; ++i) {
            std::string const name = "live-" + std::to_string(i);
            CKString const text(name);
            // A name that exists already is looked up instead of created, so several models in one
            // process can use the same names.
            FeatureId const feature = FeatureId::DoesFeatureIdExist(text)
                                          ? FeatureId(text)
                                          : FeatureId::CreateNewFeature({.name = text});
            CapabilityId::EnsureCapabilityIdsExistForFeature(feature);
            job.Add(feature.GetFeatureEnum());
            // Settings past the options are known to the job but get no values, default or rules.
            // Since they come last, position i in the vectors is also setting i.
            if (i >= numberOfOptions_) continue;
            // Reached by options only, so a larger number for the pages has no effect: with 150
            // options and 1400 for the pages, 150 are offered there.
            if (i < pages_.numberOfOptions)
                for (tagFeatureEnum const kind : pages_.kinds)
                    Capabilities(integrator, Path(kind, Item{0})).Add(feature.GetFeatureEnum());
            order.emplace_back(feature);
            options_.push_back(feature);
            // The reference is good until the next emplace_back, so it is used within this pass
            // only.
            auto& values = values_.emplace_back();
            for (int value = 0; value < kValues; ++value)
                values.push_back(ValueId::GetValueIdForStringValue(feature, CKString(std::to_string(value))));
            integrator.GetCapabilitiesIntegrator().AddOptionsCapability(Path(feature.GetFeatureEnum()),
                                                                        values, kReplaceItems);
            integrator.GetDefaultSettings().GetOptionFeature(feature).SetValue(values[0]);
        }
        auto& constraints = integrator.GetConstraintsIntegrator();
        // Casting to a reference throws std::bad_cast if the integrator is of another class.
        dynamic_cast<ConstraintEngineMkII&>(constraints).SetFeatureOrder(order);
        for (int i = 0; i < kConstraints; ++i) {
            int const from = Pick(numberOfOptions_ - 1);
            // Always a later option than `from`. With 150 options, `from` is at most 148, and then
            // Pick(1) gives 0 and `to` is 149.
            int const to = from + 1 + Pick(numberOfOptions_ - 1 - from);
            // Values 1 to 9, never the default 0, so no trigger is set when the model starts.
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
    Pages const pages_;
    // Starts from the default seed, so models with the same number of options get the same rules.
    // The changes go on with the same sequence.
    std::minstd_rand random_;
    std::vector<FeatureId> options_;
    std::vector<std::vector<ValueId>> values_;  // of each option
    std::vector<Rule> rules_;
    std::unique_ptr<DataModel> model_;
    // Declared after the model, so the handles are destroyed before it.
    std::vector<OptionFeatureRef> handles_;
};

}  // namespace drv
