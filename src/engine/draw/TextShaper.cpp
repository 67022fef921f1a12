#include "TextShaper.h"

#include <stdexcept>

namespace Engine {

namespace {
ITextShaper* current = nullptr;
}

ITextShaper& ITextShaper::Current() {
    if (!current)
        throw std::logic_error("There is no text shaper.");
    return *current;
}

void ITextShaper::SetCurrent(ITextShaper* shaper) {
    current = shaper;
}

} // namespace Engine
