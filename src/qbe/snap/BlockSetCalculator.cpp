/*
 * Works out which blocks and points are touched when blocks are picked up, snapped or resized, by
 * following connections from point to point. `PickUpSet` and `ConnectedBlockSet` give `Walk` a
 * callback that appends to the list being walked, so the list is result and queue in one. Resizing
 * uses its own depth-first stack, and `WithDependents` follows size formulas instead. Connections,
 * sizes and views stay as they are; the caller acts on the returned lists.
 */
#include "BlockSetCalculator.h"

#include "SnapCandidate.h"
#include "foundation/logging/Log.h"

#include <algorithm>
#include <stdexcept>
#include <unordered_set>

namespace Programming {

namespace {

Logger::ILog& log = Logger::LogManager::GetLogger("Modules.SnapSystem.BlockSetCalculator");

// `Walk` keeps no set of visited blocks, so a loop of connections would make its list grow
// forever. This limit turns that into an exception.
constexpr std::size_t MostEntries = 100000;

std::string NameOf(const SnapPoint* point) {
    return point ? point->Name : "null";
}

[[noreturn]] void FailWithLoop(const ConnectedBlocks& blocks) {
    int number = 0;
    for (auto& [block, via, cause, parent] : blocks)
        log.Debug("- #", ++number, ": ", block->Name(), ".", NameOf(via.Get()), " <~ ",
                  cause ? cause->SnapBlock.Name() + "." + cause->Name : "null");
    throw std::logic_error("Block loop error!");
}

// Goes through all `blocks`, including those that `handle` adds, and calls `handle` for their connections. Leaves out
// the connection through which a block was found, and connections to its `ParentBlock`, because they lead back.
template <class Handle>
void Walk(ConnectedBlocks& blocks, std::string_view what, const Handle& handle) {
    // Uses an index, and copies the entry below, because `handle` appends to `blocks`, which can
    // reallocate it.
    for (std::size_t i = 0; i < blocks.size(); ++i) {
        if (i % 100 == 99)
            log.Error(what, ": Got ", blocks.size(), " blocks (processing #", i, "). Potential loop?");
        if (i > MostEntries)
            FailWithLoop(blocks);
        auto entry = blocks[i];
        for (auto& point : entry.Block->SnapPoints)
            if (!(entry.BlockSnapPoint == point.get()) && point->IsConnected() &&
                &point->ConnectedTo()->SnapBlock != entry.ParentBlock)
                handle(entry, *point, *point->ConnectedTo());
    }
}

// A block reached from an inner point gets the owner of that point as its parent, and the blocks
// after it inherit this parent. If L contains A and then B, A gets L from the connection and B
// gets it from A, so `Walk` does not return from B to L.
ConnectedBlock Reached(SnapPoint& point, SnapPoint& cause, ISnapBlock* fallbackParent) {
    bool isInside = cause.Attributes.Surface == SnapSurface::Inner;
    return {point.SnapBlock.Share(), &point, &cause, isInside ? &cause.SnapBlock : fallbackParent};
}

// Returns the changed points and all points whose sizes depend on them, including those of connected blocks.
std::vector<SnapPoint*> WithDependents(std::vector<SnapPoint*> changed, FormulaEnvironment& environment) {
    std::vector<SnapPoint*> affected;
    // A point can be listed as affected before its own dependents are followed, so two sets are
    // needed: `known` keeps the result free of duplicates, and `handled` ends the search even if
    // formulas depend on each other in a circle.
    std::unordered_set<SnapPoint*> known, handled;
    auto add = [&](SnapPoint& point) {
        if (known.insert(&point).second)
            affected.push_back(&point);
    };
    while (!changed.empty()) {
        auto& point = *changed.back();
        changed.pop_back();
        if (!handled.insert(&point).second)
            continue;
        for (auto& fellow : point.SnapBlock.SnapPoints) {
            if (fellow.get() == &point) {
                add(point);
            } else if (fellow->DimensionFormula.DependsOnFellowSnapPoint(point)) {
                add(*fellow);
                auto peer = environment.GetPeerOf(*fellow);
                if (peer && peer->DimensionFormula.DependsOnPeer())
                    changed.push_back(peer);
            }
        }
    }
    return affected;
}

} // namespace

namespace BlockSetCalculator {

ConnectedBlocks PickUpSet(ISnapBlock& heldBlock, std::vector<SnapPoint*>& disconnectedPoints) {
    ConnectedBlocks blocks{{heldBlock.Share()}};
    Walk(blocks, "PickUp", [&](const ConnectedBlock& entry, SnapPoint& point, SnapPoint& peer) {
        // For a block held in the middle of a strip, the point towards the next block is sticky
        // and its peer is not, so that block comes along. The point towards the previous block is
        // not sticky, so its peer is reported as disconnected. Inner sockets are neither followed
        // nor reported.
        bool comesAlong =
            point.IsInner() ? point.IsKnob() : point.Attributes.Sticky && !peer.Attributes.Sticky && !peer.IsInner();
        if (comesAlong)
            blocks.push_back(Reached(peer, point, entry.ParentBlock));
        else if (!point.IsInner())
            disconnectedPoints.push_back(&peer);
    });
    return blocks;
}

ConnectedBlocks ConnectedBlockSet(ConnectedBlock initial) {
    ConnectedBlocks blocks{std::move(initial)};
    Walk(blocks, "CalculateBlocksToPosition", [&](const ConnectedBlock& entry, SnapPoint& point, SnapPoint& peer) {
        if (point.IsInner() && point.IsSocket())
            return;
        // If `entry` was reached from inside one of its lanes, the search only continues to the blocks that move along
        // when `entry` is dragged, and not to those before `entry`.
        if (entry.BlockSnapPoint && entry.BlockSnapPoint->IsInner() &&
            (!point.Attributes.Sticky || peer.Attributes.Sticky))
            return;
        blocks.push_back(Reached(peer, point, entry.ParentBlock));
    });
    return blocks;
}

ConnectedBlocks ConnectedBlockSetFromBlock(ISnapBlock& initial) {
    return ConnectedBlockSet({initial.Share()});
}

ISnapBlock& InitialSnapBlockInBlockSet(ISnapBlock& block) {
    auto first = &block;
    while (first->AnchorSnapPoint && first->AnchorSnapPoint->IsConnected())
        first = &first->AnchorSnapPoint->ConnectedTo()->SnapBlock;
    return *first;
}

// Returns the blocks that need a new position, each with the connection that determines it. If A
// and B of the strip A, B, C were resized, the search starts at A and returns B and C. A is left
// out because nothing before it can push it.
ConnectedBlocks BlocksPushedByResizing(std::span<SnapPoint* const> redimensionedPoints,
                                       FormulaEnvironment& environment) {
    std::vector<ISnapBlock*> resized;
    std::unordered_set<ISnapBlock*> waiting;
    for (auto point : redimensionedPoints)
        if (waiting.insert(&point->SnapBlock).second)
            resized.push_back(&point->SnapBlock);

    auto anchorPeer = [&](ISnapBlock& block) {
        return block.AnchorSnapPoint ? environment.GetPeerOf(*block.AnchorSnapPoint) : nullptr;
    };
    ConnectedBlocks pushed;
    for (auto block : resized) {
        if (!waiting.contains(block))
            continue;
        // Climbs to the highest block in an unbroken chain of resized blocks, so that one search
        // covers them all and lists parents before their children.
        for (auto peer = anchorPeer(*block); peer && waiting.contains(&peer->SnapBlock); peer = anchorPeer(*block))
            block = &peer->SnapBlock;
        ConnectedBlocks stack{{block->Share(), block->AnchorSnapPoint, anchorPeer(*block)}};
        while (!stack.empty()) {
            auto entry = std::move(stack.back());
            stack.pop_back();
            waiting.erase(entry.Block.get());
            for (auto& point : entry.Block->SnapPoints) {
                auto peer = point->IsAnchorPoint() ? nullptr : environment.GetPeerOf(*point);
                // Does not go from a lane back out to the enclosing block, and follows an inner
                // point only to a block that is anchored there. The last block of a lane is
                // therefore not reached a second time from the end of the lane.
                if (peer && !peer->IsInner() && (!point->IsInner() || peer->IsAnchorPoint()))
                    stack.push_back(Reached(*peer, *point, entry.ParentBlock));
            }
            if (entry.CauseSnapPoint)
                pushed.push_back(std::move(entry));
        }
    }
    return pushed;
}

std::vector<SnapPoint*> AffectedSnapPoints(const SnapCandidate& candidate) {
    std::vector<SnapPoint*> changed;
    auto add = [&](const SnapCandidate::SnapPair& pair) {
        for (auto point : {pair.Dragged.Get(), pair.Placed.Get()})
            if (point->DimensionFormula.DependsOnPeer())
                changed.push_back(point);
    };
    add(candidate.MainPair);
    for (auto& pair : candidate.ExtraPairs)
        add(pair);
    // The search has to cross the planned connections, which the blocks themselves do not have
    // yet.
    HypotheticalFormulaEnvironment environment(candidate);
    return WithDependents(std::move(changed), environment);
}

std::vector<SnapPoint*> AffectedSnapPoints(std::span<SnapPoint* const> changedPoints, FormulaEnvironment& environment) {
    std::vector<SnapPoint*> changed;
    std::ranges::copy_if(changedPoints, std::back_inserter(changed),
                         [](auto point) { return point->DimensionFormula.DependsOnPeer(); });
    return WithDependents(std::move(changed), environment);
}

} // namespace BlockSetCalculator

} // namespace Programming
