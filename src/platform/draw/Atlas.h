#pragma once

#include <optional>
#include <vector>

namespace Platform {

// Finds room for many small pictures on a few large pages: shelves of similar heights, filled from the left.
class Atlas {
public:
    static constexpr int PageSize = 1024;

    struct Place {
        int page, x, y, width, height;
    };

    std::optional<Place> Add(int width, int height);
    void Remove(const Place& place);
    // Adding fails until there is another one.
    void AddPage() { pages.push_back(0); }
    int PageCount() const { return static_cast<int>(pages.size()); }

private:
    struct Gap {
        int x, width;
    };
    struct Shelf {
        int page, y, height;
        std::vector<Gap> gaps; // from left to right, never touching
    };

    std::vector<int> pages; // how high each is filled
    std::vector<Shelf> shelves;
};

} // namespace Platform
