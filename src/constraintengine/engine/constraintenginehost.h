// All that the constraint engine sees of the data model. The model implements the pure operations, and calls
// the others when settings have changed. The states of settings stand here, and the passes over those that
// have to be settled.
//
// The model calls ProcessPass at each observer priority at which the host is registered. So a burst of
// changes takes this course. The host is told of the changed settings (AddFeatureInfosForSettings,
// ProcessFeatureChange) and asks the model for one pass at each observer priority at which constraints run
// that involve them. Each pass (ProcessMkIINotifierChange) runs these constraints, which may change further
// settings. A last pass (ProcessMkIINotifierAtReadOnlyPriority) ends the burst.
#pragma once

#include <functional>
#include <map>
#include <ranges>
#include <set>

#include "constraintengine/contexts/constrainablefeature.h"
#include "constraintengine/state/featureinfo.h"
#include "datamodel/attributes/listitemmoves.h"
#include "datamodel/attributes/ranges.h"
#include "datamodel/datamodeldll/identifiers/setofsettingids.h"
#include "utilities/firstexception.h"
#include "utilities/massset.h"

namespace drv {

class IConstraintEngineMkIIHost : public IMassSets {
public:
    using Value = SharedPtr<AttributeValue const>;
    using Settings = std::vector<std::reference_wrapper<SettingIdWithContext const>>;
    struct Changes {
        Settings inCapabilities, inSettings;
    };

    virtual ~IConstraintEngineMkIIHost() = default;

    virtual void SetConstraintEngine(ConstraintEngineMkII& engine) { engine_ = &engine; }
    // Equal constrainable features become one object: the handle is exchanged for the one that is known.
    void RegisterConstrainableFeature(SharedPtr<ConstrainableFeature>& feature) {
        feature = *constrainableFeatures_.insert(feature).first;
    }
    // The state of a setting. Null when there is none, unless it is to be made; and null for kinds of
    // settings that have no state.
    SharedPtr<FeatureInfo> GetFeatureInfo(SettingIdWithContext const& path, bool create);

    // Does what is due at an observer priority. Two of them take changes:
    // OBSERVER_PRIORITY_MKII_FEATUREINFO_CACHE_DIRTY those since its last pass, and
    // OBSERVER_PRIORITY_CONSTRAINTS_USER_INTENDED_CHANGES_COMPLETE those that will only be told later.
    void ProcessPass(ObserverPriorityEnum priority, Changes const& changes = {});

    // The model tells what has changed.
    void AddFeatureInfosForSettings(Settings const& settings);    // in the current settings
    void ProcessFeatureChange(SettingIdWithContext const& path);  // in the capabilities
    void ProcessListItemMoves(FeatureIdWithContext const& list, ListItemMoves const& moves);
    void ClearPrevious();  // the user's values before constraints changed them
    // The next changes are those of an undo: all values were together before. Neither preferences nor default
    // restrictions change them, and constraints that let go bring nothing back.
    void PrepareUndo() noexcept { isUndo_ = true; }
    void PrepareReset();  // those of a start or a reset: nobody has chosen what they bring
    // The passes.
    void ProcessMkIINotifierChange(ObserverPriorityEnum priority);
    void ProcessMkIINotifierAtReadOnlyPriority();
    void CompleteUsersChanges(Settings const& notToldYet);

    void NotePriorityChange() noexcept { isDueSorted_ = false; }     // of any setting
    void SetHold(FeatureInfo& feature, FeatureInfo::HoldEnum hold);  // until the burst ends
    void NotifyOfState(SharedPtr<FeatureIdWithContext> const& path, FeatureChangeEnum change);
    void Forget(FeatureInfo& feature) noexcept;  // a list item's that has gone
    // Whether constraints are at work, and not the user or what follows from his changes directly.
    bool ArePreviousValuesKept() const noexcept { return !areChangesMarked_ && !isHighPriorityPass_; }

    bool IsUndo() const noexcept { return isUndo_; }
    bool IsReset() const noexcept { return isReset_; }

    // Answers about a setting.
    virtual bool AreConstraintsInvolvingFeatureAllowed(FeatureIdWithContext const& path) = 0;
    virtual bool IsNotStatusFeature(FeatureId const& feature) = 0;
    virtual bool IsFeatureAccepted(FeatureIdWithContext const& path) = 0;
    virtual bool IsSupported(FeatureIdWithContext const& path) = 0;
    virtual bool IsRequired(FeatureIdWithContext const& path) = 0;
    virtual bool IsUserDefinable(FeatureIdWithContext const& path) = 0;
    virtual bool IsFeatureStateOnly(FeatureIdWithContext const& path) = 0;
    virtual bool IsImmutable(FeatureIdWithContext const& path) = 0;
    // Whether constraints may choose its value. If not, it takes only one that a constraint on it names.
    virtual bool CanGiveWay(FeatureIdWithContext const& path) = 0;
    virtual bool IsSpecified(FeatureIdWithContext const& path) = 0;
    virtual unsigned GetNumberOfListItems(FeatureIdWithContext const& path) = 0;
    virtual Value GetCurrentValue(FeatureIdWithContext const& path) = 0;  // null when absent
    virtual Value GetDefaultValue(FeatureIdWithContext const& path) = 0;
    virtual Value GetDefaultValueAsSpecified(FeatureIdWithContext const& path) = 0;
    virtual ValSet GetSupportedValues(FeatureIdWithContext const& path) = 0;
    virtual std::vector<RangeOfInteger> GetIntegerRanges(FeatureIdWithContext const& path) = 0;
    virtual RangeOfDimension GetDimensionRange(FeatureIdWithContext const& path) = 0;
    // The same setting of the job, for a setting of a special page; else null. It counts while it is
    // supported.
    virtual SharedPtr<FeatureInfo> GetFeatureInfoOutsideCollection(FeatureIdWithContext const& path) = 0;
    // The reason that people read, by the number that constraints give.
    virtual CKString GetReason(std::uint32_t number) const = 0;

    // Changes. The constraint's number is for diagnostics.
    virtual void SetValue(FeatureIdWithContext const& path, AttributeValue const& value,
                          std::uint32_t constraintNumber) = 0;
    virtual void SetIsSpecified(FeatureIdWithContext const& path, bool isSpecified,
                                std::uint32_t constraintNumber, bool notify) = 0;
    virtual void RemoveFeature(FeatureIdWithContext const& path) = 0;
    virtual void AddRequiredFeatureToParent(FeatureIdWithContext const& path) = 0;
    // Notifications of the current settings are held back while the handle lives.
    virtual std::shared_ptr<void> DeferCurrentSettingsNotifications() = 0;

    // Notifications.
    virtual void WatchFeatureInfo(FeatureInfo const& feature) = 0;
    // Asks for all passes for which the host is registered. A new one is registered first.
    virtual void RequestNotifierPass(ObserverPriorityEnum priority, bool isNew) = 0;
    virtual void PostFeatureChange(SharedPtr<FeatureIdWithContext> const& path, FeatureChangeEnum change) = 0;

private:
    using FeatureInfos =
        std::map<FeatureIdWithContext, SharedPtr<FeatureInfo>, SettingIdWithContextLessComparison>;
    using Members = std::ranges::subrange<FeatureInfos::iterator>;
    using NewIndex = std::function<std::optional<std::uint32_t>(std::uint32_t)>;  // of a list item

    void DoPass(ObserverPriorityEnum priority, Changes const& changes);
    void MarkAsChanged(FeatureInfo& feature);
    void MarkChangedMembers(FeatureInfo const& collection);
    bool IsInNewItem(FeatureInfo const& collection);  // or a list, of which only new items have changed
    void ProcessValueChange(FeatureInfo& feature);
    void ProcessChangeForPages(FeatureInfo& feature);
    void ProcessCollectionChange(FeatureInfo& collection);
    std::vector<FeatureInfo*> FindChangedMembers(FeatureInfo const& collection);  // none for other settings
    // The settings at a path and below it, from one of them on.
    Members FindMembers(SettingIdWithContext const& path, SettingIdWithContext const& from);
    void Schedule(FeatureInfo& feature);  // for all passes that run its constraints
    void RequestPasses(FeatureInfo const& feature);
    FeatureInfo* TakeStrongest(std::vector<FeatureInfo*>& due, ObserverPriorityEnum priority);  // or null
    static bool IsWeaker(FeatureInfo* left, FeatureInfo* right);
    void MoveMembers(FeatureIdWithContext const& list, ListItemMoves const& moves,
                     NewIndex const& getNewIndex);
    void LinkMoved();

    ConstraintEngineMkII* engine_ = nullptr;  // not owned
    std::set<SharedPtr<ConstrainableFeature>> constrainableFeatures_;
    FeatureInfos featureInfos_;  // a subtree of settings is a range; null for settings without state
    struct Due {
        std::vector<FeatureInfo*> features;
        bool isRegistered = false;  // the model knows of the pass
    };
    std::map<ObserverPriorityEnum, Due> due_;
    bool isDueSorted_ = true;             // the strongest last
    std::vector<FeatureInfo*> raised_;    // since the last pass of constraints
    std::vector<FeatureInfo*> changed_;   // since the last read-only pass
    std::vector<FeatureInfo*> unlinked_;  // list items that have moved
    bool isInBurst_ = false;              // of changes
    bool isUndo_ = false;                 // that burst, or the next one
    bool isReset_ = false;                // likewise
    bool areChangesMarked_ = true;
    bool isHighPriorityPass_ = true;
    FirstException failure_;  // of an observer that hears at once; it goes on when the pass has ended
};

}  // namespace drv
