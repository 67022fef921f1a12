#pragma once

namespace Engine {
class World;
}

namespace Kinetra {

// Tries the connection center with its panels, and with an access to Bluetooth that can be taken away.
void OpenConnectTrial(Engine::World& world);

} // namespace Kinetra
