#pragma once

#include "engine/ui/Pointer.h"

#include <optional>

namespace Programming {

// Receives the pointer events of a block first and forwards them to the parent objects. A press is held back until the
// pointer is released or begins a drag, because a long press requests help instead.
class HelpInvoker final : public Engine::Component,
                          public Engine::IPointerDown,
                          public Engine::IPointerUp,
                          public Engine::IPointerClick,
                          public Engine::IPotentialDrag,
                          public Engine::IBeginDrag,
                          public Engine::IDrag,
                          public Engine::IEndDrag {
public:
    explicit HelpInvoker(std::string typeName) : HelpId(std::move(typeName)) {}

    const std::string HelpId;

    void PointerDown(Engine::Pointer& pointer) override;
    void PointerUp(Engine::Pointer& pointer) override;
    void PointerClick(Engine::Pointer& pointer) override;
    void PotentialDrag(Engine::Pointer& pointer) override;
    void BeginDrag(Engine::Pointer& pointer) override;
    void Drag(Engine::Pointer& pointer) override { Forward(&IDrag::Drag, pointer); }
    void EndDrag(Engine::Pointer& pointer) override { Forward(&IEndDrag::EndDrag, pointer); }

    void FlushDownEvents();
    void DiscardDownEvents();

    void Disabled() override;

private:
    template <class Handler>
    void Forward(void (Handler::*event)(Engine::Pointer&), Engine::Pointer& pointer) {
        Engine::SendUpwards(GetObject().Parent(), event, pointer);
    }
    Engine::Routine AskForHelp();
    void CancelLongPress();
    void Release();

    Engine::RoutineHandle longPress;
    bool longPressActivated = false;
    std::shared_ptr<Engine::Pointer> down, potentialDrag;

    // The pointer that presses a block. All blocks share this ID, because only one pointer at a time can press a block.
    inline static std::optional<int> pointerDownId;
    bool holdsPointer = false;    // whether this object has set `pointerDownId`
    std::optional<int> pressedBy; // the pointer that pressed this block last; clicks of other pointers are ignored
};

} // namespace Programming
