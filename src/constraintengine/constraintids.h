// The words in which conditions, the states of settings and the constraint engine talk to each other.
#pragma once

#include <cstdint>

#include "datamodel/attributes/datamodelids.h"

namespace drv {
inline namespace DataModelIds {

// How the value of a setting is compared with the value of a test. CONTAINS and its opposite are for settings
// that hold several options. The INVERSE ones compare with the negative number.
enum tagComparisonEnum : std::int32_t {
    EQUAL_TO = 27001,
    NOT_EQUAL_TO = 27002,
    LESS_THAN = 27003,
    GREATER_THAN = 27004,
    LESS_THAN_OR_EQUAL_TO = 27005,
    GREATER_THAN_OR_EQUAL_TO = 27006,
    EQUAL_TO_INVERSE_OF = 27007,
    NOT_EQUAL_TO_INVERSE_OF = 27008,
    CONTAINS = 27009,
    DOES_NOT_CONTAIN = 27010,
};

// Whether a set names what is meant, or all that isn't.
enum tagSetIncludeOrExcludeEnum : std::int32_t {
    SET_INCLUDE = 28001,
    SET_EXCLUDE = 28002,
};

// What a condition is found to be, and what it is asked to become.
enum ConditionStateEnum : std::int32_t {
    CONDITION_FALSE = 0,
    CONDITION_FALSE_AND_FIXED = 1,  // no change of a value that the engine may make turns it over
    CONDITION_TRUE = 2,
    CONDITION_TRUE_AND_FIXED = 3,
    CONDITION_TRUE_THROUGH_JOB_LEVEL = 4,  // a special page leaves the choice to the job, whose value fits
    CONDITION_CLEAR = 5,                   // asked for: take back what the constraint did
};

constexpr bool IsTrue(ConditionStateEnum state) noexcept {
    return state == CONDITION_TRUE || state == CONDITION_TRUE_AND_FIXED ||
           state == CONDITION_TRUE_THROUGH_JOB_LEVEL;
}

// How far a condition may go to reach the state it is asked for.
enum RectifyConditionEnum : std::int32_t {
    RECTIFY_FORCE = 30,    // change the value even where that breaks other constraints
    RECTIFY_ATTEMPT = 31,  // refuse such a change and tell the priority of what is in the way
};

}  // namespace DataModelIds
}  // namespace drv
