/*
 * Implements the tiles of the picker and their two animations: a pulse during a preview and a
 * slight shrinking during a long press. A tile starts loading its picture in `Initialize`, and its
 * owner polls `IsLoadingIcon` before it calls `ShowIcon`. `SetSelection` switches the look of the
 * tile and cuts the pulse off when the tile loses its selection.
 */
#include "BigLibItemView.h"

#include "engine/core/Clock.h"
#include "engine/core/Guard.h"
#include "foundation/logging/Log.h"
#include "foundation/ui/tweening/Easings.h"
#include "qbe/files/pictures/FallbackGraphics.h"

namespace Programming {

using namespace Engine;
using namespace Common::Kit;

static Logger::ILog& logger = Logger::LogManager::GetLogger("Programming.BigLibItemView");

void BigLibItemPreviewAnimationController::StartPreviewAnimation() {
    // Clearing the flag is enough to keep a running pulse going. A second routine would compete
    // with it for the scale.
    isEnding = false;
    if (!pulse.IsRunning())
        pulse = StartRoutine(Pulse(this));
}

void BigLibItemPreviewAnimationController::InterruptAnimation() {
    StopRoutine(pulse);
    // The stopped routine can leave the tile at any size between two states.
    Rect().SetLocalScale(1);
}

// Moves from state to state: up to 1.1 in 0.34 seconds, back to 1 in 0.52, up to 1.05 in 0.34,
// back to 1 in 0.52, and so on. `isEnding` is read only between movements. If it is set on the way
// to 1.1, that movement finishes, and the return to 1 takes half its usual time, 0.26 seconds. If
// it is set on the way to the first state, the routine ends on arrival.
Routine BigLibItemPreviewAnimationController::Pulse(BigLibItemPreviewAnimationController* self) {
    struct PreviewState {
        float Time, Scale; // the tile changes to the size `Scale` in `Time` seconds
    };
    static constexpr PreviewState states[]{{0.52f, 1}, {0.34f, 1.1f}, {0.52f, 1}, {0.34f, 1.05f}};
    std::size_t source = 0, target = 1;
    bool returns = false;
    do {
        float seconds = states[target].Time / (returns ? 2 : 1);
        for (float elapsed = 0; elapsed < seconds;) {
            // The limit makes the last step land exactly on the target scale, even after a long
            // frame.
            elapsed = std::min(elapsed + Time().DeltaTime(), seconds);
            float share = Tweening::Easings::SineInOut().Evaluate(elapsed / seconds);
            self->Rect().SetLocalScale(Lerp(states[source].Scale, states[target].Scale, share));
            co_await NextFrame();
        }
        source = target;
        // Read again after the return, so that a preview started in the meantime continues the
        // pulse.
        returns = self->isEnding;
        target = returns ? 0 : (target + 1) % std::size(states);
    } while (source != 0 || !returns);
}

void BigLibCategoryAnimationController::PointerDown(Pointer& pointer) {
    if (pointer.IsPrimary())
        wait = StartRoutine(Shrink(this));
}

void BigLibCategoryAnimationController::PointerUp(Pointer&) {
    // Stops the waiting as well; otherwise a short tap would shrink the tile after its release.
    StopRoutine(wait);
    Rect().SetLocalScale(1);
}

Routine BigLibCategoryAnimationController::Shrink(BigLibCategoryAnimationController* self) {
    co_await Seconds(0.1);
    self->Rect().SetLocalScale(0.95f);
}

void BigLibItemView::Initialize(const IBigLibIconLoader& iconLoader, std::function<void()> onClicked) {
    Clicked.Add(std::move(onClicked));
    Guard("a library's picture", [&] { icon = iconLoader.LoadIcon(); });
}

// Call this once, when loading has ended. It releases the operation, so a second call would
// replace the picture with the placeholder. A tile whose library supplied no operation gets the
// placeholder too.
void BigLibItemView::ShowIcon() {
    auto sprite = icon ? icon->Result() : nullptr;
    if (icon && !icon->ErrorText().empty())
        logger.Warn("BigLibItemView couldn't find an icon. Error message: ", icon->ErrorText());
    Icon->SetSprite(sprite ? sprite : FallbackGraphics::UnknownSprite);
    Icon->SetEnabled(true);
    icon = nullptr;
}

void BigLibItemView::SetSelection(bool selected) {
    SelectedView->SetActive(selected);
    frame->SetColor(selected ? Ink : Paper);
    edge->SetColor(selected ? Hex(0x000000) : Edge);
    // Keeps the button of the selected tile held down until another tile is selected.
    Hold(selected);
    if (!selected)
        AnimationController->InterruptAnimation();
}

Node BigLibItemTemplate(BigLibItemView& view) {
    view.edgeHeight = 7;
    Image icon({.keepsAspect = true, .receivesPointer = false});
    icon.SetEnabled(false); // hidden until it has a picture; without one, it would be a white area
    return {"Tile", BigLibItemPreviewAnimationController() >> view.AnimationController,
            Node{"Edge", Stretched({0, -7, 0, 7}), Piece(24, Edge) >> view.edge},
            Node{"Face", Stretched(), Piece(24, Paper) >> view.frame,
                 Node{"Selected", Hidden, Stretched(), Node{"Inside", Stretched({8, 8, 8, 8}), Piece(16, Paper)},
                      Node{"Check", Anchored(Place::TopRight, 40, 40, -6, -6), Piece(20, Ink),
                           Common::Kit::Icon("ui/icons/check.svg", 24, Paper)}} >>
                     view.SelectedView,
                 Node{"Icon", Placement{{0.15f, 0.15f}, {0.85f, 0.85f}, Place::Center, {}, {}},
                      std::move(icon) >> view.Icon}} >>
                view.face};
}

} // namespace Programming
