#include "InteractiveGridItem.h"

#include "Marks.h"
#include "app/pad/widgets/WidgetPlate.h"
#include "foundation/ui/kit/Panels.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

void InteractiveGridItem::Show(bool shown, bool immediately) {
    if (!shown)
        Drop();
    if (!outline)
        return; // a subscriber of `DragEnd` has destroyed the widget
    if (shown && immediately)
        outline->ShowImmediate();
    else if (shown)
        outline->Show();
    else if (immediately)
        outline->HideImmediate();
    else
        outline->Hide();
}

void InteractiveGridItem::ShowAddress(int id) {
    badge->SetActive(id >= 0);
    address->SetText(std::to_string(id));
}

void InteractiveGridItem::BeginDrag(Pointer& pointer) {
    isDragged = true;
    positionTweener.Stop();
    // Catches up with the finger, which had to move a little before the drag began.
    auto& rect = widget->Rect();
    rect.SetWorldPosition(rect.WorldPosition() + Vector3(pointer.position - pointer.delta - pointer.pressPosition));
    if (!scaleTweener.IsRunning())
        ownScale = widget->Rect().LocalScale();
    auto show = [this](float factor) { widget->Rect().SetLocalScale(ownScale * factor); };
    scaleTweener.OverSeconds(0.1f).EvaluatedBy(Tweening::Easings::QuinticOut());
    scaleTweener.Start(this, 1, 1.05f, show, [this, show] {
        scaleTweener.EvaluatedBy(Tweening::Easings::Linear()).Start(this, 1.05f, 1, show);
    });
    if (!widget->LiesBelowOthers())
        widget->GetObject().SetAsLastSibling();
    widget->SetSortingOrder(int(Layer::Lifted));
    // Lets pointer events through to what lies below, such as the delete area.
    widget->GetObject().Get<Group>().SetBlocksPointer(false);
    DragBegin(*widget);
}

void InteractiveGridItem::Drag(Pointer& pointer) {
    if (!isDragged)
        return;
    auto& rect = widget->Rect();
    rect.SetWorldPosition(rect.WorldPosition() + Vector3(pointer.delta));
    Dragged(*widget);
}

void InteractiveGridItem::EndDrag(Pointer&) {
    Drop();
}

void InteractiveGridItem::Drop() {
    bool wasDragged = std::exchange(isDragged, false);
    if (!wasDragged || !widget)
        return;
    widget->SetSortingOrder({});
    widget->GetObject().Get<Group>().SetBlocksPointer(true);
    DragEnd(*widget);
}

void InteractiveGridItem::MoveTo(Vector2 place) {
    positionTweener.OverSeconds(0.1f).EvaluatedBy(Tweening::Easings::QuinticOut());
    positionTweener.Start(this, widget->Rect().AnchoredPosition(), place,
                          [this](Vector2 now) { widget->Rect().SetAnchoredPosition(now); });
}

void InteractiveGridItem::Vanish() {
    positionTweener.Stop();
    SetEnabled(false);
    auto& rect = widget->Rect();
    auto place = rect.AnchoredPosition(), middle = rect.Size() * rect.LocalScale().Flat() / 2;
    scaleTweener.OverSeconds(0.2f).EvaluatedBy(Tweening::Easings::SineInOut());
    scaleTweener.Start(
        this, 1, 0,
        [this, place, middle, scale = rect.LocalScale()](float share) {
            widget->Rect().SetLocalScale(scale * share);
            widget->Rect().SetAnchoredPosition(place + middle * (1 - share));
        },
        [this] { widget->Dispose(); });
}

void InteractiveGridItem::PointerClick(Pointer& pointer) {
    if (!pointer.dragging)
        Clicked(*widget);
}

InteractiveGridItem& AddHandle(AbstractWidget& widget) {
    auto handle = std::make_unique<InteractiveGridItem>();
    handle->widget = widget;
    // Divides by the widget's scale, so that frames look the same on all widgets. Widgets of old pads are scaled up.
    float scale = widget.Rect().LocalScale().x, px = Kinetra::px / (scale > 0 ? scale : 1);
    TextStyle number{.size = 15 * px, .bold = true, .wrap = false, .align = Place::Center};
    Node node{"Outline", Stretched(), Group(), Touched(),
              Node{"Frame", Stretched({-2 * px, -9 * px, -2 * px, -2 * px}), DashedFrame(28 * px, 4 * px)},
              // The light rim separates the badge from dark displays. The badge keeps a distance from the corner,
              // because neighbours and their frames reach into this widget's cells.
              Node{"Badge", Anchored(Place::TopRight, 32 * px, 32 * px, 5 * px, 11 * px),
                   Node{"Rim", Stretched({-2 * px, -2 * px, -2 * px, -2 * px}), Piece(18 * px, Paper)},
                   Node{"Disc", Stretched(), Piece(16 * px, Ink)},
                   Node{"Address", Stretched(), Text("", number, Paper) >> handle->address}} >>
                  handle->badge,
              Outline() >> handle->outline};
    node.Get().FindChild("Frame")->Get<DashedFrame>().SetReceivesPointer(false);
    handle->outline->badge = handle->badge;
    auto& made = node.Get().Add(std::move(handle));
    node.Get().SetActive(false);
    widget.GetObject().AddChild(node.Take());
    return made;
}

} // namespace Kinetra
