/*
 * Carries out the edits of exceptions, inserts and covers on the settings, so that each edit by
 * the user is one step that can be undone. Such a method gets its lists first, then opens an Edit,
 * which holds back notices and opens a transaction, changes the items, and calls Close to tell
 * observers, merge new items and end the transaction. A dialog takes two calls: one fills the
 * draft and remembers it, and a later one applies it to the list. If an edit throws before Close,
 * the lists are loaded again from the settings.
 */
#include "datamodel/specialpages/specialpagesservices.h"

#include <algorithm>
#include <optional>

#include "base/exception.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/services/datamodelfeatureservices.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/featureref/listfeaturerefs.h"
#include "datamodel/transactions/transactionmanager.h"
#include "utilities/firstexception.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kQuantity = FeatureNamed("insert-count");
constexpr tagFeatureEnum kMediaSize = FeatureNamed("media-size");
constexpr tagFeatureEnum kMediaSizeOption = FeatureNamed("kdrv-media-size-option");
constexpr tagFeatureEnum kWidth = FeatureNamed("x-dimension");
constexpr tagFeatureEnum kHeight = FeatureNamed("y-dimension");
constexpr tagFeatureEnum kEffective = FeatureNamed("kdrv-effective-col");
constexpr tagFeatureEnum kClientDefaults = FeatureNamed("client-default-attributes-col");
constexpr tagFeatureEnum kBooklet = FeatureNamed("kdrv-booklet");
constexpr tagFeatureEnum kFinishings = FeatureNamed("finishings");
constexpr tagFeatureEnum kFinishingsCollection = FeatureNamed("finishings-col");
constexpr tagFeatureEnum kBookletMaking = FeatureNamed("booklet-making");
constexpr tagFeatureEnum kFoldType = FeatureNamed("booklet-fold-type");
constexpr tagFeatureEnum kFit = FeatureNamed("kdrv-fit-force-to-page");
constexpr tagFeatureEnum kController = FeatureNamed("kdrv-printer-controller-family");
constexpr tagFeatureEnum kFrontCover = FeatureNamed("cover-front");

tagValueEnum GetOption(Settings const& settings, FeatureIdWithContext const& path) {
    ValueId option;
    // A missing value comes back as kUnspecified, so callers can compare the result with the
    // option they look for and need no check of their own.
    return settings.GetOptionValue(path, option) == kReadSpecified ? option.GetValueEnum() : kUnspecified;
}

bool AreInserts(SelectedSpecialPageItems const& selected) {
    // The order matters: there has to be a selected item before the first one can be looked at,
    // and only when all are of one type does the first speak for the rest.
    return selected.AreAnySelected() && selected.AreItemsOfOneType() &&
           InsertSummaryItem::IsAnInstanceOf(selected.GetFirstSelectedItem());
}

}  // namespace

// While it lasts, nobody is told, not even the lists and covers. What else follows from the edit belongs to
// its transaction.
class SpecialPagesServices::Edit {
public:
    // By default the edit is a step of the user's. Filling drafts, loading and the adjustments for
    // printing pass kOfTheLastChange instead. The transaction opens last, when notices are already
    // being held back.
    explicit Edit(SpecialPagesServices& services, TransactionKind kind = TransactionKind::kOfTheUser)
        : services_(services),
          notices_(services.components_.services.GetFeatureChangeObserverManagerRef()),
          reports_(services.components_.settings) {
        OpenTransaction(kind);
    }
    ~Edit() {
        if (isClosed_) return;
        try {
            // The edit may have changed items and not yet the settings, or only some of them.
            // Loading brings the lists back to what the settings hold. An exception that left the
            // destructor would end the program, so none may get out.
            services_.ReloadLists();
        } catch (...) {  // the failure that ended the edit goes on to the caller
        }
    }
    Edit(Edit const&) = delete;
    Edit& operator=(Edit const&) = delete;

    // Of what comes from here on.
    void OpenTransaction(TransactionKind kind) {
        // emplace destroys the transaction it holds before it makes the next one, so the two never
        // nest. ApplyDraft uses this to change the kind halfway through.
        transaction_.emplace(services_.components_.services.GetTransactionManagerRef(), kind);
    }
    // The edit is made by now. An observer that fails doesn't keep the others from hearing of it.
    void Close() {
        // Set before anything can fail. From here on the destructor no longer reloads, even if an
        // observer throws below.
        isClosed_ = true;
        FirstException failure;
        // The order is part of the result. Merging waits until the model has answered the notices,
        // and the transaction ends after the merging, so that all this is undone together with the
        // edit. The first failure is kept and thrown at the very end, when the transaction has
        // been closed as successful.
        failure.Try([this] { reports_.Close(); });
        failure.Try([this] { notices_.Close(); });
        failure.Try([this] { services_.MergeNewItems(); });
        transaction_->Close(true);
        failure.Close();
    }

private:
    SpecialPagesServices& services_;
    // Members are destroyed from the last to the first, so the transaction outlives both MassSets
    // when an edit breaks off, just as it does in Close.
    std::optional<TransactionRef> transaction_;
    MassSet notices_;
    MassSet reports_;  // of the settings, also for those who hear of every change at once
    bool isClosed_ = false;
};

// Makes the lists and the covers at once, so that the lists follow the settings from the
// beginning.
SpecialPagesServices::SpecialPagesServices(FeatureRefComponents const& components) : components_(components) {
    GetExceptions();
    GetInserts();
    GetCovers();
}

// Works on other settings with the same services, and loads nothing yet. Each list is made when it
// is first asked for, so reading or upgrading one kind doesn't load the other.
SpecialPagesServices::SpecialPagesServices(FeatureRefComponents const& components, Settings& settings)
    : components_{components.services, settings, components.policies, components.capabilities,
                  components.defaults} {}

ExceptionList& SpecialPagesServices::GetExceptions() {
    if (exceptions_) {
        // A notice may still be held back, so each call checks whether the list fits the settings.
        // Methods that edit call this before they open their Edit, which keeps such a load out of
        // the edit.
        exceptions_->ReinitializeIfStale();
    } else {
        exceptions_ = std::make_unique<ExceptionList>(components_.services, components_.settings);
        exceptions_->ReinitializeFromSettings();
    }
    return *exceptions_;
}

InsertList& SpecialPagesServices::GetInserts() {
    if (inserts_) {
        inserts_->ReinitializeIfStale();
    } else {
        inserts_ = std::make_unique<InsertList>(components_.services, components_.settings);
        inserts_->ReinitializeFromSettings();
    }
    return *inserts_;
}

Covers& SpecialPagesServices::GetCovers() {
    if (!covers_) covers_ = std::make_unique<Covers>(components_.services, components_.settings);
    return *covers_;
}

ListOfFeaturesRef SpecialPagesServices::GetSpecialPageFeatureRef(SpecialPageItem const& item) const {
    return {components_, item.GetFeatureIdWithContext()};
}
ListOfFeaturesRef SpecialPagesServices::GetSpecialPageFeatureRef(SpecialPageSummaryItem const& row) const {
    return GetSpecialPageFeatureRef(row.GetSpecialPageItem());
}

// Loads whether or not the pages have changed, unlike GetExceptions and GetInserts, and only lists
// that exist already. Covers are not loaded here.
void SpecialPagesServices::ReloadLists() {
    if (exceptions_) exceptions_->ReinitializeFromSettings();
    if (inserts_) inserts_->ReinitializeFromSettings();
}

void SpecialPagesServices::MergeNewItems() {
    // The MassSets of the Edit are closed by now, and merging changes the settings once more, so
    // it needs its own. Both are closed even if the first one fails.
    MassSet notices(components_.services.GetFeatureChangeObserverManagerRef()), reports(components_.settings);
    // Goes through GetExceptions again, since observers may have changed pages when they were
    // told. The check before it keeps a list that nobody has used from being made just for this.
    if (exceptions_) GetExceptions().MergeNewItems();
    if (inserts_) GetInserts().MergeNewItems();
    FirstException failure;
    failure.Try([&] { reports.Close(); });
    failure.Try([&] { notices.Close(); });
    failure.Close();
}

void SpecialPagesServices::ReinitializeFromSettings() {
    Edit edit(*this, TransactionKind::kOfTheLastChange);
    ReloadLists();
    edit.Close();
}

void SpecialPagesServices::InitializeTempExceptionCollectionForAddOrEdit(
    SelectedSpecialPageItems const& selected) {
    ExceptionList& exceptions = GetExceptions();
    Edit edit(*this, TransactionKind::kOfTheLastChange);
    exceptions.FillDraft(selected);
    edit.Close();
    // Has to come after Close, when the model has added what follows from the draft. Remembered
    // earlier, those additions would pass for changes of the user, and would be laid over the
    // selected items when the draft is applied.
    exceptions.RememberDraft();
}

void SpecialPagesServices::InitializeTempInsertCollectionForAddOrEdit(
    SelectedSpecialPageItems const& selected) {
    InsertList& inserts = GetInserts();
    Edit edit(*this, TransactionKind::kOfTheLastChange);
    inserts.FillDraft(selected);
    auto const rows = selected.GetRowsOfKind<InsertSummaryItem>();
    // Without rows this is true and the first row is never touched, because all_of doesn't call
    // its condition for an empty range.
    bool const haveOneQuantity = std::all_of(rows.begin(), rows.end(), [&](InsertSummaryItem const* row) {
        return row->GetQuantity() == rows.front()->GetQuantity();
    });
    FeatureIdWithContext const quantity(inserts.GetDraftPath(), kQuantity);
    if (!rows.empty()) {
        // The quantity is written first and then switched off if the rows differ. Rows with 2 and
        // 2 give a specified 2. Rows with 2 and 3 leave the quantity unspecified, so the draft
        // states none that holds for both.
        components_.settings.SetIntegerValue(quantity,
                                             static_cast<std::int32_t>(rows.front()->GetQuantity()));
        if (!haveOneQuantity) components_.settings.SetIsSpecified(quantity, false);
    }
    edit.Close();
    inserts.RememberDraft();
}

// The change makes items from the draft, so it has to run between opening and closing it. All of
// this is one Edit, and observers hear of it when the draft is closed again.
template <class Change>
void SpecialPagesServices::ApplyDraft(SpecialPageItemList& list, Change const& change) {
    Edit edit(*this, TransactionKind::kOfTheLastChange);
    // The transaction finds the draft closed, and leaves it so: that the dialog has ended is no change that
    // the user would undo, and an undo doesn't open the draft again.
    list.CloseDraft();
    edit.OpenTransaction(TransactionKind::kOfTheUser);
    list.OpenDraft();
    change();
    list.CloseDraft();
    edit.Close();
}

void SpecialPagesServices::AddExceptions(std::vector<PageRange> const& ranges, std::size_t maximum) {
    ExceptionList& exceptions = GetExceptions();
    ApplyDraft(exceptions, [&] { exceptions.AddExceptions(ranges); });
    // Counts after the edit, when the list shows how many ranges there really are. The exception
    // therefore arrives with the edit made and its transaction closed, and the caller can take it
    // back with ProcessUndo.
    if (exceptions.GetTotalPageRanges() > maximum)
        Throw<ExceptionMaximumSpecialPageItemsExceeded>("SpecialPagesServices::AddExceptions");
}

void SpecialPagesServices::EditAndCreateExceptions(SelectedSpecialPageItems const& selected,
                                                   std::vector<PageRange> const& ranges,
                                                   std::size_t maximum) {
    ExceptionList& exceptions = GetExceptions();
    ApplyDraft(exceptions, [&] { exceptions.EditAndCreateExceptions(selected, ranges); });
    if (exceptions.GetTotalPageRanges() > maximum)
        Throw<ExceptionMaximumSpecialPageItemsExceeded>("SpecialPagesServices::EditAndCreateExceptions");
}

void SpecialPagesServices::AddInserts(std::vector<std::uint32_t> const& pages, std::size_t maximum) {
    InsertList& inserts = GetInserts();
    // Here the count is known beforehand, one insert for each page, so nothing has been changed
    // when this throws. Reaching the maximum is allowed: with 48 inserts, two pages and a maximum
    // of 50 it passes, with three pages it throws.
    if (inserts.GetTotalInserts() + pages.size() > maximum)
        Throw<ExceptionMaximumSpecialPageItemsExceeded>("SpecialPagesServices::AddInserts");
    ApplyDraft(inserts, [&] { inserts.AddInserts(pages); });
}

void SpecialPagesServices::EditAndCreateInserts(SelectedSpecialPageItems const& selected,
                                                std::vector<std::uint32_t> const& pages,
                                                std::size_t maximum) {
    InsertList& inserts = GetInserts();
    // The selected inserts are in the total already and are about to be replaced, so the limit is
    // raised by their number. With 10 inserts, 2 of them selected, 3 pages and a maximum of 11, it
    // compares 13 with 13 and passes. Adding on the right avoids a subtraction of unsigned
    // numbers, which could wrap around.
    if (inserts.GetTotalInserts() + pages.size() >
        maximum + selected.GetRowsOfKind<InsertSummaryItem>().size())
        Throw<ExceptionMaximumSpecialPageItemsExceeded>("SpecialPagesServices::EditAndCreateInserts");
    ApplyDraft(inserts, [&] { inserts.EditAndCreateInserts(selected, pages); });
}

bool SpecialPagesServices::AreSelectedInsertsPromotable(SelectedSpecialPageItems const& selected) {
    return AreInserts(selected) && GetInserts().AreSelectedInsertsPromotable(selected);
}
bool SpecialPagesServices::AreSelectedInsertsDemotable(SelectedSpecialPageItems const& selected) {
    return AreInserts(selected) && GetInserts().AreSelectedInsertsDemotable(selected);
}

void SpecialPagesServices::PromoteInserts(SelectedSpecialPageItems const& selected) {
    if (!AreSelectedInsertsPromotable(selected)) return;
    Edit edit(*this);
    // inserts_ is there without a further check, because the test above returns true only after it
    // has gone through GetInserts. If the test fails, no transaction is opened and the user gets
    // no empty step to undo.
    inserts_->PromoteInserts(selected);
    edit.Close();
}

void SpecialPagesServices::DemoteInserts(SelectedSpecialPageItems const& selected) {
    if (!AreSelectedInsertsDemotable(selected)) return;
    Edit edit(*this);
    inserts_->DemoteInserts(selected);
    edit.Close();
}

void SpecialPagesServices::DeleteCover(CoverItem const& cover) {
    Covers& covers = GetCovers();
    Edit edit(*this);
    covers.DeleteItem(cover);
    edit.Close();
}

void SpecialPagesServices::DeleteItems(SelectedSpecialPageItems const& selected) {
    // Ends here without an Edit, so that an empty selection leaves no step to undo.
    if (!selected.AreAnySelected()) return;
    ExceptionList& exceptions = GetExceptions();
    InsertList& inserts = GetInserts();
    Covers& covers = GetCovers();
    // One Edit covers all kinds, so a mixed selection of exceptions, inserts and covers goes in
    // one step and comes back with one undo. Lists without a selected row are left alone.
    Edit edit(*this);
    if (!selected.GetRowsOfKind<ExceptionSummaryItem>().empty()) exceptions.DeleteItems(selected);
    if (!selected.GetRowsOfKind<InsertSummaryItem>().empty()) inserts.DeleteItems(selected);
    for (auto const* const row : selected.GetRowsOfKind<CoverSummaryItem>())
        covers.DeleteItem(row->GetCoverItem());
    edit.Close();
}

void SpecialPagesServices::DeleteAllItems() {
    ExceptionList& exceptions = GetExceptions();
    InsertList& inserts = GetInserts();
    Covers& covers = GetCovers();
    Edit edit(*this);
    exceptions.DeleteAllItems();
    inserts.DeleteAllItems();
    covers.DeleteAllItems();
    edit.Close();
}

void SpecialPagesServices::ProcessUndo() { components_.services.UndoLastTransaction(); }

bool SpecialPagesServices::IsBooklet() const {
    Settings const& settings = components_.settings;
    bool isBooklet = false;
    // A booklet can be stated in three ways, and one is enough. If this value is false or missing,
    // the finishings and the fold type are still asked.
    if (settings.GetBooleanValue(FeatureIdWithContext(kBooklet), isBooklet) == kReadSpecified && isBooklet)
        return true;
    std::vector<ValueId> finishings;
    bool const areAny =
        settings.GetOptionValues(FeatureIdWithContext(kFinishings), finishings) == kReadSpecified;
    auto const has = [&](tagValueEnum finishing) {
        return areAny && std::ranges::find(finishings, ValueId(finishing)) != finishings.end();
    };
    return has(ValueNamed(kFinishings, "110")) || has(ValueNamed(kFinishings, "111")) ||
           GetOption(settings, {kFinishingsCollection, kBookletMaking, kFoldType}) ==
               ValueNamed(kFoldType, "short-edge-n-sheet-convex");
}

bool SpecialPagesServices::HasOnePaperSize(Dimension& width, Dimension& height) const {
    Settings const& settings = components_.settings;
    // Without this option, with mixed sizes or without one of the two dimensions there is no
    // common size. Width and height are written as they are read, so they mean something only when
    // the result is true: a missing height may leave a new width behind.
    tagValueEnum const option = GetOption(settings, {kEffective, kMediaCollection, kMediaSizeOption});
    FeatureIdWithContext const size{kEffective, kMediaCollection, kMediaSize};
    if (option == kUnspecified || option == ValueNamed(kMediaSizeOption, "Mixed_Sizes") ||
        settings.GetDimensionValue(FeatureIdWithContext(size, kWidth), width) != kReadSpecified ||
        settings.GetDimensionValue(FeatureIdWithContext(size, kHeight), height) != kReadSpecified)
        return false;
    // A size that goes into the job ticket counts only for printers that take one for the whole job.
    FeatureIdWithContext const jobSize{kMediaCollection, kMediaSize};
    // Is false only if three things come together: the job states a size, that size is printed
    // into the ticket, and the printer doesn't support one among the client defaults. If any of
    // them doesn't hold, the size counts.
    return !settings.IsSpecified(jobSize) || !components_.policies.IsPrintedInKpif(jobSize) ||
           components_.capabilities.IsSupported({kClientDefaults, kMediaCollection, kMediaSize});
}

void SpecialPagesServices::MakePrintInstructionAdjustments() {
    Settings const& settings = components_.settings;
    ExceptionList& exceptions = GetExceptions();
    InsertList& inserts = GetInserts();
    Covers& covers = GetCovers();
    Edit edit(*this, TransactionKind::kOfTheLastChange);
    // Stands before the paper sizes, so that a back cover which is dropped isn't given one first.
    // A booklet with only one of the covers keeps it.
    if (IsBooklet() && covers.IsAFrontCover() && covers.IsABackCover())
        covers.DeleteItem(covers.GetBackCover());

    Dimension width, height;
    if (HasOnePaperSize(width, height)) {
        // Only items that don't name their paper get this size. Inserts get it whenever there is
        // one size, exceptions only when the job is scaled to a stated size, and covers only where
        // the printer can be told their width and the controller isn't of the family excluded
        // below.
        inserts.EnsurePaperSizeIsSpecified(width, height);
        bool const isScaled = settings.IsSpecified(FeatureIdWithContext{kMediaCollection, kMediaSize}) &&
                              GetOption(settings, {kFit}) == ValueNamed(kFit, "auto-scale");
        if (isScaled) exceptions.EnsurePaperSizeIsSpecified(width, height);
        if (components_.services.IsFeatureSupported({kFrontCover, kMediaCollection, kMediaSize, kWidth}) &&
            GetOption(settings, {kController}) != ValueNamed(kController, "kdrv-brackwell"))
            covers.EnsurePaperSizeIsSpecified(width, height, !isScaled);
    }
    edit.Close();
}

void SpecialPagesServices::UpgradeExceptionsInSettingsAndDoNotNotify() {
    // Getting the list loads it in its old form. The upgrade then works on the settings, and the
    // load after it replaces the items that were read before. There is no Edit around this, so no
    // transaction is opened.
    GetExceptions().UpgradeListDataInSettings();
    exceptions_->ReinitializeFromSettings();
}

void SpecialPagesServices::UpgradeInsertsInSettingsAndDoNotNotify() {
    GetInserts().UpgradeListDataInSettings();
    inserts_->ReinitializeFromSettings();
}

std::unique_ptr<SpecialPagesServices const> SpecialPagesServices::PopulateSummaryList(
    SpecialPagesServices const& services, Settings& settings, SpecialPageSummaryItem::OrderEnum kind,
    SpecialPagesSummaryItemList& list) {
    // Reads from the given settings through lists of its own, and loads only the kind that is
    // asked for. Any other kind leaves the summary as it was. The settings have to outlive the
    // result, because the items hold a reference to them.
    auto reader = std::make_unique<SpecialPagesServices>(services.components_, settings);
    if (kind == SpecialPageSummaryItem::ORDER_EXCEPTION)
        list.PopulateFromSpecialPages({&reader->GetExceptions()});
    else if (kind == SpecialPageSummaryItem::ORDER_INSERT)
        list.PopulateFromSpecialPages({&reader->GetInserts()});
    // The caller becomes the owner of the lists from which the rows were made.
    return reader;
}

}  // namespace drv
