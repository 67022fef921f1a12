#pragma once

#include "blebridge/Radio.h"

#include <memory>

namespace Platform {

// Whether the device has a Bluetooth adapter, switched on or not.
bool HasBluetooth();

// The device's own adapter. It needs the application object of Qt.
std::unique_ptr<Ble::IRadio> MakeBluetoothRadio();

} // namespace Platform
