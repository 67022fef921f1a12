#pragma once

#include "WidgetMap.h"
#include "engine/draw/Sprite.h"

namespace Kinetra {

// No screen uses it: an `Activity` has the pictures of its card. These lie in an activity's folder.
struct PreviewProvider {
    // None where there is no file, or no picture in it.
    static Engine::SpritePtr LoadSprite(const Programming::IReadableFolder& folder, std::string_view fileName);
    static Engine::SpritePtr LoadPreviewSprite(const Programming::IReadableFolder& folder) {
        return LoadSprite(folder, WidgetConstants::ControllerPreview);
    }
};

} // namespace Kinetra
