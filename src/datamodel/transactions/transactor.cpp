/*
 * Tells the transaction manager when a node of the settings tree is about to change, and works out
 * the path that names the node. Both the check and the path follow the parents up to the root:
 * GetSettingIdWithContext builds a path only after CanBeTransacted has passed every step. The
 * previous versions are held by the transactions; the node only walks along their chain.
 */
#include "datamodel/attributes/transactor.h"

#include <atomic>

#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/settings/featurepolicies.h"
#include "datamodel/transactions/transactionmanager.h"

namespace drv {

namespace {

std::atomic<std::uint32_t> s_uiLastTransactorId{0};

CKString DescribeId(Transactor const* transactor) {
    auto const* const id = transactor ? transactor->GetAttributeIdPtr() : nullptr;
    return id ? id->GetDumpDisplayString(true) : CKString("NULL");
}

CKString DescribePath(Transactor const* transactor) {
    auto const path = transactor ? transactor->GetSettingIdWithContext() : nullptr;
    return path ? path->GetDumpDisplayString(true) : CKString("NULL");
}

}  // namespace

Transactor::Transactor() noexcept : id_(++s_uiLastTransactorId) {}

// Only the outermost of nested changes records the node, before its value changes. If recording
// throws, the depth is as it was, which fits TransactorChange: its destructor doesn't run then.
void Transactor::BeginChange() {
    if (changeDepth_ == 0)
        if (TransactionManager* const manager = GetTransactionManagerPtr()) manager->RecordTransactor(*this);
    ++changeDepth_;
}

void Transactor::ConfirmValue() {
    TransactionManager* const manager = GetTransactionManagerPtr();
    if (manager && manager->IsDeviceTransactionOpen()) manager->RecordTransactor(*this);
}

bool Transactor::CanBeTransacted() const {
    TransactionManager const* const manager = GetTransactionManagerPtr();
    if (!manager) return false;
    // The root, which has no parent, isn't checked itself. List items pass, while a capability
    // anywhere on the way makes the answer no.
    for (Transactor const* node = this; node->parent_; node = node->parent_) {
        AttributeId const* const id = node->GetAttributeIdPtr();
        if (!id) return false;
        if (id->GetAttributeIdType() == AttributeId::kListOfValuesItem) continue;
        if (id->GetAttributeIdType() != AttributeId::kFeature ||
            !manager->GetFeaturePoliciesRef().IsTransactable(static_cast<FeatureId const&>(*id)))
            return false;
    }
    return true;
}

std::unique_ptr<SettingIdWithContext> Transactor::GetSettingIdWithContext() const {
    if (!CanBeTransacted()) return nullptr;
    auto path = std::make_unique<FeatureIdWithContext>();
    AppendTo(*path);
    return path;
}

// Parents go first, so the path reads from the outside in. Call it only after CanBeTransacted: the
// identifier is used without a null check, and whatever isn't a list item is cast to a setting.
void Transactor::AppendTo(SettingIdWithContext& path) const {
    if (!parent_) return;
    parent_->AppendTo(path);
    AttributeId const& id = *GetAttributeIdPtr();
    if (id.GetAttributeIdType() == AttributeId::kListOfValuesItem)
        path.PushListOfValuesItemId(static_cast<ListOfValuesItemId const&>(id));
    else
        path.PushSetting(static_cast<SettingId const&>(id));
}

std::uint32_t Transactor::GetNumberOfPreviousVersionsRecorded() const noexcept {
    std::uint32_t number = 0;
    for (auto const* version = latestVersion_; version; version = version->older) ++number;
    return number;
}

// The versions stay in their transactions, but name no node from now on, so that an undo can tell
// that it is gone.
void Transactor::LeavePreviousVersions() noexcept {
    for (auto* version = latestVersion_; version; version = version->older) version->node = nullptr;
}

CKString Transactor::GetDumpDisplayString() const {
    constexpr int kNotTransactable = 2, kTransactable = 3;
    return KelvoUtilities::SafeFormatString(
        "Transactor(0x%lx) (%s) - Parent Transactor: 0x%lx (%s), Transactable enum: %ld, # of previous "
        "versions stored: %ld, SettingIdWithContext: %s, Parent's SettingIdWithContext: %s ",
        id_, DescribeId(this), parent_ ? parent_->id_ : 0, DescribeId(parent_),
        CanBeTransacted() ? kTransactable : kNotTransactable, GetNumberOfPreviousVersionsRecorded(),
        DescribePath(this), DescribePath(parent_));
}

}  // namespace drv
