#include "HelpInvoker.h"

#include "qbe/views/CanvasLinks.h"

namespace Programming {

using Engine::Pointer;

void HelpInvoker::PointerDown(Pointer& pointer) {
    if (pointerDownId) {
        pointer.used = true;
        return;
    }
    pointerDownId = pressedBy = pointer.id;
    holdsPointer = true;
    CancelLongPress();
    longPressActivated = false;
    if (CanvasLinks::Current().HasDuplicate()) {
        Forward(&IPointerDown::PointerDown, pointer);
        return;
    }
    down = pointer.shared_from_this();
    longPress = StartRoutine(AskForHelp());
}

Engine::Routine HelpInvoker::AskForHelp() {
    co_await Engine::Seconds(CanvasLinks::Current().LongPressTime);
    longPressActivated = true;
    CanvasLinks::Current().HelpAssistanceRequest(HelpId);
}

void HelpInvoker::PointerUp(Pointer& pointer) {
    if (pointerDownId && pointerDownId != pointer.id) {
        pointer.used = true;
        return;
    }
    if (longPressActivated) {
        DiscardDownEvents();
    } else {
        if (dynamic_cast<DuplicationInteraction*>(InteractionLifespan::CurrentInteraction()))
            potentialDrag.reset();
        FlushDownEvents();
        Forward(&IPointerUp::PointerUp, pointer);
    }
    CancelLongPress();
    Release();
}

void HelpInvoker::PointerClick(Pointer& pointer) {
    if (pressedBy != pointer.id) {
        pointer.used = true;
        return;
    }
    if (std::exchange(longPressActivated, false))
        pointer.used = true;
    else
        Forward(&IPointerClick::PointerClick, pointer);
}

void HelpInvoker::PotentialDrag(Pointer& pointer) {
    potentialDrag = pointer.shared_from_this();
    // `BeginDrag` ignores drags after a long press. If a field or a button of the block handles the next press,
    // `PointerDown` is not called, so the flag of the long press must be reset here.
    if (!pointerDownId)
        longPressActivated = false;
}

void HelpInvoker::BeginDrag(Pointer& pointer) {
    if (longPressActivated)
        return;
    // Another finger may have touched the block last and may be gone by now. A copy must follow the finger that drags.
    potentialDrag = pointer.shared_from_this();
    FlushDownEvents();
    CancelLongPress();
    Release();
    if (!CanvasLinks::Current().HasDuplicate())
        Forward(&IBeginDrag::BeginDrag, pointer);
}

void HelpInvoker::FlushDownEvents() {
    if (auto pointer = std::exchange(down, nullptr))
        Forward(&IPointerDown::PointerDown, *pointer);
    if (auto pointer = std::exchange(potentialDrag, nullptr))
        Forward(&IPotentialDrag::PotentialDrag, *pointer);
}

void HelpInvoker::DiscardDownEvents() {
    down.reset();
    potentialDrag.reset();
}

void HelpInvoker::CancelLongPress() {
    StopRoutine(longPress);
    CanvasLinks::Current().HideSpinner();
}

void HelpInvoker::Release() {
    if (std::exchange(holdsPointer, false))
        pointerDownId.reset();
}

void HelpInvoker::Disabled() {
    DiscardDownEvents();
    Release();
}

} // namespace Programming
