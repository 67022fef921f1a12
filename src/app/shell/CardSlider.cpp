/*
 * Keeps a slider and a row of cards in step, and moves the slider out of sight when the row fits
 * in its view. Follow links the two both ways: scrolling the cards moves the handle, and moving
 * the handle scrolls the cards. After that, each Update shapes the handle from the current value
 * and checks again whether the row is too wide. Follow has to run before the first Update, because
 * PlaceCards uses the cards without a check.
 */
#include "CardSlider.h"

#include "engine/core/Clock.h"
#include "engine/ui/Layout.h"
#include "foundation/ui/kit/Kit.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

static constexpr float hiddenPlace = -100;

void CardSlider::Follow(ScrollView& newCards, float newPlace) {
    cards = newCards;
    place = newPlace;
    // Notify::No keeps the new value from going back to the cards as a command to scroll.
    cards->Changed.Add(this, [this](Vector2 position) { SetValue(position.x, Notify::No); });
    Changed.Add(this, [this](float value) { cards->SetHorizontalPosition(value); });
    SettleLayout(*cards->Content());
    PlaceCards();
}

void CardSlider::Update() {
    Slider::Update();
    ShapeHandle();
    PlaceCards();
}

void CardSlider::PlaceCards() {
    auto& content = cards->Content()->Rect();
    // While `isNeeded` is empty, it differs from both answers, so the first call places the cards
    // in either case. Later calls act only when the answer changes.
    if (bool isWider = content.Width() > cards->Rect().Width(); isNeeded != isWider) {
        isNeeded = isWider;
        Vector2 anchor{isWider ? 0 : 0.5f, 0.5f};
        content.SetAnchors(anchor, anchor);
        content.SetPivot(anchor);
        content.SetAnchoredPosition({});
        tweener.OverSeconds(0.1f).Start(this, Rect().AnchoredPosition().y, isWider ? place : hiddenPlace,
                                        [this](float y) {
                                            Rect().SetAnchoredPosition({0, y});
                                        });
    }
}

void CardSlider::ShapeHandle() {
    bool isAtStart = Value() <= 0.02f, isAtEnd = Value() >= 0.98f, isOpen = isHeld && !isAtStart && !isAtEnd;
    leftArrow->SetActive(isAtEnd || isOpen);
    rightArrow->SetActive(isAtStart || isOpen);
    // At 60 frames a second, the share is about 0.33, so each frame covers a third of the
    // remaining way. The limit of 1 prevents overshooting in frames longer than 0.05 seconds.
    float share = std::min(1.0f, float(Time().DeltaTime()) * 20);
    width = Lerp(width, isOpen ? 180 : isAtStart || isAtEnd ? 90 : HandleWidth, share);
    side = Lerp(side, isAtStart ? 0 : isAtEnd ? 1 : 0.5f, share);
    for (auto& part : {face, pin}) {
        // Anchor and pivot move together, so the handle grows inwards from whichever end of the
        // line it is at.
        part->Rect().SetAnchors({side, 0.5f}, {side, 0.5f});
        part->Rect().SetPivot({side, 0.5f});
    }
    face->Rect().SetSizeDelta({width, HandleWidth});
}

void CardSlider::PointerDown(Pointer& pointer) {
    isHeld = true;
    Slider::PointerDown(pointer);
}

void CardSlider::PointerUp(Pointer& pointer) {
    isHeld = false;
    Slider::PointerUp(pointer);
}

Node CardSliderTemplate(CardSlider& slider) {
    constexpr float size = CardSlider::HandleWidth;
    auto arrow = [](Vector2 side, float angle) {
        Node node = Icon("ui/icons/next.svg", 32, Paper, Anchored(side, 32, 32, 6));
        node.Get().Rect().SetLocalEulerAngles({0, 0, angle});
        return node;
    };
    return {"Card slider",
            Anchored(Place::Bottom, 640, size, 0, hiddenPlace),
            Touched(),
            [](Object& object) { object.Rect().SetLocalScale(0.64f); },
            Node{"Line", Docked(Place::Left, 640, {0, 22, 0, 22}), Piece(3, Paper)},
            Node{"Handle", Sized(size, 0),
                 Node{"Face", Sized(size, size), Piece(size / 2, Ink), arrow(Place::Left, 180) >> slider.leftArrow,
                      arrow(Place::Right, 0) >> slider.rightArrow} >>
                     slider.face,
                 Node{"Pin", Sized(size, size), Node{"Dot", Sized(16, 16), Piece(8, Pin)}} >> slider.pin}};
}

} // namespace Kinetra
