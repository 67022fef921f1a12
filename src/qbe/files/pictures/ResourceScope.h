#pragma once

#include "engine/draw/Sprite.h"
#include "qbe/files/Folders.h"

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>

namespace Programming {

// Owns what was loaded for one purpose: a project, a user-made block, a view. Each picture is loaded once. What others
// still hold outlives the scope.
class ResourceScope {
public:
    using Loader = std::function<Engine::SpritePtr(const std::string& path)>;

    void AddResource(std::shared_ptr<const void> resource) { resources.insert(std::move(resource)); }

    // A picture in a folder. A file that is not there or cannot be read, or a name that is refused, is a
    // `std::filesystem::filesystem_error`, and is tried again the next time.
    Engine::SpritePtr GetTexture(const std::shared_ptr<const IReadableFolder>& folder, const std::string& path);
    Engine::SpritePtr GetSprite(const std::shared_ptr<const Loader>& loader, const std::string& path);

    // Lets go of everything; the scope can be used again.
    void Dispose();

private:
    // Held, so that no other folder or loader comes to lie where this one was.
    using Source = std::shared_ptr<const void>;

    std::set<std::shared_ptr<const void>> resources;
    std::map<std::pair<Source, std::string>, Engine::SpritePtr> pictures;
};

} // namespace Programming
