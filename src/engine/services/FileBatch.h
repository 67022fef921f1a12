#pragma once

#include <filesystem>
#include <string_view>
#include <vector>

namespace Engine {

// Writes new files that are only useful together, and waits for the disk once instead of after each file. If the power
// fails before `WaitForDisk` has returned, any of them may be empty.
class FileBatch {
public:
    // Writes a file without waiting for the disk. Throws `std::filesystem::filesystem_error` if this fails.
    void Write(const std::filesystem::path& path, std::string_view content);
    void WaitForDisk();

private:
    std::vector<std::filesystem::path> unsafe;
};

} // namespace Engine
