/*
 * Checks how a CapabilitiesManager keeps and answers what is supported, required, changeable and
 * allowed as a value in different places of a job. Tests state capabilities through the manager or
 * the fixture's Support and read them back; a statement about an unsupported setting is kept but
 * hidden until the setting is supported. Places share statements: the media of inserts and cover
 * take theirs from the job's media until they have their own, and links tie lists together
 * explicitly. Observers show which changes are told and how often. The order of stating, marking
 * as populated and reading therefore decides what a test sees.
 */
#include "datamodel/datamodeldll/capabilities/capabilitiesmanager.h"

#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/translators/attributebyteslisttranslator.h"
#include "datamodel/translators/filters/featuresetfilters.h"
#include "drvmodel/support/capabilitiesmodel.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kCoverFront = FeatureNamed("cover-front");
constexpr tagFeatureEnum kMediaCollectionCompanion = FeatureNamed("media-col-context");
constexpr tagFeatureEnum kMediaType = FeatureNamed("media-type");
constexpr tagFeatureEnum kMediaOrderCount = FeatureNamed("media-order-count");
constexpr tagFeatureEnum kWidth = FeatureNamed("x-dimension");
constexpr tagFeatureEnum kResolution = FeatureNamed("printer-resolution");
constexpr tagFeatureEnum kKpifPrint = FeatureNamed("kdrv-print-kpif");
constexpr tagFeatureEnum kAlerts = FeatureNamed("alert-status-col");
constexpr tagFeatureEnum kAlertText = FeatureNamed("alert-text-brief");
constexpr tagValueEnum kOneSided = ValueNamed(kSides, "one-sided");
constexpr tagValueEnum kShortEdge = ValueNamed(kSides, "two-sided-short-edge");

// A path without any feature stands for the job as a whole.
FeatureIdWithContext const kJob;
FeatureIdWithContext const kJobMedia = Path(kMediaCollection);
// Item 0 speaks for all inserts: tests ask for items 1 to 4 and get what is stated here.
FeatureIdWithContext const kInsertMedia = Path(kInserts, Item{0}, kMediaCollection);
FeatureIdWithContext const kCoverMedia = Path(kCoverFront, kMediaCollection);

// Fixture over CapabilitiesModel, from which the manager, the tree of values, the observer and
// Support come. The getters reduce identifiers to bare enum numbers so that results can be
// compared with short lists.
class Capabilities : public CapabilitiesModel {
protected:
    // A job whose media, the inserts' and the cover's have the same members, stated once.
    void SupportMediaEverywhere() {
        contexts = {kJob, kJobMedia, Path(kInserts, Item{0}), kInsertMedia, Path(kCoverFront), kCoverMedia};
        Support(kJob, {kCopies, kSides, kMediaCollection, kInserts, kCoverFront});
        Support(Path(kInserts), {kMediaCollection, kAfterPage});
        Support(Path(kCoverFront), {kMediaCollection});
        // The members are listed for the job's media alone. That the inserts' and the cover's
        // media have a type is found by inheritance.
        Support(kJobMedia, {kMediaType, kMediaWeight, kMediaSize});
    }
    std::vector<tagValueEnum> GetValues(FeatureIdWithContext const& setting) const {
        std::vector<ValueId> values;
        // The result doesn't tell a missing list from an empty one; a test that needs the
        // difference calls GetSupportedValues.
        capabilities.GetSupportedValueIds(setting, values);
        std::vector<tagValueEnum> numbers;
        for (ValueId const& value : values) numbers.push_back(value.GetValueEnum());
        return numbers;
    }
    std::vector<tagFeatureEnum> GetRequired(FeatureIdWithContext const& collection) const {
        Features features;
        // This is the stated or inherited list. GetRequiredFeatures also counts what the
        // vocabulary requires and leaves out lists such as the inserts.
        capabilities.GetListOfFeaturesRequired(collection).GetVectorOfFeatures(features);
        std::vector<tagFeatureEnum> numbers;
        for (FeatureId const& feature : features) numbers.push_back(feature.GetFeatureEnum());
        return numbers;
    }
    std::string StatedText() const {
        // Shows what is stored, not what is inherited, so an equal text before and after means
        // that nothing was written.
        return ToText(capabilities.GetCapabilitiesSettings().GetListOfAttributes());
    }
};

using Values = std::vector<tagValueEnum>;
using Numbers = std::vector<tagFeatureEnum>;

}  // namespace

// States everything before any of the settings is supported. All seven reads fail at first and
// succeed after the Support calls, with nothing stated again.
TEST_F(Capabilities, AnswerWhatIsStatedOfSupportedSettings) {
    FeatureIdWithContext const width = Path(kMediaCollection, kMediaSize, kWidth);
    capabilities.AddIntegerRangeCapability(Path(kCopies), {1, 999});
    capabilities.AddDimensionRangeCapability(width,
                                             {Dimension(100, kMillimetre), Dimension(297, kMillimetre)});
    capabilities.AddListOfRangesCapability(Path(kMediaCollection, kMediaOrderCount), {{1, 2}, {5, 9}},
                                           kReplaceItems);
    capabilities.AddResolutionsCapability(Path(kResolution), {{600, 600, UNITS_DPI}}, kReplaceItems);
    capabilities.AddOptionsCapability(Path(kSides), {kOneSided, kTwoSided}, kReplaceItems);
    capabilities.AddSupportedCharactersCapability(Path(kJobName), "abc");
    // This is a value stored like the others; it doesn't make kJobName supported, as the first
    // readAll shows.
    capabilities.AddIsSupportedCapability(Path(kJobName), true);

    RangeOfInteger range;
    RangeOfDimension dimensions;
    // Filled beforehand to show what a failed read leaves behind: the lists of ranges and
    // resolutions are emptied, while the characters stay as they were.
    std::vector<RangeOfInteger> ranges{{7, 7}};
    std::vector<Resolution> resolutions{{}};
    CKString characters = "before";
    bool isTrue = false;
    auto const readAll = [&] {
        return std::vector<bool>{
            capabilities.GetIntegerRange(Path(kCopies), range),
            capabilities.GetDimensionRange(width, dimensions),
            capabilities.GetListOfRanges(Path(kMediaCollection, kMediaOrderCount), ranges),
            capabilities.GetResolutions(Path(kResolution), resolutions),
            !GetValues(Path(kSides)).empty(),
            capabilities.GetSupportedCharacters(Path(kJobName), characters),
            capabilities.GetIsSupportedCapabilityValue_ThisIsNotATestForIsSupported(Path(kJobName), isTrue)};
    };
    EXPECT_EQ(readAll(), std::vector<bool>(7, false));
    EXPECT_EQ(range, RangeOfInteger());
    EXPECT_TRUE(ranges.empty() && resolutions.empty());
    EXPECT_EQ(characters, "before");

    Support(kJob, {kCopies, kSides, kJobName, kResolution, kMediaCollection});
    Support(kJobMedia, {kMediaOrderCount, kMediaSize});
    Support(Path(kMediaCollection, kMediaSize), {kWidth});
    EXPECT_EQ(readAll(), std::vector<bool>(7, true));
    EXPECT_EQ(range, RangeOfInteger(1, 999));
    EXPECT_EQ(dimensions.GetUpperBound(), Dimension(297, kMillimetre));
    EXPECT_EQ(ranges, (std::vector<RangeOfInteger>{{1, 2}, {5, 9}}));
    EXPECT_EQ(resolutions, (std::vector<Resolution>{{600, 600, UNITS_DPI}}));
    EXPECT_EQ(GetValues(Path(kSides)), (Values{kOneSided, kTwoSided}));
    EXPECT_EQ(characters, "abc");
    EXPECT_TRUE(isTrue);
}

TEST_F(Capabilities, OfOtherKindsThanASettingHasChangeNothing) {
    Support(kJob, {kSides, kAlerts});
    std::string const before = StatedText();
    // Sides have a list of options, so a range of integers for them is not taken.
    capabilities.AddIntegerRangeCapability(Path(kSides), {1, 2});
    // The companion answers with the members of the media collection and takes no list of its own.
    Support(Path(kMediaCollectionCompanion), {kMediaType});
    capabilities.AddOptionsCapability(Path(kAlerts, kAlertText), {kOneSided}, kReplaceItems);
    Support(Path(kAlerts), {kCopies});
    // An empty list doesn't wipe out the supported members even with kReplaceItems; it is refused
    // with false.
    EXPECT_FALSE(capabilities.AddListOfFeaturesSupportedCapability(kJob, {}, kReplaceItems));
    EXPECT_EQ(StatedText(), before);
}

TEST_F(Capabilities, ListsCanBeAddedToAndTakenFrom) {
    Support(kJob, {kSides});
    capabilities.AddOptionsCapability(Path(kSides), {kOneSided, kTwoSided}, kMergeItems);
    // Merging keeps the order, drops the repeated kTwoSided and appends kShortEdge.
    capabilities.AddOptionsCapability(Path(kSides), {kTwoSided, kShortEdge}, kMergeItems);
    EXPECT_EQ(GetValues(Path(kSides)), (Values{kOneSided, kTwoSided, kShortEdge}));
    // Registered after the list is filled, so just the later changes are told. kStaple isn't in
    // the list: taking it away alone tells nothing, and together with kTwoSided it leads to one
    // notice.
    changes.RegisterObserver(observer, SETTINGS_CAPABILITIES, Path(kAnyFeature), FEAT_CHANGE_ANY,
                             OBSERVER_PRIORITY_FEATURE_READ_ONLY);
    capabilities.RemoveOptionsCapability(Path(kSides), {kStaple});
    EXPECT_EQ(observer.told, Told{});
    capabilities.RemoveOptionsCapability(Path(kSides), {kTwoSided, kStaple});
    EXPECT_EQ(observer.told, Told{"[sides]"});
    EXPECT_EQ(GetValues(Path(kSides)), (Values{kOneSided, kShortEdge}));
    capabilities.RemoveOptionsCapability(Path(kSides), {kShortEdge, kOneSided});
    ListOfValuesSettingsReference values;
    EXPECT_TRUE(capabilities.GetSupportedValues(Path(kSides), values)) << "an empty list is one, too";
    capabilities.AddOptionsCapability(Path(kSides), {kOneSided}, kReplaceItems);
    EXPECT_EQ(GetValues(Path(kSides)), Values{kOneSided});
}

TEST_F(Capabilities, AreInheritedFromLessSpecificPlaces) {
    SupportMediaEverywhere();
    Support(kJobMedia, {kMediaWeight});
    FeatureIdWithContext const inserted = Path(kInserts, Item{3}, kMediaCollection, kMediaType);
    capabilities.AddOptionsCapability(Path(kMediaCollection, kMediaType),
                                      {ValueNamed(kMediaType, "stationery")}, kReplaceItems);
    std::string const before = StatedText();
    EXPECT_EQ(GetValues(inserted).size(), 1u);
    EXPECT_EQ(StatedText(), before) << "data sources are still stating theirs";

    // What an import has left unspecified in a place is stated there all the same.
    FeatureIdWithContext const cover(kCoverMedia, kMediaType);
    capabilities.AddOptionsCapability(cover, {}, kReplaceItems);
    // The cover's own list is empty and marked as unspecified, yet it still hides the job's
    // stationery: there are 0 values and not 1.
    capabilities.GetCapabilitiesSettings().SetIsSpecified(
        CapabilityIdWithContext(cover, CAPTYPE_SUPPORTED_VALUES), false);
    EXPECT_EQ(GetValues(cover).size(), 0u);

    // From now on each place has what it was found to have.
    capabilities.MarkCapabilitiesPopulated();
    // Read before the removal: a place keeps what it was found to have, so the insert still has
    // stationery when the job's media has none.
    EXPECT_EQ(GetValues(inserted).size(), 1u);
    capabilities.RemoveOptionsCapability(Path(kMediaCollection, kMediaType),
                                         {ValueNamed(kMediaType, "stationery")});
    EXPECT_EQ(GetValues(Path(kMediaCollection, kMediaType)).size(), 0u);
    EXPECT_EQ(GetValues(inserted).size(), 1u);
}

TEST_F(Capabilities, SettingsAreSupportedWhereTheirCollectionsAre) {
    SupportMediaEverywhere();
    Support(kJob, {kMediaSize});
    // No Support call names the alerts; a value in the tree is enough for them.
    tree.SetStringValue(Path(kAlerts, kAlertText), "Jam");
    struct Case {
        FeatureIdWithContext setting;
        bool isSupported;
    };
    // A setting needs support along its whole path. An insert has media but no copies, and
    // cover-back isn't listed in the job, so its media type is unsupported although the type is
    // known elsewhere. The companion answers like the media collection: type yes, copies no.
    for (auto const& c :
         {Case{kJob, true}, Case{Path(kCopies), true}, Case{Path(kJobName), false},
          Case{Path(kInserts, Item{2}, kMediaCollection, kMediaType), true},
          Case{Path(kInserts, Item{2}), true}, Case{Path(kInserts, Item{2}, kCopies), false},
          Case{Path(FeatureNamed("cover-back"), kMediaCollection, kMediaType), false},
          Case{Path(kMediaCollectionCompanion, kMediaType), true},
          Case{Path(kMediaCollectionCompanion, kCopies), false}, Case{Path(kAlerts, kAlertText), true},
          Case{Path(FeatureNamed("printer-state-reasons")), false}})
        for (int time : {1, 2})  // the second answer is remembered
            EXPECT_EQ(capabilities.IsSupported(c.setting), c.isSupported) << ToText(c.setting) << time;
    // The answer true was remembered above, so taking the value away must also put an end to that
    // memory.
    tree.SetIsSpecified(Path(kAlerts), false);
    EXPECT_FALSE(capabilities.IsSupported(Path(kAlerts, kAlertText)));
}

TEST_F(Capabilities, RemovedInOnePlaceStayInTheOthers) {
    SupportMediaEverywhere();
    FeatureIdWithContext const second = Path(kInserts, Item{2}, kMediaCollection, kMediaType);
    EXPECT_TRUE(capabilities.IsSupported(second));
    capabilities.RemoveFeatureCapability(Path(kInserts, Item{1}, kMediaCollection, kMediaType));
    EXPECT_FALSE(capabilities.IsSupported(second)) << "all inserts are alike";
    EXPECT_TRUE(capabilities.IsSupported(Path(kMediaCollection, kMediaType)));
    EXPECT_TRUE(capabilities.IsSupported(Path(kCoverFront, kMediaCollection, kMediaType)));

    // What isn't supported because its collection isn't can be removed all the same.
    capabilities.RemoveFeatureCapability(Path(kCoverFront));
    EXPECT_FALSE(capabilities.IsSupported(Path(kCoverFront, kMediaCollection, kMediaWeight)));
    // The weight is removed while its collection is already gone. That removal must be kept,
    // because the next Support brings the cover back with its type but without the weight.
    capabilities.RemoveFeatureCapability(Path(kCoverFront, kMediaCollection, kMediaWeight));
    Support(kJob, {kCoverFront});
    EXPECT_FALSE(capabilities.IsSupported(Path(kCoverFront, kMediaCollection, kMediaWeight)));
    EXPECT_TRUE(capabilities.IsSupported(Path(kCoverFront, kMediaCollection, kMediaType)));
}

TEST_F(Capabilities, AddedInOnePlaceJoinWhatItHasInherited) {
    SupportMediaEverywhere();
    // The insert gets a member of its own, which adds to the inherited ones and doesn't replace
    // them. Nothing flows back to the job's media.
    Support(kInsertMedia, {kMediaOrderCount});
    EXPECT_TRUE(capabilities.IsSupported(kInsertMedia, kMediaType));
    EXPECT_TRUE(capabilities.IsSupported(kInsertMedia, kMediaOrderCount));
    EXPECT_FALSE(capabilities.IsSupported(kJobMedia, kMediaOrderCount));

    capabilities.AddRequiredFeature(kJobMedia, kMediaType, kMergeItems);
    capabilities.AddRequiredFeature(kInsertMedia, kMediaWeight, kMergeItems);
    EXPECT_EQ(GetRequired(kInsertMedia), (Numbers{kMediaType, kMediaWeight}));
    EXPECT_EQ(GetRequired(kJobMedia), Numbers{kMediaType});

    FeatureIdWithContext const type = Path(kMediaCollection, kMediaType);
    capabilities.AddOptionsCapability(type, {ValueNamed(kMediaType, "stationery")}, kReplaceItems);
    // Merging starts from the inherited list: stationery and transparency make 2 here, while the
    // job's media keeps its 1.
    capabilities.AddOptionsCapability(FeatureIdWithContext(kInsertMedia, kMediaType),
                                      {ValueNamed(kMediaType, "transparency")}, kMergeItems);
    EXPECT_EQ(GetValues(FeatureIdWithContext(kInsertMedia, kMediaType)).size(), 2u);
    EXPECT_EQ(GetValues(type).size(), 1u);
}

TEST_F(Capabilities, RequiredMembersComeFromCollectionsThatAreAlike) {
    SupportMediaEverywhere();
    // The job's own required settings say nothing of its media, with which it has no member in common.
    capabilities.AddListOfFeaturesRequiredCapability(kJob, {kCopies, kMediaCollection}, kReplaceItems);
    EXPECT_EQ(GetRequired(kJobMedia), Numbers{});
    // An insert shares the media collection with the job, so it takes the job's list, at first
    // whole. Once populated, the list is cut to the members that an insert has.
    EXPECT_EQ(GetRequired(Path(kInserts, Item{0})), (Numbers{kCopies, kMediaCollection}));
    capabilities.MarkCapabilitiesPopulated();
    EXPECT_EQ(GetRequired(Path(kInserts, Item{0})), Numbers{kMediaCollection}) << "an insert has no copies";
    EXPECT_EQ(capabilities.GetRequiredFeatures(Path(kInserts, Item{0})),
              (Features{kAfterPage, kMediaCollection}))
        << "the vocabulary requires the first one everywhere";
}

TEST_F(Capabilities, SayWhatIsRequiredAndReadOnly) {
    Support(kJob, {kCopies, kSides, kJobName, kMediaCollection, kInserts});
    Support(kJobMedia, {kMediaSize, kMediaType});
    Support(Path(kMediaCollection, kMediaSize), {kWidth});
    FeatureIdWithContext const width = Path(kMediaCollection, kMediaSize, kWidth);
    FeatureIdWithContext const type = Path(kMediaCollection, kMediaType);
    capabilities.AddIntegerRangeCapability(Path(kCopies), {1, 1});
    // From 210 to 210 leaves one width. Width is required though no list here says so, and is
    // therefore read only from the start, unlike copies, whose single value matters once they are
    // required.
    capabilities.AddDimensionRangeCapability(width,
                                             {Dimension(210, kMillimetre), Dimension(210, kMillimetre)});
    capabilities.AddOptionsCapability(Path(kSides), {kOneSided}, kReplaceItems);
    capabilities.AddOptionsCapability(type, {ValueNamed(kMediaType, "stationery")}, kReplaceItems);
    struct Case {
        FeatureIdWithContext setting;
        bool isRequired, isReadOnly;
    };
    auto const check = [&](std::vector<Case> const& cases) {
        for (auto const& c : cases) {
            EXPECT_EQ(capabilities.IsRequired(c.setting), c.isRequired) << ToText(c.setting);
            EXPECT_EQ(capabilities.IsReadOnly(c.setting), c.isReadOnly) << ToText(c.setting);
        }
    };
    // One choice is no choice only where there must be one.
    check({{kJob, true, false},
           {Path(kCopies), false, false},
           {Path(kSides), false, false},
           {type, false, false},
           {width, true, true},
           {Path(kInserts), false, false},
           {Path(kAlerts), true, true}});
    // Copies and sides each have one possible value, so being required now makes them read only.
    capabilities.AddListOfFeaturesRequiredCapability(kJob, {kCopies, kSides, kInserts}, kReplaceItems);
    EXPECT_EQ(capabilities.GetRequiredFeatures(kJob), (Features{kCopies, kSides}))
        << "a list of inserts is never required";
    // Takes the member and not its collection: the type becomes required in the job's media.
    capabilities.AddRequiredFeatureToParent(type);
    check({{Path(kCopies), true, true},
           {Path(kSides), true, true},
           {type, true, true},
           {Path(kInserts), false, false}});
    // Where users may enter values of their own, one listed value is no longer the only choice, so
    // the type can be changed again.
    capabilities.AddUserDefinableFeature(kJobMedia, kMediaType, kMergeItems);
    EXPECT_TRUE(capabilities.IsSupportingUserDefinedValues(type));
    EXPECT_FALSE(capabilities.IsSupportingUserDefinedValues(Path(kSides)));
    capabilities.AddOptionsCapability(Path(kSides), {kTwoSided}, kMergeItems);
    check({{type, true, false}, {Path(kSides), true, false}});

    // The third argument makes the manager read only as a whole. Sides, which could be changed a
    // moment ago, can't be changed here.
    CapabilitiesManager const readOnly(*this, DM_MODE_DOC_AND_DEVICE, true, changes, &events, nullptr);
    EXPECT_TRUE(readOnly.IsReadOnly(Path(kSides)));
}

TEST_F(Capabilities, SayWhatJobTicketsPrint) {
    EXPECT_TRUE(capabilities.IsPrintedInKpif(Path(kSides)));
    EXPECT_FALSE(capabilities.IsPrintedInKpif(Path(kKpifPrint)));
    // As long as nothing is stated, sides are printed. A list then excludes what it leaves out, as
    // with copies, but it says nothing of the members of other collections.
    Support(Path(kKpifPrint), {kSides});
    EXPECT_TRUE(capabilities.IsPrintedInKpif(Path(kSides)));
    EXPECT_FALSE(capabilities.IsPrintedInKpif(Path(kCopies)));
    EXPECT_TRUE(capabilities.IsPrintedInKpif(Path(kMediaCollection, kMediaType)))
        << "nothing is said of media";
}

TEST_F(Capabilities, OfLinkedSettingsFollowTheirSource) {
    SupportMediaEverywhere();
    constexpr tagValueEnum kStationery = ValueNamed(kMediaType, "stationery");
    constexpr tagValueEnum kLabels = ValueNamed(kMediaType, "transparency");
    FeatureIdWithContext const source = Path(kMediaCollection, kMediaType);
    FeatureIdWithContext const inserted(kInsertMedia, kMediaType), cover(kCoverMedia, kMediaType);
    capabilities.AddOptionsCapability(source, {kStationery}, kReplaceItems);
    capabilities.AddOptionsCapability(inserted, {kLabels}, kReplaceItems);
    capabilities.AddOptionsCapability(cover, {kLabels}, kReplaceItems);
    for (int time = 0; time < 2; ++time)  // again changes nothing
        capabilities.LinkCapabilities(Path(kInserts, Item{4}, kMediaCollection, kMediaType), source);
    // Makes a chain: the cover follows the insert, which follows the job's media. Both then show
    // stationery and not their own labels.
    capabilities.LinkCapabilities(cover, inserted);
    // Must have no effect: the cover already leads back to the source, so a search for the origin
    // would not end.
    capabilities.LinkCapabilities(source, cover);  // would go round in a circle
    capabilities.LinkCapabilities(source, source);
    EXPECT_EQ(GetValues(inserted), Values{kStationery});
    EXPECT_EQ(GetValues(cover), Values{kStationery});

    // Changed at one end and seen through both links, so values are looked up there and not copied
    // when linking.
    capabilities.AddOptionsCapability(source, {kLabels}, kMergeItems);
    EXPECT_EQ(GetValues(cover), (Values{kStationery, kLabels}));
    capabilities.RemoveOptionsCapability(cover, {kStationery});  // at the source, so everywhere
    for (auto const& setting : {source, inserted, cover}) EXPECT_EQ(GetValues(setting), Values{kLabels});
    // But whether there is such a setting is each place's own.
    capabilities.RemoveFeatureCapability(cover);
    EXPECT_FALSE(capabilities.IsSupported(cover));
    EXPECT_TRUE(capabilities.IsSupported(source));

    capabilities.UnlinkCapabilities(inserted);
    // The insert no longer follows: the source changes to stationery and the insert still has
    // labels.
    capabilities.AddOptionsCapability(source, {kStationery}, kReplaceItems);
    EXPECT_EQ(GetValues(inserted), Values{kLabels});
    EXPECT_FALSE(capabilities.GetCapabilitiesLinkSource(inserted, contexts[0]));
}

TEST_F(Capabilities, CanBeLinkedInAllPlacesAtOnce) {
    SupportMediaEverywhere();
    constexpr tagValueEnum kStationery = ValueNamed(kMediaType, "stationery");
    FeatureIdWithContext const source = Path(kMediaCollection, kMediaType);
    capabilities.AddOptionsCapability(source, {kStationery}, kReplaceItems);
    capabilities.MarkCapabilitiesPopulated();
    // Each place gets an empty list of its own, so the values found below come from the link and
    // not from inheritance.
    for (auto const& collection : {kInsertMedia, kCoverMedia})
        capabilities.AddOptionsCapability(FeatureIdWithContext(collection, kMediaType), {}, kReplaceItems);
    // kAnyFeature in place of the collection reaches the inserts' and the cover's media with one
    // call.
    capabilities.LinkCapabilities(Path(kAnyFeature, kMediaType), source);
    for (auto const& collection : {kInsertMedia, kCoverMedia})
        EXPECT_EQ(GetValues(FeatureIdWithContext(collection, kMediaType)), Values{kStationery});
}

TEST_F(Capabilities, OfACollectionAreCopiedWithWhatItHasInherited) {
    SupportMediaEverywhere();
    constexpr tagValueEnum kStationery = ValueNamed(kMediaType, "stationery");
    capabilities.AddOptionsCapability(Path(kMediaCollection, kMediaType), {kStationery}, kReplaceItems);
    capabilities.AddRequiredFeature(kJobMedia, kMediaType, kMergeItems);
    Support(kCoverMedia, {kMediaOrderCount});
    // The first argument receives and the second gives. Nothing was stated for the insert's media
    // itself, so what is copied is what it inherits.
    capabilities.CopyListOfAttributesCapabilities(kCoverMedia, kInsertMedia);
    // Emptying the job's list tells a copy from inheritance: the cover still has stationery, while
    // the insert, which goes on inheriting, has nothing.
    capabilities.AddOptionsCapability(Path(kMediaCollection, kMediaType), {}, kReplaceItems);
    EXPECT_FALSE(capabilities.IsSupported(kCoverMedia, kMediaOrderCount));
    EXPECT_EQ(GetRequired(kCoverMedia), Numbers{kMediaType});
    EXPECT_EQ(GetValues(FeatureIdWithContext(kCoverMedia, kMediaType)), Values{kStationery});
    EXPECT_EQ(GetValues(FeatureIdWithContext(kInsertMedia, kMediaType)), Values{});
}

TEST_F(Capabilities, TellWhichSettingsHaveComeAndGone) {
    // Passes changes in support on to those who follow the current settings, which is where the
    // bare name copies in the first text below comes from.
    SupportedFeatureNotificationManager supportedFeatures(tree, *this, capabilities, changes, capabilities);
    supportedFeatures.Initialize(SETTINGS_CURRENT);
    Support(kJob, {kSides, kMediaCollection});
    // Registered after the first Support, which is therefore not told. A change in the current
    // settings shows as a bare name, and a change in capabilities has its kind as a prefix.
    changes.RegisterObserver(observer, SETTINGS_CURRENT, Path(kAnyFeature), FEAT_CHANGE_VALUE_CHANGED,
                             OBSERVER_PRIORITY_FEATURE_READ_ONLY);
    // Counts on the kinds from the first to the last having consecutive numbers.
    for (int kind = FEAT_CHANGE_SUPPORTED_CHANGED; kind <= FEAT_CHANGE_USER_DEFINABLE_FEATURES_CHANGED;
         ++kind)
        changes.RegisterObserver(observer, SETTINGS_CAPABILITIES, Path(kAnyFeature), FeatureChangeEnum{kind},
                                 OBSERVER_PRIORITY_FEATURE_READ_ONLY);
    // Clears the record, makes the change and returns what was told of it alone. One bracketed
    // text is one notice, so the several effects of a change must arrive together.
    auto const tell = [&](auto const& change) {
        observer.told.clear();
        change();
        return observer.told;
    };
    EXPECT_EQ(tell([&] { Support(kJob, {kCopies}); }),
              Told{"[copies definable:copies required:copies supported-members:job supported:copies]"})
        << "also to those who follow the current settings";
    EXPECT_EQ(tell([&] { Support(kInsertMedia, {kMediaWeight}); }),
              Told{"[definable:insert-sheet/#0/media-col/media-weight-metric "
                   "required:insert-sheet/#0/media-col/media-weight-metric "
                   "supported-members:insert-sheet/#0/media-col "
                   "supported:insert-sheet/#0/media-col/media-weight-metric]"});
    EXPECT_EQ(tell([&] { capabilities.AddRequiredFeature(kJob, kCopies, kMergeItems); }),
              Told{"[required-members:job required:copies]"});
    EXPECT_EQ(tell([&] { capabilities.RemoveFeatureCapability(Path(kSides)); }),
              Told{"[supported-members:job supported:sides]"});
    EXPECT_EQ(tell([&] { Support(Path(kKpifPrint), {kSides}); }),
              Told{"[supported-members:kdrv-print-kpif]"});

    // A setting that needn't have a value any more has still changed.
    EXPECT_EQ(tell([&] {
                  tree.SetIntegerValue(Path(kCopies), 3);
                  // An empty list is accepted here and takes the requirement away, unlike an empty
                  // list of supported members, which is refused.
                  capabilities.AddListOfFeaturesRequiredCapability(kJob, {}, kReplaceItems);
              }),
              Told{"[copies required-members:job required:copies]"});
}

TEST_F(Capabilities, TellOfANewListOnceWhateverItHolds) {
    Support(kJob, {kSides});
    // With immediate priority the setting is named without the brackets of a collected notice. Two
    // values arrive below, yet this observer must be told once.
    changes.RegisterObserver(observer, SETTINGS_CAPABILITIES, Path(kSides), FEAT_CHANGE_VALUE_CHANGED,
                             OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION);
    capabilities.AddOptionsCapability(Path(kSides), {kOneSided, kShortEdge}, kReplaceItems);
    EXPECT_EQ(observer.told, Told{"sides"});
}

TEST_F(Capabilities, ComeBackFromTheirStoredForm) {
    SupportMediaEverywhere();
    capabilities.AddIntegerRangeCapability(Path(kCopies), {1, 9});
    auto const makeTranslator = [](CapabilitiesManager& manager) {
        return manager.CreateAttributeBytesListTranslator(std::make_unique<AllFeaturesAttributeFilter>(
            manager, IOECONTEXT_INCLUSIVE, AttributeFilter::kAllValues));
    };
    auto const stored = makeTranslator(capabilities)->ExportSettings();

    // Shares the change manager and the events with the first manager but not its statements, as
    // the two failed reads show.
    CapabilitiesManager other(*this, DM_MODE_DOC_AND_DEVICE, false, changes, &events, nullptr);
    RangeOfInteger range;
    EXPECT_FALSE(other.IsSupported(Path(kCopies)));
    EXPECT_FALSE(other.GetIntegerRange(Path(kCopies), range));
    makeTranslator(other)->ImportSettings(stored, E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
    // The type was never stated for the insert, so inheritance must work on imported statements
    // too.
    EXPECT_TRUE(other.IsSupported(kInsertMedia, kMediaType));
    EXPECT_TRUE(other.GetIntegerRange(Path(kCopies), range));
    EXPECT_EQ(range, RangeOfInteger(1, 9));
}

TEST_F(Capabilities, NameThePageSizesThatTheHostKnows) {
    struct Host final : ApplicationFeatureServicesBase {
        PageSizeDictionary& GetPageSizeDictionary() override { return sizes; }
        PageSizeDictionary sizes{nullptr, true};
    } host;
    constexpr tagFeatureEnum kSizeOption = FeatureNamed("kdrv-media-size-option");
    constexpr tagValueEnum kLetter = ValueNamed(kSizeOption, "na-letter"),
                           kA4 = ValueNamed(kSizeOption, "iso-a4");
    for (bool const hasHost : {true, false}) {
        CapabilitiesManager manager(*this, DM_MODE_DOC_AND_DEVICE, false, changes, &events,
                                    hasHost ? &host : nullptr);
        manager.AddListOfFeaturesSupportedCapability(kJob, {kSizeOption}, kReplaceItems);
        // The unspecified value has no page size and is left out; the other two keep the stated
        // order.
        manager.AddOptionsCapability(Path(kSizeOption), {kA4, kUnspecified, kLetter}, kReplaceItems);
        // Holds a null entry beforehand, which the call must remove even without a host; otherwise
        // the loop below would follow it.
        std::vector<PageSizeDictionaryEntry const*> sizes{nullptr};
        manager.GetPageSizes(Path(kSizeOption), sizes);
        std::vector<ValueId> values;
        for (auto const* size : sizes) values.push_back(size->GetValueId());
        EXPECT_EQ(values, hasHost ? (std::vector<ValueId>{kA4, kLetter}) : std::vector<ValueId>());
    }
}

TEST_F(Capabilities, ComeWithNewFeaturesAndValues) {
    FeatureId const tray =
        capabilities.DefineFeature("test-tray", AVTE_OPTION, EVRAX_NO_SYNTAX, DM_MODE_DOCUMENT, true);
    // The name decides. Asked for again with another type and mode, it gives the feature that
    // exists.
    EXPECT_EQ(capabilities.DefineFeature("test-tray", AVTE_INTEGER, EVRAX_NO_SYNTAX, DM_MODE_DEVICE, false),
              tray);
    // kUnspecified leaves the choice of a number to the manager, whereas 99001 below is taken as
    // given.
    ValueId const upper = capabilities.DefineValue(tray, "upper", kUnspecified, nullptr);
    CKString const text = "Lower tray";
    ValueId const lower = capabilities.DefineValue(tray, "lower", tagValueEnum{99001}, &text);
    EXPECT_EQ(lower, ValueId(tagValueEnum{99001}));
    EXPECT_EQ(lower.GetDisplayString(), text);
    // An existing value is found by its name or by its number: lower without a number and lowest
    // with 99001 both give the first one.
    EXPECT_EQ(capabilities.DefineValue(tray, "lower", kUnspecified, nullptr), lower);
    EXPECT_EQ(capabilities.DefineValue(tray, "lowest", tagValueEnum{99001}, nullptr), lower);
    // No Support call comes before this, so defining the feature was enough to make it supported.
    capabilities.AddOptionsCapability(FeatureIdWithContext(tray), {upper, lower}, kReplaceItems);
    EXPECT_EQ(GetValues(FeatureIdWithContext(tray)).size(), 2u);

    FeatureId const state =
        capabilities.DefineStateOnlyFeature("test-state", kAnyFeature, DM_MODE_DOCUMENT, true);
    EXPECT_EQ(state.GetUniqueName(), "test-state");
    EXPECT_TRUE(capabilities.IsStateOnlyFeature(FeatureIdWithContext(state)));
    EXPECT_TRUE(capabilities.IsSupported(FeatureIdWithContext(state)));
    // The number stands for what is asked for, even when the name is taken.
    EXPECT_EQ(capabilities.DefineStateOnlyFeature("test-state", kCopies, DM_MODE_DOCUMENT, true),
              FeatureId(kCopies));
    // Copies came back from a definition, but that doesn't make them supported in this job.
    EXPECT_FALSE(capabilities.IsSupported(Path(kCopies)));

    // The policy alone makes the feature required; no list of required settings is stated in this
    // test.
    FeatureId const required = capabilities.DefineFeatureWithPolicies(
        {.name = "test-required", .policies = With(vocabulary::kJobSetting, E_REQUIRED_ALWAYS)});
    EXPECT_TRUE(capabilities.IsRequired(FeatureIdWithContext(required)));
}

}  // namespace drv
