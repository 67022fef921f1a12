#pragma once

#include "CameraManager.h"
#include "qbe/snap/SnapSystemFacade.h"

namespace Programming {

// Moves the canvas under blocks that are held near an edge of the screen, towards what lies beyond it.
class CameraEdgeAutoPan final : public Engine::Component, public Common::IManager {
public:
    void Initialize(const Common::ManagerBundle* managers) override;
    void TearDown() override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override {
        return Common::DependsOn<SnapSystemFacade, CameraManager>();
    }

    void Update() override;

private:
    bool IsPanPossible() const;

    Engine::Ref<CameraManager> cameraManager;
    Engine::Ref<SnapSystemFacade> snapping;
    Engine::Vector2 lastDragPosition;
    Engine::Connection drags;
};

// Moves the canvas together with an editor that is open on it, so that both are in view.
class CameraAutoPan final : public Engine::Component {
public:
    static CameraAutoPan& Create(Engine::Object& parent) {
        return parent.AddChild("CameraAdornerAutoPan").Add<CameraAutoPan>();
    }

    // By that many pixels, y pointing down.
    void MoveCameraToFitAdorner(Engine::Object& adorner, Engine::Vector2 delta, std::function<void()> onComplete);

private:
    static Engine::Routine Move(Engine::Ref<Engine::Object> adorner, Engine::Vector2 way,
                                std::function<void()> onComplete);

    Engine::RoutineHandle animation;
};

} // namespace Programming
