#pragma once

#include "Graphic.h"
#include "engine/draw/TextShaper.h"

namespace Engine {

// Shows a text in a rectangle. A text that does not fit extends beyond the edges.
class Text : public Graphic {
public:
    explicit Text(std::string newText = {}, TextStyle newStyle = {}, Color color = {})
        : text(std::move(newText)), style(std::move(newStyle)) {
        SetColor(color);
    }

    const std::string& GetText() const { return text; }
    void SetText(std::string newText);
    const TextStyle& Style() const { return style; }
    void SetStyle(TextStyle newStyle);
    void SetFontSize(float size);

    // The width without automatic line breaks.
    float PreferredWidth() const override;
    // The height with the line breaks for the current width.
    float PreferredHeight() const override;

    // The target of the link under a point of the screen; empty when there is none.
    std::string LinkAt(Vector2 pixels) const;

    // The positions of the glyphs and the cursor. Add `Origin` to them to get positions in the object's coordinates.
    std::shared_ptr<const ShapedText> Shaped() const;
    Vector2 Origin() const;

protected:
    void Build(Mesh& mesh) override;

private:
    void Changed();

    std::string text;
    TextStyle style;
};

} // namespace Engine
