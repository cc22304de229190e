// A settings tree: the current settings of a data model, one level of its defaults, the capabilities or a
// temporary copy. All values of the model live in such trees. A setting is named by its path:
//
//   [media-col, media-size]            a member of a collection
//   [inserts, item 2, media-col]       a collection in the third item of a list of collections
//   [inserts]                          the list itself; for a plain value or a collection, its first item
//
// Writing a setting makes the lists on the way, and every change is recorded for undo and reported to the
// observers of the data model. A tree belongs to whoever made it and is used on the data model's thread.
//
// settingsreading.cpp reads, settingswriting.cpp stores values, settingscopying.cpp copies collections,
// settingslists.cpp changes lists, settingspaths.cpp finds and makes the place that a path names.
#pragma once

#include <functional>

#include "base/bytebuffer.h"
#include "base/time.h"
#include "datamodel/attributes/listofattributes.h"
#include "datamodel/attributes/ranges.h"
#include "datamodel/datamodeldll/settings/featurelistcache.h"
#include "datamodel/datamodeldll/settings/listsettingsreferences.h"
#include "datamodel/datamodeldll/settings/settingscontext.h"

namespace drv {

// What a typed read has found. A setting is specified when its value is, and so is every list that it stands
// in. A value of another kind counts as none.
enum ReadStatus : std::int32_t {
    kReadSpecified = 1,
    kReadUnspecified = 2,
    kReadNotFound = 3,
};

class Settings final : public SettingsContext {
public:
    using SettingIds = ListValue::Ids;
    enum ListChange { kReplace, kAppend };

    explicit Settings(SettingsContext const& context);
    Settings(Settings const& other) = default;  // with values and caches of its own
    // Takes over all values of the other tree. Settings that it doesn't have stay, unspecified.
    Settings& operator=(Settings const& other);

    // Reading. The value is left alone when there is none.
    ReadStatus GetOptionValue(SettingIdWithContext const& path, ValueId& value) const;
    ReadStatus GetIntegerValue(SettingIdWithContext const& path, std::int32_t& value) const;
    ReadStatus GetDimensionValue(SettingIdWithContext const& path, Dimension& value) const;
    ReadStatus GetStringValue(SettingIdWithContext const& path, CKString& value) const;
    ReadStatus GetBooleanValue(SettingIdWithContext const& path, bool& value) const;
    ReadStatus GetRangeOfIntegerValue(SettingIdWithContext const& path, std::int32_t& lower,
                                      std::int32_t& upper) const;
    ReadStatus GetRangeOfDimensionValue(SettingIdWithContext const& path, Dimension& lower,
                                        Dimension& upper) const;
    ReadStatus GetResolutionValue(SettingIdWithContext const& path, std::int32_t& crossFeed,
                                  std::int32_t& feed, std::int32_t& units) const;
    ReadStatus GetBytesValue(SettingIdWithContext const& path, ByteBuffer& value) const;
    ReadStatus GetDateTimeValue(SettingIdWithContext const& path, UtcTime& value) const;
    ReadStatus GetOptionValues(SettingIdWithContext const& path, std::vector<ValueId>& values) const;
    ReadStatus GetStringValues(SettingIdWithContext const& path, std::vector<CKString>& values) const;
    ReadStatus GetResolutionValues(SettingIdWithContext const& path, std::vector<Resolution>& values) const;
    ReadStatus GetRangeOfIntegerValues(SettingIdWithContext const& path,
                                       std::vector<RangeOfInteger>& values) const;
    ReadStatus GetListOfValuesSettingsReference(SettingIdWithContext const& path,
                                                ListOfValuesSettingsReference& list) const;
    ReadStatus GetListOfFeaturesSettingsReference(SettingIdWithContext const& path,
                                                  ListOfFeaturesSettingsReference& list) const;
    std::unique_ptr<AttributeValue> CloneAttributeValue(SettingIdWithContext const& path,
                                                        ReadStatus* status = nullptr) const;  // or null

    bool IsSpecified(SettingIdWithContext const& path) const;
    bool Exists(SettingIdWithContext const& path) const;  // specified or not
    std::size_t GetNumberOfListItems(SettingIdWithContext const& path) const;
    std::vector<SharedPtr<SettingIdWithContext>> GetListItemSettingIds(
        SettingIdWithContext const& path) const;
    // Settings that aren't specified are equal, whatever they hold. Ignored members of a collection are not
    // compared.
    bool AreSettingValuesEqual(SettingIdWithContext const& left, SettingIdWithContext const& right,
                               SettingIds const& ignored = {}) const;
    // The paths of all settings in the list, at every depth.
    void CollectSettingIds(SettingIdWithContext const& path, ListValue const& list,
                           SetOfSettingIds& settings) const;
    // Copies of all values that the path names, where a list on the way without an item stands for each of
    // its items.
    using Values = std::set<SharedPtr<AttributeValue>, AttributeValueLessComparison>;
    void CollectValues(SettingIdWithContext const& path, Values& values) const;
    void GetSpecifiedStatusFeatures(SettingIdWithContext const& path, FeatureIdSet& features) const;
    static void GetFeatureIds(ListOfValues const& list, FeatureIdSet& features);  // adds those in the list

    // Writing. What a setting can't hold is dropped: a value of another kind, an option of other features.
    // When the place of the setting can't be made, these throw ExceptionFeatureNotFound.
    void SetValue(SettingIdWithContext const& path, std::unique_ptr<AttributeValue> value);
    void SetOptionValue(SettingIdWithContext const& path, ValueId const& value, bool isSpecified = true);
    void SetIntegerValue(SettingIdWithContext const& path, std::int32_t value);
    void SetDimensionValue(SettingIdWithContext const& path, Dimension const& value);
    void SetStringValue(SettingIdWithContext const& path, CKString const& value);
    void SetBooleanValue(SettingIdWithContext const& path, bool value);
    void SetRangeOfIntegerValue(SettingIdWithContext const& path, std::int32_t lower, std::int32_t upper);
    void SetRangeOfDimensionValue(SettingIdWithContext const& path, Dimension const& lower,
                                  Dimension const& upper);
    void SetResolutionValue(SettingIdWithContext const& path, std::int32_t crossFeed, std::int32_t feed,
                            std::int32_t units);
    void SetBytesValue(SettingIdWithContext const& path, ByteBuffer const& value);
    void SetDateTimeValue(SettingIdWithContext const& path, UtcTime const& value);
    void SetIsSpecified(SettingIdWithContext const& path, bool isSpecified);

    // Makes any setting like another: without a source lists and collections become empty, other settings
    // unspecified.
    void CopySetting(SettingIdWithContext const& source, SettingIdWithContext const& target) {
        CopySetting(*this, source, target);
    }
    enum UnspecifiedSource { kCopyUnspecified, kUnspecifiedIsAbsent };
    void CopySetting(Settings const& sourceTree, SettingIdWithContext const& source,
                     SettingIdWithContext const& target, UnspecifiedSource unspecified = kCopyUnspecified);
    // The same with a value from elsewhere, or null.
    void SetValueOrClear(SettingIdWithContext const& path, std::unique_ptr<AttributeValue> value);

    // In these, excluded members of the target stay as they are.
    //
    // Makes a collection like another; without a source it loses all that is specified.
    void CopyListOfAttributes(SettingIdWithContext const& source, SettingIdWithContext const& target,
                              SettingIds const& excluded = {});
    // Lays what is specified in the source over the target. For members, it doesn't matter whether the source
    // itself is.
    void CopyAttributeValue(SettingIdWithContext const& source, SettingIdWithContext const& target,
                            SettingIds const& excluded = {});
    // Leaves specified in the target only what the reference holds, too; lists keep the common items.
    void IntersectSettingValues(SettingIdWithContext const& reference, SettingIdWithContext const& target);

    // Lists of plain values. These answer whether the setting is such a list. Set replaces the items, Add
    // appends those that are missing.
    bool SetOptionValues(SettingIdWithContext const& path, std::vector<ValueId> const& values);
    bool SetResolutionValues(SettingIdWithContext const& path, std::vector<Resolution> const& values);
    bool SetRangeOfIntegerValues(SettingIdWithContext const& path, std::vector<RangeOfInteger> const& values);
    bool AddOptionValues(SettingIdWithContext const& path, std::vector<ValueId> const& values);
    bool AddResolutionValues(SettingIdWithContext const& path, std::vector<Resolution> const& values);
    bool AddRangeOfIntegerValues(SettingIdWithContext const& path, std::vector<RangeOfInteger> const& values);

    // Lists of any kind. Items and lists that don't exist are passed over.
    void DeleteListItem(SettingIdWithContext const& item);
    void DeleteListItems(SettingIdWithContext const& list, std::vector<ListOfValuesItemId> const& items);
    void DeleteAllListItems(SettingIdWithContext const& list);
    void SwapListItems(SettingIdWithContext const& list, ListOfValuesItemId const& first,
                       ListOfValuesItemId const& second);

    // Lists of features: the supported, required or user-definable members of a collection. These answer
    // whether the list has changed.
    bool SetFeatureIds(SettingIdWithContext const& path, FeatureIdSet const& features);
    bool SetFeatureIds(SettingIdWithContext const& path, std::vector<FeatureId> const& features);
    bool AddFeatureIds(SettingIdWithContext const& path, FeatureIdSet const& features);
    bool AddFeatureIds(SettingIdWithContext const& path, std::vector<FeatureId> const& features);
    bool RemoveFeatureIdFromListOfFeatures(SettingIdWithContext const& path, FeatureId const& feature,
                                           ListOfFeaturesSettingsReference& list);
    static bool IsListOfFeaturesCapability(SettingIdWithContext const& path);

    // Makes the changes of this tree part of the data model's undo record.
    void SetParentTransactor(Transactor* transactor) { root_.ProcessParentTransactorChange(transactor); }

    // For those who read or fill the tree as a whole: translators, imports, notification managers.
    ListOfAttributes& GetListOfAttributes() noexcept {
        return static_cast<ListOfAttributes&>(*root_.GetAttributeValuePtr());
    }
    ListOfAttributes const& GetListOfAttributes() const noexcept {
        return static_cast<ListOfAttributes const&>(*root_.GetAttributeValuePtr());
    }
    ListValue const* FindListValue(SettingIdWithContext const& path) const;  // null: absent, or no list
    ListOfValues const* FindListOfValues(SettingIdWithContext const& path) const {
        ReadStatus unused;
        return FindListOfValues(path, unused);
    }
    FeatureListCache& GetFeatureListCache() const noexcept { return featureLists_; }
    // The path under which a member is reported. Members of the media collection get it in front of them.
    // `mapsContexts`: a context companion counts as its parent feature. Null for what is no member.
    std::unique_ptr<SettingIdWithContext> CreateChildSettingId(SettingIdWithContext const& parent,
                                                               AttributeId const& child,
                                                               bool mapsContexts) const;
    // What a setting starts with: its default, else an empty value.
    std::unique_ptr<AttributeValue> CreateDefaultAttributeValue(SettingIdWithContext const& path) const;
    // Adds what becomes specified with a list at that path, or unspecified.
    void CollectMembers(SettingIdWithContext const& path, ListValue const& list, bool isSpecified,
                        SetOfSettingIds& members, SetOfSettingIds& specifiedParents) const;

private:
    // The path of the outermost list that an operation has made, or null.
    using NewList = std::unique_ptr<SettingIdWithContext>;

    // `isParentUnspecified` becomes true when a list on the way is unspecified, and else stays as it is.
    Attribute const* FindAttribute(SettingIdWithContext const& path, bool& isParentUnspecified) const;
    Attribute const* FindItem(SettingIdWithContext const& path, bool& isParentUnspecified) const;
    Attribute* FindAttribute(SettingIdWithContext const& path) {
        bool unused = false;
        return const_cast<Attribute*>(std::as_const(*this).FindAttribute(path, unused));
    }
    ListOfValues* FindListOfValues(SettingIdWithContext const& path, ReadStatus& status) const;
    ListOfValues* FindListOfValues(SettingIdWithContext const& path) {
        ReadStatus unused;
        return FindListOfValues(path, unused);
    }
    ListValue& CreateParentLists(SettingIdWithContext const& path, NewList& newList);
    ListValue& GetOrCreateLevel(SettingIdWithContext const& path, NewList& newList);

    static ReadStatus GetReadStatus(AttributeValue const& value, bool isParentUnspecified) noexcept {
        return value.IsSpecified() && !isParentUnspecified ? kReadSpecified : kReadUnspecified;
    }
    template <class Value, class Take>
    ReadStatus Read(SettingIdWithContext const& path, Take take) const;
    template <class Value, class Item, class Get>
    ReadStatus ReadList(SettingIdWithContext const& path, std::vector<Item>& items, Get get) const;

    void SetValueHelper(SettingIdWithContext const& path, std::unique_ptr<AttributeValue> value);
    // `changeDefault`: what to do instead when a list that is made on the way begins with the setting.
    void AddSetting(SettingIdWithContext const& path, std::unique_ptr<AttributeValue> value,
                    std::function<void(AttributeValue&)> const& changeDefault = nullptr);
    void RemoveExcludedContexts(ListValue& list) const;  // the context companions of parent settings
    void SetItems(SettingIdWithContext const& path, ListOfValues& items);
    bool ChangeItems(SettingIdWithContext const& path, ListOfValues::Values values, ListChange how,
                     bool isSpecified = true);
    bool ChangeFeatureIds(SettingIdWithContext const& path,
                          std::vector<SharedPtr<FeatureId const>> const& features, ListChange how,
                          bool isSpecified = true);
    void DeleteItems(SettingIdWithContext const& path, std::set<std::uint32_t> const& indexes);
    void CopyMembers(ListOfAttributes const& members, SettingIdWithContext const& target,
                     SettingIds const& excluded, bool isLaidOver);

    // Observers may change the tree while they are told: reports come last in every operation. Several of
    // them stand in a mass set.
    void ReportWrittenValue(SettingIdWithContext const& path, bool isChanged);
    void ReportNewlySpecifiedParentAndLogicalSpecifiedStateChangesForChildren(
        SettingIdWithContext const& path, SetOfSettingIds changed = {});
    void ReportFeaturesChanged(SettingIdWithContext const& path, FeatureIdSet const& added,
                               FeatureIdSet const& removed);

    Attribute root_;  // the job feature, with the top level of the tree
    mutable FeatureListCache featureLists_{"Feature List Caches"};
};

}  // namespace drv
