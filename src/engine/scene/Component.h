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

// What drawing and layout look for in every object, too often for a search by type. A class says so with
// `static constexpr ComponentRole Role = ...`.
enum class ComponentRole { None, Graphic, Group, ClipRectangle, Canvas, LayoutGroup, LayoutElement, SizeFitter };

// What the engine knows of a component's class: which callbacks it has, so that others cost nothing, and how to copy
// it.
struct ComponentType {
    std::size_t size;
    ComponentRole role;
    bool starts, updates, updatesLate, resizes, arranges;
    int updateOrder;
    std::unique_ptr<Component> (*copy)(const Component&);
};

// A lower number is updated earlier. A class joins with `static constexpr int UpdateOrder = ...`.
namespace UpdateOrders {
inline constexpr int ExecutionEngine = -400, MainThreadDispatcher = -300, Tweens = -200, Timers = -100, Default = 0;
}

// A piece of behaviour of an object. The callbacks are public so that the engine sees which of them a class has; only
// the engine calls them.
class Component : public Trackable {
public:
    Component() = default;
    // A copy begins a life of its own, on no object yet.
    Component(const Component& other) : Trackable(other), enabled(other.enabled) {}
    Component& operator=(const Component&) = delete;
    virtual ~Component() = default;

    Object& GetObject() const { return *object; }
    bool HasObject() const { return object; }
    Rectangle& Rect() const;
    ComponentRole GetRole() const { return type->role; }
    // Its class and where it is, for messages.
    std::string Describe() const;

    bool IsEnabled() const { return enabled; }
    void SetEnabled(bool enable);
    // Enabled on an object that is active with all its parents.
    bool IsRunning() const { return running; }
    void Destroy();

    // A routine ends when the component's object is deactivated or destroyed. While it is inactive none starts: that is
    // reported, and the handle is an ended one's.
    RoutineHandle StartRoutine(Routine routine);
    void StopRoutine(const RoutineHandle& routine);
    void StopAllRoutines();

    // Once, when the object is first active: a tree that is built by a template is complete and wired by then.
    virtual void Created() {}
    virtual void Enabled() {}
    // Once, before the first update, so after the maker has set the fields.
    virtual void Started() {}
    virtual void Update() {}
    virtual void LateUpdate() {}
    virtual void Disabled() {}
    virtual void Destroyed() {}
    // The rectangle has a new size.
    virtual void Resized() {}
    // Children came, left, changed places or were switched on or off; one of them has a new size.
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

    // Brings `running` in line with the object and the own flag, with the callbacks that this takes.
    void UpdateRunning();
    void Create();
    void MarkDestroyed();
    void Finish();
    // In two steps, as `Routines` has them.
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
