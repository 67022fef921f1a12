#pragma once

#include "Component.h"
#include "Rectangle.h"

#include <memory>
#include <span>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

namespace Engine {

enum class Inactive { Skip, Include };

// A named node in the tree of objects (see `World`). Children are drawn and arranged in their order, the last one on
// top. An object outside the world is owned by the code that made it, and its components get no callbacks until it is
// added.
class Object : public Trackable {
public:
    explicit Object(std::string name = {});
    ~Object();
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    const std::string& Name() const { return name; }
    void SetName(std::string newName) { name = std::move(newName); }
    // Returns the names from the scene down to this object: First/Rows/Row.
    std::string Path() const;
    const std::string& Tag() const { return tag; }
    void SetTag(std::string newTag) { tag = std::move(newTag); }
    // A camera only shows objects on certain layers. A child that is added gets its parent's layer, unless the child
    // has a layer of its own.
    int Layer() const { return layer; }
    void SetLayer(int newLayer);

    Rectangle& Rect() { return rectangle; }
    const Rectangle& Rect() const { return rectangle; }

    // `IsActiveSelf` is the object's own flag. `IsActive` is true if this flag is set, all parents are active, and the
    // object is part of the world.
    bool IsActiveSelf() const { return activeSelf; }
    bool IsActive() const { return active; }
    void SetActive(bool activate);

    Object* Parent() const { return parent; }
    std::size_t ChildCount() const { return children.size(); }
    Object& Child(std::size_t index) const { return *children.at(index); }
    std::span<const std::unique_ptr<Object>> Children() const { return children; }
    Object* FindChild(std::string_view childName) const;
    bool IsBelow(const Object& other) const; // also true for the object itself

    Object& AddChild(std::string childName);
    Object& AddChild(std::unique_ptr<Object> child);
    enum class Keep { World, Local };
    void SetParent(Object& newParent, Keep keep);

    std::size_t SiblingIndex() const;
    void SetSiblingIndex(std::size_t index);
    void SetAsFirstSibling() { SetSiblingIndex(0); }
    void SetAsLastSibling() { SetSiblingIndex(static_cast<std::size_t>(-1)); }

    template <class T, class... Args>
    T& Add(Args&&... args) {
        return Add(std::make_unique<T>(std::forward<Args>(args)...));
    }
    template <class T>
    T& Add(std::unique_ptr<T> component) {
        T& added = *component;
        Attach(std::move(component), Component::TypeOf<T>());
        return added;
    }
    std::span<const std::unique_ptr<Component>> Components() const { return components; }

    // The following functions find components of type `T`, which may be an interface. `FindInChildren` and
    // `FindAllInChildren` begin with the object itself and search depth first.

    template <class T>
    T* Find() const {
        for (auto& component : components)
            if (T* found = dynamic_cast<T*>(component.get()))
                return found;
        return nullptr;
    }
    // Like `Find`, but throws if there is no such component.
    template <class T>
    T& Get() const {
        if (T* found = Find<T>())
            return *found;
        throw MissingReference(typeid(T), " at " + Path());
    }
    template <class T>
    T* FindInChildren(Inactive inactive = Inactive::Skip) const {
        if (inactive == Inactive::Skip && !activeSelf)
            return nullptr;
        if (T* found = Find<T>())
            return found;
        for (auto& child : children)
            if (T* found = child->FindInChildren<T>(inactive))
                return found;
        return nullptr;
    }
    template <class T>
    std::vector<T*> FindAllInChildren(Inactive inactive = Inactive::Skip) const {
        std::vector<T*> found;
        CollectBelow(found, inactive);
        return found;
    }
    template <class T>
    T* FindInParents() const {
        for (auto object = this; object; object = object->parent)
            if (T* found = object->Find<T>())
                return found;
        return nullptr;
    }

    // Returns a copy of the object and everything below it. The copy is not part of the world yet. References between
    // the copied objects and components lead to the copies, not to the originals.
    std::unique_ptr<Object> Copy() const;
    // Adds a copy as the last child of `newParent`.
    Object& CopyTo(Object& newParent) const;

    // Makes all references (`Ref`) to the object null immediately. The object is freed at the end of the frame, after
    // its last callbacks. An object without a parent is freed by its owner.
    void Destroy();

    // Marks this object and its parents as changed, so that their canvas is drawn again. The canvas clears the marks
    // with `TakeChanged`.
    void MarkChanged();
    bool TakeChanged() { return std::exchange(changed, false); }
    // Set for an object that is drawn separately from its parent. Its changes then do not mark the parent.
    void SetDrawnApart(bool apart) { drawnApart = apart; }

private:
    friend class Component;
    friend class Rectangle;
    friend class World;

    using Copies = std::unordered_map<const void*, const Trackable*>;

    void Attach(std::unique_ptr<Component> component, const ComponentType& type);
    void TellChildrenChanged();
    std::unique_ptr<Component> Remove(Component& component);
    std::unique_ptr<Object> Take(Object& child);
    bool IsOfWorld() const;
    std::unique_ptr<Object> CopyTree(Copies& copies) const;
    // Updates `active` after the object's own flag or the parent's state has changed, and notifies the components of
    // the whole subtree.
    void UpdateActive();
    void SetTreeActive(bool activate, std::vector<Component*>& affected);
    void MarkTreeGone();
    template <class T>
    void CollectBelow(std::vector<T*>& found, Inactive inactive) const {
        if (inactive == Inactive::Skip && !activeSelf)
            return;
        for (auto& component : components)
            if (T* match = dynamic_cast<T*>(component.get()))
                found.push_back(match);
        for (auto& child : children)
            child->CollectBelow(found, inactive);
    }

    std::string name, tag;
    int layer = 0;
    bool activeSelf = true, active = false, isWorld = false, changed = true, drawnApart = false;
    // Whether the object was part of the world before the last `SetParent`. If so, its components get their last
    // callbacks even if the new parent is outside the world.
    bool fromWorld = false;
    bool hasBuried = false; // whether destroyed children or components may still wait to be freed
    Object* parent = nullptr;
    Rectangle rectangle{*this};
    std::vector<std::unique_ptr<Component>> components;
    std::vector<std::unique_ptr<Object>> children;
};

} // namespace Engine
