// Names written so that they can stand where only some characters may.
#pragma once

#include "base/ckstring.h"

namespace drv {
namespace KelvoUtilities {

// The name of a printer's registry key: \\server\printer would lead through three keys.
CKString ConvertPrinterNameToRegistryKey(CKString const& printerName);

// UTF-8 with every byte as %XX that is not a letter, a digit or one of the others that may stay.
CKString EncodeURI(CKString const& text, std::string_view others = "-._~");

}  // namespace KelvoUtilities
}  // namespace drv
