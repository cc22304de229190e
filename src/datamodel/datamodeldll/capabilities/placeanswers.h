// Yes-or-no answers about settings and capabilities, kept until something changes on which they depend. The
// items of a list count as one place, since capabilities are the same for all of them.
#pragma once

#include <optional>
#include <unordered_map>

#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"

namespace drv {

class PlaceAnswers {
public:
    std::optional<bool> Find(SettingIdWithContext const& path) const {
        auto const found = answers_.find(MakeKey(path));
        if (found == answers_.end() || found->second.round != round_) return {};
        return found->second.value;
    }
    void Store(SettingIdWithContext const& path, bool value) { answers_[MakeKey(path)] = {round_, value}; }
    void ForgetAll() noexcept { ++round_; }

private:
    using Key = SmallVector<std::uint32_t, 6>;
    struct Hash {
        std::size_t operator()(Key const& key) const noexcept;
    };
    struct Answer {
        std::uint64_t round;
        bool value;
    };

    static Key MakeKey(SettingIdWithContext const& path);

    std::unordered_map<Key, Answer, Hash> answers_;
    std::uint64_t round_ = 0;
};

}  // namespace drv
