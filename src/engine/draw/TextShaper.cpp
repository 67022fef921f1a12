/*
 * Holds the current text shaper and caches its results by text, style and width.
 */
#include "TextShaper.h"

#include <stdexcept>
#include <unordered_map>

namespace Engine {

namespace {

ITextShaper* current = nullptr;

struct Request {
    std::string text;
    TextStyle style;
    float width;

    friend bool operator==(const Request&, const Request&) = default;
};
// Covers only a part of the style. Requests that differ elsewhere, for example in `bold`, collide,
// and the comparison tells them apart.
struct RequestHash {
    std::size_t operator()(const Request& request) const {
        return std::hash<std::string>()(request.text) * 31 + std::hash<float>()(request.width + request.style.size);
    }
};
std::unordered_map<Request, std::shared_ptr<const ShapedText>, RequestHash> recent;
std::size_t recentSize = 0; // roughly the bytes that `recent` needs, so that `ShapeText` can limit them

} // namespace

ITextShaper& ITextShaper::Current() {
    if (!current)
        throw std::logic_error("There is no text shaper.");
    return *current;
}

void ITextShaper::SetCurrent(ITextShaper* shaper) {
    // Results of the former shaper must not be returned for the new one.
    recent.clear();
    current = shaper;
}

std::shared_ptr<const ShapedText> ShapeText(const std::string& text, const TextStyle& style, float width) {
    Request request{text, style, width};
    if (auto found = recent.find(request); found != recent.end())
        return found->second;
    constexpr std::size_t limit = 500'000;
    std::size_t size = text.size() + 50;
    // Empties the whole cache instead of removing single entries; callers keep the results they
    // hold. Counted from 0, 6,250 texts of 30 bytes fit, at 80 each.
    if (recentSize + size > limit) {
        recent.clear();
        recentSize = 0;
    }
    recentSize += size;
    // The right side is evaluated first, so a shaper that throws leaves no null entry behind.
    return recent[std::move(request)] = ITextShaper::Current().Shape(text, style, width);
}

} // namespace Engine
