#pragma once

#include "engine/scene/World.h"

namespace Common {

// Returns the component `instance`. If it does not exist, it is created on a new object, which remains when the scene
// changes.
template <class T>
T& PersistentHost(Engine::Ref<T>& instance, std::string name) {
    if (!instance)
        instance = Engine::World::Current().Persistent().AddChild(std::move(name)).template Add<T>();
    return *instance;
}

} // namespace Common
