/*
 * Loads a picture from a folder as a sprite, and returns null if the file does not exist or the
 * file system reports an error.
 */
#include "PreviewProvider.h"

#include "foundation/logging/LogFactory.h"
#include "qbe/files/pictures/LoadOperation.h"

namespace Kinetra {

Engine::SpritePtr PreviewProvider::LoadSprite(const Programming::IReadableFolder& folder, std::string_view fileName) {
    if (!folder.FileExists(fileName))
        return nullptr;
    try {
        auto file = folder.LoadBinaryData(fileName, Programming::Required::Yes);
        return Programming::DecodeSprite(*file, std::string(fileName));
    } catch (const std::filesystem::filesystem_error& error) {
        // Only file system errors end here, as a warning; other exceptions reach the caller.
        Logging::LogFactory::Create("Kinetra.PreviewProvider").Warn(error.what());
        return nullptr;
    }
}

} // namespace Kinetra
