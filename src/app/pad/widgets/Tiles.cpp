/*
 * Covers a widget's area with repeated pictures, measured in cells. When the component starts,
 * `TileFilling` creates a child with a `Tiles` graphic for each picture that loads, and passes
 * these graphics to the subclass's `Fill`. `Fill` chooses a graphic for each place and calls
 * `Put`, which records the place for `Build` to turn into a quad. The random filling tracks taken
 * cells in a matrix, while the regular one computes its places from the middle outwards.
 */
#include "Tiles.h"

#include "WidgetKinds.h"
#include "WidgetPlate.h"
#include "engine/core/Numbers.h"
#include "engine/draw/Assets.h"

#include <random>

namespace Kinetra {

using namespace Engine;

static constexpr float unitsPerCell = 48;

// A picture that is 96 units wide covers 96 / 48 = 2 cells. Halves go to the even number, so 120
// units, which are 2.5 cells, also give 2.
int Tiles::Width() const {
    return RoundHalfToEven(sprite->size.x / unitsPerCell);
}
int Tiles::Height() const {
    return RoundHalfToEven(sprite->size.y / unitsPerCell);
}

void Tiles::Put(Vector2 corner) {
    places.push_back({corner.x, corner.y, float(Width()), float(Height())});
    Rebuild();
}

void Tiles::Build(Mesh& mesh) {
    mesh.sprite = sprite;
    for (auto& place : places)
        mesh.AddQuad(place);
}

static bool Fits(const CellMatrix& taken, int left, int bottom, const Tiles& tile) {
    for (int x = left; x < left + tile.Width(); ++x)
        for (int y = bottom; y < bottom + tile.Height(); ++y)
            if (!taken.Holds(x, y) || taken(x, y))
                return false;
    return true;
}

void PutAtRandom(const std::vector<Tiles*>& choice, Tiles* fallback, CellMatrix& taken, Vector2 corner, unsigned seed) {
    std::minstd_rand random(seed);
    for (int x = 0; x < taken.Width(); ++x)
        for (int y = 0; y < taken.Height(); ++y) {
            if (taken(x, y))
                continue;
            auto chosen = fallback;
            // Draws one random start for this cell and tries each picture once from there, so a
            // picture that fits is found if there is one. With 3 pictures and a start of 5, the
            // order is 2, 0, 1.
            for (std::size_t i = 0, start = random(); i < choice.size(); ++i)
                if (auto tile = choice[(start + i) % choice.size()]; Fits(taken, x, y, *tile)) {
                    chosen = tile;
                    break;
                }
            if (!chosen)
                continue;
            chosen->Put(corner + Vector2{float(x), float(y)});
            // The fallback is placed without calling `Fits`, so it can reach beyond the matrix.
            // `Holds` keeps the marking inside.
            for (int i = 0; i < chosen->Width(); ++i)
                for (int j = 0; j < chosen->Height(); ++j)
                    if (taken.Holds(x + i, y + j))
                        taken.Set(x + i, y + j, true);
        }
}

void TileFilling::Started() {
    std::vector<Tiles*> tiles;
    for (auto& path : pictures)
        if (auto sprite = LoadSprite(path)) {
            auto& object = GetObject().AddChild(path);
            object.Rect().SetAnchors({0, 0}, {0, 0});
            tiles.push_back(&object.Add<Tiles>(std::move(sprite)));
            tiles.back()->SetColor(color);
        }
    // Both `Fill` methods read an element of the list, so it must not be empty.
    if (!tiles.empty())
        Fill(tiles, Rect().Size());
}

void TileFilling::ApplyConfiguration(const WidgetConfiguration& configuration) {
    if (configuration.ColorSets.empty())
        return;
    // Kept for `Started`, which may create the tiles later. Tiles that already exist get the color
    // below.
    color = configuration.ColorSets[0].Primary();
    for (auto tiles : GetObject().FindAllInChildren<Tiles>())
        tiles->SetColor(color);
}

void ArbitraryRepeatingSprite::Fill(const std::vector<Tiles*>& tiles, Vector2 size) {
    // Drops cells that are only partly inside. The seed is fixed, so areas of equal size look the
    // same.
    CellMatrix taken(Truncate(size.x), Truncate(size.y), false);
    PutAtRandom(tiles, tiles.back(), taken, {}, 1);
}

void RepeatingSprite::Fill(const std::vector<Tiles*>& tiles, Vector2 size) {
    Vector2 whole{std::ceil(size.x), std::ceil(size.y)}, half = whole / 2;
    Vector2 tile{float(tiles[0]->Width()), float(tiles[0]->Height())};
    // The tiles are placed around the middle of the area. If the number of cells is odd, the middle lies within a cell,
    // so all tiles are moved by half a cell. Each tile then covers whole cells.
    Vector2 shift{std::fmod(whole.x, 2.0f) / 2, -std::fmod(whole.y, 2.0f) / 2};
    // Each step handles four mirrored places, and those whose centre is on or beyond the border
    // are skipped. With a width of 5 and tiles 1 cell wide, `right` is 0.5, 1.5 and 2.5, and the
    // shift is 0.5. This gives centres from -2 to 3, of which 3 is dropped because `half.x` is
    // 2.5.
    for (float right = tile.x / 2; right < half.x + tile.x / 2; right += tile.x)
        for (float up = tile.y / 2; up < half.y + tile.y / 2; up += tile.y)
            for (Vector2 side : {Vector2{-1, -1}, Vector2{-1, 1}, Vector2{1, -1}, Vector2{1, 1}}) {
                Vector2 at{right * side.x, up * side.y}, place = at + shift;
                // Compares the distances before the shift, and both must be within the limit. With
                // tiles of one cell, an exclusion of {1, 1} leaves out the four tiles around the
                // middle.
                bool isExcluded = right <= exclusion.x && up <= exclusion.y;
                if (isExcluded || std::abs(place.x) >= half.x || std::abs(place.y) >= half.y)
                    continue;
                // With two pictures, neighbors alternate like a chessboard. Mirroring adds a cell
                // on the positive side: in the row at 0.5, columns -0.5 and 0.5 then give 0 and 2,
                // which select the same picture.
                float column = (at.x + (mirrorsHorizontally && at.x > 0 ? 1 : 0)) / tile.x;
                float row = (at.y + (mirrorsVertically && at.y > 0 ? 1 : 0)) / tile.y;
                auto number = std::size_t(std::abs(column + row));
                tiles[number % tiles.size()]->Put(half + place - tile / 2);
            }
}

namespace {

Node LawnTemplate(NonInteractableWidget&) {
    return WidgetPlate("Lawn", Node{"Tiles", Stretched({0.5f, 0.5f, 0.5f, 0.5f}),
                                    ArbitraryRepeatingSprite({"pad/backgrounds/meadow/ground-flower.svg",
                                                              "pad/backgrounds/meadow/ground-grass.svg"})});
}

RepeatingSprite Rails() {
    return RepeatingSprite({"pad/tiles/rails.svg"});
}
Node RailsTemplate(NonInteractableWidget&) {
    // Hides both ends of the rails, which would lie across the round corners of the plate.
    constexpr float end = 16 * px, edge = 8 * px;
    // The negative insets cancel those of the window, so the rails are laid out over the whole
    // widget and are only clipped by the window.
    return WidgetPlate("Rails", Node{"Window", Stretched({end, edge, end, edge}), ClipRectangle(),
                                     Node{"Tiles", Stretched({-end, -edge, -end, -edge}), Rails()}});
}
// Rails across the whole pad. On both sides, the rails are a cell longer than the pad, because the screen is a little
// wider than the pad.
Node LongRailsTemplate(NonInteractableWidget&) {
    return {"Long rails", Anchored(Place::BottomLeft, 1, 1), Group(),
            LegacyComponentExpandToEdge({.left = 0, .right = 0}),
            Node{AbstractWidget::PartsName, Stretched(), Canvas(), Node{"Tiles", Stretched({-1, 0, -1, 0}), Rails()}}};
}

} // namespace

std::span<const WidgetKind> TileKinds() {
    static constexpr WidgetKind kinds[]{
        {WidgetId::Lawn, CategoryType::Decoration, {4, 4}, Made<LawnTemplate>},
        {WidgetId::Rails, CategoryType::Decoration, {6, 2}, Made<RailsTemplate>},
        {WidgetId::LongRails, CategoryType::Decoration, {6, 1}, Made<LongRailsTemplate>},
    };
    return kinds;
}

} // namespace Kinetra
