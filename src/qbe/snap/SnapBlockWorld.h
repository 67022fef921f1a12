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

// Blocks with views that can snap to each other: the canvas, or a place where blocks are put together off screen.
class SnapBlockWorld : public Engine::Trackable {
public:
    explicit SnapBlockWorld(std::string name) : Name(std::move(name)) {}
    SnapBlockWorld(const SnapBlockWorld&) = delete;
    virtual ~SnapBlockWorld() = default;

    const std::string Name;

    // Whoever sets the observer does so only once.
    void SetObserver(ISnapBlockWorldObserver& newObserver);
    ISnapBlockWorldObserver* Observer() const { return observer.Get(); }

    // The view leaves the world that it was in.
    void AddView(ISnapBlockView& view);
    void RemoveView(ISnapBlockView& view);

    void PositionAndPlaceStrip(ISnapBlockView& view, Engine::Vector2 position);
    // Sizes and places everything that hangs from the block, on top of all others.
    void PlaceStrip(ISnapBlock& startBlock);
    void RaiseBlocks(const ConnectedBlocks& blocks);
    // Draws each block over the one that it hangs from.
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
    // The canvas moved under the finger: what it holds stays there.
    virtual void RefreshPosition() = 0;
    // As if the finger had left the screen where it is.
    virtual void ForceEndDrag() = 0;
};

// The canvas that is seen.
class SnapBlockManager final : public SnapBlockWorld, public Common::IManager {
public:
    SnapBlockManager() : SnapBlockWorld("RealWorld") {}
    static Engine::Ref<SnapBlockManager> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;

    std::vector<IDragProcess*> ActiveDragProcesses;
    bool AnyBlocksDragged() const { return !ActiveDragProcesses.empty(); }

    // Whether blocks of that name snap at all.
    void SetBlockSnappability(const std::string& name, bool snappable);
    void ResetBlockSnappability() { nonSnappableBlocks.clear(); }
    bool IsBlockExcludedFromSnapping(const ISnapBlock& block) const {
        return nonSnappableBlocks.contains(block.Name());
    }

private:
    std::set<std::string> nonSnappableBlocks;
};

} // namespace Programming
