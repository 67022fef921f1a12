#include "ShelfPresentation.h"

#include "engine/core/Clock.h"
#include "engine/ui/Keyboard.h"
#include "engine/ui/Pointers.h"
#include "foundation/ui/input/InteractionLocker.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;
using Tweening::Easings;

void ShelfPresentation::Created() {
    UpdateOverlayAlpha(0);
    panel->Add<Group>();
    closeButton->Clicked.Add(this, [this] { CloseButtonClicked(); });
    background->Clicked.Add(this, [this] {
        // Ignores taps for half a second. Otherwise a double tap on the button that opens the shelf closes it again.
        if (Time().UnscaledTime() > openedAt + 0.5)
            CloseButtonClicked();
    });
}

void ShelfPresentation::Show(std::function<void()> onComplete) {
    ShowImmediate();
    openedAt = Time().UnscaledTime();
    // Moves the panel off the screen at once. The tweener may take its first step a frame later, and the panel would be
    // visible in its final position until then.
    UpdatePanelPosition(0);
    // Ignores touches on the panel until it has stopped moving. Otherwise a double tap on the button that opens the
    // shelf could also press a button of the panel that has moved under the finger.
    panel->Get<Group>().SetBlocksPointer(false);
    TransitionTweener.OverSeconds(0.3f)
        .EvaluatedBy(Easings::CircOut())
        .Start(
            this, 0, 1, [this](float progress) { UpdatePanelPosition(progress); },
            [this] { panel->Get<Group>().SetBlocksPointer(true); });
    AlphaTweener.OverSeconds(0.3f)
        .EvaluatedBy(Easings::CircOut())
        .Start(this, OverlayAlpha(), dimming, [this](float alpha) { UpdateOverlayAlpha(alpha); });
    if (onComplete)
        onComplete();
}

void ShelfPresentation::Hide(std::function<void()> onComplete) {
    if (!IsActive())
        return Presentation::Hide(std::move(onComplete));
    Pointers::Current().IgnoreSecondTap(); // it would press what lies below the shelf, and could start a program
    // Ignores input while the shelf slides out. After the back key, this takes half a second, because a double press
    // would also close the screen below.
    if (auto locker = Common::InteractionLocker::Instance)
        locker->LockInteraction(this, Keyboard::Current().WentDown(Key::Escape) ? 0.5f : 0.25f);
    TransitionTweener.OverSeconds(0.25f)
        .EvaluatedBy(Easings::CircIn())
        .Start(
            this, 1, 0, [this](float progress) { UpdatePanelPosition(progress); },
            [this, onComplete = std::move(onComplete)] { Presentation::Hide(onComplete); });
    AlphaTweener.OverSeconds(0.3f).EvaluatedBy(Easings::CircOut()).Start(this, OverlayAlpha(), 0, [this](float alpha) {
        UpdateOverlayAlpha(alpha);
    });
}

void ShelfPresentation::UpdatePanelPosition(float progress) {
    panel->Rect().SetAnchoredPosition({(1 - progress) * panel->Rect().Width(), panel->Rect().AnchoredPosition().y});
}

void ShelfPresentation::UpdateOverlayAlpha(float alpha) {
    background->GetObject().Get<Image>().SetAlpha(alpha);
}

float ShelfPresentation::OverlayAlpha() const {
    return background->GetObject().Get<Image>().Alpha();
}

Node ShelfList(std::string name, ShelfPresentation& view, Ref<ScrollView>& scrollView, float below, Node rows) {
    Node shelf = Shelf(std::move(name), view,
                       Scrolling(scrollView, {.padding = {PanelPadding, below, ShelfMargin(), 16}}, std::move(rows)));
    auto& list = scrollView->GetObject().Parent()->Rect();
    list.SetOffsetMin({0, list.OffsetMin().y});
    list.SetOffsetMax({0, list.OffsetMax().y});
    return shelf;
}

Node ShelfTitle(Ref<Text>& title) {
    auto style = Heading();
    style.wrap = true;
    return {"Title", Column({.padding = {0, 0, 68, 0}, .align = Place::Left, .expandWidth = true}),
            LayoutElement({.minimumHeight = 56}), Words(title, style)};
}

} // namespace Kinetra
