#pragma once

#include <memory>
#include <set>
#include <stdexcept>
#include <string>
#include <type_traits>
#include <typeindex>
#include <utility>

namespace Engine {

// How objects are destroyed
//
//   1. `Destroy` marks the object, everything below it and their components as gone. From now on, handles (`Ref`) to
//      them are null, event handlers that they own are no longer called, and their routines do not continue.
//   2. The local variables of these routines are destroyed.
//   3. At the end of the frame, `Disabled` and `Destroyed` of the components are called.
//   4. The objects and components are freed. Their destructors can only use living objects.
//
// The code that runs in steps 2 and 3 can use everything as before, because handles to gone objects are valid for this
// code. They are null again in event handlers and callbacks of other components that this code triggers.
//
// An object or component that is added to a gone object never becomes active, and is freed together with the gone
// object. If a destroyed object has no parent, its owner frees it, and handles to its components are valid until then.
//
// A copied component starts without connections, subscribers and routines. When the world ends, the scenes are
// destroyed before the persistent objects, because the last callbacks of the scenes use persistent objects.

// Base class of everything that weak handles (`Ref`) can point to. Handles to an object do not point to its copies.
class Trackable {
public:
    struct Life {
        bool gone = false;
        const void* object = nullptr; // null once it is freed
    };

    Trackable() = default;
    Trackable(const Trackable&) {}
    Trackable& operator=(const Trackable&) { return *this; }

    bool IsGone() const { return gone; }

    const std::shared_ptr<Life>& GetLife() const {
        if (!life)
            life = std::make_shared<Life>(Life{gone, static_cast<const void*>(this)});
        return life;
    }

protected:
    ~Trackable() {
        MarkGone();
        if (life)
            life->object = nullptr;
    }

    // Makes all handles to this object null, unless `HoldGone` keeps them valid. Functions of the object that are
    // already running may still finish.
    void MarkGone() {
        gone = true;
        if (life)
            life->gone = true;
    }

private:
    mutable std::shared_ptr<Life> life;
    bool gone = false;
};

// Lets destroyed objects use each other in their last callbacks: while a `HoldGone(true)` exists, handles (`Ref`) to
// gone objects stay valid until the objects are freed. A newer `HoldGone(false)` makes them null again for other code
// that is called meanwhile.
class HoldGone {
public:
    explicit HoldGone(bool hold) : outer(std::exchange(holds, hold)) {}
    ~HoldGone() { holds = outer; }
    HoldGone(const HoldGone&) = delete;
    HoldGone& operator=(const HoldGone&) = delete;

    static bool Holds() { return holds; }

private:
    bool outer;
    constinit inline static thread_local bool holds = false;
};

class AnyRef;

class MissingReference : public std::logic_error {
public:
    // The message names the missing type and ends with `whose`, for example " at First/Rows/Row".
    explicit MissingReference(std::type_index wanted, const std::string& whose = {});
    // The message names the missing type, and the component that contains the reference.
    MissingReference(std::type_index wanted, const AnyRef& reference);

    // Returns the name of the component that contains this field, for the message. The world sets this function,
    // because only the world knows all components.
    inline static std::string (*nameOwner)(const void* field) = nullptr;
};

// The part of `Ref` that is the same for all types of targets. When a tree of objects is copied, handles from one part
// of the tree to another are redirected to the copies.
class AnyRef {
public:
    // While a `CopyScope` exists, it records the handles that its thread copies, moves or creates, so that `Redirect`
    // can change them. If a thread has several scopes, only the newest one records handles.
    class CopyScope {
    public:
        CopyScope() : outer(active) { active = this; }
        ~CopyScope() { active = outer; }
        CopyScope(const CopyScope&) = delete;
        CopyScope& operator=(const CopyScope&) = delete;

        // Makes each recorded handle point to the copy of its target. `copyOf` returns null if the target was not
        // copied.
        template <class Find>
        void Redirect(Find&& copyOf) {
            for (AnyRef* ref : copied)
                if (ref->life && ref->life->object)
                    if (const Trackable* copy = copyOf(ref->life->object))
                        ref->MoveTo(*copy);
        }

        static bool IsOpen() { return active; }

    private:
        friend class AnyRef;
        CopyScope* outer;
        std::set<AnyRef*> copied;
    };

    bool Exists() const { return pointer && (!life->gone || (HoldGone::Holds() && life->object)); }

protected:
    AnyRef() = default;
    AnyRef(void* target, std::shared_ptr<const Trackable::Life> targetLife)
        : pointer(target), life(std::move(targetLife)) {
        Note();
    }
    AnyRef(const AnyRef& other) : pointer(other.pointer), life(other.life) { Note(); }
    AnyRef(AnyRef&& other) noexcept : pointer(other.pointer), life(std::move(other.life)) {
        other.pointer = nullptr;
        Note();
    }
    AnyRef& operator=(const AnyRef& other) {
        pointer = other.pointer;
        life = other.life;
        Note();
        return *this;
    }
    AnyRef& operator=(AnyRef&& other) noexcept {
        pointer = std::exchange(other.pointer, nullptr);
        life = std::move(other.life);
        Note();
        return *this;
    }
    ~AnyRef() {
        if (active)
            active->copied.erase(this);
    }

    void* pointer = nullptr;
    std::shared_ptr<const Trackable::Life> life;

private:
    void Note() {
        if (active)
            active->copied.insert(this);
    }

    void MoveTo(const Trackable& copy) {
        auto offset = static_cast<char*>(pointer) - static_cast<const char*>(life->object);
        life = copy.GetLife();
        pointer = static_cast<char*>(const_cast<void*>(life->object)) + offset;
    }

    // The newest `CopyScope` of this thread, or null.
    constinit inline static thread_local CopyScope* active = nullptr;
};

// A weak handle. It is null once its target is destroyed. Using it then throws an exception instead of crashing.
template <class T>
class Ref : public AnyRef {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* target) : AnyRef(const_cast<std::remove_const_t<T>*>(target), LifeOf(target)) {}
    Ref(T& target) : Ref(&target) {}
    template <class U>
    requires(!std::is_same_v<U, T> && std::is_convertible_v<U*, T*>) Ref(const Ref<U>& other)
        : Ref(static_cast<T*>(other.Get())) {}

    T* Get() const { return Exists() ? static_cast<T*>(pointer) : nullptr; }
    explicit operator bool() const { return Exists(); }
    T& operator*() const {
        if (!Exists())
            throw MissingReference(typeid(T), *this);
        return *static_cast<T*>(pointer);
    }
    T* operator->() const { return &**this; }
    void Reset() { *this = Ref(); }

    friend bool operator==(const Ref& a, const Ref& b) { return a.Get() == b.Get(); }
    friend bool operator==(const Ref& a, const T* b) { return a.Get() == b; }

private:
    static std::shared_ptr<const Trackable::Life> LifeOf(T* target) {
        if (!target)
            return nullptr;
        if constexpr (std::is_convertible_v<T*, const Trackable*>)
            return static_cast<const Trackable*>(target)->GetLife();
        else
            return dynamic_cast<const Trackable&>(*target).GetLife();
    }
};

// Returns a callback that runs `action` with its arguments, or does nothing once `owner` is destroyed:
//
//     microphone.RecordForSeconds(IfExists(this, [this] { RecordingFinished(); }));
template <class Action>
auto IfExists(const Trackable* owner, Action action) {
    return [self = Ref<const Trackable>(owner), action = std::move(action)](auto&&... arguments) {
        if (self)
            action(std::forward<decltype(arguments)>(arguments)...);
    };
}

// Base class of objects whose owner may release them while one of their functions is still running.
// Such a function begins with `auto self = HoldSelf();`, which keeps the object alive until the function returns.
// Create these objects with `Make`.
class SelfHolding : public Trackable, public std::enable_shared_from_this<SelfHolding> {
public:
    virtual ~SelfHolding() = default;

protected:
    // Called by `Make` after construction, because virtual functions do not work in constructors.
    virtual void AfterConstruction() {}
    [[nodiscard]] std::shared_ptr<void> HoldSelf() { return weak_from_this().lock(); }

private:
    template <class T, class... Args>
    friend std::shared_ptr<T> Make(Args&&... args);
};

template <class T, class... Args>
std::shared_ptr<T> Make(Args&&... args) {
    auto made = std::make_shared<T>(std::forward<Args>(args)...);
    static_cast<SelfHolding&>(*made).AfterConstruction();
    return made;
}

} // namespace Engine
