// The description of a printer model: the folder products/<code> in the state folder. It holds plain files:
//   value-texts.ini    the texts that people read for values, by number: "6430 = Letter"
#pragma once

#include <cstdint>
#include <filesystem>

#include "base/ckstring.h"
#include "platform/inifile.h"

namespace drv {

class ProductData {
public:
    ProductData() = default;                    // describes nothing
    explicit ProductData(void* printerHandle);  // of the printer; describes nothing when it isn't open

    CKString const& GetPrinterName() const noexcept { return printerName_; }
    std::filesystem::path const& GetFolder() const noexcept { return folder_; }  // empty without description

private:
    CKString printerName_;
    std::filesystem::path folder_;
};

// The texts of one product. Belongs to one thread.
class ProductStringLoader {
public:
    explicit ProductStringLoader(ProductData const& product);

    CKString GetStringForValue(std::uint32_t value) const;  // empty when the product has none

private:
    platform::IniValues valueTexts_;
};

// Tells whether a device found in the network is of a certain model.
class MappingData {
public:
    explicit MappingData(CKString const& modelAndSysObjectId);  // as in "Kelvo R418,1.3.6.1.4.1.32473.2.3"

    bool MatchesModel(CKString const& model) const noexcept;  // without regard to case
    // Whether the device's identifier is the model's or one below it.
    bool MatchesSysObjectId(CKString const& sysObjectId) const noexcept;

private:
    CKString model_;
    CKString sysObjectId_;
};

}  // namespace drv
