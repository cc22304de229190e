// Asks the model what it knows about a setting:
//
//   vocabulary media-size
//
// Prints the number, the capabilities and the values of the feature of that name, and who shares the values.
#include <cstdio>

#include <printerdriver/drvmodel.h>

using namespace drv;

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
    for (ValueRow const& row : ValueRowsOf(feature.GetFeatureEnum()))
        std::printf("  value %d %s\n", row.number, ValueId(row.number).GetValueName().ToUtf8().c_str());
}
