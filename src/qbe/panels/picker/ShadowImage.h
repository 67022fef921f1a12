#pragma once

#include "engine/ui/Graphic.h"

namespace Programming {

// A shadow that consists of a band along the upper edge and a slanted shape below it.
class ShadowImage final : public Engine::Graphic {
public:
    // The lower outline of the shadow, from left to right, in the graphic's own coordinates. The first and the last
    // corner are always at the sides of the graphic, so their x is ignored.
    std::array<Engine::Vector2, 4> corners;

protected:
    void Build(Engine::Mesh& mesh) override;
};

} // namespace Programming
