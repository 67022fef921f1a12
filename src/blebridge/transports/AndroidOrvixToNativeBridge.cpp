/*
 * Passes lines to the plugin's Java object, and raises the lines that arrive through the receiver
 * as `MessageReceived`. Their text is not changed in either direction.
 */
#include "AndroidOrvixToNativeBridge.h"

namespace Ble {

AndroidOrvixToNativeBridge::AndroidOrvixToNativeBridge(Engine::IAndroidRuntime& runtime,
                                                       PELKNativeMessageReceiver& receiver)
    : nativeWrapper(runtime, "zorv.voxa.pelk.orvix.PELKNative"),
      answers(receiver.MessageReceived.Connect([this](std::string_view line) { MessageReceived(line); })) {}

void AndroidOrvixToNativeBridge::HandleMessageFromOrvix(std::string_view line) {
    nativeWrapper.Call("handleMessageFromOrvix", std::string(line));
}

} // namespace Ble
