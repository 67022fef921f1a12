#pragma once

#include "CameraManager.h"
#include "qbe/snap/SnapSystemFacade.h"

namespace Programming {

// Scrolls the canvas while blocks are dragged near an edge of the screen.
class CameraEdgeAutoPan final : public Engine::Component, public Common::IManager {
public:
    void Initialize(const Common::ManagerBundle* managers) override;
    void TearDown() override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override {
        return Common::DependsOn<SnapSystemFacade, CameraManager>();
    }

    void Update() override;

    // Call this when the user has taken a block, or pulled it out of the palette. If the finger is near an edge of the
    // screen, the canvas then stays in its place until the finger moves halfway to this edge, or reaches the middle of
    // the screen.
    void BlockWasTaken(Engine::Vector2 finger) { origin = finger; }

private:
    bool IsPanPossible() const;

    Engine::Ref<CameraManager> cameraManager;
    Engine::Ref<SnapSystemFacade> snapping;
    Engine::Vector2 lastDragPosition;
    std::optional<Engine::Vector2> origin; // where the finger took the block
    Engine::Connection drags;
};

// Moves the canvas together with a value picker that is open on it, so that the picker and its block are both visible.
class CameraAutoPan final : public Engine::Component {
public:
    static CameraAutoPan& Create(Engine::Object& parent) {
        return parent.AddChild("CameraAdornerAutoPan").Add<CameraAutoPan>();
    }

    // Moves the view by `delta` pixels (y points down), so the picker and the blocks move the opposite way.
    void MoveCameraToFitAdorner(Engine::Object& adorner, Engine::Vector2 delta, std::function<void()> onComplete);

private:
    static Engine::Routine Move(Engine::Ref<Engine::Object> adorner, Engine::Vector2 way,
                                std::function<void()> onComplete);

    Engine::RoutineHandle animation;
};

} // namespace Programming
