/*
 * Keeps the list of views in a world, tells the observer when blocks come and go, and lays out and
 * stacks connected blocks. `PlaceStrip` does the full layout: it collects the blocks, recalculates
 * their sizes, applies sizes and then positions, and finally fixes the drawing order. The queries
 * and deletions go through the list of views or the connections of a block.
 */
#include "SnapBlockWorld.h"

#include "SnapEngineUtil.h"

#include <algorithm>
#include <stdexcept>
#include <unordered_set>

namespace Programming {

void SnapBlockWorld::SetObserver(ISnapBlockWorldObserver& newObserver) {
    if (observer)
        throw std::logic_error("Observer already set");
    observer = &newObserver;
}

void SnapBlockWorld::AddView(ISnapBlockView& view) {
    auto old = view.SnapBlockWorld();
    // Leaves the old world first, so that its observer hears of the removal before the observer of
    // this world hears of the addition.
    if (old && old != this)
        old->RemoveView(view);
    view.SetSnapBlockWorld(this);
    viewsOnCanvas.push_back(&view);
    if (observer)
        observer->OnBlockAdded(view.SnapBlock());
}

void SnapBlockWorld::RemoveView(ISnapBlockView& view) {
    // Searches backwards, because clearing a canvas removes the last view first.
    auto found = std::find_if(viewsOnCanvas.rbegin(), viewsOnCanvas.rend(), [&](auto& own) { return own == &view; });
    // The base of a reverse iterator is one element further on. For b in a, b, c, `found.base()`
    // is c, and `std::next(found).base()` is b, the one to erase.
    if (found != viewsOnCanvas.rend())
        viewsOnCanvas.erase(std::next(found).base());
    if (observer)
        observer->OnBlockRemoved(view.SnapBlock());
}

void SnapBlockWorld::PositionAndPlaceStrip(ISnapBlockView& view, Engine::Vector2 position) {
    view.SetWorldPosition(position);
    PlaceStrip(view.SnapBlock());
}

void SnapBlockWorld::PlaceStrip(ISnapBlock& startBlock) {
    auto blocks = BlockSetCalculator::ConnectedBlockSetFromBlock(startBlock);
    NormalFormulaEnvironment environment;
    // Recalculates all sizes, because they are not kept up to date while the blocks have no views. Begins at the last
    // block, because a calculation that begins at the first block would recurse through the whole strip.
    for (auto& entry : blocks)
        for (auto& point : entry.Block->SnapPoints)
            point->CurrentDimensions = {};
    // All sizes were cleared in a separate loop before this one, because evaluating a point can
    // read others through `GetValueOf`, which returns a stored size as long as it is marked valid,
    // even if it is outdated.
    for (auto entry = blocks.rbegin(); entry != blocks.rend(); ++entry)
        for (auto& point : entry->Block->SnapPoints)
            point->CurrentDimensions = environment.Evaluate(*point);
    SnapEngineUtil::RedimensionBlocks(blocks, environment, false);
    SnapEngineUtil::PositionBlocks(blocks, false);
    RaiseBlocks(blocks);
}

void SnapBlockWorld::RaiseBlocks(const ConnectedBlocks& blocks) {
    // Goes backwards, so that the first block ends up above the later ones. `FixRelativeDepths`
    // then corrects this for blocks that have a parent.
    for (auto entry = blocks.rbegin(); entry != blocks.rend(); ++entry)
        if (entry->Block->View)
            entry->Block->View->DrawOnTop();
    FixRelativeDepths(blocks);
}

void SnapBlockWorld::FixRelativeDepths(const ConnectedBlocks& blocks) {
    std::unordered_set<ISnapBlock*> pending;
    for (auto& entry : blocks)
        pending.insert(entry.Block.get());
    auto parentOf = [](ISnapBlock& block) -> ISnapBlock* {
        auto anchor = block.AnchorSnapPoint;
        return anchor && anchor->IsConnected() ? &anchor->ConnectedTo()->SnapBlock : nullptr;
    };
    for (auto& entry : blocks) {
        std::vector<ISnapBlock*> chain;
        // Erasing from `pending` both tests and marks a block, so the climb ends at blocks that
        // are outside the list or already done. For C, A, B, where C hangs on B and B on A, the
        // chain is C, B, A. It is processed in reverse: B is drawn over A before C is drawn over
        // B, so no parent moves after its child.
        for (auto block = entry.Block.get(); block && pending.erase(block); block = parentOf(*block))
            chain.push_back(block);
        for (auto block = chain.rbegin(); block != chain.rend(); ++block)
            if (auto parent = parentOf(**block); parent && parent->View && (*block)->View)
                (*block)->View->DrawOver(*parent->View);
    }
}

SnapBlockWorld::BlockList SnapBlockWorld::GetAllSnapBlocks() const {
    return GetBlocksSatisfying([](ISnapBlock&) { return true; });
}

SnapBlockWorld::BlockList SnapBlockWorld::GetBlocksSatisfying(const std::function<bool(ISnapBlock&)>& criterion) const {
    BlockList blocks;
    for (auto& view : viewsOnCanvas)
        if (view && criterion(view->SnapBlock()))
            blocks.push_back(view->SnapBlock().Share());
    return blocks;
}

SnapBlockWorld::BlockList SnapBlockWorld::GetAllConnectedSnapBlocksForBlock(ISnapBlock& block) const {
    // A block that was reached in two ways is also in this list twice.
    BlockList blocks;
    for (auto& entry : BlockSetCalculator::ConnectedBlockSetFromBlock(block))
        blocks.push_back(entry.Block);
    return blocks;
}

void SnapBlockWorld::DeleteSnapBlock(ISnapBlock& block) {
    block.View->DeleteBlock();
}

void SnapBlockWorld::DeleteAllSnapBlocks() {
    // Iterates over a copy, because `DeleteBlock` removes the view from `viewsOnCanvas`.
    auto views = viewsOnCanvas;
    for (auto view = views.rbegin(); view != views.rend(); ++view)
        if (*view)
            (*view)->DeleteBlock();
}

Engine::Ref<SnapBlockManager> SnapBlockManager::Instance;

void SnapBlockManager::Initialize(const Common::ManagerBundle*) {
    Instance = this;
}

// A block can snap unless its name is in the set, so repeating a call changes nothing.
void SnapBlockManager::SetBlockSnappability(const std::string& name, bool snappable) {
    if (snappable)
        nonSnappableBlocks.erase(name);
    else
        nonSnappableBlocks.insert(name);
}

} // namespace Programming
