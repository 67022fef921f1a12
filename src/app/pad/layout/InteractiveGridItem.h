#pragma once

#include "app/dialogs/Outline.h"
#include "app/pad/widgets/AbstractWidget.h"
#include "engine/ui/Pointer.h"
#include "engine/ui/Text.h"
#include "foundation/ui/tweening/Tweener.h"

namespace Kinetra {

// Covers a widget while the pad is edited: its frame, its address, and the finger that drags or taps it.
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
    // Over the delete area a widget stays where it is dropped.
    bool AnimationsEnabled = true;
    void MoveTo(Engine::Vector2 place);
    // Shrinks the widget into its middle, and ends it.
    void Vanish();

    void BeginDrag(Engine::Pointer& pointer) override;
    void Drag(Engine::Pointer& pointer) override;
    void EndDrag(Engine::Pointer& pointer) override;
    void PointerClick(Engine::Pointer& pointer) override;
    // A finger that held it is not heard any more.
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
