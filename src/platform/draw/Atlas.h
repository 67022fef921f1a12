#pragma once

#include <optional>
#include <vector>

namespace Platform {

// Packs many small pictures onto a few large pages. Each page is divided into shelves, which are rows of pictures with
// similar heights.
class Atlas {
public:
    static constexpr int PageSize = 1024;

    struct Place {
        int page, x, y, width, height;
    };

    std::optional<Place> Add(int width, int height);
    void Remove(const Place& place);
    // Adds an empty page. Needed when `Add` finds no room.
    void AddPage() { shelves.push_back({pageCount++, 0, PageSize, {{0, PageSize}}}); }
    int PageCount() const { return pageCount; }
    // How much of the pages is taken, from 0 to 1.
    float Fullness() const;

private:
    struct Gap {
        int x, width;
    };
    struct Shelf {
        int page, y, height;
        std::vector<Gap> gaps; // from left to right; `Remove` joins gaps that touch

        bool IsEmpty() const { return gaps.size() == 1 && gaps[0].width == PageSize; }
        bool HasRoom(int width, int height) const;
    };
    // Merges the shelf with the next one if both are empty.
    void Merge(std::size_t index);

    // The shelves cover the pages completely. Empty neighbours on the same page are merged into one shelf.
    std::vector<Shelf> shelves;
    int pageCount = 0;
};

} // namespace Platform
