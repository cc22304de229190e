// What an import has changed in a settings tree. Observers hear of it when the import is complete.
#pragma once

#include "datamodel/datamodeldll/settings/settings.h"
#include "datamodel/translators/filters/attributefilter.h"

namespace drv {

class ImportReport {
public:
    // Begins the import for those who must know of it; the destructor ends it. `path` leads to the collection
    // that takes in settings.
    ImportReport(Settings& settings, AttributeFilter const& filter, SourceOfTranslatorDataEnum source,
                 SettingIdWithContext const& path, ListOfAttributes const& collection);
    ~ImportReport();
    ImportReport(ImportReport const&) = delete;
    ImportReport& operator=(ImportReport const&) = delete;

    // For those who upgrade what another version has written.
    void AddImportedSetting(SettingIdWithContext const& path) {
        if (isUpgraded_) imported_.InsertSetting(path);
    }
    // Whether a setting was specified and is it now takes the lists above into account.
    void AddChange(SettingIdWithContext const& path, bool wasSpecified, bool isSpecified);
    void AddSpecifiedParent(SettingIdWithContext const& path);
    // Has become specified, or unspecified, with what stands in it when the import is complete.
    void AddSwitchedCollection(SettingIdWithContext const& path, Attribute::ValueHandle collection,
                               bool isSpecified);
    void AddNewSetting(SettingIdWithContext const& path, AttributeValue const& value);  // with all in it
    // A list of values that the data has brought, or one of its items, where it stands now.
    void AddImportedValue(SettingIdWithContext const& path, AttributeValue const& value);
    void AddEmptiedList(SettingIdWithContext const& path, std::size_t sizeBefore);
    void Send(bool isCollectionSpecified);

private:
    using FeatureLists =
        std::map<SharedPtr<SettingIdWithContext>, SharedFeatureIdSet, SettingIdWithContextLessComparison>;
    struct EmptiedList {
        std::unique_ptr<SettingIdWithContext> path;
        std::size_t sizeBefore;
    };

    struct SwitchedCollection {
        std::unique_ptr<SettingIdWithContext> path;
        Attribute::ValueHandle collection;  // which may have left the tree
        bool isSpecified;
    };

    void Add(FeatureChangeEnum kind, SettingIdWithContext const& path);
    void AddSupportedMembers(SettingIdWithContext const& path, ListValue const& list, bool isSpecified);
    void AddFeatureListChanges(FirstException& failure);
    void CollectFeatureLists(SettingIdWithContext const& path, ListValue const& list,
                             FeatureLists& found) const;

    Settings& settings_;
    AttributeFilter const& filter_;
    std::unique_ptr<SettingIdWithContext> const path_;
    ListOfAttributes const& collection_;
    bool const isReporting_;
    bool const tellsOnlyOfLists_;  // of lists of collections: the tree's other notifications are suspended
    bool const isUpgraded_;
    SetOfSettingIds imported_;
    std::vector<EmptiedList> emptiedLists_;
    std::vector<SwitchedCollection> switchedCollections_;
    IListOfFeaturesNotifier::Changes changes_;
    FeatureLists featuresBefore_;  // in a tree that tells when lists of features change
};

}  // namespace drv
