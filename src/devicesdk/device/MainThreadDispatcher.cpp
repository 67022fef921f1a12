/*
 * Collects actions from any thread in a shared queue and runs them in `Update`.
 */
#include "MainThreadDispatcher.h"

#include "engine/scene/World.h"
#include "foundation/logging/Log.h"

#include <mutex>
#include <utility>
#include <vector>

namespace Voxa {

namespace {

Logger::ILog& log = Logger::LogManager::GetLogger("Voxa.MainThreadDispatcher");

std::mutex queueLock;
std::vector<std::function<void()>> queue;

std::vector<std::function<void()>> TakeQueue() {
    std::lock_guard lock(queueLock);
    // The lock covers only the exchange, so actions run without it and may call `Enqueue`
    // themselves without a deadlock.
    return std::exchange(queue, {});
}

} // namespace

void MainThreadDispatcher::Initialize() {
    // Remembers the component, so that repeated calls do not add a second one while it exists.
    static Engine::Ref<MainThreadDispatcher> instance;
    if (!instance)
        instance =
            Engine::World::Current().Persistent().AddChild("HUBKIT MainThreadDispatcher").Add<MainThreadDispatcher>();
}

void MainThreadDispatcher::Enqueue(std::function<void()> action) {
    std::lock_guard lock(queueLock);
    queue.push_back(std::move(action));
}

void MainThreadDispatcher::Update() {
    for (auto& action : TakeQueue())
        try {
            // An exception is caught for each action, so the ones after it still run.
            action();
        } catch (...) {
            log.LogMessage("A queued action failed", std::current_exception(), Logger::LogLevel::ERROR);
        }
}

void MainThreadDispatcher::Destroyed() {
    // Drops actions that have not run yet, because the queue is static and would outlive the
    // component.
    TakeQueue();
}

} // namespace Voxa
