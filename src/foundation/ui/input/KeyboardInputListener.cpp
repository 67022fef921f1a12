/*
 * Keeps a list of callbacks and runs those that match the key events of a frame. CheckKeys drops
 * jobs whose owner is gone, clears the marks of the last frame and then calls Run for each event
 * of each active key.
 */
#include "KeyboardInputListener.h"

#include "engine/ui/Keyboard.h"
#include "foundation/util/Collections.h"

namespace Common {

static bool Contains(const auto& list, const auto& item) {
    return std::ranges::find(list, item) != list.end();
}

void KeyboardInputListener::AddKeyEventJobs(const Jobs& newJobs) {
    for (auto& job : newJobs)
        TryAdd(jobs, job);
}

void KeyboardInputListener::AddJob(KeyEventType type, Owner owner, std::function<void()> onEvent,
                                   std::vector<Engine::Key> keys) {
    jobs.push_back(std::make_shared<KeyEventJob>(owner, type, std::move(keys), std::move(onEvent)));
}

void KeyboardInputListener::RemoveJobsFor(const Engine::Trackable& owner) {
    std::erase_if(jobs, [&](auto& job) { return job->Owner == &owner; });
}

void KeyboardInputListener::SetActive(const Engine::Trackable& owner, bool active) {
    for (auto& job : jobs)
        if (job->Owner == &owner)
            job->IsActive = active;
}

void KeyboardInputListener::CheckKeys() {
    if (!isListening)
        return;
    std::erase_if(jobs, [](auto& job) { return !job->Owner; });
    // A job for two keys that both go down in this frame still runs once, since the mark is
    // cleared here and not between keys.
    for (auto& job : jobs)
        job->IsUsed = false;

    auto& keyboard = Engine::Keyboard::Current();
    for (Engine::Key key : keyboard.Active()) {
        if (keyboard.WentDown(key))
            Run(KeyEventType::OnKeyDown, key);
        if (keyboard.IsHeld(key))
            Run(KeyEventType::OnKey, key);
        if (keyboard.WasReleased(key))
            Run(KeyEventType::OnKeyUp, key);
    }
}

void KeyboardInputListener::Run(KeyEventType type, Engine::Key key) {
    // Callbacks may add or remove jobs, which would invalidate a loop over the member itself. The
    // copy also keeps a removed job alive while it runs, and a job added now waits for a later
    // event.
    auto current = jobs;
    for (auto& job : current) {
        if (job->EventType != type || !job->IsActive || job->IsUsed || !Contains(job->KeyCode, key))
            continue;
        // Skips this job if an earlier job has removed it or destroyed its owner.
        if (!job->Owner || !Contains(jobs, job))
            continue;
        job->IsUsed = true;
        job->OnEvent();
    }
}

} // namespace Common
