#pragma once

#include "engine/ui/Image.h"
#include "engine/ui/controls/ScrollView.h"

namespace Common {

enum class MoveDirection { Left, Up, Right, Down, None };

struct DragUpdateArgs {
    Engine::Vector2 NormalisedPosition;
};
struct DragEndArgs {
    Common::MoveDirection MoveDirection;
    Engine::Vector2 NormalisedPositionOrigin; // the scroll position when the drag began
};

// A scroll view that reports drags. After a flick, `DragEnd` tells in which direction the view moves over its content:
// if the finger moves to the left, the direction is `Right`. A slow release stops the movement.
class SnapScrollRect : public Engine::ScrollView {
public:
    // The speed above which a release counts as a flick, in canvas units per second.
    static constexpr float DragThreshold = 5;

    using ScrollView::ScrollView;

    Engine::Event<> DragBegin;
    Engine::Event<const DragUpdateArgs&> DragUpdate;
    Engine::Event<const DragEndArgs&> DragEnd;

    void BeginDrag(Engine::Pointer& pointer) override;
    void Drag(Engine::Pointer& pointer) override;
    void EndDrag(Engine::Pointer& pointer) override;

private:
    // These functions scroll the content during a drag. `NestedSnapScrollRect` overrides them to pass some drags on to
    // the objects above it.
    virtual void Begin(Engine::Pointer& pointer);
    virtual void Go(Engine::Pointer& pointer) { ScrollView::Drag(pointer); }
    virtual void End(Engine::Pointer& pointer) { ScrollView::EndDrag(pointer); }

    MoveDirection Flicked();

    Engine::Vector2 origin;
};

// Scrolls only with drags in its own direction. Other drags, such as a vertical drag on a horizontal list, are passed
// on to all objects above it in the hierarchy.
class NestedSnapScrollRect final : public SnapScrollRect {
public:
    using SnapScrollRect::SnapScrollRect;

    void PotentialDrag(Engine::Pointer& pointer) override;

private:
    void Begin(Engine::Pointer& pointer) override;
    void Go(Engine::Pointer& pointer) override;
    void End(Engine::Pointer& pointer) override;

    bool routeToParent = false;
};

// Shows the handle of the scroll bar on its object only while the content moves.
class OnlyShowSliderWhenScrolling final : public Engine::Component {
public:
    float timeScrollbarIsShownAfterMoving = 0.2f, fadingDuration = 0.2f;

    void Started() override;
    void Update() override;

private:
    void Fade(float alpha);

    Engine::Ref<Engine::Image> sliderImage;
    double lastScrolling = 0;
    bool sliderFadePending = false;
};

} // namespace Common
