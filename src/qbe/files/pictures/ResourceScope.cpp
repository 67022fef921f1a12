#include "ResourceScope.h"

#include "LoadOperation.h"

#include <filesystem>
#include <utility>

namespace Programming {

namespace fs = std::filesystem;

namespace {

// Reads a picture. Stored programs contain the names of pictures, so a name can be unsafe. In that case, throws the
// same type of error as for a missing file, so that callers handle both in the same way.
std::string Read(const IReadableFolder& folder, const std::string& path) {
    try {
        return *folder.LoadBinaryData(path, Required::Yes);
    } catch (const fs::filesystem_error&) {
        throw;
    } catch (const std::runtime_error& refusal) {
        throw fs::filesystem_error(refusal.what(), std::make_error_code(std::errc::invalid_argument));
    }
}

} // namespace

Engine::SpritePtr ResourceScope::GetTexture(const std::shared_ptr<const IReadableFolder>& folder,
                                            const std::string& path) {
    std::pair key(Source(folder), path);
    auto known = pictures.find(key);
    if (known == pictures.end())
        known = pictures.emplace(key, DecodeSprite(Read(*folder, path), path)).first;
    return known->second;
}

Engine::SpritePtr ResourceScope::GetSprite(const std::shared_ptr<const Loader>& loader, const std::string& path) {
    std::pair key(Source(loader), path);
    auto known = pictures.find(key);
    if (known == pictures.end())
        known = pictures.emplace(key, (*loader)(path)).first;
    return known->second;
}

void ResourceScope::Dispose() {
    // Empties the members before the resources are destroyed, because their destructors may use this scope.
    auto old = std::pair(std::exchange(resources, {}), std::exchange(pictures, {}));
}

} // namespace Programming
