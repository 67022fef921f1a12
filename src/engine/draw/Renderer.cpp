/*
 * Keeps a pointer to the current renderer without owning it; asking for it while none is set
 * throws.
 */
#include "Renderer.h"

#include <stdexcept>

namespace Engine {

namespace {
IRenderer* current = nullptr;
}

IRenderer& IRenderer::Current() {
    if (!current)
        throw std::logic_error("There is no renderer.");
    return *current;
}

void IRenderer::SetCurrent(IRenderer* renderer) {
    current = renderer;
}

} // namespace Engine
