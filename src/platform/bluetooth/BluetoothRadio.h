#pragma once

#include "blebridge/Radio.h"

#include <memory>

namespace Platform {

// Whether the device has a Bluetooth adapter, switched on or not.
bool HasBluetooth();

// Returns a radio that uses the device's own adapter. Qt's application object must exist.
std::unique_ptr<Ble::IRadio> MakeBluetoothRadio();

} // namespace Platform
