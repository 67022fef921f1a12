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

// A manager is an object of QBE, the block-programming part of the app, that exists only once. `AppManagers`
// initializes each manager after those that it depends on, and tears them down in reverse order. A manager must derive
// from `Engine::Trackable`, as every `Engine::Component` does.
class IManager {
public:
    virtual ~IManager() = default;

    // `managers` contains the managers that `DependencyTypes` lists. Without such a list, `managers` is null.
    virtual void Initialize(const ManagerBundle* managers) = 0;
    virtual void TearDown() {}

    // Returns the classes of the managers that this one depends on:
    //
    //     return DependsOn<InteractionLocker, CameraManager>();
    virtual std::optional<ManagerTypes> DependencyTypes() const { return std::nullopt; }
};

template <std::derived_from<IManager>... Managers>
ManagerTypes DependsOn() {
    return {typeid(Managers)...};
}

using ManagerList = std::vector<Engine::Ref<IManager>>;

// A collection of managers, which are found by their exact class.
class ManagerBundle {
public:
    using Entries = std::vector<std::pair<std::type_index, Engine::Ref<IManager>>>;

    // Throws if two managers have the same class.
    explicit ManagerBundle(Entries newManagers);

    // Returns the manager of class `T`. If the bundle has no such manager, the function logs an error and returns null.
    template <std::derived_from<IManager> T>
    T* GetManager() const {
        return dynamic_cast<T*>(Find(typeid(T)));
    }

    // Returns all managers of class `T` or a class derived from `T`.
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

// Returns the name of a class as it appears in logs, such as "Programming.CameraManager".
std::string FullName(std::type_index type);

} // namespace Common
