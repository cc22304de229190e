#include "base/environment.h"

#include "platform/files.h"
#include "platform/session.h"

namespace drv {

bool OperatingSystem::UseEnglishPaperSizes() { return platform::Session::Current().usesEnglishPaperSizes; }
bool OperatingSystem::Uses24HourClock() { return platform::Session::Current().uses24HourClock; }

bool OperatingSystem::FileExists(CKString const& path) {
    std::error_code ignored;
    return std::filesystem::is_regular_file(platform::PathFromText(path.View()), ignored);
}

bool DriverLoadedContext::IsSpoolerContext() { return platform::Session::Current().isPrintSpooler; }

CKString Application::GetCallingApplicationFilenameWithoutExtension() {
    return platform::ProgramFile().stem().string();
}

}  // namespace drv
