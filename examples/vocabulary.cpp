// Asks the model what it knows:
//
//   vocabulary                 lists all settings, and what each of them is
//   vocabulary media-size      prints the number, the capabilities and the values of this one, who shares the
//                              values, and whether job tickets have a place for it
#include <cstdio>

#include <printerdriver/datamodel/translators/xml/kpifcategories.h>
#include <printerdriver/drvmodel.h>

using namespace drv;

namespace {

// Answers from the tables of features and values alone; no printer or model is started. Without an
// argument, main goes through all feature rows and prints each name beside the words that GetKind
// finds for its syntax. With a name, it first checks that the feature exists, then makes one
// FeatureId and asks that for everything else: number, place in tickets, capabilities, sharers and
// values. GetMeaning adds words to the values of one setting only.
std::string GetKind(FeatureRow const& setting) {
    constexpr std::pair<AttributeValueEnum, char const*> kKinds[] = {
        {AVTE_OPTION, "choice"},
        {AVTE_INTEGER, "number"},
        {AVTE_DIMENSION, "length"},
        {AVTE_STRING, "text"},
        {AVTE_BOOLEAN, "true or false"},
        {AVTE_RANGEOFINTEGER, "range"},
        {AVTE_RANGEOFDIMENSION, "range of lengths"},
        {AVTE_RESOLUTION, "resolution"},
        {AVTE_LISTOFATTRIBUTES, "collection"},
        {AVTE_BYTES, "bytes"},
        {AVTE_DATETIME, "time"},
    };
    // Compares the syntax with the first member of each pair, so the result points to a whole
    // pair, or to the end of the table when no row has this syntax.
    auto const kind =
        std::ranges::find(kKinds, setting.syntax, &std::pair<AttributeValueEnum, char const*>::first);
    // The end has to be ruled out before the pair is read. A syntax without a row becomes
    // "unknown" and the listing goes on.
    std::string const name = kind == std::end(kKinds) ? "unknown" : kind->second;
    // The plural is made by adding an s to the name: a list with AVTE_INTEGER gives "list of
    // numbers".
    return setting.IsList() ? "list of " + name + "s" : name;
}

// The values of "finishings" are numbers.
std::string GetMeaning(std::string_view finishing) {
    // The keys are compared as text, not as numbers, so they must be spelled just as GetValueName
    // gives them: "3" is found, "03" would not be.
    constexpr std::pair<std::string_view, char const*> kMeanings[] = {
        {"3", "none"},
        {"5", "holes"},
        {"13", "booklet maker"},
        {"20", "one staple, top left"},
        {"21", "one staple, bottom left"},
        {"22", "one staple, top right"},
        {"23", "one staple, bottom right"},
        {"28", "two staples, left"},
        {"29", "two staples, top"},
        {"30", "two staples, right"},
        {"31", "two staples, bottom"},
        {"32", "staples in the centre, left"},
        {"33", "staples in the centre, top"},
        {"34", "staples in the centre, right"},
        {"35", "staples in the centre, bottom"},
        {"40", "four staples, left"},
        {"41", "four staples, top"},
        {"42", "four staples, right"},
        {"43", "four staples, bottom"},
        {"44", "several staples"},
        {"45", "several staples"},
        {"46", "several staples"},
        {"47", "several staples"},
        {"50", "bound, left"},
        {"52", "bound, right"},
        {"90", "two holes"},
        {"91", "three holes"},
        {"92", "four holes"},
        {"110", "booklet, folded and stapled"},
        {"111", "booklet, folded"},
        {"113", "folded once, several sheets together, printed inside"},
        {"254", "holes for a coil"},
        {"255", "holes for a coil"},
        {"256", "holes for a coil"},
        {"257", "holes for a coil"},
        {"1000", "folded as a C"},
        {"1001", "folded as a Z"},
        {"1003", "folded once, printed inside"},
        {"1004", "folded once, printed outside"},
        {"1005", "folded as a C, printed outside"},
        {"1008", "half of the sheet folded as a Z, bound right"},
        {"1011", "half of the sheet folded as a Z, bound left"},
        {"1012", "folded as a Z, printed outside"},
        {"2000", "four staples"},
    };
    for (auto const& [name, meaning] : kMeanings)
        if (name == finishing) return meaning;
    // A value without a row still gets its line, with a dash for the meaning: "51" has no row
    // here.
    return "-";
}

// Participation is asked first, as it settles the matter without a search for a category. The
// results are literals, so the pointer stays valid for the caller.
char const* GetPlaceInTickets(FeatureId const& feature) {
    if (feature.GetKpifParticipationEnum() == E_KPIF_NO_PARTICIPATION) return "no place for it";
    return FindKpifCategory(feature.GetAsVraxString().ToUtf8()) ? "a place for it"
                                                                : "a place for it only within collections";
}

}  // namespace

// Returns 2 when there are too many arguments, 1 when the name is unknown, and 0 otherwise.
int main(int argc, char** argv) {
    if (argc > 2) {
        std::fprintf(stderr, "usage: vocabulary [SETTING], for example: vocabulary sides\n");
        return 2;
    }
    // Past this block there is exactly one argument, which makes argv[1] usable below.
    if (argc < 2) {
        for (FeatureRow const& setting : FeatureRows()) {
            std::string const name = CKString(setting.name.View()).ToUtf8();
            // Such a collection only stands for another one in documents.
            if (setting.syntax == AVTE_LISTOFATTRIBUTES && name.ends_with("-context")) continue;
            // Pads names to 54 columns so that the kinds stand below each other; a longer name is
            // not cut.
            std::printf("%-54s%s\n", name.c_str(), GetKind(setting).c_str());
        }
        return 0;
    }
    // Has to come before the FeatureId is made, as all that follows takes the feature for an
    // existing one.
    if (!FeatureId::DoesFeatureIdExist(argv[1])) {
        std::fprintf(stderr, "there is no setting %s\n", argv[1]);
        return 1;
    }
    FeatureId const feature{CKString(argv[1])};
    std::printf("%s is feature %d\n", feature.GetUniqueName().ToUtf8().c_str(), feature.GetFeatureEnum());
    std::printf("  job tickets have %s\n", GetPlaceInTickets(feature));
    // A type names a capability only together with its feature, so both go into the CapabilityId.
    for (CapabilityTypeEnum type : CapabilityId::GetCapabilityTypes(feature.GetFeatureEnum()))
        std::printf("  capability %s\n",
                    CapabilityId(feature.GetFeatureEnum(), type).GetUniqueName().ToUtf8().c_str());
    FeatureIdList const& sharers = feature.GetFeaturesWithSameValues();
    for (std::size_t i = 0; i < sharers.GetNumberOfFeatures(); ++i)
        std::printf("  same values as %s\n", sharers.GetFeature(i).GetUniqueName().ToUtf8().c_str());
    for (ValueRow const& row : ValueRowsOf(feature.GetFeatureEnum())) {
        std::string const name = ValueId(row.number).GetValueName().ToUtf8();
        // Other settings get an empty string here, which adds nothing to the line. For finishings,
        // a value named "20" is printed as "20: one staple, top left".
        std::string const meaning = feature == FeatureId("finishings") ? ": " + GetMeaning(name) : "";
        std::printf("  value %d %s%s\n", row.number, name.c_str(), meaning.c_str());
    }
}
