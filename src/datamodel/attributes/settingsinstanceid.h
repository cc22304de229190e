// Which settings tree of a data model a path belongs to.
#pragma once

#include "base/ckstring.h"
#include "datamodel/attributes/datamodelids.h"

namespace drv {

// Forms a tree of two levels: SETTINGS_ANY on top and each other value directly below it.
class SettingsInstanceId {
public:
    SettingsInstanceId(SettingsEnum settings = SETTINGS_ANY) noexcept : settings_(settings) {}

    SettingsEnum GetSettingsEnum() const noexcept { return settings_; }
    std::uint32_t GetValueForChecksum() const noexcept { return static_cast<std::uint32_t>(settings_); }
    bool IsWildcard() const noexcept { return settings_ == SETTINGS_ANY; }
    bool HasParent() const noexcept { return !IsWildcard(); }
    // The wildcard is its own parent, so a walk upwards must stop when HasParent is false.
    SettingsInstanceId GetParent() const noexcept { return SETTINGS_ANY; }

    // A wildcard on either side matches. SETTINGS_ANY against SETTINGS_CAPABILITIES is true here
    // but false in the next method, which accepts the wildcard only as its argument.
    bool IsEqualWithWildcards(SettingsInstanceId const& other) const noexcept {
        return IsWildcard() || IsEqualWithWildcardsOnlyOnRight(other);
    }
    bool IsEqualWithWildcardsOnlyOnRight(SettingsInstanceId const& other) const noexcept {
        return *this == other || other.IsWildcard();
    }
    friend bool operator==(SettingsInstanceId const&, SettingsInstanceId const&) noexcept = default;
    // Orders by number and gives the wildcard no special treatment, which keeps it consistent with
    // ==.
    bool operator<(SettingsInstanceId const& other) const noexcept { return settings_ < other.settings_; }

    static CKString GetDebugDisplayString(SettingsEnum settings) { return GetDebugName(settings); }
    CKString GetEnumDebugDisplayString() const { return GetDebugName(settings_); }
    void Dump() const {}

private:
    SettingsEnum settings_;
};

}  // namespace drv
