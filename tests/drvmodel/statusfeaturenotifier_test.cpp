/*
 * Checks that a StatusFeatureNotifier, run over a set of changed settings, picks out the status
 * features and enters each in a FeatureListCache under the collection it belongs to.
 */
#include "datamodel/datamodeldll/capabilities/statusfeaturenotifier.h"

#include <gtest/gtest.h>

#include "datamodel/dictionaries/vocabulary.h"
#include "drvmodel/support/paths.h"
#include "drvmodel/support/policies.h"

namespace drv {

TEST(StatusFeatureNotifier, FindsStatusFeaturesByTheirCollection) {
    constexpr tagFeatureEnum kCopies = FeatureNamed("copies"), kMedia = FeatureNamed("media-col"),
                             kAlerts = FeatureNamed("alert-status-col"),
                             kAdministratorLocation = FeatureNamed("administrator-location");
    SetOfSettingIds changed;
    changed.InsertSetting(Path(kCopies));
    changed.InsertSetting(Path(kAdministratorLocation));
    // The item number is dropped: this one is found under the list itself. With the same feature
    // at the top that makes two entries, as neither of the two "copies" adds one.
    changed.InsertSetting(Path(kAlerts, Item{2}, kAdministratorLocation));
    changed.InsertSetting(Path(kMedia, kCopies));
    Policies const policies;
    FeatureListCache found("Test");
    changed.ForEach(StatusFeatureNotifier(policies, found));
    ASSERT_EQ(found.GetEntries().size(), 2u);
    for (auto const& collection : {Path(), Path(kAlerts)})
        EXPECT_TRUE(found.GetSupportedFeatures(collection).IsFeatureIdInSet(kAdministratorLocation));
}

}  // namespace drv
