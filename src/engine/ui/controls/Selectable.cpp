#include "Selectable.h"

#include "engine/core/Clock.h"

namespace Engine {

void Selectable::SetInteractable(bool interactive) {
    interactable = interactive;
    GroupChanged();
}

bool Selectable::CanInteract() const {
    return interactable && IsRunning() && Group::AllowInteraction(GetObject());
}

Selectable::State Selectable::GetState() const {
    if (!CanInteract())
        return State::Disabled;
    if (!under)
        return State::Normal;
    return pressed ? State::Pressed : hovering ? State::Hovered : State::Normal;
}

void Selectable::SetLook(const Look& newLook) {
    look = newLook;
    GroupChanged();
}

void Selectable::Submit() {
    if (!CanInteract())
        return;
    Show(look.pressed);
    Activate();
}

void Selectable::Enabled() {
    under = hovering = pressed = false;
    GroupChanged();
    Show(wanted);
}

void Selectable::Update() {
    if (shown == wanted)
        return;
    float share = 1 - std::exp(-30 * Time().UnscaledDeltaTime());
    auto fade = [share](float from, float to) { return std::abs(to - from) < 0.01f ? to : Lerp(from, to, share); };
    Show({fade(shown.r, wanted.r), fade(shown.g, wanted.g), fade(shown.b, wanted.b), fade(shown.a, wanted.a)});
}

void Selectable::GroupChanged() {
    switch (GetState()) {
    case State::Normal:
        wanted = look.normal;
        break;
    case State::Hovered:
        wanted = look.hovered;
        break;
    case State::Pressed:
        wanted = look.pressed;
        // A press is shown immediately, because taps are quick. Other states fade in.
        Show(wanted);
        break;
    case State::Disabled:
        wanted = look.disabled;
    }
}

void Selectable::PointerEnter(Pointer& pointer) {
    under = true;
    hovering = pointer.id < 0;
    GroupChanged();
}

void Selectable::PointerExit(Pointer&) {
    under = false;
    GroupChanged();
}

void Selectable::PointerDown(Pointer& pointer) {
    pressed = pressed || pointer.IsPrimary();
    GroupChanged();
}

void Selectable::PointerUp(Pointer& pointer) {
    pressed = pressed && !pointer.IsPrimary();
    GroupChanged();
}

void Selectable::PointerClick(Pointer& pointer) {
    if (pointer.IsPrimary() && CanInteract())
        Activate();
}

void Selectable::Show(Color color) {
    shown = color;
    if (target)
        target->SetStateColor(color);
}

} // namespace Engine
