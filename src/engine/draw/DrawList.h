#pragma once

#include "Sprite.h"
#include "engine/scene/Rectangle.h"

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

// Plain data that describe everything visible. A renderer draws them, and tests check them.
namespace Engine {

// Determines how a graphic is colored. Each kind of material has its own numbers and colors, which are set by name. If
// the kind has no number or color with this name, an error is logged.
class Material {
public:
    enum class Kind {
        Tinted, // shows the picture, multiplied by the color of the graphic
        // Replaces the colors of the picture: white becomes "_ColorPrimary", black becomes "_ColorSecondary", and grey
        // becomes a mixture. The color of the graphic is added to both, 8 times as strongly to "_ColorSecondary". This
        // lights up the block, above all its dark parts.
        Block,
        Ghost, // fills the shape of the picture with "_GhostColor"
        // Blurs the picture by "_Size" pixels or, without a picture, everything behind the graphic. The result is
        // multiplied by the color of the graphic.
        Blurred,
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
using MaterialPtr = std::shared_ptr<const Material>; // a null pointer means `Tinted`

struct Vertex {
    Vector2 position; // in the graphic's own coordinates
    Vector2 uv;       // 0 to 1 across the whole sprite, from its lower left
    Color32 color;
};

// One character to be drawn. Only the text shaper knows what the numbers of `font` and `index` mean.
struct Glyph {
    std::uint32_t font = 0, index = 0;
    Vector2 position; // of the character's origin, which lies on the base line
    float size = 0;   // of the font, in canvas units
    Color32 color;
};

// The shape of one graphic. It is only built again when the graphic's look or size changes, not when it moves.
struct Mesh {
    SpritePtr sprite; // null: plain color
    std::vector<Vertex> vertices;
    std::vector<std::uint16_t> indices;
    std::vector<Glyph> glyphs;

    // A mesh cannot have more vertices, because `indices` has 16-bit numbers.
    static constexpr std::size_t MaximumVertices = 65536;
    // Adds a shape with four corners, given in this order: bottom left, top left, top right, bottom right. Does nothing
    // if the mesh is full.
    void AddQuad(const std::array<Vertex, 4>& corners);
    void AddQuad(Area area, Area uv = {0, 0, 1, 1}, Color32 color = {});
    // Calls `change` with the position and the color of each vertex and glyph. `change` can set a new color.
    template <class Change>
    void ForEachColor(Change&& change) {
        for (auto& vertex : vertices)
            change(vertex.position, vertex.color);
        for (auto& glyph : glyphs)
            change(glyph.position, glyph.color);
    }
};

// Hides everything outside `area`. `toWorld` converts the coordinates of `area` to those of the world.
struct ClipArea {
    Transform2 toWorld;
    Area area;
    int outer = -1; // index of the clip area around this one, which applies as well; -1 if there is none

    friend bool operator==(const ClipArea&, const ClipArea&) = default;
};

struct DrawItem {
    std::shared_ptr<const Mesh> mesh;
    MaterialPtr material;
    Transform2 toWorld;
    Color color; // multiplied with the mesh's own colors
    int clip = -1;
    int layer = 0;

    friend bool operator==(const DrawItem&, const DrawItem&) = default;
};

// Everything that one canvas shows. Later items are drawn on top of earlier ones.
struct DrawList {
    std::vector<DrawItem> items;
    std::vector<ClipArea> clips;
    unsigned version = 0; // changes with the content, so that renderers know when to update their buffers
};

} // namespace Engine
