#include "Presentation.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Pointer.h"

namespace Kinetra {

using namespace Engine;

namespace {

// Ignores all pointer events. Without these functions, the events would be passed on to the parent, which is the view
// that the shield covers.
struct Shield final : Component, IPointerDown, IPointerUp, IPointerClick, IBeginDrag, IDrag, IEndDrag, IScroll {
    void PointerDown(Pointer&) override {}
    void PointerUp(Pointer&) override {}
    void PointerClick(Pointer&) override {}
    void BeginDrag(Pointer&) override {}
    void Drag(Pointer&) override {}
    void EndDrag(Pointer&) override {}
    void Scroll(Pointer&) override {}
};

} // namespace

void Presentation::EnableInput() {
    if (!shield)
        return;
    shield->Destroy();
    GetObject().Get<Group>().SetInteractable(true);
}

void Presentation::DisableInput() {
    if (shield)
        return;
    shield = GetObject().AddChild("Shield");
    shield->Rect().Stretch();
    shield->Add<LayoutElement>().SetIgnoresLayout(true);
    shield->Add<Image>(ImageLook{.color = {0, 0, 0, 0}});
    shield->Add<Shield>();
    // Disables the buttons. Otherwise a button that is already pressed would still be clicked when the finger is
    // lifted.
    auto group = GetObject().Find<Group>();
    (group ? *group : GetObject().Add<Group>()).SetInteractable(false);
}

} // namespace Kinetra
