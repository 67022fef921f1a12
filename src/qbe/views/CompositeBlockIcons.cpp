/*
 * Chooses the source of a custom block's icon by its path: a leading slash means the icon library,
 * another non-empty path a file in the block's folder. Both load through the block's resource
 * scope, so a block without one gets an error.
 */
#include "CompositeBlockIcons.h"

#include "CanvasLinks.h"
#include "qbe/files/pictures/ResourceScope.h"

#include <filesystem>

namespace Programming {

std::pair<Engine::SpritePtr, std::string>
CompositeBlockIcons::GetCompositeSprite(const PCompositeBlockDefinition& block) {
    if (!block.resourceScope)
        return {nullptr, "resourceScope not set on block: " + block.typeName};
    auto& scope = *block.resourceScope;
    auto path = block.iconFilePath.value_or("");
    auto names = "iconPath: " + path + " BlockName: " + block.typeName;
    if (path.starts_with('/')) {
        // One loader serves all calls. It looks up `LibraryIcon` at each use, so a function that
        // is set later still takes effect.
        static const auto library = std::make_shared<const ResourceScope::Loader>(
            [](auto& item) { return CanvasLinks::Current().LibraryIcon(item); });
        auto icon = scope.GetSprite(library, path);
        return {icon, icon ? "" : "Unknown icon in library. " + names};
    }
    try {
        if (block.folder && !path.empty())
            return {scope.GetTexture(block.folder, path), ""};
    } catch (const std::filesystem::filesystem_error& error) {
        // A missing file falls through to the general message below.
        if (error.code() != std::errc::no_such_file_or_directory)
            return {nullptr,
                    "Can't load icon from composite block folder: " + names + ". Exception message: " + error.what()};
    }
    return {nullptr, "Could not find the icon in both the icon library on in the composite blocks folder. " + names};
}

} // namespace Programming
