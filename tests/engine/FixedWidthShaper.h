/*
 * Shapes text without a font. `Shape` parses the markup, splits the plain text into lines of byte
 * ranges, and then places glyphs, links and cursor places line by line. An object makes itself the
 * current shaper when it is created and leaves none behind when destroyed, so it must live as long
 * as a test shapes text.
 */
#pragma once

#include "engine/draw/RichText.h"

// Makes each character half as wide as its font size, and all lines equally high, so that tests can predict the size of
// a text.
class FixedWidthShaper : public Engine::ITextShaper {
public:
    int shapedTexts = 0;

    FixedWidthShaper() { SetCurrent(this); }
    ~FixedWidthShaper() override { SetCurrent(nullptr); }

    std::shared_ptr<const Engine::ShapedText> Shape(const std::string& text, const Engine::TextStyle& style,
                                                    float width) override {
        using namespace Engine;
        ++shapedTexts;
        RichText rich = ParseRichText(text, style);
        auto shaped = std::make_shared<ShapedText>();
        shaped->lineHeight = style.size * style.lineSpacing;

        struct Line {
            std::size_t begin, end;
            float width;
        };
        std::vector<Line> lines{{0, 0, 0}};
        std::size_t lastSpace = 0;
        for (std::size_t i = 0; i < rich.plain.size(); ++i) {
            char c = rich.plain[i];
            auto& line = lines.back();
            if (c == '\n') {
                lines.push_back({i + 1, i + 1, 0});
                continue;
            }
            if (c == ' ')
                lastSpace = i;
            line.end = i + 1;
            line.width += Advance(rich, i);
            // A space may stick out beyond the width, and a line keeps its first byte even if that
            // is too wide, since otherwise lines could become empty.
            if (!style.wrap || line.width <= width || c == ' ' || line.end - line.begin == 1)
                continue;
            // Breaks after the last space of this line, or before the current character if there
            // is none. With font size 10 and width 20, "ab cd" reaches 25 at the "d", so the lines
            // are "ab " and "cd". The first counts as 10 wide, without its space.
            std::size_t cut = lastSpace > line.begin ? lastSpace + 1 : i;
            line.end = cut;
            line.width = WidthOf(rich, line.begin, lastSpace > line.begin ? lastSpace : i);
            // `line` must not be used after this, because `push_back` may move the lines.
            lines.push_back({cut, i + 1, WidthOf(rich, cut, i + 1)});
        }

        for (auto& line : lines)
            shaped->size.x = std::max(shaped->size.x, line.width);
        shaped->size.y = shaped->lineHeight * static_cast<float>(lines.size());
        // One more than the bytes, for the cursor behind the last character.
        shaped->cursorPlaces.resize(rich.plain.size() + 1);
        float y = 0;
        for (auto& line : lines) {
            y -= shaped->lineHeight;
            // Moves the line by its share of the free room: in a text 30 wide, a line of 10 starts
            // at 10 if `align.x` is 0.5.
            Vector2 place{(shaped->size.x - line.width) * style.align.x, y};
            for (std::size_t i = line.begin; i < line.end; ++i) {
                auto& run = RunAt(rich, i);
                shaped->cursorPlaces[i] = place;
                if (IsContinuation(rich.plain[i]))
                    continue;
                if (rich.plain[i] != ' ')
                    shaped->glyphs.push_back(
                        {0, static_cast<unsigned char>(rich.plain[i]), place, run.size, run.color});
                if (!run.link.empty())
                    AddLink(*shaped, run.link, {place.x, place.y, Advance(rich, i), run.size});
                place.x += Advance(rich, i);
            }
            // Covers the place before a line break or at the end of the text. After a wrap, the
            // next line overwrites it with its own start.
            shaped->cursorPlaces[line.end] = place;
        }
        return shaped;
    }

private:
    // Also returns true for the first byte of accents that belong to the letter before them.
    static bool IsContinuation(char c) { return (c & 0xC0) == 0x80 || c == '\xCC'; }
    // Searches from the end, so the first run must begin at 0.
    static const Engine::RichText::Run& RunAt(const Engine::RichText& text, std::size_t i) {
        auto run = text.runs.end() - 1;
        while (run->begin > i)
            --run;
        return *run;
    }
    static float Advance(const Engine::RichText& text, std::size_t i) {
        return IsContinuation(text.plain[i]) ? 0 : RunAt(text, i).size / 2;
    }
    static float WidthOf(const Engine::RichText& text, std::size_t begin, std::size_t end) {
        float width = 0;
        for (; begin < end; ++begin)
            width += Advance(text, begin);
        return width;
    }
    static void AddLink(Engine::ShapedText& shaped, const std::string& target, Engine::Area area) {
        // Neighbouring characters with the same target share one link, which gets an area for each
        // character.
        if (shaped.links.empty() || shaped.links.back().target != target)
            shaped.links.push_back({target, {}});
        shaped.links.back().areas.push_back(area);
    }
};
