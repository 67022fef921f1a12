#pragma once

#include "qbe/snap/SnapSystemFacade.h"

#include <unordered_map>
#include <unordered_set>

namespace Programming {

// Knows all places where the blocks under a finger could snap, and shows what a drop would do: a ghost of them, and the
// blocks on the canvas pushed aside. What it shows changes no program.
class DragProcess {
public:
    // The finger's place in the world when it took hold.
    DragProcess(const PickedUpBlocks& pickedUpBlocks, const SnapBlockWorld::BlockList& allSnapBlocks,
                Engine::Vector2 startDragPosition);

    void ComputeBestCandidate(Engine::Vector2 pointerPosition) { Show(PickClosestCandidate(pointerPosition)); }
    void UnsetBestCandidate() { Show(nullptr); }
    // After the drop. What it did to the blocks on the canvas stays.
    void EndProcess();
    // What a drop would do now.
    const SnapCandidate* CurrentlyValidatedCandidate() const { return shown; }

private:
    struct Place {
        SnapCandidate Candidate;
        Engine::Vector2 RelDraggedPoint; // from the finger
    };

    const SnapCandidate* PickClosestCandidate(Engine::Vector2 pointerPosition) const;
    void Show(const SnapCandidate* candidate);
    void ShowPreview(const SnapCandidate& candidate);
    void RestoreOthers(const BlockPositioningInfo& info);
    void MoveBack(const std::shared_ptr<ISnapBlock>& last);

    const ConnectedBlocks pickedUp;
    std::vector<Place> places;
    const SnapCandidate* shown = nullptr;

    // What the preview has changed, with the way back.
    std::unordered_map<std::shared_ptr<ISnapBlock>, std::function<void()>> movedBlocks;
    std::vector<Engine::Ref<SnapPoint>> redimensionedPoints;
    Engine::Ref<Engine::Object> ghostParent;
};

} // namespace Programming
