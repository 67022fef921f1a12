#pragma once

#include "DragProcess.h"
#include "DropZones.h"
#include "qbe/persistence/canvas/ValueFlavours.h"

namespace Programming {

// Lets the user drag a block, with the blocks that move along, and drop it into a drop zone, onto other blocks or on
// the canvas. Each block view on the canvas has this component.
class DragAndDrop final : public Engine::Component,
                          public IDragProcess,
                          public Engine::IPotentialDrag,
                          public Engine::IBeginDrag,
                          public Engine::IDrag,
                          public Engine::IEndDrag,
                          public Engine::IPointerClick {
public:
    explicit DragAndDrop(ISnapBlockView& newView);

    bool IsDragging() const { return !pickedUp.Blocks.empty(); }

    void PotentialDrag(Engine::Pointer& pointer) override;
    void BeginDrag(Engine::Pointer& pointer) override;
    void Drag(Engine::Pointer& pointer) override;
    void EndDrag(Engine::Pointer& pointer) override;
    void PointerClick(Engine::Pointer& pointer) override;

    // Moves the dragged blocks back under the finger, for example after the canvas has moved.
    void RefreshPosition() override;
    // Ends the drag although the user has not let go of the blocks. Puts blocks that are over a drop zone back on the
    // canvas.
    void ForceEndDrag() override;

    // Ends the drag, because a disabled component does not receive the end of the touch.
    void Disabled() override { ForceEndDrag(); }

private:
    void PickUp(Engine::Vector2 position);
    void Step(Engine::Vector2 pixels);
    void Drop();
    bool GiveToDropZone(IDropZone& zone, const ConnectedBlocks& blocks, Engine::Pointer& pointer) const;
    void PutOnCanvas(const ConnectedBlocks& blocks, DragProcess* drag) const;

    Engine::Ref<ISnapBlockView> view;
    double graceTime; // taps before this time are ignored: they may come from the finger that created the block
    Engine::Vector2 selectedOffset;          // from the finger to the view
    std::shared_ptr<Engine::Pointer> finger; // drags the block; null if the block is not dragged
    PickedUpBlocks pickedUp;
    std::unique_ptr<DragProcess> process;
    Engine::Ref<IDropZone> activeDropZone;
    Engine::Vector2 lastOutside; // the last position of the finger outside of all drop zones, in pixels
};

// Creates a new block from the palette, which the pointer then drags. The block has the size of `pressed` until it
// leaves the palette. Returns whether a block was created. That is not possible while another finger drags blocks.
bool CreateCodingBlockWithDrag(Engine::Pointer& pointer, const std::shared_ptr<BlockDefinition>& definition,
                               const Engine::Object* pressed = nullptr);

// Adds a `DragAndDrop` to every block on the canvas, and begins and ends the interaction for each drag.
class BlockDragInteractionManager final : public Engine::Component, public Common::IManager {
public:
    static Engine::Ref<BlockDragInteractionManager> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override {
        return Common::DependsOn<SnapSystemFacade, ValueFlavourManager>();
    }

    void BlockDraggingStarted();
    void BlocksPickedUp(const PickedUpBlocks& pickedUp);
    void AfterSnap();
    void BlockDraggingEnded(bool intoDropZone, const ConnectedBlocks& blocks);

    void LateUpdate() override;

private:
    Engine::Connection newBlocks;
    Engine::Vector2 cameraPosition;
    float cameraZoom = 0;
};

} // namespace Programming
