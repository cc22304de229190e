// Takes settings into a settings tree. Whoever reads them, from another tree, attribute bytes or a document,
// hands them over one by one, from the top level down:
//
//   SingleSettingsImportState import(tree, filter, {.action = E_ACTION_REPLACE});
//   import.ImportNewAttribute(MakeShared<FeatureId>(kCopies), std::make_unique<IntegerValue>(2));
//   if (import.OpenList(MakeShared<FeatureId>(kMediaCollection), AVTE_LISTOFATTRIBUTES, true)) {
//       ... its members ...
//       import.CloseList();
//   }
//   import.Finish();
//
// The data stands for all settings that the filter admits: in the end, those that it hasn't named become
// unspecified, and collections that a job begins without are gone when nothing is left in them. Changes are
// reported then, too. An import that an exception cuts short keeps what it has taken in, and clears and
// reports nothing.
#pragma once

#include <deque>
#include <optional>
#include <vector>

#include "datamodel/translators/importreport.h"
#include "datamodel/translators/memberpaths.h"

namespace drv {

struct ImportOptions {
    SourceOfTranslatorDataEnum source = E_INTERNAL_DATA_CURRENT_VERSION;
    ImportListOfValuesActionEnum action = E_ACTION_REPLACE;
    bool isLaidOver = false;  // only what is specified is taken in, and nothing is cleared
    // A capability that the data doesn't name leaves the tree in place of becoming unspecified: only then is
    // the one of a less specific place found. Collections stay as they are.
    bool areCapabilities = false;
};

class SingleSettingsImportState {
public:
    using IdHandle = Attribute::IdHandle;

    // Both must outlive the import.
    SingleSettingsImportState(Settings& settings, AttributeFilter const& filter, ImportOptions const& options)
        : SingleSettingsImportState(settings, filter, options, FeatureIdWithContext(),
                                    settings.GetListOfAttributes()) {}
    // Into one collection of the tree, to which the path leads.
    SingleSettingsImportState(Settings& settings, AttributeFilter const& filter, ImportOptions const& options,
                              SettingIdWithContext const& path, ListOfAttributes& collection);

    // What the filter refuses, or the setting can't hold, is passed over.
    void ImportNewAttribute(IdHandle const& id, std::unique_ptr<AttributeValue> value);
    // False: the list is passed over, with all that stands in it. Else its members come next.
    bool OpenList(IdHandle const& id, AttributeValueEnum syntax, bool isSpecified);
    void CloseList();
    void Finish() {
        Complete();
        Report();
    }
    // Apart, for data that fills several trees: observers then find all of them complete.
    void Complete();
    void Report() { report_.Send(lists_.front().isSpecified); }

    Settings& GetSettings() const noexcept { return settings_; }
    ImportReport& GetReport() noexcept { return report_; }
    SettingIdWithContext const& GetPath() const noexcept { return lists_.back().paths.GetList(); }

private:
    struct OpenedList {
        MemberPaths paths;
        ListValue* list;
        std::unique_ptr<AttributeValue> newList;  // moves into the tree when it is complete; else null
        bool wasSpecified;                        // before the import, with all lists above it
        bool isSpecified;
    };
    // Where an incoming setting goes in the open list.
    struct Place {
        SettingIdWithContext const* path;  // null when there is none for it
        Attribute* member;                 // null when it is new
    };

    // A member of a collection of the tree that the data has named.
    struct NamedSetting {
        Attribute const* setting;
        bool wasSpecified;
        bool operator<(NamedSetting const& other) const noexcept {
            return std::less<>()(setting, other.setting);
        }
    };

    // The collection in which others are cleared.
    struct Parent {
        bool wasSpecified;  // before the import, with all lists above it
        bool isSpecified;
        bool clearsValues;  // false: it was put aside, and keeps them for when it comes back
    };

    // A new list replaces the old one, so it needs all its items.
    bool IsPassedOver(bool isSpecified) const {
        return options_.isLaidOver && !isSpecified && !lists_.back().newList;
    }
    bool HasItemForAll(Attribute const* list) const;
    bool IsAdmitted(SettingIdWithContext const* path) const {
        return path && !filter_.IsKept(*path) &&
               (filter_.AdmitsAll() || filter_.IsSettingIncludedOnImport(*path));
    }
    Place FindPlace(IdHandle const& id, AttributeValueEnum type);
    bool CanHold(AttributeId const& id, Attribute const* member, AttributeValueEnum type) const;
    Attribute& AddMember(IdHandle const& id, std::unique_ptr<AttributeValue> value);
    void PutIntoTree(SettingIdWithContext const& path, std::unique_ptr<AttributeValue> list);
    NamedSetting const* FindNamedSetting(Attribute const& setting);  // or null
    // What the data hasn't named in a collection. Capabilities and collections answer whether they are gone.
    void ClearOthers(std::unique_ptr<SettingIdWithContext> path, ListValue& list, Parent const& parent);
    bool ClearCapability(SettingIdWithContext const& path, Attribute const& capability, Parent const& parent);
    bool ClearCollection(SettingIdWithContext const& path, Attribute& collection, NamedSetting const* named,
                         Parent const& parent);
    void ClearValue(SettingIdWithContext const& path, Attribute& setting, Parent const& parent);
    bool IsMadeByWriting(SettingIdWithContext const& collection) const;
    void CollectTimes(Attribute const& attribute);
    void SetTimeZones();

    Settings& settings_;
    AttributeFilter const& filter_;
    ImportOptions const options_;
    bool const areItemsMerged_;
    ImportReport report_;
    std::deque<OpenedList> lists_;     // outermost first
    std::vector<NamedSetting> named_;  // as they came
    std::size_t nextNamed_ = 0;
    std::vector<NamedSetting> sortedNamed_;
    std::vector<Attribute::ValueHandle> times_;
    std::optional<std::int32_t> timeZoneOffset_;
};

}  // namespace drv
