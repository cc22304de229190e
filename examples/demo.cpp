// A print dialog without windows: starts a data model from the description of an example printer, changes
// settings, shows what follows from that, takes it back, and brings saved settings into a second model.
//
//   demo FOLDER                                             the changes that it knows
//   demo FOLDER media-type=transparency sides=one-sided     changes of your own
//   demo FOLDER ticket=FILE                                 also writes the settings as a job ticket
#include <cstdio>
#include <string>
#include <vector>

#include "drvmodel.h"

namespace {

using Text = std::string;

// The printer as its description says: what it offers, and what doesn't go together.
class DescribedPrinter final : public DataSource {
public:
    explicit DescribedPrinter(ProductData const& product) : product_(product) {}

    void IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) override {
        DevCapInterface offers;
        offers.Initialize(product_);
        ByteBuffer document;
        CKString mistakes;
        offers.GetCapabilitiesReply(document, mistakes);
        std::fprintf(stderr, "%s", mistakes.ToUtf8().c_str());
        integrator.GetKcapTranslator(EKCAP_DRIVER)
            ->ImportFromBuffer(document, E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
        integrator.ImportXmlConstraints(product_.GetPath(kConstraintsFile));
    }
    void UpdateCurrentSettings(FeatureServices&) override {}

private:
    ProductData const& product_;
};

struct Printer {
    explicit Printer(ProductData const& product)
        : texts(product), source(product), model(DM_MODE_DOCUMENT, {}, texts, nullptr, false, false) {
        std::vector<DataSource*> sources{&source};
        model.PopulateFromSourceData(sources, true);
        services.RecordTransactions();
    }

    ProductStringLoader texts;
    DescribedPrinter source;
    DataModelManager model;
    FeatureServices& services = model.GetFeatureServices();
};

constexpr char const* kShown[] = {"copies",
                                  "sheet-collate",
                                  "sides",
                                  "color-effects-type",
                                  "print-quality-level",
                                  "media-type",
                                  "media-color",
                                  "kdrv-media-size-option",
                                  "input-tray",
                                  "output-bin"};

Text GetValue(FeatureRef const& setting) {
    if (auto const* const option = dynamic_cast<OptionFeatureRef const*>(&setting))
        return option->IsSpecified() ? option->GetValue().GetAsVraxString().ToUtf8() : "-";
    std::int32_t number = 0;
    auto const* const integer = dynamic_cast<IntegerFeatureRef const*>(&setting);
    return integer && integer->GetValue(number) ? std::to_string(number) : "-";
}

// The choices of a setting; those that are off stand in brackets, and the reason comes behind them.
Text GetChoices(FeatureRef const& setting) {
    Text text;
    if (auto const* const integer = dynamic_cast<IntegerFeatureRef const*>(&setting)) {
        std::int32_t lower = 0, upper = 0;
        integer->GetRangeCapabilities().GetRangeValues(lower, upper);
        return std::to_string(lower) + " to " + std::to_string(upper);
    }
    auto const* const option = dynamic_cast<OptionFeatureRef const*>(&setting);
    if (!option) return text;
    auto const choices = option->GetOptionCapabilities();
    for (std::size_t i = 0; i < choices.GetNumberOfValues(); ++i) {
        auto const& choice = choices.GetOptionWithState(i);
        Text const name = choice.GetValueId().GetAsVraxString().ToUtf8();
        text += (i ? " " : "") + (choice.GetInterpretedState().IsDisabled() ? "[" + name + "]" : name);
    }
    Text const reason = choices.GetCombinedOptionInfoButtonMsg().ToUtf8();
    return reason.empty() ? text : text + "   " + reason;
}

std::vector<Text> GetValues(FeatureServices& services) {
    std::vector<Text> values;
    for (char const* const name : kShown)
        values.push_back(GetValue(*services.GetFeatures().GetFeature(FeatureId(CKString(name)))));
    return values;
}

void ShowAll(FeatureServices& services) {
    for (char const* const name : kShown) {
        auto const setting = services.GetFeatures().GetFeature(FeatureId(CKString(name)));
        std::printf("  %-24s%-22s%s\n", name, GetValue(*setting).c_str(), GetChoices(*setting).c_str());
    }
}

void ShowChanges(FeatureServices& services, std::vector<Text> const& before) {
    std::vector<Text> const now = GetValues(services);
    for (std::size_t i = 0; i < now.size(); ++i)
        if (now[i] != before[i])
            std::printf("  %-24s%s -> %s\n", kShown[i], before[i].c_str(), now[i].c_str());
}

// As the user does it: only what the printer offers can be chosen.
bool Change(FeatureServices& services, Text const& change) {
    std::size_t const end = change.find('=');
    Text const name = change.substr(0, end), value = end == Text::npos ? Text() : change.substr(end + 1);
    if (!FeatureId::DoesFeatureIdExist(CKString(name))) {
        std::fprintf(stderr, "There is no setting \"%s\".\n", name.c_str());
        return false;
    }
    auto const setting = services.GetFeatures().GetFeature(FeatureId(CKString(name)));
    if (auto* const integer = dynamic_cast<IntegerFeatureRef*>(setting.get())) {
        auto const number = WholeNumberFromText(CKString(value));
        auto const range = integer->GetRangeCapabilities().GetLargestAndSmallestRangeValues();
        if (number && *number <= 0x7fffffff && range.IsInRange(static_cast<std::int32_t>(*number))) {
            integer->SetValue(static_cast<std::int32_t>(*number));
            return true;
        }
    } else if (auto* const option = dynamic_cast<OptionFeatureRef*>(setting.get())) {
        auto const choices = option->GetOptionCapabilities();
        for (std::size_t i = 0; i < choices.GetNumberOfValues(); ++i) {
            ValueId const& choice = choices.GetOptionWithState(i).GetValueId();
            if (choice.GetAsVraxString().ToUtf8() != value) continue;
            option->SetValue(choice);
            return true;
        }
    }
    std::fprintf(stderr, "\"%s\" can't be \"%s\". It can be: %s\n", name.c_str(), value.c_str(),
                 GetChoices(*setting).c_str());
    return false;
}

}  // namespace

int main(int argc, char** argv) {
    ProductData const product(std::filesystem::path(argc > 1 ? argv[1] : ""));
    if (!product.IsInitialized()) {
        std::fprintf(stderr, "usage: demo FOLDER [SETTING=VALUE...] [ticket=FILE]\n");
        return 2;
    }
    std::vector<Text> changes(argv + 2, argv + argc);
    Text ticket;  // the file for it
    std::erase_if(changes, [&](Text const& argument) {
        if (!argument.starts_with("ticket=")) return false;
        ticket = argument.substr(argument.find('=') + 1);
        return true;
    });
    if (changes.empty()) changes = {"sides=two-sided-long-edge", "copies=3", "media-type=transparency"};

    Printer printer(product);
    std::printf("%s\n", product.GetModelName().ToUtf8().c_str());
    ShowAll(printer.services);
    for (Text const& change : changes) {
        std::vector<Text> const before = GetValues(printer.services);
        if (!Change(printer.services, change)) return 1;
        std::printf("\n%s\n", change.c_str());
        ShowChanges(printer.services, before);
    }
    std::printf("\nNow\n");
    ShowAll(printer.services);

    if (!ticket.empty())
        printer.services.GetKpifTranslator(FPE_KPIF_FILE_FEATURES)
            ->ExportFile(CKString(ticket), AttributeTranslatorForXml::E_RAW_XML_OUTPUT, true);

    ByteBuffer const saved = printer.model.ExportDataModelState();
    std::vector<Text> const before = GetValues(printer.services);
    printer.services.UndoLastTransaction();
    std::printf("\nundo\n");
    ShowChanges(printer.services, before);

    Printer other(product);
    other.model.ImportDataModelState(saved, E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
    std::printf("\nA second model with what was saved before that %s.\n",
                GetValues(other.services) == before ? "has the same settings" : "has other settings");
}
