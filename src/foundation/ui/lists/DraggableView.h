#pragma once

#include "engine/core/Event.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Pointer.h"

#include <functional>

namespace Common {

// A row of a `DraggableScrollRect`. The minimum height of its layout element is used as the height of the row.
class DraggableView : public Engine::Component {
public:
    Engine::Event<DraggableView&> OnViewBeginsDrag;
    Engine::Event<DraggableView&, Engine::Vector2> OnViewDrag; // passes the position of the pointer in pixels
    Engine::Event<DraggableView&> OnViewEndsDrag;

    Engine::LayoutElement& LayoutElement() const { return GetObject().Get<Engine::LayoutElement>(); }

    // Lets the user drag the row by `receiver`, such as a grip. `getScale` returns the size in pixels of one unit of
    // the list.
    void ConfigureReorderEvents(Engine::Component& receiver, std::function<float()> getScale);

    void LateUpdate() override;
    // Ends the drag, because a row that disappears receives no further pointer events.
    void Disabled() override { EndDrag(); }

private:
    void EndDrag();

    std::shared_ptr<Engine::Pointer> dragger;
    float pointerDelta = 0;
};

} // namespace Common
