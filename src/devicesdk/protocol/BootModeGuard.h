#pragma once

#include "Bytes.h"

namespace Voxa {

// Returns the nine characters that a hub requires before it restarts into its bootloader. They are read from the
// packaged file "Hub Boot Guard", which contains a placeholder that only simulated hubs accept. Never log them.
Bytes BootModeGuard();

} // namespace Voxa
