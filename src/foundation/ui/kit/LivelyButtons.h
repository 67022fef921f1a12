#pragma once

#include "Buttons.h"

// Buttons that tell of the finger on them, and what makes pieces of a screen come, go and wave.
namespace Common::Kit {

// Tells of presses and releases. One that is switched off meanwhile still tells of the release. Each press lasts to the
// end of its frame: whoever looks once a frame would miss a shorter tap.
class EventButton : public SinkingButton {
public:
    Engine::Event<> Pressed, Released;

    void PointerDown(Engine::Pointer& pointer) override;
    void PointerUp(Engine::Pointer& pointer) override;

private:
    static Engine::Routine ReleaseLater(Engine::Ref<EventButton> button);

    bool isToldPressed = false;
    std::int64_t pressedFrame = -1;
};

// A button at the lower edge that rises into view, and waves.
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

// A pill that fades in as a circle and grows to its full width, and back.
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

// The graphic on its object is a lamp with a loose contact.
class AlphaFlickerEffect final : public Engine::Component {
public:
    void Update() override;

private:
    float flickerDuration = 0; // when it changes next
};

// Sub-canvases that are siblings lie above each other as their objects do, from their outermost canvas upwards.
class CanvasAutoSortingHelper final : public Engine::Component {
public:
    void RefreshSorting(bool refreshSubsequentSiblings);
    void Enabled() override { RefreshSorting(true); }
};

} // namespace Common::Kit
