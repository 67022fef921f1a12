/*
 * Runs a state machine in which one state at a time is shown. `Update` advances the time, shows
 * the progress, raises `StateEnded` and then follows at most one step through `Play`, which starts
 * the new state at 0. Triggers and flags outlast a change of state.
 */
#include "Animator.h"

#include "engine/core/Clock.h"

#include <algorithm>
#include <stdexcept>

namespace Engine {

void Animator::Play(std::string_view name) {
    auto found = std::ranges::find(states, name, &AnimatorState::name);
    if (found == states.end())
        throw std::invalid_argument("This animator has no state \"" + std::string(name) + "\".");
    current = static_cast<std::size_t>(found - states.begin());
    elapsed = 0;
    hasEnded = false;
    Show(0);
}

void Animator::SetFlag(const std::string& name, bool on) {
    if (on)
        flags.insert(name);
    else
        flags.erase(name);
}

bool Animator::Leads(const AnimatorStep& step, bool ended) {
    // Erasing also tells whether the trigger was set. A step with a trigger ignores its flag.
    if (!step.trigger.empty())
        return triggers.erase(step.trigger) > 0;
    return step.flag.empty() ? ended : flags.contains(step.flag) == step.whenOn;
}

void Animator::Show(float progress) const {
    if (auto& show = states[current].show)
        show(progress);
}

void Animator::Update() {
    if (hasEnded && states[current].steps.empty())
        return;
    auto& state = states[current];
    // The minimum keeps the divisions below valid for states of 0 seconds.
    float length = std::max(state.seconds, 1e-6f);
    bool wasShown = hasEnded;
    elapsed += Time().DeltaTime();
    bool ends = !hasEnded && elapsed >= length;
    // A loop of 1 second at 1.1 goes on at 0.1, and `hasEnded` stays false.
    if (ends && state.loops)
        elapsed = std::fmod(elapsed, length);
    else if (ends)
        hasEnded = true;
    if (!wasShown)
        Show(std::min(elapsed / length, 1.0f));
    if (ends)
        StateEnded(state.name);
    // A handler of `StateEnded` may have chosen another state. The steps of the old state then no longer matter.
    if (&state != &states[current])
        return;
    // The first step that leads wins, and triggers of later steps stay set. `ends` is needed for
    // loops.
    auto next = std::ranges::find_if(state.steps, [&](auto& step) { return Leads(step, ends || hasEnded); });
    if (next != state.steps.end())
        Play(next->to);
}

} // namespace Engine
