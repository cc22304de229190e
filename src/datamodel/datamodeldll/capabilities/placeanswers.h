// Yes-or-no answers about settings and capabilities, kept until something changes on which they depend. The
// items of a list count as one place, since capabilities are the same for all of them.
#pragma once

#include <memory>
#include <optional>
#include <unordered_map>

#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"

namespace drv {

class PlaceAnswers {
public:
    std::optional<bool> Find(SettingIdWithContext const& path) const {
        auto const found = answers_.find(path);
        if (found == answers_.end() || found->second.round != round_) return {};
        return found->second.value;
    }
    void Store(SettingIdWithContext const& path, bool value);
    void ForgetAll() noexcept { ++round_; }

private:
    struct Answer {
        std::uint64_t round;
        bool value;
    };
    using Key = std::unique_ptr<SettingIdWithContext const>;

    static SettingIdWithContext const& GetPath(Key const& key) noexcept { return *key; }
    static SettingIdWithContext const& GetPath(SettingIdWithContext const& path) noexcept { return path; }
    static std::size_t GetHash(SettingIdWithContext const& path);
    static bool AreEqual(SettingIdWithContext const& left, SettingIdWithContext const& right);

    struct Hash {
        using is_transparent = void;
        std::size_t operator()(auto const& key) const { return GetHash(GetPath(key)); }
    };
    struct Equal {
        using is_transparent = void;
        bool operator()(auto const& left, auto const& right) const {
            return AreEqual(GetPath(left), GetPath(right));
        }
    };

    std::unordered_map<Key, Answer, Hash, Equal> answers_;
    std::uint64_t round_ = 0;
};

}  // namespace drv
