#pragma once

#include "IBleBridge.h"
#include "Plugin.h"
#include "Settings.h"

#include <functional>

namespace Ble {

struct InitializationEventArgs {
    std::shared_ptr<IBleBridge> BleBridge;
};

// Makes the one bridge of the process.
class BleFactory {
public:
    // The plugin that the bridge will speak with, set before anything asks for the bridge. Setting it again, or to none
    // at the end of the run, drops the bridge.
    static void SetPlugin(std::shared_ptr<IPlugin> plugin);

    // The callback gets the bridge before this returns. Only the first call's settings count.
    static void Initialize(const BleSettings& bleSettings,
                           const std::function<void(const InitializationEventArgs&)>& onInitialized = {});
};

} // namespace Ble
