#include "base/product.h"

#include "platform/files.h"
#include "platform/spooler.h"

namespace drv {

ProductData::ProductData(void* printerHandle) {
    auto const printer = platform::GetPrinter(printerHandle);
    if (!printer) return;
    printerName_ = printer->name;
    auto const code = std::filesystem::path(printer->product).filename();  // never a path of its own
    if (!code.empty() && code != "..") folder_ = platform::StateFolder() / "products" / code;
}

ProductStringLoader::ProductStringLoader(ProductData const& product) {
    if (!product.GetFolder().empty())
        valueTexts_ = platform::ReadIniFile(product.GetFolder() / "value-texts.ini");
}

CKString ProductStringLoader::GetStringForValue(std::uint32_t value) const {
    auto const found = valueTexts_.find(std::to_string(value));
    return found == valueTexts_.end() ? CKString() : CKString(found->second);
}

MappingData::MappingData(CKString const& modelAndSysObjectId) {
    int const comma = modelAndSysObjectId.ReverseFind(u',');  // a model's name may have commas too
    model_ = modelAndSysObjectId.Left(comma);
    sysObjectId_ = modelAndSysObjectId.Mid(comma + 1);
}

bool MappingData::MatchesModel(CKString const& model) const noexcept {
    return !model.IsEmpty() && model.CompareNoCase(model_) == 0;
}

bool MappingData::MatchesSysObjectId(CKString const& sysObjectId) const noexcept {
    if (sysObjectId_.IsEmpty() || !sysObjectId.StartsWith(sysObjectId_.View())) return false;
    int const length = sysObjectId_.GetLength();
    return sysObjectId.GetLength() == length || sysObjectId[length] == u'.';
}

}  // namespace drv
