#pragma once

#include "engine/ui/Pointer.h"

#include <optional>

namespace Programming {

// Stands between the pointer and a block: a long press asks for help, everything else passes on to the objects above.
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

    // What was held back is delivered, or forgotten.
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

    // Only one pointer presses blocks at a time, whichever block it is.
    inline static std::optional<int> pointerDownId;
    bool holdsPointer = false;    // it is this one's
    std::optional<int> pressedBy; // whose click will count
};

} // namespace Programming
