/*
 * Sets up a connection center that runs against simulated hubs, with fake panels in place of real
 * ones. `Surround` builds the lower half: hubs, radio, plugin and device manager. `Open` then puts
 * the center on top of it, usually with the configuration from `WithPanels`. Events of the center
 * and calls to the panels are written to `told` in the order they happen, so a test can compare
 * the whole course of a flow with a list of texts.
 */
#pragma once

#include "blebridge/BleFactory.h"
#include "blebridge/RadioPlugin.h"
#include "connectioncenter/flow/ConnectionCenter.h"
#include "connectioncenter/flow/access/AccessHandler.h"
#include "devicesdk/device/VoxaDeviceManager.h"
#include "engine/services/Storage.h"
#include "engine/services/System.h"
#include "firmware/HubFirmware.h"
#include "hubsim/SimulatedRadio.h"
#include "tests/devicesdk/HubStates.h"
#include "tests/engine/Stage.h"
#include "tests/engine/TemporaryFolder.h"

#include <gmock/gmock.h>

// A user who grants all permissions that the app requests, and may revoke them.
struct FakeAccess : Connection::IAccessHandler {
    bool isAllowed = true;

    void Allow(bool allowed) {
        isAllowed = allowed;
        // Raised after the flag is set, so that listeners who call `HasAccessToAll` get the new
        // answer.
        AccessUpdated({});
    }
    void RequestAccess() override { Allow(true); }
    bool HasAccessToAll() const override { return isAllowed; }
};

struct FakeOverview : Connection::IDeviceOverviewPresenter {
    struct View : Common::View<Connection::IConnectionCenterView> {};
    // Must be set before the presenter shows its view, because `MakeView` calls it unchecked.
    // `Open` does this.
    std::function<View*()> make;

    void Activate(Connection::IConnectionHandler&) override {
        ConnectionCenterPresenter::Activate();
        Show();
    }
    Connection::IConnectionCenterView* MakeView() override { return make(); }
};

// The connection center with simulated hubs and fake panels. `told` records its events and what the panels show.
class ConnectionStage : public Stage {
protected:
    using Texts = std::vector<std::string>;

    const TemporaryFolder folder;
    std::map<std::string, std::shared_ptr<HubSim::SimulatedHub>> hubs;
    // Owned by the plugin that `Surround` installs, and valid only until that plugin is gone.
    HubSim::SimulatedRadio* radio = nullptr;
    Firmware::HubFirmware firmware;
    Voxa::VoxaDeviceManager* manager = nullptr;
    FakeAccess access;
    std::shared_ptr<FakeOverview> overview;
    std::unique_ptr<Connection::ConnectionCenter> center;
    // Lines from panels are indented by two spaces, which sets them apart from the center's
    // events.
    Texts told;

    struct AutoConnectView : Common::View<Connection::IAutoConnectView> {
        Texts& told;
        // Keeps the completion callback instead of running it, so a test decides when the success
        // animation counts as finished.
        std::function<void()> afterSuccess;

        explicit AutoConnectView(Texts& target) : told(target) {}
        void SetDeviceSprite(Connection::SpritePtr) override {}
        void Connecting() override { told.push_back("  connecting"); }
        void ConnectFailed() override { told.push_back("  failed"); }
        void ConnectSucceeded(std::function<void()> onComplete) override {
            told.push_back("  succeeded");
            afterSuccess = std::move(onComplete);
        }
    };
    struct PrimingView : Common::View<Connection::IPermissionPrimingView> {
        Texts& told;
        explicit PrimingView(Texts& target) : told(target) {}
        void ShowDefault() override { told.push_back("  asks"); }
        void ShowMoreInfo() override { told.push_back("  explains"); }
    };
    struct UpgradeView : Common::View<Connection::IFirmwareUpgradeView> {
        Texts& told;
        explicit UpgradeView(Texts& target) : told(target) {}
        void UpdateFirmwareProgress(float progress) override {
            // The fraction is cut off, not rounded: 0.426 becomes "42 %".
            told.push_back("  " + std::to_string(int(progress * 100)) + " %");
        }
        void SetHubSprite(Connection::SpritePtr) override {}
    };
    struct CheckView : Common::View<Connection::IPreFirmwareUpgradeCheckView> {
        void SetSprites(Connection::SpritePtr, Connection::SpritePtr) override {}
    };

    ConnectionStage() { Engine::Storage::SetCurrent({nullptr, folder / "data", folder / "cache"}); }
    ~ConnectionStage() override {
        // Goes from top to bottom: the center uses the manager, and the manager was set up on the
        // plugin. The storage is released last, before the temporary folder is deleted along with
        // the members.
        center.reset();
        Voxa::VoxaDeviceManager::Dispose();
        Ble::BleFactory::SetPlugin(nullptr);
        Engine::Storage::SetCurrent({});
    }

    void Surround(const std::vector<Voxa::DeviceType>& types) {
        std::vector<std::shared_ptr<HubSim::SimulatedHub>> all;
        for (auto& type : types) {
            // Numbered from 1 in the order of `types`: two types give "hub 1" and "hub 2". The map
            // and the radio share each hub, so a test can change a hub while it is in use.
            auto id = "hub " + std::to_string(all.size() + 1);
            all.push_back(hubs[id] = std::make_shared<HubSim::SimulatedHub>(id, HubSim::HubModelOf(type)));
        }
        auto simulated = std::make_unique<HubSim::SimulatedRadio>(loop, all);
        // Taken before the radio is moved into the plugin.
        radio = simulated.get();
        // The plugin has to be in place before the manager is initialized.
        Ble::BleFactory::SetPlugin(Engine::Make<Ble::RadioPlugin>(std::move(simulated), loop));
        manager = &Voxa::VoxaDeviceManager::Initialize({}, &firmware);
    }

    template <class View, class... Arguments>
    std::function<View*()> Panel(Arguments&... arguments) {
        // Each call creates a new object with a new view. The arguments are held by reference, so
        // they must outlive the factory; `told` does, as a member of the fixture.
        return [this, &arguments...] { return &NewObject("Panel").Add<View>(arguments...); };
    }
    Connection::ConnectionCenterConfiguration WithPanels() {
        Connection::ConnectionCenterConfiguration configuration;
        configuration.HideAutoConnectViewWhenSucceeded = true;
        configuration.ViewFactories = {Panel<AutoConnectView>(told), Panel<PrimingView>(told), Panel<CheckView>(),
                                       Panel<UpgradeView>(told)};
        return configuration;
    }
    // Needs an earlier call to `Surround`, since `manager` is null until then.
    void Open(Connection::ConnectionCenterConfiguration configuration) {
        overview = std::make_shared<FakeOverview>();
        overview->make = Panel<FakeOverview::View>();
        center = std::make_unique<Connection::ConnectionCenter>(*manager, access, std::move(configuration), overview);
        // Subscribed after construction, so events raised by the constructor itself are not
        // recorded.
        center->OnEvent.Add([this](auto& event) { told.push_back(Describe(event)); });
    }
    static std::string Describe(const Connection::ConnectionCenterEvent& event) {
        using namespace Connection;
        return std::visit(
            [](auto& own) {
                auto name = Engine::NameOf(typeid(own));
                // Drops the namespaces. If there is no colon, `rfind` gives `npos`, and adding 1
                // wraps it to 0, which keeps the whole name.
                name = name.substr(name.rfind(':') + 1);
                // Each detail is added only if this kind of event has such a member, so new kinds
                // of events work without changes here.
                if constexpr (requires { own.Presenter; })
                    name += " " + ToText(own.Presenter);
                if constexpr (requires { own.DeviceType; })
                    name += " " + Voxa::StringFromDeviceType(own.DeviceType);
                if constexpr (requires { own.Device; })
                    name += " " + own.Device->DeviceID();
                return name;
            },
            event);
    }

    template <class View>
    View* Find() {
        return world.Scene().FindInChildren<View>();
    }
    std::shared_ptr<Voxa::IVoxaDevice> Device(const std::string& id) { return manager->FindVoxaDevice(id); }
    Voxa::DeviceState StateOf(const std::string& id) {
        auto device = Device(id);
        // A hub that the manager has not found yet counts as not advertising, so tests can wait
        // for a state from the start.
        return device ? device->State() : Voxa::DeviceState::DisconnectedNotAdvertising;
    }
    bool IsReady(const std::string& id) { return StateOf(id) == Voxa::DeviceState::InterrogationFinished; }
    void Tap(const std::string& id) { overview->RequestConnectToDevice(Device(id)); }
    std::string DescribeState() override { return Voxa::HubStates() + "; told " + testing::PrintToString(told); }
    // Empties the record, so the next call returns only what came later. `DescribeState` reads it
    // without emptying it.
    Texts Told() { return std::exchange(told, {}); }
};
