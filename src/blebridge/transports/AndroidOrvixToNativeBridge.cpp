#include "AndroidOrvixToNativeBridge.h"

namespace Ble {

AndroidOrvixToNativeBridge::AndroidOrvixToNativeBridge(IAndroidRuntime& newRuntime, PELKNativeMessageReceiver& receiver)
    : runtime(newRuntime),
      answers(receiver.MessageReceived.Connect([this](std::string_view line) { MessageReceived(line); })) {
    nativeWrapper = runtime.FindClass("zorv.voxa.pelk.orvix.PELKNative")->Call("getInstance");
    nativeWrapper->CallWith("setApplication", *runtime.CurrentActivity()->Call("getApplication"));
}

void AndroidOrvixToNativeBridge::HandleMessageFromOrvix(std::string_view line) {
    struct Attachment {
        IAndroidRuntime* runtime;
        ~Attachment() {
            if (runtime)
                runtime->DetachCurrentThread();
        }
    };
    bool attached = std::this_thread::get_id() != mainThread && runtime.AttachCurrentThread();
    Attachment attachment{attached ? &runtime : nullptr};
    nativeWrapper->CallWith("handleMessageFromOrvix", line);
}

} // namespace Ble
