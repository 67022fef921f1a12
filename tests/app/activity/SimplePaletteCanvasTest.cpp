/*
 * Checks that the palette follows the project's own composite blocks as they are created, opened
 * and closed. The test reads the offered names from the view after each step, so every change of
 * the project has to show up as a change of that list.
 */
#include "app/activity/palette/SimplePaletteCanvas.h"

#include "tests/qbe/bridge/BridgeTest.h"

using namespace Kinetra;
using namespace Programming;

namespace {

TEST_F(BridgeTest, SimplePaletteOffersUserMadeBlocksAndTheirParameters) {
    auto& palette = NewObject("Palette").Add<SimplePaletteCanvas>(*bridge);
    auto project = Open(bridge->ProjectHandler.CreateProject());
    auto& view = *palette.GetObject().FindInChildren<PalettePresentation>(Engine::Inactive::Include);
    auto offered = [&] {
        std::vector<std::string> names;
        for (auto block : view.paletteContainer->FindAllInChildren<DisplayBlock>())
            names.push_back(block->BlockDefinition()->TypeName());
        return names;
    };
    palette.Show();
    EXPECT_THAT(offered(), testing::IsEmpty());
    palette.SelectGroup(PaletteGroup::Composite);
    // The group may already hold blocks, so later counts are compared with this one rather than
    // with a fixed number.
    auto inLibrary = offered().size();
    view.createCompositeBlockButton->Submit();
    view.createCompositeBlockButton->Submit();
    auto made = project->LocalCompositeBlockNames();
    ASSERT_EQ(made.size(), 1u) << "a new block must replace an empty one";
    EXPECT_EQ(offered().size(), inLibrary + 1);

    BlockHandling::OpenCompositeBlock(BlockDefinitionManager::Instance->GetBlockDefinition(made[0]).get());
    TakePictures(); // the canvas changes only after its thumbnail is taken
    Frames(5);
    EXPECT_THAT(offered(), testing::IsSupersetOf({"Parameter-B1", "Parameter-N1", "StripParameter-1"}));
    // This block makes the composite non-empty, so the last click on the button has to add a
    // second composite instead of replacing the first.
    DragIn("WaitForTime", {0, 0});
    bridge->CompositeBlockEditingHandler->EndCompositeBlockEditing();
    TakePictures();
    Frames(5);
    EXPECT_EQ(offered().size(), inLibrary + 1);
    view.createCompositeBlockButton->Submit();
    EXPECT_EQ(project->LocalCompositeBlockNames().size(), 2u) << "a block that is not empty must be kept";
}

} // namespace
