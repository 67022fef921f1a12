#pragma once

#include "CellMatrix.h"
#include "engine/core/Vectors.h"

#include <map>
#include <memory>
#include <optional>

namespace Kinetra {

// Where the widgets of a pad lie. Positions are in cells as seen from the grid's centre; that of an item is the place
// of its lower left cell.
class IGrid {
public:
    static constexpr float CellSize = 8; // in units, at a scale of 1

    // Cells are smaller on phones.
    static float ScaleOnThisScreen();
    // A unit is a millimetre on every device, or a little less where a ready-made pad would not fit.
    static float PixelsPerUnit();

    explicit IGrid(float newScale) : scale(newScale) {}
    virtual ~IGrid() = default;

    Engine::Vector2 Dimensions() const { return dimensions; }
    float ConversionRatioFromGrid() const { return CellSize * scale; }
    float ConversionRatioToGrid() const { return 1 / (CellSize * scale); }

    virtual void ResizeGrid(float newWidth, float newHeight) = 0;
    // Whether the item, which lies on the grid, could lie there instead.
    virtual bool CanPlace(const IGridItem& item, Engine::Vector2 position) = 0;
    // Places the item without a test.
    virtual void Place(const IGridItem& item, Engine::Vector2 position) = 0;
    // Stays where it is when there is no room.
    virtual bool TryUpdateItem(const IGridItem& item, Engine::Vector2 position) = 0;
    virtual bool TryRemoveItem(const IGridItem& item) = 0;
    virtual Engine::Vector2 GetPosition(const IGridItem& item) const = 0;
    // In units, up to the next edges of cells.
    virtual Engine::Vector2 SnapToGrid(Engine::Vector2 position) const = 0;

protected:
    Engine::Vector2 dimensions;

private:
    float scale;
};

// Each cell holds one widget at most.
class DiscreteGrid final : public IGrid {
public:
    using IGrid::IGrid;

    bool SetRightSide = false;           // where the next search begins
    std::vector<Engine::Area> Forbidden; // nothing new may lie there, as seen from the centre

    // Grows only, to even sizes; what lies on it keeps its place.
    void ResizeGrid(float newWidth, float newHeight) override;
    bool CanPlace(const CellMatrix& bounds, Engine::Vector2 position) const;
    bool CanPlace(const IGridItem& item, Engine::Vector2 position) override;
    void Place(const IGridItem& item, Engine::Vector2 position) override;
    bool TryUpdateItem(const IGridItem& item, Engine::Vector2 position) override;
    bool TryRemoveItem(const IGridItem& item) override;
    Engine::Vector2 GetPosition(const IGridItem& item) const override { return Find(item).position; }
    Engine::Vector2 SnapToGrid(Engine::Vector2 position) const override;

    // Counted from the lower left corner.
    const CellMatrix& Cells() const { return cells; }
    // A grid with the same cells taken, to try things out.
    std::unique_ptr<DiscreteGrid> GetEvaluationCopy() const;

private:
    struct Placed {
        Engine::Vector2 position;
        CellMatrix bounds; // as it was then
    };

    const Placed& Find(const IGridItem& item) const;
    void Mark(const Placed& placed, bool taken);

    CellMatrix cells;
    std::map<const IGridItem*, Placed> items;
};

// The grid of pads without cells: everything fits everywhere.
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

// Cells of a fixed shape, to be tried out on a copy.
class MockGridItem final : public IGridItem {
public:
    explicit MockGridItem(CellMatrix newBounds) : bounds(std::move(newBounds)) {}
    CellMatrix GetBounds() const override { return bounds; }

private:
    CellMatrix bounds;
};

// The nearest free place around the middle of one half of the grid; the next search begins in the other half.
std::optional<Engine::Vector2> TrySpiralPlace(DiscreteGrid& grid, const CellMatrix& bounds);

} // namespace Kinetra
