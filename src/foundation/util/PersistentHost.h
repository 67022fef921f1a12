#pragma once

#include "engine/scene/World.h"

namespace Common {

// A component on an object of its own that outlives the scenes: made at its first use, and anew once it was destroyed.
template <class T>
T& PersistentHost(Engine::Ref<T>& instance, std::string name) {
    if (!instance)
        instance = Engine::World::Current().Persistent().AddChild(std::move(name)).template Add<T>();
    return *instance;
}

} // namespace Common
