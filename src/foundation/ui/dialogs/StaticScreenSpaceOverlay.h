#pragma once

#include "engine/core/Vectors.h"
#include "engine/scene/Object.h"
#include "engine/services/Input.h"
#include "foundation/managers/IManager.h"

namespace Common {

// Shows developers where on the screen something watches for fingers.
class StaticScreenSpaceOverlay : public Engine::Component, public IManager {
public:
    inline static Engine::Ref<StaticScreenSpaceOverlay> Instance;

    // The key switches it on and off together with the control key; without a keyboard it stays hidden. It ends with
    // its monitor. The bounds are pixels. Only debug builds have overlays.
    void ShowOverlay(Engine::Object& monitor, Engine::Key toggleKey, Engine::Color overlayColor,
                     Engine::Area screenBounds);
    void RemoveOverlay(const Engine::Object& monitor);

    void Initialize(const ManagerBundle*) override { Instance = this; }
};

} // namespace Common
