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

    // By default, a toggle of the group only goes off when another toggle is switched on. If `allow` is true, the user
    // can also switch off the toggle that is on, so that no toggle is on.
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

    // Adds the toggle to a group, or removes it from its group if `newGroup` is null. The group ignores the toggle
    // while the toggle is inactive.
    void SetGroup(ToggleGroup* newGroup);
    // Sets the graphic that is only visible while the toggle is on, such as a check mark.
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
