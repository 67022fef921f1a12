/*
 * Shortens a text to the width of its view by a binary search over the prefix length, measuring
 * each candidate in the view itself.
 */
#include "TextExtensions.h"

#include "engine/core/Text.h"

namespace Common {

static std::string WithDots(std::string_view text) {
    return std::string(text) + "...";
}

void SetTextAndTruncateWithDots(Engine::Text& textView, const std::string& text) {
    textView.SetText(text);
    float width = textView.Rect().Width();
    if (width >= 0 && textView.PreferredWidth() > width)
        textView.SetText(WithDots(FitTextView(textView, text, width)));
}

std::string_view FitTextView(Engine::Text& textView, std::string_view text, float maxWidth) {
    // Prefixes of length tooLong do not fit or exceed the text. Length 0 is never measured, so the
    // result is empty if nothing fits. For 4 units, the search starts between 0 and 5 and tries 2
    // first.
    std::size_t fitting = 0, tooLong = Engine::Utf16Length(text) + 1;
    while (tooLong - fitting > 1) {
        std::size_t middle = (fitting + tooLong) / 2;
        textView.SetText(WithDots(Engine::Utf16Prefix(text, middle)));
        (textView.PreferredWidth() > maxWidth ? tooLong : fitting) = middle;
    }
    return Engine::Utf16Prefix(text, fitting);
}

} // namespace Common
