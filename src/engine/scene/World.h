#pragma once

#include "Object.h"

namespace Engine {

class FrameLoop;

// The tree of everything alive. Its top-level objects are scenes; one of them, `Persistent`, is never closed.
class World : public Trackable {
public:
    explicit World(FrameLoop& loop);
    ~World();
    World(const World&) = delete;

    static World& Current();
    static bool Exists();

    Object& Persistent() { return *persistent; }
    // Where new objects without a parent of their own belong. Closing a scene is destroying its object.
    Object& Scene();
    Object& OpenScene(std::string name);
    // One that is beside the present one: new objects still belong there.
    Object& AddScene(std::string name) { return top.AddChild(std::move(name)); }
    // For the end of the app, between frames: what the scenes' last callbacks need can end after this.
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
    void NotifyQuit();

private:
    friend class Component;
    friend class Object;

    std::string NameOwner(const void* field) const;
    void Register(Component& component);
    void Bury(std::unique_ptr<Object> object) { buriedObjects.push_back(std::move(object)); }
    void Bury(std::unique_ptr<Component> component) { buriedComponents.push_back(std::move(component)); }
    // It is being freed: what was destroyed there has no place any more.
    void Forget(const Object& place);
    void Update();
    void LateUpdate();
    void CleanUp();
    template <class Call>
    void Tell(const char* what, Call call);

    FrameLoop& loop;
    Object top{"World"};
    Ref<Object> persistent, scene;
    std::vector<Ref<Component>> toStart, newUpdaters, updaters;
    std::vector<std::unique_ptr<Object>> buriedObjects;
    std::vector<std::unique_ptr<Component>> buriedComponents;
    std::vector<Component*> unfinished; // their last callbacks are to come
};

} // namespace Engine
