// Observers that answer to what they hear: they change settings, bring and remove pages, take capabilities
// away and give them back, undo, or throw. Whatever they do, and while whatever is under way: afterwards no
// restriction is broken, and exactly those choices are off that restrictions rule out.
#include <gtest/gtest.h>

#include <array>
#include <random>

#include "constraintengine/engine/constraintengine.h"
#include "constraintengine/engine/stateinfomanager.h"
#include "datamodel/attributes/newfeature.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/longrun.h"
#include "drvmodel/support/paths.h"
#include "drvmodel/support/testobserver.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kCover = FeatureNamed("cover-front");
constexpr tagFeatureEnum kInserts = FeatureNamed("insert-sheet");
constexpr std::size_t kSettings = 6, kValues = 3, kMostInserts = 4;
constexpr int kNone = -1;  // a setting without a value; the others are 0 to 2

// Keeps its own account of the rules and of what is supported, apart from the engine's, so that
// FindFault can work out what should be off and compare. Change makes one random change, observers
// answer with up to three more, and FindFault is meant for the rest that follows.
class AnsweredModel {
public:
    // The rules have to be drawn before the model is built, because State turns them into
    // constraints while the DataModel is under construction. Observers are registered last, so
    // they hear nothing of that first setup.
    explicit AnsweredModel(unsigned seed) : random_(seed) {
        for (int i = 0, count = 2 + Pick(8); i < count; ++i) {
            // The rule leads from a lower setting to a higher one, for instance from 4 only to 5,
            // so rules can't form a circle. Trigger and refused value are 1 or 2, which leaves
            // value 0 free of rules: a model in which everything is 0 breaks none.
            int const from = Pick(kSettings - 1);
            rules_.push_back({from, 1 + Pick(2), from + 1 + Pick(int(kSettings) - 1 - from), 1 + Pick(2)});
        }
        for (auto& settings : isSupported_) settings.fill(true);
        model_.emplace([this](SourceDataIntegratorInterfaces& integrator) { State(integrator); },
                       DataModel::kWithoutHandlers);
        model_->services.RecordTransactions();
        std::size_t next = 0;
        // One observer for each of four priorities, so that answers can come at different stages
        // of the same notification. observers_ has exactly four places; a fifth priority would
        // need a larger array.
        for (unsigned const priority :
             {unsigned{OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION},
              unsigned{OBSERVER_PRIORITY_FEATURE_SYNC_HIGH}, unsigned{OBSERVER_PRIORITY_CONSTRAINTS},
              unsigned{OBSERVER_PRIORITY_DELAYED}}) {
            TestObserver& observer = observers_[next++];
            // The function holds this, so a model has to stay at the address where it was built.
            observer.answer = [this] { Answer(); };
            for (SettingsEnum const settings : {SETTINGS_CURRENT, SETTINGS_CAPABILITIES})
                model_->services.RegisterObserver(observer, settings, Path(kAnyFeature), FEAT_CHANGE_ANY,
                                                  priority);
            model_->services.RegisterObserver(observer, EVENT_SETTINGS_LIST_ITEMS_DELETED,
                                              OBSERVER_PRIORITY_EVENT_DEFAULT);
        }
    }

    // Makes one random change together with its answers. A user failure is an accepted outcome,
    // since Answer throws it on purpose; another kind of exception passes through and fails the
    // test.
    void Change() {
        answersLeft_ = 3;
        try {
            ChangeAnything();
        } catch (ExceptionUserFailure const&) {
            // of an observer
        }
        // Reached after a caught failure too. With no answers left, Answer returns at once, so
        // nothing that FindFault triggers by reading can change the model again.
        answersLeft_ = 0;
    }

    // Returns an empty text when all is well, otherwise a description of the first fault. Three
    // things are compared with the rules: the value in effect, the state of each listed choice,
    // and the state of choosing nothing.
    std::string FindFault() {
        for (std::size_t place = 0; place < 2 + GetNumberOfInserts(); ++place) {
            // While the cover isn't specified, ChangeAnything sets no values on it either.
            if (place == 1 && !GetCover().IsSpecified()) continue;
            for (std::size_t setting = 0; setting < kSettings; ++setting) {
                if (!IsSupported(place, setting)) continue;
                std::string const name =
                    "place " + std::to_string(place) + ", setting " + std::to_string(setting);
                // A setting without a value passes, because no rule refuses kNone.
                if (IsRefused(place, setting, GetEffective(place, setting))) return name + " breaks a rule";
                auto const choices = Get(place, setting).GetOptionCapabilities();
                for (unsigned i = 0; i < choices.GetNumberOfValues(); ++i) {
                    auto const& choice = choices.GetOptionWithState(i);
                    int const value = GetIndex(setting, choice.GetValueId());
                    // Comparing the two answers with != catches both mistakes: a refused choice
                    // that is still on, and an allowed one that is off. Choices that aren't among
                    // values_ are passed over.
                    if (value != kNone &&
                        choice.GetInterpretedState().IsDisabled() != IsRefused(place, setting, value))
                        return name + ": the state of " + std::to_string(value);
                }
                // Choosing no value on a page means taking the job's, so that choice must be off
                // exactly when the job's value is refused there. If the job has setting 3 at 2 and
                // the cover's rules refuse 2, "no value" is off on the cover. For the job itself
                // this stays kNone, which is never refused.
                int const jobs = place > 0 && IsSupported(0, setting) ? GetValue(0, setting) : kNone;
                if (model_->services.GetStateInfoManagerPtr()
                        ->GetUnspecifiedInterpretedState(GetPath(place, setting))
                        .IsDisabled() != IsRefused(place, setting, jobs))
                    return name + ": the state of no value";
            }
        }
        return {};
    }

private:
    struct Rule {  // where one setting has its trigger, another can't have the refused value
        // These are indices into features_ and values_. The rule {0, 1, 3, 2} refuses value 2 of
        // setting 3 wherever setting 0 is in effect at value 1.
        int from, trigger, to, refused;
    };

    // The count must be above zero, or the remainder is undefined. mt19937 yields the same numbers
    // for a seed on every platform, so a failing model can be built again from the seed in the
    // message.
    int Pick(int count) { return static_cast<int>(random_() % static_cast<unsigned>(count)); }

    // The job, the cover, then the inserts.
    static FeatureIdWithContext GetPlace(std::size_t place) {
        if (place == 0) return Path();
        return place == 1 ? Path(kCover) : Path(kInserts, Item{static_cast<std::uint32_t>(place - 2)});
    }
    // Inserts share one set of capabilities, held at the list without an item number. GetPlace, in
    // contrast, leads to the single insert: place 3 is item 1 there.
    static FeatureIdWithContext GetCapabilityPlace(std::size_t place) {
        return place < 2 ? GetPlace(place) : Path(kInserts);
    }
    FeatureIdWithContext GetPath(std::size_t place, std::size_t setting) const {
        return {GetPlace(place), features_[setting]};
    }
    bool IsSupported(std::size_t place, std::size_t setting) const {
        return isSupported_[std::min<std::size_t>(place, 2)][setting];
    }

    void State(SourceDataIntegratorInterfaces& integrator) {
        // Kept after the setup, because Support and ChangeAnything alter capabilities while the
        // model is in use.
        capabilities_ = &integrator.GetCapabilitiesIntegrator();
        std::vector<FeatureIdWithContext> order;
        for (std::size_t i = 0; i < kSettings; ++i) {
            std::string const name = "answered-setting-" + std::to_string(i);
            // An earlier model in the same process may have made the feature already; it is then
            // taken up again instead of being created twice.
            features_[i] = FeatureId::DoesFeatureIdExist(CKString(name))
                               ? FeatureId(CKString(name))
                               : FeatureId::CreateNewFeature({.name = name.c_str()});
            CapabilityId::EnsureCapabilityIdsExistForFeature(features_[i]);
            for (std::size_t value = 0; value < kValues; ++value)
                values_[i].push_back(
                    ValueId::GetValueIdForStringValue(features_[i], CKString(std::to_string(value))));
            order.emplace_back(features_[i]);
        }
        Capabilities(integrator).Add(kCover).Add(kInserts);
        ContextSet places;
        for (std::size_t place = 0; place < 3; ++place) {
            places.Add(GetCapabilityPlace(place));
            for (std::size_t i = 0; i < kSettings; ++i) Support(place, i);
        }
        // Value 0 neither triggers a rule nor is refused by one, so the model starts without a
        // broken restriction.
        for (std::size_t i = 0; i < kSettings; ++i)
            integrator.GetDefaultSettings().GetOptionFeature(features_[i]).SetValue(values_[i][0]);
        auto& constraints = integrator.GetConstraintsIntegrator();
        // The order is that of the indices, in which each rule's trigger comes before the setting
        // it restricts. The cast to a reference throws if the integrator has another engine.
        dynamic_cast<ConstraintEngineMkII&>(constraints).SetFeatureOrder(order);
        for (auto const& [from, trigger, to, refused] : rules_)
            constraints.AddConstraintDefinition(MakeShared<ConstraintMkIIDefinition>(
                Condition(ConstrainableFeature(features_[from], places), EQUAL_TO, values_[from][trigger]),
                Condition(ConstrainableFeature(features_[to], places), NOT_EQUAL_TO, values_[to][refused])));
    }
    // Gives a setting its capability, both in the first setup and when ChangeAnything brings back
    // one that was removed.
    void Support(std::size_t place, std::size_t setting) {
        // Noted before the calls below, since observers may answer in the middle of them and look
        // at this flag.
        isSupported_[place][setting] = true;
        FeatureIdWithContext const collection = GetCapabilityPlace(place);
        // Each step is tried even if an observer threw during an earlier one. Otherwise a setting
        // could be left supported but without its choices.
        FirstException failure;  // of an observer
        failure.Try([&] { capabilities_->AddSupportedFeature(collection, features_[setting], kMergeItems); });
        failure.Try([&] {
            capabilities_->AddOptionsCapability({collection, features_[setting]}, values_[setting],
                                                kReplaceItems);
        });
        if (place == 0)
            failure.Try([&] { capabilities_->AddRequiredFeature({}, features_[setting], kMergeItems); });
        failure.Close();
    }

    // Answers about one notification in twelve, and a third of those answers are exceptions. The
    // limits on depth and number make sure that a chain of answers to answers comes to an end.
    void Answer() {
        if (depth_ > 2 || answersLeft_ == 0 || Pick(12) > 0) return;
        --answersLeft_;
        if (Pick(3) == 0) Throw<ExceptionUserFailure>("Test");
        // The destructor lowers the depth again even when ChangeAnything throws. Without that, the
        // depth would stay raised and later answers would stop.
        struct Depth {
            int& depth;
            explicit Depth(int& newDepth) : depth(newDepth) { ++depth; }
            ~Depth() { --depth; }
        } const inner(depth_);
        ChangeAnything();
    }
    // Five of the twelve draws change structure, capabilities or history; the other seven set a
    // value. Nested answers call this too, so it looks up the number of inserts afresh on each
    // call.
    void ChangeAnything() {
        auto const inserts = GetNumberOfInserts();
        auto list = model_->services.GetListOfValues(Path(kInserts));
        auto const setting = static_cast<std::size_t>(Pick(kSettings));
        auto place = static_cast<std::size_t>(Pick(3));
        switch (Pick(12)) {
            case 0:
                // The check also keeps Pick from being called with zero.
                if (inserts > 0) list.DeleteItem(static_cast<std::uint32_t>(Pick(int(inserts))));
                return;
            case 1:
                if (inserts < kMostInserts) list.CreateListOfFeatures().SetIsSpecified(true);
                return;
            case 2:
                return GetCover().SetIsSpecified(!GetCover().IsSpecified());
            case 3:
                if (!isSupported_[place][setting]) return Support(place, setting);
                // Cleared before the removal, for the sake of observers that answer during it.
                isSupported_[place][setting] = false;
                return capabilities_->RemoveFeatureCapability(
                    {GetCapabilityPlace(place), features_[setting]});
            case 4:
                // isSupported_ stays as it is, so FindFault expects an undo to leave capabilities
                // alone.
                return model_->services.UndoLastTransaction();
            default:
                // Drawn anew, because values belong to single inserts while the first draw stands
                // for inserts as a whole. With two inserts this gives 0 to 3.
                place = static_cast<std::size_t>(Pick(int(inserts) + 2));
                if (IsSupported(place, setting) && (place != 1 || GetCover().IsSpecified()))
                    Get(place, setting).SetValue(values_[setting][static_cast<std::size_t>(Pick(kValues))]);
        }
    }

    std::size_t GetNumberOfInserts() {
        return model_->services.GetListOfValues(Path(kInserts)).GetNumItems();
    }
    ListOfFeaturesRef GetCover() { return model_->services.GetListOfFeatures(Path(kCover)); }
    OptionFeatureRef Get(std::size_t place, std::size_t setting) {
        return model_->services.GetOptionFeature(GetPath(place, setting));
    }
    int GetIndex(std::size_t setting, ValueId const& value) const {
        auto const found = std::find(values_[setting].begin(), values_[setting].end(), value);
        return found == values_[setting].end() ? kNone : static_cast<int>(found - values_[setting].begin());
    }
    int GetValue(std::size_t place, std::size_t setting) {
        auto const feature = Get(place, setting);
        return feature.IsSpecified() ? GetIndex(setting, feature.GetValue()) : kNone;
    }
    // A page follows the job in what it doesn't say itself.
    int GetEffective(std::size_t place, std::size_t setting) {
        int const own = GetValue(place, setting);
        return own == kNone && IsSupported(0, setting) ? GetValue(0, setting) : own;
    }
    // Asks whether the value would be refused here, whether or not it is set. Triggers count by
    // the value in effect: if the job has setting 0 at 1 and the cover says nothing, the rule {0,
    // 1, 3, 2} refuses value 2 on the cover too. An unsupported setting triggers nothing.
    bool IsRefused(std::size_t place, std::size_t setting, int value) {
        return std::any_of(rules_.begin(), rules_.end(), [&](Rule const& rule) {
            auto const from = static_cast<std::size_t>(rule.from);
            return rule.to == static_cast<int>(setting) && rule.refused == value &&
                   IsSupported(place, from) && GetEffective(place, from) == rule.trigger;
        });
    }

    std::mt19937 random_;
    std::vector<Rule> rules_;
    std::array<FeatureId, kSettings> features_;
    std::array<std::vector<ValueId>, kSettings> values_;      // of each
    std::array<std::array<bool, kSettings>, 3> isSupported_;  // in the job, the cover and all inserts
    ICapabilitiesIntegrator* capabilities_ = nullptr;
    std::array<TestObserver, 4> observers_;
    int answersLeft_ = 0;  // before the model has a rest
    int depth_ = 0;
    // Declared last and so destroyed first, while the observers registered with it still exist.
    std::optional<DataModel> model_;
};

}  // namespace

TEST(AnsweringObservers, LeaveNoRestrictionBrokenAndNoStateWrong) {
    constexpr int kChangesPerModel = 40;
    int const changes = ChangesToTry(8000);
    // With 8000 changes this makes 200 models, seeded 0 to 199.
    for (int seed = 0; seed * kChangesPerModel < changes; ++seed) {
        AnsweredModel model(static_cast<unsigned>(seed));
        for (int i = 0; i < kChangesPerModel; ++i) {
            model.Change();
            // Stops at the first fault, as later ones could merely follow from it.
            ASSERT_EQ(model.FindFault(), "") << "after change " << i << " of model " << seed;
        }
    }
}

}  // namespace drv
