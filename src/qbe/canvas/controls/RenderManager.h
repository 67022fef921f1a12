#pragma once

#include "engine/ui/Canvas.h"
#include "foundation/managers/IManager.h"

namespace Programming {

// Shows the canvases of the block programs while a project is open, and hides them while none is.
class RenderManager final : public Engine::Component, public Common::IManager {
public:
    inline static Engine::Ref<RenderManager> Instance;

    // Finds the canvases that exist now, and hides them.
    void Initialize(const Common::ManagerBundle* managers) override;

    // Shows the canvases immediately, or hides them in the next frame. If they are shown again before the next frame,
    // they stay visible.
    void ToggleCanvases(bool enable);

private:
    static Engine::Routine HideSoon(RenderManager* self);
    void SetEnabledForAll(bool enable) const;

    std::vector<Engine::Ref<Engine::Canvas>> qbeCanvases;
    Engine::RoutineHandle hiding;
};

} // namespace Programming
