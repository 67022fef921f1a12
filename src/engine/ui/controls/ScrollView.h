#pragma once

#include "Slider.h"

#include <deque>

namespace Engine {

struct ScrollAxes {
    bool horizontal = true, vertical = true;
};

// Moves its content under its own rectangle: the object's first child unless it is told another one. It needs something
// to be touched there, be it invisible. A drag that began elsewhere can be handed to it by calling its handlers.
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

    // Raised in the frame in which the content moved or either size changed.
    Event<Vector2> Changed;

    Object* Content() const { return content.Get(); }
    void SetContent(Object* newContent) { content = newContent; }
    bool IsHorizontal() const { return horizontal; }
    bool IsVertical() const { return vertical; }
    void SetHorizontal(bool scrolls) { horizontal = scrolls; }
    Movement GetMovement() const { return movement; }
    void SetMovement(Movement newMovement) { movement = newMovement; }
    // A multiple of how far one notch of the wheel goes.
    float Sensitivity() const { return sensitivity; }
    void SetSensitivity(float newSensitivity) { sensitivity = newSensitivity; }

    // What is seen, from 0 (left, bottom) to 1 (right, top); outside that while the content is pulled past its ends.
    // The content's anchored position can be set just as well.
    Vector2 NormalizedPosition() const;
    float HorizontalPosition() const { return NormalizedPosition().x; }
    float VerticalPosition() const { return NormalizedPosition().y; }
    void SetNormalizedPosition(Vector2 position);
    void SetHorizontalPosition(float position) { SetNormalizedPosition(&Vector2::x, position); }
    void SetVerticalPosition(float position) { SetNormalizedPosition(&Vector2::y, position); }

    // Of the content once it is let go, in canvas units per second.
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

    // Both as seen from this object. Content that is smaller than the view counts as large as it, and rests where its
    // pivot is.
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
    // Where the content's anchored position may rest.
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
    std::deque<Sample> samples; // of the last moments of a drag
    Areas shown;
    bool showing = false;
};

} // namespace Engine
