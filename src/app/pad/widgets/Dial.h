#pragma once

#include "engine/ui/Image.h"
#include "engine/ui/Pointer.h"
#include "foundation/ui/kit/LivelyButtons.h"

namespace Kinetra {

// Lets the user turn parts of a widget with a finger, like a knob. Angles are in degrees, counter-clockwise.
class Dial final : public Engine::Component,
                   public Engine::IPotentialDrag,
                   public Engine::IBeginDrag,
                   public Engine::IDrag,
                   public Engine::IEndDrag {
public:
    std::vector<Engine::Ref<Engine::Object>> transformsToRotate;
    bool clampRotation = false; // limits the rotation to half a turn

    // Calls the handler at once, and then whenever a finger turns the dial. Only the differences between the reported
    // angles have a meaning.
    template <class T>
    void OnAngleChanged(T* owner, std::function<void(float)> handler) {
        handler(ReportedAngle());
        angleChanged.Add(owner, std::move(handler));
    }

    float Rotation() const { return angle; } // from 0 to below 360
    void SetZero() { zeroOffset = angle; }
    // Turns the dial back to 0 degrees, with an animation unless a finger holds it.
    void ResetView(std::function<void()> onComplete);

    void PotentialDrag(Engine::Pointer& pointer) override;
    void BeginDrag(Engine::Pointer& pointer) override;
    void Drag(Engine::Pointer& pointer) override;
    void EndDrag(Engine::Pointer& pointer) override;
    void Disabled() override { currentPointerID.reset(); }

private:
    float AngleOf(Engine::Vector2 pixels) const;
    float ReportedAngle() const { return angle - 360 - zeroOffset; }
    void Rotate(float pointerAngle);
    float Clamped(float wanted);
    void Show(float newAngle);

    Engine::Event<float> angleChanged;
    std::optional<int> currentPointerID;
    std::optional<float> heldEnd;
    float angle = 0, angleDelta = 0, zeroOffset = 0;
    Tweening::FloatTweener tweener;
};

// Keeps its object upright while a parent rotates.
class RotationKeeper final : public Engine::Component {
public:
    void LateUpdate() override { Rect().SetWorldEulerAngles({0, 0, 0}); }
};

// Shows that a button or toggle was pressed: a circle grows from the middle and fades.
class ButtonRippleFeedback final : public Engine::Component {
public:
    static constexpr float StartingAlpha = 0.4f, StartingScale = 0.25f, Duration = 0.4f;

    Engine::Ref<Common::Kit::EventButton> linkedButton;
    Engine::Ref<Engine::Toggle> linkedToggle;

    void Created() override;

private:
    void Play();

    Engine::Ref<Engine::Image> ripple;
    Tweening::FloatTweener scaleTweener, fadeTweener;
};

} // namespace Kinetra
