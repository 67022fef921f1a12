#include "DraggableView.h"

#include "engine/ui/PointerTrigger.h"
#include "foundation/ui/TransformExtensions.h"

namespace Common {

void DraggableView::ConfigureReorderEvents(Engine::Component& receiver, std::function<float()> getScale) {
    Engine::AddEvent<Engine::IBeginDrag>(receiver, this, [this, getScale](Engine::Pointer& pointer) {
        dragger = pointer.shared_from_this();
        // Includes the movement that began the drag. Otherwise the row would stay behind the finger.
        pointerDelta = Rect().AnchoredPosition().y - pointer.pressPosition.y / getScale();
        OnViewBeginsDrag(*this);
    });
    Engine::AddEvent<Engine::IDrag>(receiver, this, [this, getScale](Engine::Pointer& pointer) {
        if (!dragger)
            return;
        SetAnchoredYPosition(Rect(), pointerDelta + pointer.position.y / getScale());
        OnViewDrag(*this, pointer.position);
    });
    Engine::AddEvent<Engine::IEndDrag>(receiver, this, [this](Engine::Pointer& pointer) {
        if (dragger)
            OnViewDrag(*this, pointer.position); // other rows may have moved since the last frame
        EndDrag();
    });
}

void DraggableView::LateUpdate() {
    // Ends the drag if the finger was lifted, but no `IEndDrag` event has arrived. The event is missing if the
    // component that receives the pointer events, such as a grip, was destroyed during the drag.
    if (dragger && !dragger->isDown)
        EndDrag();
    if (dragger)
        OnViewDrag(*this, dragger->position); // other rows may have moved under the resting finger
}

void DraggableView::EndDrag() {
    if (std::exchange(dragger, nullptr))
        OnViewEndsDrag(*this);
}

} // namespace Common
