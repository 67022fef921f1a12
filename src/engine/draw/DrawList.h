#pragma once

#include "Sprite.h"
#include "engine/scene/Rectangle.h"

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

// What is to be seen, as plain data: tests read it, a renderer draws it.
namespace Engine {

// How pixels become colour. Copies are independent. Each kind has its own named numbers and colours; whoever sets one
// that it does not have finds that in the log.
class Material {
public:
    enum class Kind {
        Tinted, // picture × colour
        Block,  // from "_ColorSecondary" where the picture is black to "_ColorPrimary" where it is white; the colour is
                // added, 8 times as strong on black
        Ghost,  // "_GhostColor" in the picture's shape
        Blurred, // the picture, or without one what lies behind, softened by "_Size" pixels; × colour
    };

    explicit Material(Kind newKind, const std::map<std::string, float>& newNumbers = {},
                      const std::map<std::string, Color>& newColors = {});

    Kind GetKind() const { return kind; }
    float Number(const std::string& name) const { return numbers.at(name); }
    Color GetColor(const std::string& name) const { return colors.at(name); }
    void SetNumber(const std::string& name, float number);
    void SetColor(const std::string& name, Color color);

private:
    Kind kind;
    std::map<std::string, float> numbers;
    std::map<std::string, Color> colors;
};
using MaterialPtr = std::shared_ptr<const Material>; // none: tinted

struct Vertex {
    Vector2 position; // in the graphic's own coordinates
    Vector2 uv;       // 0 to 1 across the whole sprite, from its lower left
    Color32 color;
};

// One character's picture: font and index are the text shaper's own numbers.
struct Glyph {
    std::uint32_t font = 0, index = 0;
    Vector2 position; // of its origin on the base line
    float size = 0;   // of the font, in canvas units
    Color32 color;
};

// What one graphic shows. It is built anew only when the graphic's own look or size changes, never when it moves.
struct Mesh {
    SpritePtr sprite; // none: plain colour
    std::vector<Vertex> vertices;
    std::vector<std::uint16_t> indices;
    std::vector<Glyph> glyphs;

    // What the indices can reach.
    static constexpr std::size_t MaximumVertices = 65536;
    // Two triangles; the corners as in `Rectangle::WorldCorners`. Nothing when the mesh is full.
    void AddQuad(const std::array<Vertex, 4>& corners);
    void AddQuad(Area area, Area uv = {0, 0, 1, 1}, Color32 color = {});
    // Calls back with the position and the colour of each vertex and glyph.
    template <class Change>
    void ForEachColor(Change&& change) {
        for (auto& vertex : vertices)
            change(vertex.position, vertex.color);
        for (auto& glyph : glyphs)
            change(glyph.position, glyph.color);
    }
};

// Only what lies inside the area, given in coordinates of its own, is seen.
struct ClipArea {
    Transform2 toWorld;
    Area area;
    int outer = -1; // another clip in the list that holds too

    friend bool operator==(const ClipArea&, const ClipArea&) = default;
};

struct DrawItem {
    std::shared_ptr<const Mesh> mesh;
    MaterialPtr material;
    Transform2 toWorld;
    Color color; // the mesh's own colours are multiplied by it
    int clip = -1;
    int layer = 0;

    friend bool operator==(const DrawItem&, const DrawItem&) = default;
};

// Everything that one canvas shows, the last on top.
struct DrawList {
    std::vector<DrawItem> items;
    std::vector<ClipArea> clips;
    unsigned version = 0; // changes with the content: who keeps buffers compares it
};

} // namespace Engine
