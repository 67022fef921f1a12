#pragma once

#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Pointer.h"

namespace Engine {

// Whether a setter raises the control's `Changed` event. Changes by the user always raise it.
enum class Notify { Yes, No };

// Base class of controls that can be pressed. They react while they and all groups above them allow interaction, and
// can tint a graphic to show their state.
class Selectable : public Component,
                   public IGroupMember,
                   public IPointerEnter,
                   public IPointerExit,
                   public IPointerDown,
                   public IPointerUp,
                   public IPointerClick {
public:
    enum class State { Normal, Hovered, Pressed, Disabled };
    struct Look {
        Color normal{}, hovered{0.95f, 0.95f, 0.95f}, pressed{0.78f, 0.78f, 0.78f}, disabled{0.78f, 0.78f, 0.78f, 0.5f};
    };

    // `IsInteractable` returns the control's own setting. `CanInteract` also checks that the control is running, and
    // that all groups above the control allow interaction.
    bool IsInteractable() const { return interactable; }
    void SetInteractable(bool interactive);
    bool CanInteract() const;

    State GetState() const;
    void SetLook(const Look& newLook);
    // Sets the graphic whose tint shows the state of the control.
    void SetTarget(Graphic* graphic) { target = graphic; }

    // Activates the control, like a tap.
    void Submit();

    void Enabled() override;
    void Update() override;
    void GroupChanged() override;
    void PointerEnter(Pointer& pointer) override;
    void PointerExit(Pointer& pointer) override;
    void PointerDown(Pointer& pointer) override;
    void PointerUp(Pointer& pointer) override;
    void PointerClick(Pointer& pointer) override;

protected:
    virtual void Activate() {}

private:
    void Show(Color color);

    bool interactable = true, under = false, hovering = false, pressed = false;
    Look look;
    Ref<Graphic> target;
    Color shown, wanted;
};

} // namespace Engine
