// The one way to the named papers, for the user's dialogs. The user's own papers are kept in a file of the
// user, those of a printer in a file of their own for each printer. Both come into the settings when papers
// are first asked for; the user's file is written when the user closes the dialog.
//
// Every edit is one transaction: one undo takes it back. What comes from the files can't be undone. After an
// edit, and after any other change of papers, lists are loaded anew when they are next asked for. Their items
// can be used as long as the model: those whose paper has gone say so.
//
// The data model makes the one object when it is first asked for, and owns it.
#pragma once

#include <filesystem>
#include <optional>

#include "base/bytebuffer.h"
#include "datamodel/featureref/capabilitiesnode.h"
#include "datamodel/featureref/featurerefcomponents.h"
#include "datamodel/namedpaper/namedpaperlist.h"

namespace drv {

class EventId;
class KcapTranslator;
class ListOfFeaturesRef;

class NamedPaperServices final : public IObserver {
public:
    // The translators read and write the papers of the current settings.
    NamedPaperServices(FeatureRefComponents const& components, std::unique_ptr<KcapTranslator> printerPapers,
                       std::unique_ptr<KcapTranslator> userPapers);
    ~NamedPaperServices() override;

    // The list that the user has chosen: "kdrv-active-named-paper-list" says which.
    NamedPaperItemList& GetNamedPaperItemList();
    void ReinitializeFromSettings();
    // The model has taken over the state of another one, which may not have asked for papers yet.
    void CompleteLoadedState();
    NamedPaperItem* FindUserDefinedPaper(ValueId const& name);  // null when the user has none of that name
    ListOfFeaturesRef GetNamedPaperFeatureRef(NamedPaperItem const& paper) const;
    Settings& GetSettings() const noexcept { return components_.settings; }

    // `target`: the job, or a page with settings of its own.
    void UseInJob(NamedPaperItem const& paper, FeatureIdWithContext const& target);
    void UpdateFlagForNamedPapersCurrentlyUsedInJob();

    // The user's dialog prepares a paper in "kdrv-new-edit-named-paper-col": a new one, if none is given. Its
    // size belongs into the media collection there: one that only the effective collection has isn't stored.
    void InitializeNewEditNamedPaper(NamedPaperItem const* paper);
    void SaveNewEditNamedPaper(NamedPaperItem const* paper);

    // A new paper of the user that has no name yet, like the first selected one. The dialog names it, and
    // adds it to the list as it is or in the place of the paper that is selected.
    std::unique_ptr<NamedPaperItem> CreateTemporaryNamedPaperItem(SelectedNamedPaperItems const& selected);
    void AddNamedPaper(std::unique_ptr<NamedPaperItem> paper);
    void EditAndCreateNamedPaper(SelectedNamedPaperItems const& selected, ValueId const& name,
                                 std::unique_ptr<NamedPaperItem> paper);
    void CopyPrinterPapersToUserList(SelectedNamedPaperItems const& selected);
    // Of the user's papers.
    void DeleteItem(NamedPaperItem& paper);
    void DeleteItems(SelectedNamedPaperItems const& selected);
    void DeleteAllItems();  // of the list that the user has chosen
    void PrepareEdit();     // for what changes the papers in the settings itself

    // Nothing has been heard of this printer's papers yet.
    bool DeviceNeedsToBeQueried() const noexcept { return deviceNeedsToBeQueried_; }
    void RefreshPrinterPapers();  // asks the printer, and returns when it has answered
    void ExportUserPaperChanges();

    void ProcessNotification(INotification const& notification, unsigned priority) override;
    void Dump(bool) const {}

private:
    struct List {
        std::unique_ptr<NamedPaperItemList> items;  // null before it is first asked for
        bool isStale = false;
    };

    // Lists and edits.
    List& GetListOf(bool isUserList) noexcept { return isUserList ? userPapers_ : printerPapers_; }
    NamedPaperItemList& GetOrCreateNamedPaperItemList(bool isUserList);
    void SetListsStale() noexcept { printerPapers_.isStale = userPapers_.isStale = true; }
    void FollowActiveList();
    template <class Change>
    void ChangePapers(Change const& change);
    void CopyNamedPaperSettings(FeatureIdWithContext const& from, FeatureIdWithContext const& to);

    // Files.
    void ValidateNamedPapersImported();
    bool IsInSettings(bool isUserList) const;
    class Import;
    // What the file holds; nothing when it can't be read.
    std::optional<ByteBuffer> ImportPapers(std::filesystem::path const& file, KcapTranslator& translator,
                                           EventId const& event);
    std::filesystem::path GetPrinterPapersFile() const;  // empty without a printer's address

    // What the printer can do.
    void UpdateNamedPaperCapabilities();
    void ValidateUserPapersAgainstCurrentDevice();
    static void ValidateUserPaperOptionFeature(FeatureServices& services, NamedPaperItem& paper,
                                               FeatureIdWithContext const& path,
                                               std::optional<OptionCapability> const& capability);

    FeatureRefComponents const components_;
    std::unique_ptr<KcapTranslator> const printerPapersTranslator_;
    std::unique_ptr<KcapTranslator> const userPapersTranslator_;
    List printerPapers_;
    List userPapers_;
    bool isUserListActive_ = false;
    bool areNamedPapersSupported_ = false;
    bool arePapersImported_ = false;
    bool areEdited_ = false;              // the user has changed papers
    bool haveUserPapersChanged_ = false;  // since then, or since the user's file was written
    bool isExportDue_ = false;            // the user has closed the dialog, and the file wasn't written
    bool deviceNeedsToBeQueried_ = false;
    ByteBuffer userPapersInFile_;  // as this model last read or wrote them; others may have written since
};

}  // namespace drv
