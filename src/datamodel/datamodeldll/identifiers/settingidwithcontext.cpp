/*
 * Builds, edits, splits and compares paths of features, capabilities and list items. A path keeps
 * its elements along with cached values: whether there are wildcards, a number for each element,
 * and a checksum. Whatever changes the elements must mark these stale, and const queries work them
 * out again when needed. PushSetting leaves out the job feature, so an empty path stands for the
 * job. Capability paths are made from feature paths by filling in list items and putting a
 * capability at the end; GetFeatureIdWithContext leads back.
 */
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"

#include "base/exception.h"
#include "datamodel/dictionaries/vocabulary.h"

namespace drv {

namespace {

using Element = SettingIdWithContext::Element;

bool IsItem(AttributeId const& id) { return id.GetAttributeIdType() == AttributeId::kListOfValuesItem; }
bool IsSetting(AttributeId const& id) {
    return id.GetAttributeIdType() == AttributeId::kFeature ||
           id.GetAttributeIdType() == AttributeId::kCapability;
}
SettingId const& AsSetting(AttributeId const& id) { return static_cast<SettingId const&>(id); }
ListOfValuesItemId const& AsItem(AttributeId const& id) { return static_cast<ListOfValuesItemId const&>(id); }
// A capability's feature is made anew from its number, hence the answer by value.
FeatureId FeatureOf(SettingId const& setting) {
    return setting.GetAttributeIdType() == AttributeId::kFeature ? static_cast<FeatureId const&>(setting)
                                                                 : FeatureId(setting.GetFeatureEnum());
}

// A capability of the job is not the job feature, so PushSetting does append it.
bool IsJobFeature(AttributeId const& id) {
    return id.GetAttributeIdType() == AttributeId::kFeature && AsSetting(id).GetFeatureEnum() == kJobFeature;
}
// The wildcard feature has no entry to ask for its syntax or its policies.
bool IsWildcardFeature(SettingId const& setting) { return setting.GetFeatureEnum() == kAnyFeature; }

bool IsListOfCollections(AttributeId const& id) {
    if (!IsSetting(id) || IsWildcardFeature(AsSetting(id))) return false;
    return FeatureOf(AsSetting(id)).IsListOfValuesOfListOfAttributes();
}
// Leaves out capabilities of such lists, which IsListOfCollections accepts.
bool IsFeatureWithListOfCollections(AttributeId const& id) {
    return id.GetAttributeIdType() == AttributeId::kFeature && IsListOfCollections(id);
}
bool IsVraxContext(AttributeId const& id) {
    return IsSetting(id) && !IsWildcardFeature(AsSetting(id)) &&
           FeatureOf(AsSetting(id)).IsVraxContextFeature();
}

// The number by which paths compare an element. Unlike with its value for the checksum, no two elements have
// the same, however many features are created: features have numbers of up to 26 bits.
std::uint32_t GetComparedNumber(AttributeId const& id) {
    // The top bits keep the kinds apart: bit 31 marks an item, bit 30 a capability, whose type
    // stands in bits 26 to 29 above the feature's 26 bits. Item 3 gives 0x80000003; feature 5 with
    // the second type after CAPTYPE_ANY gives 0x48000005. Types must therefore stay less than 16
    // above CAPTYPE_ANY, and item numbers below bit 31.
    switch (id.GetAttributeIdType()) {
        case AttributeId::kListOfValuesItem:
            return 1u << 31 | AsItem(id).GetItemIndex();
        case AttributeId::kCapability: {
            auto const& capability = static_cast<CapabilityId const&>(id);
            std::uint32_t const type = capability.GetCapabilityTypeEnum() - CAPTYPE_ANY;
            return 1u << 30 | type << 26 | static_cast<std::uint32_t>(capability.GetFeatureEnum());
        }
        default:
            return id.GetValueForChecksum();
    }
}

// Whether the first sequence equals the second, in which a wildcard stands for any run of elements.
template <class IsWildcard, class Matches>
bool MatchWithWildcardsOnRight(std::size_t leftSize, std::size_t rightSize, IsWildcard isWildcard,
                               Matches matches) {
    std::size_t left = 0;
    std::size_t right = 0;
    bool pending = false;
    while (left < leftSize && right < rightSize) {
        if (isWildcard(right)) {
            pending = true;
            ++right;
            continue;
        }
        while (pending && left < leftSize && !matches(left, right)) ++left;
        if (left == leftSize || !matches(left, right)) return false;
        pending = false;
        ++left;
        ++right;
    }
    if (left < leftSize) return pending;
    while (right < rightSize && isWildcard(right)) ++right;
    return right == rightSize;
}

}  // namespace

// One step of the minimal standard random generator.
std::uint32_t ScrambleChecksum(std::uint32_t sum) {
    auto const seed = static_cast<std::int32_t>(sum);
    // Splitting by 127773, which is 2147483647 / 16807, keeps both products within 32 bits, where
    // 16807 times the seed could overflow. 1 gives 16807. 127773 gives quotient 1 and remainder 0,
    // thus -2836, and 2147480811 after the addition. 0 stays 0, which Clear relies on.
    std::int32_t const quotient = seed / 127773;
    std::int32_t const remainder = seed % 127773;
    std::int32_t const next = 16807 * remainder - 2836 * quotient;
    return static_cast<std::uint32_t>(next < 0 ? next + 2147483647 : next);
}

SettingIdWithContext::SettingIdWithContext(AttributeId::AttributeIdEnum kind,
                                           SettingIdWithContext const& other)
    : kind_(kind) {
    *this = other;
}

// The kind is left alone: a feature path stays one whatever is assigned to it. Cached values are
// copied as they stand, stale or not.
SettingIdWithContext& SettingIdWithContext::operator=(SettingIdWithContext const& other) {
    path_ = other.path_;
    elementChecksums_ = other.elementChecksums_;
    wildcards_ = other.wildcards_;
    isChecksumValid_ = other.isChecksumValid_;
    checksum_ = other.checksum_;
    return *this;
}

// Has to go with each change of the elements, or comparisons would use old numbers. A caller that
// adds or changes only items passes the present wildcard state on, since items don't affect it.
void SettingIdWithContext::SetStale(Wildcards wildcards) noexcept {
    wildcards_ = wildcards;
    isChecksumValid_ = false;
}

// Neither Append marks the cached values stale; that is left to the caller.
void SettingIdWithContext::Append(AttributeId const& element) { path_.push_back(Element(element.Clone())); }
void SettingIdWithContext::Append(Element const* from, Element const* to) { path_.Append(from, to); }
// Takes the elements by value, so they may come from the same path. The path keeps its kind.
void SettingIdWithContext::SetElements(SettingIdWithContext& path, Elements elements) {
    path.path_ = std::move(elements);
    path.SetStale();
}

SettingIdWithContext& SettingIdWithContext::PushSetting(SettingId const& setting) {
    if (!IsJobFeature(setting)) Append(setting);
    SetStale();
    return *this;
}

SettingIdWithContext& SettingIdWithContext::PushSetting(SettingId const& setting,
                                                        ListOfValuesItemId const& item) {
    // Unlike the form without an item, this one appends the job feature as well.
    Append(setting);
    Append(item);
    SetStale();
    return *this;
}

SettingIdWithContext& SettingIdWithContext::PushSetting(SettingId const& setting,
                                                        SharedPtr<ListOfValuesItemId> const& item) {
    Append(setting);
    if (item) Append(*item);
    SetStale();
    return *this;
}

SettingIdWithContext& SettingIdWithContext::PushListOfValuesItemId(ListOfValuesItemId const& item) {
    Append(item);
    SetStale(wildcards_);
    return *this;
}

SettingIdWithContext& SettingIdWithContext::PushListOfValuesItemId(
    SharedPtr<ListOfValuesItemId> const& item) {
    // A null item leaves the path and its cached values as they are.
    return item ? PushListOfValuesItemId(*item) : *this;
}

SettingIdWithContext& SettingIdWithContext::PushSettingIdWithContext(SettingIdWithContext const& other) {
    Elements const added = other.path_;  // the other path may be this one
    path_.Append(added.begin(), added.end());
    SetStale();
    return *this;
}

SettingIdWithContext& SettingIdWithContext::SetSettingId(SettingId const& setting) {
    // Replaces the last setting and drops the items behind it: "media-col/3/media-size" with
    // media-type set becomes "media-col/3/media-type". A path without a setting just gets one.
    auto const leaf = FindLeaf();
    if (!leaf) return PushSetting(setting);
    // Cloned before the erasure, because the setting may be a reference to the leaf that goes.
    Element replacement(setting.Clone());
    path_.erase(path_.begin() + *leaf, path_.end());
    path_.push_back(std::move(replacement));
    SetStale();
    return *this;
}

// Keeps the first elements, as many as given, and puts one behind them. The number must not exceed
// the path's length, and the element must not lie in the part that is erased, since it is read
// afterwards.
SettingIdWithContext& SettingIdWithContext::SetEnd(std::size_t kept, Element const& element) {
    path_.erase(path_.begin() + kept, path_.end());
    path_.push_back(element);
    SetStale();
    return *this;
}

// The position must be within the path; it isn't checked. An element that is no item is left alone
// and gives false.
bool SettingIdWithContext::ChangeListOfValuesItemId(std::size_t position, ListOfValuesItemId const& item) {
    if (!IsItem(*path_[position])) return false;
    path_[position] = Element(item.Clone());
    SetStale(wildcards_);
    return true;
}

bool SettingIdWithContext::ChangeLastListOfValuesItemId(ListOfValuesItemId const& item) {
    // Goes from the back, so of the items in "media-col/3/media-size/1" the 1 is changed.
    for (std::size_t i = path_.size(); i-- > 0;)
        if (ChangeListOfValuesItemId(i, item)) return true;
    return false;
}

bool SettingIdWithContext::InsertMissingItems() {
    bool inserted = false;
    // Looks at pairs of neighbours: where a list is directly followed by another setting, an item
    // goes between them. If media-col is a list, "media-col/media-size" becomes
    // "media-col/0/media-size". The last element has no follower, so a list at the end stays
    // without an item. The next round meets the new item and passes it by.
    for (std::size_t i = 0; i + 1 < path_.size(); ++i) {
        if (!IsSetting(*path_[i]) || !IsSetting(*path_[i + 1])) continue;
        SettingId const& setting = AsSetting(*path_[i]);
        if (IsWildcardFeature(setting) || setting.GetUniqueSyntax() != AVTE_LISTOFVALUES) continue;
        path_.insert(path_.begin() + i + 1, Element(new ListOfValuesItemId));
        SetStale(wildcards_);  // at once: the next setting may be unknown, and throw
        inserted = true;
    }
    return inserted;
}

// The answer is turned round: true means that nothing was missing.
bool SettingIdWithContext::EnsureParentListOfValuesHaveItemIds() { return !InsertMissingItems(); }

bool SettingIdWithContext::CopyFromAndEnsureParentListOfValuesHaveItemIdsOfZero(
    SettingIdWithContext const& other) {
    // Every item in the copy becomes 0 and missing ones are added, so "media-col/3/media-size"
    // turns into "media-col/0/media-size" and gives false. True means that the copy equals the
    // other path.
    path_ = other.path_;
    SetStale(other.wildcards_);
    bool unchanged = true;
    for (auto& element : path_) {
        if (!IsItem(*element) || AsItem(*element).GetItemIndex() == 0) continue;
        element = Element(new ListOfValuesItemId);
        unchanged = false;
    }
    // Called in any case, not behind a test of unchanged, since its insertions are needed even
    // when an item was already set to 0.
    if (InsertMissingItems()) unchanged = false;
    return unchanged;
}

bool SettingIdWithContext::SwapSidwcContents(SettingIdWithContext& other) noexcept {
    // Paths of different kinds are left untouched. Otherwise the cached values go along with the
    // elements, so neither path becomes stale.
    if (kind_ != other.kind_) return false;
    path_.swap(other.path_);
    elementChecksums_.swap(other.elementChecksums_);
    std::swap(wildcards_, other.wildcards_);
    std::swap(isChecksumValid_, other.isChecksumValid_);
    std::swap(checksum_, other.checksum_);
    return true;
}

void SettingIdWithContext::Clear() noexcept {
    path_.clear();
    elementChecksums_.clear();
    wildcards_ = Wildcards::kNone;
    // Nothing needs computing for an empty path: ComputeChecksums would also give no element
    // numbers and the sum 0.
    isChecksumValid_ = true;
    checksum_ = 0;
}

std::optional<std::size_t> SettingIdWithContext::FindLeaf() const noexcept {
    // The leaf is the last feature or capability, not the last element: in "media-col/3" it is
    // media-col at position 0.
    for (std::size_t i = path_.size(); i-- > 0;)
        if (IsSetting(*path_[i])) return i;
    return std::nullopt;
}

SettingId const& SettingIdWithContext::GetSetting() const {
    auto const leaf = FindLeaf();
    // The reference points into the path and holds only until the path changes; for the job it
    // points to the thread's constant.
    return leaf ? AsSetting(*path_[*leaf]) : FeatureId::GetConstantFeatureId(kJobFeature);
}

SettingId const& SettingIdWithContext::GetSetting(SharedPtr<ListOfValuesItemId>& item) const {
    auto const leaf = FindLeaf();
    // FindLeaf took the last setting, so what follows it can be treated as an item. Only the first
    // item is answered, and the handle becomes null when there is none.
    bool const hasItem = leaf && *leaf + 1 < path_.size();
    item =
        hasItem ? MakeShared<ListOfValuesItemId>(AsItem(*path_[*leaf + 1])) : SharedPtr<ListOfValuesItemId>();
    return GetSetting();
}

AttributeId const& SettingIdWithContext::GetLeafAttributeId() const {
    // Unlike GetSetting this may answer an item, as for "media-col/3".
    if (path_.empty()) return FeatureId::GetConstantFeatureId(kJobFeature);
    return *path_.back();
}

SettingIdWithContextIterator SettingIdWithContext::GetIterator() const {
    // The iterator refers to this path's elements, so the path must outlive it and stay unchanged
    // meanwhile.
    return SettingIdWithContextIterator(path_);
}

bool SettingIdWithContext::Contains(AttributeId const& id) const {
    // Every path lies below the job, which has no element of its own and so can't be found by
    // searching.
    return IsJobFeature(id) || std::any_of(path_.begin(), path_.end(),
                                           [&](Element const& element) { return id.IsEqual(*element); });
}

bool SettingIdWithContext::Contains(AttributeId::AttributeIdEnum kind) const {
    // For the same reason even an empty path contains a feature.
    return kind == AttributeId::kFeature ||
           std::any_of(path_.begin(), path_.end(),
                       [&](Element const& element) { return element->GetAttributeIdType() == kind; });
}

bool SettingIdWithContext::ContainsListOfValuesItemId() const {
    return Contains(AttributeId::kListOfValuesItem);
}

bool SettingIdWithContext::ContainsNonZeroListOfValuesItemId() const {
    return std::any_of(path_.begin(), path_.end(), [](Element const& element) {
        return IsItem(*element) && AsItem(*element).GetItemIndex() != 0;
    });
}

bool SettingIdWithContext::ContainsVraxContextSettings() const {
    return std::any_of(path_.begin(), path_.end(),
                       [](Element const& element) { return IsVraxContext(*element); });
}

bool SettingIdWithContext::ContainsWildcards() const {
    // The answer is kept until the next SetStale that doesn't pass it on.
    if (wildcards_ == Wildcards::kUnknown) {
        bool const found = std::any_of(path_.begin(), path_.end(),
                                       [](Element const& element) { return element->ContainsWildcard(); });
        wildcards_ = found ? Wildcards::kSome : Wildcards::kNone;
    }
    return wildcards_ == Wildcards::kSome;
}

bool SettingIdWithContext::StartsWith(SettingIdWithContext const& prefix) const {
    // Must come first, because std::equal reads as many elements here as the prefix has. The empty
    // path is a prefix of every path, and each path is its own.
    if (prefix.path_.size() > path_.size()) return false;
    return std::equal(prefix.path_.begin(), prefix.path_.end(), path_.begin());
}

std::optional<std::size_t> SettingIdWithContext::StartsWith(SettingIdWithContext const& prefix,
                                                            bool& complete) {
    // The position is that of the first element behind the prefix. None is given both when the
    // prefix doesn't match and when the path ends with it; complete tells the two apart.
    complete = StartsWith(prefix);
    if (!complete || prefix.path_.size() == path_.size()) return std::nullopt;
    return prefix.path_.size();
}

bool SettingIdWithContext::StartsWithIgnoringListOfValuesItemIds(SettingIdWithContext const& prefix) const {
    auto const* mine = path_.begin();
    for (Element const& element : prefix.path_) {
        // Items are skipped on both sides, so "media-col/3/media-size" starts with "media-col/0".
        // Items left over at the end of this path don't matter.
        if (IsItem(*element)) continue;
        while (mine != path_.end() && IsItem(**mine)) ++mine;
        if (mine == path_.end() || !element->IsEqual(**mine)) return false;
        ++mine;
    }
    return true;
}

bool SettingIdWithContext::ContainsListOfValuesOfListOfAttributes() const {
    return std::any_of(path_.begin(), path_.end(),
                       [](Element const& element) { return IsFeatureWithListOfCollections(*element); });
}

unsigned SettingIdWithContext::GetNumberOfListOfValuesOfListOfAttributes() const {
    return static_cast<unsigned>(std::count_if(
        path_.begin(), path_.end(), [](Element const& element) { return IsListOfCollections(*element); }));
}

bool SettingIdWithContext::IsListOfValuesOfListOfAttributes() const {
    // A path that ends with an item names one collection and not the list, so it gives false.
    if (path_.empty() || !IsSetting(*path_.back())) return false;
    SettingId const& last = AsSetting(*path_.back());
    return !IsWildcardFeature(last) && last.IsListOfValuesOfListOfAttributes();
}

void SettingIdWithContext::SplitAtListOfValuesOfListOfAttributes(unsigned n, SettingIdWithContext& head,
                                                                 SettingIdWithContext& tail,
                                                                 SharedPtr<ListOfValuesItemId>& item) const {
    Elements const path = path_;  // head or tail may be this path
    head.path_.clear();
    tail.path_.clear();
    head.SetStale();
    tail.SetStale();
    auto const* at = path.begin();
    for (;; ++at) {
        if (at == path.end()) return;
        // n counts down only at lists of collections, so 0 stands for the first of them. If there
        // are too few, head and tail stay empty and the item keeps its old value.
        if (IsFeatureWithListOfCollections(**at) && n-- == 0) break;
    }
    // The list itself ends the head, its item goes into the handle, and the rest becomes the tail.
    // If media-col is such a list, "media-col/3/media-size" splits into "media-col", 3 and
    // "media-size". Without an item behind the list the handle isn't written.
    head.Append(path.begin(), ++at);
    if (at != path.end() && IsItem(**at)) item = MakeShared<ListOfValuesItemId>(AsItem(**at++));
    tail.Append(at, path.end());
}

std::unique_ptr<SettingIdWithContext> SettingIdWithContext::GetWithoutVraxContextSettings() const {
    auto copy = Clone();
    for (Element& element : copy->path_) {
        if (!IsVraxContext(*element)) continue;
        auto parent = FeatureOf(AsSetting(*element)).TryToGetParentFeatureCorrespondingToThisContextFeature();
        // A context setting without a parent stays in the path.
        if (!parent) continue;
        if (element->GetAttributeIdType() == AttributeId::kFeature) {
            element = Element(std::move(parent));
        } else {
            // Read before the element is replaced, because the type comes from the old capability.
            auto const type = static_cast<CapabilityId const&>(*element).GetCapabilityTypeEnum();
            element = Element(new CapabilityId(parent->GetFeatureEnum(), type));
        }
    }
    copy->SetStale();
    return copy;
}

std::unique_ptr<SettingIdWithContext> SettingIdWithContext::GetWithoutLeafListOfValuesItemId(
    SharedPtr<ListOfValuesItemId>& item) const {
    auto copy = Clone();
    // Reset first, so that the handle is null when the path doesn't end with an item.
    // "media-col/3" gives "media-col" and 3.
    item = SharedPtr<ListOfValuesItemId>();
    if (!path_.empty() && IsItem(*path_.back())) {
        item = MakeShared<ListOfValuesItemId>(AsItem(*path_.back()));
        copy->path_.pop_back();
    }
    copy->SetStale(wildcards_);
    return copy;
}

std::unique_ptr<SettingIdWithContext> SettingIdWithContext::GetCopyWithoutFirstParentSettingId() const {
    if (path_.empty()) return nullptr;
    // The items behind the first setting belong to it and go with it: "media-col/3/media-size"
    // leaves "media-size". If nothing remains, as with "media-col/3", the answer is null.
    auto const* from = path_.begin() + 1;
    while (from != path_.end() && IsItem(**from)) ++from;
    if (from == path_.end()) return nullptr;
    auto copy = CreateDefaultObject();
    copy->Append(from, path_.end());
    copy->SetStale();
    return copy;
}

std::unique_ptr<SettingIdWithContext> SettingIdWithContext::GetSettingParent() const {
    auto const leaf = FindLeaf();
    if (!leaf) return nullptr;
    // Everything before the leaf, items included: "media-col/3/media-size" has the parent
    // "media-col/3". A single setting has an empty parent, the job; null is only for a path
    // without any setting.
    auto const* const end = path_.begin() + *leaf;
    // A capability path's parent is of the same kind only if a capability remains in it; otherwise
    // it becomes a feature path.
    bool const keepsKind =
        kind_ == AttributeId::kCapability && std::any_of(path_.begin(), end, [](Element const& element) {
            return element->GetAttributeIdType() == AttributeId::kCapability;
        });
    auto parent = keepsKind ? CreateDefaultObject() : std::make_unique<FeatureIdWithContext>();
    parent->Append(path_.begin(), end);
    parent->SetStale();
    return parent;
}

void SettingIdWithContext::ComputeChecksums() const {
    elementChecksums_.clear();
    std::uint32_t sum = 0;
    for (Element const& element : path_) {
        elementChecksums_.push_back(GetComparedNumber(*element));
        // Shifting makes the order count: values 2 and 3 give 2 * 32 + 3 = 67, but 3 and 2 give
        // 98. High bits are lost on long paths, so equal checksums don't prove equal paths; the
        // element numbers are kept for that.
        sum = (sum << 5) + element->GetValueForChecksum();
    }
    checksum_ = ScrambleChecksum(sum);
    isChecksumValid_ = true;
}

bool SettingIdWithContext::IsEqualIgnoringListOfValuesItemIds(SettingIdWithContext const& other) const {
    // If each path starts with the other, apart from items, neither has a setting more than the
    // other.
    return kind_ == other.kind_ && StartsWithIgnoringListOfValuesItemIds(other) &&
           other.StartsWithIgnoringListOfValuesItemIds(*this);
}

bool SettingIdWithContext::IsEqualWithWildcards(SettingIdWithContext const& other) const {
    if (!ContainsWildcards() && !other.ContainsWildcards()) return IsEqual(other);

    auto const isWildcard = [](Element const& element) { return element->IsWildcard(); };
    auto const* left = path_.begin();
    auto const* right = other.path_.begin();
    // A wildcard passed on one side lets the other side skip elements until the next match.
    bool leftPending = false;
    bool rightPending = false;
    bool result = true;
    while (left != path_.end()) {
        if (right == other.path_.end()) {
            // The other path is used up. The rest of this one is covered by a wildcard just passed
            // there, or must consist of wildcards, which may stand for nothing.
            if (!rightPending && !std::all_of(left, path_.end(), isWildcard)) result = false;
            break;
        }
        if (isWildcard(*left)) {
            leftPending = result = true;
            ++left;
        } else if (isWildcard(*right)) {
            rightPending = result = true;
            ++right;
        } else if (leftPending) {
            while (right != other.path_.end() && !(*left)->IsEqualWithWildcards(**right)) ++right;
            if (right == other.path_.end()) return false;
            result = true;
            leftPending = false;
            // If the match is itself a wildcard, only its side moves on: it may cover further
            // elements, so the current one on the left is looked at again. The branch for
            // rightPending does the same with the sides exchanged.
            rightPending = isWildcard(*right);
            ++right;
            if (!rightPending) ++left;
        } else if (rightPending) {
            while (left != path_.end() && !(*left)->IsEqualWithWildcards(**right)) ++left;
            if (left == path_.end()) return false;
            result = true;
            leftPending = isWildcard(*left);
            rightPending = false;
            ++left;
            if (!leftPending) ++right;
        } else {
            if (!(*left)->IsEqualWithWildcards(**right)) return false;
            ++left;
            ++right;
        }
    }
    // The counterpart of the test in the loop, for elements that remain in the other path.
    if (!leftPending && !std::all_of(right, other.path_.end(), isWildcard)) result = false;
    return result;
}

bool SettingIdWithContext::IsEqualWithWildcardsOnlyOnRight(SettingIdWithContext const& other) const {
    // Only wildcards of the other path matter; those in this one don't lead to the matching below.
    if (!other.ContainsWildcards()) return IsEqual(other);
    return MatchWithWildcardsOnRight(
        path_.size(), other.path_.size(), [&](std::size_t right) { return other.path_[right]->IsWildcard(); },
        [&](std::size_t left, std::size_t right) {
            return path_[left]->IsEqualWithWildcardsOnlyOnRight(*other.path_[right]);
        });
}

// Compares the cached element numbers instead of the elements. This relies on a feature's number
// being its enum value, so that the wildcard feature shows as kAnyFeature. Anything else,
// including each item and capability, must have exactly the same number.
bool SettingIdWithContext::IsEqualFeatureWithWildcardsOnlyOnRight(SettingIdWithContext const& other) const {
    auto const& mine = GetSettingIdWithContextVectorChecksum();
    auto const& others = other.GetSettingIdWithContextVectorChecksum();
    return MatchWithWildcardsOnRight(
        mine.size(), others.size(), [&](std::size_t right) { return others[right] == kAnyFeature; },
        [&](std::size_t left, std::size_t right) { return mine[left] == others[right]; });
}

CKString SettingIdWithContext::GetDumpDisplayString(bool verbose) const {
    CKString text;
    for (Element const& element : path_) {
        if (!text.IsEmpty()) text += " / ";
        text += element->GetDumpDisplayString(verbose);
    }
    return text;
}

AttributeId const& SettingIdWithContextIterator::GetNext() {
    // Callers should ask MoreAttributeIds first; going past the end throws.
    if (!MoreAttributeIds()) Throw<ExceptionIteratorOutOfBounds>("SettingIdWithContextIterator::GetNext");
    return *(*elements_)[position_++];
}

FeatureIdWithContext::FeatureIdWithContext(FeatureId const& feature) : FeatureIdWithContext() {
    // For the job feature the path stays empty.
    PushSetting(feature);
}

FeatureIdWithContext::FeatureIdWithContext(std::initializer_list<FeatureId> features)
    : FeatureIdWithContext() {
    for (FeatureId const& feature : features) PushSetting(feature);
}

FeatureIdWithContext::FeatureIdWithContext(FeatureId const& feature, ListOfValuesItemId const& item)
    : FeatureIdWithContext(feature) {
    PushListOfValuesItemId(item);
}

FeatureIdWithContext::FeatureIdWithContext(FeatureId const& feature,
                                           SharedPtr<ListOfValuesItemId> const& item)
    : FeatureIdWithContext(feature) {
    PushListOfValuesItemId(item);
}

FeatureIdWithContext::FeatureIdWithContext(FeatureIdWithContext const& context, FeatureId const& feature)
    : FeatureIdWithContext(context) {
    PushSetting(feature);
}

// Gives the feature even if the leaf is a capability.
FeatureId FeatureIdWithContext::GetFeatureId() const { return FeatureOf(GetSetting()); }
FeatureId FeatureIdWithContext::GetFeatureId(SharedPtr<ListOfValuesItemId>& item) const {
    return FeatureOf(GetSetting(item));
}

FeatureIdWithContext& FeatureIdWithContext::SetFeatureId(FeatureId const& feature) {
    SetSettingId(feature);
    return *this;
}
FeatureIdWithContext& FeatureIdWithContext::PushFeature(FeatureId const& feature) {
    PushSetting(feature);
    return *this;
}
FeatureIdWithContext& FeatureIdWithContext::PushFeature(FeatureId const& feature,
                                                        ListOfValuesItemId const& item) {
    PushSetting(feature, item);
    return *this;
}

void FeatureIdWithContext::GetCopy(SettingIdWithContext& out) const { SetElements(out, GetElements()); }

void FeatureIdWithContext::GetCopyWithItems(Element const* replacement, SettingIdWithContext& out) const {
    // Collected apart from the target, which may be this path. Without a replacement
    // "media-col/3/media-size" becomes "media-col/media-size"; with item 0 as the replacement it
    // becomes "media-col/0/media-size".
    Elements elements;
    for (Element const& element : GetElements())
        if (!IsItem(*element))
            elements.push_back(element);
        else if (replacement)
            elements.push_back(*replacement);
    SetElements(out, std::move(elements));
}

void FeatureIdWithContext::GetCopyWithZeroedListOfValueItemIds(SettingIdWithContext& out) const {
    Element const zero(new ListOfValuesItemId);
    GetCopyWithItems(&zero, out);
}
void FeatureIdWithContext::GetCopyWithWildcardedListOfValueItemIds(SettingIdWithContext& out) const {
    Element const wildcard(new FeatureId);
    GetCopyWithItems(&wildcard, out);
}
void FeatureIdWithContext::GetCopyWithoutListOfValueItemIds(SettingIdWithContext& out) const {
    GetCopyWithItems(nullptr, out);
}

std::unique_ptr<FeatureIdWithContext> FeatureIdWithContext::GetContext() const {
    auto const parent = GetSettingParent();
    // Unlike GetSettingParent this doesn't answer null: a path without a parent gets an empty one,
    // the job. The result is a feature path in either case.
    return parent ? std::make_unique<FeatureIdWithContext>(*parent)
                  : std::make_unique<FeatureIdWithContext>();
}

std::unique_ptr<FeatureIdWithContext> FeatureIdWithContext::GetFeatureWithoutVraxContextSettings() const {
    return std::make_unique<FeatureIdWithContext>(*GetWithoutVraxContextSettings());
}

void FeatureIdWithContext::GetComponents(std::vector<FeatureIdWithContext>& components) const {
    // Built apart, because components may contain this path.
    std::vector<FeatureIdWithContext> found;
    for (Element const& element : GetElements()) {
        // Each setting starts a component and takes the first item behind it:
        // "media-col/3/media-size" gives "media-col/3" and "media-size". Further items of the same
        // setting are dropped, as are items before the first setting.
        if (IsSetting(*element))
            found.emplace_back(FeatureOf(AsSetting(*element)));
        else if (!found.empty() && !found.back().ContainsListOfValuesItemId())
            found.back().PushListOfValuesItemId(AsItem(*element));
    }
    components = std::move(found);
}

FeatureIdWithContext GetListItem(FeatureIdWithContext const& list, std::size_t index) {
    FeatureIdWithContext path = list;
    // The index must fit into 32 bits; higher bits are cut off.
    path.PushListOfValuesItemId(ListOfValuesItemId(static_cast<std::uint32_t>(index)));
    return path;
}

unsigned GetItemIndex(SettingIdWithContext const& path) {
    // 0 is also the answer for a path that doesn't end with an item, so callers who must tell this
    // from item 0 have to ask NamesListItem.
    if (!path.NamesListItem()) return 0;
    return static_cast<ListOfValuesItemId const&>(path.GetLeafAttributeId()).GetItemIndex();
}

CapabilityIdWithContext::CapabilityIdWithContext(FeatureIdWithContext const& feature, CapabilityTypeEnum type)
    : CapabilityIdWithContext() {
    // Items before the leaf become 0, and then the capability takes the leaf's place along with
    // any items behind it. "media-col/3/media-size" thus ends as "media-col/0" followed by the
    // capability of media-size. An empty path gets the job's capability.
    CopyFromAndEnsureParentListOfValuesHaveItemIdsOfZero(feature);
    SetSettingId(CapabilityId(feature.GetSetting().GetFeatureEnum(), type));
}

CapabilityIdWithContext::CapabilityIdWithContext(SettingIdWithContext const& context,
                                                 CapabilityId const& capability)
    : CapabilityIdWithContext() {
    // A feature path's items are set to 0, while those of a capability path are taken over as they
    // are.
    if (context.GetKind() == AttributeId::kFeature)
        CopyFromAndEnsureParentListOfValuesHaveItemIdsOfZero(context);
    else
        PushSettingIdWithContext(context);
    PushSetting(capability);
    // Needed once more after the push: the context's last setting now has a follower, and if it is
    // a list without an item, item 0 has to go between them.
    EnsureParentListOfValuesHaveItemIds();
}

std::unique_ptr<CapabilityIdWithContext>
CapabilityIdWithContext::CreateCapabilityIdWithContextWithNonZeroItemIds(SettingIdWithContext const& context,
                                                                         CapabilityId const& capability) {
    auto path = std::make_unique<CapabilityIdWithContext>();
    path->PushSettingIdWithContext(context);
    path->PushSetting(capability);
    // Existing items keep their numbers in both cases. Missing ones are filled in only for a
    // capability context; a feature context stays without them.
    if (context.GetKind() == AttributeId::kCapability) path->EnsureParentListOfValuesHaveItemIds();
    return path;
}

CapabilityId CapabilityIdWithContext::GetCapabilityId() const {
    SettingId const& leaf = GetSetting();
    if (leaf.GetAttributeIdType() == AttributeId::kCapability) return static_cast<CapabilityId const&>(leaf);
    // A path that ends with a feature, or the empty path of the job, has no type of its own and
    // gets CAPTYPE_ANY.
    return CapabilityId(leaf.GetFeatureEnum(), CAPTYPE_ANY);
}

CapabilityIdWithContext& CapabilityIdWithContext::SetCapabilityId(CapabilityId const& capability) {
    SetSettingId(capability);
    return *this;
}

// GetFeatureIdWithContext compares features with this constant, so the build stops if it and the
// vocabulary disagree.
static_assert(kMediaCollection == FeatureNamed("media-col"));

bool IsMemberOfMediaCollection(tagFeatureEnum feature) {
    static constexpr auto kMembers = FeaturesNamed(
        "media-key", "media-size", "kdrv-media-size-option", "media-color", "media-type", "media-order-count",
        "media-description", "media-hole-count", "media-weight-metric", "media-front-coating",
        "media-back-coating", "media-tooth", "media-grain", "media-pre-printed", "media-recycled",
        "input-tray", "kdrv-media-size-units", "kdrv-media-sides-coated", "kdrv-media-coating",
        "kdrv-media-weight-option", "media-info", "tray-feed", "media-size-name");
    return std::find(kMembers.begin(), kMembers.end(), feature) != kMembers.end();
}

bool IsOfPages(SettingIdWithContext const& path) {
    static constexpr auto kPages =
        FeaturesNamed("cover-front", "cover-back", "page-overrides", "insert-sheet",
                      "kdrv-ui-page-overrides-temp-col", "kdrv-ui-insert-sheet-temp-col");
    // The job test must come first, since an empty path has no element 0. Only the first element
    // counts, and it has to be a setting because AsSetting doesn't check.
    return !path.IsFeatJob() &&
           std::ranges::count(kPages, AsSetting(*path.GetElements()[0]).GetFeatureEnum()) != 0;
}

SharedPtr<FeatureIdWithContext> CapabilityIdWithContext::GetFeatureIdWithContext() const {
    auto path = std::make_unique<FeatureIdWithContext>();
    auto const parent = GetSettingParent();
    // The path before the capability is taken over with its items; items behind the capability are
    // not.
    if (parent && !IsJobFeature(parent->GetSetting())) path->PushSettingIdWithContext(*parent);
    tagFeatureEnum const feature = GetSetting().GetFeatureEnum();
    if (feature != kJobFeature) {
        // A member of the media collection gets media-col in front unless the parent's last
        // setting is media-col already. A capability of media-size alone gives
        // "media-col/media-size", while one below "media-col/0" gives "media-col/0/media-size".
        // The job's own capability skips this and gives an empty path.
        if (IsMemberOfMediaCollection(feature) && path->GetSetting().GetFeatureEnum() != kMediaCollection)
            path->PushFeature(kMediaCollection);
        path->PushFeature(feature);
    }
    return path;
}

}  // namespace drv
