#pragma once

#include "Applicators.h"
#include "app/grid/CellMatrix.h"
#include "app/grid/WidgetMap.h"

namespace Kinetra {

// Draws the same picture in several places, as tiles. 48 units of the picture are as wide as a cell, and each tile
// covers whole cells.
class Tiles final : public Engine::Graphic {
public:
    explicit Tiles(Engine::SpritePtr newSprite) : sprite(std::move(newSprite)) { SetReceivesPointer(false); }

    int Width() const;
    int Height() const;
    // Adds a tile with its lower left corner at `corner`.
    void Put(Engine::Vector2 corner);

protected:
    void Build(Engine::Mesh& mesh) override;

private:
    Engine::SpritePtr sprite;
    std::vector<Engine::Area> places;
};

// Fills all free cells with random tiles, and marks the cells as taken. Where no tile of `choice` fits, `fallback` is
// used. If `fallback` is null, such cells stay free. The same seed gives the same tiles.
void PutAtRandom(const std::vector<Tiles*>& choice, Tiles* fallback, CellMatrix& taken, Engine::Vector2 corner,
                 unsigned seed);

// Fills its rectangle with tiles as soon as the widget has its size. The tiles have the primary color of the widget.
class TileFilling : public Engine::Component, public IConfigurableComponent {
public:
    explicit TileFilling(std::vector<std::string> newPictures) : pictures(std::move(newPictures)) {}

    void Started() override;
    void ApplyConfiguration(const WidgetConfiguration& configuration) override;

protected:
    // Puts tiles on the whole area. `size` is the size of the area, in cells.
    virtual void Fill(const std::vector<Tiles*>& tiles, Engine::Vector2 size) = 0;

private:
    std::vector<std::string> pictures;
    Engine::Color color;
};

// Fills the area with random tiles. The last picture is used for cells where no other tile fits.
class ArbitraryRepeatingSprite final : public TileFilling {
public:
    using TileFilling::TileFilling;

protected:
    void Fill(const std::vector<Tiles*>& tiles, Engine::Vector2 size) override;
};

// Fills the area with a regular pattern of tiles, starting from the middle. All pictures must have the same size.
class RepeatingSprite final : public TileFilling {
public:
    using TileFilling::TileFilling;

    bool mirrorsHorizontally = false, mirrorsVertically = false;
    Engine::Vector2 exclusion; // tiles that are closer to the middle than this are left out

protected:
    void Fill(const std::vector<Tiles*>& tiles, Engine::Vector2 size) override;
};

// Stretches a widget to the given edges of the pad, whatever `EdgeOffset` was saved for it. This component must be on
// the root of the widget.
struct LegacyComponentExpandToEdge final : Engine::Component {
    explicit LegacyComponentExpandToEdge(EdgeSet newSides) : sides(newSides) {}
    EdgeSet sides;
};

} // namespace Kinetra
