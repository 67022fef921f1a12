#pragma once

#include "engine/core/Lifetime.h"
#include "engine/services/Input.h"

#include <functional>
#include <memory>
#include <vector>

namespace Common {

enum class KeyEventType {
    OnKeyDown, // in this frame
    OnKey,     // held
    OnKeyUp,   // in this frame
};

// What happens on a key, until the owner is gone.
struct KeyEventJob {
    Engine::Ref<const Engine::Trackable> Owner;
    KeyEventType EventType;
    std::vector<Engine::Key> KeyCode; // any of them
    std::function<void()> OnEvent;
    bool IsActive = true;
    bool IsUsed = false; // it ran in this frame, and runs once at most
};

// Runs jobs on key events, those of the same key in the order in which they were added.
class KeyboardInputListener : public Engine::Trackable {
public:
    using Jobs = std::vector<std::shared_ptr<KeyEventJob>>;
    using Owner = Engine::Ref<const Engine::Trackable>;

    // Those that are here already stay as they are.
    void AddKeyEventJobs(const Jobs& newJobs);
    void AddKeyDownJob(Owner owner, std::function<void()> onEvent, std::vector<Engine::Key> keys) {
        AddJob(KeyEventType::OnKeyDown, owner, std::move(onEvent), std::move(keys));
    }
    void AddKeyJob(Owner owner, std::function<void()> onEvent, std::vector<Engine::Key> keys) {
        AddJob(KeyEventType::OnKey, owner, std::move(onEvent), std::move(keys));
    }
    void AddKeyUpJob(Owner owner, std::function<void()> onEvent, std::vector<Engine::Key> keys) {
        AddJob(KeyEventType::OnKeyUp, owner, std::move(onEvent), std::move(keys));
    }
    void RemoveJobsFor(const Engine::Trackable& owner);

    // For the jobs of this owner. They stay here either way.
    void StartListening(const Engine::Trackable& owner) { SetActive(owner, true); }
    void StopListening(const Engine::Trackable& owner) { SetActive(owner, false); }

    // For all. What happens meanwhile is not made up for.
    void OnListeningStatusChanged(bool isEnabled) { isListening = isEnabled; }

    // Once a frame.
    void CheckKeys();

private:
    void AddJob(KeyEventType type, Owner owner, std::function<void()> onEvent, std::vector<Engine::Key> keys);
    void SetActive(const Engine::Trackable& owner, bool active);
    void Run(KeyEventType type, Engine::Key key);

    bool isListening = true;
    Jobs jobs;
};

} // namespace Common
