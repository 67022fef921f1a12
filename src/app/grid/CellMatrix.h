#pragma once

#include <cstddef>
#include <vector>

namespace Kinetra {

// Cells that are taken or free, counted from the lower left.
class CellMatrix {
public:
    CellMatrix() = default;
    CellMatrix(int newWidth, int newHeight, bool taken = true)
        : width(newWidth), height(newHeight), cells(std::size_t(newWidth) * std::size_t(newHeight), taken) {}
    // The top row first, as one reads it: "XX", "X.".
    CellMatrix(std::initializer_list<const char*> rows);

    int Width() const { return width; }
    int Height() const { return height; }
    bool Holds(int x, int y) const { return x >= 0 && y >= 0 && x < width && y < height; }
    bool operator()(int x, int y) const { return cells[Index(x, y)]; }
    void Set(int x, int y, bool taken) { cells[Index(x, y)] = taken; }

    friend bool operator==(const CellMatrix&, const CellMatrix&) = default;

private:
    std::size_t Index(int x, int y) const { return std::size_t(y) * std::size_t(width) + std::size_t(x); }

    int width = 0, height = 0;
    std::vector<char> cells;
};

// Something that lies on a grid.
class IGridItem {
public:
    virtual CellMatrix GetBounds() const = 0;

protected:
    ~IGridItem() = default;
};

} // namespace Kinetra
