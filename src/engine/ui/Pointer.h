#pragma once

#include "engine/core/Guard.h"
#include "engine/core/Vectors.h"
#include "engine/scene/Object.h"

#include <memory>

namespace Engine {

// One finger or mouse button from its press to its release, or a mouse that hovers. All handlers of a gesture get the
// same record; whoever wants to keep it longer holds `shared_from_this()`.
struct Pointer : std::enable_shared_from_this<Pointer> {
    // A finger's number from 0 up; the mouse buttons left, right, middle.
    static constexpr int LeftButton = -1, RightButton = -2, MiddleButton = -3;

    int id = LeftButton;
    Vector2 position; // on the screen, in pixels
    Vector2 pressPosition;
    Vector2 delta;       // since the last event
    Vector2 scrollDelta; // of the wheel, in notches; up and right are positive
    int clickCount = 0;
    bool isDown = false;
    bool dragging = false;    // a drag has begun; still set when the click comes, before the end of the drag
    bool dragsAtOnce = false; // set at the potential drag: the first movement already begins it
    bool used = false;        // for handlers of one event to tell each other

    // The dispatcher rereads these after every call. Clearing the drag target refuses the drag, another object takes
    // over. Whoever hands a drag over in its midst sets `dragging` and sends the new object its press and its begin;
    // the old one gets no end.
    Ref<Object> pressed;
    Ref<Object> dragTarget;
    Ref<Object> under; // the topmost object that is hit now

    // A finger or the left button: what buttons, sliders and lists react to.
    bool IsPrimary() const { return id >= LeftButton; }
};

// What a component overrides to take part. An event goes to the nearest object, from the hit one upwards, that handles
// its kind; every component there that does gets it, in their order. Only enter and exit go to all objects upwards:
// what is over a child is over its parent too.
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
// The press hit something that can be dragged; nothing has moved yet.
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

// The nearest object, from this one upwards, that handles any of these kinds now.
template <class... Handlers>
Object* FindHandler(Object* object) {
    auto handles = [](auto& component) {
        return component->IsRunning() && (dynamic_cast<Handlers*>(component.get()) || ...);
    };
    while (object && std::ranges::none_of(object->Components(), handles))
        object = object->Parent();
    return object;
}

// Tells every component of this very object that handles the kind: `Send(object, &IBeginDrag::BeginDrag, pointer)`.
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

// The same for the nearest object, from this one upwards, that handles the kind.
template <class Handler>
void SendUpwards(Object* object, void (Handler::*event)(Pointer&), Pointer& pointer) {
    Send(FindHandler<Handler>(object), event, pointer);
}

} // namespace Engine
