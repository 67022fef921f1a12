#pragma once

#include "Graphic.h"
#include "engine/draw/TextShaper.h"

namespace Engine {

// Words in a rectangle. What does not fit reaches over its edges.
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

    // On one line, but for the breaks in the text itself.
    float PreferredWidth() const override;
    // With the lines that the present width gives.
    float PreferredHeight() const override;

    // The target of the link under a point of the screen; empty when there is none.
    std::string LinkAt(Vector2 pixels) const;

    // The placed glyphs and cursor places, as seen from the origin, which is given in local coordinates.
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
