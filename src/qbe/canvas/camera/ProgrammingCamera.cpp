/*
 * Passes the app's camera requests on to the camera manager, but refuses to zoom while the current
 * interaction must not be interrupted, and limits edge offsets to fractions from 0 to 1.
 */
#include "ProgrammingCamera.h"

#include "foundation/logging/Log.h"
#include "qbe/canvas/Interactions.h"

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.ProgrammingCamera");

void ProgrammingCamera::CanvasZoomToFit() {
    if (!InteractionLifespan::CurrentInteractionIsInterruptable())
        return;
    InteractionLifespan::SetInteraction(nullptr);
    manager->ZoomToFit();
}

void ProgrammingCamera::SetEdgeOffsetPercentages(float left, float right, float top, float bottom) {
    auto clamp = [](const char* side, float& offset) {
        if (offset < 0 || offset > 1)
            log.Warn(side, " edge offset not between 0 and 1");
        offset = std::clamp(offset, 0.0f, 1.0f);
    };
    clamp("Left", left);
    clamp("Right", right);
    clamp("Top", top);
    clamp("Bottom", bottom);
    // Adds the clamped values, and only warns: 0.6 on the left and 0.5 on the right make 1.1, and
    // are stored all the same.
    if (left + right >= 1 || top + bottom >= 1)
        log.Warn("A total edge offset of 100% or more is set. Is this intended?");
    manager->EdgeOffsetPercentages = {left, right, top, bottom};
}

} // namespace Programming
