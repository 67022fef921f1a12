#pragma once

#include "engine/ui/Text.h"

namespace Common {

// Shows the text in `textView`. A text that is too wide for the view is shortened and ends with "...".
void SetTextAndTruncateWithDots(Engine::Text& textView, const std::string& text);

// Returns the longest beginning of the text that fits into `maxWidth` together with "...". The function measures texts
// by showing them in `textView`, so the caller must set the text of the view afterwards.
std::string_view FitTextView(Engine::Text& textView, std::string_view text, float maxWidth);

} // namespace Common
