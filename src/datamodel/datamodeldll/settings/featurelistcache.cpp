/*
 * Maps the path of a list of features to the set of features found in that list, filling an entry
 * on the first request and answering from it afterwards. Nothing here notices a change to the list
 * itself, so code that edits a list must also add, remove or replace through these methods. Adding
 * and removing single features goes through GetOrCreateEntry, which starts a missing entry with an
 * empty set.
 */
#include "datamodel/datamodeldll/settings/featurelistcache.h"

#include "datamodel/datamodeldll/settings/settings.h"

namespace drv {

// The other map is walked in key order, so the end is the right hint for each insertion. The
// copies share the path objects; just the sets are cloned.
FeatureListCache::FeatureListCache(FeatureListCache const& other) : name_(other.name_) {
    for (auto const& [path, features] : other.entries_)
        entries_.emplace_hint(entries_.end(), path, SharedFeatureIdSet::CreateDeepCopy(features));
}

// The by-value parameter is copied before anything changes here, so a failing copy leaves this
// cache as it was.
FeatureListCache& FeatureListCache::operator=(FeatureListCache other) noexcept {
    std::swap(name_, other.name_);
    entries_.swap(other.entries_);
    return *this;
}

SharedFeatureIdSet FeatureListCache::GetSupportedFeatures(SettingIdWithContext const& path) const {
    auto const entry = entries_.find(path);
    return entry == entries_.end() ? SharedFeatureIdSet() : entry->second;
}

SharedFeatureIdSet FeatureListCache::GetOrComputeSupportedFeatures(Settings const& settings,
                                                                   SettingIdWithContext const& path,
                                                                   ListOfValues const* list) {
    if (auto const entry = entries_.find(path); entry != entries_.end()) return entry->second;
    if (!list) list = settings.FindListOfValues(path);
    // A list that comes later, in an import for instance, must not be taken for this empty one.
    if (!list) return {};
    // A reference into the map, so the next line fills the stored set and not a copy.
    SharedFeatureIdSet& features = GetOrCreateEntry(path);
    Settings::GetFeatureIds(*list, features.GetFeatures());
    return features;
}

// Features are merged into the entry. On a path without one, the features given become the whole
// entry, and GetOrComputeSupportedFeatures then returns them without reading the list.
void FeatureListCache::AddSupportedFeatures(SettingIdWithContext const& path, FeatureIdSet const& features) {
    GetOrCreateEntry(path).GetFeatures().insert(features.begin(), features.end());
}

void FeatureListCache::RemoveSupportedFeature(SettingIdWithContext const& path, FeatureId const& feature) {
    FeatureIdSet& features = GetOrCreateEntry(path).GetFeatures();
    if (auto const found = features.find(feature); found != features.end()) features.erase(found);
}

void FeatureListCache::RemoveEntry(SettingIdWithContext const& path) {
    if (auto const entry = entries_.find(path); entry != entries_.end()) entries_.erase(entry);
}

void FeatureListCache::RemoveEntriesFrom(SettingIdWithContext const& path) {
    if (entries_.empty()) return;
    SharedPtr<ListOfValuesItemId> unused;
    auto const list = path.GetWithoutLeafListOfValuesItemId(unused);
    list->EnsureParentListOfValuesHaveItemIds();  // as those of capabilities have them
    auto entry = entries_.lower_bound(*list);     // paths that start alike follow each other
    while (entry != entries_.end() && std::as_const(*entry->first).StartsWith(*list))
        entry = entries_.erase(entry);
}

// The old entry has to go first because adding merges: replacing {A, B} with {C} would otherwise
// give {A, B, C}.
void FeatureListCache::ReplaceSupportedFeatures(SettingIdWithContext const& path,
                                                FeatureIdSet const& features) {
    RemoveEntry(path);
    AddSupportedFeatures(path, features);
}

SharedFeatureIdSet& FeatureListCache::GetOrCreateEntry(SettingIdWithContext const& path) {
    // The lower bound is either the path itself or the place where it belongs, so one more
    // comparison decides and the hint spares a second search. The key is a clone, independent of
    // the caller's path.
    auto entry = entries_.lower_bound(path);
    if (entry == entries_.end() || path.LessThan(*entry->first))
        entry = entries_.emplace_hint(entry, path.Clone(), SharedFeatureIdSet());
    return entry->second;
}

}  // namespace drv
