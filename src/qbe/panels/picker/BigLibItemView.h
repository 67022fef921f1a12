#pragma once

#include "foundation/ui/kit/Kit.h"
#include "qbe/panels/libraries/BigLib.h"

namespace Programming {

// Pulses its object while the preview of an item plays.
class BigLibItemPreviewAnimationController final : public Engine::Component {
public:
    // An animation that is about to end goes on.
    void StartPreviewAnimation();
    // Finishes the move under way and returns.
    void StopPreviewAnimation() { isEnding = true; }
    // The animation ends at once.
    void InterruptAnimation();

private:
    static Engine::Routine Pulse(BigLibItemPreviewAnimationController* self);

    Engine::RoutineHandle pulse;
    bool isEnding = false;
};

// A press that lasts makes its object smaller.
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

// A tile of the large picker. Its picture is shown when somebody asks for that, so that not all come in one frame.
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
