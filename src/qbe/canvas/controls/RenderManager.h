#pragma once

#include "engine/ui/Canvas.h"
#include "foundation/managers/IManager.h"

namespace Programming {

// Shows the canvas while a project is open.
class RenderManager final : public Engine::Component, public Common::IManager {
public:
    inline static Engine::Ref<RenderManager> Instance;

    // Knows the canvases that there are now, and hides them.
    void Initialize(const Common::ManagerBundle* managers) override;

    // They are shown at once, and hidden in the next frame, unless another project is opened before.
    void ToggleCanvases(bool enable);

private:
    static Engine::Routine HideSoon(RenderManager* self);
    void SetEnabledForAll(bool enable) const;

    std::vector<Engine::Ref<Engine::Canvas>> qbeCanvases;
    Engine::RoutineHandle hiding;
};

} // namespace Programming
