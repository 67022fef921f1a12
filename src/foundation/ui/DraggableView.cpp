/*
 * Moves a view vertically while the pointer drags the receiver, and reports the start, the moves
 * and the end through events.
 */
#include "DraggableView.h"

#include "TransformExtensions.h"
#include "engine/ui/PointerTrigger.h"

namespace Common {

void DraggableView::ConfigureReorderEvents(Engine::Component& receiver, std::function<float()> getScale) {
    Engine::AddEvent<Engine::IBeginDrag>(receiver, this, [this, getScale](Engine::Pointer& pointer) {
        dragging = true;
        // Remembers the distance to the pointer, so the view does not jump. With the view at 100,
        // the pointer at 300 and a scale of 2, this is -50, and moving the pointer to 320 puts the
        // view at 110.
        pointerDelta = Rect().AnchoredPosition().y - pointer.position.y / getScale();
        OnViewBeginsDrag(*this);
    });
    Engine::AddEvent<Engine::IDrag>(receiver, this, [this, getScale](Engine::Pointer& pointer) {
        if (!dragging)
            return;
        SetAnchoredYPosition(Rect(), pointerDelta + pointer.position.y / getScale());
        OnViewDrag(*this, pointer.position);
    });
    Engine::AddEvent<Engine::IEndDrag>(receiver, this, [this](Engine::Pointer&) { EndDrag(); });
}

void DraggableView::EndDrag() {
    // Clears the flag before raising the event, so ending twice reports only one end.
    if (std::exchange(dragging, false))
        OnViewEndsDrag(*this);
}

} // namespace Common
