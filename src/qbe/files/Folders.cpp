/*
 * Helpers with which the folder classes reject names that are unsafe or would affect a whole
 * folder.
 */
#include "Folders.h"

#include <algorithm>
#include <filesystem>
#include <stdexcept>

namespace Programming {

void RefuseName(std::string_view name) {
    throw std::runtime_error("Unsafe filepath: '" + std::string(name) + "'");
}

bool MeansFolderItself(std::string_view name) {
    // "./" has the parts "." and "", so it counts. "" has no parts at all, for which `all_of`
    // returns true.
    return std::ranges::all_of(std::filesystem::path(name),
                               [](const auto& part) { return part.empty() || part == "."; });
}

} // namespace Programming
