/*
 * Checks what block views show only for a while: previews, ghosts and execution highlights. Each
 * is set by one call and then taken back, replaced or applied by another, and the tests compare
 * places, images and events in between.
 */
#include "BlockStage.h"

#include "qbe/model/BlockEvents.h"
#include "qbe/views/ExecutionHighlightManager.h"
#include "tests/engine/PackagedPictures.h"

using namespace Programming;
using namespace Engine;

namespace {

class SnapBlockViewTest : public BlockStage {};

TEST_F(SnapBlockViewTest, PreviewsMoveAndSizeOnlyWhatIsDrawn) {
    auto block = Make("IfSwitch"), next = Attach(*block, "flow_out", "MotorBrake");
    auto& content = Show(*block);
    auto& view = *next->View;
    auto& drawn = view.ContentView()->RectTransform();
    auto& out = *block->GetSnapPointByName("flow_out");
    const auto outPlace = PlaceOf(out), place = view.GetWorldPosition();

    // Depth 300 instead of 150 makes the block 150 wider, 398 + 150 = 548, and moves `flow_out` to
    // the right by as much. As this is a preview, `NonPreviewAttachPointPosition` must still give
    // the old place.
    block->View->UpdateSizeForSnapPoint(*block->GetSnapPointByName("inner_start_0"), {77, 77, 300}, true, true);
    view.UpdatePositionRelativeTo(out, *next->AnchorSnapPoint, true);
    EXPECT_EQ(content.Rect().Width(), 548);
    EXPECT_EQ(PlaceOf(out), outPlace + Vector2(150, 0));
    EXPECT_EQ(block->View->NonPreviewAttachPointPosition(out), outPlace);
    EXPECT_EQ(view.GetWorldPosition(), place);
    EXPECT_EQ(drawn.WorldPosition().Flat(), place + Vector2(150, 0));
    // Taken while the content is drawn 150 to the right of its view. Calling it later must bring
    // both of them there, although the preview has been undone by then.
    auto stay = view.ActionToResetToCurrentPosition();

    block->View->UpdateSizeForSnapPoint(*block->GetSnapPointByName("inner_start_0"), {77, 77, 150}, false, false);
    view.UpdatePositionRelativeTo(out, *next->AnchorSnapPoint, false);
    EXPECT_EQ(block->View->NonPreviewAttachPointPosition(out), outPlace);
    EXPECT_EQ(drawn.WorldPosition().Flat(), place);
    stay();
    EXPECT_EQ(view.GetWorldPosition(), place + Vector2(150, 0));
    EXPECT_EQ(drawn.WorldPosition().Flat(), place + Vector2(150, 0));
}

TEST_F(SnapBlockViewTest, GhostsShowAllPiecesWhereTheyAre) {
    auto block = Make("IfSwitch");
    auto& content = Show(*block);
    auto& parent = NewSurface("Ghosts", {0, 0, 10, 10});
    auto shown = [&] {
        std::vector<std::array<Vector2, 4>> corners;
        for (auto image : parent.FindAllInChildren<Image>())
            if (image->IsRunning())
                corners.push_back(image->Rect().WorldCorners());
        return corners;
    };
    block->View->SetGhostAtCurrentPosition(parent);
    auto first = shown();
    std::size_t pieces = 0;
    for (auto& image : content.BackgroundHandler().BlockBackgroundImages())
        if (image->IsRunning()) {
            ++pieces;
            EXPECT_THAT(first, testing::Contains(image->Rect().WorldCorners())) << image->GetObject().Name();
        }
    EXPECT_EQ(first.size(), pieces + 2) << "the two empty lanes must have a ghost, too";

    auto count = parent.ChildCount();
    auto inside = Attach(*block, "inner_start_0", "MotorPower");
    Show(*block);
    block->View->SetGhostAtCurrentPosition(parent);
    EXPECT_EQ(shown().size(), first.size()) << "one lane is no longer empty, the other has a bar now";
    // At most two more children are allowed, so the second ghost has to reuse images of the first.
    EXPECT_LE(parent.ChildCount(), count + 2);
    block->View->RemoveGhost(false);
    EXPECT_TRUE(shown().empty());
    block->View->RemoveGhost(true);
    EXPECT_EQ(parent.ChildCount(), 0u);

    PackagedPictures pictures;
    auto comment = Make("Comment");
    Show(*comment);
    comment->View->SetGhostAtCurrentPosition(parent);
    EXPECT_EQ(shown().size(), 1u);
}

TEST_F(SnapBlockViewTest, HighlightsWaitForAGoodMoment) {
    auto& manager = ExecutionHighlightManager::Instance();
    auto runs = Make("MotorBrake"), ends = Make("MotorBrake"), gone = Make("MotorBrake"), never = Make("MotorBrake");
    auto instruction = Make("MotorBrake");
    for (auto& block : {runs, ends, gone, never})
        Show(*block);
    std::string heard;
    auto shown = BlockEvents::Instance().ExecutionShown.Connect([&](const BlockEvents::Execution& execution) {
        // Blocks other than `runs` are written as `ends`, so an event from `gone` or `never` would
        // also spoil the expected text.
        heard += &execution.Block == runs.get() ? "runs" : "ends";
        heard += execution.Executing ? "+ " : "- ";
    });
    const HighlightingSource source{{ExecutionStripID::Kind::Strip, 7}, instruction.get()};
    // `ends` must already be executing, so that there is something to switch off later.
    for (auto& block : {instruction, ends})
        block->ShowAsExecuting(source.StripID, instruction.get());
    heard.clear();

    // The last request for a block counts: `runs` is switched off and then on, and only `runs+ `
    // may be heard. `never` was not executing, so switching it off is no event.
    manager.SetHighlighting(*runs, std::nullopt);
    manager.SetHighlighting(*runs, source);
    manager.SetHighlighting(*gone, source);
    manager.SetHighlighting(*ends, std::nullopt);
    manager.SetHighlighting(*never, std::nullopt);
    gone->View->DeleteBlock();
    // Drops the test's own pointer while a request for the block is still waiting. The update must
    // pass over it.
    gone.reset();
    // A frame alone must not apply the requests. `UpdateExecutionVisuals` does, and a second call
    // must not repeat them.
    Frame();
    EXPECT_EQ(heard, "");
    manager.UpdateExecutionVisuals();
    EXPECT_EQ(heard, "runs+ ends- ");
    manager.UpdateExecutionVisuals();
    EXPECT_EQ(heard, "runs+ ends- ");
}

} // namespace
