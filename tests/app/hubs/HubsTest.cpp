/*
 * Plays a user who opens screens, presses the hub button and switches simulated hubs on and off,
 * and checks that the app connects, searches and reports as it should. The fixture puts a
 * simulated radio below the real device manager, so a test acts on the hubs at one end and reads
 * badges, panels and events at the other. A test that needs hubs calls Surround before OpenScreen,
 * and disposes of the old button before it opens the next screen. Time passes only through frames,
 * which the tests count as 0.02 seconds each unless they give a step. Scripted cases come first,
 * then random play.
 */
#include "app/hubs/Hubs.h"

#include "app/agents/Root.h"
#include "app/hubs/ConnectionCenterButton.h"
#include "app/hubs/HardwareRequiredDialog.h"
#include "blebridge/BleFactory.h"
#include "blebridge/RadioPlugin.h"
#include "connectioncenter/panels/DeviceOverviewView.h"
#include "connectioncenter/panels/SmallPanels.h"
#include "devicesdk/device/VoxaDeviceManager.h"
#include "engine/services/Preferences.h"
#include "engine/services/Storage.h"
#include "engine/ui/Keyboard.h"
#include "firmware/HubFirmware.h"
#include "foundation/logging/Log.h"
#include "hubsim/SimulatedRadio.h"
#include "tests/devicesdk/HubStates.h"
#include "tests/engine/FixedWidthShaper.h"
#include "tests/engine/PlainPictureCodec.h"
#include "tests/engine/RandomPlay.h"
#include "tests/engine/TemporaryFolder.h"
#include "tests/engine/ui/TouchStage.h"

#include <random>

using namespace Kinetra;
using namespace testing;
using Voxa::DeviceType;

namespace {

// Gives the same size for any picture, so that the layout does not depend on the content of the
// picture files.
struct AnyPictures : PlainPictureCodec {
    std::optional<Engine::Vector2> SizeOf(std::string_view) override { return Engine::Vector2{64, 64}; }
};

// A screen with the button for hubs, and simulated hubs around the device.
class HubButton : public TouchStage {
protected:
    const TemporaryFolder folder;
    FixedWidthShaper shaper;
    AnyPictures pictures;
    Engine::Keyboard keyboard{loop};
    Engine::Preferences preferences;
    std::vector<std::shared_ptr<HubSim::SimulatedHub>> around;
    // Not owned: the plugin inside BleFactory holds the radio. The pointer is null until Surround
    // has run and must not be used once the plugin is replaced.
    HubSim::SimulatedRadio* radio = nullptr;
    Firmware::HubFirmware firmware;
    // Both are optional because they need globals that exist only later: the settings wait for the
    // current preferences, the hubs for the device manager.
    std::optional<SettingsProvider> settings;
    std::optional<Hubs> hubs;
    Root& root = canvas.GetObject().AddChild("Root").Add<Root>();
    Engine::Ref<ConnectionCenterButtonControl> button;
    // The events so far, each followed by a space, so that one comparison checks both their number
    // and their order.
    std::string told;

    HubButton() {
        Engine::Screen::Current().size = {1280, 800};
        Engine::Storage::SetCurrent(
            {std::make_shared<Engine::FolderPackage>(ASSETS), folder / "data", folder / "cache"});
        Engine::Preferences::SetCurrent(&preferences);
        settings.emplace();
    }
    // Takes things down in the reverse order of Surround: the hubs were built on the manager, and
    // the manager on the plugin. The globals outlive the fixture, so they must not keep pointers
    // to its members when the next test starts.
    ~HubButton() override {
        hubs.reset();
        Voxa::VoxaDeviceManager::Dispose();
        Ble::BleFactory::SetPlugin(nullptr);
        Engine::Preferences::SetCurrent(nullptr);
        Engine::Storage::SetCurrent({});
        Engine::Screen::Current() = {};
    }
    // Builds the chain from the radio up to the button. Hubs are named by position, counting from
    // 1, so around[0] is "hub 1"; tests rely on this to get from an ID back to its simulated hub.
    // The library holds the firmware that the app can offer to the hubs.
    void Surround(const std::vector<DeviceType>& types, std::vector<Connection::DeviceFirmware> library = {}) {
        for (auto& type : types)
            around.push_back(std::make_shared<HubSim::SimulatedHub>("hub " + std::to_string(around.size() + 1),
                                                                    HubSim::HubModelOf(type)));
        auto simulated = std::make_unique<HubSim::SimulatedRadio>(loop, around);
        // The pointer must be taken before the radio is moved into the plugin.
        radio = simulated.get();
        Ble::BleFactory::SetPlugin(Engine::Make<Ble::RadioPlugin>(std::move(simulated), loop));
        auto& manager = Voxa::VoxaDeviceManager::Initialize({}, &firmware);
        hubs.emplace(manager, *settings, Common::ILocalizedTextProvider::Current(), std::move(library));
        AddConnectionCenterButton(root.agents, hubs->ConnectionCenter(), *settings);
    }
    // Does not close the previous screen. Each new button control gets its own handlers, but they
    // all write to the same log.
    void OpenScreen() {
        button = root.Open<ConnectionCenterButtonControl>();
        button->Opened.Add([this] { told += "opened "; });
        button->Closed.Add([this] { told += "closed "; });
    }
    void Press() { world.Find<ConnectionCenterButtonPresentation>()->button->Submit(); }
    // Sends both halves of a key press, then runs one frame so that the effect can be checked
    // directly afterwards.
    void Back() {
        Engine::DeviceInput::Current().KeyChanged(Engine::Key::Escape, true);
        Engine::DeviceInput::Current().KeyChanged(Engine::Key::Escape, false);
        Frame();
    }
    std::string DescribeState() override { return Voxa::HubStates(); }
    bool IsConnected() { return !hubs->ConnectionCenter().IsConnectedTo().empty(); }
    // The manager already counts a device that the connection center does not list yet. Therefore
    // this and IsConnected are never true together.
    bool IsConnecting() {
        return !IsConnected() && !Voxa::VoxaDeviceManager::Instance()->DevicesConnected(true).empty();
    }
    // Returns null both if there is no such view and if it exists but is hidden, so a test can use
    // it as a condition or as a pointer.
    template <class View>
    View* Shown() {
        auto view = world.Find<View>();
        return view && view->GetObject().IsActive() ? view : nullptr;
    }
    // Returns what the button shows after its animations: a badge, and "waves" while the app searches for hubs.
    std::string Seen() {
        Frames(15);
        auto& view = *world.Find<ConnectionCenterButtonPresentation>();
        std::string seen;
        for (std::size_t i = 0; i < view.badges.size(); ++i)
            if (view.badges[i]->IsActive())
                seen += std::array{"ring ", "check ", "cross "}[i];
        if (view.hub->Rect().AnchoredPosition().y < 0)
            seen += "waves ";
        return seen;
    }
};

TEST_F(HubButton, TheSearchEndsWithItsScreen) {
    Surround({});
    auto isScanning = [&] { return hubs->ConnectionCenter().ConnectionHandler().GetIsScanning(); };
    // The second round shows that ending a search does not prevent the next screen from starting
    // one.
    for (int screen = 0; screen < 2; ++screen) {
        OpenScreen();
        EXPECT_TRUE(Wait(2, isScanning));
        EXPECT_EQ(Seen(), "waves ");
        button->Dispose();
        EXPECT_TRUE(Wait(2, [&] { return !isScanning(); }));
    }
}

TEST_F(HubButton, TheSearchEndsWithAScreenThatIsLeftWhileBluetoothIsOff) {
    Surround({});
    OpenScreen();
    Frames(50);
    radio->SwitchBluetooth(false);
    Frames(50);
    button->Dispose();
    // The radio comes back after the screen has gone. An interrupted search that simply resumed
    // would now run with nobody to end it.
    radio->SwitchBluetooth(true);
    Frames(100);
    EXPECT_EQ(Voxa::VoxaDeviceManager::Instance()->ScanState(), Voxa::DeviceManagerState::NotScanning);
}

TEST_F(HubButton, NobodyLooksForMoreHubsOnceItsScreenHasGone) {
    Surround({DeviceType::Hub64});
    OpenScreen();
    ASSERT_TRUE(Wait(10, [&] { return IsConnecting(); }));
    // Only the search belongs to the screen. The connection that has begun must still complete
    // without it.
    button->Dispose();
    ASSERT_TRUE(Wait(20, [&] { return IsConnected(); }));
    Frames(50);
    EXPECT_FALSE(hubs->ConnectionCenter().ConnectionHandler().GetIsScanning());
}

TEST_F(HubButton, ConnectsAndTellsSoOnEachScreen) {
    Surround({DeviceType::Hub64, DeviceType::Hub66});
    // Stands for the screen's own reaction to the back key. It is reached only if nothing above it
    // takes the key.
    root.wayBack.Push(root, [this] { told += "left "; });
    OpenScreen();
    EXPECT_EQ(Seen(), "waves ");
    ASSERT_TRUE(Wait(10, [&] { return IsConnecting(); }));
    // The next screen opens while the hub is still connecting. It must not search for another hub.
    button->Dispose();
    OpenScreen();
    EXPECT_EQ(Seen(), "ring ");
    ASSERT_TRUE(Wait(20, [&] { return IsConnected(); }));
    EXPECT_EQ(Seen(), "check ");
    // 40 seconds, longer than the 30 after which a search without success reports a timeout. This
    // also leaves time for a wrong second connection to show up.
    Frames(2000);
    EXPECT_THAT(hubs->ConnectionCenter().IsConnectedTo(), SizeIs(1));
    EXPECT_FALSE(Shown<AutoConnectTimeOutPresentation>());

    // A tap on the badge must press the button, too.
    Tap(world.Find<ConnectionCenterButtonPresentation>()->badges[1]->Rect().WorldArea().Center());
    EXPECT_TRUE(Shown<Connection::DeviceOverviewView>());
    Back();
    // If the user presses the back key several times in a row, only the panel may close, not the screen.
    for (int i = 0; i < 3; ++i) {
        Frames(15);
        EXPECT_FALSE(Shown<Connection::DeviceOverviewView>());
        Back();
    }
    EXPECT_EQ(told, "opened closed ");
    Frames(30);
    Back();
    EXPECT_EQ(told, "opened closed left ");
    // The hub stays switched on and loses only its link, so the app must get it back without any
    // input.
    around[0]->DropLink();
    ASSERT_TRUE(Wait(5, [&] { return !IsConnected(); }));
    EXPECT_TRUE(Wait(20, [&] { return IsConnected(); }));
    EXPECT_EQ(Seen(), "check ");
}

TEST_F(HubButton, HubsThatAreLeftMoveUpWhenTheNextScreenOpens) {
    Surround({DeviceType::Hub64, DeviceType::Hub128, DeviceType::Hub66});
    auto& manager = *Voxa::VoxaDeviceManager::Instance();
    auto& handler = hubs->ConnectionCenter().ConnectionHandler();
    // Looks up the hub that programs reach under this address; 0 is the first.
    auto hubAt = [&](int address) { return handler.GetDeviceAddressLookup().GetVoxaDeviceForAddress(address); };
    OpenScreen();
    ASSERT_TRUE(Wait(5, [&] { return manager.Devices().size() == 3; }));
    for (auto& id : {"hub 1", "hub 2", "hub 3"}) {
        handler.RequestConnectToDevice(manager.FindVoxaDevice(id), [](bool) {});
        // Waiting for each hub before the next is requested fixes the order, so that hubs 1, 2 and
        // 3 get the addresses 0, 1 and 2.
        ASSERT_TRUE(Wait(20, [&] { return manager.FindVoxaDevice(id)->IsReady(); }));
    }
    around[0]->SwitchOff();
    ASSERT_TRUE(Wait(5, [&] { return manager.ReadyDevices().size() == 2; }));
    EXPECT_EQ(hubAt(0), manager.FindVoxaDevice("hub 1"))
        << "a lost hub must keep its address, so that a program for several hubs can continue";
    button->Dispose();
    // The new screen closes the gap: hubs 2 and 3 move from the addresses 1 and 2 to 0 and 1.
    OpenScreen();
    EXPECT_EQ(hubAt(0), manager.FindVoxaDevice("hub 2"));
    EXPECT_EQ(hubAt(1), manager.FindVoxaDevice("hub 3"));
    around[1]->SwitchOff();
    ASSERT_TRUE(Wait(5, [&] { return manager.ReadyDevices().size() == 1; }));
    // Again nothing moves while the screen stays open, even though address 0 now has no hub that
    // is ready.
    EXPECT_EQ(hubAt(1), manager.FindVoxaDevice("hub 3"));
    button->Dispose();
    OpenScreen();
    EXPECT_EQ(hubAt(0), manager.FindVoxaDevice("hub 3"));
}

TEST_F(HubButton, ThePanelShowsAHubThatIsBeingConnectedAlready) {
    Surround({DeviceType::Hub64});
    OpenScreen();
    ASSERT_TRUE(Wait(10, [&] { return IsConnecting(); }));
    // The panel must open without waves, because no search is needed for a hub that is on its way.
    // The second round checks that closing the panel has not disturbed the attempt.
    for (int i = 0; i < 2; ++i) {
        Press();
        ASSERT_TRUE(Shown<Connection::AutoConnectView>());
        EXPECT_FALSE(Shown<Connection::AutoConnectView>()->waves->IsActive());
        Frames(10);
        Back();
    }
}

TEST_F(HubButton, APanelThatIsClosedBeforeItsHubIsBackLeavesNoSearch) {
    Surround({DeviceType::Hub64});
    OpenScreen();
    ASSERT_TRUE(Wait(20, [&] { return IsConnected(); }));
    Frames(10);
    // The app now reconnects by itself. The panel opens and closes during this attempt, and a
    // search that it started must not survive it.
    around[0]->DropLink();
    ASSERT_TRUE(Wait(10, [&] { return IsConnecting(); }));
    Press();
    Frames(10);
    Back();
    ASSERT_TRUE(Wait(20, [&] { return IsConnected(); }));
    Frames(50);
    EXPECT_FALSE(hubs->ConnectionCenter().ConnectionHandler().GetIsScanning());
}

TEST_F(HubButton, DoesNotInsistOnAHubThatWentWhileNobodyLookedForHubs) {
    Surround({DeviceType::Hub64, DeviceType::Hub66});
    OpenScreen();
    ASSERT_TRUE(Wait(20, [&] { return IsConnected(); }));
    // Either hub may have been chosen, so the roles are assigned by the ID that is really
    // connected.
    bool isFirst = hubs->ConnectionCenter().IsConnectedTo()[0]->DeviceID() == "hub 1";
    auto &own = *around[isFirst ? 0 : 1], &other = *around[isFirst ? 1 : 0];
    Frames(1000);
    // The other hub goes first, while a hub is connected and no search runs, so the app may still
    // know it as available although it is off.
    other.SwitchOff();
    own.SwitchOff();
    Frames(100);
    // Only the own hub comes back. The limit of 12 seconds is part of the check: repeated attempts
    // at the absent hub would use it up.
    own.PressButton(true);
    Press();
    EXPECT_TRUE(Wait(12, [&] { return IsConnected(); }))
        << "there may be only one attempt at the other hub, which is off";
}

TEST_F(HubButton, TakesNoOtherHubForOneThatWasSentAwayButTheNextThatIsSwitchedOn) {
    Surround({DeviceType::Hub64, DeviceType::Hub66});
    OpenScreen();
    // Two rounds, because the hub that returns must be treated the same way when it is sent away
    // again.
    for (int i = 0; i < 2; ++i) {
        ASSERT_TRUE(Wait(20, [&] { return IsConnected(); }));
        auto own = hubs->ConnectionCenter().IsConnectedTo()[0]->DeviceID();
        Frames(1000);
        Press();
        Frames(100);
        for (auto row : Shown<Connection::DeviceOverviewView>()->list->GetElements())
            static_cast<Connection::DeviceView*>(row)->OnDisconnectClicked();
        ASSERT_TRUE(Wait(10, [&] { return !IsConnected(); }));
        Back();
        // 10 seconds in which the other hub is switched on and within reach all the time.
        Frames(500);
        EXPECT_FALSE(IsConnected() || IsConnecting())
            << "the other hub must not be connected, because it could belong to a neighbour";
        // Switching on the hub that was sent away is the sign that the user wants it, so the next
        // round, or the last check, expects a connection.
        around[own == "hub 1" ? 0 : 1]->PressButton(true);
    }
    EXPECT_TRUE(Wait(20, [&] { return IsConnected(); }));
}

TEST_F(HubButton, TakesNoOtherHubForSeveralThatAreSwitchedOffTogether) {
    Surround({DeviceType::Hub66, DeviceType::Hub64, DeviceType::Hub64, DeviceType::Hub64});
    auto& manager = *Voxa::VoxaDeviceManager::Instance();
    OpenScreen();
    // All four must be known first, since the requests below look them up by ID. Hub 4 is never
    // requested and stays on as the neighbour's.
    ASSERT_TRUE(Wait(5, [&] { return manager.Devices().size() == 4; }));
    for (auto& id : {"hub 1", "hub 2", "hub 3"})
        hubs->ConnectionCenter().ConnectionHandler().RequestConnectToDevice(manager.FindVoxaDevice(id), [](bool) {});
    ASSERT_TRUE(Wait(20, [&] { return manager.ReadyDevices().size() == 3; }));
    for (int i = 0; i < 3; ++i) {
        around[std::size_t(i)]->SwitchOff();
        // The gaps are uneven, 0.8 seconds after the first hub and 0.2 after the others, so the
        // losses arrive one by one although the user means them as one action.
        Frames(i == 0 ? 40 : 10);
    }
    ASSERT_TRUE(Wait(5, [&] { return !IsConnected(); }));
    Frames(1000);
    EXPECT_FALSE(IsConnected() || IsConnecting()) << "the last hub could belong to a neighbour";
}

TEST_F(HubButton, SaysThatThereIsNoHubAndTriesAgain) {
    Surround({});
    OpenScreen();
    // The search gives up after 30 seconds: at 29 there is no message yet, at 31 there is.
    Frames(int(29 / 0.02));
    EXPECT_FALSE(Shown<AutoConnectTimeOutPresentation>());
    Frames(int(2 / 0.02));
    ASSERT_TRUE(Shown<AutoConnectTimeOutPresentation>());
    EXPECT_EQ(Seen(), "cross ");
    Shown<AutoConnectTimeOutPresentation>()->retryButton->Submit();
    Frames(30);
    EXPECT_FALSE(Shown<AutoConnectTimeOutPresentation>());
    EXPECT_EQ(Seen(), "waves ");

    ASSERT_TRUE(Wait(31, [&] { return Shown<AutoConnectTimeOutPresentation>(); }));
    // Closing the message with the back key, unlike the retry button, starts no new search. The
    // cross stays until the button is pressed.
    Back();
    Frames(30);
    EXPECT_EQ(Seen(), "cross ");
    Press();
    EXPECT_TRUE(Shown<Connection::AutoConnectView>());
    EXPECT_EQ(Seen(), "waves ");
    // The timeout message has been shown twice by now but has caused no event; only the panel
    // counts as opened.
    EXPECT_EQ(told, "opened ");
    button->Dispose();
    Frames(15);
    EXPECT_FALSE(Shown<Connection::AutoConnectView>());
    // The panel goes away together with its screen and does not report that it was closed.
    EXPECT_EQ(told, "opened ");
}

TEST_F(HubButton, WithoutAutoConnectOnlyATapOpensTheList) {
    Surround({DeviceType::Hub64});
    // Must come before the screen opens, because an opening screen starts to search if this
    // setting is on.
    settings->SetIsAutoConnectEnabled(false);
    OpenScreen();
    EXPECT_EQ(Seen(), "");
    Press();
    ASSERT_TRUE(Wait(5, [&] { return Shown<Connection::DeviceOverviewView>(); }));
    auto& manager = *Voxa::VoxaDeviceManager::Instance();
    ASSERT_TRUE(Wait(5, [&] { return world.Find<Connection::DeviceView>(); }));
    world.Find<Connection::DeviceView>()->OnClicked();
    ASSERT_TRUE(Wait(5, [&] { return IsConnecting(); }));
    // Closes the list in the middle of the attempt. The connection must still be completed, as the
    // user chose this hub.
    Back();
    ASSERT_TRUE(Wait(20, [&] { return IsConnected(); }));
    Frames(100);
    EXPECT_FALSE(Shown<Connection::DeviceOverviewView>());
    EXPECT_EQ(told, "opened closed ");
    EXPECT_NE(manager.ScanState(), Voxa::DeviceManagerState::Scanning); // the search must end when a hub is connected
}

TEST_F(HubButton, NothingIsLeftWhileAHubGetsNewFirmware) {
    Voxa::VoxaRevision revision(9, 0, 0, 0);
    // The library holds an image for just this type of hub, so connecting to it leads to the
    // upgrade without any input.
    Surround({DeviceType::Hub128}, {{DeviceType::Hub128, revision, HubSim::MakeTestImage(revision)}});
    OpenScreen();
    ASSERT_TRUE(Wait(20, [&] { return Shown<Connection::FirmwareUpgradeView>(); }));
    // The back key must neither close the upgrade nor reach the screen, since the hub is being
    // written to.
    Back();
    Back();
    EXPECT_TRUE(Shown<Connection::FirmwareUpgradeView>());
    EXPECT_TRUE(button);
    Frames(15);
    EXPECT_EQ(told, "opened ") << "the screen must know about the panel, so that no program runs below it";
    ASSERT_TRUE(Wait(60, [&] { return !Shown<Connection::FirmwareUpgradeView>(); }));
    // After the upgrade, the hub must reconnect by itself. Opening the panel for hubs must not prevent this.
    EXPECT_FALSE(IsConnected());
    Press();
    EXPECT_TRUE(Shown<Connection::AutoConnectView>());
    ASSERT_TRUE(Wait(20, [&] { return IsConnected(); }));
    // The panel closes by itself as soon as the hub is there.
    EXPECT_TRUE(Wait(5, [&] { return !Shown<Connection::AutoConnectView>(); }));
    EXPECT_EQ(Seen(), "check ");
}

// After any random input, the button must show the real state of the connection.
TEST_F(HubButton, ShowsWhatIsSoAfterARandomPlay) {
    // The fixed seed gives the same sequence in each run, so the step number in a failure message
    // is enough to find the step again.
    std::mt19937 random(3);
    auto any = [&](int count) { return int(random() % unsigned(count)); };
    Surround({DeviceType::Hub64, DeviceType::Hub66, DeviceType::Hub128});
    OpenScreen();
    for (int i = 0; i < 400; ++i) {
        switch (any(8)) {
        case 0:
            Press();
            break;
        case 1:
            Back();
            break;
        case 2:
            button->Dispose();
            OpenScreen();
            break;
        case 3:
            around[std::size_t(any(3))]->DropLink();
            break;
        case 4:
            around[std::size_t(any(3))]->SwitchOff();
            break;
        case 5:
            around[std::size_t(any(3))]->PressButton(true);
            break;
        case 6:
            // any(3) gives 0, 1 or 2, so the setting is switched on in two of three cases.
            settings->SetIsAutoConnectEnabled(any(3) > 0);
            break;
        default:
            if (auto row = Shown<Connection::DeviceView>())
                row->OnClicked();
        }
        // Up to 99 frames, or none, so that the next input can also hit an animation or a
        // half-finished connection.
        Frames(any(100));
        // The badges may lag behind while they are animated, so they get one second to agree with
        // the connection.
        EXPECT_TRUE(Wait(1,
                         [&] {
                             auto& badges = world.Find<ConnectionCenterButtonPresentation>()->badges;
                             return badges[0]->IsActive() == IsConnecting() && badges[1]->IsActive() == IsConnected();
                         }))
            << Seen() << i;
        EXPECT_FALSE(IsConnected() && Shown<AutoConnectTimeOutPresentation>()) << i;
        ASSERT_THAT(errors, IsEmpty()) << i;
    }
}

// Random taps while hubs connect and disconnect. When the input stops, the app must reach a stable state, which
// `WhatIsWrong` checks.
class RandomHubs : public HubButton, public WithParamInterface<unsigned> {
protected:
    RandomPlay random{0};
    // If only one hub is connected, it must have address 0, so that programs control it. These hubs are exempt: they
    // were connected together with others, and keep their address until the next screen opens.
    std::set<std::string> neighbours;
    std::string story;

    // The parameter is added to the base seed, so each instance of the test plays a different
    // sequence.
    RandomHubs() { random.seed(random.Seed + GetParam()); }
    // Returns 0 to count - 1. The count must be positive, because it is the divisor.
    int Any(int count) { return int(random() % unsigned(count)); }
    // Uses steps of 0.05 seconds instead of 0.02 so that long waits need fewer frames: 45 seconds
    // take 900.
    void Pass(double seconds) { Frames(int(seconds / 0.05), 0.05); }
    // Writes the story before the deed, so that the story already names an action that fails
    // halfway.
    void Do(const std::string& what, const std::function<void()>& deed) {
        story += what + ", ";
        deed();
    }
    bool IsCovered() {
        return Shown<Connection::DeviceOverviewView>() || Shown<Connection::AutoConnectView>() ||
               Shown<Connection::FirmwareUpgradeView>() || Shown<AutoConnectTimeOutPresentation>();
    }
    // Picks a hub and, if the list is open, a row before it draws the action. An action that does
    // not fit the moment turns into the back key or into nothing, and doing nothing leaves no
    // trace in the story. Of the twelve values, two switch a hub on and one switches a hub off, so
    // that the hubs do not all end up dark.
    void Act() {
        auto& hub = *around[std::size_t(Any(int(around.size())))];
        auto list = Shown<Connection::DeviceOverviewView>();
        auto rows = list && list->IsActive() ? list->list->GetElements() : std::vector<Common::DraggableView*>();
        auto row =
            rows.empty() ? nullptr : static_cast<Connection::DeviceView*>(rows[std::size_t(Any(int(rows.size())))]);
        switch (Any(12)) {
        case 0:
        case 1:
            return IsCovered() ? Do("back", [&] { Back(); }) : Do("button", [&] { Press(); });
        case 2:
        case 3:
            return row ? Do("tap on a row", [&] { row->OnClicked(); }) : Do("back", [&] { Back(); });
        case 4:
            return row ? Do("sent away", [&] { row->OnDisconnectClicked(); }) : void();
        case 5:
            return Do("another screen", [&] {
                button->Dispose();
                OpenScreen();
                // A new screen gives out the addresses afresh, so a hub that is alone now has no
                // excuse for a wrong one. With two or more ready, they are still neighbours and
                // stay exempt.
                if (Voxa::VoxaDeviceManager::Instance()->ReadyDevices().size() < 2)
                    neighbours.clear();
            });
        case 6:
            return Do(hub.ID() + " loses its link", [&] { hub.DropLink(); });
        case 7:
            return Do(hub.ID() + " loses packets", [&] { hub.packetsToLose = Any(40); });
        case 8:
            return Do(hub.ID() + " off", [&] { hub.SwitchOff(); });
        case 9:
            return Do("Bluetooth off and on", [&] {
                radio->SwitchBluetooth(false);
                // The radio stays off for 1 to 3 seconds.
                Pass(1 + Any(3));
                radio->SwitchBluetooth(true);
            });
        default:
            return hub.IsOn() ? void() : Do(hub.ID() + " on", [&] { hub.PressButton(true); });
        }
    }
    // Returns the first broken rule, or an empty text if the app is at rest. It may name a fault
    // while things are still moving, so the caller has to wait until the text becomes empty.
    std::string WhatIsWrong() {
        auto& manager = *Voxa::VoxaDeviceManager::Instance();
        auto ready = manager.ReadyDevices();
        auto& numbers = hubs->ConnectionCenter().ConnectionHandler().GetDeviceAddressLookup();
        bool hasPanel = Shown<Connection::AutoConnectView>();
        if (manager.FlashState() != Voxa::DeviceFlashState::Idle)
            return "new firmware has no end";
        // A search is justified only by a visible panel or list that presents its results.
        if (!hasPanel && !Shown<Connection::DeviceOverviewView>() &&
            manager.ScanState() != Voxa::DeviceManagerState::NotScanning)
            return "nobody needs the search";
        if (hasPanel && !ready.empty())
            return "the panel does not see the hub";
        // An open panel may go on waiting if all hubs are off. If one is on, at least an attempt
        // to connect must be under way.
        if (hasPanel && manager.DevicesConnected(true).empty() &&
            std::ranges::any_of(around, [](auto& hub) { return hub->IsOn(); }))
            return "the panel connects no hub";
        if (ready.size() == 1 && !neighbours.contains(ready[0]->DeviceID()) &&
            numbers.GetVoxaDeviceForAddress(0) != ready[0])
            return "no program speaks to the only hub";
        return "";
    }
};

TEST_P(RandomHubs, FindTheirRest) {
    Logger::LogManager::SetRootLevel(Logger::LogLevel::OFF);
    Voxa::VoxaRevision revision(9, 0, 0, 0);
    Surround({DeviceType::Hub64, DeviceType::Hub66, DeviceType::Hub128, DeviceType::Hub66},
             {{DeviceType::Hub66, revision, HubSim::MakeTestImage(revision)}});
    auto& manager = *Voxa::VoxaDeviceManager::Instance();
    // Notes the hubs at each change of state, because two hubs may be ready together only briefly
    // between two checks.
    manager.OnDeviceStateUpdated.Add([&](auto&&...) {
        if (auto ready = manager.ReadyDevices(); ready.size() > 1)
            for (auto& hub : ready)
                neighbours.insert(hub->DeviceID());
    });
    OpenScreen();
    for (int i = 0; i < 30; ++i) {
        for (int count = 1 + Any(12); count > 0; --count) {
            Act();
            // Three of four pauses last less than a second, so that actions overlap; the others
            // last up to 14 seconds, so that connections can complete.
            Pass(Any(4) ? Any(20) * 0.05 : Any(15));
        }
        // A hub that still loses packets could keep the app from coming to rest, which would not
        // be the app's fault.
        for (auto& hub : around)
            hub->packetsToLose = 0;
        // Longer than the 30 seconds of a search, so a timeout that is due has passed before the
        // state is judged.
        Pass(45);
        EXPECT_TRUE(Wait(60, [&] { return WhatIsWrong().empty(); })) << WhatIsWrong() << " after " << story;
        ASSERT_THAT(errors, IsEmpty()) << story;
        // Each round tells only its own actions, although the state of the hubs carries over from
        // the round before.
        story.clear();
    }
}

INSTANTIATE_TEST_SUITE_P(, RandomHubs, Values(0u, 1u, 2u, 3u, 1543u));

// Uses the fixture without Surround, as the dialog needs no hubs. A parent records the answers of
// two dialogs: the button in the first one accepts and passes on the group's number 7, while the
// back key in the second one only closes it, so 8 must not appear.
TEST_F(HubButton, ItsHardwareIsAcceptedByTheButtonOnly) {
    struct Parent final : Root {
        std::string answers;
        void Notify(const EventPtr& event) override {
            if (auto accepted = As<HardwareRequiredEvents::Accepted>(event))
                answers += std::to_string(accepted->ActivityGroup.Id) + " ";
            else if (As<HardwareRequiredEvents::Closed>(event))
                answers += "closed ";
            else
                Root::Notify(event);
        }
    };
    root.GetObject().SetActive(false);
    auto& parent = NewObject("Parent").Add<Parent>();
    parent.agents.Add<HardwareRequiredDialogControl>(
        HardwareRequiredDialogTemplate,
        [](HardwareRequiredOptions& options) { return HardwareRequiredDialogControl(options); });
    parent.Open<HardwareRequiredDialogControl>({{7, "", ""}, nullptr});
    Frames(10);
    world.Find<HardwareRequiredDialogPresentation>()->closeButton->Submit();
    parent.Open<HardwareRequiredDialogControl>({{8, "", ""}, nullptr});
    Back();
    EXPECT_EQ(parent.answers, "7 closed ");
}

} // namespace
