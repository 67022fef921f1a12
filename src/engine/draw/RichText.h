#pragma once

#include "TextShaper.h"

namespace Engine {

// A text without its tags, and how each stretch of it looks.
struct RichText {
    struct Run {
        std::size_t begin; // byte in the plain text; each run ends where the next begins
        bool bold;
        float size;
        Color32 color;    // or `TextColor`
        std::string link; // target, or empty

        friend bool operator==(const Run&, const Run&) = default;
    };
    std::string plain;
    std::vector<Run> runs;
};

// Obeys <b>, <size=30>, <size=80%>, <color=#RRGGBB> (or #RRGGBBAA), <br> and <link=target> if the style is rich; what
// it does not know stays text. Of a plain text it makes one run.
RichText ParseRichText(const std::string& text, const TextStyle& style);

} // namespace Engine
