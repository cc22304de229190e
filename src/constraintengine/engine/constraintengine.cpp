/*
 * Collects definitions until Initialize, which strikes out the removed ones and has the rest make
 * constraints through AddConstraint. After that the host drives it: RunConstraints runs those of
 * one setting for one pass, ExpandListOfCollectionsConstraints makes more when a list has grown,
 * and Remove retires those of settings that have gone. RunScope keeps removed objects in memory
 * while a caller further up may still use them. The order numbers kept here become the priorities
 * that decide which setting gives way.
 */
#include "constraintengine/engine/constraintengine.h"

#include "constraintengine/engine/stateinfomanager.h"
#include "constraintengine/state/optionfeatureinfo.h"
#include "utilities/firstexception.h"

namespace drv {

ConstraintEngineMkII::ConstraintEngineMkII(SharedPtr<IConstraintEngineMkIIHost> const& host) : host_(host) {}
// Defined here, where StateInfoManagerMkII is complete; the header only declares it.
ConstraintEngineMkII::~ConstraintEngineMkII() = default;

void ConstraintEngineMkII::AddConstraintDefinition(SharedPtr<ConstraintMkIIDefinition> const& definition) {
    Insert(definition, definitions_);
}
void ConstraintEngineMkII::RemoveConstraintDefinition(SharedPtr<ConstraintMkIIDefinition> const& definition) {
    Insert(definition, removals_);
}
void ConstraintEngineMkII::Insert(SharedPtr<ConstraintMkIIDefinition> const& definition,
                                  Definitions& definitions) const {
    if (!definition || isInitialized_) return;
    // A definition handed in twice is found in its place and kept once.
    auto const place = std::lower_bound(definitions.begin(), definitions.end(), definition);
    if (place == definitions.end() || definition < *place) definitions.insert(place, definition);
}
void ConstraintEngineMkII::RegisterMsgGenerator(SharedPtr<IConstraintMsgGenerator> const& generator) {
    if (generator) msgGenerators_.try_emplace(generator->GetConstraintMsgType(), generator);
}
IConstraintMsgGenerator const* ConstraintEngineMkII::FindMsgGenerator(ConstraintMsgTypeEnum type) const {
    auto const found = msgGenerators_.find(type);
    return found == msgGenerators_.end() ? nullptr : found->second.Get();
}

void ConstraintEngineMkII::SetFeatureOrder(std::vector<FeatureIdWithContext> const& features) {
    // The first place of a repeated feature counts, but the repetition still uses up a number: A,
    // B, A, C get 11, 12 and 14. Only the order of the numbers matters.
    for (FeatureIdWithContext const& feature : features)
        orderIndexes_.try_emplace(feature.GetSettingIdWithContextVectorChecksum(), nextOrderIndex_++);
}
std::uint32_t ConstraintEngineMkII::GetOrderIndex(FeatureIdWithContext const& path) const {
    auto const found = orderIndexes_.find(path.GetSettingIdWithContextVectorChecksum());
    return found == orderIndexes_.end() ? 0 : found->second;
}
std::uint32_t ConstraintEngineMkII::GetOrGiveOrderIndex(FeatureIdWithContext const& path) {
    // A path met for the first time ranks behind all that have numbers already, and keeps that
    // place from then on. The counter moves only when the number was taken.
    auto const [index, isNew] =
        orderIndexes_.try_emplace(path.GetSettingIdWithContextVectorChecksum(), nextOrderIndex_);
    if (isNew) ++nextOrderIndex_;
    return index->second;
}

// The setting's own number in the order, then those of the collections around it. The order knows
// some settings by their place in collections; the levels of all others are numbered apart.
FeaturePriority ConstraintEngineMkII::FindNaturalPriority(FeatureIdWithContext const& setting, bool isFixed) {
    if (setting.GetElements().size() == 1) return {isFixed ? 0u : 1u, 3, 5, GetOrGiveOrderIndex(setting)};
    FeatureIdWithContext path;
    // Without item ids, the items of one list get equal priorities. The host's IsWeaker then
    // decides between them by their paths.
    setting.GetCopyWithoutListOfValueItemIds(path);
    std::vector<FeatureIdWithContext> levels;
    path.GetComponents(levels);

    auto const join = [&levels](std::size_t from, std::size_t to) {
        FeatureIdWithContext part;
        for (; from < to; ++from) part.PushSettingIdWithContext(levels[from]);
        return part;
    };

    std::vector<std::uint32_t> numbers;  // outermost first
    // Each round takes the longest run of levels that the order knows, or a single level if it
    // knows none. With A, B, C where only A/B is known, A/B/C fails, A/B gives the first number,
    // and C alone gives the second.
    for (std::size_t from = 0, to; from < levels.size(); from = to) {
        to = levels.size();
        while (to > from + 1 && GetOrderIndex(join(from, to)) == 0) --to;
        numbers.push_back(GetOrGiveOrderIndex(join(from, to)));
    }
    FeaturePriority priority{isFixed ? 0u : 1u, 3, 5};
    // Innermost first, so in that example the number of C comes before that of A/B.
    for (auto number = numbers.rbegin(); number != numbers.rend(); ++number) priority.Add(*number);
    return priority;
}

void ConstraintEngineMkII::Initialize() {
    // This must come first, for the host hands its engine to each FeatureInfo it creates.
    host_->SetConstraintEngine(*this);
    // Now, for Initialize completes the options of definitions, and they would no longer be equal.
    for (auto const& removal : removals_) {
        // One removal strikes out one definition at most, and only one that came from XML. Without
        // a match it does nothing.
        auto const removed =
            std::find_if(definitions_.begin(), definitions_.end(), [&removal](auto const& definition) {
                return definition->GetIsXmlConstraint() && definition->Equals(*removal);
            });
        if (removed != definitions_.end()) definitions_.erase(removed);
    }
    // Set before the loops below, so that a definition stated from within them is ignored and
    // can't change the vector they walk through.
    isInitialized_ = true;
    for (auto const& definition : definitions_) definition->Initialize(this);
    RepresentedFeatures represented(*host_);
    Definitions growing;
    for (auto const& definition : definitions_)
        if (definition->AddConstraints(represented, definition.IsUnshared())) growing.push_back(definition);
    // The others have made all their constraints and aren't needed for new items of lists.
    definitions_ = std::move(growing);
}

void ConstraintEngineMkII::AddConstraint(SharedPtr<ConstraintMkII> const& constraint) {
    constraints_.push_back(constraint);
    // One condition that doesn't allow it is enough.
    if (!constraint->GetTriggerCondition().CanCapabilityConstraintIncludeThisCondition(*this) ||
        !constraint->GetTargetCondition().CanCapabilityConstraintIncludeThisCondition(*this))
        constraint->PreventCapabilityRemoval();
}

void ConstraintEngineMkII::ExpandListOfCollectionsConstraints(SharedPtr<FeatureInfo> const& list) {
    if (!list || list->GetKind() != FeatureInfo::kContext) return;
    auto& context = static_cast<ContextFeatureInfo&>(*list);
    unsigned const known = context.GetNumberOfItemsWithConstraints();
    unsigned const items = context.GetNumberOfItems();
    // With 2 items known and 5 there now, definitions add what is missing from item 2 on, and 5 is
    // noted only after all have succeeded.
    if (items <= known) return;
    std::size_t const constraintsBefore = constraints_.size();
    RepresentedFeatures represented(*host_);
    try {
        for (auto const& definition : definitions_)
            if (definition->IsListOfCollectionsFeatureInvolved(list))
                definition->AddMissingListOfCollectionsConstraints(list, known, represented);
    } catch (...) {  // next time all of them are made again
        // AddConstraint appends, so whatever lies beyond the old size was made by this call. It is
        // retired before it is let go.
        for (; constraints_.size() > constraintsBefore; constraints_.pop_back())
            constraints_.back()->Retire();
        throw;
    }
    context.SetNumberOfItemsWithConstraints(items);
}

void ConstraintEngineMkII::RunConstraints(FeatureInfo& feature, ObserverPriorityEnum priority) {
    RunScope const scope(*this);
    // A run may bring the setting new constraints, or take some away.
    std::vector<ConstraintMkII*> constraints = feature.GetParticipatingConstraints();
    // A value that can't stand goes before others give way to it.
    std::stable_partition(constraints.begin(), constraints.end(),
                          [](ConstraintMkII const* constraint) { return constraint->IsTriggerFixed(); });
    // Each constraint has its own Try, and Close waits for the end of the loop, so that a failure
    // in one doesn't cost the others their run.
    FirstException exception;
    for (ConstraintMkII* const constraint : constraints) {
        // An earlier constraint in this loop may have led to the removal of a later one. The scope
        // above keeps its pointer valid until then.
        if (constraint->GetPriority() != priority || constraint->IsRetired()) continue;
        exception.Try([&] {
            feature.RemoveConstraintMarks(constraint, true);
            if (!constraint->IsRetired()) constraint->Run();  // whoever was told may have deleted its page
        });
    }
    exception.Close();
}

void ConstraintEngineMkII::ResetRunCounts() noexcept {
    for (ConstraintMkII* const constraint : ran_) constraint->ResetRunCount();
    ran_.clear();
    ResetTrials();
}

std::vector<FeatureInfo*> ConstraintEngineMkII::Remove(std::vector<SharedPtr<FeatureInfo>> const& features) {
    RunScope const scope(*this);
    std::vector<FeatureInfo*> marked;
    for (auto const& feature : features) {
        removedFeatures_.push_back(feature);
        std::vector<ConstraintMkII*> const constraints = feature->GetParticipatingConstraints();
        for (ConstraintMkII* const constraint : constraints)
            for (FeatureInfo* const each : constraint->Retire()) marked.push_back(each);
    }
    // These are plain pointers. A retired constraint left here would be reached by ResetRunCounts
    // after its memory is gone.
    std::erase_if(ran_, [](auto const& constraint) { return constraint->IsRetired(); });
    // Stable, for the remaining constraints must stay in order. A partition also keeps the retired
    // ones intact behind them, where the loop below collects them.
    auto const removed =
        std::stable_partition(constraints_.begin(), constraints_.end(),
                              [](auto const& constraint) { return !constraint->IsRetired(); });
    // Those that still hold their target wait under their priority for ReleaseRemovedConstraints;
    // the others wait only for the scope to end.
    for (auto constraint = removed; constraint != constraints_.end(); ++constraint)
        if ((*constraint)->HasToReleaseTarget())
            unreleased_.emplace((*constraint)->GetPriority(), *constraint);
        else
            removedConstraints_.push_back(*constraint);
    constraints_.erase(removed, constraints_.end());
    return marked;
}
void ConstraintEngineMkII::ReleaseRemovedConstraints(ObserverPriorityEnum priority) {
    // Takes one at a time and looks again, so constraints that are added under this priority
    // meanwhile are released too. Callers need an open RunScope, as ProcessPass has, for its end
    // is what empties removedConstraints_.
    while (auto const constraint = unreleased_.extract(priority)) {
        removedConstraints_.push_back(constraint.mapped());  // it may be running further up
        constraint.mapped()->ReleaseTarget();
    }
}
ConstraintEngineMkII::RunScope::~RunScope() {
    // Only the outermost scope clears up: with two open, the end of the inner one leaves a depth
    // of 1 and frees nothing.
    if (--engine_.runDepth_ > 0) return;
    // Who was still working with them may have scheduled them again.
    for (auto const& feature : engine_.removedFeatures_) engine_.GetHost().Forget(*feature);
    engine_.removedConstraints_.clear();
    engine_.removedFeatures_.clear();
}

SharedPtr<StateInfoManagerMkII> const& ConstraintEngineMkII::GetStateInfoManager() {
    if (!stateInfoManager_) stateInfoManager_.Reset(new StateInfoManagerMkII(*this));
    return stateInfoManager_;
}

}  // namespace drv
