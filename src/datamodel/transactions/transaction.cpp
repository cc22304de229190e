#include "datamodel/transactions/transaction.h"

#include <set>

#include "datamodel/attributes/listofattributes.h"
#include "datamodel/attributes/listofvalues.h"
#include "datamodel/datamodeldll/featurepolicies.h"
#include "datamodel/datamodeldll/settingidwithcontext.h"
#include "datamodel/observermanager/featurechangeobservermanager.h"

inline namespace drv {

namespace {

using Paths = std::set<SharedPtr<SettingIdWithContext>>;  // a path stands right before those that continue it

// Takes a version out of what its node knows.
void Forget(PreviousVersion const& version, PreviousVersion*& latest) noexcept {
    PreviousVersion** link = &latest;
    while (*link != &version) link = &(*link)->older;
    *link = version.older;
}

// Exchanges the node's identifier and value for those of the version.
void Exchange(PreviousVersion& version) {
    Attribute& node = *version.node;
    auto undone = node.ReleaseAttributeValue();
    node.SetAttributeId(version.id);
    node.SetAttributeValue(std::move(version.value));
    version.value = std::move(undone);
    if (node.GetAttributeValuePtr()->GetAttributeValueType() == AVTE_LISTOFVALUES) {
        ListOfValues::Renumberings unreported;
        static_cast<ListOfValues&>(*node.GetAttributeValuePtr()).RenumberListOfValuesItemIds(unreported);
    }
}

// Members that a collection got after it was recorded have gone with the undone list. What nobody can undo,
// such as the state of the device, must stay.
void ProcessNewMembers(SettingIdWithContext const& collection, ListValue const& undone, ListValue& restored,
                       FeaturePolicies const& policies, Paths& changed) {
    for (std::size_t i = 0; i < undone.GetSize(); ++i) {
        Attribute const& member = *undone.GetAttribute(i);
        AttributeId const& id = *member.GetAttributeIdPtr();
        if (restored.GetAttribute(id)) continue;
        auto path = collection.Clone();
        path->PushSetting(static_cast<SettingId const&>(id));
        if (policies.IsTransactable(*path))
            changed.insert(std::move(path));
        else
            restored.AddAttribute(member);
    }
}

bool IsCollection(AttributeValue const& value) {
    return value.GetAttributeValueType() == AVTE_LISTOFATTRIBUTES;
}

bool IsListOfValues(SettingIdWithContext const& path) {
    return path.GetLeafAttributeId().GetAttributeIdType() != AttributeId::kListOfValuesItem &&
           path.GetSetting().GetUniqueSyntax() == AVTE_LISTOFVALUES;
}

void Report(Paths const& changed, FeatureChangeObserverManager& observers) {
    DisableObserverNotifications const hold(observers);
    SettingIdWithContext const* list = nullptr;  // speaks for its items and all below them
    for (auto const& path : changed) {
        if (list && path->StartsWith(*list)) continue;
        list = IsListOfValues(*path) ? path.Get() : nullptr;
        observers.AddFeatureChangeNotification(SETTINGS_CURRENT, path, FEAT_CHANGE_VALUE_CHANGED);
    }
}

}  // namespace

Transaction::~Transaction() {
    for (auto const& version : versions_)
        if (version.node) Forget(version, version.node->latestVersion_);
}

void Transaction::Record(Transactor& transactor) {
    PreviousVersion* const latest = transactor.latestVersion_;
    if ((latest && latest->transaction == this) || !transactor.CanBeTransacted()) return;
    auto* const node = dynamic_cast<Attribute*>(&transactor);
    if (!node || !node->GetAttributeValuePtr()) return;
    versions_.push_back({this, node, node->GetAttributeIdAsSharedPtr(),
                         node->GetAttributeValuePtr()->ShallowClone(), latest});
    transactor.latestVersion_ = &versions_.back();
}

void Transaction::Merge(Transaction& next) {
    for (auto version = next.versions_.begin(); version != next.versions_.end();) {
        if (version->node && !(version->older && version->older->transaction == this)) {
            version->transaction = this;
            ++version;
            continue;
        }
        if (version->node) Forget(*version, version->node->latestVersion_);
        version = next.versions_.erase(version);
    }
    versions_.splice(versions_.end(), next.versions_);
}

void Transaction::Undo(FeaturePolicies const& policies, FeatureChangeObserverManager& observers) {
    for (auto version = versions_.rbegin(); version != versions_.rend(); ++version)
        if (version->node) Exchange(*version);

    // Only now all nodes that remain are back in their places.
    Paths changed;
    for (auto const& version : versions_) {
        auto path = version.node ? version.node->GetSettingIdWithContext() : nullptr;
        if (!path) continue;
        AttributeValue const& undone = *version.value;
        AttributeValue& restored = *version.node->GetAttributeValuePtr();
        if (IsCollection(undone) && IsCollection(restored))
            ProcessNewMembers(*path, undone.GetListValue(), restored.GetListValue(), policies, changed);
        changed.insert(std::move(path));
    }
    Report(changed, observers);
}

}  // namespace drv
