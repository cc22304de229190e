/*
 * Times a settings list of 1,400 integer attributes: building it, finding one entry, cloning,
 * comparing and changing a value in place. Settings() builds the list, and Feature() gives the
 * feature id for a position, so whoever looks a setting up computes the same id that was stored.
 * Except where building is itself the subject, the lists are made before the timed loop. Another
 * benchmark compares two lists of option values, which are filled from the same ids.
 */
#include <benchmark/benchmark.h>

#include "datamodel/attributes/listofattributes.h"
#include "datamodel/attributes/listofvalues.h"
#include "datamodel/attributes/optionvalue.h"
#include "datamodel/attributes/scalarvalues.h"

namespace drv {
namespace {

constexpr int kSettings = 1400;

// Positions start at feature number 3: index 0 is feature 3 and index 1399 is feature 1402.
FeatureId Feature(int index) { return FeatureId(tagFeatureEnum{index + 3}); }

ListOfAttributes Settings() {
    ListOfAttributes settings;
    for (int i = 0; i < kSettings; ++i) settings.AddAttribute(Attribute(Feature(i), IntegerValue(i)));
    return settings;
}

// In an order that no prefetching helps with.
void FindSetting(benchmark::State& state) {
    ListOfAttributes const settings = Settings();
    int index = 0;
    for (auto _ : state) {
        // 617 and 1400 have no common factor, so the index visits all 1,400 settings before one
        // comes again: 617, 1234, 451 and so on. It stays below kSettings, so GetAttribute is
        // asked only for features that are in the list.
        index = (index + 617) % kSettings;
        FeatureId const id = Feature(index);
        benchmark::DoNotOptimize(settings.GetAttribute(id)->GetAttributeValuePtr()->IsSpecified());
    }
}
BENCHMARK(FindSetting);

void MakeSettings(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(Settings());
}
BENCHMARK(MakeSettings)->Unit(benchmark::kMicrosecond);

void KeepSettingsForUndo(benchmark::State& state) {
    ListOfAttributes const settings = Settings();
    for (auto _ : state) benchmark::DoNotOptimize(settings.ShallowClone());
}
BENCHMARK(KeepSettingsForUndo)->Unit(benchmark::kMicrosecond);

void CompareSettings(benchmark::State& state) {
    ListOfAttributes const settings = Settings();
    // A copy with the same content, so the comparison meets no difference at which it could stop
    // early.
    ListOfAttributes const others = settings;
    for (auto _ : state) benchmark::DoNotOptimize(settings.IsEqual(others));
}
BENCHMARK(CompareSettings)->Unit(benchmark::kMicrosecond);

void CompareFeatureListsInOtherOrder(benchmark::State& state) {
    ListOfValues list, reverse;
    for (int i = 0; i < kSettings; ++i) {
        list.AddAttributeValue(OptionValue(Feature(i)));
        reverse.AddAttributeValue(OptionValue(Feature(kSettings - i)));
    }
    for (auto _ : state) benchmark::DoNotOptimize(list.IsEqual(reverse));
}
BENCHMARK(CompareFeatureListsInOtherOrder)->Unit(benchmark::kMicrosecond);

void SetInteger(benchmark::State& state) {
    ListOfAttributes settings = Settings();
    Attribute root(FeatureId(kJobFeature), settings);
    root.SetAttributeValue(root.ReleaseAttributeValue());
    // Fetched once, so the loop times SetValue and not the search. The cast holds because
    // Settings() stores an IntegerValue for each feature.
    auto& value = static_cast<IntegerValue&>(
        *root.GetAttributeValuePtr()->GetListValue().GetAttribute(Feature(9))->GetAttributeValuePtr());
    int number = 0;
    // Counting up makes each value differ from the one before; the entry starts at 9 and the first
    // value set is 1.
    for (auto _ : state) value.SetValue(++number);
}
BENCHMARK(SetInteger);

}  // namespace
}  // namespace drv
