#pragma once

#include "Buttons.h"

namespace Common::Kit {

// Raises `Pressed` when a finger touches the button, and `Released` when it is lifted, even if the button was disabled
// in between. If several fingers press the button, the last one releases it. If a press and its release happen in the
// same frame, `Released` waits until the end of the frame. Otherwise code that checks the button once per frame would
// miss a short tap.
class EventButton : public SinkingButton {
public:
    Engine::Event<> Pressed, Released;

    void PointerDown(Engine::Pointer& pointer) override;
    void PointerUp(Engine::Pointer& pointer) override;
    void PointerExit(Engine::Pointer& pointer) override;

private:
    static Engine::Routine ReleaseLater(Engine::Ref<EventButton> button);

    bool isToldPressed = false;
    std::int64_t pressedFrame = -1;
};

// Moves a button at the bottom of the screen in and out of view, and can make it wiggle.
class BottomNavigationButtonAnimator final : public Engine::Component {
public:
    static constexpr float outPositionY = -60, startRotation = 25;

    void Show(std::function<void()> onComplete = {});
    void Hide(std::function<void()> onComplete = {});
    void Wiggle();

    void Created() override;

private:
    void SetRotation(float degrees) { Rect().SetLocalEulerAngles({0, 0, degrees}); }
    void SetHeight(float y) { Rect().SetAnchoredPosition({Rect().AnchoredPosition().x, y}); }

    float inPositionY = 0;
    Tweening::FloatTweener tweener;
};

// Shows a pill-shaped element: it fades in as a circle, then grows to its full width. `Hide` reverses this.
class WideGraphicAnimator : public Engine::Component {
public:
    virtual void Show(float duration, std::function<void()> onComplete = {});
    virtual void Hide(float duration, std::function<void()> onComplete = {});

    void Created() override;

private:
    void Appear(float share);
    void SetWidth(float width);

    float targetWidth = 0;
    Tweening::FloatTweener tweener;
};

// Makes the graphic on its object flicker like a lamp with a loose contact.
class AlphaFlickerEffect final : public Engine::Component {
public:
    void Update() override;

private:
    float flickerDuration = 0; // despite its name, the time at which the alpha changes next
};

// Sets the sorting order of the canvas on its object, so that later siblings lie in front of earlier ones. Among
// siblings with this component, the first canvas gets the sorting order of the outermost canvas, the second one the
// next number, and so on.
class CanvasAutoSortingHelper final : public Engine::Component {
public:
    void RefreshSorting(bool refreshSubsequentSiblings);
    void Enabled() override { RefreshSorting(true); }
};

} // namespace Common::Kit
