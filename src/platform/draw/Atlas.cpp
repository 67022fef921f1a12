#include "Atlas.h"

#include <algorithm>

namespace Platform {

std::optional<Atlas::Place> Atlas::Add(int width, int height) {
    auto hasRoom = [=](const Shelf& shelf) {
        return shelf.height >= height &&
               std::any_of(shelf.gaps.begin(), shelf.gaps.end(), [=](Gap gap) { return gap.width >= width; });
    };
    Shelf* best = nullptr;
    for (auto& shelf : shelves)
        if ((!best || shelf.height < best->height) && hasRoom(shelf))
            best = &shelf;

    // Rather a new shelf than a much too high one, while there is room.
    int newHeight = (height + 7) / 8 * 8;
    if (!best || best->height > height + height / 2 + 8)
        for (std::size_t page = 0; page < pages.size(); ++page)
            if (pages[page] + newHeight <= PageSize) {
                shelves.push_back({static_cast<int>(page), pages[page], newHeight, {{0, PageSize}}});
                pages[page] += newHeight;
                best = &shelves.back();
                break;
            }
    if (!best)
        return std::nullopt;

    auto gap = std::find_if(best->gaps.begin(), best->gaps.end(), [=](Gap each) { return each.width >= width; });
    Place place{best->page, gap->x, best->y, width, height};
    gap->x += width;
    gap->width -= width;
    if (gap->width == 0)
        best->gaps.erase(gap);
    return place;
}

void Atlas::Remove(const Place& place) {
    auto shelf = std::find_if(shelves.begin(), shelves.end(),
                              [&](auto& each) { return each.page == place.page && each.y == place.y; });
    auto next = std::find_if(shelf->gaps.begin(), shelf->gaps.end(), [&](Gap gap) { return gap.x > place.x; });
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
}

} // namespace Platform
