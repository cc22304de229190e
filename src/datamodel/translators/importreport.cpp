#include "datamodel/translators/importreport.h"

#include "datamodel/datamodeldll/settings/supportedfeaturenotificationmanager.h"
#include "datamodel/datamodeldll/settings/translatorupgradeservices.h"

namespace drv {

namespace {

FeatureIdSet Subtract(SharedFeatureIdSet const& from, SharedFeatureIdSet const& features) {
    FeatureIdSet rest;
    std::set_difference(from.GetFeatures().begin(), from.GetFeatures().end(), features.GetFeatures().begin(),
                        features.GetFeatures().end(), std::inserter(rest, rest.end()),
                        FeatureIdLessComparison());
    return rest;
}

}  // namespace

ImportReport::ImportReport(Settings& settings, AttributeFilter const& filter,
                           SourceOfTranslatorDataEnum source, SettingIdWithContext const& path,
                           ListOfAttributes const& collection)
    : settings_(settings),
      filter_(filter),
      path_(path.Clone()),
      collection_(collection),
      isReporting_(settings.IsChangeReportingEnabled()),
      tellsOnlyOfLists_(!settings.IsNotificationEnabled()),
      isUpgraded_(source == E_EXTERNAL_DATA_MAY_BE_OLD_VERSION && settings.GetTranslatorUpgradeServices() &&
                  settings.GetTranslatorUpgradeServices()->HasObservers()) {
    if (settings.GetListOfFeaturesNotifier()) CollectFeatureLists(path, collection, featuresBefore_);
    settings.GetFeatureListCache().RemoveEntriesFrom(path);
    if (auto* const manager = settings.GetSupportedFeatureNotificationManager())
        manager->SetupBeforeTranslatorImport(settings, filter);
}

ImportReport::~ImportReport() {
    auto* const manager = settings_.GetSupportedFeatureNotificationManager();
    if (!manager) return;
    try {
        manager->CleanUpAfterTranslatorImport(settings_, filter_);
    } catch (...) {
        // Another exception may be on its way. The manager then takes later changes for those of an import.
    }
}

// With a manager of supported features, that one tells which of the specified settings count.
void ImportReport::AddChange(SettingIdWithContext const& path, bool wasSpecified, bool isSpecified) {
    bool const hasBecomeUnspecified = wasSpecified && !isSpecified;
    if (hasBecomeUnspecified || !settings_.GetSupportedFeatureNotificationManager())
        Add(FEAT_CHANGE_VALUE_CHANGED, path);
}

void ImportReport::AddSpecifiedParent(SettingIdWithContext const& path) {
    Add(FEAT_CHANGE_PARENT_SPECIFIED_OR_CREATED, path);
}

void ImportReport::AddSwitchedCollection(SettingIdWithContext const& path, Attribute::ValueHandle collection,
                                         bool isSpecified) {
    if (isReporting_)
        switchedCollections_.push_back(
            {path.GetWithoutVraxContextSettings(), std::move(collection), isSpecified});
}

// A context companion counts as its parent setting.
void ImportReport::Add(FeatureChangeEnum kind, SettingIdWithContext const& path) {
    if (!isReporting_) return;
    if (path.ContainsVraxContextSettings())
        changes_[kind].InsertSetting(path.GetWithoutVraxContextSettings());
    else if (!tellsOnlyOfLists_ || path.IsListOfValuesOfListOfAttributes())
        changes_[kind].InsertSetting(path);
}

void ImportReport::AddNewSetting(SettingIdWithContext const& path, AttributeValue const& value) {
    if (!isReporting_) return;
    AddChange(path, false, true);
    if (!value.IsList()) return;
    if (value.IsSpecified()) AddSpecifiedParent(path);
    ListValue const& list = value.GetListValue();
    bool const isListOfValues = value.GetAttributeValueType() == AVTE_LISTOFVALUES;
    for (std::size_t i = 0; i < list.GetSize(); ++i) {
        Attribute const& member = *list.GetAttribute(i);
        bool const isPlain = !member.GetAttributeValuePtr()->IsList();
        if (isListOfValues && isPlain) break;  // the list tells of them
        if (tellsOnlyOfLists_ && isPlain) continue;
        AddNewSetting(*settings_.CreateChildSettingId(path, *member.GetAttributeIdPtr(), false),
                      *member.GetAttributeValuePtr());
    }
}

void ImportReport::AddImportedValue(SettingIdWithContext const& path, AttributeValue const& value) {
    AddNewSetting(path, value);
    AddImportedSetting(path);
    if (isUpgraded_ && value.IsList()) settings_.CollectSettingIds(path, value.GetListValue(), imported_);
}

void ImportReport::AddEmptiedList(SettingIdWithContext const& path, std::size_t sizeBefore) {
    if (isReporting_ && sizeBefore > 0) emptiedLists_.push_back({path.Clone(), sizeBefore});
}

void ImportReport::Send(bool isCollectionSpecified) {
    FirstException failure;
    if (settings_.GetListOfFeaturesNotifier()) AddFeatureListChanges(failure);
    if (isReporting_ && settings_.GetSupportedFeatureNotificationManager())
        AddSupportedMembers(*path_, collection_, isCollectionSpecified);
    for (auto const& [path, collection, isSpecified] : switchedCollections_)
        settings_.CollectMembers(*path, collection->GetListValue(), isSpecified,
                                 changes_[FEAT_CHANGE_VALUE_CHANGED],
                                 changes_[FEAT_CHANGE_PARENT_SPECIFIED_OR_CREATED]);
    MassSet reports(settings_);
    for (EmptiedList const& list : emptiedLists_)
        settings_.ReportAllListItemsDeleted(*list.path, list.sizeBefore);
    for (auto const kind :
         {FEAT_CHANGE_VALUE_CHANGED, FEAT_CHANGE_PARENT_SPECIFIED_OR_CREATED, FEAT_CHANGE_SUPPORTED_CHANGED,
          FEAT_CHANGE_REQUIRED_CHANGED, FEAT_CHANGE_USER_DEFINABLE_CHANGED})
        settings_.ReportChangesForSettings(std::move(changes_[kind]), kind);
    failure.Try([&] { reports.Close(); });
    if (!imported_.IsEmpty()) {
        TranslatorUpgradeServices& upgrades = *settings_.GetTranslatorUpgradeServices();
        std::vector<SharedPtr<SettingIdWithContext>> imported;
        imported_.PopulateVector(imported);
        failure.Try([&] { upgrades.AddUpgradeNotification(settings_.GetSettingsInstanceId(), imported); });
        failure.Try([&] { upgrades.NotifyUpgradeObservers(); });
    }
    failure.Close();
}

void ImportReport::AddSupportedMembers(SettingIdWithContext const& path, ListValue const& list,
                                       bool isSpecified) {
    settings_.GetSupportedFeatureNotificationManager()->ProcessNewlyCreatedOrSpecifiedManagedParent(
        path, isSpecified, list, filter_, changes_[FEAT_CHANGE_VALUE_CHANGED],
        tellsOnlyOfLists_ ? SupportedFeatureNotificationManager::kListsOfCollections
                          : SupportedFeatureNotificationManager::kAllMembers);
    for (std::size_t i = 0; i < list.GetSize(); ++i) {
        Attribute const& member = *list.GetAttribute(i);
        AttributeValue const& value = *member.GetAttributeValuePtr();
        if (!value.IsList()) continue;
        auto const memberPath = settings_.CreateChildSettingId(path, *member.GetAttributeIdPtr(), false);
        if (filter_.AdmitsAll() || filter_.IsSettingIncludedOnImport(*memberPath))
            AddSupportedMembers(*memberPath, value.GetListValue(), isSpecified && value.IsSpecified());
    }
}

// Whoever observes the members that come and go hears of them at once, and may fail.
void ImportReport::AddFeatureListChanges(FirstException& failure) {
    FeatureLists features;
    CollectFeatureLists(*path_, collection_, features);
    for (auto const& list : featuresBefore_) features.try_emplace(list.first);  // those that have gone
    for (auto const& [capability, now] : features) {
        SharedFeatureIdSet const& before = featuresBefore_[capability];
        failure.Try([&] {
            settings_.GetListOfFeaturesNotifier()->CollectListOfFeaturesChanges(
                *capability, Subtract(now, before), Subtract(before, now), changes_, false);
        });
    }
}

void ImportReport::CollectFeatureLists(SettingIdWithContext const& path, ListValue const& list,
                                       FeatureLists& found) const {
    for (std::size_t i = 0; i < list.GetSize(); ++i) {
        Attribute const& member = *list.GetAttribute(i);
        if (!member.GetAttributeValuePtr()->IsList()) continue;
        ListValue const& members = member.GetAttributeValuePtr()->GetListValue();
        SharedPtr<SettingIdWithContext> const memberPath =
            settings_.CreateChildSettingId(path, *member.GetAttributeIdPtr(), false);
        if (Settings::IsListOfFeaturesCapability(*memberPath))
            found[memberPath] = settings_.GetFeatureListCache().GetOrComputeSupportedFeatures(
                settings_, *memberPath, &static_cast<ListOfValues const&>(members));
        else
            CollectFeatureLists(*memberPath, members, found);
    }
}

}  // namespace drv
