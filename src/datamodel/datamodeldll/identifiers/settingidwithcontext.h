// The path from the root of a settings tree to one setting:
//
//   [media-col, item 2, media-size]   the media size in the third collection of a list of them
//
// Elements are features, capabilities and list items. An item stands behind the list-valued setting whose
// element it selects. The root itself, the job feature, is never written: an empty path names it.
//
// Paths are the keys of most maps and sets of the model, so they compare by numbers that are computed once.
// A path belongs to the thread that made it; even reading it may fill what it keeps computed.
#pragma once

#include <initializer_list>
#include <memory>
#include <optional>
#include <vector>

#include "datamodel/attributes/attributeid.h"
#include "utilities/smallvector.h"

namespace drv {

class FeatureIdWithContext;
class SettingIdWithContextIterator;

// Spreads the checksums of similar paths over a hash table.
std::uint32_t ScrambleChecksum(std::uint32_t sum);

class SettingIdWithContext {
public:
    // Elements are shared between paths and never changed in place: a change replaces the handle.
    using Element = SharedPtr<AttributeId, AttributeIdCompare>;
    using Elements = SmallVector<Element, 4>;
    using Checksums = SmallVector<std::uint32_t, 4>;

    virtual ~SettingIdWithContext() = default;
    virtual std::unique_ptr<SettingIdWithContext> Clone() const = 0;
    void Dump() const {}
    // An empty path of this kind.
    virtual std::unique_ptr<SettingIdWithContext> CreateDefaultObject() const = 0;

    // kFeature or kCapability.
    AttributeId::AttributeIdEnum GetKind() const noexcept { return kind_; }

    // Changing the path. The job feature adds nothing when it is pushed alone.
    SettingIdWithContext& PushSetting(SettingId const& setting);
    SettingIdWithContext& PushSetting(SettingId const& setting, ListOfValuesItemId const& item);
    SettingIdWithContext& PushSetting(SettingId const& setting, SharedPtr<ListOfValuesItemId> const& item);
    SettingIdWithContext& PushListOfValuesItemId(ListOfValuesItemId const& item);
    SettingIdWithContext& PushListOfValuesItemId(SharedPtr<ListOfValuesItemId> const& item);
    SettingIdWithContext& PushSettingIdWithContext(SettingIdWithContext const& other);
    SettingIdWithContext& SetSettingId(SettingId const& setting);  // replaces the leaf and drops its items
    // Ends the path with this element, which it shares, behind as many of its own as are kept.
    SettingIdWithContext& SetEnd(std::size_t kept, Element const& element);
    // These answer false when there is no item: at the position, or in the whole path.
    bool ChangeListOfValuesItemId(std::size_t position, ListOfValuesItemId const& item);
    bool ChangeLastListOfValuesItemId(ListOfValuesItemId const& item);
    // Item 0 is put behind every list-valued setting that lacks an item on the way to the leaf. True when the
    // path was complete.
    bool EnsureParentListOfValuesHaveItemIds();
    // The same, with every item set to 0. True when the other path was complete and had no other items.
    bool CopyFromAndEnsureParentListOfValuesHaveItemIdsOfZero(SettingIdWithContext const& other);
    bool SwapSidwcContents(SettingIdWithContext& other) noexcept;  // false for a path of the other kind
    void UpdateToReflectChangeToSharedSettingIdPtrType() noexcept { SetStale(); }
    void Clear() noexcept;

    // Questions. The leaf is the last feature or capability; items behind it select from its own list.
    SettingId const& GetSetting() const;
    SettingId const& GetSetting(SharedPtr<ListOfValuesItemId>& item) const;  // also the item right behind it
    AttributeId const& GetLeafAttributeId() const;                           // the last element of any kind
    bool IsFeatJob() const noexcept { return path_.empty(); }
    SettingIdWithContextIterator GetIterator() const;
    Elements const& GetElements() const noexcept { return path_; }
    bool NamesListItem() const noexcept {  // as a whole, not something in it
        return !IsFeatJob() && path_.back()->GetAttributeIdType() == AttributeId::kListOfValuesItem;
    }
    bool Contains(AttributeId const& id) const;
    bool Contains(AttributeId::AttributeIdEnum kind) const;
    bool ContainsListOfValuesItemId() const;
    bool ContainsNonZeroListOfValuesItemId() const;
    bool ContainsVraxContextSettings() const;
    bool ContainsWildcards() const;
    bool StartsWith(SettingIdWithContext const& prefix) const;
    // Also the position behind the prefix, unless the prefix is the whole path.
    std::optional<std::size_t> StartsWith(SettingIdWithContext const& prefix, bool& complete);
    bool StartsWithIgnoringListOfValuesItemIds(SettingIdWithContext const& prefix) const;

    // A level is a feature whose value is a list of collections.
    bool ContainsListOfValuesOfListOfAttributes() const;
    unsigned GetNumberOfListOfValuesOfListOfAttributes() const;
    bool IsListOfValuesOfListOfAttributes() const;
    // Cuts behind the feature of level n, counted from 0. Without such a level head and tail are empty.
    void SplitAtListOfValuesOfListOfAttributes(unsigned n, SettingIdWithContext& head,
                                               SettingIdWithContext& tail,
                                               SharedPtr<ListOfValuesItemId>& item) const;

    // Derived paths. The last two are null when nothing remains, and when there is no leaf.
    std::unique_ptr<SettingIdWithContext> GetWithoutVraxContextSettings() const;
    std::unique_ptr<SettingIdWithContext> GetWithoutLeafListOfValuesItemId(
        SharedPtr<ListOfValuesItemId>& item) const;
    std::unique_ptr<SettingIdWithContext> GetCopyWithoutFirstParentSettingId() const;
    std::unique_ptr<SettingIdWithContext> GetSettingParent() const;

    std::uint32_t GetSettingIdWithContextChecksum() const {
        if (!isChecksumValid_) ComputeChecksums();
        return checksum_;
    }
    Checksums const& GetSettingIdWithContextVectorChecksum() const {
        if (!isChecksumValid_) ComputeChecksums();
        return elementChecksums_;
    }

    bool IsEqual(SettingIdWithContext const& other) const {
        return GetSettingIdWithContextVectorChecksum() == other.GetSettingIdWithContextVectorChecksum();
    }
    bool LessThan(SettingIdWithContext const& other) const {
        return GetSettingIdWithContextVectorChecksum() < other.GetSettingIdWithContextVectorChecksum();
    }
    bool ConceptuallyLessThan(SettingIdWithContext const& other) const { return path_ < other.path_; }
    bool IsEqualIgnoringListOfValuesItemIds(SettingIdWithContext const& other) const;
    // A wildcard stands for any run of elements, also for none. The paths are read once, forwards.
    bool IsEqualWithWildcards(SettingIdWithContext const& other) const;
    bool IsEqualWithWildcardsOnlyOnRight(SettingIdWithContext const& other) const;
    bool IsEqualFeatureWithWildcardsOnlyOnRight(SettingIdWithContext const& other) const;

    bool operator==(SettingIdWithContext const& other) const { return IsEqual(other); }
    bool operator<(SettingIdWithContext const& other) const { return LessThan(other); }

    CKString GetDumpDisplayString(bool verbose) const;

protected:
    explicit SettingIdWithContext(AttributeId::AttributeIdEnum kind) noexcept : kind_(kind) {}
    SettingIdWithContext(SettingIdWithContext const&) = default;
    SettingIdWithContext(AttributeId::AttributeIdEnum kind, SettingIdWithContext const& other);
    SettingIdWithContext& operator=(SettingIdWithContext const& other);  // keeps the kind

    static void SetElements(SettingIdWithContext& path, Elements elements);

private:
    enum class Wildcards : std::uint8_t { kUnknown = 1, kNone, kSome };

    void Append(AttributeId const& element);
    void Append(Element const* from, Element const* to);
    void SetStale(Wildcards wildcards = Wildcards::kUnknown) noexcept;
    void ComputeChecksums() const;
    std::optional<std::size_t> FindLeaf() const noexcept;
    bool InsertMissingItems();

    AttributeId::AttributeIdEnum const kind_;
    mutable Wildcards wildcards_ = Wildcards::kNone;
    mutable bool isChecksumValid_ = true;
    mutable std::uint32_t checksum_ = 0;
    mutable Checksums elementChecksums_;  // one number for each element: the basis of equality and order
    Elements path_;
};

class SettingIdWithContextIterator {
public:
    explicit SettingIdWithContextIterator(SettingIdWithContext::Elements const& elements) noexcept
        : elements_(&elements) {}

    bool MoreAttributeIds() const noexcept { return position_ < elements_->size(); }
    AttributeId const& GetNext();  // throws ExceptionIteratorOutOfBounds at the end

private:
    SettingIdWithContext::Elements const* elements_;
    std::size_t position_ = 0;
};

// The path of a feature's setting.
class FeatureIdWithContext final : public SettingIdWithContext, public Pooled<PoolId::kFeatureIdWithContext> {
public:
    FeatureIdWithContext() noexcept : SettingIdWithContext(AttributeId::kFeature) {}
    // Code names a setting where its path is asked for: kCopies, or {kMediaCollection, kMediaType}.
    FeatureIdWithContext(FeatureId const& feature);
    FeatureIdWithContext(tagFeatureEnum feature) : FeatureIdWithContext(FeatureId(feature)) {}
    FeatureIdWithContext(std::initializer_list<FeatureId> features);
    FeatureIdWithContext(FeatureId const& feature, ListOfValuesItemId const& item);
    FeatureIdWithContext(FeatureId const& feature, SharedPtr<ListOfValuesItemId> const& item);
    FeatureIdWithContext(FeatureIdWithContext const& context, FeatureId const& feature);
    explicit FeatureIdWithContext(SettingIdWithContext const& other)
        : SettingIdWithContext(AttributeId::kFeature, other) {}
    FeatureIdWithContext(FeatureIdWithContext const&) = default;
    FeatureIdWithContext& operator=(FeatureIdWithContext const&) = default;

    std::unique_ptr<SettingIdWithContext> Clone() const override { return CloneFeature(); }
    std::unique_ptr<SettingIdWithContext> CreateDefaultObject() const override {
        return std::make_unique<FeatureIdWithContext>();
    }
    std::unique_ptr<FeatureIdWithContext> CloneFeature() const {
        return std::make_unique<FeatureIdWithContext>(*this);
    }

    FeatureId GetFeatureId() const;
    FeatureId GetFeatureId(SharedPtr<ListOfValuesItemId>& item) const;
    FeatureIdWithContext& SetFeatureId(FeatureId const& feature);
    FeatureIdWithContext& PushFeature(FeatureId const& feature);
    FeatureIdWithContext& PushFeature(FeatureId const& feature, ListOfValuesItemId const& item);

    // One object per thread, for the features that CoreDllPerThreadStorage lists; the path of the job
    // feature for every other number.
    static FeatureIdWithContext const& GetConstantFeatureIdWithContext(tagFeatureEnum feature);

    void GetCopy(SettingIdWithContext& out) const;
    void GetCopyWithZeroedListOfValueItemIds(SettingIdWithContext& out) const;
    void GetCopyWithWildcardedListOfValueItemIds(SettingIdWithContext& out) const;  // matches any items
    void GetCopyWithoutListOfValueItemIds(SettingIdWithContext& out) const;
    std::unique_ptr<FeatureIdWithContext> GetContext() const;  // without the leaf
    std::unique_ptr<FeatureIdWithContext> GetFeatureWithoutVraxContextSettings() const;
    // One path for each setting on the way, with its item.
    void GetComponents(std::vector<FeatureIdWithContext>& components) const;

private:
    void GetCopyWithItems(Element const* replacement, SettingIdWithContext& out) const;  // null: without
};

FeatureIdWithContext GetListItem(FeatureIdWithContext const& list, std::size_t index);
// The number of the list item that a path names; 0 when it names something else.
unsigned GetItemIndex(SettingIdWithContext const& path);

// The path of one capability of a feature. Capabilities are the same for every item of a list, so the items
// on the way are 0 unless an operation says otherwise.
class CapabilityIdWithContext final : public SettingIdWithContext,
                                      public Pooled<PoolId::kCapabilityIdWithContext> {
public:
    CapabilityIdWithContext() noexcept : SettingIdWithContext(AttributeId::kCapability) {}
    CapabilityIdWithContext(FeatureIdWithContext const& feature, CapabilityTypeEnum type);
    CapabilityIdWithContext(SettingIdWithContext const& context, CapabilityId const& capability);
    CapabilityIdWithContext(CapabilityIdWithContext const&) = default;
    CapabilityIdWithContext& operator=(CapabilityIdWithContext const&) = default;

    std::unique_ptr<SettingIdWithContext> Clone() const override {
        return std::make_unique<CapabilityIdWithContext>(*this);
    }
    std::unique_ptr<SettingIdWithContext> CreateDefaultObject() const override {
        return std::make_unique<CapabilityIdWithContext>();
    }
    static std::unique_ptr<CapabilityIdWithContext> CreateCapabilityIdWithContextWithNonZeroItemIds(
        SettingIdWithContext const& context, CapabilityId const& capability);

    CapabilityId GetCapabilityId() const;
    CapabilityIdWithContext& SetCapabilityId(CapabilityId const& capability);
    static CapabilityIdWithContext const& GetConstantCapabilityIdWithContext(tagFeatureEnum feature,
                                                                             CapabilityTypeEnum type);

    // The path of the setting whose capability this is. Members of the media collection are found in it, also
    // when this path doesn't name the collection.
    SharedPtr<FeatureIdWithContext> GetFeatureIdWithContext() const;
};

// The paths of its members name it, also where the member is asked for or found without it.
inline constexpr tagFeatureEnum kMediaCollection{210};  // "media-col"
bool IsMemberOfMediaCollection(tagFeatureEnum feature);

// Whether it stands in a cover, an exception or an insert, or in what a dialog prepares for one.
bool IsOfPages(SettingIdWithContext const& path);

// Compares handles on paths by their elements instead of by their computed numbers.
struct SettingIdWithContextConceptualCompare {
    static bool Equal(SettingIdWithContext const& left, SettingIdWithContext const& right) {
        return left.IsEqual(right);
    }
    static bool Less(SettingIdWithContext const& left, SettingIdWithContext const& right) {
        return left.ConceptuallyLessThan(right);
    }
};

}  // namespace drv
