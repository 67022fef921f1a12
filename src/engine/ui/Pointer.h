#pragma once

#include "engine/core/Guard.h"
#include "engine/core/Vectors.h"
#include "engine/scene/Object.h"

#include <memory>

namespace Engine {

// A finger or mouse button from press to release, or the mouse while it hovers. All handlers of a gesture get the same
// object. To keep it longer, store `shared_from_this()`.
struct Pointer : std::enable_shared_from_this<Pointer> {
    // Values of `id` for the mouse buttons. Fingers have numbers from 0.
    static constexpr int LeftButton = -1, RightButton = -2, MiddleButton = -3;

    int id = LeftButton;
    Vector2 position; // on the screen, in pixels
    Vector2 pressPosition;
    Vector2 delta;       // since the last event
    Vector2 scrollDelta; // of the wheel, in notches; up and right are positive
    int clickCount = 0;
    bool isDown = false;
    bool dragging = false;    // a drag has begun; still true in `PointerClick`, which comes before `EndDrag`
    bool cancelled = false;   // the system has ended the gesture, for example because another window got the focus
    bool dragsAtOnce = false; // set this in `PotentialDrag` to begin the drag with the first movement
    bool used = false;        // set by handlers that have reacted to the event

    // The object that gets the press, the release and the click. Handlers may change it.
    Ref<Object> pressed;
    // The object that gets the drag events. A handler can clear this to refuse the drag, or set another object that
    // takes over the drag. The handler must then send the new object the events that it has missed: `PotentialDrag`,
    // and `BeginDrag` if `dragging` is true. The old object gets no `EndDrag`.
    Ref<Object> dragTarget;
    Ref<Object> under; // the topmost object that is hit now

    // Whether this is a finger or the left mouse button. Buttons, sliders and lists only react to these.
    bool IsPrimary() const { return id >= LeftButton; }
};

// Components override these interfaces to handle pointer events. An event goes to the nearest object that handles its
// kind, from the hit object upwards. If several components of this object handle the event, all of them get it, in the
// order in which they were added. Only `PointerEnter` and `PointerExit` go to all objects upwards, because a pointer
// over a child is over its parents, too.
struct IPointerEnter {
    virtual void PointerEnter(Pointer& pointer) = 0;

protected:
    ~IPointerEnter() = default;
};
struct IPointerExit {
    virtual void PointerExit(Pointer& pointer) = 0;

protected:
    ~IPointerExit() = default;
};
struct IPointerDown {
    virtual void PointerDown(Pointer& pointer) = 0;

protected:
    ~IPointerDown() = default;
};
struct IPointerUp {
    virtual void PointerUp(Pointer& pointer) = 0;

protected:
    ~IPointerUp() = default;
};
struct IPointerClick {
    virtual void PointerClick(Pointer& pointer) = 0;

protected:
    ~IPointerClick() = default;
};
// Prepares an object for a possible drag. Called when the object is pressed, before any movement.
struct IPotentialDrag {
    virtual void PotentialDrag(Pointer& pointer) = 0;

protected:
    ~IPotentialDrag() = default;
};
struct IBeginDrag {
    virtual void BeginDrag(Pointer& pointer) = 0;

protected:
    ~IBeginDrag() = default;
};
struct IDrag {
    virtual void Drag(Pointer& pointer) = 0;

protected:
    ~IDrag() = default;
};
struct IEndDrag {
    virtual void EndDrag(Pointer& pointer) = 0;

protected:
    ~IEndDrag() = default;
};
struct IScroll {
    virtual void Scroll(Pointer& pointer) = 0;

protected:
    ~IScroll() = default;
};

// Returns the nearest object, from this one upwards, that currently handles at least one of the events `Handlers`.
template <class... Handlers>
Object* FindHandler(Object* object) {
    auto handles = [](auto& component) {
        return component->IsRunning() && (dynamic_cast<Handlers*>(component.get()) || ...);
    };
    while (object && std::ranges::none_of(object->Components(), handles))
        object = object->Parent();
    return object;
}

// Calls all running components on this object that handle the event: `Send(object, &IBeginDrag::BeginDrag, pointer)`.
template <class Handler>
void Send(Object* object, void (Handler::*event)(Pointer&), Pointer& pointer) {
    if (!object)
        return;
    auto kept = pointer.weak_from_this().lock();
    std::vector<Ref<Component>> receivers;
    for (auto& component : object->Components())
        if (dynamic_cast<Handler*>(component.get()))
            receivers.emplace_back(component.get());
    for (auto& receiver : receivers)
        if (receiver && receiver->IsRunning())
            Guard("a pointer handler", [&] { (dynamic_cast<Handler&>(*receiver).*event)(pointer); });
}

// Like `Send`, but to the nearest object that handles the event, from this object upwards.
template <class Handler>
void SendUpwards(Object* object, void (Handler::*event)(Pointer&), Pointer& pointer) {
    Send(FindHandler<Handler>(object), event, pointer);
}

} // namespace Engine
