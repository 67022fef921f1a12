#pragma once

#include "engine/ui/Text.h"

namespace Common {

// Sets the text. If it is wider than its rectangle, it is shortened and ends with "...".
void SetTextAndTruncateWithDots(Engine::Text& textView, const std::string& text);

// Returns the longest beginning of the text that fits into `maxWidth` together with "...". Changes what `textView`
// shows.
std::string_view FitTextView(Engine::Text& textView, std::string_view text, float maxWidth);

} // namespace Common
