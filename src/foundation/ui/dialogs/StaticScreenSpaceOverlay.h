#pragma once

#include "engine/core/Vectors.h"
#include "engine/scene/Object.h"
#include "engine/services/Input.h"
#include "foundation/managers/IManager.h"

namespace Common {

// Marks areas of the screen with a color, for developers.
class StaticScreenSpaceOverlay : public Engine::Component, public IManager {
public:
    inline static Engine::Ref<StaticScreenSpaceOverlay> Instance;

    // Adds a hidden overlay for an area in pixels, measured from the lower left corner of the screen. `toggleKey`
    // together with the control key shows and hides the overlay. The overlay is removed when `monitor` is destroyed.
    // Does nothing unless `Engine::IsDebugBuild` is true.
    void ShowOverlay(Engine::Object& monitor, Engine::Key toggleKey, Engine::Color overlayColor,
                     Engine::Area screenBounds);
    void RemoveOverlay(const Engine::Object& monitor);

    void Initialize(const ManagerBundle*) override { Instance = this; }
};

} // namespace Common
