// The constraints of one data model, and the order of its features that decides which setting gives way.
//
// Whoever fills the model states constraints; Initialize then makes a ConstraintMkII for every combination of
// settings that they stand for. From then on the host tells which settings have changed, and has the engine
// run their constraints. The model owns the engine; the host refers to it, and must not be used after it.
#pragma once

#include <map>

#include "constraintengine/engine/constraintenginehost.h"
#include "constraintengine/engine/constraintmkii.h"
#include "constraintengine/stating/constraintsintegrator.h"

namespace drv {

class ConflictSearch;
class StateInfoManagerMkII;

class ConstraintEngineMkII final : public IConstraintsIntegratorMkII {
public:
    explicit ConstraintEngineMkII(SharedPtr<IConstraintEngineMkIIHost> const& host);
    ~ConstraintEngineMkII() override;

    // Both are ignored once the engine is initialised.
    void AddConstraintDefinition(SharedPtr<ConstraintMkIIDefinition> const& definition) override;
    void RemoveConstraintDefinition(SharedPtr<ConstraintMkIIDefinition> const& definition) override;
    // The first generator of a type stays. Null is found when there is none.
    void RegisterMsgGenerator(SharedPtr<IConstraintMsgGenerator> const& generator) override;
    IConstraintMsgGenerator const* FindMsgGenerator(ConstraintMsgTypeEnum type) const;

    void SetFeatureOrder(std::vector<FeatureIdWithContext> const& features);  // the strongest first
    void Initialize();

    IConstraintEngineMkIIHost& GetHost() const noexcept { return *host_; }
    SharedPtr<StateInfoManagerMkII> const& GetStateInfoManager();  // made when it is first asked for
    void Dump() const {}

    // What the order gives a setting. One that can't change holds its ground against all others.
    FeaturePriority FindNaturalPriority(FeatureIdWithContext const& setting, bool isFixed = false);

    // For definitions and constraints.
    void AddConstraint(SharedPtr<ConstraintMkII> const& constraint);
    void NoteRun(ConstraintMkII& constraint) { ran_.push_back(&constraint); }
    // Grows when anything changes that constraints ask settings for.
    std::uint64_t GetStateVersion() const noexcept { return stateVersion_; }
    void NoteStateChange() noexcept { ++stateVersion_; }
    // Null unless one is asking what could change.
    ConflictSearch* GetConflictSearch() const noexcept { return conflictSearch_; }
    void SetConflictSearch(ConflictSearch* search) noexcept { conflictSearch_ = search; }
    // Of all searches since the latest one that found a way, or since the run counts were reset.
    unsigned CountTrial() noexcept { return ++trials_; }
    void ResetTrials() noexcept { trials_ = 0; }

    // For the host.
    void ExpandListOfCollectionsConstraints(SharedPtr<FeatureInfo> const& list);
    void RunConstraints(FeatureInfo& feature, ObserverPriorityEnum priority);
    void ResetRunCounts() noexcept;
    // And all constraints that involve them. What these did to other settings is taken back in their next
    // pass. Answers which settings had marks of them, without a call to the model.
    std::vector<FeatureInfo*> Remove(std::vector<SharedPtr<FeatureInfo>> const& features);
    void ReleaseRemovedConstraints(ObserverPriorityEnum priority);

    // What is removed while constraints run stays in memory until the outermost of these scopes ends.
    class RunScope {
    public:
        explicit RunScope(ConstraintEngineMkII& engine) noexcept : engine_(engine) { ++engine_.runDepth_; }
        ~RunScope();
        RunScope(RunScope const&) = delete;
        RunScope& operator=(RunScope const&) = delete;

    private:
        ConstraintEngineMkII& engine_;
    };

private:
    using Definitions = std::vector<SharedPtr<ConstraintMkIIDefinition>>;  // in the order of stating

    void Insert(SharedPtr<ConstraintMkIIDefinition> const& definition, Definitions& definitions) const;
    std::uint32_t GetOrderIndex(FeatureIdWithContext const& path) const;  // 0 when it isn't in the order
    std::uint32_t GetOrGiveOrderIndex(FeatureIdWithContext const& path);

    SharedPtr<IConstraintEngineMkIIHost> host_;
    Definitions definitions_;  // once initialised, those that can make constraints for new items of lists
    Definitions removals_;
    std::map<ConstraintMsgTypeEnum, SharedPtr<IConstraintMsgGenerator>> msgGenerators_;
    std::map<FeatureIdWithContext::Checksums, std::uint32_t> orderIndexes_;  // by what paths compare by
    std::uint32_t nextOrderIndex_ = 11;
    bool isInitialized_ = false;

    std::vector<SharedPtr<ConstraintMkII>> constraints_;  // by number
    std::vector<ConstraintMkII*> ran_;                    // since the counts were reset
    std::uint64_t stateVersion_ = 1;
    ConflictSearch* conflictSearch_ = nullptr;
    unsigned trials_ = 0;
    std::multimap<ObserverPriorityEnum, SharedPtr<ConstraintMkII>> unreleased_;  // removed while they held
    int runDepth_ = 0;
    std::vector<SharedPtr<ConstraintMkII>> removedConstraints_;
    std::vector<SharedPtr<FeatureInfo>> removedFeatures_;
    SharedPtr<StateInfoManagerMkII> stateInfoManager_;
};

}  // namespace drv
