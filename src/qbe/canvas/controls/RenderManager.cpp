/*
 * Collects the canvases once in `Initialize`, and from then on switches this fixed list on or off
 * together. Hiding goes through a routine that waits one frame, while showing takes effect at
 * once.
 */
#include "RenderManager.h"

#include "engine/scene/World.h"
#include "qbe/canvas/CanvasScene.h"

#include <algorithm>

namespace Programming {

void RenderManager::Initialize(const Common::ManagerBundle*) {
    // Leaves out these canvases, because other classes show and hide them.
    static constexpr std::string_view canvasesToIgnore[]{"UIBlockWidgetCanvas", "DevelopmentSettingsCanvas",
                                                         "BigLibCanvas"};
    Instance = this;
    qbeCanvases.clear();
    for (auto canvas : Engine::World::Current().FindAll<Engine::Canvas>()) {
        auto& object = canvas->GetObject();
        if ((1u << object.Layer() & LayerManager::CanvasLayers) &&
            std::ranges::find(canvasesToIgnore, object.Name()) == std::end(canvasesToIgnore))
            qbeCanvases.emplace_back(canvas);
    }
    ToggleCanvases(false);
}

void RenderManager::ToggleCanvases(bool enable) {
    // Stops a hide that is still waiting. Otherwise it would switch the canvases off one frame
    // after they were shown.
    StopRoutine(hiding);
    if (enable)
        SetEnabledForAll(true);
    else
        hiding = StartRoutine(HideSoon(this));
}

Engine::Routine RenderManager::HideSoon(RenderManager* self) {
    co_await Engine::NextFrame();
    self->SetEnabledForAll(false);
}

void RenderManager::SetEnabledForAll(bool enable) const {
    // Skips canvases that were destroyed after the list was made.
    for (auto& canvas : qbeCanvases)
        if (canvas)
            canvas->SetEnabled(enable);
}

} // namespace Programming
