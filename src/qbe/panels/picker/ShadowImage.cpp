/*
 * Builds the mesh of a shadow from eight triangles: two for the band across the full width, down
 * to the first corner's height, and six for the slanted shape below it.
 */
#include "ShadowImage.h"

namespace Programming {

using namespace Engine;

void ShadowImage::Build(Mesh& mesh) {
    auto& [c0, c1, c2, c3] = corners;
    auto [left, bottom] = Rect().LocalArea().Min();
    auto [right, top] = Rect().LocalArea().Max();
    Vector2 begin{left, c0.y}, end{right, c0.y}, below1{c1.x, c0.y}, below2{c2.x, c0.y}, low{right, c2.y};
    const Vector2 triangles[][3]{
        {begin, {left, top}, {right, top}},
        {{right, top}, end, begin},
        {begin, below1, c1},
        {c1, below1, below2},
        {below2, c2, c1},
        {c2, below2, end},
        {end, low, c2},
        {c2, low, {right, c3.y}},
    };
    for (auto& triangle : triangles)
        for (Vector2 point : triangle) {
            // A point that is not found yields the current vertex count, which is its index once
            // it is appended below.
            auto known = std::ranges::find(mesh.vertices, point, &Vertex::position);
            mesh.indices.push_back(static_cast<std::uint16_t>(known - mesh.vertices.begin()));
            if (known == mesh.vertices.end())
                mesh.vertices.push_back({point, {}, {}});
        }
}

} // namespace Programming
