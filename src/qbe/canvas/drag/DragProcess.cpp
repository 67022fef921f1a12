/*
 * Matches the dragged blocks with snap points on the canvas and previews the drop. The constructor
 * collects the possible places once, at pick-up, and each later finger position is compared with
 * that list. `Show` switches from one preview to the next, while `movedBlocks` and
 * `redimensionedPoints` record what has to be undone. `shown` points into `places`, so that vector
 * must stay unchanged after construction. `EndProcess` comes last.
 */
#include "DragProcess.h"

#include "engine/scene/World.h"

namespace Programming {

using Engine::Vector2;

namespace {

bool IsExcluded(const SnapCandidate& candidate) {
    auto& facade = *SnapSystemFacade::Instance;
    return facade.IsBlockExcludedFromSnapping(candidate.MainPair.Placed->SnapBlock) ||
           facade.IsBlockExcludedFromSnapping(candidate.MainPair.Dragged->SnapBlock);
}

// Returns the point of the dragged blocks that the user has to bring close to the snap point on the canvas. Usually,
// this is the snap point of the dragged blocks. If they connect at two snap points, it can also be the second one, or
// the middle between the two.
Vector2 DraggedPosition(const SnapCandidate& candidate) {
    auto& dragged = *candidate.MainPair.Dragged;
    auto pair = candidate.OtherPair();
    auto other = pair ? pair->Dragged.Get() : nullptr;
    // The second pair is ignored if the main dragged point is the anchor, or if the second point
    // has no attach point.
    if (!other || !other->AttachPoint || dragged.IsAnchorPoint())
        return dragged.VisualPosition();
    // For a main point at (0, 0) and a second one at (0, -100), the result is (0, -100) if the
    // second is the anchor, otherwise (0, -50).
    return other->IsAnchorPoint() ? other->VisualPosition() : (dragged.VisualPosition() + other->VisualPosition()) / 2;
}

// Validates the candidate again, because another finger may have changed the blocks since it was found.
bool StillFits(const SnapCandidate& candidate) {
    auto &dragged = candidate.MainPair.Dragged, &placed = candidate.MainPair.Placed;
    // The references are tested first because the snap points may be gone. Validation must then
    // return this same candidate; a different way to connect the two points does not count.
    return dragged && placed && placed->SnapBlock.View &&
           SnapModelLogic::ValidateSnapCandidate(*dragged, *placed, true) == candidate;
}

} // namespace

DragProcess::DragProcess(const PickedUpBlocks& pickedUpBlocks, const SnapBlockWorld::BlockList& allSnapBlocks,
                         Vector2 startDragPosition)
    : pickedUp(pickedUpBlocks.Blocks) {
    for (auto& candidate : SnapModelLogic::RelevantSnapCandidates(allSnapBlocks, pickedUpBlocks)) {
        auto& [dragged, placed] = candidate.MainPair;
        if (!dragged->AttachPoint || !placed->AttachPoint || IsExcluded(candidate))
            continue;
        // Stored before any preview pushes blocks aside, so the target does not move away from the
        // finger while its own preview is shown.
        candidate.Position = placed->VisualPosition();
        // Must be computed before the candidate is moved from. If the finger is at (10, 5) and the
        // dragged point at (12, 9), this is (2, 4); with the finger at (30, 20), the point is then
        // taken to be at (32, 24).
        auto relative = DraggedPosition(candidate) - startDragPosition;
        places.push_back({std::move(candidate), relative});
    }
}

void DragProcess::EndProcess() {
    // Does not use `Show(nullptr)`, because that would move the pushed blocks back and resize the
    // snap points.
    if (shown && shown->MainPair.Placed)
        shown->MainPair.Placed->Behaviour->OnPreviewEnd();
    shown = nullptr;
    SnapEngineUtil::RemoveGhosts(pickedUp, true);
    if (ghostParent)
        ghostParent->Destroy();
}

const SnapCandidate* DragProcess::PickClosestCandidate(Vector2 pointerPosition) const {
    auto limit = SnapSystemConfiguration::Current().SnapDistanceLimit;
    const SnapCandidate* closest = nullptr;
    float shortest = 0;
    for (auto& [candidate, relative] : places) {
        Vector2 way = candidate.Position - pointerPosition - relative;
        // The limit applies to each axis on its own. With a limit of (50, 30), a way of (40, 20)
        // passes, but (10, 35) does not, although it is shorter.
        if (std::abs(way.x) > limit.x || std::abs(way.y) > limit.y)
            continue;
        float distance = way.Length();
        if (closest && distance >= shortest)
            continue;
        closest = &candidate;
        shortest = distance;
    }
    // Validates just the closest place. If it no longer fits, the result is null and the second
    // closest is not tried.
    return closest && StillFits(*closest) ? closest : nullptr;
}

void DragProcess::Show(const SnapCandidate* candidate) {
    // Comparing addresses is enough, since candidates stay in `places`. A finger that moves near
    // the same place therefore does not rebuild the preview.
    if (candidate == shown)
        return;
    if (shown && shown->MainPair.Placed)
        shown->MainPair.Placed->Behaviour->OnPreviewEnd();
    shown = candidate;
    if (candidate) {
        candidate->MainPair.Placed->Behaviour->OnPreviewStart();
        ShowPreview(*candidate);
    } else {
        // An empty info keeps nothing of the old preview, so all recorded changes are undone.
        RestoreOthers({});
        SnapEngineUtil::RemoveGhosts(pickedUp, false);
    }
}

void DragProcess::ShowPreview(const SnapCandidate& candidate) {
    auto info = SnapModelLogic::CalculateBlocksToPosition(candidate);
    HypotheticalFormulaEnvironment environment(candidate);
    // Has to run before anything is positioned below, because it records the current position of
    // the blocks about to be pushed.
    RestoreOthers(info);

    // The dragged blocks go to their snapped position just long enough to set the ghosts there.
    // These actions, created before that move, then bring them back.
    std::vector<std::function<void()>> backUnderTheFinger;
    for (auto& entry : info.DraggedBlocks)
        if (entry.Block->View)
            backUnderTheFinger.push_back(entry.Block->View->ActionToResetToCurrentPosition());
    SnapEngineUtil::RedimensionSnapPoints(info.SnapPointsToRedimension, environment, true);
    SnapEngineUtil::PositionBlocks(info.DraggedBlocks, false);
    SnapEngineUtil::PositionBlocks(info.PlacedBlocksToPush, true);

    if (!ghostParent)
        ghostParent = Engine::World::Current().Scene().AddChild("Ghosts");
    ghostParent->SetParent(*candidate.MainPair.Placed->SnapBlock.View->RootObject(), Engine::Object::Keep::World);
    SnapEngineUtil::SetGhostsAtCurrentPosition(pickedUp, *ghostParent);
    for (auto& goBack : backUnderTheFinger)
        goBack();
}

// Restores everything that the previous preview has changed and the new one does not change.
void DragProcess::RestoreOthers(const BlockPositioningInfo& info) {
    NormalFormulaEnvironment real;
    std::unordered_set<SnapPoint*> redimensioned(info.SnapPointsToRedimension.begin(),
                                                 info.SnapPointsToRedimension.end());
    // Points that the new preview resizes as well are skipped here, as `ShowPreview` sizes them
    // next.
    for (auto& point : redimensionedPoints)
        if (point && !redimensioned.contains(point.Get()))
            SnapModelLogic::AdjustSize(*point, real, false);
    redimensionedPoints.assign(redimensioned.begin(), redimensioned.end());

    std::unordered_set<ISnapBlock*> pushed;
    for (auto& entry : info.PlacedBlocksToPush) {
        pushed.insert(entry.Block.get());
        // Keeps the first recorded position. If one preview pushes a block from 0 to -50 and the
        // next one to -80, it still returns to 0.
        if (entry.Block->View && !movedBlocks.contains(entry.Block))
            movedBlocks.emplace(entry.Block, entry.Block->View->ActionToResetToCurrentPosition());
    }
    // Collects the blocks before moving them, because `MoveBack` removes entries from `movedBlocks`.
    std::vector<std::shared_ptr<ISnapBlock>> back;
    for (auto& [block, goBack] : movedBlocks)
        if (!pushed.contains(block.get()))
            back.push_back(block);
    for (auto& block : back)
        MoveBack(block);
}

// Follows the anchors from `last` up to the blocks it hangs on, as long as those were moved too,
// then restores them from the top down. If C hangs on B and B on A, the chain is C, B, A, and A is
// placed first, because B and C are aligned with their parent.
void DragProcess::MoveBack(const std::shared_ptr<ISnapBlock>& last) {
    std::vector<decltype(movedBlocks)::node_type> chain;
    for (auto block = last; block;) {
        // Taking the entry out means that a later call for the same block finds nothing and does
        // no work.
        auto moved = movedBlocks.extract(block);
        if (!moved)
            break;
        chain.push_back(std::move(moved));
        auto anchor = block->AnchorSnapPoint;
        block = anchor && anchor->IsConnected() ? anchor->ConnectedTo()->SnapBlock.Share() : nullptr;
    }
    for (auto moved = chain.rbegin(); moved != chain.rend(); ++moved) {
        auto& block = *moved->key();
        auto anchor = block.AnchorSnapPoint;
        // A block that hangs on nothing returns to its recorded position. The others are aligned
        // with the snap point they are connected to.
        if (!anchor || !anchor->IsConnected())
            moved->mapped()();
        else if (block.View)
            block.View->UpdatePositionRelativeTo(*anchor->ConnectedTo(), *anchor, false);
    }
}

} // namespace Programming
