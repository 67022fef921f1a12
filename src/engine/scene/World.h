#pragma once

#include "Object.h"

namespace Engine {

class FrameLoop;

// The tree of the app's objects. Its top-level objects are scenes. One of them, `Persistent`, is never closed.
class World : public Trackable {
public:
    explicit World(FrameLoop& loop);
    ~World();
    World(const World&) = delete;

    static World& Current();
    static bool Exists();

    Object& Persistent() { return *persistent; }
    // The current scene. Add new objects to it if they have no other parent. To close a scene, destroy its object.
    Object& Scene();
    Object& OpenScene(std::string name);
    // Adds a scene next to the current one, which stays the current one.
    Object& AddScene(std::string name) { return top.AddChild(std::move(name)); }
    // Closes all scenes except `Persistent`. Call this when the app ends, between frames. Everything that the last
    // callbacks of the scenes use must exist until it returns.
    void CloseScenes();

    template <class T>
    T* Find(Inactive inactive = Inactive::Skip) const {
        return top.FindInChildren<T>(inactive);
    }
    template <class T>
    std::vector<T*> FindAll(Inactive inactive = Inactive::Skip) const {
        return top.FindAllInChildren<T>(inactive);
    }

    void NotifyFocus(bool focused);
    void NotifyPause(bool paused);
    // Returns whether the app has the focus and is not paused.
    bool IsInUse() const { return hasFocus && !isPaused; }
    void NotifyQuit();

private:
    friend class Component;
    friend class Object;

    std::string NameOwner(const void* field) const;
    void Register(Component& component);
    void Bury(std::unique_ptr<Object> object) { buriedObjects.push_back(std::move(object)); }
    void Bury(std::unique_ptr<Component> component) { buriedComponents.push_back(std::move(component)); }
    // Call this when `place` is freed. Its destroyed children and components may be freed later, so this function sets
    // their pointers to `place` to null.
    void Forget(const Object& place);
    void Update();
    void LateUpdate();
    void CleanUp();
    template <class Call>
    void Tell(const char* what, Call call);

    FrameLoop& loop;
    bool hasFocus = true, isPaused = false;
    Object top{"World"};
    Ref<Object> persistent, scene;
    std::vector<Ref<Component>> toStart, newUpdaters, updaters;
    std::vector<std::unique_ptr<Object>> buriedObjects;
    std::vector<std::unique_ptr<Component>> buriedComponents;
    std::vector<Component*> unfinished; // destroyed components whose last callbacks are still due
};

} // namespace Engine
