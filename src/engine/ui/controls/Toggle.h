#pragma once

#include "Selectable.h"

namespace Engine {

class Toggle;

// Ensures that at most one of its toggles is on.
class ToggleGroup : public Component {
public:
    ToggleGroup() = default;
    // A copy begins without toggles, because the copied toggles join it themselves.
    ToggleGroup(const ToggleGroup& other) : Component(other), allowsNone(other.allowsNone) {}

    // Whether the toggle that is on can be switched off. Otherwise, it only goes off when another one is switched on.
    void SetAllowsNone(bool allow) { allowsNone = allow; }
    Toggle* OnToggle() const;

private:
    friend class Toggle;

    bool allowsNone = false;
    std::vector<Ref<Toggle>> toggles;
};

// A control that a tap switches on and off.
class Toggle : public Selectable {
public:
    Event<bool> Changed;

    bool IsOn() const { return on; }
    void SetOn(bool newOn, Notify notify = Notify::Yes);

    // The group ignores toggles that are inactive.
    void SetGroup(ToggleGroup* newGroup);
    // A graphic that is only visible while the toggle is on.
    void SetMark(Graphic* graphic);

    void Enabled() override;
    void Disabled() override;

protected:
    void Activate() override { SetOn(!on); }

private:
    void Show();
    void Join();
    void SwitchOthersOff(Notify notify);

    bool on = false;
    Ref<ToggleGroup> group;
    Ref<Graphic> mark;
};

} // namespace Engine
