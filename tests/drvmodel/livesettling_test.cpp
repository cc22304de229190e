// On a live model, with pages that come, change and go: no restriction stays broken, a model at rest stays as
// it is, and one undo gives back what one change has made.
#include <gtest/gtest.h>

#include <array>
#include <random>

#include "constraintengine/engine/constraintengine.h"
#include "datamodel/attributes/newfeature.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/longrun.h"
#include "drvmodel/support/paths.h"
#include "drvmodel/support/treetext.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kInserts = FeatureNamed("insert-sheet");
constexpr int kSettings = 20;
constexpr int kRules = 60;
constexpr int kValues = 4;
constexpr int kMostPages = 4;

class LiveModel {
public:
    explicit LiveModel(unsigned seed)
        : random_(seed),
          model_([this](SourceDataIntegratorInterfaces& integrator) { State(integrator); },
                 DataModel::kWithoutHandlers) {
        model_.services.RecordTransactions();
    }

    void ChangeOne() {
        auto inserts = model_.services.GetListOfValues(Path(kInserts));
        auto const pages = static_cast<unsigned>(inserts.GetNumItems());
        switch (unsigned const page = Pick(pages + 1); Pick(12)) {
            case 0:
                if (pages < kMostPages) inserts.CreateListOfFeatures().SetIsSpecified(true);
                return;
            case 1:
                if (page < pages) inserts.DeleteItem(page);
                return;
            default:
                unsigned const setting = Pick(kSettings);
                auto handle = Get(static_cast<int>(setting), page < pages ? static_cast<int>(page) : kJob);
                if (page < pages && Pick(4) == 0)
                    handle.SetIsSpecified(false);
                else
                    handle.SetValue(values_[setting][Pick(kValues)]);
        }
    }
    void ChangeSome() {
        auto const transaction = model_.services.GetOpenTransactionRef();
        for (unsigned i = Pick(3); i <= 2; ++i) ChangeOne();
    }
    void ChangeOneAndTakeItBack() {
        auto transaction = model_.services.GetOpenTransactionRef();
        ChangeOne();
        transaction.Close(false);
    }
    void Undo() { model_.services.UndoLastTransaction(); }
    void Settle() { MassSet(model_.services).Close(); }

    std::string GetText() { return ToText(model_.manager.GetCurrentSettingsRef().GetListOfAttributes()); }
    // A page follows the job in what it doesn't say itself.
    std::string FindViolation() {
        int const pages = static_cast<int>(model_.services.GetListOfValues(Path(kInserts)).GetNumItems());
        for (int place = kJob; place < pages; ++place)
            for (auto const& [from, trigger, to, refused] : rules_)
                if (GetValue(from, place) == trigger && GetValue(to, place) == refused)
                    return "in place " + std::to_string(place) + " setting " + std::to_string(to) +
                           " doesn't follow " + std::to_string(from);
        return {};
    }

private:
    static constexpr int kJob = -1;
    struct Rule {
        int from, trigger, to, refused;
    };

    unsigned Pick(unsigned count) { return static_cast<unsigned>(random_()) % count; }

    void State(SourceDataIntegratorInterfaces& integrator) {
        Capabilities job(integrator), insert(integrator, Path(kInserts, Item{0}));
        job.Add(kInserts);
        auto defaults = integrator.GetDefaultSettings();
        ContextSet places = ContextSet::Job();
        places.Add(Path(kInserts));
        std::vector<FeatureIdWithContext> order;
        for (int i = 0; i < kSettings; ++i) {
            std::string const name = "live-setting-" + std::to_string(i);
            CKString const text(name);
            features_[i] = FeatureId::DoesFeatureIdExist(text)
                               ? FeatureId(text)
                               : FeatureId::CreateNewFeature({.name = name.c_str()});
            CapabilityId::EnsureCapabilityIdsExistForFeature(features_[i]);
            for (int value = 0; value < kValues; ++value)
                values_[i][value] =
                    ValueId::GetValueIdForStringValue(features_[i], CKString(std::to_string(value)));
            job.Add(features_[i].GetFeatureEnum());
            integrator.GetCapabilitiesIntegrator().AddOptionsCapability(
                Path(features_[i].GetFeatureEnum()), {values_[i].begin(), values_[i].end()}, kReplaceItems);
            insert.Add(features_[i].GetFeatureEnum());
            order.emplace_back(features_[i]);
            defaults.GetOptionFeature(features_[i]).SetValue(values_[i][0]);
        }
        // A restriction leaves a target alone that ranks above its trigger.
        auto& constraints = integrator.GetConstraintsIntegrator();
        dynamic_cast<ConstraintEngineMkII&>(constraints).SetFeatureOrder(order);
        // The value 0 is never refused, so that everything can be settled.
        for (int i = 0; i < kRules; ++i) {
            int const from = static_cast<int>(Pick(kSettings - 1));
            int const to = from + 1 + static_cast<int>(Pick(static_cast<unsigned>(kSettings - 1 - from)));
            Rule const rule{from, 1 + static_cast<int>(Pick(kValues - 1)), to,
                            1 + static_cast<int>(Pick(kValues - 1))};
            rules_.push_back(rule);
            constraints.AddConstraintDefinition(
                MakeShared<ConstraintMkIIDefinition>(Condition(ConstrainableFeature(features_[from], places),
                                                               EQUAL_TO, values_[from][rule.trigger]),
                                                     Condition(ConstrainableFeature(features_[to], places),
                                                               NOT_EQUAL_TO, values_[to][rule.refused]),
                                                     ConstraintMkIIOptions()));
        }
    }

    OptionFeatureRef Get(int setting, int place) {
        FeatureId const& feature = features_[static_cast<std::size_t>(setting)];
        auto const job = model_.services.GetFeatures();
        return place == kJob ? job.GetOptionFeature(feature)
                             : job.GetListOfValues(kInserts)
                                   .GetListOfFeatures(unsigned(place))
                                   .GetOptionFeature(feature);
    }
    int GetValue(int setting, int place) {
        ValueId value = Get(setting, place).GetValue();
        if (value == ValueId() && place != kJob) value = Get(setting, kJob).GetValue();
        auto const& values = values_[static_cast<std::size_t>(setting)];
        return static_cast<int>(std::find(values.begin(), values.end(), value) - values.begin());
    }

    std::mt19937 random_;
    std::array<FeatureId, kSettings> features_;
    std::array<std::array<ValueId, kValues>, kSettings> values_;  // of each
    std::vector<Rule> rules_;
    DataModel model_;
};

}  // namespace

TEST(LiveSettling, RestrictionsHoldAndUndoGivesBackWhatWasThere) {
    for (unsigned seed = 1; seed <= 10; ++seed) {
        LiveModel model(seed);
        for (int i = 0; i < ChangesToTry(300); ++i) {
            std::string const before = model.GetText();
            model.ChangeSome();
            ASSERT_EQ(model.FindViolation(), "") << "seed " << seed << ", change " << i;
            std::string const after = model.GetText();
            model.Settle();
            ASSERT_EQ(model.GetText(), after) << "seed " << seed << ", change " << i;
            if (i % 5 != 0) {
                model.ChangeOneAndTakeItBack();
                ASSERT_EQ(model.GetText(), after) << "seed " << seed << ", taken back after change " << i;
            } else if (after != before) {
                model.Undo();
                ASSERT_EQ(model.GetText(), before) << "seed " << seed << ", change " << i;
            }
        }
    }
}

}  // namespace drv
