/*
 * Keeps shared setting paths in order and merges, filters and renumbers them. The order comes from
 * the paths themselves, so a changed path is a new object that goes in by a fresh insertion, while
 * the old handle is erased. Operators get a copy of the handle, and their answer decides whether
 * the member stays.
 */
#include "datamodel/datamodeldll/identifiers/setofsettingids.h"

namespace drv {

void SetOfSettingIds::InsertSetting(SettingIdWithContext const& path) {
    // This is the first member not less than the path, so the two are equal unless the path is
    // less than it. The path is cloned only when it is missing, and the place serves as the hint.
    auto const place = paths_.lower_bound(path);
    if (place == paths_.end() || path.LessThan(**place)) paths_.emplace_hint(place, path.Clone());
}

void SetOfSettingIds::InsertSettingWithList(SettingIdWithContext const& item) {
    InsertSetting(item);
    SharedPtr<ListOfValuesItemId> unused;
    // "media-col/3" also enters "media-col".
    if (item.NamesListItem()) InsertSetting(*item.GetWithoutLeafListOfValuesItemId(unused));
}

void SetOfSettingIds::InsertSettings(SetOfSettingIds const& other) {
    paths_.insert(other.begin(), other.end());
}

void SetOfSettingIds::InsertCopyOfSettings(SetOfSettingIds const& other) {
    for (auto const& path : other) InsertSetting(*path);
}

void SetOfSettingIds::InsertSettingsAndSyncSource(SetOfSettingIds& other) {
    for (auto next = other.paths_.begin(); next != other.paths_.end();) {
        auto const path = next++;
        auto const [mine, isNew] = paths_.insert(*path);
        if (isNew) continue;
        // Only an extracted node lets its handle be changed. The new path equals the old one, so
        // the node fits in again just before next, which was advanced before the extraction made
        // path unusable.
        auto shared = other.paths_.extract(path);
        shared.value() = *mine;
        other.paths_.insert(next, std::move(shared));
    }
}

bool SetOfSettingIds::RemoveSetting(SettingIdWithContext const& path) {
    auto const found = paths_.find(path);
    if (found == paths_.end()) return false;
    paths_.erase(found);
    return true;
}

void SetOfSettingIds::RemoveEachThatContainsWildcards() {
    std::erase_if(paths_, [](auto const& path) { return path->ContainsWildcards(); });
}

void SetOfSettingIds::RemoveSettingsIfInThisSet(SetOfSettingIds const& other) {
    // The loop below would erase the very member that it stands on.
    if (&other == this) return paths_.clear();
    for (auto const& path : other) RemoveSetting(*path);
}

void SetOfSettingIds::RemoveUnsharedIds() {
    // By reference, since a copy of the handle would count as another holder.
    std::erase_if(paths_, [](auto const& path) { return path.IsUnshared(); });
}

void SetOfSettingIds::ForEach(SettingIdWithContextOperator const& apply) const {
    for (auto const& path : paths_) apply(path);
}

void SetOfSettingIds::ForEachConditionallyRemove(SettingIdWithContextOperator& apply) {
    std::erase_if(paths_, [&](SharedPtr<SettingIdWithContext> path) { return apply(path); });
}

void SetOfSettingIds::ForEachConditionallyRemove(SettingIdWithContextOperator& apply,
                                                 SettingIdWithContext const& below) {
    // Relies on the order: the path itself comes first and those below it follow without a gap.
    for (auto next = paths_.lower_bound(below); next != paths_.end() && (*next)->StartsWith(below);) {
        auto path = *next;
        next = apply(path) ? paths_.erase(next) : std::next(next);
    }
}

void SetOfSettingIds::ForEach(SettingIdWithContextOperator& apply, SetOfSettingIds& target) {
    // Inserting into the set that erase_if is walking through would disturb the walk.
    if (&target == this) return;
    std::erase_if(paths_, [&](SharedPtr<SettingIdWithContext> path) {
        if (!apply(path)) return false;
        target.InsertSetting(path);
        return true;
    });
}

void SetOfSettingIds::PopulateVector(std::vector<SharedPtr<SettingIdWithContext>>& paths) const {
    paths.insert(paths.end(), begin(), end());
}
void SetOfSettingIds::PopulateVector(std::vector<SharedPtr<SettingIdWithContext const>>& paths) const {
    paths.insert(paths.end(), begin(), end());
}

bool SetOfSettingIds::EnsureParentListOfValuesHaveItemIds() {
    Paths completed;
    for (auto next = paths_.begin(); next != paths_.end();) {
        auto const path = next++;
        if ((*path)->GetElements().size() < 2) continue;  // there is no list on the way
        auto copy = (*path)->Clone();
        if (copy->EnsureParentListOfValuesHaveItemIds()) continue;
        // Collected apart, so that the loop doesn't meet completed paths again. If
        // "media-col/0/media-size" is a member already, merge keeps that one and the completed
        // double is dropped.
        completed.insert(std::move(copy));
        paths_.erase(path);
    }
    // Asked before merge, which takes the paths out of completed.
    bool const wereComplete = completed.empty();
    paths_.merge(completed);
    return wereComplete;
}

bool SettingIdWithContextIndexChanger::operator()(SharedPtr<SettingIdWithContext>& path) {
    // Works on a copy and replaces the handle only on success. With prefix "media-col" and new
    // number 5, "media-col/3/media-size" becomes "media-col/5/media-size".
    auto changed = path->Clone();
    if (prefix_) {
        bool startsWithPrefix = false;
        auto const position = changed->StartsWith(*prefix_, startsWithPrefix);
        if (!position || !changed->ChangeListOfValuesItemId(*position, newItem_)) return false;
    } else if (!changed->ChangeLastListOfValuesItemId(newItem_)) {
        return false;
    }
    path = std::move(changed);
    return true;
}

}  // namespace drv
