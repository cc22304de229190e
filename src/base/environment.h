// What the process runs on and in. All may be called from any thread.
#pragma once

#include "base/ckstring.h"

namespace drv {

namespace OperatingSystem {
bool UseEnglishPaperSizes();  // Letter and inches, else A4 and millimetres
bool Uses24HourClock();       // else one with AM and PM
bool FileExists(CKString const& path);
}  // namespace OperatingSystem

namespace DriverLoadedContext {
bool IsSpoolerContext();  // a print spooler has loaded the driver, not a program of the user
}

namespace Application {
CKString GetCallingApplicationFilenameWithoutExtension();
}

}  // namespace drv
