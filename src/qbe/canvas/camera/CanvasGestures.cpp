/*
 * Turns fingers and the mouse wheel into movements of the camera. The handlers decide when a
 * gesture may begin and set it as the current interaction, which then passes the movements on to
 * `CameraManager`. A gesture stops a running camera animation when it begins and lets the view
 * spring back when it ends. Panning follows drag events, while pinching reads all fingers in
 * `Update` and takes them over from whatever they had pressed.
 */
#include "CanvasGestures.h"

#include "engine/ui/Pointers.h"
#include "qbe/canvas/CanvasContent.h"
#include "qbe/canvas/Interactions.h"

namespace Programming {

using namespace Engine;

namespace {

template <class Kind>
Kind* Current() {
    return dynamic_cast<Kind*>(InteractionLifespan::CurrentInteraction());
}

} // namespace

void PanningInteraction::BeginLifespan() {
    CameraManager::Instance->StopAnimation();
}

void PanningInteraction::EndLifespan() {
    CameraManager::Instance->AdjustCamera();
}

void PanningInteraction::HandleEvent(const Pointer& pointer) {
    if (pointer.id != pointerID)
        return;
    // Old minus new position, so the view moves against the finger and the canvas follows it.
    CameraManager::Instance->PanBy(previousPosition - pointer.position);
    previousPosition = pointer.position;
}

void ZoomInteraction::BeginLifespan() {
    CameraManager::Instance->StopAnimation();
}

void ZoomInteraction::EndLifespan() {
    CameraManager::Instance->AdjustCamera();
}

void ZoomInteraction::HandleEvent(Vector2 newP1, Vector2 newP2) {
    // Pans first: this brings the point from between the old finger positions to between the new
    // ones, and `ZoomBy` then holds it there. In the other order, the pixels would be converted at
    // the new zoom.
    CameraManager::Instance->PanBy((p1 + p2 - newP1 - newP2) / 2);
    CameraManager::Instance->ZoomBy(p1, p2, newP1, newP2);
    Restart(newP1, newP2);
}

void PanInteractionHandler::Initialize(const Common::ManagerBundle* managers) {
    programmingCanvasView = managers->GetManager<ProgrammingCanvasView>();
}

void PanInteractionHandler::BeginDrag(Pointer& pointer) {
    if (Current<PanningInteraction>())
        return;
    if (pointer.IsPrimary() && InteractionLifespan::CurrentInteractionIsInterruptable() &&
        programmingCanvasView->IsPointOverCanvas(pointer))
        InteractionLifespan::SetInteraction(std::make_shared<PanningInteraction>(pointer));
    else
        pointer.dragTarget.Reset();
}

void PanInteractionHandler::Drag(Pointer& pointer) {
    auto panning = Current<PanningInteraction>();
    // Movements over a panel are skipped without updating `previousPosition`. The next movement
    // over the canvas therefore covers the whole distance since the last one applied.
    if (panning && programmingCanvasView->IsPointOverCanvas(pointer))
        panning->HandleEvent(pointer);
}

void PanInteractionHandler::EndDrag(Pointer& pointer) {
    auto panning = Current<PanningInteraction>();
    if (!panning || !panning->IsOf(pointer))
        return;
    Drag(pointer);
    InteractionLifespan::SetInteraction(nullptr);
}

void PanInteractionHandler::PointerClick(Pointer& pointer) {
    if (!pointer.IsPrimary())
        return;
    // Must be checked before the interaction is cleared below, so that a click at the end of a
    // gesture leaves the preview open.
    if (!Current<BlockDragInteraction>() && !Current<PanningInteraction>() && !Current<ZoomInteraction>())
        CanvasContent::Current().CloseCompositePreview();
    if (InteractionLifespan::CurrentInteractionIsInterruptable())
        InteractionLifespan::SetInteraction(nullptr);
}

void EventSystemManager::Initialize(const Common::ManagerBundle* managers) {
    locks = managers->GetManager<Common::InteractionLocker>()->InteractionStatusChanged.Connect(
        this, [](bool isEnabled) { Pointers::Current().SetOn(isEnabled); });
}

void ZoomInteractionHandler::Initialize(const Common::ManagerBundle* managers) {
    cameraManager = managers->GetManager<CameraManager>();
    programmingCanvasView = managers->GetManager<ProgrammingCanvasView>();
    // Takes over both fingers as soon as the second one is down. On a slow device, their first movement arrives in the
    // same frame, and would drag the blocks below them.
    Pointers::Pressing().Add(this, [this](Pointer& pointer) {
        // Remembers where the press began, even if the finger later slides onto the canvas. The
        // entry stays until the same id presses on the canvas.
        if (programmingCanvasView->IsPointOverCanvas(pointer))
            pressedElsewhere.erase(pointer.id);
        else
            pressedElsewhere.insert(pointer.id);
        if (IsRunning())
            Update();
    });
}

bool ZoomInteractionHandler::CanZoom() const {
    // A pan may turn into a pinch when a second finger lands, but other interactions, such as
    // dragging a block, block the zoom.
    return !cameraManager->LockZoom &&
           (!InteractionLifespan::CurrentInteraction() || Current<PanningInteraction>() || Current<ZoomInteraction>());
}

void ZoomInteractionHandler::Scroll(Pointer& pointer) {
    if (CanZoom())
        cameraManager->ZoomInSteps(pointer.scrollDelta.y);
}

// Ignores fingers that touch a panel, that drag something out of a panel, or whose panel has closed below them.
ZoomInteractionHandler::Fingers ZoomInteractionHandler::FingersOnCanvas() const {
    auto fingers = Pointers::Current().Fingers();
    std::erase_if(fingers, [&](auto& finger) {
        // A finger with a drag target is judged by that target alone, wherever the finger is now.
        auto& target = finger->dragTarget;
        if (target)
            return !target->IsBelow(GetObject());
        return pressedElsewhere.contains(finger->id) || !programmingCanvasView->IsPointOverCanvas(*finger);
    });
    return fingers;
}

void ZoomInteractionHandler::Update() {
    if (!Pointers::Current().IsOn())
        return;
    auto fingers = FingersOnCanvas();
    if (fingers.size() < 2 || !CanZoom()) {
        if (pinching)
            EndPinch(fingers);
        return;
    }
    Vector2 first = fingers[0]->position, second = fingers[1]->position;
    // If one of the two fingers is replaced, the pair differs and the pinch restarts from the new
    // positions. Otherwise the distance between the old and the new finger would count as a
    // movement.
    std::array pair{fingers[0]->id, fingers[1]->id};
    auto zooming = Current<ZoomInteraction>();
    if (pair == pinching && zooming) {
        zooming->HandleEvent(first, second);
        return;
    }
    pinching = pair;
    TakeOver(*fingers[0]);
    TakeOver(*fingers[1]);
    if (zooming)
        zooming->Restart(first, second);
    else
        InteractionLifespan::SetInteraction(std::make_shared<ZoomInteraction>(first, second));
}

// Releases the object that the finger has pressed, without clicking it. From now on, this handler receives the drag
// events of the finger.
void ZoomInteractionHandler::TakeOver(Pointer& finger) {
    SendUpwards(finger.pressed.Get(), &IPointerUp::PointerUp, finger);
    finger.pressed.Reset();
    // `EndPinch` recognises the fingers of the pinch by this target and the `dragging` flag.
    finger.dragTarget = GetObject();
    finger.dragging = true;
}

void ZoomInteractionHandler::EndPinch(const Fingers& left) {
    pinching.reset();
    // The zoom must end before `BeginDrag` is sent below, because a pan only begins if the current
    // interaction can be interrupted. A finger that stays down can then go on panning without
    // being lifted.
    if (Current<ZoomInteraction>())
        InteractionLifespan::SetInteraction(nullptr);
    for (auto& finger : left)
        if (finger->dragging && finger->dragTarget == &GetObject()) {
            finger->delta = {}; // was part of the pinch
            Send(&GetObject(), &IBeginDrag::BeginDrag, *finger);
        }
}

} // namespace Programming
