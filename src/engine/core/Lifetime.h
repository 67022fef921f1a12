#pragma once

#include <memory>
#include <set>
#include <stdexcept>
#include <string>
#include <type_traits>
#include <typeindex>
#include <utility>

namespace Engine {

// Between "gone" and "freed"
//
// `Destroy` marks an object, everything below it and their components as gone. Handles (`Ref`) to them read as none
// from then on, events no longer reach them, and their routines have ended. Until they are freed, at the end of the
// frame, there may still run:
//   - those of their functions that are under way;
//   - the destructors of what their routines held, once the whole tree is marked;
//   - `Disabled` and `Destroyed` of their components, at the end of the frame.
// The last two can use everything as before: for them alone handles hold until the memory is freed. What they set off,
// such as an event's listeners or the callbacks of others, reads none.
//
// Nothing that was ever part of the world is freed before the last of these callbacks has run. The destructors that
// follow find nothing of the tree. What is added to something gone never becomes active and is freed with it.
//
// A copied component starts without connections, subscribers and routines. At the end of the world the scenes go first,
// then the persistent objects that their last callbacks use.

// Anything that weak handles (`Ref`) can follow. A copy is an object of its own, with handles of its own.
class Trackable {
public:
    struct Life {
        bool gone = false;
        const void* object = nullptr; // none once it is freed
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

    // From here on every handle to this object reads as none, though it may still finish its own functions.
    void MarkGone() {
        gone = true;
        if (life)
            life->gone = true;
    }

private:
    mutable std::shared_ptr<Life> life;
    bool gone = false;
};

// While one exists, handles hold until their target is freed (`true`), or only until it is gone.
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
    // What was wanted, and whose it is: " at First/Rows/Row".
    explicit MissingReference(std::type_index wanted, const std::string& whose = {});
    // Names the component that the reference is a part of.
    MissingReference(std::type_index wanted, const AnyRef& reference);

    // Names the component that an address lies in. The world that keeps the components sets it.
    inline static std::string (*nameOwner)(const void* field) = nullptr;
};

// The part of `Ref` that does not depend on its type; cloning a tree of objects redirects it into the copy.
class AnyRef {
public:
    // While one exists, it collects every handle that is copied.
    class CopyScope {
    public:
        CopyScope() : outer(active) { active = this; }
        ~CopyScope() { active = outer; }
        CopyScope(const CopyScope&) = delete;
        CopyScope& operator=(const CopyScope&) = delete;

        // Handles to `original` that were copied in this scope now point to `copy`.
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

    // For each thread: others may carry handles meanwhile.
    constinit inline static thread_local CopyScope* active = nullptr;
};

// A weak handle: reads as none once its target is destroyed, and fails with an error instead of a crash when used then.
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

// Base of services and operations that may complete, restart or drop themselves inside one of their own calls: such a
// call begins with `auto self = HoldSelf();`. They are made by `Make`.
class SelfHolding : public Trackable, public std::enable_shared_from_this<SelfHolding> {
public:
    virtual ~SelfHolding() = default;

protected:
    // What a derived class does at construction and needs its virtual functions for.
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
