/*
 * Converts an image's rectangle, measured upwards from the bottom of the screen, into an area
 * measured downwards from the top.
 */
#include "ScreenSpaceReporter.h"

#include "engine/services/Screen.h"

namespace Common {

Engine::Area ScreenSpaceReporter::GetScreenSpaceRect() const {
    auto& rect = AreaImage().Rect();
    Engine::Vector2 size = rect.Size() * rect.WorldScale();
    Engine::Vector2 pivot = rect.Pivot(), position = rect.WorldPosition().Flat();
    float screenHeight = Engine::Screen::Current().size.y;
    // With a screen height of 1000, a position of 300, a height of 100 and a pivot of 0.5, y is
    // 1000 - 300 - 50 = 650.
    return {position.x - size.x * pivot.x, screenHeight - position.y - size.y * (1 - pivot.y), size.x, size.y};
}

} // namespace Common
