#pragma once

#include "engine/core/Event.h"
#include "engine/draw/Camera.h"
#include "engine/scene/Object.h"
#include "foundation/managers/IManager.h"

namespace Programming {

// The camera of the canvas. Its limits depend on the blocks and on the app's panels. Fingers can pull the view a little
// beyond the limits, and then the view springs back. The zoom is half the visible height in world units, so blocks look
// larger when the zoom is smaller.
class CameraManager final : public Engine::Component, public Common::IManager {
public:
    static Engine::Ref<CameraManager> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;

    Engine::Camera& ProgrammingCamera() const { return GetObject().Get<Engine::Camera>(); }
    Engine::Event<Engine::Vector2, float> OnCameraChanged; // position and zoom

    bool LockPan = false, LockZoom = false;
    // The parts of the screen that the app's panels cover, as fractions of its size.
    struct EdgeOffsets {
        float Left = 0, Right = 0, Top = 0, Bottom = 0;
    };
    EdgeOffsets EdgeOffsetPercentages;
    bool IsUnderPanel(Engine::Vector2 pixels) const;

    float MinZoom() const { return minZoom; }
    float MaxZoom() const { return maxZoom; }
    void SetMinZoom(float zoom);
    void SetMaxZoom(float zoom);
    // Returns `MinZoom`, or a fixed value for developers who have switched on `Feature::DebugZoom`.
    float ActiveMinZoom() const;

    Engine::Vector2 CurrentPosition() const { return Rect().WorldPosition().Flat(); }
    void SetCurrentPosition(Engine::Vector2 position);
    // Moves the camera, for example to a stored position. If this is beyond the limits, the camera moves back into them
    // at the end of the frame.
    void SetCameraWorldPosition(Engine::Vector2 position);
    float CurrentZoom() const { return ProgrammingCamera().OrthographicSize(); }
    void SetCurrentZoom(float zoom);
    // Sets the zoom. If `zoom` is beyond the limits, sets the default zoom of the platform instead.
    void ZoomTo(float zoom);

    float PixelsToWorld() const;
    Engine::Vector2 WorldToScreenPoint(Engine::Vector2 world) const { return ProgrammingCamera().ToPixels(world); }
    Engine::Vector2 ScreenToWorldPoint(Engine::Vector2 pixels) const { return ProgrammingCamera().ToWorld(pixels); }

    // Moves the view by this many screen pixels, or by less if it is beyond its limits.
    void PanBy(Engine::Vector2 deltaPosition);
    // Zooms according to the movement of two fingers. The point between them stays in place.
    void ZoomBy(Engine::Vector2 oldP1, Engine::Vector2 oldP2, Engine::Vector2 newP1, Engine::Vector2 newP2);
    // Zooms by this many notches of the mouse wheel.
    void ZoomInSteps(float steps);
    // Moves the camera back into its limits.
    void AdjustCamera();

    bool IsAnimating() const { return animation.IsRunning(); }
    void StopAnimation() { StopRoutine(animation); }
    // Jumps to the end of the current animation.
    void FinishAnimation();
    void AnimateCameraTo(Engine::Vector2 position, float zoom, float seconds);
    // Shows all blocks, or zooms in on `target`.
    void ZoomToFit(const Engine::Rectangle* target = nullptr);
    struct View {
        Engine::Vector2 Center;
        float Zoom;
    };
    // Returns the view that shows all blocks, or their upper left part if they do not fit. `shown` is the size of the
    // area in which the blocks should fit, in world units at zoom 1.
    View ViewOfAllBlocks(Engine::Vector2 shown) const;

    Engine::Area ContentWorldBounds() const { return contentWorldBounds; }
    // Fits the size of the canvas to its blocks, with much space around them. If the camera is about to move by
    // `delta`, the canvas also grows in that direction, but only to the left and downwards.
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
    // How far the zoom was beyond its limits at the last step. Shows whether the user zooms away from them or back.
    float lastZoomOffset = 0;
    Engine::RoutineHandle animation;
    Engine::Vector2 animatedPosition; // the target of the animation
    float animatedZoom = 1;
    Engine::Connection screenChanges;
};

} // namespace Programming
