#pragma once

#include "engine/core/Event.h"
#include "engine/draw/Camera.h"
#include "engine/scene/Object.h"
#include "foundation/managers/IManager.h"

namespace Programming {

// Looks at the canvas. It stays within limits that follow the blocks and the app's panels; a finger can pull it a
// little beyond, from where it springs back. Zoom is half the height that is seen, in world units: a small one is
// close.
class CameraManager final : public Engine::Component, public Common::IManager {
public:
    static Engine::Ref<CameraManager> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;

    Engine::Camera& ProgrammingCamera() const { return GetObject().Get<Engine::Camera>(); }
    Engine::Event<Engine::Vector2, float> OnCameraChanged; // position and zoom

    bool LockPan = false, LockZoom = false;
    // What the app covers with its panels, in fractions of the screen.
    struct EdgeOffsets {
        float Left = 0, Right = 0, Top = 0, Bottom = 0;
    };
    EdgeOffsets EdgeOffsetPercentages;
    bool IsUnderPanel(Engine::Vector2 pixels) const;

    float MinZoom() const { return minZoom; }
    float MaxZoom() const { return maxZoom; }
    void SetMinZoom(float zoom);
    void SetMaxZoom(float zoom);
    // Developers may come closer.
    float ActiveMinZoom() const;

    Engine::Vector2 CurrentPosition() const { return Rect().WorldPosition().Flat(); }
    void SetCurrentPosition(Engine::Vector2 position);
    // For a view that was stored: the limits follow at the end of the frame.
    void SetCameraWorldPosition(Engine::Vector2 position);
    float CurrentZoom() const { return ProgrammingCamera().OrthographicSize(); }
    void SetCurrentZoom(float zoom);
    // Out of range, the platform's default.
    void ZoomTo(float zoom);

    float PixelsToWorld() const;
    Engine::Vector2 WorldToScreenPoint(Engine::Vector2 world) const { return ProgrammingCamera().ToPixels(world); }
    Engine::Vector2 ScreenToWorldPoint(Engine::Vector2 pixels) const { return ProgrammingCamera().ToWorld(pixels); }

    // By screen pixels.
    void PanBy(Engine::Vector2 deltaPosition);
    // As two fingers moved. What lies between them stays there.
    void ZoomBy(Engine::Vector2 oldP1, Engine::Vector2 oldP2, Engine::Vector2 newP1, Engine::Vector2 newP2);
    // By notches of the wheel.
    void ZoomInSteps(float steps);
    // Back into the limits.
    void AdjustCamera();

    bool IsAnimating() const { return animation.IsRunning(); }
    void StopAnimation() { StopRoutine(animation); }
    // At once where it leads.
    void FinishAnimation();
    void AnimateCameraTo(Engine::Vector2 position, float zoom, float seconds);
    // Shows all blocks, or comes close to one object.
    void ZoomToFit(const Engine::Rectangle* target = nullptr);
    // Where all blocks are in sight, or the beginning of what is too large. `shown` is what can be seen at a zoom of 1.
    struct View {
        Engine::Vector2 Center;
        float Zoom;
    };
    View ViewOfAllBlocks(Engine::Vector2 shown) const;

    Engine::Area ContentWorldBounds() const { return contentWorldBounds; }
    // After blocks came, went or moved. The canvas reaches a good way beyond them.
    void EnsureWorldBoundsUpdated(Engine::Vector2 delta = {});

private:
    Engine::Vector2 ScreenSize(float zoom) const;
    Engine::Vector2 ClampedPosition(float zoom) const;
    float ClampedZoom() const;
    void ZoomBy(float difference);
    void FitBackground();
    void StartAnimation(Engine::Vector2 position, float zoom, float seconds);
    void ArriveAnimated();
    static Engine::Routine Animate(CameraManager* camera, Engine::Vector2 position, float zoom, float seconds);
    static Engine::Routine LimitAfterFrame(CameraManager* camera);

    Engine::Ref<Engine::Object> canvasBackground;
    Engine::Area contentWorldBounds;
    float minZoom = 1, maxZoom = 1;
    float lastZoomOffset = 0; // how far the last step was beyond the limits
    Engine::RoutineHandle animation;
    Engine::Vector2 animatedPosition; // where it leads
    float animatedZoom = 1;
    Engine::Connection screenChanges;
};

} // namespace Programming
