#include "Dial.h"

#include "app/services/Maths.h"
#include "engine/ui/Canvas.h"

#include <numbers>

namespace Kinetra {

using namespace Engine;

// Returns the direction from the centre of the dial to a position on the screen, in degrees: 0 is down, 90 is right.
float Dial::AngleOf(Vector2 pixels) const {
    auto from = PixelsFromMiddle(GetObject(), pixels);
    return std::atan2(from.x, -from.y) * 180 / std::numbers::pi_v<float>;
}

// Turns the dial from the first movement on, so that it returns with the finger. Near the centre, a trembling finger
// would turn the dial far, so the finger first has to move a little there.
void Dial::PotentialDrag(Pointer& pointer) {
    pointer.dragsAtOnce = PixelsFromMiddle(GetObject(), pointer.position).Length() > Rect().Width() / 4;
}

void Dial::BeginDrag(Pointer& pointer) {
    if (currentPointerID)
        return;
    tweener.Stop();
    currentPointerID = pointer.id;
    angleDelta = angle - AngleOf(pointer.dragsAtOnce ? pointer.pressPosition : pointer.position);
    // Reports the angle before the first movement. Otherwise this movement would not count after `ResetView`.
    angleChanged(ReportedAngle());
}

void Dial::Drag(Pointer& pointer) {
    if (currentPointerID == pointer.id)
        Rotate(AngleOf(pointer.position));
}

void Dial::EndDrag(Pointer& pointer) {
    if (currentPointerID != pointer.id)
        return;
    Rotate(AngleOf(pointer.position));
    currentPointerID.reset();
}

void Dial::Rotate(float pointerAngle) {
    float wanted = EuclideanModulo(angleDelta + pointerAngle, 360);
    Show(clampRotation ? Clamped(wanted) : wanted);
    angleChanged(ReportedAngle());
}

// Limits the angle to the allowed half turn, from 0 to 180. If the finger leaves the half turn, the dial stays at the
// nearer end until the finger is back. Otherwise the dial would jump to the other end as the finger moves on.
float Dial::Clamped(float wanted) {
    if (wanted <= 180) {
        heldEnd.reset();
        return wanted;
    }
    if (!heldEnd)
        heldEnd = wanted < 270 ? 180.0f : 0.0f;
    return *heldEnd;
}

void Dial::Show(float newAngle) {
    angle = EuclideanModulo(newAngle, 360);
    for (auto& turned : transformsToRotate)
        turned->Rect().SetLocalEulerAngles({0, 0, angle});
}

void Dial::ResetView(std::function<void()> onComplete) {
    heldEnd.reset();
    // A finger that holds the dial keeps it, and turns it on from 0.
    if (currentPointerID) {
        angleDelta -= angle;
        Show(0);
        return onComplete();
    }
    tweener.OverSeconds(0.25f).Start(
        this, angle > 180 ? angle - 360 : angle, 0, [this](float now) { Show(now); }, std::move(onComplete));
}

void ButtonRippleFeedback::Created() {
    // Clips the ripple to the button. Otherwise the ripple would also be visible around the button.
    auto& button = GetObject().AddChild("Ripple");
    button.Rect().Stretch();
    button.Add<ClipRectangle>();
    auto& object = button.AddChild("RippleEffect");
    float side = std::max(Rect().Width(), Rect().Height());
    object.Rect().SetSize({side, side});
    ripple =
        object.Add<Image>(ImageLook{.sprite = "ui/piece.svg", .mode = ImageMode::Simple, .receivesPointer = false});
    ripple->SetEnabled(false);
    scaleTweener.OverSeconds(Duration).EvaluatedBy(Tweening::Easings::CubicOut());
    fadeTweener.OverSeconds(Duration).EvaluatedBy(Tweening::Easings::Linear());
    if (linkedButton)
        linkedButton->Pressed.Add(this, [this] { Play(); });
    if (linkedToggle)
        linkedToggle->Changed.Add(this, [this](bool) { Play(); });
}

void ButtonRippleFeedback::Play() {
    ripple->SetEnabled(true);
    scaleTweener.Start(this, StartingScale, 1.5f, [this](float scale) { ripple->Rect().SetLocalScale(scale); });
    fadeTweener.Start(
        this, StartingAlpha, 0, [this](float alpha) { ripple->SetAlpha(alpha); },
        [this] { ripple->SetEnabled(false); });
}

} // namespace Kinetra
