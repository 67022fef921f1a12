#pragma once

#include "engine/core/Lifetime.h"

#include <concepts>
#include <memory>
#include <optional>
#include <string>
#include <typeindex>
#include <vector>

namespace Common {

class ManagerBundle;

using ManagerTypes = std::vector<std::type_index>;

// A service of the block-programming component. `AppManagers` makes one of each class, initialises it after those that
// it needs, and tears all of them down in the reverse order. A manager is a component or another `Engine::Trackable`.
class IManager {
public:
    virtual ~IManager() = default;

    // The bundle holds exactly the managers that are named below; there is none when no list is.
    virtual void Initialize(const ManagerBundle* managers) = 0;
    virtual void TearDown() {}

    //     return DependsOn<InteractionLocker, CameraManager>();
    virtual std::optional<ManagerTypes> DependencyTypes() const { return std::nullopt; }
};

template <std::derived_from<IManager>... Managers>
ManagerTypes DependsOn() {
    return {typeid(Managers)...};
}

using ManagerList = std::vector<Engine::Ref<IManager>>;

// Managers by their exact class.
class ManagerBundle {
public:
    using Entries = std::vector<std::pair<std::type_index, Engine::Ref<IManager>>>;

    // Fails when a class is there twice.
    explicit ManagerBundle(Entries newManagers);

    // None, and an error in the log, when the bundle has no such manager.
    template <std::derived_from<IManager> T>
    T* GetManager() const {
        return dynamic_cast<T*>(Find(typeid(T)));
    }

    // `T` may be an interface.
    template <class T>
    std::vector<T*> GetManagersOfType() const {
        std::vector<T*> found;
        for (auto& [type, manager] : managers)
            if (auto match = dynamic_cast<T*>(manager.Get()))
                found.push_back(match);
        return found;
    }

private:
    IManager* Find(std::type_index type) const;

    Entries managers;
};

// A class as logs show it: Programming.CameraManager.
std::string FullName(std::type_index type);

} // namespace Common
