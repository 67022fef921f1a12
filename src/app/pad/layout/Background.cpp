/*
 * Covers the free cells in and around the grid with coloured tiles, one `Tiles` object per
 * picture. The pictures are divided into a group for the ground and a group for the rest. Each
 * group gets its own matrix of blocked cells, and `PutAtRandom` fills what is left open. Its seed
 * depends only on the grid's size.
 */
#include "Background.h"

#include "app/pad/widgets/Tiles.h"
#include "engine/draw/Assets.h"
#include "engine/services/Storage.h"
#include "foundation/ui/kit/Pieces.h"

namespace Kinetra {

using namespace Engine;

bool AddBackgroundTiles(Object& content, const std::string& background, const CellMatrix& grid) {
    // An unsafe name gives an empty list, so it ends like a folder without pictures.
    auto paths = IsSafeName(background) ? AssetsInFolder("pad/backgrounds/" + background) : std::vector<std::string>();
    if (paths.empty())
        return false;
    // The first child is drawn first, so the tiles are behind the widgets.
    auto& parent = content.AddChild("Tiles");
    parent.SetSiblingIndex(0);
    std::vector<Tiles*> choice, onGround;
    Tiles* mark = nullptr;
    for (auto& path : paths) {
        auto sprite = LoadSprite(path);
        if (!sprite)
            continue;
        auto& tiles = parent.AddChild(path).Add<Tiles>(sprite);
        constexpr float shades[]{0.91f, 0.86f};
        // Alternates the two shades from picture to picture. The mark is in neither list, so it
        // does not advance the count.
        float shade = shades[(choice.size() + onGround.size()) % 2];
        using Common::Kit::Mat;
        tiles.SetColor({Mat.r * shade, Mat.g * shade, Mat.b * shade});
        if (path.ends_with("/mark.svg"))
            mark = &tiles;
        else
            (path.find("/ground-") == std::string::npos ? choice : onGround).push_back(&tiles);
    }

    // The tiles continue beyond the screen, because the pad moves when a widget is edited.
    int right = grid.Width() * 3 / 4 + 1, up = grid.Height() / 2 + 1;
    constexpr float percentage = 0.25f;
    // For 12 rows, `up` is 7 and `ground` is 3 + 7 = 10: seven rows under the grid and its lowest
    // three. Without ground pictures it is 0, which leaves all rows to `choice`.
    int ground = onGround.empty() ? 0 : RoundHalfToEven(float(grid.Height()) * percentage) + up;
    CellMatrix above(grid.Width() + 2 * right, grid.Height() + 2 * up, false), below = above;
    for (int x = 0; x < above.Width(); ++x)
        for (int y = 0; y < above.Height(); ++y) {
            bool isTaken = grid.Holds(x - right, y - up) && grid(x - right, y - up);
            above.Set(x, y, isTaken || y < ground);
            below.Set(x, y, isTaken || y >= ground);
        }
    Vector2 corner{-float(above.Width() / 2), -float(above.Height() / 2)};
    auto seed = unsigned(std::hypot(grid.Width(), grid.Height()));
    PutAtRandom(choice, mark, above, corner, seed);
    PutAtRandom(onGround, mark, below, corner, seed);
    return true;
}

} // namespace Kinetra
