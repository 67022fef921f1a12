#pragma once

#include <filesystem>
#include <string>
#include <system_error>

#include <stdlib.h>

// The path of a new, empty folder. The folder is removed at the end of its scope, even if a test ends early.
class TemporaryFolder : public std::filesystem::path {
public:
    TemporaryFolder() : path(Create()) {}
    TemporaryFolder(const TemporaryFolder&) = delete;
    ~TemporaryFolder() {
        std::error_code ignored;
        std::filesystem::remove_all(*this, ignored);
    }

private:
    static std::string Create() {
        auto name = (std::filesystem::temp_directory_path() / "kinetra-XXXXXX").string();
        if (!mkdtemp(name.data()))
            throw std::system_error(errno, std::generic_category(), name);
        return name;
    }
};
