// The covers of a job: one in front, one behind. Each is a collection in the settings, and an option says
// which of them the job has. Whoever changes one of these need not care for the others: this keeps them in
// step.
#pragma once

#include "datamodel/specialpages/specialpageitem.h"

namespace drv {

class FeatureServices;

class CoverItem final : public SpecialPageItem {
public:
    enum Which_Cover_Enum : std::int32_t { WHICH_COVER_FRONT = 0, WHICH_COVER_BACK = 1 };

    CoverItem(Settings& settings, Which_Cover_Enum cover);

    static bool IsAnInstanceOf(SpecialPageItem const& item) {
        return dynamic_cast<CoverItem const*>(&item) != nullptr;
    }
    Which_Cover_Enum GetWhichCover() const noexcept { return cover_; }
    bool IsCoverBlank() const;  // nothing is printed on it
    bool operator==(CoverItem const& other) const noexcept { return cover_ == other.cover_; }
    bool operator<(CoverItem const& other) const noexcept { return cover_ < other.cover_; }

    static CKString GetDumpDisplayString(Which_Cover_Enum cover) {
        return cover == WHICH_COVER_FRONT ? "Front Cover" : "Back Cover";
    }
    CKString GetDumpDisplayString(bool verbose) const override;

private:
    Which_Cover_Enum const cover_;
};

class CoverSummaryItem final : public SpecialPageSummaryItemOfKind<CoverSummaryItem> {
public:
    explicit CoverSummaryItem(CoverItem const& cover) : cover_(&cover) {}

    CoverItem const& GetCoverItem() const noexcept { return *cover_; }
    bool operator==(CoverSummaryItem const& other) const { return *cover_ == *other.cover_; }
    bool operator<(CoverSummaryItem const& other) const { return *cover_ < *other.cover_; }

    std::uint32_t GetStartingPage() const override;  // 0, or beyond all pages
    OrderEnum GetSamePageOrderEnum() const override;
    SpecialPageItem const& GetSpecialPageItem() const override { return *cover_; }
    CKString GetDumpDisplayString(bool verbose) const override {
        return cover_->GetDumpDisplayString(verbose);
    }

private:
    CoverItem const* cover_;
};

// A cover needs a printer that supports it and the option. What the option says of another one waits until
// the printer does.
class Covers final : public IObserver, public ISpecialPagesSource {
public:
    // Follows the settings if they are the current ones.
    Covers(FeatureServices& services, Settings& settings);
    Covers(Covers const&) = delete;
    Covers& operator=(Covers const&) = delete;

    CoverItem const& GetFrontCover() const noexcept { return front_; }
    CoverItem const& GetBackCover() const noexcept { return back_; }
    enum Support { kAskAgain, kAsKnown };
    bool IsAFrontCover(Support support = kAskAgain);
    bool IsABackCover(Support support = kAskAgain);

    void RegisterForChangeNotifications();
    void UnregisterForChangeNotifications();
    void ProcessNotification(INotification const& notification, unsigned priority) override;

    void FollowOption();  // specifies the covers that the option says, and no others
    void EnsurePaperSizeIsSpecified(Dimension const& width, Dimension const& height, bool onlyBlankCovers);
    void DeleteItem(SpecialPageItem const& item);  // which may be of any kind
    void DeleteAllItems();
    void AddSummaryItemsToSummaryItemList(SpecialPagesSummaryItemList& summary) const override;

private:
    struct Changes {
        bool option = false, front = false, back = false;
    };

    std::vector<FeatureIdWithContext> GetWatchedSettings() const;
    void QuerySupport(Changes const& which);
    bool HasCover(tagValueEnum onlyThisOne, Support support);
    void FollowCovers(Changes const& changed);
    tagValueEnum GetOption() const;  // kUnspecified without one
    void SetOption(tagValueEnum option);
    void RemoveCoverAndSetToDefaults(FeatureIdWithContext const& cover);

    FeatureServices& services_;
    Settings& settings_;
    bool const isCurrent_;
    bool isRegistered_ = false;
    Changes supported_;
    bool isOptionPending_ = false;
    CoverItem front_;
    CoverItem back_;
};

}  // namespace drv
