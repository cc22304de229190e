// 1,400 settings written as attribute bytes and read back, through a filter that looks at each of them.
#include <benchmark/benchmark.h>

#include <optional>

#include "datamodel/attributes/optionvalue.h"
#include "datamodel/attributes/scalarvalues.h"
#include "datamodel/dictionaries/featuretable.h"
#include "datamodel/translators/attributebyteslisttranslator.h"
#include "datamodel/translators/filters/featuresetfilters.h"

namespace drv {
namespace {

constexpr std::size_t kSettings = 1400;

struct Policies final : FeaturePolicies {
    Policies() : FeaturePolicies(DM_MODE_DOCUMENT) {}
    bool IsRequired(SettingIdWithContext const&) const override { return false; }
    bool IsReadOnly(SettingIdWithContext const&) const override { return false; }
    bool IsPrintedInKpif(SettingIdWithContext const&) const override { return false; }
};

class Model {
public:
    Settings MakeTree() {
        return Settings(SettingsContext(SETTINGS_CURRENT, {.changes = changes_, .policies = policies_},
                                        IOECONTEXT_EXCLUSIVE));
    }
    AttributeBytesListTranslator MakeTranslator(Settings& settings) {
        return {std::make_unique<AllFeaturesAttributeFilter>(policies_, IOECONTEXT_EXCLUSIVE,
                                                             AttributeFilter::kAllValues),
                settings};
    }
    // Every built-in setting that holds an option, a number or a text, and some of them again in an insert.
    Settings MakeFullTree() {
        Settings settings = MakeTree();
        std::size_t count = 0;
        ListOfAttributes* list = &settings.GetListOfAttributes();
        while (true) {
            for (FeatureRow const& row : FeatureRows()) {
                if (row.IsList() || IsMemberOfMediaCollection(row.number)) continue;
                if (auto value = MakeValue(row.syntax)) {
                    list->AddAttribute(std::make_unique<Attribute>(FeatureId(row.number), std::move(value)));
                    if (++count == kSettings) return settings;
                }
            }
            FeatureIdWithContext const insert(FeatureId(tagFeatureEnum{200}), ListOfValuesItemId(0));
            settings.SetValue(insert, std::make_unique<ListOfAttributes>());
            list = static_cast<ListOfAttributes*>(const_cast<ListValue*>(settings.FindListValue(insert)));
        }
    }

private:
    static std::unique_ptr<AttributeValue> MakeValue(AttributeValueEnum syntax) {
        switch (syntax) {
            case AVTE_OPTION:
                return std::make_unique<OptionValue>(ValueId(tagValueEnum{5421}));
            case AVTE_INTEGER:
                return std::make_unique<IntegerValue>(7);
            case AVTE_STRING:
                return std::make_unique<StringValue>("a text");
            case AVTE_BOOLEAN:
                return std::make_unique<BooleanValue>(true);
            default:
                return nullptr;
        }
    }

    FeatureChangeObserverManager changes_{"Changes"};
    Policies policies_;
};

void ExportSettings(benchmark::State& state) {
    Model model;
    Settings settings = model.MakeFullTree();
    auto const translator = model.MakeTranslator(settings);
    for (auto _ : state)
        benchmark::DoNotOptimize(translator.ExportSettings().GetAttributeBytesRawListState());
}
BENCHMARK(ExportSettings)->Unit(benchmark::kMicrosecond);

void ImportSettings(benchmark::State& state) {
    Model model;
    Settings settings = model.MakeFullTree();
    ByteBuffer const stored = model.MakeTranslator(settings).ExportSettings().GetAttributeBytesRawListState();
    auto translator = model.MakeTranslator(settings);
    for (auto _ : state)
        translator.ImportSettings(AttributeBytesRawList(stored), E_EXTERNAL_DATA_MAY_BE_OLD_VERSION,
                                  E_ACTION_REPLACE);
}
BENCHMARK(ImportSettings)->Unit(benchmark::kMicrosecond);

void ImportSettingsIntoAnEmptyTree(benchmark::State& state) {
    Model model;
    Settings settings = model.MakeFullTree();
    ByteBuffer const stored = model.MakeTranslator(settings).ExportSettings().GetAttributeBytesRawListState();
    std::optional<Settings> empty;
    for (auto _ : state) {
        state.PauseTiming();
        empty.emplace(model.MakeTree());
        state.ResumeTiming();
        model.MakeTranslator(*empty).ImportSettings(AttributeBytesRawList(stored),
                                                    E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
    }
}
BENCHMARK(ImportSettingsIntoAnEmptyTree)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace drv
