#pragma once

#include "engine/scene/World.h"

namespace Common {

// Returns a component on its own object, which is not destroyed with a scene. The component is created when it is first
// used, or when it was destroyed before.
template <class T>
T& PersistentHost(Engine::Ref<T>& instance, std::string name) {
    if (!instance)
        instance = Engine::World::Current().Persistent().AddChild(std::move(name)).template Add<T>();
    return *instance;
}

} // namespace Common
