#pragma once

#include "../Plugin.h"
#include "AndroidRuntime.h"
#include "PELKNativeMessageReceiver.h"

#include <thread>

namespace Ble {

// The plugin that an Android package brings along. Any thread may send.
class AndroidOrvixToNativeBridge final : public IPlugin {
public:
    AndroidOrvixToNativeBridge(IAndroidRuntime& newRuntime, PELKNativeMessageReceiver& receiver);

    void HandleMessageFromOrvix(std::string_view line) override;

private:
    IAndroidRuntime& runtime;
    std::thread::id mainThread = std::this_thread::get_id();
    std::unique_ptr<IAndroidObject> nativeWrapper;
    Engine::Connection answers;
};

} // namespace Ble
