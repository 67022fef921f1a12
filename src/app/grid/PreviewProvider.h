#pragma once

#include "WidgetMap.h"
#include "engine/draw/Sprite.h"

namespace Kinetra {

// Loads pictures from an activity's folder. No screen uses this: the cards that show activities get their pictures from
// `Activity`.
struct PreviewProvider {
    // Returns null if the file is missing or is not a picture.
    static Engine::SpritePtr LoadSprite(const Programming::IReadableFolder& folder, std::string_view fileName);
    static Engine::SpritePtr LoadPreviewSprite(const Programming::IReadableFolder& folder) {
        return LoadSprite(folder, WidgetConstants::ControllerPreview);
    }
};

} // namespace Kinetra
