#include "Toggle.h"

namespace Engine {

Toggle* ToggleGroup::OnToggle() const {
    for (auto& toggle : toggles)
        if (toggle && toggle->IsOn())
            return toggle.Get();
    return nullptr;
}

void Toggle::SetOn(bool newOn, Notify notify) {
    bool mustStay = on && group && IsRunning() && !group->allowsNone;
    if (on == newOn || mustStay)
        return;
    on = newOn;
    Show();
    Ref<Toggle> self = this;
    if (on)
        SwitchOthersOff(notify);
    // The handlers of the other toggles may have changed this toggle again. Then the old state must not be reported.
    if (notify == Notify::Yes && self && on == newOn)
        Changed(on);
}

void Toggle::SetGroup(ToggleGroup* newGroup) {
    if (group)
        std::erase(group->toggles, Ref<Toggle>(this));
    group = newGroup;
    if (HasObject() && IsRunning())
        Join();
}

void Toggle::SetMark(Graphic* graphic) {
    mark = graphic;
    Show();
}

void Toggle::Enabled() {
    Selectable::Enabled();
    Join();
}

void Toggle::Disabled() {
    if (group)
        std::erase(group->toggles, Ref<Toggle>(this));
}

void Toggle::Show() {
    if (mark)
        mark->SetEnabled(on);
}

void Toggle::Join() {
    if (!group)
        return;
    if (std::ranges::find(group->toggles, this) == group->toggles.end())
        group->toggles.emplace_back(this);
    if (on)
        SwitchOthersOff(Notify::Yes);
}

void Toggle::SwitchOthersOff(Notify notify) {
    if (!group || !IsRunning())
        return;
    for (auto& other : std::vector(group->toggles)) {
        if (!other || other == this || !other->on)
            continue;
        other->on = false;
        other->Show();
        if (notify == Notify::Yes)
            other->Changed(false);
    }
}

} // namespace Engine
