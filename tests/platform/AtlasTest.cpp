/*
 * Strains the atlas with 20,000 random steps on two pages, compares each new place with those in
 * use, and finally checks that the emptied pages can be filled whole.
 */
#include "platform/draw/Atlas.h"

#include <gtest/gtest.h>

#include <random>

using Platform::Atlas;

namespace {

// Adds and removes pictures of random sizes, as happens while the user zooms.
TEST(AtlasTest, PlacesNeverOverlapAndEmptyPagesAreWholeAgain) {
    std::mt19937 random(1);
    Atlas atlas;
    atlas.AddPage();
    atlas.AddPage();
    std::vector<Atlas::Place> places;
    for (int i = 0; i < 20000; ++i) {
        // The more places are in use, the likelier one is removed: with 30 in use, every second
        // step on average, and with 60, each step. So there are never more than 60.
        if (places.size() > random() % 60) {
            std::swap(places[random() % places.size()], places.back());
            atlas.Remove(places.back());
            places.pop_back();
            continue;
        }
        unsigned size = 1u << random() % 10;
        auto added = atlas.Add(1 + static_cast<int>(random() % size), 1 + static_cast<int>(random() % size));
        if (!added)
            continue;
        ASSERT_LE(added->x + added->width, Atlas::PageSize);
        ASSERT_LE(added->y + added->height, Atlas::PageSize);
        for (auto& other : places)
            ASSERT_TRUE(other.page != added->page || other.x >= added->x + added->width ||
                        other.x + other.width <= added->x || other.y >= added->y + added->height ||
                        other.y + other.height <= added->y);
        places.push_back(*added);
    }
    for (auto& place : places)
        atlas.Remove(place);
    // Fits only if the free space has merged into a whole page again. One full page of two gives
    // 0.5.
    EXPECT_TRUE(atlas.Add(Atlas::PageSize, Atlas::PageSize));
    EXPECT_EQ(atlas.Fullness(), 0.5f);
    EXPECT_TRUE(atlas.Add(Atlas::PageSize, Atlas::PageSize));
    EXPECT_EQ(atlas.Fullness(), 1);
    EXPECT_FALSE(atlas.Add(1, 1));
}

} // namespace
