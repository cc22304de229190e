// An empty state folder for a program that tests; removed with all that is in it at the end.
#pragma once

#include <cstdlib>
#include <filesystem>
#include <stdexcept>

class OwnStateFolder {
public:
    OwnStateFolder() {
        if (!mkdtemp(path_.data())) throw std::runtime_error("can't make " + path_);
        setenv("DRV_ROOT", path_.c_str(), 1);
    }
    ~OwnStateFolder() {
        std::error_code ignored;
        std::filesystem::remove_all(path_, ignored);
    }
    OwnStateFolder(OwnStateFolder const&) = delete;
    OwnStateFolder& operator=(OwnStateFolder const&) = delete;

private:
    std::string path_ = (std::filesystem::temp_directory_path() / "drvtest.XXXXXX").string();
};
