// The one way in which everything outside the data model reads and changes settings: handles on single
// settings, changes that are delivered together, undo, validation, observers. A host has it from its data
// model, which implements it and outlives whatever comes from it. All calls come on the model's thread.
#pragma once

#include <memory>
#include <vector>

#include "datamodel/attributes/datamodelids.h"
#include "utilities/massset.h"

namespace drv {

class AttributeBytesListTranslator;
class AttributeFilter;
class BooleanFeatureRef;
class BytesFeatureRef;
class CbrServices;
class DateTimeFeatureRef;
class DimensionFeatureRef;
class EventId;
class EventNotification;
class FeatureChangeId;
class FeatureId;
class FeatureIdWithContext;
class FeatureRef;
class IObserver;
class IStateInfoManager;
class IntegerFeatureRef;
class KpifTranslator;
class ListOfFeaturesRef;
class ListOfValuesRef;
class NamedPaperServices;
class OptionFeatureRef;
class RangeFeatureRef;
class RangeOfDimensionFeatureRef;
class ResolutionFeatureRef;
class SetOfSettingIds;
class SettingIdWithContext;
class SettingsInstanceId;
class SpecialPagesServices;
class StringFeatureRef;
class TransactionRef;
class TranslatorUpgradeServices;
class ValueId;

// What validation does for the required members of a collection.
enum EnforceRequiredFeaturesEnum : std::int32_t {
    ENFORCE_REQUIRED_FEATURES_NOT = 1,
    ENFORCE_REQUIRED_FEATURES_AT_ONCE = 2,
    ENFORCE_REQUIRED_FEATURES_BY_NOTIFICATION = 3,  // the handler completes the collection when it is told
};

// For those who want to hear of events and of changed settings.
class DataModelObserverInterfaces : public IMassSets {
public:
    virtual ~DataModelObserverInterfaces() = default;

    virtual void RegisterObserver(IObserver& observer, EventId const& event, unsigned priority) = 0;
    // The path may hold wildcards, as may the settings and the change. Without a change, all but the making
    // and specifying of parents count.
    virtual void RegisterObserver(IObserver& observer, SettingsInstanceId const& settings,
                                  SettingIdWithContext const& path, FeatureChangeId const& change,
                                  unsigned priority) = 0;
    virtual void RegisterObserver(IObserver& observer, SettingsInstanceId const& settings,
                                  SettingIdWithContext const& path, unsigned priority) = 0;
    // These name exactly what was registered.
    virtual void UnregisterObserver(IObserver& observer, EventId const& event, unsigned priority) = 0;
    virtual void UnregisterObserver(IObserver& observer, SettingsInstanceId const& settings,
                                    SettingIdWithContext const& path, FeatureChangeId const& change,
                                    unsigned priority) = 0;
    virtual void UnregisterObserver(IObserver& observer, SettingsInstanceId const& settings,
                                    SettingIdWithContext const& path, unsigned priority) = 0;
    virtual void ProcessEvent(EventNotification const& event) = 0;  // tells its observers now

    // Observers of imported settings, which other versions may have written.
    virtual void RegisterUpgradeObserver(IObserver& observer, SettingsInstanceId const& settings,
                                         SettingIdWithContext const& setting, unsigned priority) = 0;
    virtual void UnregisterUpgradeObserver(IObserver& observer, SettingsInstanceId const& settings,
                                           SettingIdWithContext const& setting, unsigned priority) = 0;
    virtual void RegisterForUpgradeEvent(IObserver& observer, unsigned priority) = 0;
    virtual void UnregisterForUpgradeEvent(IObserver& observer, unsigned priority) = 0;
};

class FeatureServices : public DataModelObserverInterfaces {
public:
    // Handles on the current settings. The typed ones throw ExceptionFeatureIsOfADifferentType for settings
    // of another kind; a list feature without item stands for its first item, except with GetListOfValues.
    // Settings of the job's paper are also found without the collection in which they stand.
    virtual ListOfFeaturesRef GetFeatures() = 0;  // the whole job
    virtual ListOfFeaturesRef GetFeatures(FeatureId const& collection) = 0;
    virtual std::unique_ptr<FeatureRef> GetFeature(FeatureIdWithContext const& path) = 0;  // of its own kind
    virtual ListOfFeaturesRef GetListOfFeatures(FeatureIdWithContext const& path) = 0;
    virtual ListOfValuesRef GetListOfValues(FeatureIdWithContext const& path) = 0;
    virtual BooleanFeatureRef GetBooleanFeature(FeatureIdWithContext const& path) = 0;
    virtual IntegerFeatureRef GetIntegerFeature(FeatureIdWithContext const& path) = 0;
    virtual DimensionFeatureRef GetDimensionFeature(FeatureIdWithContext const& path) = 0;
    virtual OptionFeatureRef GetOptionFeature(FeatureIdWithContext const& path) = 0;
    virtual RangeFeatureRef GetRangeFeature(FeatureIdWithContext const& path) = 0;
    virtual RangeOfDimensionFeatureRef GetRangeOfDimensionFeature(FeatureIdWithContext const& path) = 0;
    virtual ResolutionFeatureRef GetResolutionFeature(FeatureIdWithContext const& path) = 0;
    virtual BytesFeatureRef GetBytesFeature(FeatureIdWithContext const& path) = 0;
    virtual DateTimeFeatureRef GetDateTimeFeature(FeatureIdWithContext const& path) = 0;
    virtual StringFeatureRef GetStringFeature(FeatureIdWithContext const& path) = 0;

    virtual bool IsFeatureSupported(FeatureIdWithContext const& path) = 0;
    // The places in which the feature exists now; replaces what is in the vector.
    virtual void GetAllContextsForFeature(FeatureId const& feature,
                                          std::vector<FeatureIdWithContext>& contexts) = 0;
    // The path under which the default of a setting in a list is stored.
    virtual std::unique_ptr<FeatureIdWithContext> GetAppropriateFeatureForDefaults(
        FeatureIdWithContext const& path) const = 0;
    virtual DataModelModeEnum GetDataModelMode() const = 0;
    virtual IStateInfoManager const* GetStateInfoManagerPtr() const = 0;  // null without constraints

    virtual void SetToDefaultValues(SetOfSettingIds const& settings, FeaturesParticipatingInFormatEnum set,
                                    IncludeOrExcludeContextsEnum contexts,
                                    IncludeOrExcludeFeaturesEnum features) = 0;
    // What this corrects belongs to the user's last change: one undo takes back both.
    virtual void ExecuteCapabilitiesValidationOnCurrentSettings(EnforceRequiredFeaturesEnum enforcement) = 0;
    virtual void ExecuteCapabilitiesValidationOnDefaults(EnforceRequiredFeaturesEnum enforcement) = 0;
    virtual void ClearPrevious() = 0;  // forgets the user's values from before constraints changed them
    // From now on, what rules out the first setting's value also rules out the second one's.
    virtual void AddOptionConstrAlias(FeatureIdWithContext const& path, ValueId const& value,
                                      FeatureIdWithContext const& aliasPath, ValueId const& aliasValue) = 0;

    // Undo. Every change through a handle opens a transaction, or joins the one that is open. So does a mass
    // set, which closes it when observers have been told.
    virtual void RecordTransactions() = 0;
    virtual bool CanUndo() = 0;
    virtual TransactionRef GetOpenTransactionRef() = 0;
    virtual TransactionRef GetOpenGroupTransactionRef() = 0;
    // For what the printer reports, and what else no user takes back. Undo leaves it, also inside a
    // transaction of the user. Only print settings that he has changed, too, get back the values that they
    // had before he did.
    virtual TransactionRef GetOpenDeviceTransactionRef() = 0;
    virtual void UndoLastTransaction() = 0;

    // The current settings, or the defaults in use, as attribute bytes.
    virtual std::unique_ptr<AttributeBytesListTranslator> GetAttributeBytesListTranslator(
        std::unique_ptr<AttributeFilter> filter) = 0;
    virtual std::unique_ptr<AttributeBytesListTranslator> GetAttributeBytesListTranslator(
        FeaturesParticipatingInFormatEnum set, IncludeOrExcludeContextsEnum contexts,
        IncludeOrExcludeFeaturesEnum features) = 0;
    virtual std::unique_ptr<AttributeBytesListTranslator> GetAttributeBytesListTranslatorForDefaults(
        FeaturesParticipatingInFormatEnum set) = 0;

    // The current settings as a job ticket, for the printer or for a file.
    virtual std::unique_ptr<KpifTranslator> GetKpifTranslator(std::unique_ptr<AttributeFilter> filter) = 0;
    virtual std::unique_ptr<KpifTranslator> GetKpifTranslator(FeaturesParticipatingInFormatEnum set) = 0;

    virtual SpecialPagesServices& GetSpecialPagesServices() = 0;  // of the current settings
    virtual NamedPaperServices& GetNamedPaperServices() = 0;
    virtual CbrServices& GetCbrServices() = 0;  // what the user may not print
    virtual TranslatorUpgradeServices& GetUpgradeServicesRef() = 0;
};

}  // namespace drv
