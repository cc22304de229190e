// Special pages of a job: covers, exception pages (ranges that print with settings of their own) and inserted
// sheets. They stand in the settings as collections:
//
//   cover-front, cover-back     one collection each
//   page-overrides              a list; each item has its settings, and in "pages" the ranges they hold for
//   insert-sheet                a list; each item has its paper, and in "kdrv-page-inserts-pages-col" its
//   places
//
// An item is the view on one such collection, a list the view on all items of a kind. A list loads its items
// anew whenever their pages change, and then passes over rows that were made before. Edits change the items,
// then the settings, and end by loading what is there. All of this runs on the data model's thread.
#pragma once

#include <limits>

#include "base/observer.h"
#include "datamodel/datamodeldll/settings/settings.h"
#include "datamodel/specialpages/specialpagessummary.h"

namespace drv {

class DataModelObserverInterfaces;

inline constexpr std::uint32_t kLastPage = std::numeric_limits<std::int32_t>::max();  // that can be stored

class SpecialPageItem {
public:
    enum ProcessingStatus : std::int32_t {
        PROCESSING_STATUS_UNCHANGED = 1,
        PROCESSING_STATUS_NEW = 2,
        PROCESSING_STATUS_MODIFIED = 3,
        PROCESSING_STATUS_TO_BE_DELETED = 4,
    };

    virtual ~SpecialPageItem() = default;
    SpecialPageItem(SpecialPageItem const&) = delete;
    SpecialPageItem& operator=(SpecialPageItem const&) = delete;

    FeatureIdWithContext const& GetFeatureIdWithContext() const noexcept { return path_; }
    FeatureId GetRootFeatureId() const { return path_.GetFeatureId(); }
    unsigned GetIndexInSettings() const { return DeriveIndexInSettingsFromFeatureIdWithContext(path_); }
    static unsigned DeriveIndexInSettingsFromFeatureIdWithContext(FeatureIdWithContext const& path);
    ProcessingStatus GetProcessingStatus() const noexcept { return status_; }
    void SetProcessingStatus(ProcessingStatus status) noexcept { status_ = status; }

    // Whether the item says on which paper it prints. If it doesn't, it gets that size.
    bool EnsurePaperSizeIsSpecified(Dimension const& width, Dimension const& height);

    virtual CKString GetDumpDisplayString(bool verbose) const;
    void Dump(bool) const {}

protected:
    SpecialPageItem(Settings& settings, FeatureIdWithContext const& path)
        : settings_(settings), path_(path) {}

    Settings& GetSettings() const noexcept { return settings_; }

private:
    Settings& settings_;
    FeatureIdWithContext const path_;
    ProcessingStatus status_ = PROCESSING_STATUS_UNCHANGED;
};

// An exception or an insert. Its list and the rows that show it share it.
class SpecialPageListItem : public SpecialPageItem,
                            public ISpecialPagesSource,
                            public std::enable_shared_from_this<SpecialPageListItem> {
public:
    // Takes in the pages of another item in the settings. Without any, it throws ExceptionFeatureNotFound.
    virtual void AddLocationFeaturesForItemInSettings(unsigned indexInSettings) = 0;
    // Takes over all pages of an item of the same list.
    virtual void TakePagesFrom(SpecialPageListItem& other) = 0;
    virtual void UpdatePagesInSettings() = 0;
    // Whether the settings still have exactly its pages.
    virtual bool AreAllPagesStored() const = 0;

protected:
    using SpecialPageItem::SpecialPageItem;
};

class SpecialPageItemList : public IObserver, public ISpecialPagesSource {
public:
    ~SpecialPageItemList() override;
    SpecialPageItemList(SpecialPageItemList const&) = delete;
    SpecialPageItemList& operator=(SpecialPageItemList const&) = delete;

    // A list follows the settings from the start.
    void RegisterForChangeNotifications();
    void UnregisterForChangeNotifications();
    void ProcessNotification(INotification const& notification, unsigned priority) override;

    // Loads all items. Damaged ones, which don't say for which pages they are, stay in the settings unseen.
    void ReinitializeFromSettings();
    // Does the same when other pages stand there now. Notices may be held back, or tell others first.
    void ReinitializeIfStale();
    // Older versions stored an item for each page. Makes one of all that are alike; load the list afterwards.
    void UpgradeListDataInSettings();
    // After an edit has been told: only then, the model has given new items all that belongs to them, and one
    // may turn out to be like another. These become one.
    void MergeNewItems();

    std::size_t GetSize() const noexcept { return items_.size(); }
    FeatureIdWithContext const& GetRootFeatureIdWithContext() const noexcept { return root_; }
    FeatureId GetRootFeatureId() const { return root_.GetFeatureId(); }
    // The members that say for which pages an item is.
    Settings::SettingIds const& GetFeaturesToIgnoreWhenComparing() const noexcept { return pageFeatures_; }
    void EnsurePaperSizeIsSpecified(Dimension const& width, Dimension const& height);
    // Members of the user's draft that are no part of an item.
    void AddFeaturesToExcludeFromUICopy(Settings::SettingIds const& features);
    void AddSummaryItemsToSummaryItemList(SpecialPagesSummaryItemList& summary) const override;
    void DeleteAllItems();

    // The collection in which the user's dialog prepares an item. It is specified while that is under way.
    FeatureIdWithContext const& GetDraftPath() const noexcept { return draft_; }
    // With what the selected items of this kind have in common; without any, with the defaults.
    void FillDraft(SelectedSpecialPageItems const& selected);
    // Once the model has added what follows. From here on, changes are the user's.
    void RememberDraft() { openedDraft_ = settings_.CloneAttributeValue(draft_); }
    void OpenDraft() { settings_.SetIsSpecified(draft_, true); }  // as it was left
    void CloseDraft() { settings_.SetIsSpecified(draft_, false); }

protected:
    SpecialPageItemList(DataModelObserverInterfaces& observers, Settings& settings, tagFeatureEnum root,
                        tagFeatureEnum draft, std::initializer_list<tagFeatureEnum> pageFeatures);

    using Item = std::shared_ptr<SpecialPageListItem>;  // an observer may load the list while it is edited
    using Items = std::vector<Item>;

    // A new item has its settings, but no pages yet. An old one is loaded, and throws when it is damaged.
    enum Origin { kStored, kNew };
    virtual Item MakeItem(unsigned indexInSettings, Origin origin) = 0;
    virtual void RemoveAllListItems() { items_.clear(); }  // not those in the settings

    Settings& GetSettings() const noexcept { return settings_; }
    Items const& GetItems() const noexcept { return items_; }
    // The item that the row shows; null once the list has been loaded again.
    SpecialPageListItem* FindItem(SpecialPageItem const& shown) const;

    // The item that is like the draft, or a new one.
    Item GetItemForDraft();
    // For each of these the item that is like it with what the user has changed in the draft, or a new one.
    Items GetItemsWithDraftLaidOver(std::vector<SpecialPageItem const*> const& originals);
    // Ends an edit: stores what has changed and loads the list.
    void StoreAndReload();

private:
    std::vector<int> IdentifyDuplicateItems() const;
    bool HasPages(unsigned indexInSettings) const;
    bool AreItemsAsStored() const;
    Item TryToLoadItem(unsigned indexInSettings);
    Item FindItemAt(unsigned indexInSettings) const;
    void LayDraftOver(FeatureIdWithContext const& original, AttributeValue const* before,
                      FeatureIdWithContext const& edited);
    void LayChangesOver(AttributeValue const& now, AttributeValue const* before,
                        FeatureIdWithContext const& edited);
    Item AddNewItem(unsigned indexInSettings);
    FeatureIdWithContext GetItemPath(std::size_t index) const;
    void StoreChanges();

    DataModelObserverInterfaces& observers_;
    Settings& settings_;
    FeatureIdWithContext const root_;
    FeatureIdWithContext const draft_;
    Settings::SettingIds pageFeatures_;
    Settings::SettingIds notCopied_;  // from the draft: the page features, and what the dialog keeps there
    std::unique_ptr<AttributeValue> openedDraft_;  // as the user found it; null: all that it says is his
    Items items_;                                  // in the order of the settings
    std::vector<unsigned> newItems_;               // of the last edit, by their numbers in the settings
    bool isRegistered_ = false;
    bool isStale_ = false;
};

}  // namespace drv
