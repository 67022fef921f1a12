#pragma once

#include "LoadOperation.h"
#include "ResourceScope.h"

#include <optional>

namespace Common {
// Whoever loads a record needs `foundation/util/Json.h`.
template <class T>
T DeserializeJson(std::string_view text);
} // namespace Common

namespace Programming {

// The files of an icon or sound library, which lies in one folder. An item's picture is a PNG file, and its id is the
// way to it without the ending: "/Animals/Cat". An id or path that leads elsewhere counts as a picture that is not
// there. In the packaged content, SVG files may stand in place of PNG files.
class UrlLibraryAccess {
public:
    explicit UrlLibraryAccess(Url streamingBasePath);

    // None when the id or path is malformed.
    LoadOperationPtr AsyncLoad(const std::string& itemID) const;
    LoadOperationPtr AsyncLoadIcon(const std::string& relativePath) const;

    // The picture at once. Where there is none, it is the fallback, and without that the unknown one.
    Engine::SpritePtr Load(const std::string& itemID, const Engine::SpritePtr& fallbackSprite = nullptr) const;
    Engine::SpritePtr Load(const std::string& itemID, ResourceScope& scope) const;

    // The record in an index file; none where the file is not there.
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
