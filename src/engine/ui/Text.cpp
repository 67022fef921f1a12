#include "Text.h"

#include "Canvas.h"
#include "Layout.h"

namespace Engine {

void Text::SetText(std::string newText) {
    if (text == newText)
        return;
    text = std::move(newText);
    Changed();
}

void Text::SetStyle(TextStyle newStyle) {
    if (style == newStyle)
        return;
    style = std::move(newStyle);
    Changed();
}

void Text::SetFontSize(float size) {
    TextStyle changed = style;
    changed.size = size;
    SetStyle(std::move(changed));
}

void Text::Changed() {
    Rebuild();
    WishChanged(*this);
}

float Text::PreferredWidth() const {
    return ShapeText(text, style)->size.x;
}

float Text::PreferredHeight() const {
    return Shaped()->size.y;
}

std::shared_ptr<const ShapedText> Text::Shaped() const {
    // Breaks lines only if the text is wider than the rectangle. Allows a small difference, because a rectangle that
    // was fitted to the text may be too narrow by a rounding error.
    auto whole = ShapeText(text, style);
    float width = Rect().Width() + 0.01f;
    return !style.wrap || whole->size.x <= width ? whole : ShapeText(text, style, width);
}

Vector2 Text::Origin() const {
    Area area = Rect().LocalArea();
    Vector2 room = area.Size() - Shaped()->size;
    return {area.x + room.x * style.align.x, area.Max().y - room.y * (1 - style.align.y)};
}

std::string Text::LinkAt(Vector2 pixels) const {
    auto canvas = GetObject().FindInParents<Canvas>();
    Vector2 point = Rect().FromWorld(canvas ? canvas->PixelsToWorld(pixels) : pixels) - Origin();
    auto shaped = Shaped();
    for (auto& link : shaped->links)
        for (auto& area : link.areas)
            if (area.Contains(point))
                return link.target;
    return {};
}

void Text::Build(Mesh& mesh) {
    if (text.empty())
        return;
    mesh.glyphs = Shaped()->glyphs;
    Vector2 origin = Origin();
    for (auto& glyph : mesh.glyphs)
        glyph.position += origin;

    // Letters inside a `<color>` tag have the color of the tag. The opacity of the whole text applies to them, too.
    bool colored = std::any_of(mesh.glyphs.begin(), mesh.glyphs.end(), [](auto& g) { return g.color != TextColor; });
    Color32 own = colored ? ToColor32(GetColor()) : Color32();
    for (auto& glyph : mesh.glyphs)
        glyph.color = glyph.color == TextColor ? own : ToColor32(ToColor(glyph.color) * Color{1, 1, 1, GetColor().a});
    if (colored)
        KeepTint();
}

} // namespace Engine
