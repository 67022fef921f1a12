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
    // Sets the plugin that the bridge communicates with. Must be called before `Initialize`. Calling it again releases
    // the existing bridge; at the end of the run, pass null.
    static void SetPlugin(std::shared_ptr<IPlugin> plugin);

    // Creates the bridge if there is none, and passes it to `onInitialized` before returning. The settings are ignored
    // if the bridge already exists.
    static void Initialize(const BleSettings& bleSettings,
                           const std::function<void(const InitializationEventArgs&)>& onInitialized = {});
};

} // namespace Ble
