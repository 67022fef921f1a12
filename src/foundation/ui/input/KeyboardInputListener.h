#pragma once

#include "engine/core/Lifetime.h"
#include "engine/services/Input.h"

#include <functional>
#include <memory>
#include <vector>

namespace Common {

enum class KeyEventType {
    OnKeyDown,
    OnKey, // in every frame in which the key is held
    OnKeyUp,
};

// A callback for a key event. It is removed when its owner is destroyed.
struct KeyEventJob {
    Engine::Ref<const Engine::Trackable> Owner;
    KeyEventType EventType;
    std::vector<Engine::Key> KeyCode; // the job runs for any of these keys
    std::function<void()> OnEvent;
    bool IsActive = true;
    bool IsUsed = false; // has already run in this frame, and must not run twice
};

// Runs jobs on key events. Jobs for the same key run in the order in which they were added.
class KeyboardInputListener : public Engine::Trackable {
public:
    using Jobs = std::vector<std::shared_ptr<KeyEventJob>>;
    using Owner = Engine::Ref<const Engine::Trackable>;

    // Adds the jobs, except those that have already been added.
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

    // Enable or disable all jobs of an owner, without removing them.
    void StartListening(const Engine::Trackable& owner) { SetActive(owner, true); }
    void StopListening(const Engine::Trackable& owner) { SetActive(owner, false); }

    // Enables or disables the listener for all owners. Key events are lost while the listener is disabled.
    void OnListeningStatusChanged(bool isEnabled) { isListening = isEnabled; }

    // Runs the jobs for the key events of the current frame. Must be called once per frame.
    void CheckKeys();

private:
    void AddJob(KeyEventType type, Owner owner, std::function<void()> onEvent, std::vector<Engine::Key> keys);
    void SetActive(const Engine::Trackable& owner, bool active);
    void Run(KeyEventType type, Engine::Key key);

    bool isListening = true;
    Jobs jobs;
};

} // namespace Common
