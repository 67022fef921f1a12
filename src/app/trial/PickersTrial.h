#pragma once

#include "devicesdk/IDeviceAddressLookup.h"

namespace Kinetra {

// The program's trial with a button for everything that covers the screen and that no screen of the app opens yet.
void OpenPickersTrial(Voxa::IDeviceAddressLookup& addresses);

} // namespace Kinetra
