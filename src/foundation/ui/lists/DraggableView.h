#pragma once

#include "engine/core/Event.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Pointer.h"

#include <functional>

namespace Common {

// A row of a `DraggableScrollRect`. Its layout element's minimum height is the row's.
class DraggableView : public Engine::Component {
public:
    Engine::Event<DraggableView&> OnViewBeginsDrag;
    Engine::Event<DraggableView&, Engine::Vector2> OnViewDrag; // where the pointer is, in pixels
    Engine::Event<DraggableView&> OnViewEndsDrag;

    Engine::LayoutElement& LayoutElement() const { return GetObject().Get<Engine::LayoutElement>(); }

    // The row follows drags of the receiver, such as a grip. The scale is that of the list: pixels for each of its
    // units.
    void ConfigureReorderEvents(Engine::Component& receiver, std::function<float()> getScale);

    void LateUpdate() override;
    // A drag of a row that disappears has no other end.
    void Disabled() override { EndDrag(); }

private:
    void EndDrag();

    std::shared_ptr<Engine::Pointer> dragger;
    float pointerDelta = 0;
};

} // namespace Common
