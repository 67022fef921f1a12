/*
 * Builds a dialog with a picture and one button, animates its entrance and reports how the user
 * left it. The template fills the references that `Show` and `Start` use, so it must run before
 * them. Only the accepting way out passes on the activity group.
 */
#include "HardwareRequiredDialog.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

Node HardwareRequiredDialogTemplate(HardwareRequiredDialogPresentation& view) {
    Vector2 size{563, DialogHeight(608)};
    return {"Hardware required", OnScreen(Layer::Dialog, size.x + 24),
            Node{"Background", Stretched(), Image({.color = Ink}) >> view.background},
            Panel("Content", Sized(size.x, size.y), 32, Eyelet(),
                  Node{"Picture", Stretched({PanelPadding, 128, PanelPadding, 68}),
                       Image({.keepsAspect = true, .receivesPointer = false}) >> view.picture},
                  DiscButton("ui/icons/check.svg", 80, view.closeButton, Anchored(Place::Bottom, 80, 80, 0, 33),
                             MainAction)) >>
                view.content};
}

void HardwareRequiredDialogPresentation::Show(std::function<void()> onComplete) {
    ShowImmediate();
    // At a share of 0.5, the background has an alpha of 0.25 and the content half its size.
    auto appear = [this](float share) {
        background->SetAlpha(0.5f * share);
        content->Rect().SetLocalScale(share);
    };
    // Sets the starting state at once instead of relying on the tween's first step.
    appear(0);
    tweener.OverSeconds(0.1f).Start(this, 0, 1, appear, std::move(onComplete));
}

void HardwareRequiredDialogControl::Start() {
    View().picture->SetSprite(options.Picture);
    View().closeButton->Clicked.Add(this, [this] { Close(HardwareRequiredEvents::Accepted(options.ActivityGroup)); });
    PushWayBack([this] { Close(HardwareRequiredEvents::Closed()); });
}

} // namespace Kinetra
