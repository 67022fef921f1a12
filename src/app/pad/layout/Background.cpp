#include "Background.h"

#include "engine/core/Numbers.h"
#include "engine/draw/Assets.h"
#include "engine/services/Storage.h"
#include "engine/ui/Graphic.h"
#include "foundation/ui/kit/Pieces.h"

#include <random>

namespace Kinetra {

using namespace Engine;

namespace {

// All tiles with one picture, in cells from the middle of the grid.
class Tiles final : public Graphic {
public:
    explicit Tiles(SpritePtr newSprite) : sprite(std::move(newSprite)) { SetReceivesPointer(false); }

    int Width() const { return RoundHalfToEven(sprite->size.x / unitsPerCell); }
    int Height() const { return RoundHalfToEven(sprite->size.y / unitsPerCell); }
    void Put(Vector2 corner) { places.push_back({corner.x, corner.y, float(Width()), float(Height())}); }

protected:
    void Build(Mesh& mesh) override {
        mesh.sprite = sprite;
        for (auto& place : places)
            mesh.AddQuad(place);
    }

private:
    static constexpr float unitsPerCell = 48;

    SpritePtr sprite;
    std::vector<Area> places;
};

bool Fits(const CellMatrix& taken, int left, int bottom, const Tiles& tile) {
    for (int x = left; x < left + tile.Width(); ++x)
        for (int y = bottom; y < bottom + tile.Height(); ++y)
            if (!taken.Holds(x, y) || taken(x, y))
                return false;
    return true;
}

} // namespace

bool AddBackgroundTiles(Object& content, const std::string& background, const CellMatrix& grid) {
    auto paths = IsSafeName(background) ? AssetsInFolder("pad/backgrounds/" + background) : std::vector<std::string>();
    if (paths.empty())
        return false;
    // Behind the widgets.
    auto& parent = content.AddChild("Tiles");
    parent.SetSiblingIndex(0);
    std::vector<Tiles*> choice;
    Tiles* mark = nullptr;
    for (auto& path : paths) {
        auto sprite = LoadSprite(path);
        if (!sprite)
            continue;
        auto& tiles = parent.AddChild(path).Add<Tiles>(sprite);
        constexpr float shades[]{0.91f, 0.86f};
        float shade = shades[choice.size() % 2];
        using Common::Kit::Mat;
        tiles.SetColor({Mat.r * shade, Mat.g * shade, Mat.b * shade});
        if (path.ends_with("/mark.svg"))
            mark = &tiles;
        else
            choice.push_back(&tiles);
    }

    CellMatrix taken(grid.Width() + 2, grid.Height() + 2, false);
    for (int x = 0; x < grid.Width(); ++x)
        for (int y = 0; y < grid.Height(); ++y)
            taken.Set(x + 1, y + 1, grid(x, y));
    Vector2 middle{float(taken.Width() / 2), float(taken.Height() / 2)};
    std::minstd_rand random(unsigned(std::hypot(grid.Width(), grid.Height())));
    for (int x = 0; x < taken.Width(); ++x)
        for (int y = 0; y < taken.Height(); ++y) {
            if (taken(x, y))
                continue;
            auto chosen = mark;
            for (std::size_t i = 0, start = random(); i < choice.size(); ++i)
                if (auto tile = choice[(start + i) % choice.size()]; Fits(taken, x, y, *tile)) {
                    chosen = tile;
                    break;
                }
            if (!chosen)
                continue;
            chosen->Put(Vector2{float(x), float(y)} - middle);
            for (int i = 0; i < chosen->Width(); ++i)
                for (int j = 0; j < chosen->Height(); ++j)
                    if (taken.Holds(x + i, y + j))
                        taken.Set(x + i, y + j, true);
        }
    return true;
}

} // namespace Kinetra
