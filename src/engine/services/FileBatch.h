#pragma once

#include <filesystem>
#include <string_view>
#include <vector>

namespace Engine {

// New files that are of use only together: one wait for the disk serves all. Until then a loss of power may leave any
// of them empty.
class FileBatch {
public:
    // Errors are those of `ReplaceFile`.
    void Write(const std::filesystem::path& path, std::string_view content);
    void WaitForDisk();

private:
    std::vector<std::filesystem::path> unsafe;
};

} // namespace Engine
