/*
 * Moves blocks with a finger or the mouse, from the press until they snap, lie free on the canvas
 * or go to a drop zone. `BeginDrag` picks the blocks up, `Step` handles every new position, and
 * `Drop` finishes the drag, whether it ended normally or was forced to end.
 * `BlockDragInteractionManager` adds a `DragAndDrop` to the root object of new blocks, makes a
 * drag the current interaction, and saves the canvas afterwards. Running drags are listed in
 * `ActiveDragProcesses`, through which they are refreshed when the camera moves.
 */
#include "DragAndDrop.h"

#include "engine/core/Clock.h"
#include "engine/services/Screen.h"
#include "engine/ui/Canvas.h"
#include "qbe/canvas/CanvasContent.h"
#include "qbe/canvas/CanvasScene.h"
#include "qbe/canvas/Interactions.h"
#include "qbe/canvas/ProgrammingCanvasView.h"
#include "qbe/canvas/camera/CameraAutoPan.h"
#include "qbe/canvas/camera/CameraManager.h"
#include "qbe/persistence/canvas/ValueFlavours.h"
#include "qbe/views/BlockViewFactory.h"
#include "qbe/views/CanvasLinks.h"
#include "qbe/views/ExecutionHighlightManager.h"

namespace Programming {

using namespace Engine;

namespace {

Vector2 InWorld(Vector2 pixels) {
    return CameraManager::Instance->ScreenToWorldPoint(pixels);
}

// Catches exceptions so that a drag always runs to its end. Otherwise the canvas would stay in the middle of the drag
// and no longer react.
template <class Action>
void Try(Action&& action) {
    Guard("a drag", std::forward<Action>(action));
}

void PlayInteractionSound(std::string_view name) {
    if (auto& sounds = SnapSystemConfiguration::Current().SnapSoundRepo)
        Try([&] { sounds->PlaySound(name); });
}

// Keeps the world position, so the blocks do not jump when they change their parent. Blocks
// without a view have no object to move and are skipped.
void PutInto(Object& newParent, const ConnectedBlocks& blocks) {
    for (auto& entry : blocks)
        if (auto root = entry.Block->View ? entry.Block->View->RootObject() : nullptr)
            root->SetParent(newParent, Object::Keep::World);
}

// Returns how large the pressed object looks, compared with blocks on the canvas: 1 means equally large.
float SizeOf(const Object& pressed) {
    auto canvas = pressed.FindInParents<Canvas>();
    bool isOnScreen = !canvas || !canvas->GetCamera();
    // The scale of an object on a screen canvas is in pixels, so it is converted to world units
    // first. For example, a scale of 2 at 0.5 world units per pixel gives 1, which is then divided
    // by the scale of a normal block.
    return pressed.Rect().WorldScale().x * (isOnScreen ? CameraManager::Instance->PixelsToWorld() : 1) /
           CanvasScene::UnitScale;
}

} // namespace

DragAndDrop::DragAndDrop(ISnapBlockView& newView) : view(newView), graceTime(Time().Time() + 0.2) {}

void DragAndDrop::PotentialDrag(Pointer& pointer) {
    auto& block = view->SnapBlock();
    if (IsDragging() || !pointer.IsPrimary() || !block.DragEnabled)
        return;
    // Remembers where the block was gripped, so that it does not jump to the finger. With the
    // block at (10, 5) and the finger at (12, 5), the offset is (-2, 0). When the finger reaches
    // (20, 8), `Step` puts the block at (18, 8).
    selectedOffset = view->GetWorldPosition() - InWorld(pointer.pressPosition);
    block.OnPotentialDrag(pointer);
}

void DragAndDrop::BeginDrag(Pointer& pointer) {
    auto& snapping = *SnapSystemFacade::Instance;
    if (IsDragging() || !pointer.IsPrimary() || !snapping.IsBlockDraggingAllowed() || !view->SnapBlock().DragEnabled) {
        pointer.dragTarget.Reset();
        return;
    }
    // Tests the bit of the object's layer: with a mask of 8 and layer 3, 8 >> 3 & 1 is 1, and the
    // drag is ignored.
    if (!pointer.under || SnapSystemConfiguration::Current().IgnoreLayerMask >> pointer.under->Layer() & 1)
        return;
    // Shares ownership of the pointer, because `RefreshPosition` reads it outside of pointer
    // events. It also tells this finger apart from others.
    finger = pointer.shared_from_this();
    lastOutside = pointer.pressPosition;
    auto& interactions = *BlockDragInteractionManager::Instance;
    // Replaces the current interaction before any block moves, so that the previous one ends with
    // the blocks still in place.
    Try([&] { interactions.BlockDraggingStarted(); });
    Try([&] { snapping.BlockDraggingStartedCallback(); });
    PlayInteractionSound("Grab");
    Try([&] { PickUp(InWorld(pointer.pressPosition)); });
    if (IsDragging())
        CameraManager::Instance->GetObject().Get<CameraEdgeAutoPan>().BlockWasTaken(pointer.pressPosition);
    else
        interactions.BlockDraggingEnded(false, {});
}

void DragAndDrop::PickUp(Vector2 position) {
    SnapSystemFacade::ChangesHeldBack untilItHangs;
    pickedUp = SnapModelLogic::PickUp(view->SnapBlock());
    auto& blocks = *SnapBlockManager::Instance;
    // From here until `Drop` removes the entry, `LateUpdate` keeps these blocks under the finger.
    blocks.ActiveDragProcesses.push_back(this);
    Try([&] { BlockDragInteractionManager::Instance->BlocksPickedUp(pickedUp); });
    Try([&] { SnapSystemFacade::Instance->BlocksPickedUp(pickedUp); });
    // Stays null if something above throws. `Step` and `Drop` can therefore work without a
    // process, and the blocks can still be moved and put down, only without snapping.
    process = std::make_unique<DragProcess>(pickedUp, blocks.GetAllSnapBlocks(), position);
    PutInto(*ProgrammingCanvasPropertyManager::Instance->HeldBlocks, pickedUp.Blocks);
    blocks.RaiseBlocks(pickedUp.Blocks);
}

void DragAndDrop::Drag(Pointer& pointer) {
    if (IsDragging() && finger.get() == &pointer)
        Try([&] { Step(pointer.position); });
}

void DragAndDrop::Step(Vector2 pixels) {
    // The mouse can leave the window. The blocks then stay at its edge, where the canvas continues to scroll.
    Vector2 screen = Screen::Current().size;
    pixels = {std::clamp(pixels.x, 0.0f, screen.x), std::clamp(pixels.y, 0.0f, screen.y)};
    auto& zones = DropZones::Current();
    Vector2 position = InWorld(pixels);
    Try([&] { zones.BlockPositionUpdated(pickedUp.Blocks, position); });
    Try([&] { SnapSystemFacade::Instance->BlockDraggingNewPosition(pixels); });
    // Stops here if one of the calls above has ended the drag.
    if (IsGone() || !IsDragging())
        return;
    SnapSystemFacade::ChangesHeldBack untilItIsShown;
    activeDropZone = zones.GetFirstAcceptingDropZone();
    // Remembers the last place where no zone would take the blocks. `ForceEndDrag` returns them
    // there.
    if (!activeDropZone)
        lastOutside = pixels;
    // Over an accepting zone, no snap is offered, because the blocks can only go to one of the
    // two.
    if (process && activeDropZone)
        process->UnsetBestCandidate();
    else if (process)
        process->ComputeBestCandidate(position);
    // Places the pressed block first, then the blocks that are connected to it.
    view->SetWorldPosition(position + selectedOffset);
    SnapEngineUtil::PositionBlocks(pickedUp.Blocks, false);
}

void DragAndDrop::RefreshPosition() {
    if (IsDragging())
        Try([&] { Step(finger->position); });
}

void DragAndDrop::EndDrag(Pointer& pointer) {
    if (!IsDragging() || finger.get() != &pointer)
        return;
    // The pointer may have moved since the last `Drag`, so the zone and the snap candidate are
    // determined once more at the final position.
    Try([&] { Step(pointer.position); });
    if (pointer.cancelled)
        ForceEndDrag();
    else
        Drop();
}

void DragAndDrop::ForceEndDrag() {
    // Moves the blocks out of the drop zone, which would otherwise take or delete them. A new block that has not left
    // the palette yet stays over it, and is deleted.
    if (IsDragging() && std::exchange(activeDropZone, {}))
        Try([&] { Step(lastOutside); });
    // Asks again, because the step above can itself have ended the drag.
    if (IsDragging())
        Drop();
}

void DragAndDrop::PointerClick(Pointer& pointer) {
    // Ignores taps in the first 0.2 seconds after this component was created, and the click that
    // follows a drag.
    if (!pointer.IsPrimary() || pointer.dragging || IsDragging() || Time().Time() < graceTime ||
        !SnapSystemFacade::Instance->IsSingleTappingAllowed())
        return;
    view->SnapBlock().OnSingleTap(pointer);
}

// Gives the dragged blocks to a drop zone, or puts them on the canvas. Clears the state of the drag first, so that the
// drag has already ended when drop zones and listeners are called.
void DragAndDrop::Drop() {
    auto blocks = std::exchange(pickedUp, {}).Blocks;
    auto drag = std::move(process);
    auto pointer = std::move(finger);
    auto zone = std::exchange(activeDropZone, {});
    std::erase(SnapBlockManager::Instance->ActiveDragProcesses, this);

    bool isTaken = false;
    // `isTaken` stays false if the zone throws. The blocks are then put on the canvas, and are not
    // left among the held blocks.
    if (zone && view)
        Try([&] { isTaken = GiveToDropZone(*zone, blocks, *pointer); });
    if (!isTaken)
        Try([&] { PutOnCanvas(blocks, drag.get()); });
    else if (drag)
        Try([&] { drag->UnsetBestCandidate(); });
    if (drag)
        Try([&] { drag->EndProcess(); });
    DropZones::Current().BlockDropped();
    Try([&] { BlockDragInteractionManager::Instance->BlockDraggingEnded(isTaken, blocks); });
    Try([&] { SnapSystemFacade::Instance->BlockDraggingEndedCallback(zone.Get(), blocks); });
}

static bool Snap(const SnapCandidate& candidate) {
    SnapSystemFacade::ChangesHeldBack untilAllIsInPlace;
    return SnapModelLogic::SnapFromCandidate(candidate);
}

bool DragAndDrop::GiveToDropZone(IDropZone& zone, const ConnectedBlocks& blocks, Pointer& pointer) const {
    // The zone is asked about the pressed block alone, but receives the whole connected group if
    // it accepts.
    if (!zone.WillAccept({view->SnapBlock().Share()}))
        return false;
    IDropZone::Blocks all;
    for (auto& entry : blocks)
        all.push_back(entry.Block);
    zone.HandleDrop(all, pointer);
    // If the block is still on the canvas or among the held blocks, the zone has not taken it.
    auto parent = view ? view->RootObject()->Parent() : nullptr;
    // A missing parent counts as taken, for example if the zone has destroyed the view.
    return !parent || (parent != SnapSystemConfiguration::Current().ProgrammingParentTransform &&
                       parent != ProgrammingCanvasPropertyManager::Instance->HeldBlocks);
}

void DragAndDrop::PutOnCanvas(const ConnectedBlocks& blocks, DragProcess* drag) const {
    Try([&] { DropZones::Current().BlocksLeft(blocks); });
    // The blocks leave the held blocks before snapping, so that they belong to the canvas whether
    // or not the snap succeeds.
    PutInto(*SnapSystemConfiguration::Current().ProgrammingParentTransform, blocks);
    auto& world = *SnapBlockManager::Instance;
    auto candidate = drag && view ? drag->CurrentlyValidatedCandidate() : nullptr;
    // A failed snap is treated like no candidate: the blocks stay free where they were dropped.
    if (!candidate || !Snap(*candidate)) {
        if (drag)
            drag->UnsetBestCandidate();
        world.RaiseBlocks(blocks);
        PlayInteractionSound("Drop");
        return;
    }
    PlayInteractionSound("Snap");
    Try([&] { BlockDragInteractionManager::Instance->AfterSnap(); });
    Try([&] { SnapSystemFacade::Instance->AfterSnap(); });
    // The group now includes blocks that were on the canvas before. All of them are raised, not
    // just the dragged ones, so that the group stays together in front.
    world.RaiseBlocks(BlockSetCalculator::ConnectedBlockSetFromBlock(candidate->MainPair.Dragged->SnapBlock));
}

bool CreateCodingBlockWithDrag(Pointer& pointer, const std::shared_ptr<BlockDefinition>& definition,
                               const Object* pressed) {
    // A second finger cannot take a new block while other blocks are being dragged.
    if (SnapBlockManager::Instance->AnyBlocksDragged())
        return false;
    float size = pressed ? SizeOf(*pressed) : 1;
    DropZones::Current().CloseForNewBlock();
    InteractionLifespan::SetInteraction(std::make_shared<BlockViewInstantiation>());
    auto view = BlockViewFactory::InitiateBlockDrag(definition, pointer);
    // Ends the interaction if no drag has begun. Otherwise, the interaction of the drag has already replaced this one.
    if (!view || !view->SnapBlockView().RootObject()->Get<DragAndDrop>().IsDragging())
        InteractionLifespan::SetInteraction(nullptr);
    if (view) {
        // Starts at the size of the pressed object, so that the new block seems to come out of it.
        // The condition becomes true when no zone accepts the block any more.
        view->StartSizeAnimation(size, [] { return !DropZones::Current().GetFirstAcceptingDropZone(); });
        // Tells the drop zones and `CameraEdgeAutoPan` where the finger is, because the finger may not move any more.
        view->SnapBlockView().RootObject()->Get<DragAndDrop>().RefreshPosition();
    }
    return view;
}

Ref<BlockDragInteractionManager> BlockDragInteractionManager::Instance;

void BlockDragInteractionManager::Initialize(const Common::ManagerBundle* managers) {
    Instance = this;
    auto& snapping = *managers->GetManager<SnapSystemFacade>();
    snapping.IsBlockDraggingAllowedCallback = InteractionLifespan::CurrentInteractionIsInterruptable;
    snapping.IsSingleTappingAllowedCallback = InteractionLifespan::CurrentInteractionIsInterruptable;
    // The block must already have its view here. The search avoids a second `DragAndDrop` on the
    // same root object, which would handle each drag twice.
    newBlocks = snapping.BlockAddedCallback.Connect(this, [](ISnapBlock& block) {
        if (auto root = block.View->RootObject(); !root->Find<DragAndDrop>())
            root->Add<DragAndDrop>(*block.View);
    });
}

void BlockDragInteraction::EndLifespan() {
    // Puts down blocks that are still held when something else ends the interaction. After a
    // normal drop, the drag is no longer in the list of active ones. The world bounds are updated
    // last, so that they include the final positions.
    SnapSystemFacade::Instance->ForceEndCurrentDragProcesses();
    CameraManager::Instance->EnsureWorldBoundsUpdated();
}

void BlockDragInteractionManager::BlockDraggingStarted() {
    InteractionLifespan::SetInteraction(std::make_shared<BlockDragInteraction>());
}

static void SuspendOutputDisplays(const ConnectedBlocks& blocks, bool suspended) {
    for (auto& entry : blocks)
        if (auto reporter = dynamic_cast<DataBlock*>(entry.Block.get()); reporter && reporter->OutputDisplay)
            reporter->OutputDisplay->SetSuspended(suspended);
}

void BlockDragInteractionManager::BlocksPickedUp(const PickedUpBlocks& pickedUp) {
    SuspendOutputDisplays(pickedUp.Blocks, true);
    // A strip is interrupted only if picking up has separated blocks. Moving a free group as a
    // whole leaves its connections as they were.
    if (!pickedUp.DisconnectedPoints.empty()) {
        IDropZone::Blocks blocks;
        for (auto& entry : pickedUp.Blocks)
            blocks.push_back(entry.Block);
        CanvasLinks::Current().InterruptStrip(blocks);
    }
    ValueFlavourManager::Instance->UpdateFlavours();
    ExecutionHighlightManager::Instance().UpdateExecutionVisuals();
}

void BlockDragInteractionManager::AfterSnap() {
    ValueFlavourManager::Instance->UpdateFlavours();
}

void BlockDragInteractionManager::BlockDraggingEnded(bool intoDropZone, const ConnectedBlocks& blocks) {
    SuspendOutputDisplays(blocks, false);
    Try([] { ExecutionHighlightManager::Instance().UpdateExecutionVisuals(); });
    // If another interaction has already replaced the drag, it must not be ended here, and the
    // canvas is not saved. The output displays above are resumed in either case.
    if (!dynamic_cast<BlockDragInteraction*>(InteractionLifespan::CurrentInteraction()))
        return;
    auto& content = CanvasContent::Current();
    Try([&] { content.BlockDragEnding(intoDropZone); });
    Try([&] { content.SaveCanvas(); });
    InteractionLifespan::SetInteraction(nullptr);
}

// Keeps dragged blocks under their finger if the canvas was moved or zoomed in this frame.
void BlockDragInteractionManager::LateUpdate() {
    auto& camera = *CameraManager::Instance;
    // `std::exchange` returns the value of the previous frame and stores the new one. If the zoom
    // goes from 1 to 1.5, `zoom` is 1 and `cameraZoom` is 1.5, so the drags are refreshed.
    auto position = std::exchange(cameraPosition, camera.CurrentPosition());
    auto zoom = std::exchange(cameraZoom, camera.CurrentZoom());
    if (position == cameraPosition && zoom == cameraZoom)
        return;
    auto& active = SnapBlockManager::Instance->ActiveDragProcesses;
    // Loops over a copy, because a refresh can end drags and so change the list. If refreshing the
    // first drag ends the second, the search finds that it is gone, and the second is skipped.
    for (auto drag : std::vector(active))
        if (std::ranges::find(active, drag) != active.end())
            drag->RefreshPosition();
}

} // namespace Programming
