/*
 * Times the questions that are put to a capabilities manager: whether a setting is supported, what
 * integer range it has, and what a question costs when its answer was not stated. Model fills the
 * manager in its constructor and builds five lists of the same settings, at nesting depths of 0 to
 * 4; the benchmark argument picks the list. AskInTurn asks everything once untimed and then times
 * repeated questions, while the last benchmark makes a new Model for each round and so times first
 * questions only.
 */
#include <benchmark/benchmark.h>

#include "datamodel/datamodeldll/capabilities/capabilitiesmanager.h"
#include "datamodel/datamodeldll/capabilities/statusfeaturemanager.h"

namespace drv {
namespace {

// A printer that has every setting of the vocabulary, and has them again in the media of covers and inserts.
struct Model final : ICapabilitiesServices, IDefaultSettings {
    Model() {
        constexpr int kEndOfVocabulary = 2446;
        std::vector<FeatureId> members;
        for (int number = kJobFeature + 1; number < kEndOfVocabulary; ++number) {
            FeatureId const feature(tagFeatureEnum{number});
            // Not every number in the span belongs to a feature, so existence is checked before
            // anything else is asked about it.
            if (!FeatureId::DoesFeatureIdExist(feature.GetFeatureEnum()) ||
                capabilities.IsStatusFeature(feature) || feature.IsVraxContextFeature())
                continue;
            members.push_back(feature);
            capabilities.AddIntegerRangeCapability(FeatureIdWithContext(feature), {1, 9});
        }
        // The members are listed as supported at the top and then again below each parent feature,
        // so that the nested paths made further down are supported as well.
        capabilities.AddListOfFeaturesSupportedCapability({}, members, kReplaceItems);
        for (FeatureId const& feature : members)
            if (feature.IsParentFeature())
                capabilities.AddListOfFeaturesSupportedCapability(FeatureIdWithContext(feature), members,
                                                                  kReplaceItems);
        capabilities.MarkCapabilitiesPopulated();
        for (FeatureId const& feature : members) {
            // All members were given a range above, but only those for which this kind of
            // capability exists are worth asking about.
            if (!CapabilityId::DoesCapabilityIdExist(feature, CAPTYPE_INT_RANGE)) continue;
            FeatureIdWithContext path;
            for (int level = 0; level < 5; ++level) {
                // The path is used before it grows: level 0 has the bare feature, level 1 has it
                // in item 1 of 200, and level 2 in item 1 of 197 within that.
                settings[level].emplace_back(path, feature);
                path.PushFeature(tagFeatureEnum{kCollections[level]}, ListOfValuesItemId(1));
            }
        }
    }
    StatusFeatureManager& GetStatusFeatureManager() override { return statusFeatures; }
    void GetAllSupportedContextsForFeature(FeatureId const&, std::vector<FeatureIdWithContext>&) override {}
    DefaultSettingsEnum GetActiveDefaultSettings() const override { return DEFAULT_SETTINGS_STANDARD; }
    Settings& GetSettings(DefaultSettingsEnum) override { return tree; }

    static constexpr int kCollections[] = {200, 197, 210, 164, 707};
    // The order of these members matters: each is built from those above it, and the constructor's
    // body needs them all.
    FeatureChangeObserverManager changes{"Changes"};
    CapabilitiesManager capabilities{*this, DM_MODE_DOC_AND_DEVICE, false, changes, nullptr, nullptr};
    Settings tree{SettingsContext(SETTINGS_CURRENT, {.changes = changes, .policies = capabilities},
                                  IOECONTEXT_EXCLUSIVE)};
    StatusFeatureManager statusFeatures{capabilities, capabilities, capabilities.GetCapabilitiesSettings(),
                                        *this, tree};
    // Those that have a range, by the number of collections that they stand in.
    std::vector<FeatureIdWithContext> settings[5];
};

// In an order that no prefetching helps with.
template <class Ask>
void AskInTurn(benchmark::State& state, Ask ask) {
    // Each lambda has its own type and so its own copy of this function. The model is therefore
    // built once per benchmark and shared by its five depths.
    static Model model;
    auto const& settings = model.settings[state.range(0)];
    for (auto const& setting : settings) ask(model.capabilities, setting);
    std::size_t index = 0;
    for (auto _ : state) {
        // Steps of 97 with wrap-around reach every setting as long as the count isn't a multiple
        // of 97. With 1,000 settings the indexes run 97, 194, up to 970, then 67.
        index = (index + 97) % settings.size();
        ask(model.capabilities, settings[index]);
    }
}

void IsSettingSupported(benchmark::State& state) {
    AskInTurn(state, [](CapabilitiesManager const& capabilities, FeatureIdWithContext const& setting) {
        benchmark::DoNotOptimize(capabilities.IsSupported(setting));
    });
}
BENCHMARK(IsSettingSupported)->DenseRange(0, 4);

void ReadRange(benchmark::State& state) {
    AskInTurn(state, [](CapabilitiesManager const& capabilities, FeatureIdWithContext const& setting) {
        RangeOfInteger range;
        benchmark::DoNotOptimize(capabilities.GetIntegerRange(setting, range));
    });
}
BENCHMARK(ReadRange)->DenseRange(0, 4);

// Model states no supported characters at any level, so this is the cost of a search that finds
// nothing.
void ReadCapabilityThatIsStatedNowhere(benchmark::State& state) {
    AskInTurn(state, [](CapabilitiesManager const& capabilities, FeatureIdWithContext const& setting) {
        CKString characters;
        benchmark::DoNotOptimize(capabilities.GetSupportedCharacters(setting, characters));
    });
}
BENCHMARK(ReadCapabilityThatIsStatedNowhere)->DenseRange(0, 4);

// As when a model starts: each question once.
void AskAboutAllSettingsForTheFirstTime(benchmark::State& state) {
    for (auto _ : state) {
        state.PauseTiming();
        // A used model may have kept answers, so each round needs a fresh one. Making and
        // destroying it is not timed.
        auto model = std::make_unique<Model>();
        state.ResumeTiming();
        for (auto const& setting : model->settings[state.range(0)]) {
            RangeOfInteger range;
            CKString characters;
            benchmark::DoNotOptimize(model->capabilities.GetIntegerRange(setting, range));
            benchmark::DoNotOptimize(model->capabilities.GetSupportedCharacters(setting, characters));
            benchmark::DoNotOptimize(model->capabilities.IsRequired(setting));
        }
        state.PauseTiming();
        model.reset();
        state.ResumeTiming();
    }
}
BENCHMARK(AskAboutAllSettingsForTheFirstTime)->DenseRange(0, 4)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace drv
