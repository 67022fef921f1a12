#include "DrawList.h"

namespace Engine {

void Mesh::AddQuad(const std::array<Vertex, 4>& corners) {
    if (vertices.size() + 4 > MaximumVertices)
        return;
    auto first = static_cast<std::uint16_t>(vertices.size());
    vertices.insert(vertices.end(), corners.begin(), corners.end());
    for (int corner : {0, 1, 2, 0, 2, 3})
        indices.push_back(static_cast<std::uint16_t>(first + corner));
}

void Mesh::AddQuad(Area area, Area uv, Color32 color) {
    Vector2 low = area.Min(), high = area.Max(), uvLow = uv.Min(), uvHigh = uv.Max();
    AddQuad({{{low, uvLow, color},
              {{low.x, high.y}, {uvLow.x, uvHigh.y}, color},
              {high, uvHigh, color},
              {{high.x, low.y}, {uvHigh.x, uvLow.y}, color}}});
}

} // namespace Engine
