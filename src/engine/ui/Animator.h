#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

#include <functional>
#include <set>
#include <string>
#include <vector>

namespace Engine {

// A transition to another state. With a `trigger`, it happens once the trigger is set, and resets the trigger. With a
// `flag`, it happens as soon as the flag is on (or off, if `whenOn` is false). With neither, it happens at the end of
// the state.
struct AnimatorStep {
    std::string to;
    std::string trigger{}, flag{};
    bool whenOn = true;
};

struct AnimatorState {
    std::string name;
    float seconds = 0;
    std::function<void(float progress)> show{}; // from 0 to 1
    std::vector<AnimatorStep> steps{};
    bool loops = false;
};

// Plays animations and switches between them, starting with the first state:
//
//     Animator({{"Idle", 0, {}, {{.to = "Joining", .trigger = "Connecting"}}},
//               {"Joining", 0.4f, [plug = Ref(plug)](float progress) { ... }, {{.to = "Joined"}}},
//               {"Joined"}})
class Animator : public Component {
public:
    explicit Animator(std::vector<AnimatorState> newStates) : states(std::move(newStates)) {}

    // Raised with the name of a state each time it has been shown to its end.
    Event<const std::string&> StateEnded;

    const std::string& CurrentState() const { return states[current].name; }
    // Switches to a state immediately, and plays it from its beginning. Throws if there is no such state.
    void Play(std::string_view name);
    // Starts the transition for this trigger. If the current state has no such transition, the trigger stays set until
    // the animator reaches a state with such a transition.
    void SetTrigger(std::string name) { triggers.insert(std::move(name)); }
    void ResetTrigger(const std::string& name) { triggers.erase(name); }
    void SetFlag(const std::string& name, bool on);

    void Started() override { Show(0); }
    void Update() override;

private:
    bool Leads(const AnimatorStep& step, bool ended);
    void Show(float progress) const;

    std::vector<AnimatorState> states;
    std::size_t current = 0;
    float elapsed = 0;
    bool hasEnded = false;
    std::set<std::string> triggers, flags;
};

} // namespace Engine
