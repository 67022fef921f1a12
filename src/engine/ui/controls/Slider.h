#pragma once

#include "Selectable.h"

namespace Engine {

enum class SliderDirection { LeftToRight, RightToLeft, BottomToTop, TopToBottom };

struct SliderRange {
    float minimum = 0, maximum = 1, value = minimum;
    bool wholeNumbers = false;
    SliderDirection direction = SliderDirection::LeftToRight;
    float fillFrom = minimum; // the object "Fill" extends from this value to the current value
};

// Lets the user set a number by moving a handle on a track. `SetHandle` and `SetFill` choose the objects that show the
// value. By default, these are the children "Handle" and "Fill". The track is the parent of these objects.
// `SetHandleShare` sets the length of the handle as a fraction of the track, as in a scroll bar.
class Slider : public Selectable, public IPotentialDrag, public IDrag {
public:
    using Direction = SliderDirection;

    explicit Slider(const SliderRange& range = {})
        : value(range.value),
          minimum(range.minimum),
          maximum(range.maximum),
          wholeNumbers(range.wholeNumbers),
          direction(range.direction),
          fillFrom(range.fillFrom) {}

    Event<float> Changed;

    float Value() const { return value; }
    void SetValue(float newValue, Notify notify = Notify::Yes);
    // The position of the value in the range: 0 for the minimum, 1 for the maximum.
    float NormalizedValue() const;
    void SetNormalizedValue(float share, Notify notify = Notify::Yes);

    float Minimum() const { return minimum; }
    float Maximum() const { return maximum; }
    void SetRange(float newMinimum, float newMaximum);
    void SetWholeNumbers(bool whole);
    void SetDirection(Direction newDirection);

    // The objects that show the value. The slider places them by their anchors, so it overwrites anchors that other
    // code has set.
    Object* Handle() const { return handle.Get(); }
    Object* Fill() const { return fill.Get(); }
    void SetHandle(Object* newHandle);
    void SetFill(Object* newFill);
    void SetHandleShare(float share);

    void Created() override;
    void PointerDown(Pointer& pointer) override;
    void PotentialDrag(Pointer& pointer) override;
    void Drag(Pointer& pointer) override;

private:
    bool IsUpright() const { return direction == Direction::BottomToTop || direction == Direction::TopToBottom; }
    bool IsReversed() const { return direction == Direction::RightToLeft || direction == Direction::TopToBottom; }
    float Along(Vector2 point) const { return IsUpright() ? point.y : point.x; }
    const Object* Track() const;
    // Returns the pointer's position on the track, as a fraction of its length.
    float PlaceOf(const Pointer& pointer) const;
    void Place();

    float value, minimum, maximum;
    bool wholeNumbers;
    Direction direction;
    float fillFrom;
    Ref<Object> handle, fill;
    float handleShare = 0;
    // The distance from the handle's left or lower end to the finger that drags the handle, as a fraction of the track.
    float grip = 0;
};

} // namespace Engine
