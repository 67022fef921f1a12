#pragma once

#include "Fonts.h"
#include "engine/draw/TextShaper.h"

namespace Platform {

// Turns texts in all scripts into positioned glyphs of the system's fonts.
class TextShaper : public Engine::ITextShaper {
public:
    explicit TextShaper(Fonts& newFonts) : fonts(newFonts) {}

    std::shared_ptr<const Engine::ShapedText> Shape(const std::string& text, const Engine::TextStyle& style,
                                                    float width) override;

private:
    Fonts& fonts;
};

} // namespace Platform
