// A new folder for the user alone. It goes at the end of the scope, with all that is in it.
#pragma once

#include <filesystem>

namespace drv {
namespace platform {

class TemporaryFolder {
public:
    TemporaryFolder();
    ~TemporaryFolder();
    TemporaryFolder(TemporaryFolder const&) = delete;
    TemporaryFolder& operator=(TemporaryFolder const&) = delete;

    std::filesystem::path const& GetPath() const noexcept { return path_; }  // empty when there can't be one

private:
    std::filesystem::path path_;
};

}  // namespace platform
}  // namespace drv
