#include "World.h"

#include "engine/core/FrameLoop.h"
#include "engine/core/Guard.h"

namespace Engine {

namespace {
World* current = nullptr;
}

World::World(FrameLoop& newLoop) : loop(newLoop) {
    if (current)
        throw std::logic_error("A world exists already.");
    current = this;
    top.isWorld = true;
    top.UpdateActive();
    persistent = top.AddChild("Persistent");
    MissingReference::nameOwner = [](const void* field) { return current->NameOwner(field); };
    loop.Update.Add(this, &World::Update);
    loop.LateUpdate.Add(this, &World::LateUpdate);
    loop.CleanUp.Add(this, &World::CleanUp);
}

World::~World() {
    CloseScenes();
    // Deactivates the whole tree, so that objects that the last callbacks create do not become active.
    top.SetActive(false);
    while (top.ChildCount() > 0)
        top.Child(top.ChildCount() - 1).Destroy();
    CleanUp();
    MissingReference::nameOwner = nullptr;
    current = nullptr;
}

World& World::Current() {
    if (!current)
        throw std::logic_error("There is no world.");
    return *current;
}

bool World::Exists() {
    return current;
}

Object& World::Scene() {
    return scene && !scene->IsGone() ? *scene : OpenScene("Scene");
}

Object& World::OpenScene(std::string name) {
    scene = top.AddChild(std::move(name));
    return *scene;
}

void World::CloseScenes() {
    for (auto i = top.ChildCount(); i-- > 0;)
        if (i < top.ChildCount() && persistent != &top.Child(i))
            top.Child(i).Destroy();
    CleanUp();
}

void World::NotifyFocus(bool focused) {
    hasFocus = focused;
    Tell("a focus callback", [=](Component& component) { component.FocusChanged(focused); });
}

void World::NotifyPause(bool paused) {
    isPaused = paused;
    Tell("a pause callback", [=](Component& component) { component.PauseChanged(paused); });
}

void World::NotifyQuit() {
    Tell("a quit callback", [](Component& component) { component.Quitting(); });
}

template <class Call>
void World::Tell(const char* what, Call call) {
    std::vector<Ref<Component>> listeners;
    for (auto component : FindAll<Component>())
        listeners.emplace_back(component);
    for (auto& listener : listeners)
        if (listener && listener->running)
            Guard(what, [&] { call(*listener); });
}

std::string World::NameOwner(const void* field) const {
    auto components = FindAll<Component>(Inactive::Include);
    for (auto& object : buriedObjects)
        for (auto component : object->FindAllInChildren<Component>(Inactive::Include))
            components.push_back(component);
    for (auto& component : buriedComponents)
        components.push_back(component.get());
    for (auto component : components) {
        auto begin = static_cast<const std::byte*>(dynamic_cast<const void*>(component));
        if (field >= begin && field < begin + component->type->size)
            return " for " + component->Describe();
    }
    return "";
}

void World::Register(Component& component) {
    if (component.type->updates || component.type->updatesLate)
        newUpdaters.emplace_back(component);
}

void World::Update() {
    std::vector<Ref<Component>> starting;
    starting.swap(toStart);
    for (auto& component : starting)
        if (component && component->running && !component->started) {
            component->started = true;
            Guard("a start callback", [&] { component->Started(); });
        }

    std::erase_if(updaters, [](auto& component) { return !component; });
    for (auto& component : newUpdaters) {
        if (!component)
            continue;
        auto later = [](int order, auto& other) { return order < other->type->updateOrder; };
        updaters.insert(std::upper_bound(updaters.begin(), updaters.end(), component->type->updateOrder, later),
                        component);
    }
    newUpdaters.clear();

    for (auto& component : updaters)
        if (component && component->running && component->started && component->type->updates)
            Guard("an update", [&] { component->Update(); });
}

void World::LateUpdate() {
    for (auto& component : updaters)
        if (component && component->running && component->started && component->type->updatesLate)
            Guard("a late update", [&] { component->LateUpdate(); });
}

void World::CleanUp() {
    while (!buriedObjects.empty() || !buriedComponents.empty()) {
        // Runs all last callbacks before anything is freed. They may destroy more objects, or add something to
        // destroyed objects, so this repeats until no callbacks are left.
        do {
            for (auto component : std::exchange(unfinished, {}))
                component->Finish();
            for (auto& object : buriedObjects)
                object->MarkTreeGone();
        } while (!unfinished.empty());

        auto objects = std::exchange(buriedObjects, {});
        auto components = std::exchange(buriedComponents, {});
        for (auto& object : objects)
            object->parent = nullptr;
    }
}

void World::Forget(const Object& place) {
    for (auto& object : buriedObjects)
        if (object->parent == &place)
            object->parent = nullptr;
    for (auto& component : buriedComponents)
        if (component->object == &place)
            component->object = nullptr;
}

} // namespace Engine
