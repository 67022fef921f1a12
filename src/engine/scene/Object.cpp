/*
 * Keeps the tree of objects consistent while it is built, rearranged, copied, switched on and off,
 * and destroyed. Parents own their children, and the plain `parent` pointer leads back up. A
 * change to the tree first updates links, layers and change marks, and only then lets callbacks
 * run, because these may change the tree again. Destroyed objects are marked as gone at once but
 * handed to the world, which frees them later.
 */
#include "Object.h"

#include "World.h"
#include "engine/core/Guard.h"

namespace Engine {

Object::Object(std::string newName) : name(std::move(newName)) {}

Object::~Object() {
    MarkGone();
    // Uses a loop, because the destructors of children and components may add new ones to this object.
    while (!children.empty() || !components.empty()) {
        // Empties the member list before the loop, so that a child added meanwhile lands in a
        // fresh list and is handled by the next round.
        for (auto& child : std::exchange(children, {})) {
            child->parent = nullptr;
            // A child that came from the world still has to get its last callbacks, so it is
            // passed on instead of being freed here.
            if (child->fromWorld && World::Exists()) {
                child->MarkTreeGone();
                World::Current().Bury(std::move(child));
            }
        }
        for (auto& component : std::exchange(components, {}))
            component->MarkGone();
    }
    if (hasBuried && World::Exists())
        World::Current().Forget(*this);
}

std::string Object::Path() const {
    // The world's own object is left out, so an object directly below it returns just its name.
    return parent && !parent->isWorld ? parent->Path() + '/' + name : name;
}

void Object::SetLayer(int newLayer) {
    layer = newLayer;
    MarkChanged();
}

void Object::SetActive(bool activate) {
    if (activeSelf == activate)
        return;
    activeSelf = activate;
    // Marks the parent, not this object. If this object is drawn apart, `MarkChanged` would stop
    // here and never reach the canvas on which it appears or vanishes.
    if (parent)
        parent->MarkChanged();
    UpdateActive();
    if (parent)
        parent->TellChildrenChanged();
}

Object* Object::FindChild(std::string_view childName) const {
    for (auto& child : children)
        if (child->name == childName)
            return child.get();
    return nullptr;
}

bool Object::IsBelow(const Object& other) const {
    for (auto object = this; object; object = object->parent)
        if (object == &other)
            return true;
    return false;
}

// Moves an object and everything below it to the layer of its new parent (`to`). An object that was not on the old
// parent's layer (`from`) has a layer of its own, so it keeps that layer, and so does everything below it.
static void FollowLayer(Object& object, int from, int to) {
    // For example, from layer 0 to 5: a child on 0 moves to 5, but a child on 3 stays, and a
    // grandchild on 0 below it stays as well.
    if (from == to || object.Layer() != from)
        return;
    object.SetLayer(to);
    for (auto& child : object.Children())
        FollowLayer(*child, from, to);
}

Object& Object::AddChild(std::string childName) {
    return AddChild(std::make_unique<Object>(std::move(childName)));
}

Object& Object::AddChild(std::unique_ptr<Object> child) {
    Object& added = *child;
    // `IsBelow` is also true for the object itself, so this rules out both a cycle and an object
    // that is its own child.
    if (IsBelow(added))
        throw std::logic_error("An object cannot be placed below itself.");
    if (added.IsGone())
        throw std::logic_error("What was destroyed cannot be placed.");
    added.parent = this;
    children.push_back(std::move(child));
    // Sets the mark directly and calls `MarkChanged` on the parent. A new object is marked from
    // the start, so calling it on `added` would stop there and leave the parents unmarked.
    added.changed = true;
    MarkChanged();
    // Layer 0, the default, counts as having no layer of its own.
    FollowLayer(added, 0, layer);
    added.rectangle.UpdateSize();
    // `UpdateSize` does this only if the size differs, but the position depends on the new parent
    // in any case.
    added.rectangle.Moved();
    added.UpdateActive();
    TellChildrenChanged();
    return added;
}

void Object::SetParent(Object& newParent, Keep keep) {
    if (!parent)
        throw std::logic_error("An object without a parent is placed by whoever owns it.");
    if (newParent.IsBelow(*this))
        throw std::logic_error("An object cannot be placed below itself.");
    if (parent == &newParent || IsGone())
        return;
    // Nothing may be attached to a destroyed parent, so the object shares its fate.
    if (newParent.IsGone()) {
        Destroy();
        return;
    }

    // Must be read before the move, because they are calculated from the old parents.
    Vector3 position = rectangle.WorldPosition(), angles = rectangle.WorldEulerAngles();
    Vector2 scale = rectangle.WorldScale();

    Ref<Object> from = parent, to = newParent;
    FollowLayer(*this, parent->layer, newParent.layer);
    // Has to be asked while `parent` is still the old one. It stays true over several moves
    // outside the world, because `IsOfWorld` also looks at `fromWorld`.
    fromWorld = IsOfWorld();
    // `Take` finds the object through its `parent`, so that pointer may only change afterwards.
    newParent.children.push_back(parent->Take(*this));
    parent = &newParent;
    changed = true;
    newParent.MarkChanged();
    rectangle.Moved();
    if (keep == Keep::World) {
        Vector2 outer = newParent.rectangle.WorldScale();
        // A world scale of 2 below a parent with 4 needs a local scale of 0.5. Below a parent
        // scaled to 0 no value fits, so 0 avoids the division.
        auto ratio = [](float own, float around) { return around == 0 ? 0 : own / around; };
        rectangle.SetLocalScale({ratio(scale.x, outer.x), ratio(scale.y, outer.y), rectangle.LocalScale().z});
        rectangle.SetWorldEulerAngles(angles);
        rectangle.SetWorldPosition(position);
    }
    // The following calls run callbacks, which may destroy the old or the new parent. So `from` and `to` are checked
    // before they are used.
    rectangle.UpdateSize();
    UpdateActive();
    if (from)
        from->TellChildrenChanged();
    if (to)
        to->TellChildrenChanged();
}

std::size_t Object::SiblingIndex() const {
    if (!parent)
        return 0;
    auto isThis = [this](auto& child) { return child.get() == this; };
    return static_cast<std::size_t>(std::find_if(parent->children.begin(), parent->children.end(), isThis) -
                                    parent->children.begin());
}

void Object::SetSiblingIndex(std::size_t index) {
    if (!parent || IsGone())
        return;
    auto& siblings = parent->children;
    // Larger numbers mean the last place. `SetAsLastSibling` relies on this.
    index = std::min(index, siblings.size() - 1);
    std::size_t now = SiblingIndex();
    if (now == index)
        return;
    auto begin = siblings.begin();
    // Shifts only the siblings between the two places. In A B C D, moving A to index 2 gives B C A
    // D, and moving D to index 1 gives A D B C.
    if (now < index)
        std::rotate(begin + now, begin + now + 1, begin + index + 1);
    else
        std::rotate(begin + index, begin + now, begin + now + 1);
    changed = true;
    parent->MarkChanged();
    parent->TellChildrenChanged();
}

std::unique_ptr<Object> Object::Copy() const {
    AnyRef::CopyScope scope;
    Copies copies;
    auto copy = CopyTree(copies);
    // Waits until the whole tree is copied, because a reference may lead to something that is
    // copied later than its holder. Targets outside the tree are not in the map and give null.
    scope.Redirect([&](const void* original) {
        auto found = copies.find(original);
        return found == copies.end() ? nullptr : found->second;
    });
    return copy;
}

Object& Object::CopyTo(Object& newParent) const {
    return newParent.AddChild(Copy());
}

std::unique_ptr<Object> Object::CopyTree(Copies& copies) const {
    auto copy = std::make_unique<Object>(name);
    copy->tag = tag;
    copy->layer = layer;
    copy->activeSelf = activeSelf;
    copy->rectangle.CopyFrom(rectangle);
    // Converts to `Trackable` first, so that objects and components are both stored under the
    // address of the same base class.
    copies[static_cast<const Trackable*>(this)] = copy.get();
    for (auto& component : components) {
        auto twin = component->type->copy(*component);
        copies[static_cast<const Trackable*>(component.get())] = twin.get();
        // The copy is not active, so `Attach` runs no callbacks.
        copy->Attach(std::move(twin), *component->type);
    }
    for (auto& child : children)
        copy->AddChild(child->CopyTree(copies));
    return copy;
}

void Object::Destroy() {
    if (IsGone())
        return;
    if (!parent) {
        // An object without a parent is freed by its owner. So it is only marked as gone here, and its children are
        // destroyed.
        MarkGone();
        while (!children.empty())
            children.back()->Destroy();
        return;
    }
    MarkTreeGone();
    parent->hasBuried = true;
    // The object outlives this step, in `self` or in the world, so `parent` can still be used
    // below.
    auto self = parent->Take(*this);
    if (World::Exists())
        World::Current().Bury(std::move(self));
    parent->TellChildrenChanged();
    // Comes last, because destroying the local variables of routines may run other code.
    Component::FreeRoutines();
}

void Object::MarkChanged() {
    // Stops at a marked object, because its parents are marked already.
    for (auto object = this; object && !object->changed; object = object->parent) {
        object->changed = true;
        if (object->drawnApart)
            return;
    }
}

void Object::Attach(std::unique_ptr<Component> component, const ComponentType& type) {
    Component& added = *component;
    component->object = this;
    component->type = &type;
    components.push_back(std::move(component));
    MarkChanged();
    // On an inactive object the component waits: `UpdateActive` creates and enables it later.
    if (!active)
        return;
    added.Create();
    added.UpdateRunning();
}

void Object::TellChildrenChanged() {
    // Callbacks may add or remove components, which would disturb a loop over `components`, so
    // they run from a separate list.
    std::vector<Component*> listeners;
    for (auto& component : components)
        if (component->type->arranges && component->running)
            listeners.push_back(component.get());
    for (auto component : listeners)
        if (!component->IsGone())
            Guard("a callback about children", [&] { component->ChildrenChanged(); });
}

std::unique_ptr<Component> Object::Remove(Component& component) {
    // The component must belong to this object, because the place found is used directly.
    auto place = std::find_if(components.begin(), components.end(), [&](auto& own) { return own.get() == &component; });
    auto removed = std::move(*place);
    components.erase(place);
    return removed;
}

std::unique_ptr<Object> Object::Take(Object& child) {
    // The child's `parent` must still be this object, because `SiblingIndex` searches there. The
    // caller sets the new parent.
    auto place = children.begin() + static_cast<std::ptrdiff_t>(child.SiblingIndex());
    auto taken = std::move(*place);
    children.erase(place);
    MarkChanged();
    return taken;
}

bool Object::IsOfWorld() const {
    for (auto object = this; object; object = object->parent)
        if (object->isWorld || object->fromWorld)
            return true;
    return false;
}

void Object::UpdateActive() {
    // The world's object is the only one that can be active without a parent, so activity always
    // starts there and a tree outside the world stays inactive.
    bool activate = activeSelf && (isWorld || (parent && parent->active));
    if (activate == active || IsGone())
        return;

    std::vector<Component*> affected;
    // Sets the flags of the whole subtree before the first callback, so that no callback sees a
    // half-switched tree.
    SetTreeActive(activate, affected);
    if (!activate)
        Component::FreeRoutines();
    // A callback may change the tree again, so each component checks its current state.
    if (activate)
        for (auto component : affected)
            if (!component->IsGone() && component->object->active)
                component->Create();
    // A separate loop, so that `Create` has run for the whole subtree before the first component
    // is enabled.
    for (auto component : affected)
        component->UpdateRunning();
}

void Object::SetTreeActive(bool activate, std::vector<Component*>& affected) {
    active = activate;
    for (auto& component : components) {
        affected.push_back(component.get());
        if (!activate)
            component->EndRoutines();
    }
    // A child that is switched off itself is inactive either way, and so is everything below it.
    for (auto& child : children)
        if (child->activeSelf && child->active != activate)
            child->SetTreeActive(activate, affected);
}

void Object::MarkTreeGone() {
    MarkGone();
    // Clearing `fromWorld` keeps the destructor from burying a child a second time when its buried
    // parent is freed.
    active = fromWorld = false;
    for (auto& component : components)
        component->MarkDestroyed();
    for (auto& child : children)
        child->MarkTreeGone();
}

} // namespace Engine
