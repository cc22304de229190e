#include "constraintengine/engine/conflictsearch.h"

#include "constraintengine/conditions/compoundconditions.h"
#include "constraintengine/engine/constraintengine.h"

namespace drv {

namespace {

constexpr unsigned kMostChanges = 5;     // among which there is a choice
constexpr unsigned kLongestChain = 100;  // of changes without one
constexpr unsigned kMostTrials = 6000;   // in vain, of all searches that one change of the user sets off

// While it lives, settings that conditions ask to change answer the search.
class Asking {
public:
    Asking(ConstraintEngineMkII& engine, ConflictSearch& search) : engine_(engine) {
        engine.SetConflictSearch(&search);
    }
    ~Asking() { engine_.SetConflictSearch(nullptr); }
    Asking(Asking const&) = delete;
    Asking& operator=(Asking const&) = delete;

private:
    ConstraintEngineMkII& engine_;
};

// A conjunction is asked part by part: each can make it fail, and all must hold.
template <class Ask>
void ForEachPart(IConditionMkII& condition, Ask ask) {
    if (condition.GetDerivedClassEnum() != IConditionMkII::kComplex) return ask(condition);
    for (auto const& part : static_cast<ComplexCondition&>(condition).GetConditions()) ask(*part);
}

bool IsWeaker(ConflictSearch::Change const& left, ConflictSearch::Change const& right) {
    return right.priority.HigherThan(left.priority);
}

bool AreOfOneSetting(std::vector<ConflictSearch::Change> const& changes) {
    return std::all_of(changes.begin(), changes.end(),
                       [&](auto const& change) { return change.feature == changes.front().feature; });
}

}  // namespace

std::vector<ConflictSearch::Change> ConflictSearch::Find() {
    FeaturePriority const trigger = broken_.GetTriggerCondition().GetLowestPriority();
    FeaturePriority const target = broken_.GetTargetCondition().GetLowestPriority();
    bool const isTriggerWeaker = target.HigherThan(trigger);
    FeaturePriority const anything = FeatureInfo::GetPriorityAbove(FeatureInfo::kChosen);
    // First nothing may change that the user has just chosen, then the weaker side and what is weaker still,
    // then the stronger side, and at last whatever can change at all. Half of the trials are kept for
    // that: where the choice can't stand, the others are used up in vain.
    for (FeaturePriority const& strongest :
         {FeatureInfo::GetPriorityAbove(FeatureInfo::kGaveWay), isTriggerWeaker ? trigger : target,
          isTriggerWeaker ? target : trigger, anything}) {
        mostTrials_ = strongest == anything ? kMostTrials : kMostTrials / 2;
        for (unsigned changes = 1; changes <= kMostChanges; ++changes)
            if (auto found = FindWeakest(changes, strongest); !found.empty()) {
                engine_.ResetTrials();
                return found;
            }
    }
    return {};
}

std::vector<ConflictSearch::Change> ConflictSearch::FindWeakest(unsigned changes,
                                                                FeaturePriority const& strongest) {
    std::vector<Change> weakest;
    strongest_ = strongest;
    while (weakest.size() <= kMostChanges && MendAll(changes) && !changes_.empty()) {
        weakest = std::exchange(changes_, {});
        strongest_ = std::max_element(weakest.begin(), weakest.end(), IsWeaker)->priority;
        strongest_.Add(0);  // just below it
    }
    return weakest;
}

bool ConflictSearch::MendAll(unsigned changes) {
    ConstraintMkII const* const broken = FindBroken();
    if (!broken) return true;
    // The longest ways go on where each step leaves one setting that can give way.
    bool const goesOn = changes_.size() >= changes;
    if (goesOn && (changes < kMostChanges || changes_.size() == kLongestChain)) return false;
    std::vector<Change> const proposals = AskForProposals(*broken);
    if (goesOn && !AreOfOneSetting(proposals)) return false;
    for (Change const& proposal : proposals) {
        if (engine_.CountTrial() > mostTrials_) return false;
        FeatureInfo::Trial const trial(*proposal.feature, proposal.value);
        changes_.push_back(proposal);
        if (MendAll(changes)) return true;
        changes_.pop_back();
    }
    return false;
}

ConstraintMkII const* ConflictSearch::FindBroken() const {
    if (broken_.IsBroken()) return &broken_;
    for (Change const& change : changes_)
        for (ConstraintMkII const* const constraint : change.feature->GetParticipatingConstraints())
            if (constraint->IsBroken()) return constraint;
    return nullptr;
}

std::vector<ConflictSearch::Change> ConflictSearch::AskForProposals(ConstraintMkII const& broken) {
    proposals_.clear();
    {
        Asking const asking(engine_, *this);
        auto const ask = [&broken](ConditionStateEnum desired) {
            return [&broken, desired](IConditionMkII& part) {
                RectifyObstacle obstacle;
                part.AttemptToRectifyCondition(desired, &broken, false, RECTIFY_ATTEMPT, obstacle);
            };
        };
        ForEachPart(broken.GetTargetCondition(), ask(CONDITION_TRUE));
        ForEachPart(broken.GetTriggerCondition(), ask(CONDITION_FALSE));
    }
    std::stable_sort(proposals_.begin(), proposals_.end(), IsWeaker);
    return std::move(proposals_);
}

// A number is proposed again when the one that mended one constraint breaks another: there are too many to
// try each. Not in a chain, which would go round in circles. A list can change further, but not back.
void ConflictSearch::Propose(FeatureInfo& feature, std::vector<FeatureInfo::Value> const& values) {
    if (feature.GetKind() == FeatureInfo::kContext || feature.IsFixed()) return;
    bool const canChangeAgain =
        changes_.size() < kMostChanges &&
        (feature.GetKind() == FeatureInfo::kInteger || feature.GetKind() == FeatureInfo::kDimension);
    auto const earlier = std::find_if(changes_.begin(), changes_.end(),
                                      [&](Change const& change) { return change.feature == &feature; });
    for (FeatureInfo::Value const& value : values) {
        if (earlier != changes_.end() && !canChangeAgain &&
            !feature.KeepsChange(*value, earlier->before.Get()))
            continue;
        FeaturePriority const priority = feature.GetPriorityAgainst(*value);
        if (!priority.HigherThan(strongest_))
            proposals_.push_back({&feature, value, priority, feature.GetCurrentValue()});
    }
}

}  // namespace drv
