// The lists, what the user does with them, and what the services answer to.
#include "datamodel/namedpaper/namedpaperservices.h"

#include "datamodel/datamodeldll/services/datamodelfeatureservices.h"
#include "datamodel/datamodeldll/settings/resetcollection.h"
#include "datamodel/featureref/listfeaturerefs.h"
#include "datamodel/namedpaper/paperfeatures.h"
#include "datamodel/notifications/notificationbundle.h"
#include "datamodel/transactions/transactionmanager.h"
#include "datamodel/translators/xml/kcaptranslator.h"

namespace drv {

NamedPaperServices::NamedPaperServices(FeatureRefComponents const& components,
                                       std::unique_ptr<KcapTranslator> printerPapers,
                                       std::unique_ptr<KcapTranslator> userPapers)
    : components_(components),
      printerPapersTranslator_(std::move(printerPapers)),
      userPapersTranslator_(std::move(userPapers)) {
    DataModelFeatureServices& services = components_.services;
    FollowActiveList();
    services.RegisterObserver(*this, SETTINGS_CAPABILITIES, FeatureIdWithContext(),
                              FEAT_CHANGE_SUPPORTED_FEATURES_CHANGED, OBSERVER_PRIORITY_FEATURE_SYNC);
    services.RegisterObserver(*this, SETTINGS_CURRENT, FeatureIdWithContext(paper::kActiveList),
                              FEAT_CHANGE_VALUE_CHANGED, OBSERVER_PRIORITY_FEATURE_SYNC);
    for (tagFeatureEnum const list : {paper::kPapers, paper::kUserPapers})  // with all that is in them
        services.RegisterObserver(*this, SETTINGS_CURRENT, FeatureIdWithContext{list, kAnyFeature},
                                  FEAT_CHANGE_VALUE_CHANGED, OBSERVER_PRIORITY_FEATURE_SYNC);
    for (EventEnum const event :
         {EVENT_DRIVER_UI_MAIN_OK, EVENT_DRIVER_UI_MAIN_CANCEL, EVENT_DRIVER_UI_MAIN_APPLY})
        services.RegisterObserver(*this, event, OBSERVER_PRIORITY_EVENT_DEFAULT);
    services.RegisterObserver(*this, EVENT_DRIVER_UI_NAMED_PAPER_REFRESH, OBSERVER_PRIORITY_EVENT_PRIVILEGED);
    UpdateNamedPaperCapabilities();
}

// Writes only what is still owed: isExportDue_ means that the user closed the dialog and the file
// wasn't written.
NamedPaperServices::~NamedPaperServices() {
    if (isExportDue_) ExportUserPaperChanges();
}

// Events are answered at once. A bundle of feature changes is walked through to its end first,
// with two flags to note what has changed, so that ten capability changes in it lead to one
// update.
void NamedPaperServices::ProcessNotification(INotification const& notification, unsigned) {
    if (auto const* const event = dynamic_cast<EventNotification const*>(&notification)) {
        if (event->GetEventId() == EVENT_DRIVER_UI_NAMED_PAPER_REFRESH)
            RefreshPrinterPapers();
        else
            ExportUserPaperChanges();
        return;
    }
    bool haveCapabilitiesChanged = false, hasActiveListChanged = false;
    ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
        SettingIdWithContext const& path = change.GetSettingIdWithContext();
        if (change.GetSettingsInstanceId() == SETTINGS_CAPABILITIES) {
            haveCapabilitiesChanged = true;
        } else if (path.GetSetting().GetFeatureEnum() == paper::kActiveList) {
            hasActiveListChanged = true;
        } else {
            SetListsStale();
            // Also by an undo. Before the first edit, only what the printer can do has changed.
            if (areEdited_ && path.Contains(FeatureId(paper::kUserPapers))) haveUserPapersChanged_ = true;
        }
    });
    if (haveCapabilitiesChanged) UpdateNamedPaperCapabilities();
    if (hasActiveListChanged) {
        // The flag has to follow the setting first, as the next line picks the list by it.
        FollowActiveList();
        GetOrCreateNamedPaperItemList(isUserListActive_);
    }
}

void NamedPaperServices::FollowActiveList() {
    ValueId list;
    isUserListActive_ = components_.settings.GetOptionValue(FeatureIdWithContext(paper::kActiveList), list) ==
                            kReadSpecified &&
                        list == ValueId(paper::kUserList);
}

// Makes the list on first use and reloads it when it is stale. The object is kept over reloads, so
// references to it stay good. Callers that need the papers of the files call
// ValidateNamedPapersImported first.
NamedPaperItemList& NamedPaperServices::GetOrCreateNamedPaperItemList(bool isUserList) {
    List& list = GetListOf(isUserList);
    if (!list.items) {
        list.items =
            std::make_unique<NamedPaperItemList>(components_.services, components_.settings, isUserList);
        list.isStale = true;
    }
    // The mark is cleared before loading, not after: a change that is reported meanwhile sets it
    // again and isn't lost, and a nested call for the same list doesn't start a second load.
    if (std::exchange(list.isStale, false)) {
        try {
            list.items->ReinitializeFromSettings();
            UpdateFlagForNamedPapersCurrentlyUsedInJob();
            if (isUserList) ValidateUserPapersAgainstCurrentDevice();
        } catch (...) {
            // A load that broke off must not pass for a finished one: the next call tries again.
            list.isStale = true;
            throw;
        }
    }
    return *list.items;
}

NamedPaperItemList& NamedPaperServices::GetNamedPaperItemList() {
    ValidateNamedPapersImported();
    return GetOrCreateNamedPaperItemList(isUserListActive_);
}

void NamedPaperServices::ReinitializeFromSettings() {
    SetListsStale();
    GetNamedPaperItemList();
    components_.services.NotifyObservers();
}

// Searches the user's list even when the printer's is the chosen one. Of several papers with this
// name the first is returned, and it still belongs to the list.
NamedPaperItem* NamedPaperServices::FindUserDefinedPaper(ValueId const& name) {
    ValidateNamedPapersImported();
    for (auto const& paper : GetOrCreateNamedPaperItemList(true).GetItems())
        if (paper->GetName() == name) return paper.Get();
    return nullptr;
}

ListOfFeaturesRef NamedPaperServices::GetNamedPaperFeatureRef(NamedPaperItem const& paper) const {
    return {components_, paper.GetFeatureIdWithContext()};
}

// Papers that are still in their file come first: an edit without them would end in a file without them.
void NamedPaperServices::PrepareEdit() {
    // The import has to come before the flag: ProcessNotification counts changes of the user's
    // papers only while areEdited_ is set, so those that a first import makes don't count as
    // edits.
    ValidateNamedPapersImported();
    areEdited_ = true;
}

// PrepareEdit runs before the transaction opens, so that undo can't take back an import. The lists
// are marked stale before the mass set closes: whoever asks for one from then on gets it reloaded.
// If the change throws, neither Close is reached.
template <class Change>
void NamedPaperServices::ChangePapers(Change const& change) {
    PrepareEdit();
    TransactionRef transaction = components_.services.GetOpenTransactionRef();
    MassSet massSet(components_.services);
    change();
    SetListsStale();
    massSet.Close();
    transaction.Close(true);
}

// Changes the job or page and not the papers, so it does without ChangePapers. Event and
// notifications go out while the transaction is still open.
void NamedPaperServices::UseInJob(NamedPaperItem const& paper, FeatureIdWithContext const& target) {
    if (paper.IsDeleted()) return;
    TransactionRef transaction = components_.services.GetOpenTransactionRef();
    CopyNamedPaperSettings(paper.GetFeatureIdWithContext(), target);
    components_.services.ProcessEvent(EventNotification(EVENT_USER_CHANGED_DATA_MODEL));
    components_.services.NotifyObservers();
    transaction.Close(true);
}

// To open a dialog, or to end it, is nothing that users take back.
void NamedPaperServices::InitializeNewEditNamedPaper(NamedPaperItem const* paper) {
    TransactionRef transaction = components_.services.GetOpenDeviceTransactionRef();
    MassSet massSet(components_.services);
    FeatureIdWithContext const draft(paper::kDraft);
    // Clears what an earlier dialog left, so that a new paper doesn't start with the values of the
    // last one.
    ResetCollection(components_.settings, paper::kDraft);
    if (paper && !paper->IsDeleted()) CopyNamedPaperSettings(paper->GetFeatureIdWithContext(), draft);
    // Set even when nothing was copied: without it SaveNewEditNamedPaper returns at once.
    components_.settings.SetIsSpecified(draft, true);
    massSet.Close();
    transaction.Close(true);
}

// A paper that has gone while the user was editing it becomes a new one.
void NamedPaperServices::SaveNewEditNamedPaper(NamedPaperItem const* paper) {
    Settings& settings = components_.settings;
    FeatureIdWithContext const draft(paper::kDraft), papers = paper::GetList(true);
    if (!settings.IsSpecified(draft)) return;  // it has been saved already
    ChangePapers([&] {
        // A new paper goes behind the last: with three in the list, at 0 to 2, it is written to
        // index 3. Otherwise the draft is written to the paper's own place.
        bool const isNew = !paper || paper->IsDeleted();
        CopyNamedPaperSettings(draft, isNew ? GetListItem(papers, settings.GetNumberOfListItems(papers))
                                            : paper->GetFeatureIdWithContext());
        TransactionRef const end = components_.services.GetOpenDeviceTransactionRef();  // of the dialog
        settings.SetIsSpecified(draft, false);
    });
}

// Only the first selected paper serves as a model; if it has been deleted, or none is selected,
// the paper is made from scratch. The caller owns the item, while the user's list keeps its place
// right.
std::unique_ptr<NamedPaperItem> NamedPaperServices::CreateTemporaryNamedPaperItem(
    SelectedNamedPaperItems const& selected) {
    std::unique_ptr<NamedPaperItem> paper;
    ChangePapers([&] {
        Settings& settings = components_.settings;
        bool const isCopy = selected.AreAnySelected() && !selected.GetFirstSelectedItem().IsDeleted();
        paper = isCopy ? NamedPaperItem::CreateCopyButWithDifferentName(selected.GetFirstSelectedItem(), {})
                       : NamedPaperItem::CreateNewItem(settings, {});
        settings.SetBooleanValue(FeatureIdWithContext(paper->GetFeatureIdWithContext(), paper::kByName),
                                 false);
        // This also makes the user's list if there is none yet. AddNamedPaper and
        // EditAndCreateNamedPaper do nothing without it.
        GetOrCreateNamedPaperItemList(true).Follow(*paper);
    });
    return paper;
}

void NamedPaperServices::AddNamedPaper(std::unique_ptr<NamedPaperItem> paper) {
    if (!userPapers_.items || !paper || paper->IsDeleted()) return;
    ChangePapers([&] { userPapers_.items->AddNamedPaper(*paper); });
}

void NamedPaperServices::EditAndCreateNamedPaper(SelectedNamedPaperItems const& selected, ValueId const& name,
                                                 std::unique_ptr<NamedPaperItem> paper) {
    if (!userPapers_.items || !paper) return;
    ChangePapers([&] { userPapers_.items->EditAndCreateNamedPaper(selected, name, *paper); });
}

void NamedPaperServices::CopyPrinterPapersToUserList(SelectedNamedPaperItems const& selected) {
    ChangePapers([&] {
        FeatureIdWithContext const papers = paper::GetList(true);
        // Counted once and raised only for papers that are copied, so deleted ones leave no gap:
        // with four papers in the list and three selected, the second of them deleted, the copies
        // go to 4 and 5.
        std::size_t index = components_.settings.GetNumberOfListItems(papers);
        for (auto const* const paper : selected.GetItems())
            if (!paper->IsDeleted())
                CopyNamedPaperSettings(paper->GetFeatureIdWithContext(), GetListItem(papers, index++));
    });
}

void NamedPaperServices::DeleteItem(NamedPaperItem& paper) {
    SelectedNamedPaperItems selected;
    selected.AddSelectedItem(&paper);
    DeleteItems(selected);
}

// One transaction for the whole selection, so a single undo brings all of it back. The loop runs
// over the selection and not over the list, which shrinks meanwhile; deleted items live as long as
// the list, so the pointers stay good.
void NamedPaperServices::DeleteItems(SelectedNamedPaperItems const& selected) {
    if (!userPapers_.items) return;
    ChangePapers([&] {
        for (auto const* const paper : selected.GetItems()) userPapers_.items->DeleteItem(paper);
    });
}

void NamedPaperServices::DeleteAllItems() {
    // Fetched inside the change, after PrepareEdit has imported: papers that were still in the
    // file are deleted too, and don't turn up later.
    ChangePapers([&] { GetOrCreateNamedPaperItemList(isUserListActive_).DeleteAllItems(); });
}

}  // namespace drv
