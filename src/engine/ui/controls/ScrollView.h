#pragma once

#include "Slider.h"

#include <deque>

namespace Engine {

struct ScrollAxes {
    bool horizontal = true, vertical = true;
};

// Scrolls its content, which is the object's first child unless `SetContent` is called. It only reacts to touches on a
// graphic of this object or below it, which may be invisible. To hand over a drag that began on another object, call
// the drag handlers of the `ScrollView`.
class ScrollView : public Component,
                   public IPotentialDrag,
                   public IBeginDrag,
                   public IDrag,
                   public IEndDrag,
                   public IScroll {
public:
    enum class Movement {
        Unrestricted,
        Elastic, // can be pulled past its ends and springs back
        Clamped,
    };

    explicit ScrollView(ScrollAxes axes = {}) : horizontal(axes.horizontal), vertical(axes.vertical) {}

    // Reports the current `NormalizedPosition`. Raised in each frame in which the content has moved, or in which the
    // size of the content or the view has changed.
    Event<Vector2> Changed;

    Object* Content() const { return content.Get(); }
    void SetContent(Object* newContent) { content = newContent; }
    bool IsHorizontal() const { return horizontal; }
    bool IsVertical() const { return vertical; }
    void SetHorizontal(bool scrolls) { horizontal = scrolls; }
    Movement GetMovement() const { return movement; }
    void SetMovement(Movement newMovement) { movement = newMovement; }
    // A factor for the distance that one notch of the mouse wheel scrolls.
    float Sensitivity() const { return sensitivity; }
    void SetSensitivity(float newSensitivity) { sensitivity = newSensitivity; }

    // The scroll position, from 0 (left, bottom) to 1 (right, top). It is outside this range while the content is
    // pulled past its ends.
    Vector2 NormalizedPosition() const;
    float HorizontalPosition() const { return NormalizedPosition().x; }
    float VerticalPosition() const { return NormalizedPosition().y; }
    void SetNormalizedPosition(Vector2 position);
    void SetHorizontalPosition(float position) { SetNormalizedPosition(&Vector2::x, position); }
    void SetVerticalPosition(float position) { SetNormalizedPosition(&Vector2::y, position); }

    // The speed of the content after it was released, in canvas units per second.
    Vector2 Velocity() const { return velocity; }
    void SetVelocity(Vector2 newVelocity) { velocity = newVelocity; }
    void StopMovement() { velocity = {}; }

    void SetVerticalBar(Slider* bar);

    void Enabled() override;
    void Disabled() override;
    void LateUpdate() override;
    void PotentialDrag(Pointer& pointer) override;
    void BeginDrag(Pointer& pointer) override;
    void Drag(Pointer& pointer) override;
    void EndDrag(Pointer& pointer) override;
    void Scroll(Pointer& pointer) override;

private:
    using Along = float Vector2::*;

    // The areas of the view and the content, in local coordinates. If the content is smaller than the view, its area is
    // extended to the size of the view. The pivot determines the direction: with a pivot at the top, the area is
    // extended downwards.
    struct Areas {
        Area view, content;
        friend bool operator==(const Areas&, const Areas&) = default;
    };
    struct Sample {
        double time;
        Vector2 position;
    };
    struct Span {
        float low, high;
    };

    Areas GetAreas() const;
    // The range of anchored positions in which the content may stop.
    Span Rest(const Areas& areas, Along along) const;
    bool Scrolls(Along along) const { return along == &Vector2::x ? horizontal : vertical; }
    void SetPosition(Along along, float position);
    void SetNormalizedPosition(Along along, float position);
    void Pull(Along along, float distance);
    void Glide(Along along, float seconds);
    void FollowBar();
    void ShowBar();

    Ref<Object> content;
    bool horizontal, vertical;
    Movement movement = Movement::Elastic;
    float sensitivity = 1;
    Vector2 velocity;
    Ref<Slider> verticalBar;
    Connection presses, barChanges;

    std::optional<int> dragId;
    std::shared_ptr<Pointer> dragger;
    Vector2 dragPoint;
    std::deque<Sample> samples; // positions of the content during a drag, from which `EndDrag` calculates the speed
    Areas shown;
    bool showing = false;
};

} // namespace Engine
