/*
 * Keeps track of which cells of a control pad are taken, and finds room for items. Positions count
 * from the centre of the grid, while the matrix counts from its lower left corner; `CellAt`
 * converts between them. `DiscreteGrid` stores the position and the cells of an item in `items`
 * and marks the same cells in `cells`, so both must change together. `TrySpiralPlace` only looks
 * for a free position, and the caller has to place the item itself.
 */
#include "DiscreteGrid.h"

#include "engine/core/Numbers.h"
#include "engine/services/Screen.h"

#include <stdexcept>
#include <string_view>

namespace Kinetra {

using Engine::Vector2;

// Takes the width from the first text, so there must be at least one row, and no row may be
// shorter than the first.
CellMatrix::CellMatrix(std::initializer_list<const char*> rows)
    : CellMatrix(static_cast<int>(std::string_view(*rows.begin()).size()), static_cast<int>(rows.size())) {
    for (int y = height; auto row : rows) {
        --y;
        for (int x = 0; x < width; ++x)
            Set(x, y, row[x] != '.');
    }
}

namespace {

struct Cell {
    int x, y;
};

// Converts a position relative to the grid's centre to a cell, counted from the lower left corner.
Cell CellAt(Vector2 position, const CellMatrix& cells) {
    // In a grid 16 cells wide, x = -3 becomes column 5.
    return {Engine::RoundHalfToEven(position.x) + cells.Width() / 2,
            Engine::RoundHalfToEven(position.y) + cells.Height() / 2};
}

} // namespace

float IGrid::ScaleOnThisScreen() {
    auto& screen = Engine::Screen::Current();
    return screen.size.x / screen.dotsPerInch < 4.5f ? 0.7f : 1;
}

float IGrid::PixelsPerUnit() {
    constexpr float millimetresPerInch = 25.4f;
    constexpr Vector2 leastCells{16, 8};
    auto& screen = Engine::Screen::Current();
    auto fitting = screen.size / (leastCells * CellSize * ScaleOnThisScreen());
    // At 254 dots per inch, a millimetre takes 10 pixels. If the screen is 1152 pixels wide and
    // the scale is 1, 16 cells of 8 units allow only 9 pixels, so the result is at most 9.
    return std::min({screen.dotsPerInch / millimetresPerInch, fitting.x, fitting.y});
}

void DiscreteGrid::ResizeGrid(float newWidth, float newHeight) {
    if (float(cells.Width()) > newWidth || float(cells.Height()) > newHeight)
        throw std::logic_error("Cannot resize grid to a smaller size than already defined.");
    // Clearing the lowest bit makes the size even, 17 becoming 16, so that the centre lies on a
    // border between cells.
    CellMatrix larger(Engine::RoundHalfToEven(newWidth) & ~1, Engine::RoundHalfToEven(newHeight) & ~1, false);
    // Adds the same number of cells on opposite sides. From 10 to 16 columns, the cells move right
    // by 3, as does the centre column, from 5 to 8. The stored positions therefore stay valid.
    int right = (larger.Width() - cells.Width()) / 2, up = (larger.Height() - cells.Height()) / 2;
    for (int y = 0; y < cells.Height(); ++y)
        for (int x = 0; x < cells.Width(); ++x)
            larger.Set(x + right, y + up, cells(x, y));
    cells = std::move(larger);
    dimensions = {float(cells.Width()), float(cells.Height())};
}

bool DiscreteGrid::CanPlace(const CellMatrix& bounds, Vector2 position) const {
    auto [left, bottom] = CellAt(position, cells);
    // Two opposite corners are enough, because both the item and the grid are rectangles.
    if (!cells.Holds(left, bottom) || !cells.Holds(left + bounds.Width() - 1, bottom + bounds.Height() - 1))
        return false;
    auto isFree = [this](int x, int y) {
        // An area blocks a cell only if it contains the middle of the cell. Column 8 of 16 has its
        // middle at 0.5.
        Vector2 middle{float(x - cells.Width() / 2) + 0.5f, float(y - cells.Height() / 2) + 0.5f};
        return !cells(x, y) && std::ranges::none_of(Forbidden, [&](auto& area) { return area.Contains(middle); });
    };
    for (int y = 0; y < bounds.Height(); ++y)
        for (int x = 0; x < bounds.Width(); ++x)
            if (bounds(x, y) && !isFree(left + x, bottom + y))
                return false;
    return true;
}

const DiscreteGrid::Placed& DiscreteGrid::Find(const IGridItem& item) const {
    auto found = items.find(&item);
    if (found == items.end())
        throw std::out_of_range("The item doesn't exist.");
    return found->second;
}

// Marks the cells of an item as taken or free. Parts of the item that lie outside the grid are ignored.
void DiscreteGrid::Mark(const Placed& placed, bool taken) {
    auto [left, bottom] = CellAt(placed.position, cells);
    for (int y = 0; y < placed.bounds.Height(); ++y)
        for (int x = 0; x < placed.bounds.Width(); ++x)
            if (placed.bounds(x, y) && cells.Holds(left + x, bottom + y))
                cells.Set(left + x, bottom + y, taken);
}

bool DiscreteGrid::CanPlace(const IGridItem& item, Vector2 position) {
    auto& placed = Find(item);
    // Frees the item's own cells during the test, so that it can move to a place that overlaps its
    // present one.
    Mark(placed, false);
    bool fits = CanPlace(placed.bounds, position);
    Mark(placed, true);
    return fits;
}

void DiscreteGrid::Place(const IGridItem& item, Vector2 position) {
    auto [place, isNew] = items.try_emplace(&item, Placed{position, item.GetBounds()});
    if (!isNew)
        throw std::logic_error("The item lies on the grid already.");
    // Runs only for a new item. Placing an item twice throws before any cell changes.
    Mark(place->second, true);
}

bool DiscreteGrid::TryUpdateItem(const IGridItem& item, Vector2 position) {
    if (!CanPlace(item, position))
        return false;
    auto& placed = items.at(&item);
    // Must come before the position changes, because `Mark` finds the old cells through it.
    Mark(placed, false);
    placed.position = {std::nearbyint(position.x), std::nearbyint(position.y)};
    Mark(placed, true);
    return true;
}

bool DiscreteGrid::TryRemoveItem(const IGridItem& item) {
    auto found = items.find(&item);
    if (found == items.end())
        return false;
    Mark(found->second, false);
    items.erase(found);
    return true;
}

Vector2 DiscreteGrid::SnapToGrid(Vector2 position) const {
    auto inCells = position * ConversionRatioToGrid();
    // Rounds up, also for small excesses: at a scale of 1, 17 units are 2.125 cells, which become
    // 3 cells or 24 units.
    return Vector2{std::ceil(inCells.x), std::ceil(inCells.y)} * ConversionRatioFromGrid();
}

std::unique_ptr<DiscreteGrid> DiscreteGrid::GetEvaluationCopy() const {
    auto copy = std::make_unique<DiscreteGrid>(1.0f);
    // Copies the taken cells but not `items`. The copy therefore cannot move or remove the
    // original items, and `GetPosition` throws for them.
    copy->cells = cells;
    copy->dimensions = dimensions;
    copy->Forbidden = Forbidden;
    return copy;
}

std::optional<Vector2> TrySpiralPlace(DiscreteGrid& grid, const CellMatrix& bounds) {
    constexpr Vector2 directions[]{{1, 0}, {0, -1}, {-1, 0}, {0, 1}};
    float width = grid.Dimensions().x;
    for (int tries = 2;;) {
        // Starts near the middle of one half. For a width of 32 and an item of 3 x 3 cells, this
        // is (6, -2) on the right or (-10, -2) on the left.
        Vector2 position{float(Engine::Truncate(width) / 4 * (grid.SetRightSide ? 1 : -1) - (bounds.Width() + 1) / 2),
                         float(-(bounds.Height() + 1) / 2)};
        bool isOutside = position.x > width / 2;
        // The legs go right, down, left and up, with lengths of 1, 1, 2, 2, 3, 3 and so on. Each
        // turn reaches further right, so the search ends when it passes the right border.
        for (int leg = 0; !isOutside; ++leg)
            for (int step = 0; step <= leg / 2 && !isOutside; ++step) {
                if (grid.CanPlace(bounds, position)) {
                    grid.SetRightSide = !grid.SetRightSide;
                    return position;
                }
                position += directions[leg % 4];
                isOutside = position.x > width / 2;
            }
        if (--tries < 1)
            return std::nullopt;
        grid.SetRightSide = !grid.SetRightSide;
    }
}

} // namespace Kinetra
