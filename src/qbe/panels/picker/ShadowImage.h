#pragma once

#include "engine/ui/Graphic.h"

namespace Programming {

// A slanted shadow: a band along the upper edge, and what hangs from it.
class ShadowImage final : public Engine::Graphic {
public:
    // In the graphic's own coordinates, from left to right. The outer ones lie at the sides; only their height counts.
    std::array<Engine::Vector2, 4> corners;

protected:
    void Build(Engine::Mesh& mesh) override;
};

} // namespace Programming
