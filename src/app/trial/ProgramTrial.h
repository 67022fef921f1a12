#pragma once

#include "devicesdk/IDeviceAddressLookup.h"

namespace Kinetra {

// A stand-in for the app's own screens: the project that was changed last, or a new one, with blocks to take, a button
// for what can be done with it, and the user's own blocks.
void OpenProgramTrial(Voxa::IDeviceAddressLookup& addresses);

} // namespace Kinetra
