#pragma once

#include "BlockSetCalculator.h"
#include "foundation/managers/IManager.h"

#include <functional>
#include <set>

namespace Programming {

class ISnapBlockWorldObserver : public Engine::Trackable {
public:
    virtual void OnBlockAdded(ISnapBlock& block) = 0;
    virtual void OnBlockRemoved(ISnapBlock& block) = 0;
    virtual void OnBlockMoved(ISnapBlock& block) = 0;
    virtual void OnBlockResized(ISnapBlock& block) = 0;

protected:
    ~ISnapBlockWorldObserver() = default;
};

// A set of blocks with views that can snap to each other: the canvas, or a temporary place where blocks are assembled
// off screen.
class SnapBlockWorld : public Engine::Trackable {
public:
    explicit SnapBlockWorld(std::string name) : Name(std::move(name)) {}
    SnapBlockWorld(const SnapBlockWorld&) = delete;
    virtual ~SnapBlockWorld() = default;

    const std::string Name;

    // Throws if there already is an observer.
    void SetObserver(ISnapBlockWorldObserver& newObserver);
    ISnapBlockWorldObserver* Observer() const { return observer.Get(); }

    // Adds the view to this world, and removes it from its previous world.
    void AddView(ISnapBlockView& view);
    void RemoveView(ISnapBlockView& view);

    void PositionAndPlaceStrip(ISnapBlockView& view, Engine::Vector2 position);
    // Updates the sizes and positions of this block and all blocks connected to it, and draws them on top of all
    // others.
    void PlaceStrip(ISnapBlock& startBlock);
    void RaiseBlocks(const ConnectedBlocks& blocks);
    // Draws each block over its parent, the block that its anchor point is connected to.
    void FixRelativeDepths(const ConnectedBlocks& blocks);

    using BlockList = std::vector<std::shared_ptr<ISnapBlock>>;
    BlockList GetAllSnapBlocks() const;
    BlockList GetBlocksSatisfying(const std::function<bool(ISnapBlock&)>& criterion) const;
    BlockList GetAllConnectedSnapBlocksForBlock(ISnapBlock& block) const;

    void DeleteSnapBlock(ISnapBlock& block);
    void DeleteAllSnapBlocks();

private:
    std::vector<Engine::Ref<ISnapBlockView>> viewsOnCanvas;
    Engine::Ref<ISnapBlockWorldObserver> observer;
};

class IDragProcess {
public:
    virtual ~IDragProcess() = default;
    // Moves the dragged blocks back under the finger, for example after the canvas has moved.
    virtual void RefreshPosition() = 0;
    // Ends the drag although the user has not let go of the blocks.
    virtual void ForceEndDrag() = 0;
};

// The blocks on the visible canvas.
class SnapBlockManager final : public SnapBlockWorld, public Common::IManager {
public:
    SnapBlockManager() : SnapBlockWorld("RealWorld") {}
    static Engine::Ref<SnapBlockManager> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;

    std::vector<IDragProcess*> ActiveDragProcesses;
    bool AnyBlocksDragged() const { return !ActiveDragProcesses.empty(); }

    // Allows or forbids snapping for the block with this `ISnapBlock::Name`.
    void SetBlockSnappability(const std::string& name, bool snappable);
    void ResetBlockSnappability() { nonSnappableBlocks.clear(); }
    bool IsBlockExcludedFromSnapping(const ISnapBlock& block) const {
        return nonSnappableBlocks.contains(block.Name());
    }

private:
    std::set<std::string> nonSnappableBlocks;
};

} // namespace Programming
