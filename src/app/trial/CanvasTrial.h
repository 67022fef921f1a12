#pragma once

namespace Engine {
class World;
}

namespace Kinetra {

// A program to try the canvas on, without a project: blocks come out of the tray and go when they are dropped there.
// Key D copies the next strip that is touched, F shows all blocks, C adds a comment.
void OpenCanvasTrial(Engine::World& world);

} // namespace Kinetra
