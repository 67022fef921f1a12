#pragma once

#include "CameraAutoPan.h"
#include "qbe/canvas/CanvasScene.h"

namespace Programming {

// The app's interface to the camera of the canvas.
class ProgrammingCamera {
public:
    explicit ProgrammingCamera(CameraManager& newManager)
        : manager(newManager), autoPan(CameraAutoPan::Create(newManager.GetObject())) {}

    CameraManager& GetCameraManager() const { return *manager; }

    // Shows all blocks. Does nothing during an interaction that must not be interrupted.
    void CanvasZoomToFit();
    // Sets which fractions of the screen the app's panels cover, so that blocks are shown beside them.
    void SetEdgeOffsetPercentages(float left, float right, float top, float bottom);
    void MoveCameraToFitTransform(Engine::Object& element, Engine::Vector2 delta, std::function<void()> onComplete) {
        autoPan->MoveCameraToFitAdorner(element, delta, std::move(onComplete));
    }

private:
    Engine::Ref<CameraManager> manager;
    Engine::Ref<CameraAutoPan> autoPan;
};

// Settings for the app's own cameras. With this `LayerMask`, they leave out the canvas, which has its own camera.
struct CameraConfig {
    std::uint32_t LayerMask = LayerManager::LayerMask;
    int CompositePreviewLayer = LayerManager::CompositePreviewLayer;
    int CameraDepth = 0;
};

} // namespace Programming
