/*
 * Checks what an AccessHandler requests on each system and when it counts access as complete.
 * Tests build a handler for a chosen system and version, let it make requests that FakeBridge
 * records, and then play the user's answers back through the bridge's change notifications. The
 * handler is given the same bridge object for both roles, so requests and answers meet in one
 * place.
 */
#include "Fixture.h"
#include "tests/engine/FakeAndroid.h"

using namespace testing;
using Ble::FeatureType;
using Ble::PermissionType;
using Engine::SystemKind;

namespace {

struct FakeBridge : Ble::INativeReporter, Ble::INativeRequester {
    std::vector<std::string> asked;

    // Status requests stay unanswered, so a handler starts without access and learns only what a
    // test reports.
    void RequestPermissionStatus(PermissionType) override {}
    void RequestFeatureStatus(FeatureType) override {}
    void RequestPermission(PermissionType type) override { asked.push_back("allow " + Engine::ToText(type)); }
    void RequestFeature(FeatureType type) override { asked.push_back("switch on " + Engine::ToText(type)); }
    void RequestOpenSettings() override {}
    void RequestOpenFeaturePage(FeatureType) override {}
};

struct FakeSystem : Engine::System {
    SystemKind kind = SystemKind::Other;
    SystemKind Kind() const override { return kind; }
};

class Access : public ConnectionStage {
protected:
    FakeSystem system;
    FakeAndroid android;
    FakeBridge bridge;
    // Sits on an object in the scene, so that `world.NotifyPause` can reach the handler through
    // it.
    Common::ApplicationEventObserver& observer = NewObject().Add<Common::ApplicationEventObserver>();

    Access() {
        Engine::System::SetCurrent(&system);
        Engine::IAndroidRuntime::SetCurrent(&android);
        // No hubs are needed, but this call creates the device manager that each handler takes.
        Surround({});
    }
    ~Access() override {
        // These globals point to members of this fixture and must be cleared before the members
        // are destroyed.
        Engine::System::SetCurrent(nullptr);
        Engine::IAndroidRuntime::SetCurrent(nullptr);
    }

    std::unique_ptr<Connection::AccessHandler> Handler(SystemKind kind, int version = 0) {
        // System and version are set before the handler exists, so it sees them even if it reads
        // them while being constructed.
        system.kind = kind;
        android.values["Build$VERSION.SDK_INT"] = version;
        return std::make_unique<Connection::AccessHandler>(bridge, bridge, observer, *manager);
    }
};

TEST_F(Access, EachSystemAsksForWhatItNeeds) {
    struct Case {
        SystemKind kind;
        int version;
        Texts asked;
        std::vector<PermissionType> permissions;
        std::vector<FeatureType> features;
    };
    using enum PermissionType;
    for (auto& [kind, version, asked, permissions, features] : {
             Case{SystemKind::Other, 0, {"switch on Bluetooth"}, {}, {FeatureType::Bluetooth}},
             Case{SystemKind::Android, 31, {"allow Bluetooth"}, {Bluetooth}, {FeatureType::Bluetooth}},
             Case{SystemKind::Android,
                  30,
                  {"switch on Bluetooth", "allow Location", "switch on Location"},
                  {Bluetooth, Location},
                  {FeatureType::Bluetooth, FeatureType::Location}},
         }) {
        SCOPED_TRACE(Message() << int(kind) << " " << version);
        auto handler = Handler(kind, version);
        int updates = 0;
        handler->AccessUpdated.Add([&](auto&) { ++updates; });
        // The bridge is shared by all cases, so requests of the previous handler must go.
        bridge.asked.clear();
        handler->RequestAccess();
        EXPECT_EQ(bridge.asked, asked);
        for (auto type : permissions) {
            EXPECT_FALSE(handler->HasAccessToAll());
            bridge.OnPermissionChanged(type, true);
        }
        for (auto type : features) {
            EXPECT_FALSE(handler->HasAccessToAll());
            bridge.OnFeatureChanged(type, true);
        }
        EXPECT_TRUE(handler->HasAccessToAll());
        bridge.OnFeatureChanged(FeatureType::Bluetooth, false);
        EXPECT_FALSE(handler->HasAccessToAll());
        // One update per answer, plus one for switching Bluetooth off at the end. On version 30
        // that makes 2 + 2 + 1 = 5.
        EXPECT_EQ(updates, permissions.size() + features.size() + 1);
    }
}

TEST_F(Access, OnAndroidBluetoothIsSwitchedOnOnceItIsAllowed) {
    auto handler = Handler(SystemKind::Android, 33);
    handler->RequestAccess();
    bridge.OnPermissionChanged(PermissionType::Storage, true);
    bridge.OnPermissionChanged(PermissionType::Bluetooth, true);
    bridge.OnPermissionChanged(PermissionType::Bluetooth, true);
    handler->RequestAccess();
    bridge.OnPermissionChanged(PermissionType::Bluetooth, false);
    // The first grant leads to the request to switch Bluetooth on; the repeated grant and the one
    // for storage add nothing. A second `RequestAccess` asks for the permission again, and the
    // refusal that follows leads to no further request.
    EXPECT_THAT(bridge.asked, ElementsAre("allow Bluetooth", "switch on Bluetooth", "allow Bluetooth"));
}

TEST_F(Access, IsLookedAtAgainWhenTheAppComesBack) {
    struct Settings : FakeBridge {
        bool isOn = false;
        // Answers at once with the current setting, so the result shows when the handler asked.
        void RequestFeatureStatus(FeatureType type) override { OnFeatureChanged(type, isOn); }
    } settings;
    Connection::AccessHandler handler(settings, settings, observer, *manager);
    world.NotifyPause(true);
    settings.isOn = true;
    // The setting has changed but the app is still paused. The handler keeps its old answer until
    // the app resumes and it asks again.
    EXPECT_FALSE(handler.HasAccessToAll());
    world.NotifyPause(false);
    EXPECT_TRUE(handler.HasAccessToAll());
}

} // namespace
