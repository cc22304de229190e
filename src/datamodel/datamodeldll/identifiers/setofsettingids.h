// Sets of settings: what an import changed, what is still to be notified, what was deleted. Members are
// shared paths in path order. A path must not change while it is in a set, so whatever changes members takes
// them out first and leaves paths alone that others hold.
#pragma once

#include <set>

#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"

namespace drv {

// What is to be done with each member. Subclasses override the one operation that they are made for.
class SettingIdWithContextOperator {
public:
    virtual ~SettingIdWithContextOperator() = default;
    // May put another path into the handle. What true means, the caller says.
    virtual bool operator()(SharedPtr<SettingIdWithContext>&) { return false; }
    virtual void operator()(SharedPtr<SettingIdWithContext> const&) const {}
};

// Orders paths and handles on them, so that a set can be asked for a path as it stands.
struct SettingIdWithContextLessComparison {
    using is_transparent = void;

    template <class Left, class Right>
    bool operator()(Left const& left, Right const& right) const {
        return Path(left).LessThan(Path(right));
    }

private:
    static SettingIdWithContext const& Path(SettingIdWithContext const& path) { return path; }
    static SettingIdWithContext const& Path(SharedPtr<SettingIdWithContext> const& path) { return *path; }
};

class SetOfSettingIds final : public Pooled<PoolId::kSetOfSettingIds> {
public:
    using Paths = std::set<SharedPtr<SettingIdWithContext>, SettingIdWithContextLessComparison>;

    SetOfSettingIds() = default;
    SetOfSettingIds(SetOfSettingIds const& other) { InsertCopyOfSettings(other); }  // copies the paths too
    SetOfSettingIds(SetOfSettingIds&&) = default;
    SetOfSettingIds& operator=(SetOfSettingIds const& other) {
        if (this != &other) *this = SetOfSettingIds(other);
        return *this;
    }
    SetOfSettingIds& operator=(SetOfSettingIds&&) = default;

    bool IsEmpty() const noexcept { return paths_.empty(); }
    std::size_t GetSize() const noexcept { return paths_.size(); }
    bool Contains(SettingIdWithContext const& path) const { return paths_.find(path) != paths_.end(); }
    Paths::const_iterator begin() const noexcept { return paths_.begin(); }
    Paths::const_iterator end() const noexcept { return paths_.end(); }

    // An equal member stays as it is. Answers the member.
    SharedPtr<SettingIdWithContext> const& InsertSetting(SharedPtr<SettingIdWithContext> const& path) {
        return *paths_.insert(path).first;
    }
    void InsertSetting(SettingIdWithContext const& path);  // a copy
    // A list has changed, too, when it gets an item or when a plain item changes.
    void InsertSettingWithList(SettingIdWithContext const& item);
    void InsertSettings(SetOfSettingIds const& other);
    // Takes it out of the other set, which must have one. Answers as above.
    SharedPtr<SettingIdWithContext> const& InsertFirstSettingOf(SetOfSettingIds& other) {
        return *paths_.insert(paths_.end(), other.paths_.extract(other.paths_.begin()));
    }
    void InsertCopyOfSettings(SetOfSettingIds const& other);
    // Afterwards both sets share one object for each path of the other set.
    void InsertSettingsAndSyncSource(SetOfSettingIds& other);

    bool RemoveSetting(SettingIdWithContext const& path);  // whether there was one
    void RemoveEachThatContainsWildcards();
    void RemoveSettingsIfInThisSet(SetOfSettingIds const& other);
    void RemoveUnsharedIds();  // those that nobody else holds

    void ForEach(SettingIdWithContextOperator const& apply) const;
    // Removes those that it answers true for: of all settings, or of one setting and those below it.
    void ForEachConditionallyRemove(SettingIdWithContextOperator& apply);
    void ForEachConditionallyRemove(SettingIdWithContextOperator& apply, SettingIdWithContext const& below);
    // Moves those that it answers true for, with the path that it put into the handle.
    void ForEach(SettingIdWithContextOperator& apply, SetOfSettingIds& target);

    void PopulateVector(std::vector<SharedPtr<SettingIdWithContext>>& paths) const;
    void PopulateVector(std::vector<SharedPtr<SettingIdWithContext const>>& paths) const;

    // Puts item 0 behind every list on the way that lacks an item. True when no path lacked one.
    bool EnsureParentListOfValuesHaveItemIds();

private:
    Paths paths_;
};

// Gives a list item in the paths of a set another number: the item behind the prefix, or the last one.
class SettingIdWithContextIndexChanger final : public SettingIdWithContextOperator {
public:
    explicit SettingIdWithContextIndexChanger(std::uint32_t newIndex) : newItem_(newIndex) {}
    SettingIdWithContextIndexChanger(SettingIdWithContext const& prefix, std::uint32_t newIndex)
        : prefix_(prefix.Clone()), newItem_(newIndex) {}

    using SettingIdWithContextOperator::operator();
    bool operator()(SharedPtr<SettingIdWithContext>& path) override;  // false when there is no such item

private:
    std::unique_ptr<SettingIdWithContext> prefix_;
    ListOfValuesItemId newItem_;
};

}  // namespace drv
