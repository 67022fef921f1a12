#include "blebridge/transports/AndroidOrvixToNativeBridge.h"
#include "tests/engine/Stage.h"

using namespace Ble;

namespace {

using Texts = std::vector<std::string>;

struct FakeObject : IAndroidObject {
    FakeObject(std::string newName, Texts& newCalls) : name(std::move(newName)), calls(newCalls) {}
    std::string name;
    Texts& calls;

    std::unique_ptr<IAndroidObject> Call(std::string_view method) override {
        return std::make_unique<FakeObject>(name + "." + std::string(method), calls);
    }
    void CallWith(std::string_view method, const IAndroidObject& argument) override {
        CallWith(method, dynamic_cast<const FakeObject&>(argument).name);
    }
    void CallWith(std::string_view method, std::string_view text) override {
        if (text == "bad")
            throw std::runtime_error("Java");
        calls.push_back(name + "." + std::string(method) + "(" + std::string(text) + ")");
    }
};

struct FakeRuntime : IAndroidRuntime {
    Texts calls;
    bool attaches = true;

    bool AttachCurrentThread() override {
        calls.push_back("attach");
        return attaches;
    }
    void DetachCurrentThread() override { calls.push_back("detach"); }
    std::unique_ptr<IAndroidObject> FindClass(std::string_view name) override {
        return std::make_unique<FakeObject>(std::string(name.substr(name.rfind('.') + 1)), calls);
    }
    std::unique_ptr<IAndroidObject> CurrentActivity() override {
        return std::make_unique<FakeObject>("activity", calls);
    }
};

class AndroidTransport : public Stage {
protected:
    FakeRuntime runtime;
    PELKNativeMessageReceiver& receiver = PELKNativeMessageReceiver::Create();
    AndroidOrvixToNativeBridge transport{runtime, receiver};
};

TEST_F(AndroidTransport, GivesThePluginTheApplicationAndThenItsLines) {
    transport.HandleMessageFromOrvix("SetScanState|T");
    EXPECT_EQ(runtime.calls, (Texts{"PELKNative.getInstance.setApplication(activity.getApplication)",
                                    "PELKNative.getInstance.handleMessageFromOrvix(SetScanState|T)"}));
}

TEST_F(AndroidTransport, AttachesOtherThreadsForTheLengthOfTheCall) {
    auto send = [&](std::string_view line) {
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
    EXPECT_EQ(send("bad"), (Texts{"attach", "detach", "failed"}));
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
