#pragma once

#include "TextShaper.h"

namespace Engine {

// A text without its tags, and the style of each section.
struct RichText {
    struct Run {
        std::size_t begin; // index of the first byte in `plain`; the run ends where the next run begins
        bool bold;
        float size;
        Color32 color;    // `TextColor` if no tag sets it
        std::string link; // target of the <link> tag around this run, or empty

        friend bool operator==(const Run&, const Run&) = default;
    };
    std::string plain;
    std::vector<Run> runs;
};

// Parses <b>, <size=30>, <size=80%>, <color=#RRGGBB> (or #RRGGBBAA), <br> and <link=target> if the style is rich.
// Unknown tags stay in the text. A plain text becomes a single run.
RichText ParseRichText(const std::string& text, const TextStyle& style);

} // namespace Engine
