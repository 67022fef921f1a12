#pragma once

namespace Engine {
class World;
}

namespace Kinetra {

// All kinds of widgets side by side, for whoever works on their looks.
void OpenPadTrial(Engine::World& world);

} // namespace Kinetra
