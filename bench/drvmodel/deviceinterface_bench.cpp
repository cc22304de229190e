// A data model starts with a printer whose description has 150 options and 1,000 rules between them. Nobody
// is asked in the network.
#include <benchmark/benchmark.h>

#include <fstream>
#include <random>

#include "datamodel/dictionaries/vocabulary.h"
#include "drvmodel.h"
#include "support/statefolder.h"

namespace drv {
namespace {

constexpr std::size_t kOptions = 150;
constexpr int kRules = 1000;

// Has 2 to 10 values, the first of which is the default in the sense that no rule names it.
struct Option {
    std::string name;
    std::vector<std::string> values;
};

// Takes the first options in the order of the vocabulary's groups that the device itself reports
// and that aren't a status.
std::vector<Option> FindOptions() {
    std::vector<Option> options;
    for (auto const& group : vocabulary::kValueGroups) {
        for (auto const owner : group.owners) {
            FeatureId const feature(tagFeatureEnum{owner});
            // Once 150 options are found, the rest are passed over. Groups with a single value are
            // left out because a rule needs a value besides the first.
            if (options.size() == kOptions || group.values.size() < 2 ||
                feature.GetUniqueSyntax() != AVTE_OPTION ||
                feature.GetCapabilitySourceEnum() != E_CAPSOURCE_DEVICE ||
                feature.GetStatusFlagEnum() == E_IS_STATUS)
                continue;
            auto& option = options.emplace_back(Option{feature.GetUniqueName().ToUtf8(), {}});
            // Longer groups are cut to their first ten values.
            for (auto const& value : group.values)
                if (option.values.size() < 10) option.values.emplace_back(value.name);
        }
    }
    return options;
}

// Writes the three files of a product folder. The named streams are flushed when they are
// destroyed, so the files are complete only after this returns.
void DescribePrinter(std::filesystem::path const& folder) {
    std::filesystem::create_directories(folder);
    std::ofstream(folder / "product.ini") << "model = Kelvo C20\nfamily = kdrv-brackwell\nspeed = 30\n";
    auto const options = FindOptions();
    std::ofstream settings(folder / "settings.ini");
    for (auto const& option : options) {
        // A line lists the name and its values, such as "name = a, b, c".
        settings << option.name << " = " << option.values[0];
        for (std::size_t i = 1; i < option.values.size(); ++i) settings << ", " << option.values[i];
        settings << "\n";
    }

    // The default seed gives the same rules in each run.
    std::minstd_rand random;
    auto const pick = [&random](std::size_t count) { return random() % count; };
    auto const write = [&](std::ostream& rules, std::size_t option, char const* comparison) {
        auto const& values = options[option].values;
        // Picks any value but the first: with two values, pick(1) is 0 and the second is taken.
        rules << "<attribute attribute-name=\"" << options[option].name << "\"/><operation test-value=\""
              << comparison << "\"><value syntax=\"keyword\">" << values[1 + pick(values.size() - 1)]
              << "</value></operation>";
    };
    std::ofstream rules(folder / "constraints.xml");
    rules << "<inter-attribute-relationships version=\"1.0\">\n";
    for (int i = 0; i < kRules; ++i) {
        // Leaves out the last option, so that a later one remains for the other side. With 150
        // options and from at 148, the second pick gives 149.
        auto const from = pick(options.size() - 1);
        // The rule says that if the first option has one value, the second must not have another.
        rules << "<inter-attribute-relationship relationship-type=\"restriction\" id=\"" << i << "\"><if>";
        write(rules, from, "equal-to");
        rules << "</if><then>";
        write(rules, from + 1 + pick(options.size() - 1 - from), "not-equal-to");
        rules << "</then></inter-attribute-relationship>\n";
    }
    rules << "</inter-attribute-relationships>\n";
}

// The members are built from top to bottom: texts and device need the product, and sources needs
// the device's address. The model is populated in the constructor's body, when all of them exist.
struct Driver {
    explicit Driver(std::filesystem::path const& folder) : product(folder) {
        model.PopulateFromSourceData(sources, true);
    }

    ProductData product;
    ProductStringLoader texts{product};
    DataModelManager model{DM_MODE_DOC_AND_DEVICE, {}, texts, nullptr, false, false};
    DeviceInterface device{"Office", "", nullptr, DeviceInterface::kFullBidi, 2, product, ""};
    std::vector<DataSource*> sources{&device};
};

void StartWithAPrinter(benchmark::State& state) {
    OwnStateFolder const root;
    std::filesystem::path const folder = std::getenv("DRV_ROOT") + std::string("/products/EC20");
    // Written once before the loop, so a round reads the files but doesn't make them.
    DescribePrinter(folder);
    std::unique_ptr<Driver> driver;
    for (auto _ : state) {
        driver = std::make_unique<Driver>(folder);
        state.PauseTiming();
        // Destroyed while the clock stands still; otherwise the next assignment would destroy the
        // old driver within the timed part.
        driver.reset();
        state.ResumeTiming();
    }
}
BENCHMARK(StartWithAPrinter)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace drv
