/*
 * Puts up a screen on which a connection center runs against the device manager, with switches for
 * what it hears about access. The first press of Start builds the access and then the center, and
 * both are kept for later presses. The center asks the access through its interface, while the
 * switches change that same object underneath. The auto-connect switch is different: it is read
 * only when the panels are opened.
 */
#include "ConnectTrial.h"

#include "connectioncenter/flow/ConnectionCenter.h"
#include "connectioncenter/flow/access/AccessHandler.h"
#include "connectioncenter/panels/DeviceOverviewPresenter.h"
#include "connectioncenter/panels/DeviceSprites.h"
#include "connectioncenter/panels/SmallPanels.h"
#include "devicesdk/device/VoxaDeviceManager.h"
#include "engine/scene/World.h"
#include "engine/ui/controls/Toggle.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;
using Ble::FeatureType;
using Ble::PermissionType;

namespace {

// Says what its switches say, and the system's own answers when it is told to.
class TrialAccess final : public Connection::IAccessHandler, public Trackable {
public:
    // The system's changes are passed on only while the real access is in use. Those that come
    // while the switches are in charge are dropped here, which is why UseReal sends the current
    // state itself.
    explicit TrialAccess(Voxa::IVoxaDeviceManager& manager)
        : real(Ble::PermissionsBridge::Instance(), Ble::PermissionsBridge::Instance(),
               Common::ApplicationEventObserver::GetApplicationEventObserver(), manager) {
        real.AccessUpdated.Add(this, [this](auto& access) {
            if (isReal)
                AccessUpdated(access);
        });
    }

    // Listeners still hold the state of the other source, so the switch-over is announced at once
    // and doesn't wait for the next change.
    void UseReal(bool useReal) {
        isReal = useReal;
        AccessUpdated(isReal ? real.Access() : fake);
    }
    // The value is stored even while the real access is in use, so that a later UseReal(false)
    // announces what the switch shows.
    void SetBluetooth(bool isOn) {
        fake.Features[FeatureType::Bluetooth] = isOn;
        if (!isReal)
            AccessUpdated(fake);
    }

    // The faked access grants nothing by itself. It only raises OnRequested, and the answer
    // arrives later through SetBluetooth.
    void RequestAccess() override {
        if (isReal)
            return real.RequestAccess();
        OnRequested();
    }
    // The lookup with at() throws for a missing key, so the Bluetooth entry that fake starts with
    // has to stay.
    bool HasAccessToAll() const override {
        return isReal ? real.HasAccessToAll() : fake.Features.at(FeatureType::Bluetooth);
    }

    Event<> OnRequested; // whoever plays the user switches everything on

private:
    Connection::AccessHandler real;
    Connection::AccessState fake{.Permissions = {}, .Features = {{FeatureType::Bluetooth, false}}};
    bool isReal = true;
};

class ConnectTrial final : public Component {
public:
    Ref<Button> startButton, openButton, testButton;
    Ref<Toggle> autoConnect, realAccess, bluetooth;

    void Created() override {
        startButton->Clicked.Add(this, [this] { Start(); });
        openButton->Clicked.Add(this, [this] { Open(); });
        // This button can be pressed before Start, when there is no center yet.
        testButton->Clicked.Add(this, [this] {
            if (connectionCenter)
                connectionCenter->OpenConnectionCenterDebugger();
        });
        // Open() uses the center without asking whether it exists, so its button stays off until
        // Start has made one.
        openButton->SetInteractable(false);
        autoConnect->SetOn(true);
        realAccess->SetOn(true);
        realAccess->Changed.Add(this, [this](bool isOn) {
            if (access)
                access->UseReal(isOn);
        });
        bluetooth->Changed.Add(this, [this](bool isOn) {
            if (access)
                access->SetBluetooth(isOn);
        });
    }

private:
    // Without a device manager nothing is built, and the button can simply be pressed again. On a
    // second press the center is already there and only its own Start is repeated.
    void Start() {
        auto& manager = Voxa::VoxaDeviceManager::Instance();
        if (!manager)
            return;
        if (!connectionCenter) {
            access.emplace(*manager);
            // The access begins with isReal set, so this call stores the value silently and
            // UseReal then announces once. With the system's access off and Bluetooth on,
            // listeners hear a single update, with Bluetooth on.
            access->SetBluetooth(bluetooth->IsOn());
            access->UseReal(realAccess->IsOn());
            access->OnRequested.Add(this, [this] { bluetooth->SetOn(true); });
            Connection::ConnectionCenterConfiguration configuration;
            configuration.HideAutoConnectViewWhenSucceeded = true;
            configuration.ShouldAutoUpgradeFw = true;
            configuration.ViewFactories = Connection::MakeViewFactories(texts);
            configuration.DeviceSpriteProvider = sprites;
            connectionCenter.emplace(*manager, *access, std::move(configuration),
                                     Make<Connection::DeviceOverviewPresenter>(texts, sprites));
            // Scanning brings up the panels by the same path as the Open button, so the
            // auto-connect switch counts here too.
            connectionCenter->OnEvent.Add(this, [this](auto& event) {
                if (std::holds_alternative<Connection::ScanningStartedEvent>(event))
                    Open();
            });
        }
        connectionCenter->Start(false);
        openButton->SetInteractable(true);
    }
    void Open() {
        // Only one field is replaced, so what Start configured stays. The new value has to be set
        // before the connection handler is asked below, as its answer chooses the panel.
        auto configuration = connectionCenter->Configuration();
        configuration.ShouldAutoConnect = autoConnect->IsOn();
        connectionCenter->SetConfiguration(std::move(configuration));
        if (connectionCenter->ConnectionHandler().GetShouldAutoConnect())
            connectionCenter->OpenAutoConnect();
        else
            connectionCenter->OpenDeviceOverview();
    }

    Common::PackagedTexts texts;
    std::shared_ptr<Connection::DeviceSpriteProvider> sprites = std::make_shared<Connection::DeviceSpriteProvider>();
    // Declared before the center, which is given a reference to it, so that it is destroyed after
    // the center.
    std::optional<TrialAccess> access;
    std::optional<Connection::ConnectionCenter> connectionCenter;
};

Node Switch(std::string label, Ref<Toggle>& toggle) {
    return {"Switch", Row({.spacing = 16, .align = Place::Left}),
            Node{"Toggle", LayoutElement({.minimumWidth = 104, .minimumHeight = 56}), ToggleSwitch() >> toggle},
            Node{"Label", Text(std::move(label), ButtonLabel(), Paper)}};
}

Node ConnectTrialTemplate(ConnectTrial& view) {
    return {"Connect trial",
            Canvas({.reference = {1280, 800}}),
            Node{"Mat", Stretched(), Image({.color = Mat})},
            TextButton("Start", MainAction, Anchored(Place::TopLeft, 200, ButtonHeight, 20, 20)) >> view.startButton,
            TextButton("Open", {}, Anchored(Place::TopLeft, 200, ButtonHeight, 232, 20)) >> view.openButton,
            TextButton("Test flows", {}, Anchored(Place::TopLeft, 200, ButtonHeight, 444, 20)) >> view.testButton,
            Node{"Switches", Anchored(Place::BottomLeft, 600, 200, 20, 20),
                 Column({.spacing = 12, .align = Place::BottomLeft}), Switch("Auto-connect", view.autoConnect),
                 Switch("The system's own access", view.realAccess), Switch("Bluetooth", view.bluetooth)}};
}

} // namespace

void OpenConnectTrial(World& world) {
    auto& scene = world.OpenScene("Connect trial");
    Instantiate(ConnectTrialTemplate, scene);
    scene.AddChild("AudioRecorderCanvas").Add<Canvas>(CanvasLook{.order = 30, .reference = {1280, 800}});
}

} // namespace Kinetra
