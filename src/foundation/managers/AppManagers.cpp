/*
 * Collects the managers, initializes them in dependency order and later tears them down in
 * reverse. `Initialize` starts the log first, so that the managers' messages reach the file, and
 * `Dispose` ends it last. The log file is shared by the whole source file, while the sorted
 * managers belong to the component.
 */
#include "AppManagers.h"

#include "TopologicalSort.h"
#include "engine/core/Guard.h"
#include "engine/scene/World.h"
#include "engine/services/System.h"
#include "foundation/logging/Appenders.h"
#include "foundation/util/PackageInformation.h"
#include "foundation/util/Version.h"

#include <map>

namespace Common {

namespace {

Logger::ILog& log = Logger::LogManager::GetLogger("Modules.Common.Manager.AppManagers");

bool doneInitializing = false;
std::shared_ptr<Logger::FileLogAppender> fileLogAppender;

void CloseLogFile() {
    if (!fileLogAppender)
        return;
    Logger::LogManager::RemoveAppender(fileLogAppender);
    fileLogAppender->CloseLogFile();
    fileLogAppender.reset();
}

void StartLog() {
    auto memoryBefore = Engine::System::Current().MemoryInUse();
    Logger::LogManager::ListenOnEngineMessages();
    if (Engine::IsDebugBuild())
        Logger::LogManager::UseRuntimeLogView();
    // An earlier file must be closed before the new appender is made, because its constructor
    // renames the file of the same name.
    CloseLogFile();
    fileLogAppender = std::make_shared<Logger::FileLogAppender>("qbe");
    Logger::LogManager::AddAppender(fileLogAppender);

    auto version = Logger::LogManager::GetVersion();
    log.Info("Log framework initialized");
    log.Info("Log framework version: ", version ? ToText(*version) : "");
    log.Info("RAM at initialization: ", memoryBefore);
    log.Info("RAM after log framework init: ", Engine::System::Current().MemoryInUse());
    for (auto& package : GetPackageInformation())
        log.Debug("PackageInformation: ", package.displayName, " ", package.version, " ", package.commit);
}

} // namespace

void ManagerFactories::AddTemplate(std::function<Engine::Object&(Engine::Object& parent)> build) {
    // Without a type, the check in `Initialize` never matches, so a template is built even if its
    // managers already exist.
    factories.push_back({std::nullopt, [build = std::move(build)](Engine::Object& parent, Owned&) {
                             auto found = build(parent).FindAllInChildren<IManager>(Engine::Inactive::Include);
                             return ManagerList(found.begin(), found.end());
                         }});
}

bool AppManagers::DoneInitializing() {
    return doneInitializing;
}

void AppManagers::Initialize(ManagerList managers, const ManagerFactories& factories,
                             const LoadComplete& onLoadComplete) {
    StartLog();

    auto append = [&](const auto& more) { managers.insert(managers.end(), more.begin(), more.end()); };
    // `typeid` on the object gives its actual class, not `IManager`.
    auto typeOf = [](const Engine::Ref<IManager>& manager) -> std::type_index {
        auto& target = *manager;
        return typeid(target);
    };
    append(Engine::World::Current().FindAll<IManager>());
    // Each result is appended before the next check, so adding the same class twice still creates
    // one manager.
    for (auto& factory : factories.factories)
        if (std::none_of(managers.begin(), managers.end(), [&](auto& made) { return typeOf(made) == factory.type; }))
            append(factory.make(GetObject(), owned));

    sortedManagers = TopologicalSort(managers);

    std::map<std::type_index, Engine::Ref<IManager>> firstOfClass;
    for (auto& manager : managers)
        firstOfClass.try_emplace(typeOf(manager), manager);
    // Loops over a copy, so the loop stays valid if a manager calls `Dispose`, which empties the
    // member.
    for (auto& manager : ManagerList(sortedManagers)) {
        auto types = manager->DependencyTypes();
        if (!types) {
            manager->Initialize(nullptr);
            continue;
        }
        ManagerBundle::Entries needed;
        for (auto type : *types)
            needed.emplace_back(type, firstOfClass.at(type));
        ManagerBundle bundle(std::move(needed));
        manager->Initialize(&bundle);
    }

    if (onLoadComplete) {
        ManagerBundle::Entries all;
        for (auto& manager : managers)
            all.emplace_back(typeOf(manager), manager);
        onLoadComplete(ManagerBundle(std::move(all)));
    }
    // Set after the callback, so `DoneInitializing` is not yet true while `onLoadComplete` runs
    // after a first start.
    doneInitializing = true;
    log.Info("RAM after initialization: ", Engine::System::Current().MemoryInUse());
}

void AppManagers::Dispose() {
    doneInitializing = false;
    // Emptying the member means that a second `Dispose` tears nothing down again. In reverse
    // order, a manager ends before those it depends on.
    auto managers = std::exchange(sortedManagers, {});
    std::reverse(managers.begin(), managers.end());
    for (auto& manager : managers)
        if (manager)
            manager->TearDown();
    // Appenders are removed after the teardown, so that its messages are still logged.
    Logger::LogManager::RemoveAllAppenders();
    CloseLogFile();
}

} // namespace Common
