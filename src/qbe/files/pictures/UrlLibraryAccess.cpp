/*
 * Finds the pictures and JSON files of a library below one base URL. Item IDs and relative paths
 * are first turned into URLs that cannot leave the base folder. For pictures, a packaged SVG
 * drawing is tried before the PNG file. The asynchronous functions return a load operation, or
 * null for a bad path, whereas the immediate ones fall back to a replacement sprite.
 */
#include "UrlLibraryAccess.h"

#include "FallbackGraphics.h"
#include "engine/draw/Assets.h"
#include "foundation/logging/Log.h"
#include "qbe/files/UrlUtil.h"

namespace Programming {

static Logger::ILog& logger = Logger::LogManager::GetLogger("Programming.UrlLibraryAccess");

namespace {

std::optional<Url> LocalUrl(const Url& base, std::string_view relativePath) {
    // Drops the leading slashes, so that "/Animals/Cat.png" is looked up as "Animals/Cat.png"
    // inside the base folder.
    relativePath.remove_prefix(std::min(relativePath.find_first_not_of('/'), relativePath.size()));
    try {
        return base.Combine(relativePath);
    } catch (const std::runtime_error& error) {
        logger.Error("Path leads out of the library: ", error.what());
        return std::nullopt;
    }
}

std::optional<Url> CompletePathForItemID(const Url& base, const std::string& itemID) {
    if (itemID.starts_with('/'))
        return LocalUrl(base, itemID);
    logger.Error("Icon path is malformed: '", itemID, "'");
    return std::nullopt;
}

// Loads the SVG file that replaces a packaged PNG file. Returns null if there is none. SVG files are sharp at every
// size.
Engine::SpritePtr LoadPackagedDrawing(const Url& picture) {
    std::string package = UrlUtil::PlatformDependentPackagedAssetsPath().Text();
    std::string drawing = picture.Text();
    if (!drawing.starts_with(package) || !drawing.ends_with(".png"))
        return nullptr;
    drawing.replace(drawing.size() - 3, 3, "svg");
    // The package URL ends in "/", so cutting it off leaves a relative path such as "QBE/Cat.svg".
    // `LoadSprite` gets this path unescaped, unlike `FileExists`, which takes a URL.
    return UrlUtil::FileExists(Url(drawing)) ? Engine::LoadSprite(Unescaped(drawing.substr(package.size()))) : nullptr;
}

LoadOperationPtr StartLoading(const std::optional<Url>& url, const std::string& name) {
    if (!url)
        return nullptr;
    // Drawings are loaded right here on the calling thread, so their operation is done from the
    // start. Only PNG files go to the worker threads.
    if (auto drawing = LoadPackagedDrawing(*url))
        return std::make_shared<DummyLoadOperation>(std::move(drawing));
    return std::make_shared<SpriteLoadOperation>(*url, name);
}

Engine::SpritePtr LoadFrom(const Url& base, const std::string& itemID, const Engine::SpritePtr& fallbackSprite) {
    if (auto url = CompletePathForItemID(base, itemID + ".png")) {
        if (auto drawing = LoadPackagedDrawing(*url))
            return drawing;
        UrlUtil::BumpWWWCount();
        try {
            return DecodeSprite(UrlUtil::Fetch(*url), itemID);
        } catch (const std::filesystem::filesystem_error& error) {
            logger.Warn("Library couldn't find an icon. Error message: ", error.what(), " ", itemID);
        }
    }
    // Reached for a malformed ID as well as for a file that cannot be read or decoded.
    return fallbackSprite ? fallbackSprite : FallbackGraphics::UnknownSprite;
}

} // namespace

// The loader captures a copy of the base URL instead of `this`, because a `ResourceScope` can keep
// the loader alive longer than this object. `basePath` has to be declared before the loader, which
// copies it during construction.
UrlLibraryAccess::UrlLibraryAccess(Url streamingBasePath)
    : basePath(std::move(streamingBasePath)),
      iconLibraryLoader(std::make_shared<ResourceScope::Loader>(
          [base = basePath](const std::string& itemID) { return LoadFrom(base, itemID, nullptr); })) {}

LoadOperationPtr UrlLibraryAccess::AsyncLoad(const std::string& itemID) const {
    return StartLoading(CompletePathForItemID(basePath, itemID + ".png"), itemID);
}

LoadOperationPtr UrlLibraryAccess::AsyncLoadIcon(const std::string& relativePath) const {
    return StartLoading(LocalUrl(basePath, relativePath), relativePath);
}

Engine::SpritePtr UrlLibraryAccess::Load(const std::string& itemID, const Engine::SpritePtr& fallbackSprite) const {
    return LoadFrom(basePath, itemID, fallbackSprite);
}

Engine::SpritePtr UrlLibraryAccess::Load(const std::string& itemID, ResourceScope& scope) const {
    // The scope uses the loader's pointer as part of its key, so the same loader has to be passed
    // each time for a picture to be found again. The replacement for a missing picture is
    // remembered too, until the scope is disposed.
    return scope.GetSprite(iconLibraryLoader, itemID);
}

std::optional<std::string> UrlLibraryAccess::LoadJsonText(std::string_view relativeJsonPath) const {
    auto url = LocalUrl(basePath, relativeJsonPath);
    if (!url)
        return std::nullopt;
    UrlUtil::BumpWWWCount();
    try {
        return UrlUtil::Fetch(*url);
    } catch (const std::filesystem::filesystem_error& error) {
        logger.Warn("JSON resource not found: ", url->Text(), " error: ", error.what());
        return std::nullopt;
    }
}

} // namespace Programming
