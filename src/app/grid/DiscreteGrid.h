#pragma once

#include "CellMatrix.h"
#include "engine/core/Vectors.h"

#include <map>
#include <memory>
#include <optional>

namespace Kinetra {

// Holds the positions of the widgets on a control pad. A position is measured in cells, from the grid's centre to the
// lower left corner of the item.
class IGrid {
public:
    static constexpr float CellSize = 8; // width of a cell at a scale of 1, in units (see `PixelsPerUnit`)

    // Returns the relative size of cells on this screen: 0.7 if it is less than 4.5 inches wide, otherwise 1.
    static float ScaleOnThisScreen();
    // Returns the size of a unit in pixels. A unit is one millimetre long, or shorter if 16 x 8 cells would not fit on
    // the screen otherwise. Ready-made pads need that many cells.
    static float PixelsPerUnit();

    explicit IGrid(float newScale) : scale(newScale) {}
    virtual ~IGrid() = default;

    Engine::Vector2 Dimensions() const { return dimensions; }
    float ConversionRatioFromGrid() const { return CellSize * scale; }
    float ConversionRatioToGrid() const { return 1 / (CellSize * scale); }

    virtual void ResizeGrid(float newWidth, float newHeight) = 0;
    // Returns whether there is room to move the item to `position`. The item must already be on the grid.
    virtual bool CanPlace(const IGridItem& item, Engine::Vector2 position) = 0;
    // Adds the item without checking whether there is room.
    virtual void Place(const IGridItem& item, Engine::Vector2 position) = 0;
    // Moves the item. If there is no room, it stays where it is, and the result is false.
    virtual bool TryUpdateItem(const IGridItem& item, Engine::Vector2 position) = 0;
    virtual bool TryRemoveItem(const IGridItem& item) = 0;
    virtual Engine::Vector2 GetPosition(const IGridItem& item) const = 0;
    // Rounds a position up to whole cells. Unlike in the functions above, the position is measured in units, not in
    // cells. A grid without cells returns it unchanged.
    virtual Engine::Vector2 SnapToGrid(Engine::Vector2 position) const = 0;

protected:
    Engine::Vector2 dimensions;

private:
    float scale;
};

// The usual grid, on which widgets must not overlap.
class DiscreteGrid final : public IGrid {
public:
    using IGrid::IGrid;

    bool SetRightSide = false;           // whether the next search for a free place begins in the right half
    std::vector<Engine::Area> Forbidden; // areas where `CanPlace` returns false, in cells from the centre

    // Enlarges the grid. Sizes are rounded to even numbers, and items keep their positions. Throws if the new size is
    // smaller.
    void ResizeGrid(float newWidth, float newHeight) override;
    bool CanPlace(const CellMatrix& bounds, Engine::Vector2 position) const;
    bool CanPlace(const IGridItem& item, Engine::Vector2 position) override;
    void Place(const IGridItem& item, Engine::Vector2 position) override;
    bool TryUpdateItem(const IGridItem& item, Engine::Vector2 position) override;
    bool TryRemoveItem(const IGridItem& item) override;
    Engine::Vector2 GetPosition(const IGridItem& item) const override { return Find(item).position; }
    Engine::Vector2 SnapToGrid(Engine::Vector2 position) const override;

    const CellMatrix& Cells() const { return cells; }
    // Returns a grid with the same cells taken, for trying out placements.
    std::unique_ptr<DiscreteGrid> GetEvaluationCopy() const;

private:
    struct Placed {
        Engine::Vector2 position;
        CellMatrix bounds; // the cells of the item when it was placed, so that the same cells become free later
    };

    const Placed& Find(const IGridItem& item) const;
    void Mark(const Placed& placed, bool taken);

    CellMatrix cells;
    std::map<const IGridItem*, Placed> items;
};

// The grid for pads of `LayoutType::FreeForm`, on which widgets can lie anywhere and overlap.
class UnevaluatedGrid final : public IGrid {
public:
    using IGrid::IGrid;

    void ResizeGrid(float newWidth, float newHeight) override { dimensions = {newWidth, newHeight}; }
    bool CanPlace(const IGridItem&, Engine::Vector2) override { return true; }
    void Place(const IGridItem& item, Engine::Vector2 position) override { positions[&item] = position; }
    bool TryUpdateItem(const IGridItem& item, Engine::Vector2 position) override {
        positions[&item] = position;
        return true;
    }
    bool TryRemoveItem(const IGridItem& item) override { return positions.erase(&item) > 0; }
    Engine::Vector2 GetPosition(const IGridItem& item) const override { return positions.at(&item); }
    Engine::Vector2 SnapToGrid(Engine::Vector2 position) const override { return position; }

private:
    std::map<const IGridItem*, Engine::Vector2> positions;
};

// An item without a widget, for trying out placements.
class MockGridItem final : public IGridItem {
public:
    explicit MockGridItem(CellMatrix newBounds) : bounds(std::move(newBounds)) {}
    CellMatrix GetBounds() const override { return bounds; }

private:
    CellMatrix bounds;
};

// Searches for a free position in a spiral around the middle of one half of the grid, then of the other half. After a
// success, the next search begins in the other half.
std::optional<Engine::Vector2> TrySpiralPlace(DiscreteGrid& grid, const CellMatrix& bounds);

} // namespace Kinetra
