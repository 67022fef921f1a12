/*
 * Adds and removes lanes of a switch block and checks that its numbers, height, snap points and
 * inner blocks follow. Changes go through `AddCase` and `RemoveCase` of the view, which also
 * change the model, and `ExpectOrder` then checks that both agree. Each lane but the last has a
 * number in `AuxiliaryParameters`, and the lane count stays between two and ten.
 */
#include "BlockStage.h"

#include "qbe/views/CanvasLinks.h"
#include "qbe/views/SwitchCaseBlockView.h"
#include "qbe/views/inputs/LiteralInput.h"

#include <random>

using namespace Programming;
using namespace Engine;

namespace {

class SwitchLanesTest : public BlockStage {
protected:
    static std::string Numbers(const Block& block) {
        std::string text;
        for (auto& parameter : block.AuxiliaryParameters)
            text += TextOf(parameter->DefaultValueProvider->Value()) + " ";
        return text;
    }

    // Checks that the first block of each lane lies where it is connected, and that the lanes lie one below the other.
    static void ExpectOrder(InstructionBlock& block) {
        // A failed `ASSERT_` leaves only this method, so callers wrap it in
        // `ASSERT_NO_FATAL_FAILURE` to stop the test as well.
        ASSERT_EQ(block.AuxiliaryParameters.size() + 1, block.InnerCount());
        float above = INFINITY;
        for (std::size_t lane = 0; lane < block.InnerCount(); ++lane) {
            auto& start = *block.GetSnapPointByName(BlockModelFactory::GetInnerStartSnapPointName(lane));
            auto place = PlaceOf(start);
            // An empty lane takes 170, so 169 leaves room for rounding. The first lane is compared
            // with infinity and passes.
            ASSERT_LT(place.y, above - (lane ? 169 : 0));
            above = place.y;
            auto& peer = start.IsConnected() ? *start.ConnectedTo() : start;
            ASSERT_LT((place - PlaceOf(peer)).Length(), 0.01f) << "lane " << lane;
        }
    }
};

TEST_F(SwitchLanesTest, APersonAddsAndRemovesThem) {
    auto block = Make("SwitchCase");
    auto& instruction = static_cast<InstructionBlock&>(*block);
    auto first = Attach(*block, "inner_start_0", "MotorPower"), last = Attach(*block, "inner_start_1", "WaitForTime");
    auto next = Attach(*block, "flow_out", "MotorBrake");
    int recorded = 0;
    CanvasLinks::Current().RecordSwitchLaneCountChanged = [&] { ++recorded; };
    auto& view = dynamic_cast<SwitchCaseInstructionBlockView&>(Show(*block));
    auto height = [&] { return view.Rect().Height(); };
    float before = height();
    EXPECT_EQ(Numbers(*block), "0 ");

    // Two lanes become four, and `last` moves with its lane from index 1 to 3.
    view.AddCase();
    view.AddCase();
    EXPECT_EQ(Numbers(*block), "0 1 2 ");
    EXPECT_EQ(height(), before + 2 * 170);
    ASSERT_NO_FATAL_FAILURE(ExpectOrder(instruction));
    EXPECT_EQ(instruction.Inner(0), first.get());
    EXPECT_EQ(instruction.Inner(3), last.get()) << "new lanes must be added above the last one";

    // Removing index 1 takes away the number 1 and leaves `0 2 `, so 1 is free again for the next
    // lane.
    view.RemoveCase(1);
    view.AddCase();
    EXPECT_EQ(Numbers(*block), "0 2 1 ") << "a new lane must get the smallest free number";

    view.RemoveCase(0);
    EXPECT_FALSE(first->View) << "the blocks in a removed lane must be deleted";
    ASSERT_NO_FATAL_FAILURE(ExpectOrder(instruction));
    // Names follow the position and not the number: the lane that is first now has the number 2
    // but is called `center0`.
    EXPECT_EQ(block->AuxiliaryParameters[0]->ParameterDefinition->Name, "center0");

    while (instruction.InnerCount() > 2)
        view.RemoveCase(0);
    // Counting starts anew at two lanes. The refused removal must not be recorded, and of the 20
    // additions only the 8 that lead up to ten lanes.
    recorded = 0;
    view.RemoveCase(0);
    EXPECT_EQ(instruction.InnerCount(), 2u) << "the last two lanes must stay";
    for (int i = 0; i < 20; ++i)
        view.AddCase();
    EXPECT_EQ(instruction.InnerCount(), 10u);
    EXPECT_EQ(recorded, 8);
    EXPECT_LT((PlaceOf(*next->AnchorSnapPoint) - PlaceOf(*next->AnchorSnapPoint->ConnectedTo())).Length(), 0.01f);
    CanvasLinks::Current() = {};
}

TEST_F(SwitchLanesTest, NewOnesLookLikeTheirBlock) {
    auto block = Make("SwitchCase");
    auto& view = dynamic_cast<SwitchCaseInstructionBlockView&>(Show(*block));
    auto& background = view.BackgroundHandler();
    auto colors = std::make_shared<Material>(Material{Material::Kind::Block, {}, {}});
    // Color and material are set before the lane is added, so its images have to take them over
    // from the block.
    background.SetTint({0.1f, 0.1f, 0.1f, 1});
    background.SetColors(colors);
    auto before = background.BlockBackgroundImages().size();
    view.AddCase();
    // Without new images, the loop below would look only at old ones and prove nothing.
    EXPECT_GT(background.BlockBackgroundImages().size(), before);
    for (auto& image : background.BlockBackgroundImages()) {
        ASSERT_EQ(image->GetColor(), Color(0.1f, 0.1f, 0.1f, 1));
        ASSERT_EQ(image->GetMaterial(), colors);
    }
}

TEST_F(SwitchLanesTest, APickerClosesWithItsLane) {
    auto block = Make("SwitchCase");
    auto& view = dynamic_cast<SwitchCaseInstructionBlockView&>(Show(*block));
    // With only two lanes `RemoveCase` would do nothing, so a third is needed.
    view.AddCase();
    auto& lanes = static_cast<SwitchCaseInstructionBackgroundHandler&>(view.BackgroundHandler()).lanes;
    Ref<IArgumentHandle> value = lanes[0]->laneInputParameter->Handle();
    auto pointer = std::make_shared<Pointer>();
    lanes[0]->laneInputParameter->PointerClick(*pointer);
    Frame();
    ASSERT_TRUE(InteractionLifespan::CurrentInteraction());
    view.RemoveCase(0);
    EXPECT_FALSE(value) << "the value must be gone together with its lane";
    // The handle must be gone at once, but the picker is given a frame to close.
    Frame();
    EXPECT_FALSE(InteractionLifespan::CurrentInteraction());
}

TEST_F(SwitchLanesTest, WhateverIsInThemAndAroundThem) {
    // The fixed seed repeats the same steps in each run: about a third remove a lane, a third add
    // one, and a third insert a block.
    std::mt19937 random(4);
    auto outer = Make("IfSwitch");
    auto block = Attach(*outer, "inner_start_0", "SwitchCase");
    auto& instruction = static_cast<InstructionBlock&>(*block);
    Show(*outer);
    auto& view = dynamic_cast<SwitchCaseInstructionBlockView&>(*block->View->ContentView());
    for (int step = 0; step < 60; ++step) {
        SCOPED_TRACE(step);
        auto lane = random() % instruction.InnerCount();
        if (random() % 3 == 0) {
            // The last lane has no number, so the index is held to the lanes before it: of four
            // lanes, lane 3 becomes 2. As two lanes stay at least, the subtraction cannot wrap
            // around.
            view.RemoveCase(std::min(lane, instruction.InnerCount() - 2));
        } else if (random() % 2) {
            view.AddCase();
        } else {
            constexpr const char* types[]{"MotorPower", "CountLoop", "IfSwitch"};
            auto added = Make(types[random() % 3]);
            // The view has to be made here, as `Show` is not called again in this loop.
            BlockViewFactory::CreateView(added, blocks);
            auto& start = *block->GetSnapPointByName(BlockModelFactory::GetInnerStartSnapPointName(lane));
            ASSERT_TRUE(SnapModelLogic::SnapFromCandidate(
                *SnapModelLogic::ValidateSnapCandidate(*added->AnchorSnapPoint, start, false)));
        }
        ASSERT_NO_FATAL_FAILURE(ExpectOrder(instruction));
        auto& second = *outer->GetSnapPointByName("inner_start_1");
        float bottom = block->View->GetWorldPosition().y - block->View->RootObject()->Rect().Height();
        // The next outer lane must begin below the switch. If the bottom is at 276, for example,
        // the start point of that lane may lie at 199 at most.
        ASSERT_LE(PlaceOf(second).y + 77, bottom) << "the surrounding block must grow, too";
    }
}

} // namespace
