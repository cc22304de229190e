#include "datamodel/datamodeldll/settings/supportedfeaturenotificationmanager.h"

#include "datamodel/notifications/notificationbundle.h"
#include "datamodel/translators/filters/featuresetfilters.h"

namespace drv {

namespace {

// The path with each number that an item of the list has.
void InsertForEachItem(SharedPtr<SettingIdWithContext> const& path, SettingIdWithContext const& list,
                       std::size_t numberOfItems, SetOfSettingIds& paths) {
    for (std::uint32_t index = 0; index < numberOfItems; ++index) {
        SharedPtr<SettingIdWithContext> inItem = path;
        SettingIdWithContextIndexChanger(list, index)(inItem);
        paths.InsertSetting(inItem);
    }
}

// One path for each item that the tree has in the lists of collections on the way.
SetOfSettingIds GetInAllListItems(Settings const& settings, SetOfSettingIds const& paths,
                                  unsigned numberOfLists) {
    SetOfSettingIds current = paths;
    current.EnsureParentListOfValuesHaveItemIds();
    for (unsigned i = 0; i < numberOfLists; ++i) {
        SetOfSettingIds inItems;
        for (auto const& path : current) {
            FeatureIdWithContext list, rest;
            SharedPtr<ListOfValuesItemId> item;
            path->SplitAtListOfValuesOfListOfAttributes(i, list, rest, item);
            InsertForEachItem(path, list, settings.GetNumberOfListItems(list), inItems);
        }
        current = std::move(inItems);
    }
    return current;
}

}  // namespace

SupportedFeatureNotificationManager::SupportedFeatureNotificationManager(
    Settings& currentSettings, IDefaultSettings& defaultSettings, ISupportedFeatures& capabilities,
    FeatureChangeObserverManager& changes, FeaturePolicies const& policies)
    : currentSettings_(currentSettings),
      defaultSettings_(defaultSettings),
      capabilities_(capabilities),
      changes_(changes),
      policies_(policies) {}

Settings* SupportedFeatureNotificationManager::FindSettings(SettingsInstanceId const& settings) const {
    switch (settings.GetSettingsEnum()) {
        case SETTINGS_CURRENT:
            return &currentSettings_;
        case SETTINGS_DEFAULT:
            return &defaultSettings_.GetSettings(DEFAULT_SETTINGS_ACTIVE);
        default:
            return nullptr;
    }
}

void SupportedFeatureNotificationManager::Initialize(SettingsInstanceId const& settings) {
    capabilities_.SetSupportedFeatureNotificationManager(this);
    managed_.insert(settings);
}

void SupportedFeatureNotificationManager::AttachToSettings(SettingsInstanceId const& settings) {
    if (Settings* const tree = FindSettings(settings)) tree->SetSupportedFeatureNotificationManager(this);
}

void SupportedFeatureNotificationManager::InitializeSupportedFeatures(SettingsInstanceId const& settings) {
    Settings* const tree = FindSettings(settings);
    if (!tree) return;
    SetOfSettingIds missing;
    CollectMissingMembers(*tree, FeatureIdWithContext(), tree->GetListOfAttributes(), missing);
    tree->ReportChangesForSettings(missing, FEAT_CHANGE_VALUE_CHANGED);
}

// What the collections could hold and don't. Nothing counts below a list that isn't specified.
void SupportedFeatureNotificationManager::CollectMissingMembers(Settings const& settings,
                                                                SettingIdWithContext const& path,
                                                                ListValue const& list,
                                                                SetOfSettingIds& missing) const {
    if (list.GetAttributeValueType() == AVTE_LISTOFATTRIBUTES) {
        SetOfSettingIds members;
        AddSupportedMembers(path, members);
        for (auto const& member : members)
            if (!list.GetAttribute(member->GetSetting())) missing.InsertSetting(member);
    }
    if (!list.IsSpecified()) return;
    for (std::size_t i = 0; i < list.GetSize(); ++i) {
        Attribute const& member = *list.GetAttribute(i);
        AttributeValue const& value = *member.GetAttributeValuePtr();
        if (!value.IsList() || !value.IsSpecified()) continue;
        auto const memberPath = settings.CreateChildSettingId(path, *member.GetAttributeIdPtr(), false);
        if (!memberPath->ContainsVraxContextSettings())
            CollectMissingMembers(settings, *memberPath, value.GetListValue(), missing);
    }
}

void SupportedFeatureNotificationManager::AddSupportedMembers(SettingIdWithContext const& collection,
                                                              SetOfSettingIds& members,
                                                              MembersEnum which) const {
    auto const supported = capabilities_.GetSupportedFeatureSets(collection);
    for (std::size_t i = 0; i < supported.GetNumSharedFeatureIdSets(); ++i)
        for (auto const& feature : supported.GetSharedFeatureIdSetRef(i).GetFeatures()) {
            if (which == kListsOfCollections && !feature->IsListOfValuesOfListOfAttributes()) continue;
            auto member = collection.Clone();
            member->PushSetting(*feature);
            members.InsertSetting(std::move(member));
        }
}

void SupportedFeatureNotificationManager::SupportedFeaturesHaveChanged(SettingIdWithContext const& parent,
                                                                       SetOfSettingIds const& added,
                                                                       SetOfSettingIds const& removed) {
    ExecutionContextLifetime const context(
        {31637, "SupportedFeatureNotificationManager::SupportedFeaturesHaveChanged"});
    unsigned const numberOfLists = parent.GetNumberOfListOfValuesOfListOfAttributes();
    FirstException failure;
    for (SettingsInstanceId const& instance : managed_) {
        Settings* const settings = FindSettings(instance);
        if (!settings || !settings->IsNotificationEnabled()) continue;
        if (!parent.IsFeatJob() && !settings->IsSpecified(parent)) continue;
        settings->RevokeNotificationsForDeletedSettings(GetInAllListItems(*settings, removed, numberOfLists),
                                                        FEAT_CHANGE_VALUE_CHANGED);
        failure.Try(
            [&] { settings->ReportChangesForSettings(GetInAllListItems(*settings, added, numberOfLists)); });
    }
    failure.Close();
}

void SupportedFeatureNotificationManager::SetupBeforeTranslatorImport(SettingsContext const& settings,
                                                                      AttributeFilter const& filter) {
    if (filter.AdmitsAll() || imports_[settings.GetSettingsInstanceId()]++ > 0) return;
    changes_.RegisterObserver(*this, settings.GetSettingsInstanceId(), FeatureIdWithContext(kAnyFeature),
                              FEAT_CHANGE_PARENT_SPECIFIED_OR_CREATED,
                              OBSERVER_PRIORITY_IMPORT_SETTINGS_NOTIFY_SECOND_PASS);
}

void SupportedFeatureNotificationManager::CleanUpAfterTranslatorImport(SettingsContext const& settings,
                                                                       AttributeFilter const& filter) {
    if (filter.AdmitsAll() || --imports_[settings.GetSettingsInstanceId()] > 0) return;
    changes_.UnregisterObserver(*this, settings.GetSettingsInstanceId(), FeatureIdWithContext(kAnyFeature),
                                FEAT_CHANGE_PARENT_SPECIFIED_OR_CREATED,
                                OBSERVER_PRIORITY_IMPORT_SETTINGS_NOTIFY_SECOND_PASS);
}

void SupportedFeatureNotificationManager::ProcessNotification(INotification const& notification, unsigned) {
    auto const* const bundle = dynamic_cast<NotificationBundle const*>(&notification);
    if (!bundle) return;
    std::map<SettingsInstanceId, SetOfSettingIds> parents;
    for (auto next = bundle->GetIterator(); next.MoreNotifications();) {
        auto const* const change = dynamic_cast<FeatureChangeNotification const*>(&next.GetNext());
        if (!change) continue;
        SettingIdWithContext const& path = change->GetSettingIdWithContext();
        if (!policies_.IsManagedParent(path)) continue;
        SharedPtr<ListOfValuesItemId> item;
        parents[change->GetSettingsInstanceId()].InsertSetting(path.GetWithoutLeafListOfValuesItemId(item));
    }
    for (auto& [settings, paths] : parents) {
        paths.EnsureParentListOfValuesHaveItemIds();
        ProcessNotificationsForNewlyCreatedOrSpecifiedManagedParents(settings, paths);
    }
}

void SupportedFeatureNotificationManager::ProcessNotificationsForNewlyCreatedOrSpecifiedManagedParents(
    SettingsInstanceId const& instance, SetOfSettingIds const& parents) {
    ExecutionContextLifetime const context({31639,
                                            "SupportedFeatureNotificationManager::"
                                            "ProcessNotificationsForNewlyCreatedOrSpecifiedManagedParents"});
    Settings* const settings = FindSettings(instance);
    if (!settings) return;
    AllFeaturesAttributeFilter const filter(policies_, settings->GetContextFilter(),
                                            AttributeFilter::kAllValues);
    SetOfSettingIds members;
    for (auto const& parent : parents)
        if (ListValue const* const list = settings->FindListValue(*parent))
            ProcessNewlyCreatedOrSpecifiedManagedParent(*parent, settings->IsSpecified(*parent), *list,
                                                        filter, members);
    if (settings->IsNotificationEnabled())
        settings->ReportChangesForSettings(members, FEAT_CHANGE_VALUE_CHANGED);
}

void SupportedFeatureNotificationManager::ProcessNewlyCreatedOrSpecifiedManagedParent(
    SettingIdWithContext const& parent, bool isSpecified, ListValue const& list,
    AttributeFilter const& filter, SetOfSettingIds& members, MembersEnum which) const {
    if (!isSpecified || parent.GetKind() != AttributeId::kFeature || !policies_.IsContextParent(parent) ||
        !capabilities_.IsFeatureSupported(parent))
        return;
    bool const isList = list.GetAttributeValueType() == AVTE_LISTOFVALUES;
    SharedPtr<SettingIdWithContext> const collection = parent.Clone();
    if (isList) collection->PushListOfValuesItemId(ListOfValuesItemId(0));
    SetOfSettingIds supported;
    AddSupportedMembers(*collection, supported, which);

    if (isList && which == kAllMembers) InsertForEachItem(collection, parent, list.GetSize(), members);
    for (auto const& member : supported) {
        if (!filter.AdmitsAll() && !filter.IsSettingIncludedOnImport(*member)) continue;
        if (isList)
            InsertForEachItem(member, parent, list.GetSize(), members);
        else
            members.InsertSetting(member);
    }
}

}  // namespace drv
