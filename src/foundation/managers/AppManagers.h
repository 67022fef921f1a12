#pragma once

#include "IManager.h"

#include "engine/scene/Object.h"

#include <functional>

namespace Common {

// Makes the managers that nobody placed in the scene, in the order of this list.
class ManagerFactories {
public:
    using Owned = std::vector<std::shared_ptr<IManager>>;

    // One manager of that class, unless there is one already. A component gets an object of its own.
    template <std::derived_from<IManager> T>
    requires std::derived_from<T, Engine::Trackable>
    void Add() {
        factories.push_back({typeid(T), [](Engine::Object& parent, Owned& owned) -> ManagerList {
                                 if constexpr (std::derived_from<T, Engine::Component>) {
                                     return {parent.AddChild(FullName(typeid(T))).template Add<T>()};
                                 } else {
                                     owned.push_back(std::make_shared<T>());
                                     return {*owned.back()};
                                 }
                             }});
    }

    // An object tree with one or more managers, built below the given object.
    void AddTemplate(std::function<Engine::Object&(Engine::Object& parent)> build);

private:
    friend class AppManagers;
    struct Factory {
        std::optional<std::type_index> type;
        std::function<ManagerList(Engine::Object& parent, Owned& owned)> make;
    };
    std::vector<Factory> factories;
};

// Starts and ends all services of the block-programming component, and its log file.
class AppManagers : public Engine::Component {
public:
    using LoadComplete = std::function<void(const ManagerBundle& allManagers)>;

    static bool DoneInitializing();

    // With the given managers, those in the scene, and those that the factories make.
    void Initialize(ManagerList managers, const ManagerFactories& factories, const LoadComplete& onLoadComplete = {});
    void Dispose();

private:
    ManagerList sortedManagers;
    ManagerFactories::Owned owned;
};

} // namespace Common
