/*
 * Checks how capabilities stated at outer levels are filled into the collections nested inside
 * them. The tests state capabilities through the fixture, run Populate, and read single places
 * back as text. Changes reach the observer only once NotifyObservers is called after Populate.
 */
#include "datamodel/translators/validation/capabilitiestransformer.h"

#include "datamodel/dictionaries/featuretable.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/translators/filters/featuresetfilters.h"
#include "drvmodel/support/capabilitiesmodel.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kCoverFront = FeatureNamed("cover-front"), kMediaType = FeatureNamed("media-type");

}  // namespace

class CapabilitiesTransformation : public CapabilitiesModel {
protected:
    void Populate() {
        AllFeaturesAttributeFilter const filter(policies, IOECONTEXT_INCLUSIVE, AttributeFilter::kAllValues);
        // The report is given the list of attributes before the transformer runs, and is sent only
        // after the transformer has finished with it.
        ImportReport report(stated, filter, E_INTERNAL_DATA_CURRENT_VERSION, FeatureIdWithContext(),
                            stated.GetListOfAttributes());
        CapabilitiesTransformer(stated, report).FullyPopulateCapabilities();
        report.Send(true);
    }
    // Whether something is stated in this very place, and what.
    std::string GetStated(CapabilityIdWithContext const& capability) const {
        // The clone is null when nothing is stated in this exact place, so it is tested before
        // being turned into text.
        auto const value = stated.CloneAttributeValue(capability);
        return value ? ToText(*value) : "";
    }
    std::string GetMembers(FeatureIdWithContext const& collection) const {
        return GetStated({collection, CAPTYPE_SUPPORTED_FEATURES});
    }
    std::string GetRequired(FeatureIdWithContext const& collection) const {
        // The required list is looked up under kJobFeature together with its type, while the list
        // of members needs the type alone.
        return GetStated({collection, CapabilityId(kJobFeature, CAPTYPE_REQUIRED_FEATURES)});
    }

    // A reference into the fixture's own capabilities, so whatever the tests add there is visible
    // here without copying.
    Settings& stated = capabilities.GetCapabilitiesSettings();
};

TEST_F(CapabilitiesTransformation, StatesInEachCollectionWhatHoldsThere) {
    FeatureIdWithContext const insert = Path(kInserts, Item{0});
    FeatureIdWithContext const media = Path(kInserts, Item{0}, kMediaCollection);
    FeatureIdWithContext const weight(media, kMediaWeight);
    Support({}, {kCopies, kMediaCollection, kInserts});
    Support(insert, {kCopies, kMediaCollection});
    Support(Path(kMediaCollection), {kMediaWeight, kMediaType});
    // One list for the whole job, which is cut down per collection to the members it has. The
    // sides are supported nowhere and drop out; the media type is left out at the top and in the
    // insert, but stays in the insert's media.
    capabilities.AddListOfFeaturesRequiredCapability({}, {kCopies, kSides, kMediaType}, kReplaceItems);
    capabilities.AddIntegerRangeCapability(Path(kCopies), {1, 999});
    capabilities.AddListOfRangesCapability(Path(kMediaCollection, kMediaWeight), {{60, 300}}, kReplaceItems);
    // The insert's media has a narrower range than the shared 60 to 300, and filling in must not
    // overwrite it.
    capabilities.AddListOfRangesCapability(weight, {{60, 90}}, kReplaceItems);
    changes.RegisterObserver(observer, SETTINGS_CAPABILITIES, Path(kAnyFeature), FEAT_CHANGE_VALUE_CHANGED,
                             OBSERVER_PRIORITY_FEATURE_READ_ONLY);
    Populate();
    changes.NotifyObservers();
    // Only the copies gain a value in the insert, 1 to 999 from the top level. The weight already
    // had its own range there, so nothing is told about it.
    EXPECT_EQ(observer.told, Told{"[insert-sheet/#0/copies]"});

    EXPECT_EQ(GetMembers(media), "[media-weight-metric media-type]");
    EXPECT_EQ(GetStated({FeatureIdWithContext(insert, kCopies), CAPTYPE_INT_RANGE}), "1x999");
    EXPECT_EQ(GetStated({weight, CAPTYPE_LIST_OF_RANGES}), "[60x90]") << "its own";
    EXPECT_EQ(GetRequired({}), "[copies]");
    EXPECT_EQ(GetRequired(insert), "[copies]");
    EXPECT_EQ(GetRequired(media), "[media-type]") << "which the insert itself doesn't have";
    EXPECT_EQ(GetMembers(Path(kCoverFront, kMediaCollection)), "") << "there is no cover";

    observer.told.clear();
    // A second run must find nothing left to fill in: the same text as before, and no observer
    // told.
    std::string const text = ToText(stated.GetListOfAttributes());
    Populate();
    changes.NotifyObservers();
    EXPECT_EQ(ToText(stated.GetListOfAttributes()), text);
    EXPECT_EQ(observer.told, Told{});
}

TEST_F(CapabilitiesTransformation, ACollectionInheritsFromTheNearestOneAroundIt) {
    FeatureIdWithContext const insert = Path(kInserts, Item{0});
    FeatureIdWithContext const cover(insert, kCoverFront);
    Support({}, {kCopies, kInserts});
    Support(insert, {kCopies, kCoverFront});
    Support(cover, {kCopies});
    capabilities.AddIntegerRangeCapability(Path(kCopies), {1, 999});
    // The cover lies inside the insert, so the search outwards meets 1 to 5 before it gets to 1 to
    // 999 at the top.
    capabilities.AddIntegerRangeCapability({insert, kCopies}, {1, 5});
    Populate();
    EXPECT_EQ(GetStated({FeatureIdWithContext(cover, kCopies), CAPTYPE_INT_RANGE}), "1x5");
}

TEST_F(CapabilitiesTransformation, EndsForCollectionsThatSupportEachOther) {
    Support({}, {kCoverFront});
    Support(Path(kCoverFront), {kMediaCollection});
    // Closes a circle: the cover holds media, which holds a cover again. Following it blindly
    // would nest without end.
    Support(Path(kMediaCollection), {kCoverFront, kMediaType});
    Populate();
    EXPECT_EQ(GetMembers(Path(kCoverFront, kMediaCollection)), "[cover-front media-type]");
    // The first round through the circle is filled in, but the media inside the repeated cover is
    // not.
    EXPECT_EQ(GetMembers(Path(kCoverFront, kMediaCollection, kCoverFront, kMediaCollection)), "");

    std::vector<FeatureId> collections;
    for (auto const& row : FeatureRows())
        if (row.policies.parentType == E_MANAGED_CONTEXT_PARENT) collections.push_back(row.number);
    // Every collection now supports all of them, itself included. With only three, unchecked
    // nesting would give 3, 9, then 27 paths, and so on.
    for (FeatureId const& collection : collections) Support(FeatureIdWithContext(collection), collections);
    Support({}, collections);
    // Nothing is compared afterwards; the test passes by coming back from this call.
    Populate();
}

}  // namespace drv
