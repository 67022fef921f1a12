/*
 * Checks how worlds take in and give up the views of blocks, what they tell their observer, and
 * how dragging is ended. A view belongs to one world at a time, so adding it to another takes it
 * out of the first. Worlds, views and observers end in different orders here, and none may be used
 * after it is gone. The remaining tests cover drawing depth and the queries for the first and the
 * lowest block.
 */
#include "tests/qbe/model/Programs.h"

using namespace Programming;

namespace {

using Words = std::vector<std::string>;

// Turns notifications into short texts, so that a test can compare their kind and order at once.
// Moves are left out.
struct Listener final : ISnapBlockWorldObserver {
    Words heard;
    void OnBlockAdded(ISnapBlock& block) override { heard.push_back("+" + NameOf(block.Name())); }
    void OnBlockRemoved(ISnapBlock& block) override { heard.push_back("-" + NameOf(block.Name())); }
    void OnBlockMoved(ISnapBlock&) override {}
    void OnBlockResized(ISnapBlock& block) override { heard.push_back("size " + NameOf(block.Name())); }
};

TEST(SnapWorlds, AreLeftForOtherWorldsAndCanEndFirst) {
    // The view and both listeners are declared before the lasting world and are therefore
    // destroyed after it.
    HeadlessView view(MakeBlock("A", BlockShape::Regular), [](HeadlessView&) {});
    Listener first, second;
    SnapBlockWorld world("kept");
    world.SetObserver(second);
    EXPECT_THROW(world.SetObserver(first), std::logic_error);
    {
        auto temporary = SnapSystemFacade::CreateSimpleSnapBlockWorld();
        EXPECT_TRUE(temporary->Name.starts_with("Temporary-"));
        temporary->SetObserver(first);
        temporary->AddView(view);
        world.AddView(view);
        EXPECT_TRUE(temporary->GetAllSnapBlocks().empty());
        EXPECT_EQ(first.heard, (Words{"+A", "-A"}));
        // Moves the view back, so that the temporary world ends while it still holds it. The view
        // must then have no world rather than a dangling one.
        temporary->AddView(view);
    }
    EXPECT_EQ(view.SnapBlockWorld(), nullptr);
    world.AddView(view);
    // The entries come from the first move into this world, the move back to the temporary one and
    // the final return.
    EXPECT_EQ(second.heard, (Words{"+A", "-A", "+A"}));
    EXPECT_EQ(world.GetAllSnapBlocks().size(), 1u);
}

TEST(SnapWorlds, DoNotTellObserversThatAreGone) {
    HeadlessCanvas canvas;
    {
        Listener listener;
        canvas.World.SetObserver(listener);
        canvas.Show(*MakeBlock("A", BlockShape::Regular));
        EXPECT_EQ(listener.heard, (Words{"+A", "size A", "size A"}));
    }
    // Removing blocks is something a world reports. The listener is already destroyed here, so the
    // world must have dropped it by then.
    canvas.World.DeleteAllSnapBlocks();
    EXPECT_TRUE(canvas.Views().empty());
}

TEST(SnapWorlds, DrawEachBlockOverTheOneThatItHangsFrom) {
    HeadlessCanvas canvas;
    auto a = MakeBlock("A", BlockShape::Regular, 1), b = MakeBlock("B", BlockShape::Loop),
         c = MakeBlock("C", BlockShape::Regular), r = MakeBlock("r", BlockShape::RegularData);
    auto attach = [](const std::shared_ptr<Block>& block, const std::shared_ptr<Block>& placed, std::string_view at) {
        SnapSystemFacade::AttachSnapPoint(*block->AnchorSnapPoint, *placed->GetSnapPointByName(at));
    };
    attach(b, a, "flow_out");
    attach(c, b, "inner_start_0");
    attach(r, a, "parameter_0");
    // Showing A is enough for the whole strip: the blocks hanging from it get views too, and the
    // depth lookup below dereferences them.
    canvas.Show(*a);
    auto depth = [](const std::shared_ptr<Block>& block) { return static_cast<HeadlessView&>(*block->View).Depth(); };
    EXPECT_GT(depth(b), depth(a));
    EXPECT_GT(depth(c), depth(b));
    EXPECT_GT(depth(r), depth(a));

    // C lies in the lane of B and is still the lowest, so the search goes into lanes. In the other
    // direction, the parameter r leads back to A.
    EXPECT_EQ(&SnapSystemFacade::GetLowestPositionedBlockInStrip(*a), c.get());
    EXPECT_EQ(&BlockSetCalculator::InitialSnapBlockInBlockSet(*r), a.get());
}

TEST(SnapFacade, LeavesPointsThatDoNotFitAsTheyAre) {
    auto a = MakeBlock("A", BlockShape::Regular), b = MakeBlock("B", BlockShape::Regular);
    // Both anchors are upper points and cannot fit. The call is ignored and does not throw.
    SnapSystemFacade::AttachSnapPoint(*a->AnchorSnapPoint, *b->AnchorSnapPoint);
    EXPECT_FALSE(a->AnchorSnapPoint->ConnectedTo() || b->AnchorSnapPoint->ConnectedTo());
}

// The test supplies what ending means. As with a real drag, that includes leaving the list of
// active drags.
struct Drag final : IDragProcess {
    std::function<void()> End;
    void RefreshPosition() override {}
    void ForceEndDrag() override { End(); }
};

TEST(SnapFacade, EndsTheLatestDragFirstAndEachOnce) {
    SnapBlockManager manager;
    SnapSystemFacade facade;
    manager.Initialize(nullptr);
    facade.Initialize(nullptr);
    EXPECT_TRUE(facade.IsBlockDraggingAllowed() && facade.IsSingleTappingAllowed());
    Words ended;
    std::map<std::string, Drag> drags;
    for (std::string name : {"first", "second", "third"}) {
        // Ending the third drag ends the second as well, so the list shrinks by two during one
        // call. The facade must not go on with a stale position or end the second again. The
        // addresses stay valid while drags are added, because a map does not move its elements.
        drags[name].End = [&, name] {
            std::erase(manager.ActiveDragProcesses, &drags[name]);
            ended.push_back(name);
            if (name == "third")
                drags["second"].End();
        };
        manager.ActiveDragProcesses.push_back(&drags[name]);
    }
    facade.ForceEndCurrentDragProcesses();
    EXPECT_EQ(ended, (Words{"third", "second", "first"}));
    EXPECT_FALSE(facade.AnyBlockCurrentlyBeingDragged());

    auto a = MakeBlock("A", BlockShape::Regular);
    manager.SetBlockSnappability(a->Name(), false);
    EXPECT_TRUE(manager.IsBlockExcludedFromSnapping(*a));
    manager.ResetBlockSnappability();
    EXPECT_FALSE(manager.IsBlockExcludedFromSnapping(*a));
}

} // namespace
