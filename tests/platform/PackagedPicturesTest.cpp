/*
 * Draws each SVG file of the asset folder at 32 by 32 pixels and fails for those that come out
 * empty or nearly so.
 */
#include "engine/services/Storage.h"
#include "platform/draw/SpriteSource.h"

#include <gtest/gtest.h>

namespace {

TEST(PackagedPictures, AllShowSomething) {
    Engine::Storage::SetCurrent({std::make_shared<Engine::FolderPackage>(ASSETS), {}, {}});
    for (auto& file : std::filesystem::recursive_directory_iterator(ASSETS)) {
        if (file.path().extension() != ".svg")
            continue;
        Engine::Sprite sprite;
        // The package starts at the same folder, so the sprite needs the path relative to it.
        sprite.path = std::filesystem::relative(file.path(), ASSETS).string();
        auto image = Platform::DrawSprite(sprite, {32, 32}).image;
        int seen = 0;
        for (int y = 0; y < image.height(); ++y)
            for (int x = 0; x < image.width(); ++x)
                seen += image.pixelColor(x, y).alpha() > 0;
        EXPECT_GT(seen, 5) << sprite.path;
    }
    Engine::Storage::SetCurrent({});
}

} // namespace
