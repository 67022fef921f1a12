// Runs the connection center without the app, with simulated hubs. Its switches can simulate that Bluetooth or the
// location is turned off, or that the location is not permitted. The log is written to the console.
#include "blebridge/BleFactory.h"
#include "blebridge/RadioPlugin.h"
#include "connectioncenter/flow/ConnectionCenter.h"
#include "connectioncenter/flow/access/AccessHandler.h"
#include "connectioncenter/panels/DeviceOverviewPresenter.h"
#include "connectioncenter/panels/DeviceSprites.h"
#include "connectioncenter/panels/SmallPanels.h"
#include "devicesdk/device/VoxaDeviceManager.h"
#include "engine/scene/World.h"
#include "engine/ui/Keyboard.h"
#include "engine/ui/Pointers.h"
#include "engine/ui/controls/Toggle.h"
#include "firmware/HubFirmware.h"
#include "foundation/logging/Appenders.h"
#include "foundation/util/PlatformSettings.h"
#include "hubsim/SimulatedRadio.h"
#include "platform/Device.h"

using namespace Engine;
using namespace Common::Kit;
using Ble::FeatureType;
using Ble::PermissionType;

namespace {

// Decides whether the location counts in `HasAccessToAll` and whether its two rows are shown.
bool IsAndroid() {
    return System::Current().Kind() == SystemKind::Android;
}

// Simulated source of access. Everything starts as false, so the connection center meets missing
// access until the switches or `RequestAccess` change `Access`.
struct FakeAccessHandler final : ::Connection::IAccessHandler {
    ::Connection::AccessState Access{
        .Permissions = {{PermissionType::Location, false}, {PermissionType::Bluetooth, false}},
        .Features = {{FeatureType::Location, false}, {FeatureType::Bluetooth, false}}};

    // Plays a user who agrees to everything at once. The event follows after all three values are
    // set, so listeners don't see a half-granted state.
    void RequestAccess() override {
        Access.Features[FeatureType::Bluetooth] = Access.Features[FeatureType::Location] =
            Access.Permissions[PermissionType::Location] = true;
        AccessUpdated(Access);
    }
    // With Bluetooth on and the location off, this is true on other systems but false on Android,
    // where the location must be both turned on and permitted. `at` finds its keys because the
    // initializer of `Access` lists them.
    bool HasAccessToAll() const override {
        bool mayLocate = Access.Features.at(FeatureType::Location) && Access.Permissions.at(PermissionType::Location);
        return Access.Features.at(FeatureType::Bluetooth) && (mayLocate || !IsAndroid());
    }
};

// Tells the connection center whether Bluetooth and the location are turned on and permitted. `platformOrFakeToggle`
// selects the source of this information: the system, or the other switches.
class AccessHandlerWrapper final : public Component, public ::Connection::IAccessHandler {
public:
    // Filled by `AccessTemplate`. The last three show the state of the current source, and also
    // serve as input while the simulated source is selected.
    Ref<Toggle> platformOrFakeToggle, bluetoothFeatureToggle, locationFeatureToggle, locationPermissionToggle;

    void Created() override {
        realAccessHandler.emplace(Ble::PermissionsBridge::Instance(), Ble::PermissionsBridge::Instance(),
                                  Common::ApplicationEventObserver::GetApplicationEventObserver(),
                                  *Voxa::VoxaDeviceManager::Instance());
        // Both handlers stay subscribed all the time, and the comparison with `current` drops the
        // events of the one not selected. Without it, a change in the system would overwrite the
        // switches during a simulation.
        auto relay = [this](IAccessHandler& handler) {
            handler.AccessUpdated.Add(this, [this, &handler](auto& access) {
                if (&handler == current)
                    Tell(access);
            });
        };
        relay(*realAccessHandler);
        relay(fakeAccessHandler);
        // `value` refers to an entry in the fake handler's own `Access`, so the switches and
        // `RequestAccess` change the same state. A click stores the new value and raises the fake
        // handler's event, which comes back through `relay` to `Tell`.
        auto set = [this](Toggle& toggle, bool& value) {
            toggle.Changed.Add(this, [this, &value](bool isOn) {
                value = isOn;
                fakeAccessHandler.AccessUpdated(fakeAccessHandler.Access);
            });
        };
        auto& [permissions, features] = fakeAccessHandler.Access;
        set(*bluetoothFeatureToggle, features[FeatureType::Bluetooth]);
        set(*locationFeatureToggle, features[FeatureType::Location]);
        set(*locationPermissionToggle, permissions[PermissionType::Location]);
        // Two levels above the toggle is the row built by `Switch`, so the label is hidden along
        // with the toggle.
        for (auto& toggle : {locationFeatureToggle, locationPermissionToggle})
            toggle->GetObject().Parent()->Parent()->SetActive(IsAndroid()); // only Android needs these rows
        platformOrFakeToggle->Changed.Add(this, &AccessHandlerWrapper::UseRealAccessHandler);
        // Must come after the subscription: the change event calls `UseRealAccessHandler`, which
        // gives `current` its first value. Until then, `RequestAccess` and `HasAccessToAll` would
        // dereference a null pointer.
        platformOrFakeToggle->SetOn(true);
    }

    void RequestAccess() override { current->RequestAccess(); }
    bool HasAccessToAll() const override { return current->HasAccessToAll(); }

private:
    // Sets `current` before calling `Tell`, which compares against it to decide whether the
    // switches can be edited. Passing on the state at once means that listeners needn't wait for
    // the next change of the new source.
    void UseRealAccessHandler(bool useReal) {
        current = useReal ? static_cast<IAccessHandler*>(&*realAccessHandler) : &fakeAccessHandler;
        Tell(useReal ? realAccessHandler->Access() : fakeAccessHandler.Access);
    }
    void Tell(::Connection::AccessState access) {
        // `Notify::No` keeps this update from counting as a click. Otherwise the system's values
        // would be written into the fake handler's state. As it is, the simulated values survive a
        // visit to the real source and reappear afterwards.
        auto show = [this](Toggle& toggle, bool isOn) {
            toggle.SetOn(isOn, Notify::No);
            toggle.SetInteractable(current == &fakeAccessHandler);
        };
        show(*bluetoothFeatureToggle, access.Features[FeatureType::Bluetooth]);
        show(*locationFeatureToggle, access.Features[FeatureType::Location]);
        show(*locationPermissionToggle, access.Permissions[PermissionType::Location]);
        // Raised last, when the switches already show the state that listeners receive.
        AccessUpdated(access);
    }

    // Optional because its constructor needs the device manager and the permissions bridge, which
    // are fetched in `Created`.
    std::optional<::Connection::AccessHandler> realAccessHandler;
    FakeAccessHandler fakeAccessHandler;
    // Points to one of the two handlers above, which this component owns. Null until `Created`
    // selects a source.
    IAccessHandler* current = nullptr;
};

// Drives the sample's buttons. The connection center doesn't exist until the first click on
// "Start"; later clicks start the same one again.
class SampleRunner final : public Component {
public:
    Ref<Toggle> autoConnectToggle;
    Ref<Button> startConnectionCenterButton, openConnectionCenterButton, testFlowsButton;
    Ref<AccessHandlerWrapper> accessHandlerWrapper;

    void Created() override {
        autoConnectToggle->SetOn(true);
        startConnectionCenterButton->Clicked.Add(this, &SampleRunner::StartConnectionCenter);
        openConnectionCenterButton->Clicked.Add(this, &SampleRunner::OpenConnectionCenter);
        testFlowsButton->Clicked.Add(this, [this] { connectionCenter->OpenConnectionCenterDebugger(); });
        // The handlers of these two buttons dereference `connectionCenter`, which is still empty.
        // `StartConnectionCenter` enables them once it exists.
        openConnectionCenterButton->SetInteractable(false);
        testFlowsButton->SetInteractable(false);
    }
    // The center refers to the device manager, so it must be gone before `main` disposes the
    // manager. Closing the scenes comes first there.
    void Destroyed() override { connectionCenter.reset(); }

private:
    void StartConnectionCenter() {
        if (!connectionCenter)
            CreateConnectionCenter();
        connectionCenter->Start(false);
        openConnectionCenterButton->SetInteractable(true);
        testFlowsButton->SetInteractable(true);
    }
    void CreateConnectionCenter() {
        // Used for both the library entry and the test image, so that the two agree on the
        // revision.
        const Voxa::VoxaRevision newRevision(9, 0, 0, 0);
        // Shared by the configuration and the overview presenter, so both work with the same
        // sprites.
        auto sprites = std::make_shared<::Connection::DeviceSpriteProvider>();
        ::Connection::ConnectionCenterConfiguration configuration;
        configuration.HideAutoConnectViewWhenSucceeded = true;
        configuration.ShouldAutoUpgradeFw = true;
        configuration.FirmwareLibrary = {{Voxa::DeviceType::Hub128, newRevision, HubSim::MakeTestImage(newRevision)}};
        configuration.ViewFactories = ::Connection::MakeViewFactories(texts);
        configuration.DeviceSpriteProvider = sprites;
        connectionCenter.emplace(*Voxa::VoxaDeviceManager::Instance(), *accessHandlerWrapper, std::move(configuration),
                                 Make<::Connection::DeviceOverviewPresenter>(texts, sprites));
        // Starting a scan opens the center without a click on "Open". Other events are ignored
        // here.
        connectionCenter->OnEvent.Add(this, [this](auto& event) {
            if (std::holds_alternative<::Connection::ScanningStartedEvent>(event))
                OpenConnectionCenter();
        });
    }
    // Reads the switch at each opening, so a change of "Auto-connect" takes effect without a
    // restart. The configuration is copied, changed in one member and set again, which keeps the
    // settings from `CreateConnectionCenter`.
    void OpenConnectionCenter() {
        auto configuration = connectionCenter->Configuration();
        configuration.ShouldAutoConnect = autoConnectToggle->IsOn();
        connectionCenter->SetConfiguration(std::move(configuration));
        // Asks the connection handler instead of the switch, so the view that opens matches what
        // the handler will do.
        if (connectionCenter->ConnectionHandler().GetShouldAutoConnect())
            connectionCenter->OpenAutoConnect();
        else
            connectionCenter->OpenDeviceOverview();
    }

    // Declared before `connectionCenter`, whose views and presenter are made with it, so it is
    // destroyed later.
    Common::PackagedTexts texts;
    std::optional<::Connection::ConnectionCenter> connectionCenter;
};

// Builds a row with a toggle and its label, and stores the toggle in the given reference.
// `AccessHandlerWrapper::Created` climbs two parents to hide a row, so an additional level in
// between would make it hide the wrong object.
Node Switch(std::string label, Ref<Toggle>& toggle) {
    return {"Switch", Row({.spacing = 16, .align = Place::Left}),
            Node{"Toggle", LayoutElement({.minimumWidth = 104, .minimumHeight = 56}), ToggleSwitch() >> toggle},
            Node{"Label", Text(std::move(label), ButtonLabel(), Paper)}};
}

Node AccessTemplate(AccessHandlerWrapper& access) {
    return {"Access",
            Column({.spacing = 12, .align = Place::BottomLeft}),
            Switch("The system's own access", access.platformOrFakeToggle),
            Switch("Bluetooth", access.bluetoothFeatureToggle),
            Switch("Location", access.locationFeatureToggle),
            Switch("Permission for the location", access.locationPermissionToggle)};
}

// The buttons are 200 wide with gaps of 12, which gives the left edges 20, 20 + 200 + 12 = 232 and
// 232 + 200 + 12 = 444. The five switches need at least 5 * 56 + 4 * 12 = 328 of the 360 in
// height.
Node SampleTemplate(SampleRunner& view) {
    return {"Connection sample",
            Canvas({.reference = {1280, 800}}),
            Node{"Mat", Stretched(), Image({.color = Mat})},
            TextButton("Start", MainAction, Anchored(Place::TopLeft, 200, ButtonHeight, 20, 20)) >>
                view.startConnectionCenterButton,
            TextButton("Open", {}, Anchored(Place::TopLeft, 200, ButtonHeight, 232, 20)) >>
                view.openConnectionCenterButton,
            TextButton("Test flows", {}, Anchored(Place::TopLeft, 200, ButtonHeight, 444, 20)) >> view.testFlowsButton,
            Node{"Switches", Anchored(Place::BottomLeft, 600, 360, 20, 20),
                 Column({.spacing = 12, .align = Place::BottomLeft}), Switch("Auto-connect", view.autoConnectToggle),
                 Build(AccessTemplate) >> view.accessHandlerWrapper}};
}

} // namespace

// Sets up the services before the scene that uses them, and takes them down in the opposite order.
// The local objects refer to those declared above them, so their order matters for destruction
// too.
int main(int argc, char** argv) {
    Platform::Device device(argc, argv);
    DeviceClock clock;
    FrameLoop loop(clock);
    Pointers pointers(loop);
    Keyboard keyboard(loop);
    World world(loop);
    Logger::LogManager::AddAppender(std::make_shared<Logger::ConsoleLogAppender>());
    Logger::LogManager::SetRootLevel(Logger::LogLevel::INFO);
    Common::PlatformUtil::PlatformSettings = Common::PlatformSettings::LoadBuiltInPlatformSettings();

    // The radio is in place before the device manager is initialized and is removed after the
    // manager is disposed.
    Ble::BleFactory::SetPlugin(
        Make<Ble::RadioPlugin>(std::make_unique<HubSim::SimulatedRadio>(loop, HubSim::UsualHubs()), loop));
    Firmware::HubFirmware firmware;
    // Must precede `Instantiate`, because `AccessHandlerWrapper::Created` already asks for the
    // manager's instance. `firmware` is passed by address and outlives the manager's disposal
    // below.
    Voxa::VoxaDeviceManager::Initialize({}, &firmware);
    auto& scene = world.OpenScene("Connection sample");
    Instantiate(SampleTemplate, scene);
    // Adds the canvas for dialogs. `DialogController` finds it by this name.
    scene.AddChild("AudioRecorderCanvas").Add<Canvas>(CanvasLook{.order = 30, .reference = {1280, 800}});
    int exitCode = device.Run(loop, world);
    world.CloseScenes();
    Voxa::VoxaDeviceManager::Dispose();
    Ble::BleFactory::SetPlugin(nullptr);
    return exitCode;
}
