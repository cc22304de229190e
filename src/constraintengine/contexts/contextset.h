// The places of the settings tree in which a constrained feature counts: at job level, in the covers, in the
// media collection of each exception page ... Each place is the path of the collection that holds the
// feature; the empty path is the job level. Places keep their order, and one may stand in a set twice. Copies
// of a set share its places until one of them changes.
//
// Constraints share 52 named sets. Each thread builds one when it first asks for it and keeps it.
#pragma once

#include <vector>

#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"

namespace drv {

class ContextSetIterator;

class ContextSet {
public:
    using Context = SharedPtr<FeatureIdWithContext const>;
    using Contexts = std::vector<Context>;

    ContextSet() : contexts_(MakeShared<Contexts>()) {}

    void Add(FeatureIdWithContext const& context) { Add(Context(context.CloneFeature())); }
    void Add(Context const& context);   // shared: it must not change any more
    void Add(ContextSet const& other);  // takes the other set's places instead of its own
    ContextSet* Push(FeatureIdWithContext const& context) {
        Add(context);
        return this;
    }
    ContextSet operator|(ContextSet const& other) const;  // this set's places, then the other's
    void Erase(FeatureIdWithContext const& context);      // the first such place
    void Clear() { contexts_ = MakeShared<Contexts>(); }

    // Which item of a list a path goes through makes no difference.
    bool Contains(FeatureIdWithContext const& context) const;

    std::size_t GetSize() const noexcept { return contexts_->size(); }
    ContextSetIterator GetIterator() const noexcept;
    Contexts::const_iterator begin() const noexcept { return contexts_->begin(); }
    Contexts::const_iterator end() const noexcept { return contexts_->end(); }
    void Dump() const {}

    bool operator==(ContextSet const& other) const { return contexts_ == other.contexts_; }
    bool operator<(ContextSet const& other) const { return contexts_ < other.contexts_; }

    static ContextSet const& Named(int index);  // by their rows in namedcontextsets.cpp, 0 to 51
    // clang-format off
    static ContextSet const& Job()                                           { return Named( 0); }
    static ContextSet const& FrontCover()                                    { return Named( 1); }
    static ContextSet const& BackCover()                                     { return Named( 2); }
    static ContextSet const& AnyCover()                                      { return Named( 3); }
    static ContextSet const& AnyInsert()                                     { return Named( 4); }
    static ContextSet const& AnyException()                                  { return Named( 5); }
    static ContextSet const& AnyUIException()                                { return Named( 6); }
    static ContextSet const& JobEffectiveMediaCol()                          { return Named( 7); }
    static ContextSet const& FrontCoverEffectiveMediaCol()                   { return Named( 8); }
    static ContextSet const& BackCoverEffectiveMediaCol()                    { return Named( 9); }
    static ContextSet const& AnyCoverMediaCol()                              { return Named(10); }
    static ContextSet const& AnyCoverEffectiveMediaCol()                     { return Named(11); }
    static ContextSet const& AnyInsertMediaCol()                             { return Named(12); }
    static ContextSet const& AnyInsertEffectiveMediaCol()                    { return Named(13); }
    static ContextSet const& AnyExceptionEffectiveMediaCol()                 { return Named(14); }
    static ContextSet const& AnyJobSpecialPagePadPrinting()                  { return Named(15); }
    static ContextSet const& AnyJobSpecialPagePadPrintingMediaCol()          { return Named(16); }
    static ContextSet const& AnyJobSpecialPagePadPrintingEffectiveMediaCol() { return Named(17); }
    static ContextSet const& AnySpecialPagePadPrintingMediaColExceptJob()    { return Named(18); }
    static ContextSet const& AnyJobOrSpecialPage()                           { return Named(19); }
    static ContextSet const& AnySpecialPage()                                { return Named(20); }
    static ContextSet const& AnyJobOrUISpecialPage()                         { return Named(21); }
    static ContextSet const& AnyJobOrSpecialPageMediaCol()                   { return Named(22); }
    static ContextSet const& AnyJobOrSpecialPageEffectiveMediaCol()          { return Named(23); }
    static ContextSet const& AnySpecialPageMediaCol()                        { return Named(24); }
    static ContextSet const& AnySpecialPageEffectiveMediaCol()               { return Named(25); }
    static ContextSet const& AnyJobOrInsertOrExceptionEffectiveMediaCol()    { return Named(26); }
    static ContextSet const& AnyJobOrCoverOrException()                      { return Named(27); }
    static ContextSet const& AnyJobOrCoverOrExceptionEffectiveMediaCol()     { return Named(28); }
    static ContextSet const& AnyJobOrException()                             { return Named(29); }
    static ContextSet const& AnyJobOrExceptionMediaCol()                     { return Named(30); }
    static ContextSet const& AnyJobOrExceptionEffectiveMediaCol()            { return Named(31); }
    static ContextSet const& AnyJobOrUIException()                           { return Named(32); }
    static ContextSet const& AnyJobOrCover()                                 { return Named(33); }
    static ContextSet const& AnyJobOrCoverMediaCol()                         { return Named(34); }
    static ContextSet const& AnyJobOrCoverEffectiveMediaCol()                { return Named(35); }
    static ContextSet const& AnyEditableMediaColParent()                     { return Named(36); }
    static ContextSet const& AnyEditableMediaColParentExceptInputTraysCol()  { return Named(37); }
    static ContextSet const& AnyEditableMediaColParentExceptJob()            { return Named(38); }
    static ContextSet const& AnyEditableMediaCol()                           { return Named(39); }
    static ContextSet const& AnyEditableMediaColExceptJob()                  { return Named(40); }
    static ContextSet const& AnyEditableEffectiveCol()                       { return Named(41); }
    static ContextSet const& AnyEditableEffectiveMediaCol()                  { return Named(42); }
    static ContextSet const& AnyEditableEffectiveMediaColExceptJob()         { return Named(43); }
    static ContextSet const& AnyInputTrayMediaCol()                          { return Named(44); }
    static ContextSet const& AnyInputTrayEffectiveMediaCol()                 { return Named(45); }
    static ContextSet const& AnyColorAdjustmentsCol()                        { return Named(46); }
    static ContextSet const& AnyAdjustCustomColorCol()                       { return Named(47); }
    static ContextSet const& AnyHighlightMapCustomCol()                      { return Named(48); }
    static ContextSet const& AnyHighlightMapCustomUICol()                    { return Named(49); }
    static ContextSet const& AnyHighlightMapSrgbCol()                        { return Named(50); }
    static ContextSet const& AnyHighlightMapHsvCol()                         { return Named(51); }
    // clang-format on

private:
    Contexts& Edit();  // this set's own

    SharedPtr<Contexts> contexts_;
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
