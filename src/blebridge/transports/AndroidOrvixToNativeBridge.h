#pragma once

#include "PELKNativeMessageReceiver.h"
#include "blebridge/Plugin.h"
#include "engine/services/Android.h"

namespace Ble {

// The Bluetooth plugin that belongs to the app's package for Android. Any thread may call `HandleMessageFromOrvix`.
class AndroidOrvixToNativeBridge final : public IPlugin {
public:
    AndroidOrvixToNativeBridge(Engine::IAndroidRuntime& runtime, PELKNativeMessageReceiver& receiver);

    void HandleMessageFromOrvix(std::string_view line) override;

private:
    Engine::AndroidSingleton nativeWrapper;
    Engine::Connection answers;
};

} // namespace Ble
