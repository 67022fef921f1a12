#include "ResourceScope.h"

#include "LoadOperation.h"

#include <utility>

namespace Programming {

Engine::SpritePtr ResourceScope::GetTexture(const std::shared_ptr<const IReadableFolder>& folder,
                                            const std::string& path) {
    std::pair key(Source(folder), path);
    auto known = pictures.find(key);
    if (known == pictures.end())
        known = pictures.emplace(key, DecodeSprite(*folder->LoadBinaryData(path, Required::Yes), path)).first;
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
    // What goes may ask for something here.
    auto old = std::pair(std::exchange(resources, {}), std::exchange(pictures, {}));
}

} // namespace Programming
