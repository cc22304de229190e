// The places of the settings tree in which a constrained feature counts: at job level, in the covers, in the
// media collection of each exception page ... Each place is the path of the collection that holds the
// feature; the empty path is the job level. Places keep their order, and one may stand in a set twice.
//
// Constraints share 52 named sets. Each thread builds one when it first asks for it and keeps it.
#pragma once

#include <vector>

#include "datamodel/datamodeldll/settingidwithcontext.h"

inline namespace drv {

class ContextSetIterator;

class ContextSet {
public:
    using Context = SharedPtr<FeatureIdWithContext const>;

    void Add(FeatureIdWithContext const& context) { Add(Context(context.CloneFeature())); }
    void Add(Context const& context);   // shared: it must not change any more
    void Add(ContextSet const& other);  // takes the other set's places instead of its own
    ContextSet* Push(FeatureIdWithContext const& context) {
        Add(context);
        return this;
    }
    ContextSet operator|(ContextSet const& other) const;  // this set's places, then the other's
    void Erase(FeatureIdWithContext const& context);      // the first such place
    void Clear() noexcept { contexts_.clear(); }

    // Which item of a list the path goes through makes no difference.
    bool Contains(FeatureIdWithContext const& context) const;

    std::size_t GetSize() const noexcept { return contexts_.size(); }
    ContextSetIterator GetIterator() const noexcept;
    std::vector<Context>::const_iterator begin() const noexcept { return contexts_.begin(); }
    std::vector<Context>::const_iterator end() const noexcept { return contexts_.end(); }
    void Dump() const {}

    bool operator==(ContextSet const& other) const { return contexts_ == other.contexts_; }
    bool operator<(ContextSet const& other) const { return contexts_ < other.contexts_; }

    static ContextSet const& Job();
    static ContextSet const& FrontCover();
    static ContextSet const& BackCover();
    static ContextSet const& AnyCover();
    static ContextSet const& AnyInsert();
    static ContextSet const& AnyException();
    static ContextSet const& AnyUIException();
    static ContextSet const& JobEffectiveMediaCol();
    static ContextSet const& FrontCoverEffectiveMediaCol();
    static ContextSet const& BackCoverEffectiveMediaCol();
    static ContextSet const& AnyCoverMediaCol();
    static ContextSet const& AnyCoverEffectiveMediaCol();
    static ContextSet const& AnyInsertMediaCol();
    static ContextSet const& AnyInsertEffectiveMediaCol();
    static ContextSet const& AnyExceptionEffectiveMediaCol();
    static ContextSet const& AnyJobSpecialPagePadPrinting();
    static ContextSet const& AnyJobSpecialPagePadPrintingMediaCol();
    static ContextSet const& AnyJobSpecialPagePadPrintingEffectiveMediaCol();
    static ContextSet const& AnySpecialPagePadPrintingMediaColExceptJob();
    static ContextSet const& AnyJobOrSpecialPage();
    static ContextSet const& AnySpecialPage();
    static ContextSet const& AnyJobOrUISpecialPage();
    static ContextSet const& AnyJobOrSpecialPageMediaCol();
    static ContextSet const& AnyJobOrSpecialPageEffectiveMediaCol();
    static ContextSet const& AnySpecialPageMediaCol();
    static ContextSet const& AnySpecialPageEffectiveMediaCol();
    static ContextSet const& AnyJobOrInsertOrExceptionEffectiveMediaCol();
    static ContextSet const& AnyJobOrCoverOrException();
    static ContextSet const& AnyJobOrCoverOrExceptionEffectiveMediaCol();
    static ContextSet const& AnyJobOrException();
    static ContextSet const& AnyJobOrExceptionMediaCol();
    static ContextSet const& AnyJobOrExceptionEffectiveMediaCol();
    static ContextSet const& AnyJobOrUIException();
    static ContextSet const& AnyJobOrCover();
    static ContextSet const& AnyJobOrCoverMediaCol();
    static ContextSet const& AnyJobOrCoverEffectiveMediaCol();
    static ContextSet const& AnyEditableMediaColParent();
    static ContextSet const& AnyEditableMediaColParentExceptInputTraysCol();
    static ContextSet const& AnyEditableMediaColParentExceptJob();
    static ContextSet const& AnyEditableMediaCol();
    static ContextSet const& AnyEditableMediaColExceptJob();
    static ContextSet const& AnyEditableEffectiveCol();
    static ContextSet const& AnyEditableEffectiveMediaCol();
    static ContextSet const& AnyEditableEffectiveMediaColExceptJob();
    static ContextSet const& AnyInputTrayMediaCol();
    static ContextSet const& AnyInputTrayEffectiveMediaCol();
    static ContextSet const& AnyColorAdjustmentsCol();
    static ContextSet const& AnyAdjustCustomColorCol();
    static ContextSet const& AnyHighlightMapCustomCol();
    static ContextSet const& AnyHighlightMapCustomUICol();
    static ContextSet const& AnyHighlightMapSrgbCol();
    static ContextSet const& AnyHighlightMapHsvCol();

private:
    std::vector<Context> contexts_;
    bool containsWildcards_ = false;  // once it held one; never taken back
};

// Good until the set changes.
class ContextSetIterator {
public:
    explicit ContextSetIterator(ContextSet const& set) noexcept : set_(&set) {}

    bool MoreItems() const noexcept { return index_ < set_->GetSize(); }
    FeatureIdWithContext const& GetItemThenIncrement();  // throws ExceptionIteratorOutOfBounds at the end

private:
    ContextSet const* set_;
    std::size_t index_ = 0;
};

inline ContextSetIterator ContextSet::GetIterator() const noexcept { return ContextSetIterator(*this); }

}  // namespace drv
