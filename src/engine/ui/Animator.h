#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

#include <functional>
#include <set>
#include <string>
#include <vector>

namespace Engine {

// What leads from one state to another: a trigger, which is used up; a flag that is on, or off; or without either the
// end of the state.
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

// Moves pictures from state to state, beginning with the first one:
//
//     Animator({{"Idle", 0, {}, {{.to = "Joining", .trigger = "Connecting"}}},
//               {"Joining", 0.4f, [plug = Ref(plug)](float progress) { ... }, {{.to = "Joined"}}},
//               {"Joined"}})
class Animator : public Component {
public:
    explicit Animator(std::vector<AnimatorState> newStates) : states(std::move(newStates)) {}

    // The state's name, each time that it has been shown to its end.
    Event<const std::string&> StateEnded;

    const std::string& CurrentState() const { return states[current].name; }
    // At once, from its beginning. Fails for an unknown name.
    void Play(std::string_view name);
    // Waits for a state that it leads on from.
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
