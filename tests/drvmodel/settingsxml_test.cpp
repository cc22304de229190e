// Settings as XML documents, written and read.
#include <random>

#include "base/simplefile.h"
#include "datamodel/attributes/optionvalue.h"
#include "datamodel/attributes/scalarvalues.h"
#include "datamodel/datamodeldll/settings/translatorupgradeservices.h"
#include "datamodel/dictionaries/featuretable.h"
#include "datamodel/dictionaries/valuetable.h"
#include "datamodel/translators/filters/attributefilterfactory.h"
#include "datamodel/translators/xml/attributetranslatorforxml.h"
#include "datamodel/translators/xml/kpifparseexception.h"
#include "drvmodel/support/longrun.h"
#include "drvmodel/support/settingstree.h"
#include "platform/files.h"
#include "support/testdata.h"

namespace drv {

namespace {

// Writes settings trees as XML and reads XML into trees, and checks what comes across, what is
// dropped and what is refused. The fixture's Export and Import each build a new translator, so the
// tree is what carries state from one call to the next. Most expectations are the text of a tree
// after an import or the document after an export. The last test takes its trees from a random
// generator and requires that a document, once read, is written again without a change.
constexpr std::string_view kCategories[] = {"job"};
// An element named in the categories is a mere wrapper: settings inside it are read as if they
// stood directly under the root. Copies inside job therefore give {copies=2} in the table below,
// while copies inside page, which isn't listed, give {}.
constexpr XmlDocumentKind kSettings{.driverData = DriverVersionAttributes::KODD_KSDF,
                                    .emptyDocument = "<settings></settings>",
                                    .categories = kCategories};

std::string InDocument(std::string const& elements) { return "<settings>" + elements + "</settings>"; }

}  // namespace

class SettingsXml : public SettingsTree {
protected:
    // A test that uses another kind has to pass it to both directions, because the kind also
    // decides what can be read: a DOCTYPE, for example, is refused under kSettings.
    AttributeTranslatorForXml MakeTranslator(Settings& settings, XmlDocumentKind const& kind = kSettings) {
        return {CreateAttributeFilter(policies, DM_MODE_DOCUMENT, FPE_ALL_FEATURES, IOECONTEXT_EXCLUSIVE,
                                      IOEFE_INCLUSIVE),
                settings, kind};
    }
    // The false at the end gives a document without line breaks or indentation, which can be
    // compared with a plain string. With true, elements come on lines of their own, as in the test
    // of job comments.
    std::string Export(Settings& settings, XmlDocumentKind const& kind = kSettings) {
        ByteBuffer document;
        MakeTranslator(settings, kind)
            .ExportToBuffer(document, AttributeTranslatorForXml::E_RAW_XML_OUTPUT, false);
        return std::string(document.View());
    }
    // E_ACTION_REPLACE makes the document take the place of what the tree held instead of adding
    // to it. The random test depends on this when it imports into a tree that is already filled.
    void Import(std::string const& document, Settings& settings, XmlDocumentKind const& kind = kSettings) {
        MakeTranslator(settings, kind)
            .ImportFromBuffer(ByteBuffer(document.data(), document.size()),
                              E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
    }
};

// The tree's text is checked between reading and writing, because a mistake that both directions
// make alike would cancel out if the two files alone were compared.
TEST_F(SettingsXml, AreReadFromADocumentAndWrittenAsOne) {
    CKString const written = (platform::StateFolder() / "settings.xml").string();
    auto translator = MakeTranslator(tree);
    translator.ImportFile(GetTestDataPath("settings.xml"), E_EXTERNAL_DATA_MAY_BE_OLD_VERSION,
                          E_ACTION_REPLACE);
    // The job name keeps its outer blanks, so two blanks follow the c: one belongs to the value,
    // the other separates the settings. Pages and pages-per-subset keep their order and their
    // repeated 2, unlike the sets tested further down.
    EXPECT_EQ(
        Text(),
        "{booklet-trim-width=250 booklet-trim-width-supported=-250x1000 charge-number=00FF "
        "color-supported=true copies=2 finishings=[3 7 13] "
        "input-trays-col=[{tray-feed-allowable=[long-edge-feed]}] job-creation-attributes-supported=[copies "
        "media-col] job-hold-until-time=2016-07-28T09:30:00+02:00 job-name= a < b & c  "
        "media-col-database=[{media-col={media-type=my paper media-weight-metric=80}}] pages=[7x9 2x4] "
        "pages-per-subset=[3 2 2] printer-resolution=600x300x4 printer-state=idle recipients-col=[] "
        "sides=one-sided}");
    translator.ExportFile(written, AttributeTranslatorForXml::E_RAW_XML_OUTPUT, true);
    ByteBuffer content;
    SimpleFile(written).ReadTheFile(content);
    std::string document(content.View());
    // Lines of the written file may end in CR LF, and the expected text has LF alone. The export
    // also ends without a line break, so one is added before the comparison.
    std::erase(document, '\r');
    EXPECT_EQ(document + '\n', ReadTestData("settings.xml"));
}

// Unusable elements are skipped without an error, and the rest of the document still counts. A
// case that expects {} thus also shows that the import doesn't throw.
TEST_F(SettingsXml, ReadWhatAnElementSaysAndNothingElse) {
    // Makes "many" a known value of copies, which is why the second case is read and the third,
    // with the unknown "few", is not. It has to happen before the imports.
    ValueId::CreateNewValue(FeatureId(kCopies), "many");
    struct Case {
        char const* elements;
        char const* text;
    };
    // The syntax attribute must be there and in the right case, yet it needn't be the feature's
    // own: sides is read from text as well as from keyword. A range with just a lower bound
    // becomes that number, but one with just an upper bound is dropped. A list or collection whose
    // members can't be used remains as an empty one.
    for (auto const& [elements, text] : {
             Case{"<copies syntax='integer'> 2.0 </copies>", "{copies=2}"},
             Case{"<copies syntax='integer'>many</copies>", "{copies=many}"},
             Case{"<copies syntax='integer'>few</copies>", "{}"},
             Case{"<copies syntax='integer'/>", "{}"},
             Case{"<copies syntax='Integer'>2</copies>", "{}"},
             Case{"<copies>2</copies>", "{}"},
             Case{"<copy syntax='integer'>2</copy><value syntax='integer'>2</value>", "{}"},
             Case{"<job><copies syntax='integer'>2</copies></job>", "{copies=2}"},
             Case{"<page><copies syntax='integer'>2</copies></page>", "{}"},
             Case{"<sides syntax='keyword'>\r\n three-sided</sides>", "{sides=three-sided}"},
             Case{"<sides syntax='text'>one-sided</sides>", "{sides=one-sided}"},
             Case{"<sides syntax='keyword'> </sides>", "{}"},
             Case{
                 "<media-hole-count syntax='rangeOfInteger'><lower-bound>03</lower-bound></media-hole-count>",
                 "{media-hole-count=3}"},
             Case{"<printer-state syntax='enum'>asleep</printer-state>", "{printer-state=asleep}"},
             Case{"<job-name syntax='name'> a </job-name>", "{job-name=a}"},
             Case{"<job-name syntax='name'/>", "{job-name=}"},
             Case{"<color-supported syntax='boolean'>no</color-supported>", "{color-supported=false}"},
             Case{"<color-supported syntax='boolean'/>", "{}"},
             Case{"<booklet-trim-width syntax='integer'>thin</booklet-trim-width>", "{}"},
             Case{"<charge-number syntax='octetString'>0</charge-number>", "{}"},
             Case{"<job-hold-until-time syntax='dateTime'>tonight</job-hold-until-time>", "{}"},
             Case{"<copies-supported syntax='rangeOfInteger'><upper-bound>9</upper-bound></copies-supported>",
                  "{}"},
             Case{"<pages syntax='1setOf'><value syntax='rangeOfInteger'/></pages>", "{pages=[]}"},
             Case{"<insert-sheet syntax='collection'><copies syntax='integer'>2</copies></insert-sheet>",
                  "{insert-sheet=[{copies=2}]}"},
             Case{"<media-col syntax='collection'><copies syntax='collection'/></media-col>",
                  "{media-col={}}"},
             Case{"<job-creation-attributes-supported syntax='1setOf'><value syntax='keyword'>copy</value>"
                  "<value syntax='keyword'>copies</value></job-creation-attributes-supported>",
                  "{job-creation-attributes-supported=[copies]}"},
         }) {
        // A new tree for each case, so that a setting left by one case can't pass for the result
        // of the next.
        Settings settings = MakeTree();
        Import(InDocument(elements), settings);
        EXPECT_EQ(ToText(settings.GetListOfAttributes()), text) << elements;
    }
}

// The order of writing doesn't depend on the order of reading: adjust-contrast is read last and
// written third. In the second case 1000, 7, 13, 7 becomes 7, 13, 1000, sorted by number and with
// the second 7 gone.
TEST_F(SettingsXml, HaveTheOrderOfTheirNamesAndSetsWithoutRepetition) {
    struct Case {
        char const *read, *written;
    };
    for (auto const& [read, written] : {
             Case{"<copies syntax='integer'>2</copies><copies-supported syntax='integer'/>"
                  "<attributes-required syntax='1setOf'/><job-creation-attributes-supported syntax='1setOf'/>"
                  "<media-col-supported syntax='1setOf'/><media-col syntax='collection'/>"
                  "<adjust-contrast syntax='integer'>1</adjust-contrast>",
                  "<job-creation-attributes-supported syntax='1setOf'/><attributes-required syntax='1setOf'/>"
                  "<adjust-contrast syntax='integer'>1</adjust-contrast>"
                  "<copies syntax='integer'>2</copies><media-col-supported syntax='1setOf'/>"
                  "<media-col syntax='collection'/>"},
             Case{
                 "<finishings syntax='1setOf'><value syntax='enum'>1000</value><value syntax='enum'>7</value>"
                 "<value syntax='enum'>13</value><value syntax='enum'>7</value></finishings>",
                 "<finishings syntax='1setOf'><value syntax='enum'>7</value><value syntax='enum'>13</value>"
                 "<value syntax='enum'>1000</value></finishings>"},
             Case{"<sides-supported syntax='1setOf'><value syntax='keyword'>two-sided-long-edge</value>"
                  "<value syntax='keyword'>one-sided</value></sides-supported>",
                  "<sides-supported syntax='1setOf'><value syntax='keyword'>one-sided</value>"
                  "<value syntax='keyword'>two-sided-long-edge</value></sides-supported>"},
         }) {
        Settings settings = MakeTree();
        Import(InDocument(read), settings);
        std::string document = Export(settings);
        // The export puts attributes in double quotes, while the cases use single ones to stay
        // readable inside C++ strings.
        std::replace(document.begin(), document.end(), '"', '\'');
        EXPECT_EQ(document, InDocument(written));
    }
    CapabilityIdWithContext const resolutions(Path(FeatureNamed("printer-resolution")),
                                              CAPTYPE_SUPPORTED_VALUES);
    // The three resolutions are given out of order. They come back by their numbers first, and
    // where both numbers are 600, the unit decides, with UNITS_DPI before UNITS_DPCM.
    tree.SetResolutionValues(resolutions, {{600, 600, UNITS_DPCM}, {600, 600, UNITS_DPI}, {300, 300, 3}});
    Import(Export(tree), tree);
    std::vector<Resolution> read;
    tree.GetResolutionValues(resolutions, read);
    EXPECT_EQ(read, (std::vector<Resolution>{{300, 300, 3}, {600, 600, UNITS_DPI}, {600, 600, UNITS_DPCM}}));
}

TEST_F(SettingsXml, LeaveOutWhatIsUnspecifiedAndWhatTheKindOfDocumentHasNot) {
    tree.SetIntegerValue(Path(kCopies), 2);
    // Copies had the value 2 a line earlier; what keeps it out of the document is the missing
    // specification, not a missing value. The empty text and the empty list below are specified,
    // so they are written.
    tree.SetIsSpecified(Path(kCopies), false);
    tree.SetStringValue(Path(kJobName), "");
    tree.SetValue(Path(kFinishings), std::make_unique<ListOfValues>());
    // Versions of pugixml write an empty text in one way or the other.
    std::string const settings =
        "<finishings syntax=\"1setOf\"/><job-name syntax=\"name\" xml:space=\"preserve\"";
    auto const document = Export(tree);
    EXPECT_TRUE(document == InDocument(settings + "/>") || document == InDocument(settings + "></job-name>"))
        << document;
    // A copy, because kSettings is constant and shared by the other tests. Both flags keep their
    // defaults there, under which the first half of this test sees the empty list and the empty
    // text written.
    XmlDocumentKind kind = kSettings;
    kind.hasEmptyLists = kind.hasEmptyTexts = false;
    EXPECT_EQ(Export(tree, kind), "<settings/>");
}

// A job name may hold line breaks, and what follows a break could then be taken for a PJL command.
// The prefix must therefore also come after breaks inside a value, so that "@PJL RESET" ends up
// within a comment.
TEST_F(SettingsXml, AreCommentsAmongTheCommandsOfAJob) {
    tree.SetStringValue(Path(kJobName), "a\n@PJL RESET\r\n");
    // The ten characters are the eight of "@PJL JOB" plus CR and LF, without the terminating zero.
    // The export has to append to a buffer that already has content, and this line must still
    // stand first afterwards.
    ByteBuffer job(std::string_view("@PJL JOB\r\n").data(), 10);
    MakeTranslator(tree).ExportToBuffer(
        job, AttributeTranslatorForXml::E_EACH_LINE_STARTS_WITH_KCPT_PJL_COMMENT, true);
    EXPECT_EQ(job.View(),
              "@PJL JOB\r\n"
              "@PJL KCPT <settings>\r\n"
              "@PJL KCPT   <job-name syntax=\"name\" xml:space=\"preserve\">a\n"
              "@PJL KCPT @PJL RESET\r\n"
              "@PJL KCPT </job-name>\r\n"
              "@PJL KCPT </settings>\r\n");
}

// A failed import must leave the tree as it was, even though it is meant to replace everything.
TEST_F(SettingsXml, RefuseWhatIsNoDocumentOfTheirKind) {
    constexpr XmlDocumentKind kTicket{.driverData = DriverVersionAttributes::KODD_KPIF,
                                      .emptyDocument = "<!DOCTYPE job SYSTEM \"job.dtd\"><job/>"};
    // The value that must outlast the four refusals. The third document gives copies=3 before it
    // breaks off, so a reader that applied settings while still parsing would show up here.
    tree.SetIntegerValue(Path(kCopies), 2);
    // An empty document has an error code of its own, apart from text that isn't well-formed XML.
    // The last document is well formed, but its DOCTYPE doesn't fit kSettings.
    for (auto const& [document, error] :
         {std::pair{"", KpifParseException::kNoDocumentElement},
          std::pair{"copies", KpifParseException::kUnreadable},
          std::pair{"<settings><copies syntax='integer'>3", KpifParseException::kUnreadable},
          std::pair{"<!DOCTYPE settings SYSTEM 'x'><settings/>", KpifParseException::kUnreadable}}) {
        try {
            Import(document, tree);
            // Reached just when the import accepts the document. An exception of another type
            // isn't caught here and makes the test fail as well.
            ADD_FAILURE() << document;
        } catch (KpifParseException const& exception) {
            EXPECT_EQ(exception.GetErrorCode(), error) << document;
        }
        EXPECT_EQ(Text(), "{copies=2}");
    }
    // The counterpart of the DOCTYPE case: the empty document of kTicket has one itself, so
    // whatever is exported under this kind must be readable under it.
    EXPECT_NO_THROW(Import(Export(tree, kTicket), tree, kTicket));
}

TEST_F(SettingsXml, TellThoseWhoUpgradeSettingsWhoWroteThem) {
    // Declared before the settings, which get a pointer to it, and so destroyed after them.
    TranslatorUpgradeServices upgrades(events);
    Settings settings(SettingsContext(SETTINGS_CURRENT,
                                      {.changes = changes, .policies = policies, .upgrades = &upgrades},
                                      IOECONTEXT_INCLUSIVE));
    SharedPtr<DriverVersionAttributes> version;
    // The attributes are fetched while the observer is being called, that is, during the import.
    // The shared pointer keeps them for the checks that follow it.
    observer.answer = [&] { version = upgrades.GetImportedDriverVersionAttributes(); };
    upgrades.RegisterUpgradeObserver(observer, SETTINGS_CURRENT, Path(kAnyFeature),
                                     OBSERVER_PRIORITY_FEATURE_DEFAULT);
    Import(
        InDocument("<job><operation-id syntax='integer'>11</operation-id>"
                   "<copies syntax='integer'>2</copies></job>"
                   "<unsupported-attributes><requested-attributes syntax='1setOf'>"
                   "<value syntax='keyword'>sides</value></requested-attributes></unsupported-attributes>"),
        settings);
    // One report covers the whole import. The nested requested-attributes arrive as a single
    // feature with a longer name, and its list item is reported separately as #0.
    EXPECT_EQ(observer.told,
              Told{"[imported:copies imported:kdrv-unsupported-requested-attributes "
                   "imported:kdrv-unsupported-requested-attributes/#0 imported:operation-id]"});
    EXPECT_EQ(version->GetOperationId().GetValueName(), "11");
    EXPECT_EQ(version->GetUnsupportedRequestedAttributesAsStrings(), std::vector<CKString>{"sides"});
}

TEST_F(SettingsXml, NameCollectionsLikeTheirCompanionsInDocumentsAboutCapabilities) {
    constexpr auto kConversion = E_ALLOW_ONLY_XXX_ON_IMPORT_AND_ONLY_XXX_CONTEXT_ON_EXPORT;
    tree.SetIntegerValue(Path(kMediaCollection, kMediaWeight), 80);
    tree.SetIntegerValue(Path(kInserts, Item{0}, kAfterPage), 3);
    // Taken before the context collection is set, so the expected text has the list of inserts
    // with 3 and not the 4 that gives way to it.
    std::string const text = Text();
    tree.SetIntegerValue(Path(FeatureNamed("insert-sheet-context"), kAfterPage), 4);  // gives way to the list
    auto const filter = CreateAttributeFilter(policies, DM_MODE_DOCUMENT, FPE_ALL_FEATURES,
                                              IOECONTEXT_INCLUSIVE, IOEFE_INCLUSIVE);
    KelvoDomDocument document("<settings/>");
    // The callback says under which node a setting is written; here it is the root for all of
    // them. Writer and reader must get the same conversion, or the names ending in -context
    // wouldn't be turned back.
    XmlSettingsWriter(tree, *filter, document.GetXmlDomDocument(), {.contexts = kConversion})
        .ExportSettings([&](SettingId const&) { return document.GetDocumentElement(); });
    // The tree was filled with the media collection first, but the inserts come first in the
    // document.
    XmlDomNode const first = document.GetDocumentElement().GetFirstChild();
    EXPECT_EQ(first.GetName(), "insert-sheet-context");
    EXPECT_EQ(first.GetNextSibling().GetName(), "media-col-context");

    Settings other = MakeTree();
    // The reader works on this state, not on the tree itself. Compare the tree only after Finish
    // has been called.
    SingleSettingsImportState import(other, *filter, {});
    XmlSettingsReader(import, {}, kConversion).ImportDomTree(document.GetDocumentElement());
    import.Finish();
    EXPECT_EQ(ToText(other.GetListOfAttributes()), text);
}

namespace {

// Builds a random tree that keeps to the nesting the feature table allows. A seed repeats a tree
// only with the same standard library, since the results of uniform_int_distribution aren't laid
// down by the standard.
class RandomSettings {
public:
    explicit RandomSettings(unsigned seed) : random_(seed) {}

    std::unique_ptr<ListOfAttributes> MakeCollection(tagFeatureEnum parent = kJobFeature, int depth = 0) {
        auto list = std::make_unique<ListOfAttributes>();
        // This is the number of tries, 0 to 59 at the top and 0 to 5 inside a collection. A
        // feature that doesn't fit is skipped without a substitute, so lists are usually shorter.
        for (int i = Pick(depth == 0 ? 60 : 6); i > 0; --i) {
            FeatureRow const& row =
                FeatureRows()[static_cast<std::size_t>(Pick(static_cast<int>(FeatureRows().size())))];
            // Ends the recursion: a collection at depth 4 still gets simple values, but no further
            // collections.
            if (!CanStandIn(parent, row.number) || (IsCollection(row) && depth == 4)) continue;
            std::unique_ptr<AttributeValue> value;
            if (row.IsList()) {
                auto items = std::make_unique<ListOfValues>(row.syntax);
                for (int items_ = Pick(4); items_ > 0; --items_)
                    items->AddAttributeValue(MakeValue(row, depth));
                value = std::move(items);
            } else {
                value = MakeValue(row, depth);
            }
            // About one value in eight is unspecified, which the export must leave out.
            if (Pick(8) == 0) value->SetIsSpecified(false);
            list->SetAttributeValue(FeatureId(row.number), std::move(value));
        }
        return list;
    }

private:
    static bool IsCollection(FeatureRow const& row) { return row.syntax == AVTE_LISTOFATTRIBUTES; }
    // Tray features belong in the input trays and nowhere else, the media database takes nothing
    // but media collections, and members of a media collection occur exactly there. A media
    // collection never stands within itself.
    static bool CanStandIn(tagFeatureEnum parent, tagFeatureEnum feature) {
        if (feature == kJobFeature || FeatureId(feature).IsVraxContextFeature()) return false;
        for (auto const& inTray : XmlVocabulary::kTrayFeatures)
            if (feature == inTray.feature) return parent == XmlVocabulary::kInputTrays;
        if (parent == XmlVocabulary::kMediaDatabase) return feature == kMediaCollection;
        return IsMemberOfMediaCollection(feature) == (parent == kMediaCollection) &&
               (feature != kMediaCollection || parent != kMediaCollection);
    }
    // Gives 0 to count - 1. The count must be at least 1, as the distribution needs a lower bound
    // that isn't above the upper one; callers check for empty tables first.
    int Pick(int count) { return std::uniform_int_distribution<int>(0, count - 1)(random_); }
    int PickAny() { return std::uniform_int_distribution<int>(INT32_MIN, INT32_MAX)(random_); }
    Dimension PickLength() { return Dimension::FromCount(PickAny()); }
    CKString PickText() {
        // Blanks, line breaks, a control character, markup and the end of a CDATA section. The
        // character beyond U+FFFF takes two units, which are picked one by one, so unpaired
        // surrogates occur too.
        constexpr std::u16string_view kUnits = u" \t\r\n\1<>&\"';]-azAZ09\u00e4\u6f22\U0001f5a8\uffff";
        std::u16string text;
        for (int i = Pick(9); i > 0; --i) text += kUnits[static_cast<std::size_t>(Pick(kUnits.size()))];
        return text;
    }

    std::unique_ptr<AttributeValue> MakeValue(FeatureRow const& row, int depth) {
        switch (row.syntax) {
            case AVTE_OPTION: {
                auto const values = ValueRowsOf(row.number);
                // Three times out of four a listed value is taken, if there are any. Otherwise it
                // is one of nine new names, few enough for the same name to turn up again.
                if (!values.empty() && Pick(4) > 0)
                    return std::make_unique<OptionValue>(ValueId(
                        values[static_cast<std::size_t>(Pick(static_cast<int>(values.size())))].number));
                return std::make_unique<OptionValue>(
                    ValueId::GetValueIdForStringValue(row.number, "new-" + std::to_string(Pick(9))));
            }
            case AVTE_INTEGER:
                return std::make_unique<IntegerValue>(PickAny());
            case AVTE_DIMENSION:
                return std::make_unique<DimensionValue>(PickLength());
            case AVTE_STRING:
                // Where blanks aren't preserved, reading trims them, as the keyword cases show,
                // and a random text wouldn't come back. Such syntaxes get a fixed text instead.
                return std::make_unique<StringValue>(
                    VraxSyntax(row.vraxSyntax).GetLeafSyntax().RequiresVraxSpacePreserve() ? PickText()
                                                                                           : "a:b");
            case AVTE_BOOLEAN:
                return std::make_unique<BooleanValue>(Pick(2) == 1);
            case AVTE_RANGEOFINTEGER:
                // The bounds are drawn independently, so the lower may exceed the upper; such a
                // range must survive as well.
                return std::make_unique<RangeOfIntegerValue>(PickAny(), PickAny());
            case AVTE_RANGEOFDIMENSION:
                return std::make_unique<RangeOfDimensionValue>(PickLength(), PickLength());
            case AVTE_RESOLUTION:
                return std::make_unique<ResolutionValue>(PickAny(), PickAny(),
                                                         Pick(2) ? UNITS_DPI : UNITS_DPCM);
            case AVTE_BYTES:
                return std::make_unique<BytesValue>(ByteBuffer::createFromIntValue(PickAny()));
            case AVTE_DATETIME: {
                // The one value that the seed doesn't determine. The offset lies between -300 and
                // 299.
                UtcTime time = UtcTime::Now();
                time.SetOriginalTimeZoneOffset(Pick(600) - 300);
                return std::make_unique<DateTimeValue>(time);
            }
            default:
                // The feature becomes the parent of what is picked next, which is how CanStandIn
                // knows the surroundings.
                return MakeCollection(row.number, depth + 1);
        }
    }

    std::mt19937 random_;
};

}  // namespace

TEST_F(SettingsXml, GiveTheSameDocumentWhenTheyWereReadFromOne) {
    for (int seed = ChangesToTry(3000); seed > 0; --seed) {
        Settings settings = MakeTree(), other = MakeTree();
        settings.GetListOfAttributes().Assign(*RandomSettings(static_cast<unsigned>(seed)).MakeCollection());
        // Documents are compared, not trees, because the tree may hold things that aren't written,
        // such as unspecified values.
        std::string const document = Export(settings);
        Import(document, other);
        ASSERT_EQ(Export(other), document) << "seed " << seed;
        // Now into the tree the document came from, which still holds what was left out of it.
        // Nothing of that may appear in the second export.
        Import(document, settings);
        ASSERT_EQ(Export(settings), document) << "seed " << seed;
    }
}

}  // namespace drv
