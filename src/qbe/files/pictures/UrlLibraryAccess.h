#pragma once

#include "LoadOperation.h"
#include "ResourceScope.h"

#include <optional>

namespace Common {
// Only declared here. Callers of `LoadJson` must include `foundation/util/Json.h`, which defines this function.
template <class T>
T DeserializeJson(std::string_view text);
} // namespace Common

namespace Programming {

// Loads files from the folder of an icon or sound library. The ID of an item is the path of its PNG file without the
// extension, such as "/Animals/Cat". If an ID or path leads outside the folder, the picture counts as missing. In the
// packaged content, SVG files can replace PNG files.
class UrlLibraryAccess {
public:
    explicit UrlLibraryAccess(Url streamingBasePath);

    // Start to load a picture. Return null if the ID or path is not valid.
    LoadOperationPtr AsyncLoad(const std::string& itemID) const;
    LoadOperationPtr AsyncLoadIcon(const std::string& relativePath) const;

    // Load a picture immediately. If it does not exist, return `fallbackSprite` or, without one,
    // `FallbackGraphics::UnknownSprite`.
    Engine::SpritePtr Load(const std::string& itemID, const Engine::SpritePtr& fallbackSprite = nullptr) const;
    Engine::SpritePtr Load(const std::string& itemID, ResourceScope& scope) const;

    // Reads a JSON file of the library and converts it to a `T`. Returns an empty value if the file cannot be read.
    template <class T>
    std::optional<T> LoadJson(std::string_view relativeJsonPath) const {
        auto text = LoadJsonText(relativeJsonPath);
        return text ? std::optional(Common::DeserializeJson<T>(*text)) : std::nullopt;
    }

private:
    std::optional<std::string> LoadJsonText(std::string_view relativeJsonPath) const;

    Url basePath;
    std::shared_ptr<const ResourceScope::Loader> iconLibraryLoader;
};

} // namespace Programming
