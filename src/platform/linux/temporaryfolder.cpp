#include "platform/temporaryfolder.h"

#include <stdlib.h>

#include "platform/files.h"

namespace drv {
namespace platform {

TemporaryFolder::TemporaryFolder() {
    MakeFolder(StateFolder());
    std::string path = StateFolder() / "temporary.XXXXXX";
    if (mkdtemp(path.data())) path_ = path;
}

TemporaryFolder::~TemporaryFolder() {
    std::error_code ignored;
    if (!path_.empty()) std::filesystem::remove_all(path_, ignored);
}

}  // namespace platform
}  // namespace drv
