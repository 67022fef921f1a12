#include "Slider.h"

namespace Engine {

void Slider::SetValue(float newValue, Notify notify) {
    newValue = std::clamp(wholeNumbers ? std::nearbyint(newValue) : newValue, minimum, maximum);
    if (newValue == value || std::isnan(newValue))
        return;
    value = newValue;
    Place();
    if (notify == Notify::Yes)
        Changed(value);
}

float Slider::NormalizedValue() const {
    return maximum == minimum ? 0 : (value - minimum) / (maximum - minimum);
}

void Slider::SetNormalizedValue(float share, Notify notify) {
    SetValue(Lerp(minimum, maximum, share), notify);
}

void Slider::SetRange(float newMinimum, float newMaximum) {
    minimum = newMinimum;
    maximum = std::max(newMinimum, newMaximum);
    Place();
    SetValue(value);
}

void Slider::SetWholeNumbers(bool whole) {
    wholeNumbers = whole;
    SetValue(value);
}

void Slider::SetDirection(Direction newDirection) {
    direction = newDirection;
    Place();
}

void Slider::SetHandle(Object* newHandle) {
    handle = newHandle;
    Place();
}

void Slider::SetFill(Object* newFill) {
    fill = newFill;
    Place();
}

void Slider::SetHandleShare(float share) {
    share = std::clamp(share, 0.0f, 1.0f);
    if (share == handleShare)
        return;
    handleShare = share;
    Place();
}

void Slider::Created() {
    if (!handle)
        handle = GetObject().FindChild("Handle");
    if (!fill)
        fill = GetObject().FindChild("Fill");
    Place();
}

void Slider::PointerDown(Pointer& pointer) {
    Selectable::PointerDown(pointer);
    if (!pointer.IsPrimary() || !CanInteract() || !Track())
        return;
    // If the user touches the handle, the handle stays where it is until the finger moves. If the user touches the
    // track, the handle moves to the finger.
    if (handle && handle->Rect().LocalArea().Contains(PixelsToLocal(*handle, pointer.position))) {
        float shown = IsReversed() ? 1 - NormalizedValue() : NormalizedValue();
        grip = PlaceOf(pointer) - shown * (1 - handleShare);
        return;
    }
    grip = handleShare / 2;
    Drag(pointer);
}

void Slider::PotentialDrag(Pointer& pointer) {
    pointer.dragsAtOnce = true;
}

void Slider::Drag(Pointer& pointer) {
    if (!pointer.IsPrimary() || !CanInteract() || !Track() || handleShare >= 1)
        return;
    float share = std::clamp((PlaceOf(pointer) - grip) / (1 - handleShare), 0.0f, 1.0f);
    SetNormalizedValue(IsReversed() ? 1 - share : share);
}

const Object* Slider::Track() const {
    auto moving = handle ? handle.Get() : fill.Get();
    return moving ? moving->Parent() : nullptr;
}

float Slider::PlaceOf(const Pointer& pointer) const {
    Area area = Track()->Rect().LocalArea();
    float length = Along(area.Size());
    return length > 0 ? Along(PixelsToLocal(*Track(), pointer.position) - area.Min()) / length : 0;
}

void Slider::Place() {
    auto place = [this](Object* object, float from, float to) {
        if (!object)
            return;
        if (IsReversed())
            std::tie(from, to) = std::pair(1 - to, 1 - from);
        if (IsUpright())
            object->Rect().SetAnchors({0, from}, {1, to});
        else
            object->Rect().SetAnchors({from, 0}, {to, 1});
    };
    float shown = NormalizedValue() * (1 - handleShare);
    place(handle.Get(), shown, shown + handleShare);
    float begin = maximum == minimum ? 0 : (std::clamp(fillFrom, minimum, maximum) - minimum) / (maximum - minimum);
    place(fill.Get(), std::min(begin, NormalizedValue()), std::max(begin, NormalizedValue()));
}

} // namespace Engine
