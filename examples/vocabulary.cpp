// Asks the model what it knows about a setting:
//
//   vocabulary media-size
//
// Prints the number, the capabilities and the values of the feature of that name, and who shares the values.
#include <cstdio>

#include <printerdriver/drvmodel.h>

using namespace drv;

namespace {

// The values of "finishings" are numbers. Finishers are sorted by what these stand for.
std::string GetMeaning(ValueId const& finishing) {
    if (finishing.GetValueName() == "3") return "none";
    using Entry = FinisherDBEntry;
    struct {
        bool (Entry::*does)() const noexcept;
        char const* meaning;
    } const kinds[] = {{&Entry::doesSupport1Staple, "one staple"},
                       {&Entry::doesSupport2Staple, "two staples"},
                       {&Entry::doesSupport4Staple, "four staples"},
                       {&Entry::doesSupportCenterStaple, "staples in the centre"},
                       {&Entry::doesSupportStaple, "staples"},
                       {&Entry::doesSupportPunch, "holes"},
                       {&Entry::doesSupportCoilPunch, "holes for a coil"},
                       {&Entry::doesSupportFold, "folded"},
                       {&Entry::doesSupportZFold, "folded as a Z"},
                       {&Entry::doesSupportBooklet, "booklet"},
                       {&Entry::doesSupportBookletMaker, "booklet maker"},
                       {&Entry::doesSupportBind, "bound"}};
    Entry entry(kUnspecified);
    entry.addFinishingValue(finishing.GetValueEnum());
    for (auto const& kind : kinds)
        if ((entry.*kind.does)()) return kind.meaning;
    return "-";
}

}  // namespace

int main(int argc, char** argv) {
    if (argc != 2) {
        std::fprintf(stderr, "usage: vocabulary FEATURE, for example: vocabulary sides\n");
        return 2;
    }
    if (!FeatureId::DoesFeatureIdExist(argv[1])) {
        std::fprintf(stderr, "there is no setting %s\n", argv[1]);
        return 1;
    }
    FeatureId const feature{CKString(argv[1])};
    std::printf("%s is feature %d\n", feature.GetUniqueName().ToUtf8().c_str(), feature.GetFeatureEnum());
    for (CapabilityTypeEnum type : CapabilityId::GetCapabilityTypes(feature.GetFeatureEnum()))
        std::printf("  capability %s\n",
                    CapabilityId(feature.GetFeatureEnum(), type).GetUniqueName().ToUtf8().c_str());
    FeatureIdList const& sharers = feature.GetFeaturesWithSameValues();
    for (std::size_t i = 0; i < sharers.GetNumberOfFeatures(); ++i)
        std::printf("  same values as %s\n", sharers.GetFeature(i).GetUniqueName().ToUtf8().c_str());
    for (ValueRow const& row : ValueRowsOf(feature.GetFeatureEnum())) {
        std::string const meaning = feature == FeatureId("finishings") ? ": " + GetMeaning(row.number) : "";
        std::printf("  value %d %s%s\n", row.number, ValueId(row.number).GetValueName().ToUtf8().c_str(),
                    meaning.c_str());
    }
}
