#pragma once

#include <cstddef>
#include <vector>

namespace Kinetra {

// A rectangle of cells, each of which is taken or free. Cell (0, 0) is the lower left one.
class CellMatrix {
public:
    CellMatrix() = default;
    CellMatrix(int newWidth, int newHeight, bool taken = true)
        : width(newWidth), height(newHeight), cells(std::size_t(newWidth) * std::size_t(newHeight), taken) {}
    // Creates the cells from texts, top row first: {"XX", "X."}. A dot is a free cell.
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

// Anything that can be placed on an `IGrid`. `GetBounds` returns the cells that it takes.
class IGridItem {
public:
    virtual CellMatrix GetBounds() const = 0;

protected:
    ~IGridItem() = default;
};

} // namespace Kinetra
