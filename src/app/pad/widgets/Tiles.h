#pragma once

#include "Applicators.h"
#include "app/grid/CellMatrix.h"
#include "app/grid/WidgetMap.h"

namespace Kinetra {

// All tiles with one picture. They cover whole cells, for each of which the picture has 48 units.
class Tiles final : public Engine::Graphic {
public:
    explicit Tiles(Engine::SpritePtr newSprite) : sprite(std::move(newSprite)) { SetReceivesPointer(false); }

    int Width() const;
    int Height() const;
    // Adds a tile with that lower left corner.
    void Put(Engine::Vector2 corner);

protected:
    void Build(Engine::Mesh& mesh) override;

private:
    Engine::SpritePtr sprite;
    std::vector<Engine::Area> places;
};

// Into every free cell, column by column, goes one that fits there, or else the fallback. The same seed gives the same
// ones.
void PutAtRandom(const std::vector<Tiles*>& choice, Tiles* fallback, CellMatrix& taken, Engine::Vector2 corner,
                 unsigned seed);

// Fills its rectangle with tiles as soon as the widget has its size. They have the first colour of the configuration.
class TileFilling : public Engine::Component, public IConfigurableComponent {
public:
    explicit TileFilling(std::vector<std::string> newPictures) : pictures(std::move(newPictures)) {}

    void Started() override;
    void ApplyConfiguration(const WidgetConfiguration& configuration) override;

protected:
    // Cell 0 begins at the lower left corner.
    virtual void Fill(const std::vector<Tiles*>& tiles, Engine::Vector2 size) = 0;

private:
    std::vector<std::string> pictures;
    Engine::Color color;
};

// Whatever fits, the last one where nothing else does.
class ArbitraryRepeatingSprite final : public TileFilling {
public:
    using TileFilling::TileFilling;

protected:
    void Fill(const std::vector<Tiles*>& tiles, Engine::Vector2 size) override;
};

// A pattern of equally large tiles that goes out from the middle.
class RepeatingSprite final : public TileFilling {
public:
    using TileFilling::TileFilling;

    bool mirrorsHorizontally = false, mirrorsVertically = false;
    Engine::Vector2 exclusion; // no tile is centred that near to the middle

protected:
    void Fill(const std::vector<Tiles*>& tiles, Engine::Vector2 size) override;
};

// Lies on the root of a widget that reaches to edges of the pad by itself, whatever is stored.
struct LegacyComponentExpandToEdge final : Engine::Component {
    explicit LegacyComponentExpandToEdge(EdgeSet newSides) : sides(newSides) {}
    EdgeSet sides;
};

} // namespace Kinetra
