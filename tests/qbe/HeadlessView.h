/*
 * Lays out blocks and connects them by calculation alone. `HeadlessCanvas` owns the views, each
 * view shares ownership of its block, and the block points back to its view. Sizes arrive through
 * `UpdateSizeForSnapPoint`, `PositionOf` turns them into positions, and `UpdatePositionRelativeTo`
 * moves a view so that two snap points meet. A deletion starts in the view and ends in the canvas,
 * whose callback destroys the view.
 */
#pragma once

#include "qbe/model/Block.h"
#include "qbe/model/BlockModelFactory.h"
#include "qbe/snap/SnapSystemFacade.h"

#include <algorithm>
#include <functional>
#include <map>

namespace Programming {

// A block view without graphics. It owns its block, and computes the positions of snap points from the sizes that it
// was given.
class HeadlessView final : public Engine::Trackable, public ISnapBlockView {
public:
    HeadlessView(std::shared_ptr<ISnapBlock> newBlock, std::function<void(HeadlessView&)> newDestroy)
        : block(std::move(newBlock)), destroy(std::move(newDestroy)) {
        // The block keeps this plain pointer, so the view must not move in memory.
        block->View = this;
    }

    ISnapBlock& SnapBlock() const override { return *block; }
    Programming::SnapBlockWorld* SnapBlockWorld() const override { return world.Get(); }
    void SetSnapBlockWorld(Programming::SnapBlockWorld* newWorld) override { world = newWorld; }
    ISnapBlockContentView* ContentView() const override { return nullptr; }
    Engine::Object* RootObject() const override { return nullptr; }
    Engine::Object* ViewObject() const override { return nullptr; }

    Engine::Vector2 GetWorldPosition() const override { return position; }
    void SetWorldPosition(Engine::Vector2 newPosition) override { position = visualPosition = newPosition; }
    Engine::Vector2 VisualPosition() const override { return visualPosition; }
    // Remembers the visual position of this moment. Running the action later sets both positions
    // to it, so the view must still exist then.
    std::function<void()> ActionToResetToCurrentPosition() override {
        return [this, where = visualPosition] { SetWorldPosition(where); };
    }
    void UpdatePositionRelativeTo(const SnapPoint& cause, const SnapPoint& own, bool onlyVisual) override {
        auto& other = static_cast<HeadlessView&>(*cause.SnapBlock.View);
        // The bracket is the distance from the view to its own snap point. With the view at x =
        // 10, its point at 12 and the other point at 30, the view moves to 30 - 2 = 28. Both views
        // must be of this class.
        visualPosition = other.PositionOf(cause) - (PositionOf(own) - visualPosition);
        if (!onlyVisual)
            position = visualPosition;
    }
    void UpdateSizeForSnapPoint(const SnapPoint& point, const SnapPointDimension& dimension, bool,
                                bool onlyVisual) override {
        // Previews leave the sizes alone, so they do not affect `PositionOf`. The key is the
        // address of the snap point, which must therefore stay the same.
        if (!onlyVisual)
            sizes[&point] = dimension;
    }
    Engine::Vector2 NonPreviewAttachPointPosition(const SnapPoint& point) const override { return PositionOf(point); }
    void OnBlockResized(float, float) override {}

    void DrawOnTop() override { depth = ++highest; }
    void DrawOver(ISnapBlockView& other) override {
        auto theirs = static_cast<HeadlessView&>(other).depth;
        // The small step puts the view above the other one, but below a view with the next whole
        // number: 3 becomes 3.001, still under 4.
        if (depth < theirs)
            depth = theirs + 0.001;
    }
    void DrawUnder(ISnapBlockView&) override {}
    double Depth() const { return depth; } // the higher, the later it is drawn
    void Fade(bool) override {}
    void SetGhostAtCurrentPosition(Engine::Object&) override {}
    void RemoveGhost(bool) override {}

    void DeleteBlock() override {
        block->OnDeleteBlock();
        world->RemoveView(*this);
        // The callback destroys this view, including its member `destroy`, so it is moved to a
        // local variable first. Nothing may use the view after the call.
        auto last = std::move(destroy);
        last(*this);
    }

    SnapPointDimension SizeOf(const SnapPoint& point) const {
        auto found = sizes.find(&point);
        return found == sizes.end() ? SnapPointDimension() : found->second;
    }

    // Returns the position of a snap point. Parameters lie side by side, then come the lanes, one below the other, and
    // then the next block.
    Engine::Vector2 PositionOf(const SnapPoint& point) const {
        float right = 0, down = 0, longestLane = 0;
        for (auto& own : block->SnapPoints) {
            auto size = SizeOf(*own);
            bool isInner = own->Attributes.Surface == SnapSurface::Inner, isStart = isInner && own->IsKnob();
            if (isStart)
                down += size.Side1;
            if (own.get() == &point && own->Attributes.PhysicalDirection == PhysicalDirection::Down)
                return visualPosition + Engine::Vector2{right + size.Side1, 0};
            if (own.get() == &point && isInner)
                return visualPosition + Engine::Vector2{right, -down};
            if (isStart) {
                down += size.Side2;
                longestLane = std::max(longestLane, size.Depth);
            } else if (own->Attributes.PhysicalDirection == PhysicalDirection::Down) {
                right += size.Total();
            }
        }
        // Only points outside the parameters and lanes get here. The next block follows after the
        // parameters and the longest lane: with a total of 5 and lanes of depth 4 and 7, at x =
        // 12. Other points lie at the view's own position.
        bool isFlowOut = point.Attributes.PhysicalDirection == PhysicalDirection::Right;
        return visualPosition + Engine::Vector2{isFlowOut ? right + longestLane : 0, 0};
    }

private:
    std::shared_ptr<ISnapBlock> block;
    std::function<void(HeadlessView&)> destroy;
    Engine::Ref<Programming::SnapBlockWorld> world;
    Engine::Vector2 position, visualPosition;
    double depth = 0;
    // Shared by the views of all canvases, so each call of `DrawOnTop` yields a new highest value.
    inline static double highest = 0;
    std::map<const SnapPoint*, SnapPointDimension> sizes;
};

// A canvas without graphics. Tests can pick up its blocks and drop them where they fit.
class HeadlessCanvas {
public:
    SnapBlockManager World;

    HeadlessCanvas() = default;
    // The callbacks in the views point to this canvas, so a copy could not use them.
    HeadlessCanvas(const HeadlessCanvas&) = delete;
    ~HeadlessCanvas() { World.DeleteAllSnapBlocks(); }

    // The reference stays valid while the canvas grows, because `views` holds pointers. It ends
    // when the block is deleted.
    HeadlessView& AddView(std::shared_ptr<ISnapBlock> block) {
        views.push_back(std::make_unique<HeadlessView>(std::move(block), [this](HeadlessView& view) {
            std::erase_if(views, [&](auto& own) { return own.get() == &view; });
        }));
        World.AddView(*views.back());
        return *views.back();
    }

    // Creates views for a block and for all blocks that are connected to it, directly or through others.
    void Show(ISnapBlock& start) {
        // Every block needs its view before the strip is positioned, because
        // `UpdatePositionRelativeTo` uses the neighbour's view unchecked. Blocks that already have
        // one keep it, so repeated calls add no duplicates.
        for (auto& entry : BlockSetCalculator::ConnectedBlockSetFromBlock(start))
            if (!entry.Block->View)
                AddView(entry.Block);
        World.PositionAndPlaceStrip(*start.View, {});
    }

    std::vector<SnapCandidate> PlacesFor(const PickedUpBlocks& picked) const {
        return SnapModelLogic::RelevantSnapCandidates(World.GetAllSnapBlocks(), picked);
    }

    // Connects the picked-up blocks at the place `candidate`. Returns false if they no longer fit.
    bool Drop(const SnapCandidate& candidate) {
        if (!SnapModelLogic::SnapFromCandidate(candidate))
            return false;
        // Runs after connecting, so the set also contains the blocks that the dragged ones were
        // attached to.
        World.RaiseBlocks(BlockSetCalculator::ConnectedBlockSetFromBlock(candidate.MainPair.Dragged->SnapBlock));
        return true;
    }

    static void Delete(const PickedUpBlocks& picked) {
        for (auto& entry : picked.Blocks)
            if (entry.Block->View)
                entry.Block->View->DeleteBlock();
    }

    const std::vector<std::unique_ptr<HeadlessView>>& Views() const { return views; }

private:
    std::vector<std::unique_ptr<HeadlessView>> views;
};

} // namespace Programming
