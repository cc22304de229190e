#include "datamodel/handlers/customsizeeventhandler.h"

#include "base/exception.h"
#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/datamodeldll/services/hostservices.h"
#include "datamodel/handlers/customsizefields.h"
#include "datamodel/notifications/notificationbundle.h"
#include "datamodel/transactions/transactionmanager.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kPadPrinting = FeatureNamed("pad-printing");

bool IsCustom(PageSizeDictionaryEntry const& size) {
    return size.GetType() == PAGE_SIZE_TYPE_KELVO_CUSTOM || size.GetType() == PAGE_SIZE_TYPE_TRANSIENT ||
           size.GetValueId().GetValueEnum() == kUnnamedSize;
}

// The collection whose fields describe the size for that option: the job's own, or that of a special page.
FeatureIdWithContext GetEditContext(FeatureIdWithContext const& option) {
    std::vector<FeatureIdWithContext> components;
    option.GetComponents(components);
    if (components.size() < 2) return {};  // an option of the job itself
    FeatureIdWithContext context = components.front();
    switch (context.GetFeatureId().GetFeatureEnum()) {
        case kMediaCollection:
        case kEffectiveCol:
        case FeatureNamed("kdrv-application-col"):
            return {};
        case kPadPrinting:
            return context.PushFeature(components[1].GetFeatureId());
        default:
            return context;
    }
}

// A dialog may outlive the insert or exception page for which it was opened.
bool IsInMissingListItem(FeatureServices& services, FeatureIdWithContext const& option) {
    std::vector<FeatureIdWithContext> components;
    option.GetComponents(components);
    FeatureIdWithContext path;
    for (FeatureIdWithContext const& component : components) {
        path.PushFeature(component.GetFeatureId());
        if (!component.NamesListItem()) continue;
        std::uint32_t const index = GetItemIndex(component);
        if (index >= services.GetListOfValues(path).GetNumItems()) return true;
        path.PushListOfValuesItemId(ListOfValuesItemId(index));
    }
    return false;
}

}  // namespace

void CustomSizeEventHandler::RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) {
    if (!host_) return;
    for (EventEnum const event :
         {EVENT_DRIVER_UI_CUSTOM_SIZE_ADD_INIT, EVENT_DRIVER_UI_CUSTOM_SIZE_EDIT_INIT,
          EVENT_DRIVER_UI_CUSTOM_SIZE_SAVE_NEW, EVENT_DRIVER_UI_CUSTOM_SIZE_SAVE_MODIFIED,
          EVENT_DRIVER_UI_CUSTOM_SIZE_DELETE})
        observers.RegisterObserver(*this, event, OBSERVER_PRIORITY_EVENT_DEFAULT);
    // A saved state brings the list of sizes that there were then.
    observers.RegisterObserver(*this, SETTINGS_CAPABILITIES, GetPlainSizePath(), FEAT_CHANGE_VALUE_CHANGED,
                               OBSERVER_PRIORITY_VALUES_SUPPORTED_SYNC);
}

void CustomSizeEventHandler::ProcessNotification(INotification const& notification, unsigned) {
    if (dynamic_cast<NotificationBundle const*>(&notification)) return OfferSizes();
    auto const* const event = dynamic_cast<EventWithFeatureNotification const*>(&notification);
    if (!event || !services_ || event->GetFeatureIdWithContext().IsFeatJob()) return;
    FeatureIdWithContext const& option = event->GetFeatureIdWithContext();
    if (IsInMissingListItem(*services_, option)) return;
    EventEnum const action = event->GetEventId().GetEventEnum();

    PageSizeDictionary const& sizes = host_->GetPageSizeDictionary();
    Entry const* size = &sizes.GetPageSizeEntryRef(services_->GetOptionFeature(option).GetValue());
    if (action == EVENT_DRIVER_UI_CUSTOM_SIZE_ADD_INIT || !IsCustom(*size))
        size = &sizes.GetPageSizeEntryRef(kUnnamedSize);

    switch (action) {
        case EVENT_DRIVER_UI_CUSTOM_SIZE_SAVE_NEW:
            return ProcessCustomSizeSaveNewOrSaveModifiedEvent(option, nullptr);
        case EVENT_DRIVER_UI_CUSTOM_SIZE_SAVE_MODIFIED:
            return ProcessCustomSizeSaveNewOrSaveModifiedEvent(option, size);
        case EVENT_DRIVER_UI_CUSTOM_SIZE_DELETE:
            return ProcessCustomSizeDeleteEvent(*size);
        default:
            return FillEditFields(option, *size);
    }
}

// The user's own, beside those of the printer.
void CustomSizeEventHandler::OfferSizes() {
    PageSizeDictionary const& sizes = host_->GetPageSizeDictionary();
    std::vector<ValueId> gone, own;
    capabilities_->GetSupportedValueIds(GetPlainSizePath(), gone);
    std::erase_if(gone, [&](ValueId const& value) { return !sizes.IsDeletedCustomSize(value); });
    for (Entry const* const size : sizes.GetCustomSizes()) own.push_back(size->GetValueId());
    capabilities_->RemoveOptionsCapability(GetPlainSizePath(), gone);
    capabilities_->AddOptionsCapability(GetPlainSizePath(), own, kMergeItems);
}

void CustomSizeEventHandler::FillEditFields(FeatureIdWithContext const& option, Entry const& size) {
    PageSizeDictionary& sizes = host_->GetPageSizeDictionary();
    // The user hasn't changed anything yet that he could take back.
    TransactionRef const transaction = services_->GetOpenDeviceTransactionRef();
    MassSet massSet(*services_);
    Set(services_->GetStringFeature(kCustomName), size.GetValueId().GetValueEnum() == kUnnamedSize
                                                      ? sizes.GetNewCustomSizeName()
                                                      : PageSize(sizes, &size).GetDisplayString());
    FillFields(services_->GetListOfFeatures(GetEditContext(option)), size);
    massSet.Close();
}

std::vector<FeatureIdWithContext> CustomSizeEventHandler::GetMediaCollections() const {
    std::vector<FeatureIdWithContext> collections;
    services_->GetAllContextsForFeature(kSizeOption, collections);
    return collections;
}

void CustomSizeEventHandler::ProcessCustomSizeSaveNewOrSaveModifiedEvent(FeatureIdWithContext const& option,
                                                                         Entry const* old) {
    FeatureIdWithContext const editContext = GetEditContext(option);
    ListOfFeaturesRef const fields = services_->GetListOfFeatures(editContext);
    CKString name;
    Dimension width, length;
    ValueId units;
    services_->GetStringFeature(kCustomName).GetValue(name);
    fields.GetDimensionFeature(kCustomWidth).GetValue(width);
    fields.GetDimensionFeature(kCustomLength).GetValue(length);
    fields.GetOptionFeature(kCustomUnits).GetValue(units);
    ValueId const oldValue = old ? old->GetValueId() : ValueId();
    Entry const& size = host_->GetPageSizeDictionary().SaveCustomSize(name, width, length, units, old);

    // Told by itself: covers that are the same follow the one with the choice.
    UseSavedSize(size, oldValue, editContext);
    MassSet massSet(*services_);
    // Undo would bring back a size that is no more. It only takes back the choice of a new one.
    TransactionRef const transaction =
        old ? services_->GetOpenDeviceTransactionRef() : services_->GetOpenTransactionRef();
    FeatureIdWithContext const fitToNewSize(kFitToNewSize);
    if (editContext.IsFeatJob() && capabilities_->IsSupported(fitToNewSize))
        Set(services_->GetOptionFeature(fitToNewSize), size.GetValueId());
    Set(services_->GetOptionFeature(option), size.GetValueId());
    massSet.Close();
}

// Wherever paper has that size, or had the one whose place it takes.
void CustomSizeEventHandler::UseSavedSize(Entry const& size, ValueId const& oldValue,
                                          FeatureIdWithContext const& editContext) {
    TransactionRef const transaction = services_->GetOpenDeviceTransactionRef();  // as above
    MassSet massSet(*services_);
    OfferSizes();
    capabilities_->ReportNewMeaningOfValues(kSizeOption);  // one that is offered already has other sides now
    for (FeatureIdWithContext const& collection : GetMediaCollections()) {
        ListOfFeaturesRef const media = services_->GetListOfFeatures(collection);
        OptionFeatureRef const name = media.GetOptionFeature(kSizeOption);
        ValueId value;
        bool const isInUse = name.GetValue(value);
        if (!name.Exists() || value == ValueId() || (value != oldValue && value != size.GetValueId()))
            continue;
        // Elsewhere, a size without a name is another one.
        if (value == ValueId(kUnnamedSize) && GetEditContext({collection, kSizeOption}) != editContext)
            continue;
        if (isInUse) {
            SetSize(media, size);
            Set(media.GetOptionFeature(kSizeUnits), size.GetDisplayUnits());
            if (IsOfNamedPaper(collection))  // its own sides are those that reach the job
                SetSides(
                    services_->GetListOfFeatures({*collection.GetContext()->GetContext(), kMediaCollection}),
                    size.GetWidth(), size.GetLength());
        } else if (!media.IsSpecified()) {  // put aside: when it comes back, the name follows from the sides
            Set(media.GetDimensionFeature({kMediaSize, kWidth}), size.GetWidth());
            Set(media.GetDimensionFeature({kMediaSize, kLength}), size.GetLength());
        }
    }
    massSet.Close();
}

void CustomSizeEventHandler::ProcessCustomSizeDeleteEvent(Entry const& size) {
    if (size.GetType() != PAGE_SIZE_TYPE_KELVO_CUSTOM)
        Throw<ExceptionNotAKlvCustomSize>("CustomSizeEventHandler::ProcessCustomSizeDeleteEvent");
    PageSizeDictionary& sizes = host_->GetPageSizeDictionary();
    ValueId const deleted = size.GetValueId();
    sizes.DeleteCustomSize(size);

    TransactionRef const transaction = services_->GetOpenDeviceTransactionRef();  // as above
    MassSet massSet(*services_);
    OfferSizes();
    std::vector<ValueId> offered;
    capabilities_->GetSupportedValueIds(GetPlainSizePath(), offered);
    auto const first = std::ranges::find_if(
        offered, [&](ValueId const& value) { return IsOneSize(value) && sizes.Exists(value); });

    ListOfFeaturesRef const defaults = integrator_->GetDefaultSettings();
    for (FeatureIdWithContext const& collection : GetMediaCollections()) {
        ListOfFeaturesRef const media =
            defaults.GetListOfFeatures(*services_->GetAppropriateFeatureForDefaults(collection));
        if (first != offered.end() && media.GetOptionFeature(kSizeOption).GetValue() == deleted)
            SetSize(media, sizes.GetPageSizeEntryRef(*first));
        OptionFeatureRef setting = services_->GetOptionFeature({collection, kSizeOption});
        if (setting.GetValue() != deleted) continue;
        if (IsOfNamedPaper(collection))
            setting.SetValue(ValueId(kUnnamedSize));  // the user still has that paper
        else
            setting.SetToDefaultValue();
    }
    for (FeatureIdWithContext const& choice :
         {FeatureIdWithContext(kFitToNewSize), FeatureIdWithContext(FeatureNamed("kdrv-sizes-to-rotate"))}) {
        if (!capabilities_->IsSupported(choice)) continue;
        OptionFeatureRef setting = services_->GetOptionFeature(choice);
        if (setting.GetValue() == deleted) setting.SetToDefaultValue();
        capabilities_->RemoveOptionsCapability(choice, {deleted});
    }
    massSet.Close();
}

}  // namespace drv
