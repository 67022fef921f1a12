/*
 * Builds blocks of many shapes and checks the names and the order of their snap points, the anchor
 * and the size at the anchor. Sizes are calculated afresh for each block and compared as text. A
 * second test checks that contradictory definitions and malformed snap point names are refused
 * with an exception.
 */
#include "Programs.h"

using namespace Programming;
using enum BlockShape;

namespace {

std::string PointsOf(const Block& block) {
    std::string text;
    for (auto& point : block.SnapPoints)
        text += (text.empty() ? "" : " ") + point->Name;
    return text;
}

TEST(BlockFactory, GivesEachShapeItsSnapPointsAndItsSize) {
    struct {
        BlockShape shape;
        std::size_t parameters;
        std::string points, anchor;
        SnapPointDimension size;
    } cases[]{
        {Regular, 0, "flow_out flow_in", "flow_in", {77, 77, 150}},
        {Regular, 1, "flow_out parameter_0 flow_in", "flow_in", {77, 162, 150}},
        {End, 0, "flow_out flow_in", "flow_in", {77, 77, 172}},
        {End, 2, "flow_out parameter_0 parameter_1 flow_in", "flow_in", {77, 162, 347}},
        {Start, 1, "flow_out parameter_0", "", {}},
        {Pill, 0, "flow_out", "", {}},
        {Loop, 1, "flow_out parameter_0 inner_start_0 inner_end_0 flow_in", "flow_in", {97, 162, 350}},
        {LoopForever, 0, "flow_out inner_start_0 inner_end_0 flow_in", "flow_in", {97, 77, 360}},
        {BlockShape::Context, 0, "flow_out inner_start_0 inner_end_0 flow_in", "flow_in", {97, 97, 400}},
        {IfElse,
         1,
         "flow_out parameter_0 inner_start_0 inner_end_0 inner_start_1 inner_end_1 flow_in",
         "flow_in",
         {77, 247, 384}},
        {SwitchCase,
         0,
         "flow_out inner_start_0 inner_end_0 inner_start_1 inner_end_1 flow_in",
         "flow_in",
         {77, 247, 602}},
        {RegularData, 0, "output", "output", {75, 75, 85}},
        {RegularData, 2, "parameter_0 parameter_1 output", "output", {150, 150, 170}},
        {BinaryInput, 2, "parameter_0 parameter_1 output", "output", {178, 178, 116}},
    };
    for (auto& [shape, parameters, points, anchor, size] : cases) {
        SCOPED_TRACE(ToText(shape));
        auto block = MakeBlock("X", shape, parameters);
        EXPECT_EQ(PointsOf(*block), points);
        EXPECT_EQ(block->AnchorSnapPoint ? block->AnchorSnapPoint->Name : "", anchor);
        if (block->AnchorSnapPoint) {
            EXPECT_EQ(ToText(FreshSizes().Of(*block->AnchorSnapPoint)), ToText(size));
        }
    }
}

TEST(BlockFactory, RefusesWhatItCannotMake) {
    EXPECT_THROW(BlockModelFactory::CreateBlock(std::shared_ptr<BlockDefinition>()), std::logic_error);
    // A constant is a reporter, and `Loop` is a shape for instructions, so the two contradict each
    // other.
    BlockDefinitionRecord record{.TypeName = "X", .Shape = Loop};
    EXPECT_THROW(
        BlockModelFactory::CreateBlock(std::make_shared<ConstantDefinition>(record, ParameterValueType::Decimal)),
        std::invalid_argument);
    EXPECT_EQ(BlockModelFactory::GetInnerStartSnapPointIndex("inner_start_10"), 10u);
    // In turn: no digits, the wrong prefix, and a character that is not a digit.
    for (auto name : {"inner_start_", "inner_end_1", "inner_start_x"})
        EXPECT_THROW(BlockModelFactory::GetInnerStartSnapPointIndex(name), std::invalid_argument) << name;
}

} // namespace
