/*
 * Places items on a grid whose origin lies in the middle and checks sizes, collisions and the
 * search for free places. Items are described by a matrix of cells, and a position names the lower
 * left cell. The tests place, move and remove items and then ask CanPlace which cells are taken.
 */
#include "app/grid/DiscreteGrid.h"

#include <gtest/gtest.h>

namespace Kinetra {
namespace {

using Engine::Vector2;

struct Grid : testing::Test {
    DiscreteGrid grid{1};
    // The second shape leaves its upper right cell free, since the first row of the text is the
    // top one.
    MockGridItem small{CellMatrix(2, 2)}, corner{CellMatrix{"X.", "XX"}};
};

TEST_F(Grid, GrowsAroundItsCentre) {
    grid.ResizeGrid(21, 13);
    // Sizes are rounded down to even numbers, so 21 by 13 becomes 20 by 12.
    EXPECT_EQ(grid.Dimensions(), (Vector2{20, 12}));
    grid.Place(small, {-1, -1});
    // This would shrink the grid to a width of 18, which is refused although the item would still
    // fit.
    EXPECT_THROW(grid.ResizeGrid(19.5f, 12), std::logic_error);
    grid.ResizeGrid(30.6f, 22.4f);
    EXPECT_EQ(grid.Dimensions(), (Vector2{30, 22}));
    // The item still covers the cells from -1 to 0 on both axes, so growing has not moved it.
    EXPECT_FALSE(grid.CanPlace(CellMatrix(1, 1), {0, 0}));
    EXPECT_TRUE(grid.CanPlace(CellMatrix(1, 1), {1, 0}));
}

TEST_F(Grid, KeepsWidgetsApart) {
    grid.ResizeGrid(8, 8);
    grid.Place(small, {0, 0});
    grid.Place(corner, {-3, -3});
    EXPECT_TRUE(grid.CanPlace(small, {1, 0})) << "a widget may overlap its own cells";
    EXPECT_FALSE(grid.CanPlace(small, {-3, -2}));
    EXPECT_TRUE(grid.CanPlace(CellMatrix(1, 1), {-2, -2})) << "the free corner of a widget may be used";
    EXPECT_FALSE(grid.CanPlace(corner, {3, 3})) << "the free cell of a widget must lie on the grid, too";
    // A refused move must leave the item where it was.
    EXPECT_FALSE(grid.TryUpdateItem(small, {-3, -3}));
    EXPECT_EQ(grid.GetPosition(small), (Vector2{0, 0}));
    // Positions are rounded to the nearest cell: 1.4 and 0.6 both become 1.
    EXPECT_TRUE(grid.TryUpdateItem(small, {1.4f, 0.6f}));
    EXPECT_EQ(grid.GetPosition(small), (Vector2{1, 1}));
    EXPECT_TRUE(grid.CanPlace(CellMatrix(1, 1), {0, 0}));

    // The copy has its own cells: what is placed there does not block the grid, and removing the
    // item from the grid leaves it in the copy.
    auto copy = grid.GetEvaluationCopy();
    copy->Place(MockGridItem(CellMatrix(1, 1)), {0, 0});
    EXPECT_TRUE(grid.TryRemoveItem(small));
    EXPECT_FALSE(grid.TryRemoveItem(small));
    EXPECT_THROW(grid.GetPosition(small), std::out_of_range);
    EXPECT_TRUE(grid.CanPlace(CellMatrix(2, 2), {1, 1}));
    EXPECT_FALSE(copy->CanPlace(CellMatrix(1, 1), {1, 1}));
}

TEST_F(Grid, FindsFreePlacesInBothHalvesByTurns) {
    grid.ResizeGrid(40, 24);
    std::vector<std::unique_ptr<MockGridItem>> items;
    std::vector<Vector2> places;
    CellMatrix bounds(4, 2);
    while (auto place = TrySpiralPlace(grid, bounds)) {
        ASSERT_TRUE(grid.CanPlace(bounds, *place));
        // The vector holds pointers, so the items keep their addresses while it grows.
        grid.Place(*items.emplace_back(std::make_unique<MockGridItem>(bounds)), *place);
        places.push_back(*place);
    }
    // The search begins in the middle of a half: with a width of 4, x = -12 is centred on -10 and
    // x = 8 on 10. The halves are used in turn.
    EXPECT_EQ(places.at(0), (Vector2{-12, -1}));
    EXPECT_EQ(places.at(1), (Vector2{8, -1}));
    // The grid has 960 cells and an item takes 8, so 120 is the most that could fit.
    EXPECT_GT(places.size(), 100u);
    bool side = grid.SetRightSide;
    // An item that is wider than the grid finds no place, but the search still changes the side
    // for the next one.
    EXPECT_EQ(TrySpiralPlace(grid, CellMatrix(50, 1)), std::nullopt);
    EXPECT_NE(grid.SetRightSide, side);
}

} // namespace
} // namespace Kinetra
