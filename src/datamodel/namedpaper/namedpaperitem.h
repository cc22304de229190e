// A named paper: a full description of a paper, which users keep under a name and apply to a job in one step.
// It stands in the settings as an item of one of two lists, the printer's papers and the user's own. This is
// the handle on one such item, with what the model has found out about it. Lists (namedpaperlist.h) own most
// of them, the user's dialog those that it is still preparing; all are used on the data model's thread.
#pragma once

#include <memory>

#include "datamodel/datamodeldll/settings/settings.h"

namespace drv {

class FeatureServices;

class NamedPaperItem {
public:
    NamedPaperItem(Settings& settings, FeatureIdWithContext const& path);
    NamedPaperItem(Settings& settings, unsigned index, bool isUserPaper);
    // The same paper. Whether it is in use, and what the printer can't take of it, has to be found out anew.
    NamedPaperItem(NamedPaperItem const& other);
    NamedPaperItem& operator=(NamedPaperItem const&) = delete;

    // These add a paper at the end of the user's list in the settings.
    static std::unique_ptr<NamedPaperItem> CreateNewItem(Settings& settings, ValueId const& name);
    static std::unique_ptr<NamedPaperItem> CreateCopyButWithDifferentName(NamedPaperItem const& paper,
                                                                          ValueId const& name);

    ValueId const& GetName() const noexcept { return name_; }  // the unspecified value while it has none
    void SetNameInSettings(ValueId const& name);
    // Reads the name again. All else has to be found out anew.
    void ReinitializeFromSettings();

    // Where a paper stands. Its list keeps that right while others come and go.
    struct Place {
        FeatureIdWithContext path;
        bool isDeleted = false;
    };
    SharedPtr<Place> const& GetPlace() const noexcept { return place_; }
    FeatureIdWithContext const& GetFeatureIdWithContext() const noexcept { return place_->path; }
    // The item has another place in its list; what stands there stays.
    void SetFeatureIdWithContext(FeatureIdWithContext const& path) { place_->path = path; }
    // It has gone from the settings. Whoever still has the item can do nothing more with it.
    bool IsDeleted() const noexcept { return place_->isDeleted; }

    // One that the user's dialog has put into the list for as long as it prepares it.
    bool IsTemporary() const noexcept { return isTemporary_; }
    void SetIsTemporary(bool isTemporary) noexcept { isTemporary_ = isTemporary; }
    bool IsUsedInJob() const noexcept { return isUsedInJob_; }
    void SetIsUsedInJob(bool isUsedInJob) noexcept { isUsedInJob_ = isUsedInJob; }

    bool IsNameOnly() const;  // nothing else is known of it

    // What the printer can't take. NamedPaperServices looks that up for a whole list; it begins here.
    void ValidateAgainstCurrentDevice(FeatureServices const&) noexcept;
    void IdentifyFeatureAsUnsupported(FeatureId const& feature) { unsupported_.push_back(feature); }
    void IdentifyFeatureAsHavingAnUnsupportedValue(FeatureId const& feature) {
        unsupportedValues_.push_back(feature);
    }
    bool ContainsUnsupportedFeatures() const noexcept { return !unsupported_.empty(); }
    bool ContainsUnsupportedValues() const noexcept { return !unsupportedValues_.empty(); }
    std::vector<FeatureId> const& GetFeaturesWithUnsupportedValues() const noexcept {
        return unsupportedValues_;
    }

    // By name as people read it, whatever the case.
    bool operator==(NamedPaperItem const& other) const { return CompareNames(other) == 0; }
    bool operator<(NamedPaperItem const& other) const { return CompareNames(other) < 0; }

    CKString GetDumpDisplayString(bool verbose) const;
    void Dump(bool) const {}

private:
    int CompareNames(NamedPaperItem const& other) const {
        return name_.GetDisplayString().CompareNoCase(other.name_.GetDisplayString());
    }

    Settings& settings_;
    SharedPtr<Place> const place_;
    ValueId name_;
    bool isTemporary_ = false;
    bool isUsedInJob_ = false;
    std::vector<FeatureId> unsupported_;
    std::vector<FeatureId> unsupportedValues_;
};

}  // namespace drv
