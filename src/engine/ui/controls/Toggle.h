#pragma once

#include "Selectable.h"

namespace Engine {

class Toggle;

// Of the toggles that belong to it, only one is on.
class ToggleGroup : public Component {
public:
    ToggleGroup() = default;
    // The toggles of a copy join it themselves.
    ToggleGroup(const ToggleGroup& other) : Component(other), allowsNone(other.allowsNone) {}

    // Whether the one that is on can be switched off. Otherwise only another one takes its place.
    void SetAllowsNone(bool allow) { allowsNone = allow; }
    Toggle* OnToggle() const;

private:
    friend class Toggle;

    bool allowsNone = false;
    std::vector<Ref<Toggle>> toggles;
};

// Something that a tap switches on and off.
class Toggle : public Selectable {
public:
    Event<bool> Changed;

    bool IsOn() const { return on; }
    void SetOn(bool newOn, Notify notify = Notify::Yes);

    // A toggle counts in its group only while it is active.
    void SetGroup(ToggleGroup* newGroup);
    // What is seen only while the toggle is on.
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
