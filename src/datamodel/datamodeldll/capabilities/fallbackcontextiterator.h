// The less specific places in which to look for what isn't stated of a setting itself: its capabilities, its
// default. For a media type in the media collection of an insert these are, among others, the media type in
// the media collection, the one in an insert, and the media type by itself. Whoever looks tries the exact
// path first, then these in their order, and stops at the first that has what is wanted.
//
// The levels of a path are the collections that the setting stands in. Combinations of them that keep their
// order are places, and so are variants of these in which one level gives way to its counterpart: a
// collection to its companion for contexts, such as "cover-front" to "cover-front-context", and a companion
// to its collection.
#pragma once

#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"

namespace drv {

class FallbackContextIterator {
public:
    // `offersPlainCollection`: a collection without any context is a candidate, too.
    FallbackContextIterator(SettingIdWithContext const& setting, bool offersPlainCollection);

    bool MoreContexts() const noexcept;
    // The next candidate, which lives until the next call. After the last one, the setting itself.
    SettingIdWithContext const& GetNext();
    // Whether the last candidate was no variant.
    bool IsUnchangedCandidate() const noexcept { return isUnchanged_; }

private:
    using Element = SettingIdWithContext::Element;
    using Elements = SettingIdWithContext::Elements;
    using Combination = std::uint32_t;  // bit 0 stands for the outermost level in play

    struct Level {
        Elements asItIs;
        Element counterpart;  // or null
        bool isCompanion;     // which stands in no variant as it is
    };

    void SetLevels(SettingIdWithContext const& context);
    void SetCombinations();
    void MakeCandidate(Combination levels, std::size_t variant);

    std::unique_ptr<SettingIdWithContext> const setting_;
    std::unique_ptr<SettingIdWithContext> const candidate_;
    Elements plainSetting_;
    bool hasPlainCandidate_ = true;
    std::vector<Level> levels_;
    std::size_t outermost_ = 0;  // of the levels in play
    std::vector<Combination> combinations_;
    std::size_t combination_ = 0;  // the one in hand
    std::size_t variant_ = 1;      // 0: none, which for the first combination is the exact path
    bool isFinished_;
    bool isUnchanged_ = false;
};

}  // namespace drv
