/*
 * Finds room for rectangles on square pages and takes it back when they are removed. A shelf
 * tracks its free stretches as gaps sorted by `x`. `Add` cuts a place from the left end of a gap,
 * and `Remove` returns it and joins neighbours, so that an emptied shelf can be divided anew.
 * `Add` opens no page itself: on `std::nullopt`, the caller has to use `AddPage` and try again.
 */
#include "Atlas.h"

#include <algorithm>

namespace Platform {

bool Atlas::Shelf::HasRoom(int width, int neededHeight) const {
    return height >= neededHeight && std::ranges::any_of(gaps, [=](Gap gap) { return gap.width >= width; });
}

std::optional<Atlas::Place> Atlas::Add(int width, int height) {
    // For a height of 20, a new shelf becomes 24 high, and a used shelf above 38 counts as much
    // too high.
    int newHeight = (height + 7) / 8 * 8, tooHigh = height + height / 2 + 8;
    // Prefers a used shelf with little waste, then an empty one, and only then a used one that is much too high.
    auto rank = [=](const Shelf& shelf) {
        return shelf.height + PageSize * (shelf.IsEmpty() ? 1 : shelf.height > tooHigh ? 2 : 0);
    };
    auto best = shelves.end();
    for (auto shelf = shelves.begin(); shelf != shelves.end(); ++shelf)
        if (shelf->HasRoom(width, height) && (best == shelves.end() || rank(*shelf) < rank(*best)))
            best = shelf;
    if (best == shelves.end())
        return std::nullopt;

    if (best->IsEmpty() && best->height > newHeight) {
        Shelf rest{best->page, best->y + newHeight, best->height - newHeight, best->gaps};
        best->height = newHeight;
        // The insertion may move the shelves in memory, so `best` is taken anew from the returned
        // iterator.
        best = shelves.insert(best + 1, rest) - 1;
    }
    auto gap = std::ranges::find_if(best->gaps, [=](Gap each) { return each.width >= width; });
    Place place{best->page, gap->x, best->y, width, height};
    gap->x += width;
    gap->width -= width;
    if (gap->width == 0)
        best->gaps.erase(gap);
    return place;
}

void Atlas::Remove(const Place& place) {
    auto shelf =
        std::ranges::find_if(shelves, [&](auto& each) { return each.page == place.page && each.y == place.y; });
    auto next = std::ranges::find_if(shelf->gaps, [&](Gap gap) { return gap.x > place.x; });
    auto gap = shelf->gaps.insert(next, {place.x, place.width});
    if (auto after = gap + 1; after != shelf->gaps.end() && after->x == gap->x + gap->width) {
        gap->width += after->width;
        shelf->gaps.erase(after);
    }
    if (gap != shelf->gaps.begin())
        if (auto before = gap - 1; before->x + before->width == gap->x) {
            before->width += gap->width;
            shelf->gaps.erase(gap);
        }

    auto index = static_cast<std::size_t>(shelf - shelves.begin());
    // Merges with the next shelf first, because merging with the previous one removes the entry at
    // `index`.
    Merge(index);
    if (index > 0)
        Merge(index - 1);
}

float Atlas::Fullness() const {
    int room = 0;
    for (auto& shelf : shelves)
        for (auto& gap : shelf.gaps)
            room += gap.width * shelf.height;
    // Space above a picture that is lower than its shelf counts as taken.
    return 1 - static_cast<float>(room) / static_cast<float>(pageCount * PageSize * PageSize);
}

void Atlas::Merge(std::size_t index) {
    if (index + 1 == shelves.size())
        return;
    auto &shelf = shelves[index], &next = shelves[index + 1];
    if (shelf.page != next.page || !shelf.IsEmpty() || !next.IsEmpty())
        return;
    shelf.height += next.height;
    shelves.erase(shelves.begin() + static_cast<std::ptrdiff_t>(index) + 1);
}

} // namespace Platform
