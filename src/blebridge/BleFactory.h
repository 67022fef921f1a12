#pragma once

#include "IBleBridge.h"
#include "Plugin.h"
#include "Settings.h"

#include <functional>

namespace Ble {

struct InitializationEventArgs {
    std::shared_ptr<IBleBridge> BleBridge;
};

// Creates the only Bluetooth bridge of the process.
class BleFactory {
public:
    // Sets the plugin that the bridge communicates with, and releases the existing bridge. Must be called before
    // `Initialize`. At the end of the run, call this with null to release the plugin.
    static void SetPlugin(std::shared_ptr<IPlugin> plugin);

    // Creates the bridge if there is none, and passes it to `onInitialized` before returning. The settings are ignored
    // if the bridge already exists.
    static void Initialize(const BleSettings& bleSettings,
                           const std::function<void(const InitializationEventArgs&)>& onInitialized = {});
};

} // namespace Ble
