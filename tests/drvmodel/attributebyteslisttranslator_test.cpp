/*
 * Settings are exported to a raw list of attribute bytes, imported into a second tree, and the two
 * are compared as text or by counting list entries. The fixture's helpers do the round trip:
 * MakeTranslator pairs a filter with a tree, Import reads a list into a fresh tree, and ImportOne
 * does so for a single handmade attribute. The tests cover value types, scopes, capabilities, old
 * or unknown identifiers, lists cut short, and what upgrade observers are told. In the texts,
 * parentheses mark a value that is held but not specified.
 */
#include "datamodel/translators/attributebyteslisttranslator.h"

#include "base/exception.h"
#include "datamodel/attributes/newfeature.h"
#include "datamodel/attributes/optionvalue.h"
#include "datamodel/attributes/scalarvalues.h"
#include "datamodel/datamodeldll/settings/translatorupgradeservices.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/translators/filters/attributefilterfactory.h"
#include "drvmodel/support/settingstree.h"

namespace drv {

class AttributeBytesTranslator : public SettingsTree {
protected:
    // Each call makes a new translator with a filter of its own, so a test can export through one
    // set of features and import through another.
    AttributeBytesListTranslator MakeTranslator(Settings& settings,
                                                FeaturesParticipatingInFormatEnum set = FPE_ALL_FEATURES,
                                                AttributeFilter::Scope scope = AttributeFilter::kAllValues) {
        auto filter =
            CreateAttributeFilter(policies, DM_MODE_DOCUMENT, set, IOECONTEXT_INCLUSIVE, IOEFE_INCLUSIVE);
        // Replaces the scope that the factory chose for the set. Unless a test asks for less,
        // values that aren't specified are written as well.
        filter->SetScope(scope);
        return {std::move(filter), settings};
    }
    // What another tree becomes when it takes in the list.
    std::string Import(AttributeBytesRawList const& list,
                       FeaturesParticipatingInFormatEnum set = FPE_ALL_FEATURES) {
        // The tree starts fresh, so the text shows nothing but what came from the list.
        Settings other = MakeTree();
        MakeTranslator(other, set).ImportSettings(list, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
        return ToText(other.GetListOfAttributes());
    }
    std::string ImportOne(AttributeBytes const& attribute,
                          FeaturesParticipatingInFormatEnum set = FPE_ALL_FEATURES) {
        AttributeBytesRawList list;
        list.AddAttributeBytes(attribute);
        // Stands behind the attribute under test, so a result of "{copies=2}" shows two things:
        // the attribute was dropped, and the reader still found the start of the next one.
        list.AddAttributeBytes({AttributeBytesFeatureId{kCopies}, 2});
        return Import(list, set);
    }
};

TEST_F(AttributeBytesTranslator, SettingsComeBackAsTheyWere) {
    int count = 0;
    // Makes a new feature of the given syntax for each value, named stored-1, stored-2 and so on.
    // The round trip thus also covers features that aren't built in.
    auto const add = [&](AttributeValueEnum syntax, auto value) {
        std::string const name = "stored-" + std::to_string(++count);
        FeatureId const feature = FeatureId::CreateNewFeature({.name = name.c_str(), .syntax = syntax});
        tree.SetValue(FeatureIdWithContext(feature), value.Clone());
    };
    Dimension const length(0.12345, kMillimetre);
    UtcTime time;
    ASSERT_TRUE(time.SetWithIso8601String("2016-07-28T09:30:00+02:00"));
    add(AVTE_INTEGER, IntegerValue(-7));
    add(AVTE_DIMENSION, DimensionValue(length));
    add(AVTE_STRING, StringValue("report"));
    add(AVTE_BOOLEAN, BooleanValue(true));
    add(AVTE_RANGEOFINTEGER, RangeOfIntegerValue(2, 9));
    // The lower end is a default Dimension, so a range whose ends differ in kind of content is
    // covered too.
    add(AVTE_RANGEOFDIMENSION, RangeOfDimensionValue(Dimension(), length));
    add(AVTE_RESOLUTION, ResolutionValue(600, 300, UNITS_DPCM));
    // The length is given because the content includes a zero byte, at which a plain C string
    // would end.
    add(AVTE_BYTES, BytesValue(ByteBuffer("\1\0", 2)));
    add(AVTE_DATETIME, DateTimeValue(time));
    tree.SetOptionValue(Path(kSides), kTwoSided, false);
    // One list mixes a built-in value with one created just now, and both have to come back in
    // their order.
    tree.SetOptionValues(Path(kFinishings),
                         {kStaple, ValueId::CreateNewValue(FeatureId(kFinishings), "glue")});
    tree.SetIntegerValue(Path(kInserts, Item{0}, kMediaCollection, kMediaWeight), 80);
    // The item is no longer specified but still holds the weight. Both facts have to survive.
    tree.SetIsSpecified(Path(kInserts, Item{0}), false);

    AttributeBytesRawList const list = MakeTranslator(tree).ExportSettings();
    // The list is rebuilt from its raw state before it is read, so the bytes themselves are tested
    // and not just the list object.
    EXPECT_EQ(Import(AttributeBytesRawList(list.GetAttributeBytesRawListState())), Text());
}

TEST_F(AttributeBytesTranslator, WritesAsMuchAsTheScopeOfItsFilterSays) {
    tree.SetIntegerValue(Path(kCopies), 2);
    tree.SetStringValue(Path(kJobName), "report");
    // Takes away the specified mark but keeps the value; the widest scope below still finds
    // "report".
    tree.SetIsSpecified(Path(kJobName), false);
    // An empty list of values appears in none of the expected texts, whatever the scope.
    tree.SetOptionValues(Path(kFinishings), {});
    tree.SetIntegerValue(Path(kMediaCollection, kMediaWeight), 80);
    tree.SetStringValue(Path(kMediaCollection, kJobName), "thin");
    tree.SetIsSpecified(Path(kMediaCollection, kJobName), false);
    tree.SetIsSpecified(Path(kMediaCollection), false);
    struct Case {
        AttributeFilter::Scope scope;
        char const* text;
    };
    // The weight is specified but its collection isn't. kSpecifiedOnly therefore drops both,
    // kSpecifiedWithParents keeps the collection, still unspecified, for the sake of the weight,
    // and kAllValues also brings the two names that aren't specified.
    for (Case const& c :
         {Case{AttributeFilter::kSpecifiedOnly, "{copies=2}"},
          Case{AttributeFilter::kSpecifiedWithParents, "{copies=2 media-col=({media-weight-metric=80})}"},
          Case{AttributeFilter::kAllValues,
               "{copies=2 job-name=(report) media-col=({job-name=(thin) media-weight-metric=80})}"}})
        EXPECT_EQ(Import(MakeTranslator(tree, FPE_ALL_FEATURES, c.scope).ExportSettings()), c.text);
    // The scope is still kAllValues here, so it is the feature set that leaves out the weight.
    EXPECT_EQ(Import(MakeTranslator(tree, FPE_FAX_PRINT_FEATURES).ExportSettings()),
              "{copies=2 job-name=(report) media-col=({job-name=(thin)})}");
}

TEST_F(AttributeBytesTranslator, WritesCapabilitiesAndLeavesOutFeaturesThatTheFilterRefuses) {
    constexpr tagFeatureEnum kDriverPdl =
        FeatureNamed("kdrv-driver-pdl");  // which says nothing about the device
    Settings capabilities = MakeTree(SETTINGS_CAPABILITIES);
    // Features stand here as entries in a list, not as settings. The device capabilities filter
    // removes the single entry kDriverPdl, leaving two of three, and keeps the list itself.
    CapabilityIdWithContext const members(Path(kMediaCollection), CAPTYPE_SUPPORTED_FEATURES);
    CapabilityIdWithContext const required(Path(kMediaCollection),
                                           CapabilityId(kJobFeature, CAPTYPE_REQUIRED_FEATURES));
    capabilities.SetFeatureIds(members, std::vector<FeatureId>{kMediaWeight, kDriverPdl, kCopies});
    capabilities.SetFeatureIds(required, std::vector<FeatureId>{kMediaWeight});
    for (auto const set : {FPE_ALL_FEATURES, FPE_DEVCAP_FEATURES}) {
        Settings other = MakeTree(SETTINGS_CAPABILITIES);
        // The import filter admits all features, so what is missing afterwards was left out by the
        // export.
        MakeTranslator(other).ImportSettings(MakeTranslator(capabilities, set).ExportSettings(),
                                             E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
        EXPECT_EQ(other.GetNumberOfListItems(members), set == FPE_ALL_FEATURES ? 3u : 2u);
        EXPECT_EQ(other.GetNumberOfListItems(required), 1u);
    }
}

TEST_F(AttributeBytesTranslator, NamesFeaturesWhoseNumbersMayChange) {
    // The same code writes 43 as a number but identifies 2418 in another way. A number that may
    // change would mean something else to a later reader.
    for (int const number : {43, 2418}) {
        Settings settings = MakeTree();
        settings.GetListOfAttributes().SetAttributeValue(FeatureId(tagFeatureEnum{number}),
                                                         std::make_unique<IntegerValue>(1));
        AttributeBytes attribute;
        std::size_t position = 0;
        // The tree holds one attribute, so the first one read is the one in question. The position
        // is a variable because Read moves it on.
        ASSERT_TRUE(MakeTranslator(settings).ExportSettings().Read(position, attribute));
        EXPECT_EQ(std::holds_alternative<AttributeBytesFeatureId>(attribute.id), number == 43);
    }
}

TEST_F(AttributeBytesTranslator, CannotWritePageSizes) {
    // Puts the value straight into the attribute list under an unrelated feature; it is the syntax
    // of the value that matters. The export has to throw rather than leave the attribute out
    // silently.
    tree.GetListOfAttributes().AddAttribute(Attribute(FeatureId(kCopies), PageSizeValue()));
    EXPECT_THROW(MakeTranslator(tree).ExportSettings(), ExceptionUnhandledSyntax);
}

// What an attribute becomes. Its neighbour, 2 copies, comes in each time.
TEST_F(AttributeBytesTranslator, ReadsWhatOtherVersionsHaveWritten) {
    constexpr int kInputTray = 193, kContextOfMedia = 510, kJobSheets = 706, kDeprecated = 42;
    // The case with this number proves something only as long as the feature counts as deprecated,
    // so that is checked first.
    ASSERT_TRUE(FeatureId::IsDeprecatedFeature(tagFeatureEnum{kDeprecated}));
    // The same number is used at the top and inside two collections. At the top it becomes
    // kdrv-input-tray-no-parent-deprecated, inside a collection input-tray, so its meaning depends
    // on the parent.
    AttributeBytesRawList tray;
    tray.AddAttributeBytes({AttributeBytesFeatureId{kInputTray}, 1});
    // An item whose value is known only by a name. The import has to create that value instead of
    // dropping the item.
    AttributeBytesRawList blue;
    blue.AddAttributeBytes({AttributeBytesListOfValuesItemId{0},
                            AttributeBytesOptionValue{AttributeBytesNewValueId{"bound-in-blue"}}});
    struct Case {
        AttributeBytes attribute;
        char const* text;
    };
    // Identifiers that don't name a usable setting, and capabilities in a tree of settings, are
    // dropped without an exception. For kJobSheets the type of the value decides: true goes to the
    // fallback feature, while 1 stays with job-sheets.
    Case const cases[] = {
        {{AttributeBytesFeatureId{0}, 1}, "{copies=2}"},
        {{AttributeBytesFeatureId{kAnyFeature}, 1}, "{copies=2}"},
        {{AttributeBytesFeatureId{kJobFeature}, 1}, "{copies=2}"},
        {{AttributeBytesFeatureId{64000}, 1}, "{copies=2}"},
        {{AttributeBytesFeatureId{kDeprecated}, 1}, "{copies=2}"},
        {{AttributeBytesNewFeatureId{"no-such-feature"}, 1}, "{copies=2}"},
        {{AttributeBytesNewFeatureId{"job-name"}, CKString("report")}, "{copies=2 job-name=report}"},
        {{AttributeBytesValueId{5421}, 1}, "{copies=2}"},
        {{AttributeBytesCapabilityId{43, 1}, 1}, "{copies=2}"},
        {{AttributeBytesCapabilityId{kCopies, CAPTYPE_INT_RANGE}, AttributeBytesRangeValue{1, 9}},
         "{copies=2}"},
        {{AttributeBytesNewCapabilityId{"no-such-feature", 24002}, 1}, "{copies=2}"},
        {{AttributeBytesNewCapabilityId{"job-name", 1}, 1}, "{copies=2}"},
        {{AttributeBytesFeatureId{kSides}, AttributeBytesOptionValue{AttributeBytesValueId{1}}},
         "{copies=2}"},
        {{AttributeBytesFeatureId{kSides}, AttributeBytesOptionValue{AttributeBytesListOfValuesItemId{1}}},
         "{copies=2}"},
        {{AttributeBytesFeatureId{kSides}, AttributeBytesOptionValue{AttributeBytesNewValueId{"one-sided"}}},
         "{copies=2 sides=one-sided}"},
        {{AttributeBytesFeatureId{kFinishings}, AttributeBytesListValue{false, blue}},
         "{copies=2 finishings=[bound-in-blue]}"},
        {{AttributeBytesFeatureId{kInputTray}, 1}, "{copies=2 kdrv-input-tray-no-parent-deprecated=1}"},
        {{AttributeBytesFeatureId{kMediaCollection}, AttributeBytesListValue{true, tray}},
         "{copies=2 media-col={input-tray=1}}"},
        {{AttributeBytesFeatureId{kContextOfMedia}, AttributeBytesListValue{true, tray}},
         "{copies=2 media-col-context={input-tray=1}}"},
        {{AttributeBytesFeatureId{kJobSheets}, true}, "{copies=2 kdrv-device-excel-formid-fallback=true}"},
        {{AttributeBytesFeatureId{kJobSheets}, 1}, "{copies=2 job-sheets=1}"},
    };
    // The loop variable is a reference into the array, so the difference of addresses is the index
    // of the failing case.
    for (Case const& c : cases) EXPECT_EQ(ImportOne(c.attribute), c.text) << &c - cases;
    // With the DevMode set, the same boolean stays under job-sheets, so that conversion depends on
    // the feature set as well.
    EXPECT_EQ(ImportOne({AttributeBytesFeatureId{kJobSheets}, true}, FPE_DEVMODE_FEATURES),
              "{copies=2 job-sheets=true}");
}

TEST_F(AttributeBytesTranslator, LaysADamagedListOverTheSettings) {
    tree.SetIntegerValue(Path(kCopies), 2);
    tree.SetOptionValues(Path(kFinishings), {kStaple});
    tree.SetStringValue(Path(kJobName), "report");
    ByteBuffer const state = MakeTranslator(tree).ExportSettings().GetAttributeBytesRawListState();
    Settings other = MakeTree();
    // Tries the beginning of the list at each length from one byte up to one byte short of the
    // whole.
    for (std::size_t size = 1; size < state.size(); ++size) {
        // Set again each round, because the round before may have changed them. The weight isn't
        // in the list at all and has to survive.
        other.SetIntegerValue(Path(kCopies), 5);
        other.SetOptionValues(Path(kFinishings), {kPunch});
        other.SetStringValue(Path(kJobName), "letter");
        other.SetIntegerValue(Path(kMediaCollection, kMediaWeight), 80);
        MakeTranslator(other).ImportSettings(AttributeBytesRawList(ByteBuffer(state.getLpbyte(), size)),
                                             E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
        std::string const text = ToText(other.GetListOfAttributes());
        // Just these three outcomes are allowed: nothing read, the copies read, or the copies and
        // the finishings. Staple (3) joins punch (7) instead of replacing it, although the action
        // is E_ACTION_REPLACE. The job name stands last, so every cut damages it and "letter"
        // remains.
        EXPECT_TRUE(text == "{copies=5 finishings=[7] job-name=letter media-col={media-weight-metric=80}}" ||
                    text == "{copies=2 finishings=[7] job-name=letter media-col={media-weight-metric=80}}" ||
                    text == "{copies=2 finishings=[7 3] job-name=letter media-col={media-weight-metric=80}}")
            << size << text;
    }
}

TEST_F(AttributeBytesTranslator, TellsThoseWhoUpgradeSettingsWhatItHasImported) {
    constexpr tagFeatureEnum kCreatorVersion = FeatureNamed("creator-version-attributes");
    // Declared before the settings that point to it, so it outlives them.
    TranslatorUpgradeServices upgrades(events);
    Settings settings(SettingsContext(SETTINGS_CURRENT,
                                      {.changes = changes, .policies = policies, .upgrades = &upgrades},
                                      IOECONTEXT_INCLUSIVE));
    tree.SetIntegerValue(Path(kCopies), 2);
    tree.SetStringValue(Path(kCreatorVersion), "5.1");
    AttributeBytesRawList const list = MakeTranslator(tree).ExportSettings();

    CKString version;
    // The version attributes are read while the observer is being told, since after the import
    // they are gone, as the check further down shows.
    observer.answer = [&] {
        version = upgrades.GetImportedDriverVersionAttributes()->GetCreatorVersionAttributes();
    };
    upgrades.RegisterUpgradeObserver(observer, SETTINGS_CURRENT, Path(kAnyFeature),
                                     OBSERVER_PRIORITY_FEATURE_DEFAULT);
    for (auto const source : {E_INTERNAL_DATA_CURRENT_VERSION, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION}) {
        // Checked before each import. In the second round it proves that the first import, of
        // internal data of the current version, told the observer nothing.
        EXPECT_EQ(observer.told, Told{});
        MakeTranslator(settings).ImportSettings(list, source, E_ACTION_REPLACE);
    }
    EXPECT_EQ(observer.told, Told{"[imported:copies imported:creator-version-attributes]"});
    EXPECT_EQ(version, "5.1");
    EXPECT_FALSE(upgrades.GetImportedDriverVersionAttributes());

    // Items are told of where they stand now.
    AttributeBytesRawList insert, inserts, more;
    insert.AddAttributeBytes({AttributeBytesFeatureId{kAfterPage}, 3});
    // The list calls the item number 5. Added to a tree without inserts it becomes #0, and on the
    // second import #1; the observer has to hear these numbers and not 5.
    inserts.AddAttributeBytes({AttributeBytesListOfValuesItemId{5}, AttributeBytesListValue{true, insert}});
    more.AddAttributeBytes({AttributeBytesFeatureId{kInserts}, AttributeBytesListValue{false, inserts}});
    for (char const* const told : {"[imported:insert-sheet imported:insert-sheet/#0 "
                                   "imported:insert-sheet/#0/insert-after-page-number]",
                                   "[imported:insert-sheet imported:insert-sheet/#1 "
                                   "imported:insert-sheet/#1/insert-after-page-number]"}) {
        // The observer collects what it is told, so the earlier reports have to go before the next
        // comparison.
        observer.told.clear();
        MakeTranslator(settings).ImportSettings(more, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_ADD);
        EXPECT_EQ(observer.told, Told{told});
    }
}

}  // namespace drv
