#pragma once

namespace Engine {
class World;
}

namespace Kinetra {

// All blocks side by side, for whoever works on their looks: in the palette, empty, and filled. The keys 1 to 3 choose
// how close the view is; it is dragged with the mouse.
void OpenBlockGallery(Engine::World& world);

} // namespace Kinetra
