/*
 * Splits a tagged text into plain text and runs of equal style. ParseRichText searches for tags
 * and copies the text between them, while Parser keeps the open tags on stacks and begins a run
 * after each tag it obeys. Text must be appended before its following tag is obeyed, because a run
 * begins at the current length of the plain text.
 */
#include "RichText.h"

#include "engine/core/ColorText.h"
#include "engine/core/Numbers.h"

namespace Engine {

namespace {

std::optional<float> ParseSize(std::string_view text, float around) {
    bool relative = text.ends_with('%');
    if (relative)
        text.remove_suffix(1);
    auto number = ParseNumber(text);
    // Written so that NaN is rejected as well as zero and negative sizes.
    if (!number || !(*number > 0))
        return std::nullopt;
    return static_cast<float>(relative ? *number / 100 * around : *number);
}

struct Parser {
    RichText result;
    // Each list contains the values of the open tags of one kind, the innermost tag last. The first value applies
    // outside all tags.
    std::vector<float> sizes;
    std::vector<Color32> colors{TextColor};
    std::vector<std::string> links{{}};
    int bold = 0;

    explicit Parser(const TextStyle& style) : sizes{style.size}, bold(style.bold) { Mark(); }

    void Mark() {
        RichText::Run run{result.plain.size(), bold > 0, sizes.back(), colors.back(), links.back()};
        // Tags without text between them would leave empty runs, so the newer run replaces the
        // older: "<b><size=30>x" gives a single run.
        if (!result.runs.empty() && result.runs.back().begin == run.begin)
            result.runs.pop_back();
        result.runs.push_back(std::move(run));
    }

    // Returns false for a malformed value, so that the tag stays in the text.
    template <class T>
    static bool Open(std::vector<T>& open, std::optional<T> value) {
        if (value)
            open.push_back(std::move(*value));
        return value.has_value();
    }
    // Keeps the first value, so `back()` is always valid. A closing tag without an opening one is
    // removed from the text without effect.
    template <class T>
    static bool Close(std::vector<T>& open) {
        if (open.size() > 1)
            open.pop_back();
        return true;
    }

    bool Obey(std::string_view tag) {
        auto equals = tag.find('=');
        auto name = tag.substr(0, equals);
        auto value = equals == tag.npos ? std::string_view() : tag.substr(equals + 1);
        if (value.size() >= 2 && value.front() == '"' && value.back() == '"')
            value = value.substr(1, value.size() - 2);

        // Counts nested tags. A bold style starts at 1, so a single "</b>" turns it off.
        if (name == "b")
            return ++bold;
        if (name == "/b")
            return bold = std::max(0, bold - 1), true;
        // Percentages refer to the style's size, not to the enclosing tag: in a style of 24, "50%"
        // inside "50%" is still 12.
        if (name == "size")
            return Open(sizes, ParseSize(value, sizes.front()));
        if (name == "/size")
            return Close(sizes);
        if (name == "color")
            return Open(colors, ParseColor(value));
        if (name == "/color")
            return Close(colors);
        if (name == "link")
            return Open(links, std::optional(std::string(value)));
        if (name == "/link")
            return Close(links);
        if (name == "br" || name == "br/")
            return result.plain += '\n', true;
        return false;
    }
};

} // namespace

RichText ParseRichText(const std::string& text, const TextStyle& style) {
    Parser parser(style);
    std::string_view rest = text;
    while (style.rich && !rest.empty()) {
        auto begin = rest.find('<');
        auto end = begin == rest.npos ? begin : rest.find('>', begin);
        if (end == rest.npos)
            break;
        parser.result.plain += rest.substr(0, begin);
        if (parser.Obey(rest.substr(begin + 1, end - begin - 1))) {
            parser.Mark();
            rest.remove_prefix(end + 1);
        } else {
            // Skips only the "<", because a real tag may begin before the ">" that was found. In
            // "a < b <b>c", the next round finds "<b>".
            parser.result.plain += '<';
            rest.remove_prefix(begin + 1);
        }
    }
    parser.result.plain += rest;
    return std::move(parser.result);
}

} // namespace Engine
