#pragma once

#include "engine/core/Lifetime.h"
#include "engine/core/Routine.h"

#include <concepts>
#include <memory>
#include <stdexcept>
#include <string>

namespace Engine {

class Clock;
class Component;
class Object;
class Rectangle;

// Marks the components that drawing and layout look for in every object, because comparing roles is faster than
// searching by type. A class sets its role with `static constexpr ComponentRole Role = ...`.
enum class ComponentRole { None, Graphic, Group, ClipRectangle, Canvas, LayoutGroup, LayoutElement, SizeFitter };

// What the engine knows about a component's class: how to copy it, and which of the frequent callbacks it overrides,
// so that the others can be skipped.
struct ComponentType {
    std::size_t size;
    ComponentRole role;
    bool starts, updates, updatesLate, resizes, arranges;
    int updateOrder;
    std::unique_ptr<Component> (*copy)(const Component&);
};

// The order in which components are updated, the lowest number first. A class sets its number with
// `static constexpr int UpdateOrder = ...`.
namespace UpdateOrders {
inline constexpr int ExecutionEngine = -400, MainThreadDispatcher = -300, Tweens = -200, Timers = -100, Default = 0;
}

// A piece of behaviour that is attached to an object. The callbacks are public so that the engine can detect which ones
// a class overrides, but only the engine may call them.
class Component : public Trackable {
public:
    Component() = default;
    // A copy is not attached to an object yet.
    Component(const Component& other) : Trackable(other), enabled(other.enabled) {}
    Component& operator=(const Component&) = delete;
    virtual ~Component() = default;

    Object& GetObject() const { return *object; }
    bool HasObject() const { return object; }
    Rectangle& Rect() const;
    ComponentRole GetRole() const { return type->role; }
    // Returns the class and the path of the object, for messages.
    std::string Describe() const;

    bool IsEnabled() const { return enabled; }
    void SetEnabled(bool enable);
    // Whether the component is enabled, and its object and all parents are active.
    bool IsRunning() const { return running; }
    void Destroy();

    // Starts a routine. It is stopped when the component is destroyed or its object is deactivated. If the object is
    // not active, `StartRoutine` reports an error and returns an empty handle.
    RoutineHandle StartRoutine(Routine routine);
    void StopRoutine(const RoutineHandle& routine);
    void StopAllRoutines();

    // Prepares the component. Called once, as soon as the component belongs to an active object. If a template (see
    // `ui/Template.h`) creates the object, its whole tree exists by then, and all references are set.
    virtual void Created() {}
    virtual void Enabled() {}
    // Prepares what depends on the component's fields. Called once, before the first update, when the code that created
    // the component has set these fields.
    virtual void Started() {}
    virtual void Update() {}
    virtual void LateUpdate() {}
    virtual void Disabled() {}
    virtual void Destroyed() {}
    virtual void Resized() {}
    // `ChildrenChanged` is called when children were added, removed, reordered, activated or deactivated;
    // `ChildResized` when one of them has a new size.
    virtual void ChildrenChanged() {}
    virtual void ChildResized() {}
    virtual void FocusChanged(bool /*focused*/) {}
    virtual void PauseChanged(bool /*paused*/) {}
    virtual void Quitting() {}

protected:
    static const Clock& Time();

private:
    friend class Object;
    friend class Rectangle;
    friend class World;

    template <class T>
    static const ComponentType& TypeOf();

    // Updates `running` after the object or the component was switched on or off, and calls `Enabled` or `Disabled`.
    void UpdateRunning();
    void Create();
    void MarkDestroyed();
    void Finish();
    // The two steps of `StopAllRoutines`. `EndRoutines` ends the routines of this component. `FreeRoutines` then
    // destroys the local variables of all ended routines, which may run other code.
    void EndRoutines();
    static void FreeRoutines();

    Object* object = nullptr;
    const ComponentType* type = nullptr;
    bool enabled = true, running = false, created = false, started = false, hasRoutines = false;
};

template <class T>
const ComponentType& Component::TypeOf() {
    static const ComponentType type{sizeof(T),
                                    [] {
                                        if constexpr (requires { T::Role; })
                                            return T::Role;
                                        else
                                            return ComponentRole::None;
                                    }(),
                                    !std::is_same_v<decltype(&T::Started), void (Component::*)()>,
                                    !std::is_same_v<decltype(&T::Update), void (Component::*)()>,
                                    !std::is_same_v<decltype(&T::LateUpdate), void (Component::*)()>,
                                    !std::is_same_v<decltype(&T::Resized), void (Component::*)()>,
                                    !std::is_same_v<decltype(&T::ChildrenChanged), void (Component::*)()> ||
                                        !std::is_same_v<decltype(&T::ChildResized), void (Component::*)()>,
                                    [] {
                                        if constexpr (requires { T::UpdateOrder; })
                                            return int(T::UpdateOrder);
                                        else
                                            return UpdateOrders::Default;
                                    }(),
                                    [](const Component& original) -> std::unique_ptr<Component> {
                                        if constexpr (std::copy_constructible<T>)
                                            return std::make_unique<T>(static_cast<const T&>(original));
                                        else
                                            throw std::logic_error("This component cannot be copied.");
                                    }};
    return type;
}

} // namespace Engine
