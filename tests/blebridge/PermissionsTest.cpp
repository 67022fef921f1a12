/*
 * Checks how permission and feature requests are answered, first on a desktop, where everything is
 * granted at once, and then on a fake Android runtime. There, requests become Java calls whose
 * arguments depend on the system version, and answers come back either as return values or as text
 * messages. Both kinds reach the same two events, which the shared fixture writes down as short
 * texts.
 */
#include "blebridge/permissions/AndroidRequester.h"
#include "engine/core/EnumText.h"
#include "tests/engine/FakeAndroid.h"
#include "tests/engine/Stage.h"

using namespace Ble;

namespace {

using Texts = std::vector<std::string>;

class PermissionsTest : public Stage {
protected:
    Texts answers;

    // Writes both kinds of answer into one list, so that tests can compare their order, and
    // returns the bridge to allow wrapping the call that obtains it. The handlers refer to the
    // fixture, so they must not be called after it is gone.
    PermissionsBridge& Listen(PermissionsBridge& bridge) {
        auto write = [this](const char* kind, auto type, bool value) {
            answers.push_back(kind + Engine::ToText(type) + (value ? " yes" : " no"));
        };
        bridge.OnPermissionChanged.Add([=](PermissionType type, bool granted) { write("may ", type, granted); });
        bridge.OnFeatureChanged.Add([=](FeatureType type, bool on) { write("has ", type, on); });
        return bridge;
    }
    Texts Answers() { return std::exchange(answers, {}); }
};

TEST_F(PermissionsTest, ADesktopHasEverythingAtOnce) {
    auto& bridge = Listen(PermissionsBridge::Instance());
    EXPECT_EQ(&PermissionsBridge::Instance(), &bridge);
    bridge.RequestPermissionStatus(PermissionType::Location);
    bridge.RequestPermission(PermissionType::Microphone);
    bridge.RequestFeatureStatus(FeatureType::Bluetooth);
    bridge.RequestFeature(FeatureType::Location);
    EXPECT_EQ(answers, (Texts{"may Location yes", "may Microphone yes", "has Bluetooth yes", "has Location yes"}));
}

class AndroidPermissions : public PermissionsTest {
protected:
    FakeAndroid android;

    AndroidPermissions() {
        // The short values make it visible in the recorded calls that the code passes what it has
        // read from the Java constants and not the names of the constants.
        for (auto name : {"ACCESS_FINE_LOCATION", "ACCESS_COARSE_LOCATION", "READ_EXTERNAL_STORAGE",
                          "WRITE_EXTERNAL_STORAGE", "RECORD_AUDIO", "BLUETOOTH_SCAN", "BLUETOOTH_CONNECT"})
            android.values[std::string("Manifest$permission.") + name] = std::string("p.") + name;
        // Bluetooth has two different values, one for switching it on and one for its settings
        // page, and the tests tell them apart.
        android.values["BluetoothAdapter.ACTION_REQUEST_ENABLE"] = "enable";
        android.values["Settings.ACTION_LOCATION_SOURCE_SETTINGS"] = "location page";
        android.values["Settings.ACTION_BLUETOOTH_SETTINGS"] = "bluetooth page";
        Engine::IAndroidRuntime::SetCurrent(&android);
    }
    ~AndroidPermissions() override { Engine::IAndroidRuntime::SetCurrent(nullptr); }

    // Sets up a device of the given version and only then asks for the bridge, because creating it
    // already calls into Java. That call is checked and removed here, so that tests start with an
    // empty list. The cast throws if the bridge is not the Android one.
    AndroidRequester& Start(int level) {
        android.values["Build$VERSION.SDK_INT"] = level;
        // A version constant exists only on systems that know that version. With level 30, for
        // example, Q is defined but S is not.
        if (level >= 29)
            android.values["Build$VERSION_CODES.Q"] = 29;
        if (level >= 31)
            android.values["Build$VERSION_CODES.S"] = 31;
        auto& bridge = Listen(PermissionsBridge::Instance());
        EXPECT_EQ(std::exchange(android.calls, {}), Texts{"PermissionsFragment.initialize()"});
        return dynamic_cast<AndroidRequester&>(bridge);
    }
    // Delivers a message from the Java side, which arrives in the frame loop.
    void Receive(AndroidRequester& bridge, const char* text) {
        // Only the pointer to the text is captured, so the text must live until the frame below
        // has run the posted call.
        loop.Post([&bridge, text] { bridge.OnNativeMessageReceived(text); });
        Frame();
    }
};

TEST_F(AndroidPermissions, DependOnTheVersionOfTheDevice) {
    struct Case {
        int level;
        const char *location, *bluetooth;
    };
    // Location asks for the coarse permission on 28 and for the fine one from 29 on. Bluetooth
    // needs no permission before 31, but the request is still made, with an empty list.
    for (auto [level, location, bluetooth] :
         {Case{28, "[p.ACCESS_COARSE_LOCATION]", ""}, Case{29, "[p.ACCESS_FINE_LOCATION]", ""},
          Case{31, "[p.ACCESS_FINE_LOCATION]", "[p.BLUETOOTH_SCAN][p.BLUETOOTH_CONNECT]"}}) {
        SCOPED_TRACE(level);
        auto& bridge = Start(level);
        for (auto type : {PermissionType::Location, PermissionType::Bluetooth, PermissionType::Storage})
            bridge.RequestPermission(type);
        auto request = [](std::string list) { return "PermissionsFragment.instance.requestPermission(" + list + ")"; };
        EXPECT_EQ(android.calls, (Texts{request(location), request(bluetooth),
                                        request("[p.READ_EXTERNAL_STORAGE][p.WRITE_EXTERNAL_STORAGE]")}));
        android.calls.clear();
        // The bridge is shared, so it has to go before the next version can get its own. Start
        // would otherwise miss the initialize call it expects. The reference must not be used
        // after this.
        bridge.GetObject().Destroy();
        Frame();
    }
}

TEST_F(AndroidPermissions, QueriesAreAnsweredInTheNextFrame) {
    auto& bridge = Start(31);
    android.values["PermissionsFragment.instance.hasPermissions"] = true;
    android.values["PermissionsFragment.instance.hasFeature"] = false;
    bridge.RequestPermissionStatus(PermissionType::Microphone);
    bridge.RequestFeatureStatus(FeatureType::Bluetooth);
    // Java is asked immediately, but its answer is held back until the next frame, so the caller's
    // handlers do not run inside the request.
    EXPECT_EQ(android.calls, (Texts{"PermissionsFragment.instance.hasPermissions([p.RECORD_AUDIO])",
                                    "PermissionsFragment.instance.hasFeature(enable)"}));
    EXPECT_EQ(Answers(), Texts{});
    Frame();
    EXPECT_EQ(Answers(), (Texts{"may Microphone yes", "has Bluetooth no"}));
}

TEST_F(AndroidPermissions, OpenThePagesOfTheSystem) {
    auto& bridge = Start(31);
    bridge.RequestFeature(FeatureType::Location);
    bridge.RequestOpenSettings();
    bridge.RequestOpenFeaturePage(FeatureType::Bluetooth);
    // Requesting location opens its settings page, since it uses the same value as that page.
    // Bluetooth's page differs from the value used to query it.
    EXPECT_EQ(android.calls, (Texts{"PermissionsFragment.instance.requestFeature(location page)",
                                    "PermissionsFragment.instance.openAppSettings()",
                                    "PermissionsFragment.instance.openFeaturePage(bluetooth page)"}));
}

TEST_F(AndroidPermissions, DecisionsComeAsTexts) {
    auto& bridge = Start(31);
    // The parts are kind, names and decision, separated by bars, with several names joined by
    // commas. The decision may be in upper or lower case. An unknown kind and an empty text
    // produce no answer.
    for (auto text :
         {"OnPermissionChanged|p.BLUETOOTH_SCAN,p.BLUETOOTH_CONNECT|true", "OnPermissionChanged|p.RECORD_AUDIO|False",
          "OnFeatureChanged|location page|TRUE", "OnFeatureChanged|enable|false", "OnSomethingElse|?", ""})
        Receive(bridge, text);
    EXPECT_EQ(answers, (Texts{"may Bluetooth yes", "may Microphone no", "has Location yes", "has Bluetooth no"}));
}

TEST_F(AndroidPermissions, WhereBluetoothNeedsNoneAnEmptyListIsItsAnswer) {
    // Level 30 has no Bluetooth permissions, so the empty name list between the two bars is the
    // one that matches Bluetooth.
    Receive(Start(30), "OnPermissionChanged||true");
    EXPECT_EQ(answers, Texts{"may Bluetooth yes"});
}

TEST_F(AndroidPermissions, ABadTextIsAnErrorAndNothingElse) {
    auto& bridge = Start(31);
    struct Case {
        const char *text, *error;
    };
    // The first case holds the right two permissions in the wrong order: lists are matched in
    // sequence, not as sets. The others are an unknown feature, missing parts, and a decision that
    // is neither true nor false.
    for (auto [text, error] : {Case{"OnPermissionChanged|p.BLUETOOTH_CONNECT,p.BLUETOOTH_SCAN|true",
                                    "Unable to map p.BLUETOOTH_CONNECT - p.BLUETOOTH_SCAN\n"
                                    "FromString BluetoothPermissions p.BLUETOOTH_SCAN - p.BLUETOOTH_CONNECT\n"
                                    "FromString LocationPermissions p.ACCESS_FINE_LOCATION"},
                               Case{"OnFeatureChanged|gps|true", "Unable to find matching feature to gps"},
                               Case{"OnPermissionChanged", "Native input not in a valid format."},
                               Case{"OnPermissionChanged|p.RECORD_AUDIO", "Native input not in a valid format."},
                               Case{"OnFeatureChanged|enable|1", "Native input not in a valid format."}}) {
        SCOPED_TRACE(text);
        Receive(bridge, text);
        ASSERT_EQ(errors.size(), 1u);
        // Only a part of the message is compared, as it may contain more.
        EXPECT_NE(errors[0].find(error), std::string::npos) << errors[0];
        errors.clear();
    }
    // A bad message must not keep later ones from being handled.
    Receive(bridge, "OnPermissionChanged|p.RECORD_AUDIO|true");
    EXPECT_EQ(answers, Texts{"may Microphone yes"});
}

} // namespace
