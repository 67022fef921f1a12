#pragma once

#include "DragProcess.h"
#include "DropZones.h"
#include "qbe/persistence/canvas/ValueFlavours.h"

namespace Programming {

// Lets a finger take a block off the canvas, with all that hangs from it, and put it down: into a drop zone, onto other
// blocks, or where it is. One sits on each block's view.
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

    // The canvas moved under the finger.
    void RefreshPosition() override;
    void ForceEndDrag() override;

    // The view goes, or nobody would hear of the finger's end.
    void Disabled() override { ForceEndDrag(); }

private:
    void PickUp(Engine::Vector2 position);
    void Step();
    void Drop();
    bool GiveToDropZone(IDropZone& zone, const ConnectedBlocks& blocks, Engine::Pointer& pointer) const;
    void PutOnCanvas(const ConnectedBlocks& blocks, DragProcess* drag) const;

    Engine::Ref<ISnapBlockView> view;
    double graceTime;                        // a view that was just made is not tapped by the finger that made it
    Engine::Vector2 selectedOffset;          // from the finger to the view
    std::shared_ptr<Engine::Pointer> finger; // while it drags
    PickedUpBlocks pickedUp;
    std::unique_ptr<DragProcess> process;
    Engine::Ref<IDropZone> activeDropZone;
};

// A new block comes out of the palette and hangs from the finger that pulled it. It has the size of what was pressed
// there until it leaves the palette. Answers whether there is one: not while another finger holds something.
bool CreateCodingBlockWithDrag(Engine::Pointer& pointer, const std::shared_ptr<BlockDefinition>& definition,
                               const Engine::Object* pressed = nullptr);

// Gives every block of the canvas its `DragAndDrop`, and each drag its interaction.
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
