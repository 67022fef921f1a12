#pragma once

#include "IManager.h"

#include "engine/scene/Object.h"

#include <functional>

namespace Common {

// Creates managers, in the order in which their classes or templates were added.
class ManagerFactories {
public:
    using Owned = std::vector<std::shared_ptr<IManager>>;

    // Adds a manager class. One manager of this class is created, unless one exists already. A manager that is an
    // `Engine::Component` gets its own object in the scene.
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

    // Adds a function that builds an object tree with one or more managers below `parent`.
    void AddTemplate(std::function<Engine::Object&(Engine::Object& parent)> build);

private:
    friend class AppManagers;
    struct Factory {
        std::optional<std::type_index> type;
        std::function<ManagerList(Engine::Object& parent, Owned& owned)> make;
    };
    std::vector<Factory> factories;
};

// Starts and ends all managers of QBE, the block-programming part of the app, and writes the log file of QBE.
class AppManagers : public Engine::Component {
public:
    using LoadComplete = std::function<void(const ManagerBundle& allManagers)>;

    static bool DoneInitializing();

    // Initializes the given managers, those in the scene, and those that the factories create.
    void Initialize(ManagerList managers, const ManagerFactories& factories, const LoadComplete& onLoadComplete = {});
    void Dispose();

private:
    ManagerList sortedManagers;
    ManagerFactories::Owned owned;
};

} // namespace Common
