#pragma once

#include "qbe/snap/SnapSystemFacade.h"

#include <unordered_map>
#include <unordered_set>

namespace Programming {

// Finds the places where the dragged blocks can snap, and shows a preview of the drop: a ghost of the dragged blocks,
// and the other blocks pushed aside. The preview does not change the program.
class DragProcess {
public:
    // `startDragPosition` is the position of the finger in the world when it picked up the blocks.
    DragProcess(const PickedUpBlocks& pickedUpBlocks, const SnapBlockWorld::BlockList& allSnapBlocks,
                Engine::Vector2 startDragPosition);

    void ComputeBestCandidate(Engine::Vector2 pointerPosition) { Show(PickClosestCandidate(pointerPosition)); }
    void UnsetBestCandidate() { Show(nullptr); }
    // Call this after the drop. Removes the ghosts, but leaves the blocks on the canvas where they are.
    void EndProcess();
    // Returns how the blocks would snap if they were dropped now, or null.
    const SnapCandidate* CurrentlyValidatedCandidate() const { return shown; }

private:
    struct Place {
        SnapCandidate Candidate;
        Engine::Vector2 RelDraggedPoint; // relative to the finger
    };

    const SnapCandidate* PickClosestCandidate(Engine::Vector2 pointerPosition) const;
    void Show(const SnapCandidate* candidate);
    void ShowPreview(const SnapCandidate& candidate);
    void RestoreOthers(const BlockPositioningInfo& info);
    void MoveBack(const std::shared_ptr<ISnapBlock>& last);

    const ConnectedBlocks pickedUp;
    std::vector<Place> places;
    const SnapCandidate* shown = nullptr;

    // What the preview has changed. The function for each moved block moves it back.
    std::unordered_map<std::shared_ptr<ISnapBlock>, std::function<void()>> movedBlocks;
    std::vector<Engine::Ref<SnapPoint>> redimensionedPoints;
    Engine::Ref<Engine::Object> ghostParent;
};

} // namespace Programming
