/*
 * Checks that the name lookup gives an enumerator's own spelling, and one fixed text for numbers
 * that have no name.
 */
#include <gtest/gtest.h>

#include "datamodel/attributes/datamodelids.h"

namespace drv {

TEST(DataModelIds, NamesKnownNumbersAndNoOthers) {
    EXPECT_STREQ(GetDebugName(E_CAPABILITIES_FULLY_VALIDATED), "E_CAPABILITIES_FULLY_VALIDATED");
    EXPECT_STREQ(GetDebugName(EventEnum{21014}), "UNKNOWN!") << "a gap between the events";
    EXPECT_STREQ(GetDebugName(EventEnum{21066}), "EVENT_SETTINGS_LIST_ITEMS_DELETED");
}

}  // namespace drv
