#pragma once

#include "engine/ui/Text.h"

namespace Common {

// Ends the text with dots where it is wider than its rectangle.
void SetTextAndTruncateWithDots(Engine::Text& textView, const std::string& text);

// The longest beginning that fits with the dots behind it. The element shows some of the attempts.
std::string_view FitTextView(Engine::Text& textView, std::string_view text, float maxWidth);

} // namespace Common
