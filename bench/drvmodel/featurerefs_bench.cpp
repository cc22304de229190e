// Reading settings through handles, in a data model with all settings of the vocabulary.
#include <benchmark/benchmark.h>

#include "datamodel/dictionaries/vocabulary.h"
#include "drvmodel/support/datamodel.h"

namespace drv {
namespace {

// Tries each number after the job feature's and up to 2445, and keeps those that belong to a
// feature.
std::vector<FeatureId> GetFeatures() {
    std::vector<FeatureId> features;
    constexpr int kEndOfVocabulary = 2446;
    for (int number = kJobFeature + 1; number < kEndOfVocabulary; ++number)
        if (FeatureId::DoesFeatureIdExist(tagFeatureEnum{number}))
            features.emplace_back(tagFeatureEnum{number});
    return features;
}

// The job's integers: some are set, some only have a default. A page's paper has no values of its own.
struct Job {
    // Sorts the integer settings into two lists in turn, and makes a handle for each of them in
    // the insert's paper too.
    Job() {
        auto const job = model.services.GetFeatures();
        auto const defaults = model.manager.GetDefaultSettings();
        FeatureIdWithContext pagePaper(FeatureId(FeatureNamed("insert-sheet")), ListOfValuesItemId(0));
        pagePaper.PushFeature(kMediaCollection);
        for (FeatureId const& feature : GetFeatures()) {
            if (feature.GetUniqueSyntax() != AVTE_INTEGER) continue;
            // The lists have equal length before every odd feature, so the first is set, the
            // second only gets a default, the third is set, and so on.
            bool const isSet = set.size() == byDefault.size();
            auto const& tree = isSet ? job : defaults;
            // Writes to the job or to the defaults, but the handle kept below is the job's in both
            // cases. For the second kind the job itself has been given no value.
            tree.GetIntegerFeature(feature).SetValue(5);
            (isSet ? set : byDefault).push_back(job.GetIntegerFeature(feature));
            absent.push_back(job.GetIntegerFeature(FeatureIdWithContext(pagePaper, feature)));
        }
    }

    // Lists every feature as supported at the top level. The model stands before the handles, so
    // it is destroyed after them.
    DataModel model{[](SourceDataIntegratorInterfaces& integrator) {
        integrator.GetCapabilitiesIntegrator().AddListOfFeaturesSupportedCapability({}, GetFeatures(),
                                                                                    kReplaceItems);
    }};
    std::vector<IntegerFeatureRef> set, byDefault, absent;
};

// Reads the settings in an order that no prefetching helps with.
void ReadAll(benchmark::State& state, std::vector<IntegerFeatureRef> const& refs, auto read) {
    std::size_t index = 0;
    std::int32_t value = 0;
    for (auto _ : state) {
        // Steps of 97 reach every handle unless their number is a multiple of 97.
        index = (index + 97) % refs.size();
        benchmark::DoNotOptimize(read(refs[index], value));
        benchmark::DoNotOptimize(value);
    }
}

bool Read(IntegerFeatureRef const& ref, std::int32_t& value) { return ref.GetValue(value); }

void ReadThroughHandle(benchmark::State& state) {
    Job const job;
    ReadAll(state, job.set, Read);
}
BENCHMARK(ReadThroughHandle);

// Uses the stored handles only for their paths and gets a new handle for each read. The difference
// from ReadThroughHandle is the price of getting one.
void GetHandleAndRead(benchmark::State& state) {
    Job job;
    ReadAll(state, job.set, [&](IntegerFeatureRef const& ref, std::int32_t& value) {
        return job.model.services.GetIntegerFeature(ref.GetFeatureIdWithContextRef()).GetValue(value);
    });
}
BENCHMARK(GetHandleAndRead);

// The handles point into the job, where these settings were not set; the value 5 was written to
// the defaults.
void ReadDefaultThroughHandle(benchmark::State& state) {
    Job const job;
    ReadAll(state, job.byDefault, Read);
}
BENCHMARK(ReadDefaultThroughHandle);

// The handles point to a page's paper, for which the constructor sets nothing.
void ReadThroughHandleWhatAPageLacks(benchmark::State& state) {
    Job const job;
    ReadAll(state, job.absent, Read);
}
BENCHMARK(ReadThroughHandleWhatAPageLacks);

}  // namespace
}  // namespace drv
