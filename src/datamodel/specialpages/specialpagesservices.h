// The one way to the special pages of a job, or of another settings tree: for the user's dialogs, and for
// whoever writes them into documents. The data model has one for its current settings, which keeps the covers
// in step with their option; others are made for as long as somebody reads.
//
// Every edit is one transaction: the user takes it back with one undo, with all that followed from it. The
// dialog prepares a new or changed exception or insert in a collection of its own, the draft, then has it
// applied to what is selected:
//
//   SpecialPagesServices& pages = services.GetSpecialPagesServices();
//   pages.InitializeTempExceptionCollectionForAddOrEdit({});  // nothing is selected: a new one
//   services.GetListOfFeatures(pages.GetExceptions().GetDraftPath())
//       .GetOptionFeature(FeatureId("color-effects-type"))
//       .SetValue("monochrome-grayscale");
//   pages.AddExceptions({{2, 4}}, 100);                       // pages 2 to 4; 100 ranges at most
//   pages.InitializeTempInsertCollectionForAddOrEdit({});     // its draft has the paper
//   pages.AddInserts({1}, 100);                               // a sheet behind page 1
//   services.GetOptionFeature(FeatureId("kdrv-cover-options")).SetValue("cover-front-only");
//   services.GetListOfFeatures({FeatureId("cover-front"), kMediaCollection})
//       .GetOptionFeature(FeatureId("media-color"))
//       .SetValue("blue");
//
//   SpecialPagesSummaryItemList rows;                         // what the user sees of all this
//   rows.PopulateFromSpecialPages({&pages.GetCovers(), &pages.GetExceptions(), &pages.GetInserts()});
#pragma once

#include "datamodel/featureref/featurerefcomponents.h"
#include "datamodel/specialpages/covers.h"
#include "datamodel/specialpages/exceptions.h"
#include "datamodel/specialpages/inserts.h"

namespace drv {

class ListOfFeaturesRef;

class SpecialPagesServices {
public:
    explicit SpecialPagesServices(FeatureRefComponents const& components);  // on the current settings
    SpecialPagesServices(FeatureRefComponents const& components, Settings& settings);

    // Made and loaded when they are first asked for.
    ExceptionList& GetExceptions();
    InsertList& GetInserts();
    Covers& GetCovers();
    ListOfFeaturesRef GetSpecialPageFeatureRef(SpecialPageItem const& item) const;
    ListOfFeaturesRef GetSpecialPageFeatureRef(SpecialPageSummaryItem const& row) const;
    void ReinitializeFromSettings();

    // Fills the draft with what the selected items have in common, or with the defaults. Of several items, an
    // edit changes only what the user has changed in the draft since, or taken out of it.
    void InitializeTempExceptionCollectionForAddOrEdit(SelectedSpecialPageItems const& selected);
    void InitializeTempInsertCollectionForAddOrEdit(SelectedSpecialPageItems const& selected);
    void AddExceptionFeaturesToExcludeFromUICopy(Settings::SettingIds const& features) {
        GetExceptions().AddFeaturesToExcludeFromUICopy(features);
    }
    void AddInsertFeaturesToExcludeFromUICopy(Settings::SettingIds const& features) {
        GetInserts().AddFeaturesToExcludeFromUICopy(features);
    }

    // Both throw ExceptionMaximumSpecialPageItemsExceeded when there are more ranges than that; the change is
    // made and told by then, as only the result tells how many there are.
    void AddExceptions(std::vector<PageRange> const& ranges, std::size_t maximum);
    void EditAndCreateExceptions(SelectedSpecialPageItems const& selected,
                                 std::vector<PageRange> const& ranges, std::size_t maximum);
    // Both throw it before they change anything.
    void AddInserts(std::vector<std::uint32_t> const& pages, std::size_t maximum);
    void EditAndCreateInserts(SelectedSpecialPageItems const& selected,
                              std::vector<std::uint32_t> const& pages, std::size_t maximum);
    // For selections of inserts alone.
    bool AreSelectedInsertsPromotable(SelectedSpecialPageItems const& selected);
    bool AreSelectedInsertsDemotable(SelectedSpecialPageItems const& selected);
    void PromoteInserts(SelectedSpecialPageItems const& selected);
    void DemoteInserts(SelectedSpecialPageItems const& selected);

    void DeleteCover(CoverItem const& cover);
    void DeleteItems(SelectedSpecialPageItems const& selected);
    void DeleteAllItems();
    void ProcessUndo();

    // Before a job is written: a booklet has one cover around it and, for some printers, special pages
    // without a paper size get the job's, if it has one. For others they stay without, and are on the job's
    // all the same. This belongs to the user's last change: one undo takes back both.
    void MakePrintInstructionAdjustments();

    // Folds what older versions have stored. Observers hear of it with the next changes.
    void UpgradeExceptionsInSettingsAndDoNotNotify();
    void UpgradeInsertsInSettingsAndDoNotNotify();

    // Fills the list with the exceptions or the inserts of a tree. Its rows belong to the services answered.
    // Inserts in their old form are converted in that tree.
    static std::unique_ptr<SpecialPagesServices const> PopulateSummaryList(
        SpecialPagesServices const& services, Settings& settings, SpecialPageSummaryItem::OrderEnum kind,
        SpecialPagesSummaryItemList& list);
    void Dump(bool) const {}

private:
    class Edit;

    template <class Change>
    void ApplyDraft(SpecialPageItemList& list, Change const& change);
    void ReloadLists();
    void MergeNewItems();
    bool HasOnePaperSize(Dimension& width, Dimension& height) const;
    bool IsBooklet() const;

    FeatureRefComponents const components_;  // with the tree that these services are for
    std::unique_ptr<Covers> covers_;
    std::unique_ptr<InsertList> inserts_;
    std::unique_ptr<ExceptionList> exceptions_;
};

}  // namespace drv
