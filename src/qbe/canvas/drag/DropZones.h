#pragma once

#include "engine/ui/Pointer.h"
#include "qbe/snap/SnapBlockWorld.h"
#include "qbe/views/CanvasLinks.h"

namespace Programming {

// An area that takes the blocks that the user drops on it, for example to delete them. Blocks that are dropped
// elsewhere stay on the canvas.
class IDropZone {
public:
    using Blocks = SnapBlockWorld::BlockList;

    virtual ~IDropZone() = default;

    virtual bool CloseWhenNewBlockIsDraggedIntoCanvas() const = 0;
    virtual void CloseDropZone() = 0;

    virtual bool IsOverDropZone(Engine::Vector2 pointerWorldPosition) = 0;
    virtual int DropZonePriority() const = 0; // the zone with the highest priority gets the blocks
    // Change how a dragged block looks while it is over the zone. Called for each dragged block when the blocks enter
    // or leave the zone. `ShowBlockAsNotOverZone` is also called with null when the zone is disabled.
    virtual void ShowBlockAsOverZone(ISnapBlockView* blockView) = 0;
    virtual void ShowBlockAsNotOverZone(ISnapBlockView* blockView) = 0;

    // Returns whether the zone takes the dropped blocks. Called before `HandleDrop`. The list only contains the block
    // that the finger holds, without those attached to it.
    virtual bool WillAccept(const Blocks& blocks) = 0;
    // The zone decides what happens to the blocks. If it does nothing with them, they are put back on the canvas.
    virtual void HandleDrop(const Blocks& blocks, Engine::Pointer& pointer) = 0;
};

// Keeps track of the drop zones that the dragged blocks are over.
class DropZones {
public:
    static DropZones& Current() {
        static DropZones zones;
        return zones;
    }

    void RegisterDropZone(IDropZone& dropZone);
    void UnregisterDropZone(IDropZone& dropZone);
    // Closes all zones whose `CloseWhenNewBlockIsDraggedIntoCanvas` returns true. Call this before a new block is
    // dragged onto the canvas.
    void CloseForNewBlock();

    // Call this when the dragged blocks have moved. Notifies the zones that the blocks have entered or left.
    void BlockPositionUpdated(const ConnectedBlocks& blocks, Engine::Vector2 pointerWorldPosition);
    IDropZone* GetFirstAcceptingDropZone() const;
    void BlockDropped();
    // Call this before dropped blocks are put on the canvas. They get their normal look back, which the zones may have
    // changed.
    void BlocksLeft(const ConnectedBlocks& blocks);

private:
    using Zones = std::vector<Engine::Ref<IDropZone>>;

    Zones all, hovered;
    ConnectedBlocks held; // the dragged blocks
};

// Returns whether the rectangles overlap in the world. Edges that only touch do not count.
bool RectOverlaps(const Engine::Rectangle& first, const Engine::Rectangle& second);

// The base class of rectangular drop zones, on the screen or on the canvas. Only enabled zones take blocks.
class AbstractBlockDropZone : public Engine::Component, public IDropZone {
public:
    bool CloseWhenNewBlockIsDraggedIntoCanvas() const override { return false; }
    void CloseDropZone() override { GetObject().Destroy(); }
    bool IsOverDropZone(Engine::Vector2 pointerWorldPosition) override;
    void ShowBlockAsOverZone(ISnapBlockView* blockView) override;
    void ShowBlockAsNotOverZone(ISnapBlockView* blockView) override;
    bool WillAccept(const Blocks&) override { return true; }

    void Enabled() override { DropZones::Current().RegisterDropZone(*this); }
    void Disabled() override { DropZones::Current().UnregisterDropZone(*this); }
};

// A drop zone that interrupts the strips that are running the dropped blocks. Despite its name, it does not delete the
// blocks: they return to the canvas.
class InterruptingDeletionDropZone : public AbstractBlockDropZone {
public:
    int Priority = 0;

    int DropZonePriority() const override { return Priority; }
    void HandleDrop(const Blocks& blocks, Engine::Pointer&) override { CanvasLinks::Current().InterruptStrip(blocks); }
};

} // namespace Programming
