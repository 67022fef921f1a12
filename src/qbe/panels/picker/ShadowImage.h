#pragma once

#include "engine/ui/Graphic.h"

namespace Programming {

// A shadow that consists of a band along the upper edge and a slanted shape below it.
class ShadowImage final : public Engine::Graphic {
public:
    // In the graphic's own coordinates, from left to right. The first and the last corner are always at the sides, so
    // only their y counts.
    std::array<Engine::Vector2, 4> corners;

protected:
    void Build(Engine::Mesh& mesh) override;
};

} // namespace Programming
