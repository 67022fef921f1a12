#pragma once

#include "Pointer.h"

namespace Engine {

// Raises `Happened` for one kind of pointer event. Does not handle other kinds, so they can reach the object's parents.
template <class Kind>
struct PointerTrigger;

struct AnyPointerTrigger : Component {
    Event<Pointer&> Happened;

    AnyPointerTrigger() = default;
    // A copy has no subscribers. It is disabled until `AddEvent` adds one, so that it does not catch events that other
    // objects could handle.
    AnyPointerTrigger(const AnyPointerTrigger& other) : Component(other) { SetEnabled(false); }
};

template <>
struct PointerTrigger<IPointerEnter> : AnyPointerTrigger, IPointerEnter {
    void PointerEnter(Pointer& pointer) override { Happened(pointer); }
};
template <>
struct PointerTrigger<IPointerExit> : AnyPointerTrigger, IPointerExit {
    void PointerExit(Pointer& pointer) override { Happened(pointer); }
};
template <>
struct PointerTrigger<IPointerDown> : AnyPointerTrigger, IPointerDown {
    void PointerDown(Pointer& pointer) override { Happened(pointer); }
};
template <>
struct PointerTrigger<IPointerUp> : AnyPointerTrigger, IPointerUp {
    void PointerUp(Pointer& pointer) override { Happened(pointer); }
};
template <>
struct PointerTrigger<IPointerClick> : AnyPointerTrigger, IPointerClick {
    void PointerClick(Pointer& pointer) override { Happened(pointer); }
};
template <>
struct PointerTrigger<IPotentialDrag> : AnyPointerTrigger, IPotentialDrag {
    void PotentialDrag(Pointer& pointer) override { Happened(pointer); }
};
template <>
struct PointerTrigger<IBeginDrag> : AnyPointerTrigger, IBeginDrag {
    void BeginDrag(Pointer& pointer) override { Happened(pointer); }
};
template <>
struct PointerTrigger<IDrag> : AnyPointerTrigger, IDrag {
    void Drag(Pointer& pointer) override { Happened(pointer); }
};
template <>
struct PointerTrigger<IEndDrag> : AnyPointerTrigger, IEndDrag {
    void EndDrag(Pointer& pointer) override { Happened(pointer); }
};
template <>
struct PointerTrigger<IScroll> : AnyPointerTrigger, IScroll {
    void Scroll(Pointer& pointer) override { Happened(pointer); }
};

// Subscribes to one kind of pointer event on the element's object, for example with
// `AddEvent<IPointerClick>(image, this, &Menu::Close)`. The arguments after the element are those of `Event::Add`.
template <class Kind, class... Handler>
PointerTrigger<Kind>& AddEvent(Component& element, Handler&&... handler) {
    Object& object = element.GetObject();
    auto trigger = object.Find<PointerTrigger<Kind>>();
    if (!trigger)
        trigger = &object.Add<PointerTrigger<Kind>>();
    trigger->Happened.Add(std::forward<Handler>(handler)...);
    trigger->SetEnabled(true);
    return *trigger;
}

} // namespace Engine
