#pragma once

#include "engine/ui/Pointer.h"
#include "qbe/snap/SnapBlockWorld.h"
#include "qbe/views/CanvasLinks.h"

namespace Programming {

// An area of the screen that takes dragged blocks over, instead of letting them snap or lie on the canvas.
class IDropZone {
public:
    using Blocks = SnapBlockWorld::BlockList;

    virtual ~IDropZone() = default;

    virtual bool CloseWhenNewBlockIsDraggedIntoCanvas() const = 0;
    virtual void CloseDropZone() = 0;

    virtual bool IsOverDropZone(Engine::Vector2 pointerWorldPosition) = 0;
    virtual int DropZonePriority() const = 0; // the highest gets the blocks
    // For each dragged block; none when the zone itself is about to go.
    virtual void ShowBlockAsOverZone(ISnapBlockView* blockView) = 0;
    virtual void ShowBlockAsNotOverZone(ISnapBlockView* blockView) = 0;

    // Asked with the one block that the finger holds.
    virtual bool WillAccept(const Blocks& blocks) = 0;
    // What becomes of the blocks is up to the zone. Those that it leaves alone lie on the canvas again.
    virtual void HandleDrop(const Blocks& blocks, Engine::Pointer& pointer) = 0;
};

// Knows which zones the dragged blocks are over.
class DropZones {
public:
    static DropZones& Current() {
        static DropZones zones;
        return zones;
    }

    void RegisterDropZone(IDropZone& dropZone);
    void UnregisterDropZone(IDropZone& dropZone);
    // Before a new block is dragged into the canvas.
    void CloseForNewBlock();

    // Tells the zones.
    void BlockPositionUpdated(const ConnectedBlocks& blocks, Engine::Vector2 pointerWorldPosition);
    IDropZone* GetFirstAcceptingDropZone() const;
    void BlockDropped();
    // They are no longer over any zone.
    void BlocksLeft(const ConnectedBlocks& blocks);

private:
    using Zones = std::vector<Engine::Ref<IDropZone>>;

    Zones all, hovered;
    ConnectedBlocks held; // over those
};

// Whether both cover some of the same room in the world; edges that only touch do not.
bool RectOverlaps(const Engine::Rectangle& first, const Engine::Rectangle& second);

// What zones have in common: their rectangle, on the screen or in the canvas's world. Each takes part while it is
// enabled.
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

// What runs on the blocks ends; they stay as they are.
class InterruptingDeletionDropZone : public AbstractBlockDropZone {
public:
    int Priority = 0;

    int DropZonePriority() const override { return Priority; }
    void HandleDrop(const Blocks& blocks, Engine::Pointer&) override { CanvasLinks::Current().InterruptStrip(blocks); }
};

} // namespace Programming
