// A data model as the constraint engine sees it, in memory: settings with what they support, and the course
// of notifications through the observer priorities.
#pragma once

#include <set>
#include <stdexcept>
#include <unordered_map>

#include "base/textresources.h"
#include "constraintengine/engine/constraintengine.h"
#include "datamodel/attributes/optionvalue.h"
#include "datamodel/attributes/scalarvalues.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "drvmodel/support/paths.h"

namespace drv {

// Tests fill in settings by path and report changes; the engine reads and changes them through the
// overridden methods. Each change is put on a waiting list and stages a priority. Settle then
// delivers the staged priorities, lowest number first, through ProcessPass, in which the engine
// may call back and stage more. Nothing is delivered while a mass set is open, except the
// immediate pass that NoteChange runs itself.
class MemoryHost final : public IConstraintEngineMkIIHost {
public:
    // A setting that a test merely touches is supported, optional and without a value. Numbers and
    // lengths are practically unbounded until the test narrows them.
    struct Setting {
        Value value = nullptr;
        Value defaultValue = nullptr;
        ValSet supportedValues = {};
        std::vector<RangeOfInteger> ranges = {
            {std::numeric_limits<std::int32_t>::min(), std::numeric_limits<std::int32_t>::max()}};
        RangeOfDimension lengths = {Dimension(-1000, kMillimetre), Dimension(1000, kMillimetre)};
        bool isSupported = true;
        bool isRequired = false;
        bool isUserDefinable = false;
        bool isImmutable = false;
        bool isStatus = false;
        unsigned items = 0;  // of a list of collections
    };

    // Creates the setting if it isn't there yet. Writing through the reference notifies nobody;
    // Change and ChangeCapabilities do that.
    Setting& operator[](FeatureIdWithContext const& path) { return settings_[path]; }
    Setting& operator[](tagFeatureEnum feature) { return settings_[FeatureIdWithContext(feature)]; }

    // As the user does it. Settle then notifies all who wait, as the model does after each of his actions.
    void Change(FeatureIdWithContext const& path, Value const& value) {
        // The value has to be in place before NoteChange, whose immediate pass may already read
        // it.
        settings_[path].value = value;
        NoteChange(path);
    }
    // Only reports. The caller has altered the flags, values or ranges of the setting beforehand,
    // as RemoveFeature does.
    void ChangeCapabilities(FeatureIdWithContext const& path) {
        changedCapabilities_.push_back(path);
        Stage(OBSERVER_PRIORITY_MKII_FEATUREINFO_CACHE_DIRTY);
    }
    // Items of a list of collections have gone or changed places. What waits about the others follows them.
    void MoveItems(FeatureIdWithContext const& list, ListItemMoves const& moves) {
        for (auto* const waiting : {&changed_, &deferred_})
            std::erase_if(*waiting, [&](FeatureIdWithContext& path) {
                FeatureIdWithContext head, rest;
                SharedPtr<ListOfValuesItemId> item;
                path.SplitAtListOfValuesOfListOfAttributes(0, head, rest, item);
                // Paths without an item, or with an item of another list, keep waiting unchanged.
                if (!item || !(head == list)) return false;
                // An item without a new index is gone, and what waits about it is dropped.
                // Otherwise the index is rewritten in place. The item follows directly after the
                // list's own elements, so for the list insert-sheet it is element 1, and a move
                // from 2 to 1 turns insert-sheet/#2/sides into insert-sheet/#1/sides.
                auto const index = moves.GetNewIndex(item->GetItemIndex());
                if (index)
                    path.ChangeListOfValuesItemId(list.GetElements().size(), ListOfValuesItemId(*index));
                return !index;
            });
        ProcessListItemMoves(list, moves);
    }
    // May be called again from within a delivery, for instance when a constraint closes a mass
    // set. The inner call delivers only what is more urgent than the delivery under way: during
    // priority 5 it delivers a staged 3, but leaves a 5 or 7 to the outer loop.
    void Settle() {
        while (massSets_ == 0 && !staged_.empty()) {
            int const priority = *staged_.begin();
            if (!inDelivery_.empty() && priority >= inDelivery_.back()) return;
            // Taken out before the delivery, so that a handler can stage the same priority again
            // and the loop comes back to it.
            staged_.erase(staged_.begin());
            inDelivery_.push_back(priority);
            // The destructor pops the priority even if the delivery throws, as it can with
            // callsUntilFailure. A leftover entry would make later calls of Settle return too
            // early.
            struct End {
                std::vector<int>& inDelivery;
                ~End() { inDelivery.pop_back(); }
            } const end{inDelivery_};
            Deliver(static_cast<ObserverPriorityEnum>(priority));
        }
    }

    std::vector<std::string> calls;  // that changed something
    unsigned changesByConstraints = 0;
    // With 3, the third counted call throws. The counter then stands at 0, which means no failure,
    // so the calls after that work again.
    int callsUntilFailure = 0;        // the call with which this reaches 0 throws
    std::function<void()> onMassSet;  // is notified once, when a constraint has run

    bool AreConstraintsInvolvingFeatureAllowed(FeatureIdWithContext const&) override { return true; }
    bool IsNotStatusFeature(FeatureId const& feature) override {
        return !settings_[FeatureIdWithContext(feature)].isStatus;
    }
    bool IsFeatureAccepted(FeatureIdWithContext const&) override { return true; }
    bool IsSupported(FeatureIdWithContext const& path) override { return Read(path).isSupported; }
    bool IsRequired(FeatureIdWithContext const& path) override { return Read(path).isRequired; }
    bool IsUserDefinable(FeatureIdWithContext const& path) override { return Read(path).isUserDefinable; }
    bool IsFeatureStateOnly(FeatureIdWithContext const&) override { return false; }
    bool IsImmutable(FeatureIdWithContext const& path) override { return Read(path).isImmutable; }
    bool CanGiveWay(FeatureIdWithContext const&) override { return true; }
    // The job as a whole counts as specified without a value. Other paths need a value that is not
    // null and says that it is specified.
    bool IsSpecified(FeatureIdWithContext const& path) override {
        Value const& value = Read(path).value;
        return path.IsFeatJob() || (value && value->IsSpecified());
    }
    unsigned GetNumberOfListItems(FeatureIdWithContext const& path) override { return Read(path).items; }
    Value GetCurrentValue(FeatureIdWithContext const& path) override { return Read(path).value; }
    Value GetDefaultValue(FeatureIdWithContext const& path) override { return Read(path).defaultValue; }
    Value GetDefaultValueAsSpecified(FeatureIdWithContext const&) override { return nullptr; }
    ValSet GetSupportedValues(FeatureIdWithContext const& path) override {
        return Read(path).supportedValues;
    }
    std::vector<RangeOfInteger> GetIntegerRanges(FeatureIdWithContext const& path) override {
        return Read(path).ranges;
    }
    RangeOfDimension GetDimensionRange(FeatureIdWithContext const& path) override {
        return Read(path).lengths;
    }
    CKString GetReason(std::uint32_t number) const override {
        return TextResourceLoader::LoadStringW(number);
    }
    // For a setting of a cover, an override or an insert, this gives the info of the job's setting
    // that it corresponds to: cover-front/sides leads to sides. A path of one level, or one that
    // starts with another feature, has no such counterpart and gives null.
    SharedPtr<FeatureInfo> GetFeatureInfoOutsideCollection(FeatureIdWithContext const& path) override {
        static constexpr auto kPages =
            FeaturesNamed("cover-front", "cover-back", "page-overrides", "insert-sheet");
        std::vector<FeatureIdWithContext> levels;
        path.GetComponents(levels);
        if (levels.size() < 2) return nullptr;
        if (std::find(kPages.begin(), kPages.end(), levels[0].GetFeatureId().GetFeatureEnum()) ==
            kPages.end())
            return nullptr;
        return GetFeatureInfo(*path.GetCopyWithoutFirstParentSettingId(), true);
    }

    void SetValue(FeatureIdWithContext const& path, AttributeValue const& value, std::uint32_t) override {
        // Logging comes first in each method that changes something, since it may throw. The
        // setting is then still untouched.
        Log("set", path, Describe(value));
        // The host stores a clone, as it is only lent the value for the call.
        settings_[path].value = Value(value.Clone());
        NoteChange(path);
    }
    void SetIsSpecified(FeatureIdWithContext const& path, bool isSpecified, std::uint32_t, bool) override {
        Log(isSpecified ? "specify" : "unspecify", path);
        settings_[path].value = isSpecified ? Value(new BooleanValue(true)) : Value(new OptionValue);
        NoteChange(path);
    }
    void RemoveFeature(FeatureIdWithContext const& path) override {
        Log("remove", path);
        settings_[path].isSupported = false;
        ChangeCapabilities(path);
    }
    void AddRequiredFeatureToParent(FeatureIdWithContext const& path) override {
        Log("require", path);
        settings_[path].isRequired = true;
        ChangeCapabilities(path);
    }
    void BeginMassSet() override { ++massSets_; }
    // Mass sets nest, and only the end of the outermost one goes on to notify. The handler is
    // taken out before it runs, so it isn't called twice even if it opens and closes a mass set
    // itself.
    void EndMassSet() override {
        if (--massSets_ > 0) return;
        if (auto const handler = std::exchange(onMassSet, nullptr)) handler();
        Settle();
    }
    // Only lowers the count. What has been staged stays so until the next Settle.
    void AbandonMassSet() noexcept override { --massSets_; }
    std::shared_ptr<void> DeferCurrentSettingsNotifications() override {
        ++deferrals_;
        // The pointer owns nothing; it is the host itself, and the deleter merely ends the
        // deferral. So the host must outlive it. The last release stages the deferred
        // notifications but doesn't deliver them.
        return {this, [](MemoryHost* host) {
                    if (--host->deferrals_ == 0 && !host->deferred_.empty())
                        host->Stage(OBSERVER_PRIORITY_SEND_DEFERRED_NOTIFICATIONS);
                }};
    }

    void WatchFeatureInfo(FeatureInfo const&) override {}
    void RequestNotifierPass(ObserverPriorityEnum priority, bool isNew) override {
        Fail();
        if (isNew) passes_.insert(priority);
        // All known passes are staged, not just the one requested. A new one is remembered first
        // and so takes part from now on.
        staged_.insert(passes_.begin(), passes_.end());
    }
    void PostFeatureChange(SharedPtr<FeatureIdWithContext> const&, FeatureChangeEnum change) override {
        Fail();
        ++notifications[change];
    }
    std::map<FeatureChangeEnum, int> notifications;

private:
    struct Hash {
        std::size_t operator()(FeatureIdWithContext const& path) const {
            return path.GetSettingIdWithContextChecksum();
        }
    };

    Setting const& Read(FeatureIdWithContext const& path) {
        Fail();
        // Stands for each path that no test has set up. Reading uses find, so that asking about a
        // setting doesn't create it.
        static Setting const missing{.isSupported = false};
        auto const found = settings_.find(path);
        return found == settings_.end() ? missing : found->second;
    }
    void Fail() {
        if (callsUntilFailure > 0 && --callsUntilFailure == 0) throw std::runtime_error("the model fails");
    }
    // Some tests have options that the vocabulary lacks.
    static std::string Describe(AttributeValue const& value) {
        if (value.GetAttributeValueType() == AVTE_OPTION)
            return std::to_string(static_cast<OptionValue const&>(value).GetValueIdValue().GetValueEnum());
        return value.GetAsVraxString().ToUtf8();
    }
    // The count goes up even when isLogging is off; only the text is left out then. An entry reads
    // like "remove media-type", or "set ... to ..." where there is a value.
    void Log(char const* call, FeatureIdWithContext const& path, std::string const& value = {}) {
        Fail();
        ++changesByConstraints;
        if (!isLogging) return;
        calls.push_back(std::string(call) + ' ' + ToText(path) + (value.empty() ? "" : " to " + value));
    }

    void Stage(int priority) { staged_.insert(priority); }
    // During a deferral the path only waits in deferred_ and no priority is staged. The immediate
    // pass runs in either case.
    void NoteChange(FeatureIdWithContext const& path) {
        (deferrals_ > 0 ? deferred_ : changed_).push_back(path);
        if (deferrals_ == 0) Stage(OBSERVER_PRIORITY_MKII_FEATUREINFO_CACHE_DIRTY);
        ProcessPass(OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION);
    }

    void Deliver(ObserverPriorityEnum priority) {
        if (priority == OBSERVER_PRIORITY_SEND_DEFERRED_NOTIFICATIONS) {
            // The list is emptied before the loop, because NoteChange may append to it again if a
            // new deferral is open.
            for (auto const& path : std::exchange(deferred_, {})) NoteChange(path);
        } else if (priority == OBSERVER_PRIORITY_MKII_FEATUREINFO_CACHE_DIRTY) {
            // Both lists are taken out before the pass, so that changes made during it are
            // collected for the next one.
            auto const capabilities = std::exchange(changedCapabilities_, {});
            auto const settings = std::exchange(changed_, {});
            ProcessPass(priority,
                        {{capabilities.begin(), capabilities.end()}, {settings.begin(), settings.end()}});
        } else {
            ProcessPass(priority);
        }
    }

    std::unordered_map<FeatureIdWithContext, Setting, Hash> settings_;
    std::vector<FeatureIdWithContext> changed_;
    std::vector<FeatureIdWithContext> changedCapabilities_;
    std::vector<FeatureIdWithContext> deferred_;
    // A set, so that a priority staged several times is delivered once and the lowest number is at
    // the front.
    std::set<int> staged_;
    std::set<int> passes_{OBSERVER_PRIORITY_CONSTRAINTS_USER_INTENDED_CHANGES_COMPLETE,
                          OBSERVER_PRIORITY_FEATURE_READ_ONLY};
    // Works as a stack: the last entry is the innermost delivery and the lowest number, as Settle
    // nests only for lower ones.
    std::vector<int> inDelivery_;
    int massSets_ = 0;
    int deferrals_ = 0;

public:
    bool isLogging = true;
};

}  // namespace drv
