/*
 * Checks how a KCAP document carries a printer's capabilities and settings into a model and out of
 * it again. The fixture gives its translators the same five trees, so a later export sees what an
 * import has left there. The contents of interest decide which parts of a document count, and an
 * import can also be given the question that the printer was asked, which limits what is taken
 * from its answer. Afterwards the tests compare the trees as text or ask the capabilities.
 */
#include "datamodel/translators/xml/kcaptranslator.h"

#include "datamodel/dictionaries/vocabulary.h"
#include "deviceinterface/devcapinterface.h"
#include "drvmodel/support/capabilitiesmodel.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kMediaType = FeatureNamed("media-type");
constexpr tagFeatureEnum kInputTray = FeatureNamed("input-tray");
constexpr tagFeatureEnum kOperation = FeatureNamed("operation-id");

}  // namespace

class KcapDocument : public CapabilitiesModel {
protected:
    // The trees are given in a fixed order: capabilities, defaults, supplemental defaults, printer
    // defaults, current settings. All are settings trees, so swapping two would compile and put a
    // part of the document in the wrong place.
    KcapTranslator MakeTranslator(KcapContentsOfInterestEnum contents,
                                  KcapTranslator::Question question = {}) {
        return {contents,
                {capabilities.GetCapabilitiesSettings(), defaultTree, supplementalDefaults, printerDefaults,
                 tree},
                EKCAP_FULLY_POPULATE_ON_IMPORT,
                std::move(question)};
    }
    std::string Export(KcapContentsOfInterestEnum contents) {
        ByteBuffer document;
        MakeTranslator(contents).ExportToBuffer(document, AttributeTranslatorForXml::E_RAW_XML_OUTPUT, false);
        // The text is copied out, because the buffer it is viewed in ends with this method.
        return std::string(document.View());
    }
    void Import(KcapContentsOfInterestEnum contents, std::string const& elements,
                KcapTranslator::Question const& question = {},
                ImportListOfValuesActionEnum action = E_ACTION_REPLACE) {
        // The root is added here, so callers pass only what stands inside it. A text that already
        // has a root must be cut down first.
        std::string const document = "<kcap>" + elements + "</kcap>";
        MakeTranslator(contents, question)
            .ImportFromBuffer(ByteBuffer(document.data(), document.size()),
                              E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, action);
    }

    // These two trees belong to this fixture, while the defaults and the current settings come
    // from the base class.
    Settings supplementalDefaults = MakeTree(SETTINGS_SUPPLEMENTAL_DEFAULT);
    Settings printerDefaults = MakeTree(SETTINGS_PRINTER_DEFAULT);
};

TEST_F(KcapDocument, DescribesAPrinterAsPeopleDo) {
    auto const described = ReadDescribedSettings(
        "copies = 1, 1..999\n"
        "media-col/media-type = stationery, labels\n"
        "insert-sheet/media-col/input-tray = tray-1\n",
        "settings.ini");
    std::string defaultsWhenTold;
    // Each notification overwrites the text, so it ends up with the defaults as they were at the
    // last one.
    observer.answer = [&] { defaultsWhenTold = ToText(defaultTree.GetListOfAttributes()); };
    // Observes capabilities but looks at defaults. An immediate observer would see old defaults if
    // the capabilities were announced before the rest of the document was in.
    changes.RegisterObserver(observer, SETTINGS_CAPABILITIES, Path(kAnyFeature), FEAT_CHANGE_VALUE_CHANGED,
                             OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION);
    MakeTranslator(EKCAP_DRIVER)
        .ImportFromBuffer(described.document, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);

    EXPECT_EQ(defaultsWhenTold, "{copies=1 media-col={media-type=stationery}}")
        << "all of the document is taken in by then";
    RangeOfInteger copies;
    EXPECT_TRUE(capabilities.GetIntegerRange(Path(kCopies), copies));
    EXPECT_EQ(copies, RangeOfInteger(1, 999));
    EXPECT_TRUE(capabilities.IsSupported(Path(kInserts, Item{0}, kMediaCollection, kInputTray)));
    // The media type is supported for the job's own paper only. The same member within the inserts
    // is a different path and gets nothing from it.
    EXPECT_FALSE(capabilities.IsSupported(Path(kInserts, Item{0}, kMediaCollection, kMediaType)));

    std::string const document = Export(EKCAP_DRIVER);
    // Both trees are emptied, so the second export can show only what the import has brought back.
    capabilities.GetCapabilitiesSettings().GetListOfAttributes().DeleteAllAttributes();
    defaultTree.GetListOfAttributes().DeleteAllAttributes();
    // Import adds its own root, so only the text from the first "<capa" up to the closing root tag
    // is passed on. The length is the difference between the two positions.
    Import(EKCAP_DRIVER,
           document.substr(document.find("<capa"), document.find("</kcap>") - document.find("<capa")));
    EXPECT_EQ(Export(EKCAP_DRIVER), document);
}

TEST_F(KcapDocument, HasThePartsThatItsContentsNeed) {
    Support({}, {kCopies, kMediaCollection});
    // All four trees are filled alike, so a part that is missing below is left out because of the
    // contents asked for and not because it was empty.
    for (Settings* const settings : {&defaultTree, &supplementalDefaults, &printerDefaults, &tree}) {
        settings->SetIntegerValue(Path(kCopies), 2);
        settings->SetIntegerValue(Path(kMediaCollection, kMediaWeight), 80);
    }
    struct Case {
        KcapContentsOfInterestEnum contents;
        std::vector<std::string> parts;
    };
    for (auto const& [contents, parts] :
         {Case{EKCAP_DRIVER,
               {"capabilities-attributes", "default-settings-attributes", "supplemental-defaults"}},
          Case{EKCAP_PRINTER, {"capabilities-attributes", "printer-defaults"}},
          Case{EKCAP_KSDF, {"capabilities-attributes", "current-settings"}}}) {
        std::string const document = Export(contents);
        MicrosoftXmlParser parser("test", false);
        parser.parse(document.data(), document.size());
        std::vector<std::string> found;
        for (auto part = parser.getDocument().GetDocumentElement().GetFirstChild(); part.Exists();
             part = part.GetNextSibling())
            if (part.IsElement()) found.push_back(part.GetName().ToUtf8());
        EXPECT_EQ(found, parts);
    }
}

TEST_F(KcapDocument, ChangesOnlyWhatItHasAPartFor) {
    supplementalDefaults.SetIntegerValue(Path(kCopies), 2);
    Support({}, {kCopies, kSides});
    Support(Path(kMediaCollection), {kMediaType});
    // The action is to replace, yet this document has neither a part for capabilities nor one for
    // supplemental defaults, so both must stay as they were.
    Import(EKCAP_DRIVER,
           "<default-settings-attributes><copies syntax='integer'>3</copies>"
           "</default-settings-attributes>");
    EXPECT_EQ(ToText(supplementalDefaults.GetListOfAttributes()), "{copies=2}");
    EXPECT_TRUE(capabilities.IsSupported(Path(kSides)));

    Import(EKCAP_DRIVER,
           "<capabilities-attributes><job-creation-attributes-supported syntax='1setOf'>"
           "<value syntax='keyword'>copies</value></job-creation-attributes-supported>"
           "</capabilities-attributes>");
    // Now there is a part for capabilities, and it replaces all of them. Copies, sides and
    // media-col were supported before, and only copies is listed here, so one is left.
    EXPECT_FALSE(capabilities.IsSupported(Path(kSides)));
    EXPECT_EQ(capabilities.GetCapabilitiesSettings().GetListOfAttributes().GetSize(), 1u)
        << "the others went";
}

TEST_F(KcapDocument, LaysAnAnswerOfThePrinterOverWhatIsKnown) {
    // The answer does not mention this value. It has to survive even though Import replaces by
    // default.
    tree.SetIntegerValue(Path(kCopies), 2);
    Support({}, {kCopies, kInserts});
    Support(Path(kInserts), {kCopies});
    // An answer has its elements directly under the root, without the parts that a document for
    // the driver has, so settings and capabilities have to be told apart one by one.
    Import(
        EKCAP_KSDF,
        "<printer-state syntax='enum'>idle</printer-state>"
        "<copies-supported syntax='rangeOfInteger'><lower-bound>1</lower-bound><upper-bound>9</upper-bound>"
        "</copies-supported>"
        "<job-creation-attributes-supported syntax='1setOf'><value syntax='keyword'>sides</value>"
        "</job-creation-attributes-supported>"
        "<insert-sheet syntax='1setOf'><value syntax='collection'/></insert-sheet>");
    EXPECT_EQ(Text(), "{copies=2 insert-sheet=[{}] printer-state=idle}");
    RangeOfInteger copies;
    EXPECT_TRUE(capabilities.GetIntegerRange(Path(kCopies), copies));
    // Known before and not mentioned in the answer, so it stays. The list in the answer adds sides
    // without taking away what it leaves out.
    EXPECT_TRUE(capabilities.IsSupported(Path(kInserts, Item{0}, kCopies)));
    EXPECT_TRUE(capabilities.IsSupported(Path(kSides)));
}

TEST_F(KcapDocument, TellsWhatAJobCanHaveAndLeavesTheJobAlone) {
    // The question is for job-template, and the answer also holds a value for copies. That is a
    // setting of the job and must not reach it, while the elements that tell what is supported do.
    Import(EKCAP_KSDF,
           "<copies syntax='integer'>3</copies><color-supported syntax='boolean'>true</color-supported>"
           "<max-recipients-col-supported syntax='integer'>7</max-recipients-col-supported>"
           "<media-col-database syntax='1setOf'><value syntax='collection'>"
           "<media-type syntax='keyword'>labels</media-type></value></media-col-database>"
           "<image-overlay-database syntax='1setOf'><value syntax='collection'>"
           "<image-overlay syntax='collection'><overlay-save-type syntax='keyword'>public</overlay-save-type>"
           "</image-overlay></value></image-overlay-database>",
           {ValueId(FeatureId(kOperation), "11"), {"job-template"}});
    // The media entry had its type directly in the value and gets a media-col around it. The
    // overlay entry came with its own image-overlay and is not wrapped a second time.
    EXPECT_EQ(Text(),
              "{color-supported=true image-overlay-database=[{image-overlay={overlay-save-type=public}}] "
              "max-recipients-col-supported=7 media-col-database=[{media-col={media-type=labels}}]}");
}

// The first insert stands for all in the capabilities. Here it is asked for the second one.
TEST_F(KcapDocument, ReachesAllInserts) {
    std::string const inserts =
        "<insert-sheet-context syntax='collection'><sides-supported syntax='1setOf'>"
        "<value syntax='keyword'>two-sided-long-edge</value></sides-supported></insert-sheet-context>";
    // Contents for the driver need the part around the inserts, while an answer has them directly
    // under the root.
    std::string const capabilitiesOfDriver =
        "<capabilities-attributes>" + inserts + "</capabilities-attributes>";
    struct Case {
        char const* what;
        KcapContentsOfInterestEnum contents;
        ImportListOfValuesActionEnum action;
        std::string document;
        std::vector<ValueId> sides;
        RangeOfInteger copies;
    };
    ValueId const oneSided = ValueNamed(kSides, "one-sided"), twoSided = kTwoSided;
    // Before each import, one-sided and 1 to 9 copies are known, and each document brings only
    // two-sided. Merging keeps both sides. An answer replaces the sides but leaves the copies,
    // which it does not mention. When all is new, the range of copies goes as well.
    for (auto const& [what, contents, action, document, sides, copies] :
         {Case{"merged", EKCAP_DRIVER, E_ACTION_MERGE, capabilitiesOfDriver, {oneSided, twoSided}, {1, 9}},
          Case{"an answer", EKCAP_KSDF, E_ACTION_REPLACE, inserts, {twoSided}, {1, 9}},
          Case{"all is new", EKCAP_DRIVER, E_ACTION_REPLACE, capabilitiesOfDriver, {twoSided}, {}}}) {
        Support({}, {kInserts});
        Support(Path(kInserts), {kSides, kCopies});
        // Replacing the items removes what the round before has left, so each case starts from
        // one-sided alone.
        capabilities.AddOptionsCapability(Path(kInserts, kSides), {oneSided}, kReplaceItems);
        capabilities.AddIntegerRangeCapability(Path(kInserts, kCopies), {1, 9});
        Import(contents, document, {}, action);
        // None of the documents lists the inserts or their members as supported, and the last case
        // replaces everything, so they are declared again before the capabilities are asked.
        Support({}, {kInserts});
        Support(Path(kInserts), {kSides, kCopies});
        std::vector<ValueId> values;
        // The capabilities were added under a path without an item, and the question is for the
        // second insert, which has to lead to the same place.
        capabilities.GetSupportedValueIds(Path(kInserts, Item{1}, kSides), values);
        EXPECT_EQ(values, sides) << what;
        // Starts empty in each round, so a range that is not found compares equal to the empty one
        // of the last case.
        RangeOfInteger range;
        capabilities.GetIntegerRange(Path(kInserts, Item{1}, kCopies), range);
        EXPECT_EQ(range, copies) << what;
    }
}

TEST_F(KcapDocument, TakesAwayWhatThePrinterWasAskedForAndNoLongerHas) {
    tree.SetIntegerValue(Path(kCopies), 2);
    tree.SetOptionValue(Path(kSides), kTwoSided);
    Import(EKCAP_KSDF, "<copies syntax='integer'>3</copies>",
           {ValueId(FeatureId(kOperation), "11"), {"sides"}});
    // Copies stays 2, because it was not asked for although the answer has it. Sides was asked for
    // and not answered, and its old value is then written in parentheses, unlike the plain
    // sides=one-sided in the next test.
    EXPECT_EQ(Text(), "{copies=2 sides=(two-sided-long-edge)}");
}

TEST_F(KcapDocument, BringsNoMoreThanThePrinterWasAskedFor) {
    // One answer serves all cases. It has copies both at the top and inside job-object-attributes,
    // so the expected texts show at which level the names were applied.
    constexpr char const* kAnswer =
        "<copies syntax='integer'>2</copies><sides syntax='keyword'>one-sided</sides>"
        "<printer-uri syntax='uri'>ipp:</printer-uri><sides-supported syntax='1setOf'/>"
        "<job-object-attributes syntax='1setOf'><value syntax='collection'>"
        "<job-name syntax='name'>a</job-name><copies "
        "syntax='integer'>3</copies></value></job-object-attributes>";
    struct Case {
        char const* operation;
        std::vector<CKString> names;
        char const* settings;
        // The number of capabilities at the top level. The answer has just one, sides-supported,
        // so it is either 0 or 1.
        std::size_t capabilities;
    };
    // With "11" the names apply to the top level: sides comes alone, and "all" lets everything
    // through. With "10" they apply to the members of job-object-attributes, so "job-name" drops
    // the copies there. printer-uri then comes unasked, while copies and sides at the top stay out
    // even with "all".
    for (auto const& [operation, names, settings, count] :
         {Case{"11", {"sides", "copies-supported"}, "{sides=one-sided}", 0},
          Case{"11", {"sides-supported"}, "{}", 1}, Case{"11", {"nothing"}, "{}", 0},
          Case{"11",
               {"sides", "all"},
               "{copies=2 job-object-attributes=[{copies=3 job-name=a}] printer-uri=ipp: sides=one-sided}",
               1},
          Case{"10", {"job-name"}, "{job-object-attributes=[{job-name=a}] printer-uri=ipp:}", 0},
          Case{"10",
               {"job-name", "all"},
               "{job-object-attributes=[{copies=3 job-name=a}] printer-uri=ipp:}",
               0}}) {
        // An answer is laid over what is known, so both trees are emptied, or a case would also
        // show what earlier ones brought.
        tree.GetListOfAttributes().DeleteAllAttributes();
        capabilities.GetCapabilitiesSettings().GetListOfAttributes().DeleteAllAttributes();
        Import(EKCAP_KSDF, kAnswer, {ValueId(FeatureId(kOperation), operation), names});
        EXPECT_EQ(Text(), settings) << operation;
        EXPECT_EQ(capabilities.GetCapabilitiesSettings().GetListOfAttributes().GetSize(), count);
    }
}

}  // namespace drv
