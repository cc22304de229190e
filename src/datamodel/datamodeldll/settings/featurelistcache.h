// Keeps the features of lists of features, by the path of the list, so that asking whether a collection
// supports a member doesn't walk the list each time. Every settings tree has one, and so has every import.
// Entries stay until they are removed: who changes a list changes its entry.
#pragma once

#include <map>

#include "datamodel/attributes/featureidsets.h"
#include "datamodel/datamodeldll/identifiers/setofsettingids.h"

namespace drv {

class ListOfValues;
class Settings;

class FeatureListCache {
public:
    using Entries =
        std::map<SharedPtr<SettingIdWithContext>, SharedFeatureIdSet, SettingIdWithContextLessComparison>;

    explicit FeatureListCache(char const* name) noexcept : name_(name) {}
    FeatureListCache(FeatureListCache const& other);  // the copy has sets of its own
    FeatureListCache& operator=(FeatureListCache other) noexcept;

    Entries const& GetEntries() const noexcept { return entries_; }
    bool HasEntry(SettingIdWithContext const& path) const { return entries_.find(path) != entries_.end(); }
    SharedFeatureIdSet GetSupportedFeatures(
        SettingIdWithContext const& path) const;  // shared, or an empty set
    // Makes the entry when there is none: from the list given, else from the one at that path in the tree.
    SharedFeatureIdSet GetOrComputeSupportedFeatures(Settings const& settings,
                                                     SettingIdWithContext const& path,
                                                     ListOfValues const* list = nullptr);

    // These change the set for all who have asked for it.
    void AddSupportedFeatures(SettingIdWithContext const& path, FeatureIdSet const& features);
    void RemoveSupportedFeature(SettingIdWithContext const& path, FeatureId const& feature);

    void RemoveEntry(SettingIdWithContext const& path);
    // Of this list, or the one that this item stands in, and of all below it.
    void RemoveEntriesFrom(SettingIdWithContext const& path);
    void ReplaceSupportedFeatures(SettingIdWithContext const& path, FeatureIdSet const& features);

private:
    SharedFeatureIdSet& GetOrCreateEntry(SettingIdWithContext const& path);

    char const* name_;  // what the debugger shows
    Entries entries_;
};

}  // namespace drv
