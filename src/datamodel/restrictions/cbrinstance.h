// What an administrator doesn't let a user print, as the printer's reply says it:
//
//   <context-based-restrictions syntax="1setOf">
//     <value syntax="collection">
//       <context syntax="collection"> who, in which programs, on which days and at which times
//       <restricted syntax="collection"> which features, and which values of settings
//       <color-effects-type syntax="keyword"> what to take instead of a restricted value
//
// An instance is one restriction. Constraints carry it, so that the user can be told why a value is off.
#pragma once

#include <optional>

#include "constraintengine/contexts/valset.h"
#include "constraintengine/stating/constraintmessages.h"
#include "datamodel/restrictions/cbrtimewindows.h"

namespace drv {

class Settings;

// Of the print job for which restrictions are looked at.
struct CbrCircumstances {
    ValueId application;               // of "creator-name-pdl"
    std::tm now;                       // on this computer's clock
    std::int64_t clockDifference = 0;  // seconds by which this clock is ahead of the printer's
};

// When a restriction holds. The printer answers for one user, so a user's name always fits.
struct CbrContext {
    std::optional<CKString> userName;
    CKString userDomain;
    ValSet applications;        // in which it holds; empty: no matter
    ValSet applicationsAllBut;  // in which it doesn't; empty: no matter
    std::optional<CbrTimeWindows> times;
    // By the circumstances with which the reply was read.
    bool isInApplication = false;
    bool isInTime = false;

    bool HasApplications() const { return !applications.IsEmpty() || !applicationsAllBut.IsEmpty(); }
    bool IsInEffect() const { return (!HasApplications() || isInApplication) && (!times || isInTime); }
    bool operator==(CbrContext const&) const = default;
};

struct CbrRestrictedFeature {
    FeatureId feature;
    ValSet values;        // empty: the feature as a whole, which then must have no value
    ValueId replacement;  // what to take instead; unspecified when the printer doesn't say so

    bool operator==(CbrRestrictedFeature const& other) const {
        return feature == other.feature && values == other.values;
    }
};

class CbrInstance final : public IConstraintMsgRequest {
public:
    using Restricted = std::vector<CbrRestrictedFeature>;

    // There is at least one restricted feature. Of several, only the combination is restricted.
    CbrInstance(CbrContext context, Restricted restricted);

    CbrContext const& GetContext() const noexcept { return context_; }
    Restricted const& GetRestrictedFeatures() const noexcept { return restricted_; }

    bool IsEqual(IConstraintMsgRequest const& other) const override { return this == &other; }
    bool LessThan(IConstraintMsgRequest const& other) const override;

private:
    CbrContext const context_;
    Restricted const restricted_;
    std::uint32_t const number_;  // grows in the order of making
};

ValueId GetDayOfWeek(std::size_t day);  // of "days-of-week"; 0 and 7 are Sunday

using CbrList = std::vector<SharedPtr<CbrInstance>>;

// All restrictions in a tree that holds a reply. Those that say nothing, or what can't be understood, are
// left out.
CbrList ReadCbrList(Settings const& reply, CbrCircumstances const& circumstances);

}  // namespace drv
