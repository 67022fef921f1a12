/*
 * Gives buttons and other elements their reactions and motion. The button pairs its two events
 * across calls with a flag and the frame number of the latest press. Each of the two animators
 * runs its movements through one tweener, and both measure their final layout in `Created`, before
 * they move or shrink the element. The other two components set the alpha of a graphic and the
 * order of sibling canvases.
 */
#include "LivelyButtons.h"

#include "engine/core/Clock.h"
#include "engine/ui/Pointers.h"

#include <random>

namespace Common::Kit {

using namespace Engine;
using Tweening::Easings;

void EventButton::PointerDown(Pointer& pointer) {
    SinkingButton::PointerDown(pointer);
    if (!IsInteractable())
        return;
    isToldPressed = true;
    pressedFrame = Time().FrameNumber();
    Pressed();
}

void EventButton::PointerUp(Pointer& pointer) {
    auto presses = [&](auto& other) {
        return other.get() != &pointer && other->isDown && other->pressed == &GetObject();
    };
    // While another finger presses the button, the base class is not told about this lift either,
    // so the button stays down.
    if (std::ranges::any_of(Pointers::Current().Fingers(), presses))
        return;
    SinkingButton::PointerUp(pointer);
    // Reads and clears the flag in one step. If the button was disabled when it was touched,
    // `Pressed` was not raised, so `Released` is not raised either.
    if (!std::exchange(isToldPressed, false))
        return;
    if (pressedFrame == Time().FrameNumber() && GetObject().IsActive())
        StartRoutine(ReleaseLater(this));
    else
        Released();
}

// Still looks pressed while another finger is on the button.
void EventButton::PointerExit(Pointer& pointer) {
    if (!Pointers::IsHeld(GetObject()))
        SinkingButton::PointerExit(pointer);
}

Routine EventButton::ReleaseLater(Ref<EventButton> button) {
    co_await EndOfFrame();
    // A new press in the same frame has set the flag again. Then the lift that ends this press
    // reports the release.
    if (!button->isToldPressed)
        button->Released();
}

void BottomNavigationButtonAnimator::Created() {
    // Must be read before the next line moves the button out of view.
    inPositionY = Rect().AnchoredPosition().y;
    SetHeight(outPositionY);
}

void BottomNavigationButtonAnimator::Show(std::function<void()> onComplete) {
    tweener.OverSeconds(0.3f).EvaluatedBy(Easings::CubicOut());
    tweener.Start(
        this, 0, 1,
        [this](float share) {
            // With an `inPositionY` of 40, a share of 0.5 gives a height of -10 and a rotation of
            // 12.5 degrees.
            SetHeight(std::lerp(outPositionY, inPositionY, share));
            SetRotation(startRotation * (1 - share));
        },
        std::move(onComplete));
}

void BottomNavigationButtonAnimator::Hide(std::function<void()> onComplete) {
    tweener.OverSeconds(0.3f).EvaluatedBy(Easings::CircIn());
    tweener.Start(
        this, inPositionY, outPositionY, [this](float y) { SetHeight(y); }, std::move(onComplete));
}

void BottomNavigationButtonAnimator::Wiggle() {
    auto turn = [this](float degrees) { SetRotation(degrees); };
    // The way back starts in the completion callback, after the turn to 7 degrees. `turn` is
    // captured by value, because the callback can outlive this call.
    tweener.OverSeconds(0.1f).EvaluatedBy(Easings::SineIn()).Start(this, 0, 7, turn, [this, turn] {
        tweener.OverSeconds(0.3f).EvaluatedBy(Easings::ElasticOut()).Start(this, 7, 0, turn);
    });
}

// Makes the element invisible until `Show` is called. A `Group` fades the element as a whole. If the alpha of each
// graphic were set instead, invisible touch areas would turn black.
void WideGraphicAnimator::Created() {
    // Must be read before the width shrinks to the height below.
    targetWidth = Rect().Width();
    if (!GetObject().Find<Group>())
        GetObject().Add<Group>();
    GetObject().Get<Group>().SetAlpha(0);
    SetWidth(Rect().Height());
}

void WideGraphicAnimator::Show(float duration, std::function<void()> onComplete) {
    SetWidth(Rect().Height());
    tweener.OverSeconds(duration / 2).EvaluatedBy(Easings::CircIn());
    tweener.Start(
        this, 0, 1, [this](float share) { Appear(share); },
        [this, onComplete = std::move(onComplete)] {
            // Keeps the duration and easing from above. With height 60, target width 200 and
            // duration 0.4, the element fades in for 0.2 seconds at width 60, then widens to 200
            // in another 0.2.
            tweener.Start(
                this, Rect().Width(), targetWidth, [this](float width) { SetWidth(width); }, onComplete);
        });
}

void WideGraphicAnimator::Hide(float duration, std::function<void()> onComplete) {
    tweener.OverSeconds(duration / 2).EvaluatedBy(Easings::CircIn());
    // Starts from the current width, so a partly grown element does not jump.
    tweener.Start(
        this, Rect().Width(), Rect().Height(), [this](float width) { SetWidth(width); },
        [this, onComplete = std::move(onComplete)] {
            tweener.EvaluatedBy(Easings::CircOut());
            tweener.Start(
                this, 1, 0, [this](float share) { Appear(share); }, onComplete);
        });
}

void WideGraphicAnimator::Appear(float share) {
    GetObject().Get<Group>().SetAlpha(share);
    Rect().SetLocalScale({share, 1, 1});
}

void WideGraphicAnimator::SetWidth(float width) {
    Rect().SetSize({width, Rect().Height()});
}

void AlphaFlickerEffect::Update() {
    if (Time().Time() < flickerDuration)
        return;
    static std::minstd_rand random(std::random_device{}());
    bool isBright = std::uniform_int_distribution(0, 2)(random) == 0;
    float alpha = isBright ? 1 : std::uniform_real_distribution<float>(0, 1)(random);
    // A bright phase lasts one second. Otherwise a darker value is also shorter: an alpha of 0.4
    // stays for 0.04 seconds.
    flickerDuration = float(Time().Time()) + (isBright ? 1 : alpha * 0.1f);
    GetObject().Get<Graphic>().SetAlpha(alpha);
}

void CanvasAutoSortingHelper::RefreshSorting(bool refreshSubsequentSiblings) {
    auto canvas = GetObject().Find<Canvas>();
    if (!canvas || canvas->IsTop())
        return;
    int first = canvas->Top().SortingOrder();
    int place = 0;
    bool isPassed = false;
    // Only siblings with both this component and a canvas take a number. If the top canvas has
    // order 10, three of them get 10, 11 and 12. Later siblings are refreshed with `false`, so
    // that they set only their own order and do not start further rounds.
    for (auto& sibling : GetObject().Parent()->Children()) {
        auto helper = sibling->Find<CanvasAutoSortingHelper>();
        if (!helper || !sibling->Find<Canvas>())
            continue;
        if (helper == this)
            canvas->SetSortingOrder(first + place);
        else if (isPassed && refreshSubsequentSiblings)
            helper->RefreshSorting(false);
        isPassed = isPassed || helper == this;
        ++place;
    }
}

} // namespace Common::Kit
