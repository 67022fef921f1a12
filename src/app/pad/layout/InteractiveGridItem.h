#pragma once

#include "app/dialogs/Outline.h"
#include "app/pad/widgets/AbstractWidget.h"
#include "engine/ui/Pointer.h"
#include "engine/ui/Text.h"
#include "foundation/ui/tweening/Tweener.h"

namespace Kinetra {

// Covers a widget while the pad is edited. Shows its frame and address, and handles dragging and tapping.
class InteractiveGridItem final : public Engine::Component,
                                  public Engine::IBeginDrag,
                                  public Engine::IDrag,
                                  public Engine::IEndDrag,
                                  public Engine::IPointerClick {
public:
    Engine::Ref<AbstractWidget> widget;
    Engine::Ref<Engine::Object> badge;
    Engine::Ref<Engine::Text> address;
    Engine::Ref<Outline> outline;

    Engine::Event<AbstractWidget&> DragBegin, Dragged, DragEnd, Clicked;

    void Show(bool shown, bool immediately = false);
    void ShowAddress(int id);
    // Whether the widget moves to its cells on the grid when it is dropped. False while the widget is over the delete
    // area, because it is deleted when it is dropped there.
    bool AnimationsEnabled = true;
    void MoveTo(Engine::Vector2 place);
    // Shrinks the widget until it disappears, and destroys it.
    void Vanish();

    void BeginDrag(Engine::Pointer& pointer) override;
    void Drag(Engine::Pointer& pointer) override;
    void EndDrag(Engine::Pointer& pointer) override;
    void PointerClick(Engine::Pointer& pointer) override;
    // A disabled component gets no pointer events, so the drag ends here.
    void Disabled() override { Drop(); }

private:
    void Drop();

    bool isDragged = false;
    Engine::Vector3 ownScale;
    Tweening::FloatTweener scaleTweener;
    Tweening::Vector2Tweener positionTweener;
};

InteractiveGridItem& AddHandle(AbstractWidget& widget);

} // namespace Kinetra
