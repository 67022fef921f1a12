/*
 * Compares block sizes on the canvas and in the palette with fixed numbers, then compares the
 * views of randomly filled blocks with places computed from the model. For the second part,
 * `RandomBlocks` connects blocks in the model, `Show` gives them views, and `PlaceInModel` adds up
 * snap point dimensions to tell where each point should lie. The seed in the trace lets a failing
 * case be repeated.
 */
#include "BlockStage.h"

#include "qbe/snap/DimensionConsts.h"
#include "qbe/views/DisplayBlock.h"

#include <random>

using namespace Programming;
using namespace Engine;

namespace {

class BlockSizesTest : public BlockStage {};

TEST_F(BlockSizesTest, EveryShapeGrowsWithWhatIsInIt) {
    struct Case {
        const char* type;
        std::vector<std::pair<const char*, const char*>> inside; // snap points, and the blocks to attach there
        Vector2 size, paletteSize;
    };
    // An attached block widens its parent by its own width less that of the empty input:
    // `PlusOperator` is 356 wide, and with another one inside it is 562, as 356 - 150 + 356. The
    // palette size comes from the definition alone, so both `CountLoop` rows expect {250, 174}.
    for (auto& [type, inside, size, paletteSize] : std::vector<Case>{
             {"MotorBrake", {}, {164, 154}, {164, 154}},
             {"TachoMotorSpeedDuration", {}, {464, 154}, {332, 154}},
             {"WaitForTrue", {{"parameter_0", "LessThanOperator"}}, {370, 154}, {164, 154}},
             {"Start", {}, {186, 154}, {186, 154}},
             {"StartOnTrue", {}, {211, 154}, {211, 154}},
             {"End", {}, {186, 154}, {186, 154}},
             {"CountLoop", {}, {364, 174}, {250, 174}},
             {"CountLoop", {{"inner_start_0", "MotorPower"}}, {514, 174}, {250, 174}},
             {"LoopForever", {}, {364, 174}, {250, 174}},
             {"VariableScope", {}, {414, 174}, {250, 154}},
             {"IfSwitch", {}, {398, 324}, {258, 154}},
             {"IfSwitch", {{"inner_start_0", "MotorPower"}}, {548, 409}, {258, 154}},
             {"SwitchCase", {}, {616, 324}, {258, 154}},
             {"TimerRead", {}, {144, 87}, {144, 87}},
             {"OrientationAngle", {}, {294, 87}, {208, 87}},
             {"PlusOperator", {}, {356, 85}, {249, 119}},
             {"PlusOperator", {{"parameter_1", "PlusOperator"}}, {562, 85}, {249, 119}},
         }) {
        SCOPED_TRACE(type);
        auto block = Make(type);
        std::vector<std::shared_ptr<Block>> held;
        for (auto& [point, content] : inside)
            held.push_back(Attach(*block, point, content));
        EXPECT_EQ(Show(*block).Rect().Size(), size);
        EXPECT_EQ(block->View->RootObject()->Rect().Size(), size);
        auto& display = DisplayBlockFactory::CreateDisplayBlock(block->Definition(), canvas.GetObject());
        EXPECT_EQ(display.Size(), paletteSize);
        display.GetObject().Destroy();
    }
}

// Fills blocks at random. Connected snap points must then lie on each other, and where the model expects them.
class RandomBlocks {
public:
    explicit RandomBlocks(unsigned seed) : random(seed) {}

    // Fills each input and lane of the block at random, or leaves it empty.
    void Fill(Block& block, int depth = 0) {
        // Depth ends the recursion: inputs are filled at depths 0 to 2, and lanes, with up to
        // three blocks each, at depths 0 and 1.
        for (auto& parameter : block.Parameters())
            if (depth < 3 && random() % 2)
                Fill(Plug(*parameter->Socket, reporters), depth + 1);
        auto instruction = dynamic_cast<InstructionBlock*>(&block);
        // The blocks of a lane are all plugged into its start point, so from the second one on
        // that point is already in use. For a block that is no instruction, `instruction` is null
        // and the loop ends at once.
        for (std::size_t lane = 0; instruction && lane < instruction->InnerCount(); ++lane)
            for (auto count = depth < 2 ? random() % 4 : 0; count > 0; --count)
                Fill(Plug(*block.GetSnapPointByName(BlockModelFactory::GetInnerStartSnapPointName(lane)), instructions),
                     depth + 1);
    }

private:
    Block& Plug(SnapPoint& place, const std::vector<std::string>& types) {
        // Draws types until one fits, so the list must hold a type that `place` accepts, or the
        // loop never ends. The caller gets a plain reference, so after `Apply` the connection has
        // to keep the block alive.
        while (true) {
            auto block = BlockModelFactory::CreateBlock(types[random() % types.size()]);
            if (auto candidate = SnapModelLogic::ValidateSnapCandidate(*block->AnchorSnapPoint, place, false)) {
                candidate->Apply();
                return *block;
            }
        }
    }

    std::mt19937 random;
    const std::vector<std::string> reporters{"TimerRead",        "OrientationAngle", "AndOperator",
                                             "LessThanOperator", "PlusOperator",     "ColorSensor"};
    const std::vector<std::string> instructions{"MotorBrake", "MotorPower", "CountLoop",   "WaitForTrue",
                                                "IfSwitch",   "SwitchCase", "LoopForever", "VariableScope"};
};

// Returns where the model expects a snap point, relative to the `AnchorSnapPoint` of its block.
Vector2 PlaceInModel(const Block& block, const SnapPoint& point) {
    using namespace DimensionConsts;
    auto sizeOf = [&](std::string_view name) { return block.GetSnapPointByName(name)->CurrentDimensions; };
    Vector2 place;
    if (point.Attributes.PhysicalDirection == PhysicalDirection::Down) {
        // Inputs lie side by side: a point sits behind the full widths of the inputs before it,
        // plus its own `Side1`.
        for (auto& parameter : block.Parameters()) {
            if (parameter->Socket == &point)
                break;
            place.x += parameter->Socket->CurrentDimensions.Total();
        }
        place.x += point.CurrentDimensions.Side1;
        auto shape = block.Definition()->Shape();
        // An x beyond the point's own `Side1` means that an input came before it. This is then the
        // right operand, and the middle part of the operator lies in between.
        if (shape == BlockShape::BinaryInput)
            place = {place.x + (place.x > point.CurrentDimensions.Side1 ? BinaryOperatorMiddleWidth : 0),
                     -BinaryOperatorArmHeight};
        else if (shape == BlockShape::RegularData)
            place.y = -DataBlockHeight;
        else
            place.y = -UnitSize.y;
        // Up to here x counts from the left edge of the block. An anchor that points up lies
        // `Side1` in from that edge, so this makes x relative to the anchor.
        if (block.AnchorSnapPoint && block.AnchorSnapPoint->Attributes.PhysicalDirection == PhysicalDirection::Up)
            place.x -= block.AnchorSnapPoint->CurrentDimensions.Side1;
        return place;
    }
    if (point.IsInner()) {
        auto lane = BlockModelFactory::GetInnerStartSnapPointIndex(point.Name);
        // A step to the next lane takes the second side of the upper lane, the air, and the first
        // side of the lower one. Lane 0 stays at 0, and lane 2 adds up two steps.
        for (std::size_t i = 1; i <= lane; ++i)
            place.y -= sizeOf(BlockModelFactory::GetInnerStartSnapPointName(i - 1)).Side2 + InnerAir +
                       sizeOf(BlockModelFactory::GetInnerStartSnapPointName(i)).Side1;
        return place; // the tests only compare y for points inside lanes
    }
    // Blocks that get here need a `flow_in` point, since its depth is read without a check.
    return {sizeOf("flow_in").Depth - point.CurrentDimensions.Depth, 0};
}

TEST_F(BlockSizesTest, FilledBlocksAttachWhereTheModelCounts) {
    for (unsigned seed = 0; auto& entry : definitions.BlockDefinitionMetadataViews()) {
        auto definition = entry->GetBlockDefinition();
        if (definition->Shape() == BlockShape::Comment)
            continue;
        SCOPED_TRACE(definition->TypeName() + ", seed " + std::to_string(seed));
        auto first = BlockModelFactory::CreateBlock(definition);
        RandomBlocks(seed++).Fill(*first);
        Show(*first);
        for (auto& connected : BlockSetCalculator::ConnectedBlockSetFromBlock(*first)) {
            auto& block = static_cast<Block&>(*connected.Block);
            for (auto& point : block.SnapPoints) {
                if (!point->AttachPoint)
                    continue;
                // A point without a shown partner is compared with itself, which gives distance 0
                // and passes.
                auto peer = point->IsConnected() && point->ConnectedTo()->AttachPoint ? point->ConnectedTo() : &*point;
                ASSERT_LT((PlaceOf(*point) - PlaceOf(*peer)).Length(), 0.01f) << point->FullName();
                if (!block.AnchorSnapPoint || point.get() == block.AnchorSnapPoint)
                    continue;
                auto place = PlaceOf(*point) - PlaceOf(*block.AnchorSnapPoint), expected = PlaceInModel(block, *point);
                ASSERT_NEAR(place.x, point->IsInner() ? place.x : expected.x, 0.01f) << point->FullName();
                ASSERT_NEAR(place.y, expected.y, 0.01f) << point->FullName();
            }
        }
        first->View->DeleteBlock();
        blocks.DeleteAllSnapBlocks();
        Frame();
    }
}

} // namespace
