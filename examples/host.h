// What a host holds while it shows and prints documents: a printer, and the model of its settings. Each part
// needs those above it.
#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include <printerdriver/drvmodel.h>

// The model asks it for paper sizes and for the product. Without them, rules on kinds of sizes never hold,
// and no job carries a job ticket.
struct Host final : drv::ApplicationFeatureServicesBase {
    // Without an address nobody is asked, and the printer is as its description says. What the host adds to
    // that comes from sources of its own, which must outlive this.
    explicit Host(std::filesystem::path const& folder, drv::CKString const& address = "",
                  std::vector<drv::DataSource*> ownSources = {})
        : product(folder),
          device("Example", address, nullptr, drv::DeviceInterface::kFullBidi, 2, product, ""),
          sources(std::move(ownSources)) {
        sources.insert(sources.begin(), &device);
        model.PopulateFromSourceData(sources, true);
    }

    drv::PageSizeDictionary& GetPageSizeDictionary() override { return sizes; }
    drv::ProductData const* GetProductData() const override { return &product; }

    std::string Get(drv::FeatureIdWithContext const& choice) const {
        return services.GetOptionFeature(choice).GetValue().GetAsVraxString().ToUtf8();
    }

    drv::ProductData product;
    drv::DeviceInterface device;  // which may exchange the description for that of the printer that answers
    drv::ProductStringLoader texts{product};
    drv::PageSizeDictionary sizes{&texts, true};
    drv::DataModelManager model{drv::DM_MODE_DOCUMENT, {}, texts, this, false, false};
    drv::FeatureServices& services = model.GetFeatureServices();
    std::vector<drv::DataSource*> sources;
};
