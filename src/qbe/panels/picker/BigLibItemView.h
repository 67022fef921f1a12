#pragma once

#include "foundation/ui/kit/Kit.h"
#include "qbe/panels/libraries/BigLib.h"

namespace Programming {

// Pulses its object while the preview of an item plays.
class BigLibItemPreviewAnimationController final : public Engine::Component {
public:
    // Starts to pulse. Cancels a previous `StopPreviewAnimation` that has not finished.
    void StartPreviewAnimation();
    // Finishes the current movement and returns to the normal size.
    void StopPreviewAnimation() { isEnding = true; }
    // Ends the animation at once.
    void InterruptAnimation();

private:
    static Engine::Routine Pulse(BigLibItemPreviewAnimationController* self);

    Engine::RoutineHandle pulse;
    bool isEnding = false;
};

// Makes its object smaller when a press lasts longer than 0.1 seconds. The normal size returns when the press ends.
class BigLibCategoryAnimationController final : public Engine::Component,
                                                public Engine::IPointerDown,
                                                public Engine::IPointerUp,
                                                public Engine::IPointerExit {
public:
    void PointerDown(Engine::Pointer& pointer) override;
    void PointerUp(Engine::Pointer& pointer) override;
    void PointerExit(Engine::Pointer& pointer) override { PointerUp(pointer); }

private:
    static Engine::Routine Shrink(BigLibCategoryAnimationController* self);

    Engine::RoutineHandle wait;
};

// A tile of the large picker. It shows its picture only after `ShowIcon`, so that the picker can spread the pictures
// over several frames.
class BigLibItemView final : public Common::Kit::SinkingButton {
public:
    Engine::Ref<Engine::Image> Icon, edge, frame;
    Engine::Ref<Engine::Object> SelectedView;
    Engine::Ref<BigLibItemPreviewAnimationController> AnimationController;

    void Initialize(const IBigLibIconLoader& iconLoader, std::function<void()> onClicked);
    bool IsLoadingIcon() const { return icon && !icon->IsDone(); }
    void ShowIcon();

    bool IsSelected() const { return SelectedView->IsActiveSelf(); }
    void SetSelection(bool selected);

private:
    LoadOperationPtr icon;
};

Engine::Node BigLibItemTemplate(BigLibItemView& view);

} // namespace Programming
