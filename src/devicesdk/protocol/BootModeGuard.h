#pragma once

#include "Bytes.h"

namespace Voxa {

// The nine characters that a hub compares before it restarts into its bootloader. They are a setting, the packaged
// "Hub Boot Guard": what is in it is a placeholder that only simulated hubs accept. No log may show them.
Bytes BootModeGuard();

} // namespace Voxa
