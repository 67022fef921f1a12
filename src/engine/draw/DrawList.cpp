/*
 * Fills the data that renderers draw: the named values of materials, and the vertices and indices
 * of meshes.
 */
#include "DrawList.h"

#include "engine/core/Guard.h"

namespace Engine {

namespace {

// Changes known names only. An unknown name is reported and not added, so the set of names stays
// as the constructor made it.
template <class Value>
void Set(std::map<std::string, Value>& values, const std::string& name, Value value) {
    if (auto known = values.find(name); known != values.end())
        known->second = value;
    else
        Report(MessageKind::Error, "There is no \"" + name + "\" in this kind of material.");
}

} // namespace

Material::Material(Kind newKind, const std::map<std::string, float>& newNumbers,
                   const std::map<std::string, Color>& newColors)
    : kind(newKind) {
    // The defaults come first, because they define which names the setters below accept. `Tinted`
    // has none.
    if (kind == Kind::Block)
        colors = {{"_ColorPrimary", {1, 1, 1, 1}}, {"_ColorSecondary", {0, 0, 0, 1}}};
    else if (kind == Kind::Ghost)
        colors = {{"_GhostColor", {0, 0, 0, 1}}};
    else if (kind == Kind::Blurred)
        numbers = {{"_Size", 0}};
    for (auto& [name, number] : newNumbers)
        SetNumber(name, number);
    for (auto& [name, color] : newColors)
        SetColor(name, color);
}

void Material::SetNumber(const std::string& name, float number) {
    Set(numbers, name, number);
}

void Material::SetColor(const std::string& name, Color color) {
    Set(colors, name, color);
}

void Mesh::AddQuad(const std::array<Vertex, 4>& corners) {
    if (vertices.size() + 4 > MaximumVertices)
        return;
    // Cannot overflow: after the check above, `first` is at most 65532, and the last corner 65535.
    auto first = static_cast<std::uint16_t>(vertices.size());
    vertices.insert(vertices.end(), corners.begin(), corners.end());
    // Two triangles share the diagonal from corner 0 to corner 2. If the mesh already has 4
    // vertices, the new indices are 4, 5, 6, 4, 6, 7.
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
