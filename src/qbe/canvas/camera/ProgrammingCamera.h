#pragma once

#include "CameraAutoPan.h"
#include "qbe/canvas/CanvasScene.h"

namespace Programming {

// The camera, as the app sees it.
class ProgrammingCamera {
public:
    explicit ProgrammingCamera(CameraManager& newManager)
        : manager(newManager), autoPan(CameraAutoPan::Create(newManager.GetObject())) {}

    CameraManager& GetCameraManager() const { return *manager; }

    // Unless a finger holds something.
    void CanvasZoomToFit();
    // Fractions of the screen that are to be free of blocks.
    void SetEdgeOffsetPercentages(float left, float right, float top, float bottom);
    void MoveCameraToFitTransform(Engine::Object& element, Engine::Vector2 delta, std::function<void()> onComplete) {
        autoPan->MoveCameraToFitAdorner(element, delta, std::move(onComplete));
    }

private:
    Engine::Ref<CameraManager> manager;
    Engine::Ref<CameraAutoPan> autoPan;
};

// For cameras of the app that are to match the canvas's.
struct CameraConfig {
    std::uint32_t LayerMask = LayerManager::LayerMask;
    int CompositePreviewLayer = LayerManager::CompositePreviewLayer;
    int CameraDepth = 0;
};

} // namespace Programming
