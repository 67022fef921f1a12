/*
 * Checks how lines travel between the app and an Android plugin in both directions. A fake runtime
 * writes down each Java call as text, so the tests compare whole call sequences, while a receiver
 * object stands at the other end and raises the transport's own event.
 */
#include "blebridge/transports/AndroidOrvixToNativeBridge.h"
#include "tests/engine/FakeAndroid.h"
#include "tests/engine/Stage.h"

using namespace Ble;

namespace {

using Texts = std::vector<std::string>;

class AndroidTransport : public Stage {
protected:
    FakeAndroid runtime;
    PELKNativeMessageReceiver& receiver = PELKNativeMessageReceiver::Create();
    AndroidOrvixToNativeBridge transport{runtime, receiver};
};

TEST_F(AndroidTransport, GivesThePluginTheApplicationAndThenItsLines) {
    transport.HandleMessageFromOrvix("SetScanState|T");
    EXPECT_EQ(runtime.calls, (Texts{"PELKNative.getInstance.setApplication(activity.getApplication)",
                                    "PELKNative.getInstance.handleMessageFromOrvix(SetScanState|T)"}));
}

TEST_F(AndroidTransport, AttachesOtherThreadsForTheLengthOfTheCall) {
    runtime.failing = "PELKNative.getInstance.handleMessageFromOrvix(bad)";
    auto send = [&](std::string_view line) {
        // This also drops the setApplication call that constructing the transport left behind.
        runtime.calls.clear();
        std::thread([&] {
            try {
                transport.HandleMessageFromOrvix(line);
            } catch (const std::runtime_error&) {
                runtime.calls.push_back("failed");
            }
        }).join();
        return runtime.calls;
    };
    EXPECT_EQ(send("a"), (Texts{"attach", "PELKNative.getInstance.handleMessageFromOrvix(a)", "detach"}));
    // A failing call leaves no entry of its own. The detach still comes before the exception
    // reaches the caller.
    EXPECT_EQ(send("bad"), (Texts{"attach", "detach", "failed"}));
    // When attaching reports that it changed nothing, no detach may follow.
    runtime.attaches = false;
    EXPECT_EQ(send("a"), (Texts{"attach", "PELKNative.getInstance.handleMessageFromOrvix(a)"}));
}

TEST_F(AndroidTransport, HearsWhatIsSentToTheObjectOfTheReceiversName) {
    Texts lines;
    transport.MessageReceived.Add([&](std::string_view line) { lines.emplace_back(line); });
    EXPECT_EQ(&PELKNativeMessageReceiver::Create(), &receiver);
    EXPECT_EQ(receiver.GetObject().Name(), "PELKNativeMessageReceiver");
    receiver.OnMessageReceived("DeviceDisappeared|a");
    EXPECT_EQ(lines, Texts{"DeviceDisappeared|a"});
}

} // namespace
