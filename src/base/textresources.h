// The system's own texts for people, by number. Some are formats for KelvoUtilities::SafeFormatString.
// A product's texts for values come from ProductStringLoader of base/product.h.
#pragma once

#include <cstdint>

#include "base/ckstring.h"

namespace drv {
namespace TextResourceLoader {

CKString LoadStringW(std::uint32_t number);  // empty when there is no such text
CKString GetCurrentUserUILanguage();         // as in en-US

}  // namespace TextResourceLoader
}  // namespace drv
