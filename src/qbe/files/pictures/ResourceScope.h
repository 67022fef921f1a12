#pragma once

#include "engine/draw/Sprite.h"
#include "qbe/files/Folders.h"

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>

namespace Programming {

// Owns the pictures and other resources that were loaded for a project, a custom block or a view. Each picture is
// only loaded once. Resources that are still used elsewhere outlive the scope.
class ResourceScope {
public:
    using Loader = std::function<Engine::SpritePtr(const std::string& path)>;

    void AddResource(std::shared_ptr<const void> resource) { resources.insert(std::move(resource)); }

    // Returns a picture from a folder. Throws a `std::filesystem::filesystem_error` if the file does not exist or
    // cannot be read, or if its name is unsafe. After an error, the next call tries again.
    Engine::SpritePtr GetTexture(const std::shared_ptr<const IReadableFolder>& folder, const std::string& path);
    Engine::SpritePtr GetSprite(const std::shared_ptr<const Loader>& loader, const std::string& path);

    // Releases all resources. The scope can be used again afterwards.
    void Dispose();

private:
    // The folder or loader that a picture came from. The pointer keeps this object alive. Otherwise, a new folder could
    // get the same address, and `GetTexture` would return pictures from the old folder.
    using Source = std::shared_ptr<const void>;

    std::set<std::shared_ptr<const void>> resources;
    std::map<std::pair<Source, std::string>, Engine::SpritePtr> pictures;
};

} // namespace Programming
