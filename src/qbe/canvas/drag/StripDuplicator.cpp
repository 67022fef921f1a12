/*
 * Copies a strip of blocks and either gives the copy to the finger or places it below the
 * original. `DuplicateStrip` does the shared part and stores the original and the copy in
 * `duplicate`; its two callers decide where the copy goes. The duplication lasts until the copy is
 * placed or `LateUpdate` finds that no blocks are dragged. The remaining methods end value picking
 * and open the editing of a comment.
 */
#include "StripDuplicator.h"

#include "DragAndDrop.h"
#include "qbe/canvas/CanvasContent.h"
#include "qbe/canvas/CanvasScene.h"
#include "qbe/canvas/Interactions.h"
#include "qbe/canvas/ProgrammingCanvasView.h"
#include "qbe/canvas/camera/CameraManager.h"
#include "qbe/views/CanvasLinks.h"
#include "qbe/views/inputs/LiteralInput.h"

namespace Programming {

using namespace Engine;

Ref<StripDuplicator> StripDuplicator::Instance;

void StripDuplicator::Initialize(const Common::ManagerBundle*) {
    Instance = this;
    IBlockActions::Current = this;
    // The reference lets the function answer false once this component is gone.
    CanvasLinks::Current().HasDuplicate = [self = Ref<StripDuplicator>(this)] { return self && self->HasEvent(); };
}

void StripDuplicator::ClearCurrentEvent() {
    duplicate.reset();
    CameraManager::Instance->EnsureWorldBoundsUpdated();
}

// Ends the duplication when the copy is no longer dragged, however the drag has ended. Otherwise no other drag could
// begin.
void StripDuplicator::LateUpdate() {
    if (HasEvent() && !SnapBlockManager::Instance->AnyBlocksDragged())
        ClearCurrentEvent();
}

// Returns false if no duplication interaction is active, and true otherwise, even if no copy could
// be made. Callers therefore have to check `HasEvent` as well.
bool StripDuplicator::DuplicateStrip(Block& block) {
    if (!dynamic_cast<DuplicationInteraction*>(InteractionLifespan::CurrentInteraction()))
        return false;
    if (auto copy = CanvasContent::Current().DuplicateBlocks(block)) {
        duplicate = {block, copy};
        // The copy starts exactly on top of the original, so a finger that presses the original is
        // also over the copy.
        SnapBlockManager::Instance->PositionAndPlaceStrip(*copy, block.View->GetWorldPosition());
        if (auto& sounds = SnapSystemConfiguration::Current().SnapSoundRepo)
            sounds->PlaySound("Duplicate");
        std::vector<std::string> names;
        // If the copy does not start with an instruction, the list stays empty, but the callback
        // still runs.
        for (auto next = dynamic_cast<InstructionBlock*>(&copy->SnapBlock()); next; next = next->NextInstruction())
            names.push_back(next->Name());
        Guard("whoever hears of duplicates", [&] { BlocksDuplicatedCallback(names); });
    }
    InteractionLifespan::SetInteraction(nullptr);
    return true;
}

bool StripDuplicator::DuplicateUnderPointer(Block& block, Pointer& pointer) {
    if (!DuplicateStrip(block))
        return false;
    if (!HasEvent())
        return true;
    auto& copy = *duplicate->View->RootObject();
    // The touch began on the original. Redirecting the pointer makes the copy the target of the
    // rest of the drag, and the two events that normally open a drag are sent by hand, in their
    // usual order.
    pointer.pressed = pointer.dragTarget = pointer.under = copy;
    pointer.dragging = true;
    Send(&copy, &IPotentialDrag::PotentialDrag, pointer);
    Send(&copy, &IBeginDrag::BeginDrag, pointer);
    // If the drag was refused, the copy would stay hidden exactly over the original, so it is
    // placed below instead.
    if (!copy.Get<DragAndDrop>().IsDragging())
        PlaceActiveDuplicate();
    return true;
}

bool StripDuplicator::DuplicateInPlace(Block& block, Pointer&) {
    if (!DuplicateStrip(block))
        return false;
    if (HasEvent())
        PlaceActiveDuplicate();
    return true;
}

void StripDuplicator::PlaceActiveDuplicate() {
    constexpr float gapBelowInstruction = 80, gapBelowReporter = 105;
    auto [original, copy] = *duplicate;
    auto& lowest = SnapSystemFacade::GetLowestPositionedBlockInStrip(*original);
    bool isInstruction = dynamic_cast<InstructionBlock*>(&lowest);
    // For a content height of 100, this gives 180 below an instruction and 205 below another
    // block, before scaling to world units.
    float down =
        lowest.View->ContentView()->RectTransform().Height() + (isInstruction ? gapBelowInstruction : gapBelowReporter);
    Vector2 place{original->View->GetWorldPosition().x,
                  lowest.View->GetWorldPosition().y - down * CanvasScene::UnitScale};
    SnapBlockManager::Instance->PositionAndPlaceStrip(*copy, place);
    // An empty lane can extend further down than the lowest block. The copy must lie below the lane, because it would
    // otherwise look like a part of the lane.
    auto boundsOf = [](ISnapBlock& block) {
        return ProgrammingCanvasPropertyManager::Instance->MainCanvasView->CalculateWorldBoundsForBlockStrip(block);
    };
    // Measured after the first placement, since the bounds depend on where the copy is. If its top
    // is at 3 and the lower edge of the original strip at 2.5, 0.5 is covered, and the copy moves
    // down by 0.7.
    float covered = boundsOf(copy->SnapBlock()).Max().y - boundsOf(*original).y;
    if (covered > 0)
        SnapBlockManager::Instance->PositionAndPlaceStrip(*copy, {place.x, place.y - covered - 0.2f});
    ClearCurrentEvent();
    StartRoutine(AnimateCameraTo(copy));
}

// Takes the reference by value because the routine outlives the call that started it. The block
// may be deleted during the wait, hence the check after it.
Routine StripDuplicator::AnimateCameraTo(Ref<ISnapBlockView> copy) {
    co_await NextFrame();
    if (!copy)
        co_return;
    auto& camera = *CameraManager::Instance;
    auto bounds = ProgrammingCanvasPropertyManager::Instance->MainCanvasView->CalculateWorldBoundsForBlockStrip(
        copy->SnapBlock());
    camera.AnimateCameraTo(bounds.Center(), camera.CurrentZoom(), 0.7f);
}

void StripDuplicator::EndValuePicking() {
    // Leaves an interaction of another kind running.
    if (dynamic_cast<InputAdornerInteractionLifespan*>(InteractionLifespan::CurrentInteraction()))
        InteractionLifespan::SetInteraction(nullptr);
}

void StripDuplicator::EditComment(CommentBlock& block) {
    // The two functions below run after this method has returned, when the block may no longer
    // exist. They capture this reference, which they can test, instead of `block`.
    Ref<CommentBlock> comment = block;
    auto write = [comment](const std::string& text) {
        if (comment)
            comment->SetComment(text);
    };
    auto deleteComment = [comment] {
        if (!comment)
            return;
        // The step is recorded while the comment is still on the canvas.
        CanvasContent::Current().RecordStep();
        comment->View->DeleteBlock();
    };
    InteractionLifespan::SetInteraction(
        std::make_shared<CommentEditInteraction>(block.CommentContent, write, deleteComment));
}

} // namespace Programming
