// What a host holds while it shows and prints documents: a printer, and the model of its settings.
#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include <printerdriver/drvmodel.h>

constexpr drv::FeaturesParticipatingInFormatEnum kProperties = drv::FPE_DEVICE_FEATURES;

// What loading leaves alone: whose job it is, since presets and job tickets have what their authors entered,
// or clear it, and where the printer is, which may have moved since its properties were kept.
constexpr std::initializer_list<drv::tagFeatureEnum> kLeftAlone{
    drv::FeatureNamed("requesting-user-name"),
    drv::FeatureNamed("job-name"),
    drv::FeatureNamed("job-originating-user-name"),
    drv::FeatureNamed("job-originating-user-domain"),
    drv::FeatureNamed("job-originating-user-password"),
    drv::FeatureNamed("job-account-id"),
    drv::FeatureNamed("job-accounting-user-id"),
    drv::FeatureNamed("job-accounting-user-passcode"),
    drv::FeatureNamed("job-billing-id"),
    drv::FeatureNamed("job-billing-passcode"),
    drv::FeatureNamed("kdrv-device-bidi-ip-address"),
};

inline std::unique_ptr<drv::AttributeBytesListTranslator> GetTranslator(
    drv::FeatureServices& services, drv::FeaturesParticipatingInFormatEnum settings) {
    return services.GetAttributeBytesListTranslator(settings, drv::IOECONTEXT_INCLUSIVE,
                                                    drv::IOEFE_INCLUSIVE);
}
inline drv::ByteBuffer Save(drv::FeatureServices& services, drv::FeaturesParticipatingInFormatEnum settings) {
    return GetTranslator(services, settings)->ExportSettings().GetAttributeBytesRawListState();
}
inline void Load(drv::FeatureServices& services, drv::FeaturesParticipatingInFormatEnum settings,
                 drv::ByteBuffer const& saved) {
    drv::AttributeBytesRawList const list(saved);
    if (list.IsEmpty() || list.IsDamaged()) return;  // else all settings are reset, or only some come
    auto const translator = GetTranslator(services, settings);
    translator->GetAttributeFilter().Keep(kLeftAlone);
    translator->ImportSettings(list, drv::E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, drv::E_ACTION_REPLACE);
}

// The printer's properties, as a host keeps them. A model starts with them: what a rule takes away from a
// printer without a finisher stays away when the finisher comes later.
class Properties final : public drv::DataSource {
public:
    explicit Properties(drv::ByteBuffer kept) : kept_(std::move(kept)) {}
    void IntegrateSourceData(drv::SourceDataIntegratorInterfaces&) override {}
    void UpdateCurrentSettings(drv::FeatureServices& services) override {
        Load(services, kProperties, kept_);
    }

private:
    drv::ByteBuffer const kept_;
};

// Each part needs those above it. The model asks the host for paper sizes and for the product. Without them,
// rules on kinds of sizes never hold, and no job carries a job ticket.
struct Host final : drv::ApplicationFeatureServicesBase {
    // Without an address nobody is asked, and the printer is as its description says. What the host adds to
    // that comes from sources of its own, which must outlive this.
    explicit Host(std::filesystem::path const& folder, drv::CKString const& address = "",
                  std::vector<drv::DataSource*> ownSources = {}, drv::ByteBuffer keptProperties = {})
        : product(folder),
          device("Example", address, nullptr, drv::DeviceInterface::kFullBidi, 2, product, ""),
          properties(std::move(keptProperties)),
          sources(std::move(ownSources)) {
        // The later one wins: a printer that answers, or else what the user has said of it.
        sources.insert(sources.begin(), {&properties, &device});
        if (!device.IsValid()) std::swap(sources[0], sources[1]);
        model.PopulateFromSourceData(sources, true);
    }

    drv::PageSizeDictionary& GetPageSizeDictionary() override { return sizes; }
    drv::ProductData const* GetProductData() const override { return &product; }

    std::string Get(drv::FeatureIdWithContext const& choice) const {
        return services.GetOptionFeature(choice).GetValue().GetAsVraxString().ToUtf8();
    }

    drv::ProductData product;
    drv::DeviceInterface device;  // which may exchange the description for that of the printer that answers
    Properties properties;
    drv::ProductStringLoader texts{product};
    drv::PageSizeDictionary sizes{&texts, true};
    drv::DataModelManager model{drv::DM_MODE_DOCUMENT, {}, texts, this, false, false};
    drv::FeatureServices& services = model.GetFeatureServices();
    std::vector<drv::DataSource*> sources;
};
