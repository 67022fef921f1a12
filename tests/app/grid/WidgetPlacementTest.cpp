/*
 * Checks how a widget's anchor, offset and size turn into a cell on the grid, and how the cell
 * survives a change of anchor. A placement goes through the conversion to center-based
 * coordinates, which then serves as the yardstick for re-anchoring and for stretching to the
 * screen edges.
 */
#include "app/grid/WidgetPlacement.h"

#include <gtest/gtest.h>

namespace Kinetra {
namespace {

using Engine::Vector2;
using Utility = WidgetPlacementUtility;

TEST(WidgetPlacement, KnowsItsAnchors) {
    EXPECT_EQ(Utility::GetAnchorEnum({1, 0.5f}), GridAnchor::Right);
    EXPECT_EQ(Utility::GetAnchorEnum({0.3f, 0.3f}), GridAnchor::Center);
    EXPECT_EQ(Utility::GetAnchorVector2(GridAnchor::TopRight), (Vector2{1, 1}));
    // 9 lies just past the nine anchors 0 to 8. This lookup falls back to the center, while
    // ToVector2D throws for the same value.
    EXPECT_EQ(Utility::GetAnchorVector2(static_cast<GridAnchor>(9)), (Vector2{0.5f, 0.5f}));
    EXPECT_THROW(ToVector2D(static_cast<GridAnchor>(9)), std::out_of_range);
}

TEST(WidgetPlacement, StaysWhenItsAnchorChanges) {
    constexpr Vector2 grid{20, 12};
    // The odd size matters: with a middle anchor it puts the cell on a half, such as -1 - 1.5 =
    // -2.5, which a float still holds exactly.
    for (auto size : {Vector2{2, 2}, Vector2{3, 5}})
        for (int from = 0; from < 9; ++from) {
            SCOPED_TRACE(testing::Message() << size.x << " wide, anchor " << from);
            auto origin = ToVector2D(static_cast<GridAnchor>(from));
            StoredPlacement widget{.origin = origin, .position = {-1, 2}, .size = size};
            auto cell = Utility::CalculateWidgetPositionRelativeToCenter(widget, grid);
            for (int to = 0; to < 9; ++to) {
                auto moved = widget;
                moved.origin = ToVector2D(static_cast<GridAnchor>(to));
                moved.position = Utility::CalculateWidgetPositionForNewAnchor(widget, grid, moved.origin);
                EXPECT_EQ(Utility::CalculateWidgetPositionRelativeToCenter(moved, grid), cell) << "to " << to;
            }
        }
    StoredPlacement corner{.origin = {1, 1}, .position = {-1, -1}, .size = {2, 2}};
    // In x, 20 - 1 - 2 = 17 from the left edge, and 17 - 10 = 7 from the center.
    EXPECT_EQ(Utility::CalculateWidgetPositionRelativeToCenter(corner, grid), (Vector2{7, 3}));
    EXPECT_EQ(Utility::CalculateWidgetPositionForNewAnchor(corner, grid, {0, 0}), (Vector2{17, 9}));
}

TEST(WidgetPlacement, LeavesNoMoreRoomAtEdgesThanIsAskedFor) {
    constexpr Vector2 grid{20, 12};
    StoredPlacement widget{.origin = {0.5f, 0.5f}, .position = {3, 1}, .size = {4, 2}};
    Engine::Area usual{1, 0, 4, 2};
    auto stretched = [&](EdgeSet edges) { return Utility::StretchToEdges(widget, edges, usual, grid); };
    EXPECT_EQ(stretched({}), usual);
    EXPECT_EQ(stretched({.left = 2, .right = 2}), (Engine::Area{-8, 0, 16, 2}));
    EXPECT_EQ(stretched({.left = 2}), (Engine::Area{-8, 0, 13, 2})) << "the opposite side must stay";
    EXPECT_EQ(stretched({.right = 0, .top = 1}), (Engine::Area{1, 0, 9, 5}));
    // The margins would leave 12 - 9 - 9 = -6 rows.
    EXPECT_EQ(stretched({.top = 9, .bottom = 9}).height, 1) << "the size must not become less than 1 on a small screen";
}

} // namespace
} // namespace Kinetra
