/*
 * Plays whole stories with simulated hubs, from opening the connection center to connecting,
 * losing and replacing hubs, and compares them with what was told on the way. The list told holds
 * the events of the center and, indented, what the panels do. Told() hands the list over and
 * empties it, whereas Count leaves it as it is. A frame lasts 0.02 s, so Frames(50) is one second,
 * while Wait takes its limit in seconds. Hubs are named "hub 1", "hub 2" and so on in the order
 * given to Surround.
 */
#include "Fixture.h"

using namespace testing;
using Voxa::DeviceState;
using Voxa::DeviceType;

namespace {

class Stories : public ConnectionStage {
protected:
    // With this list, hub 1 is a Hub64, hub 2 a Hub65, hub 3 a Hub66 and hub 4 a Hub128.
    std::vector<Voxa::DeviceType> allHubs{DeviceType::Hub64, DeviceType::Hub65, DeviceType::Hub66, DeviceType::Hub128};

    Connection::ConnectionCenterConfiguration Automatic() {
        auto configuration = WithPanels();
        configuration.ShouldAutoConnect = true;
        return configuration;
    }
    int Count(const std::string& text) { return static_cast<int>(std::ranges::count(told, text)); }
};

TEST_F(Stories, FromTheFirstStartToTheLastHubSwitchedOff) {
    Surround({DeviceType::Hub64, DeviceType::Hub66});
    access.isAllowed = false;
    Open(Automatic());
    EXPECT_TRUE(center->Start(true));
    EXPECT_THAT(Told(), ElementsAre("  asks", "ViewOpenedEvent PermissionPrimingPresenter"));

    Find<PrimingView>()->LearnMoreButtonClicked();
    Find<PrimingView>()->NextButtonClicked();
    ASSERT_TRUE(Wait(20, [&] { return IsReady("hub 1"); }));
    EXPECT_THAT(Told(), ElementsAre("  explains", "ScanningStartedEvent", "ViewOpenedEvent AutoConnectPresenter",
                                    "ViewClosedEvent PermissionPrimingPresenter", "DeviceFoundEvent Hub64",
                                    "DeviceFoundEvent Hub66", "ScanningStoppedEvent", "  connecting",
                                    "ConnectingEvent Hub64", "ConnectedEvent Hub64", "  succeeded"));
    Frames(50);
    EXPECT_THAT(Told(), IsEmpty()); // the connection center must wait until the success animation has ended
    // Stands for the end of the animation; only then does the search go on and the panel close.
    Find<AutoConnectView>()->afterSuccess();
    EXPECT_THAT(Told(), ElementsAre("ScanningStartedEvent", "ViewClosedEvent AutoConnectPresenter"));

    center->OpenDeviceOverview();
    Tap("hub 2");
    ASSERT_TRUE(Wait(20, [&] { return IsReady("hub 2"); }));
    EXPECT_THAT(Told(), ElementsAre("ViewOpenedEvent DeviceOverviewPresenter", "ScanningStoppedEvent", "  connecting",
                                    "ConnectingEvent Hub66", "ConnectedEvent Hub66", "ScanningStartedEvent"));
    EXPECT_THAT(center->IsConnectedTo(), SizeIs(2));
    auto& addresses = center->ConnectionHandler().GetDeviceAddressLookup();
    EXPECT_EQ(addresses.GetVoxaDeviceForAddress(0), Device("hub 1"));
    EXPECT_EQ(addresses.GetVoxaDeviceForAddress(1), Device("hub 2"));

    overview->RequestDisconnectFromDevice(Device("hub 1"));
    ASSERT_TRUE(Wait(5, [&] { return !told.empty(); }));
    center->Close();
    hubs["hub 2"]->SwitchOff();
    Frames(200);
    // Hub 2 goes after Close, and no event tells of it.
    EXPECT_THAT(Told(), ElementsAre("DisconnectedEvent hub 1", "ViewClosedEvent DeviceOverviewPresenter"));
    EXPECT_THAT(center->IsConnectedTo(), IsEmpty());
}

TEST_F(Stories, ThePanelThatShowsASuccessMayOutliveTheFlow) {
    Surround({DeviceType::Hub64});
    Open(Automatic());
    center->Start(true);
    ASSERT_TRUE(Wait(20, [&] { return IsReady("hub 1"); }));
    // A copy, so that it can be called even if the panel goes with the center.
    auto afterSuccess = Find<AutoConnectView>()->afterSuccess;
    ASSERT_TRUE(afterSuccess);
    center.reset();
    afterSuccess();
}

TEST_F(Stories, WhoeverRefusesIsAskedAgainAtTheNextStart) {
    Surround({DeviceType::Hub64});
    access.isAllowed = false;
    Open(WithPanels());
    center->OpenDeviceOverview();
    // Refusing closes not only this panel but also the list of hubs.
    Find<PrimingView>()->CloseButtonClicked();
    EXPECT_THAT(Told(),
                ElementsAre("ViewOpenedEvent DeviceOverviewPresenter", "  asks",
                            "ViewOpenedEvent PermissionPrimingPresenter", "FailedToAllowAllPermissions",
                            "ViewClosedEvent DeviceOverviewPresenter", "ViewClosedEvent PermissionPrimingPresenter"));
    center->Start(false);
    Find<PrimingView>()->Destroy(); // the view can be destroyed with its scene, and must then be created again
    center->OpenDeviceOverview();
    EXPECT_TRUE(Find<PrimingView>());
    access.Allow(true); // the user grants the permission in the system's settings
    // The search must go on by itself once access is there, without another call to the center.
    ASSERT_TRUE(Wait(2, [&] { return StateOf("hub 1") == DeviceState::DisconnectedAdvertising; }));

    // A hub must still connect if the permission is revoked and granted again during the first attempt.
    Tap("hub 1");
    access.Allow(false);
    access.Allow(true);
    Tap("hub 1");
    EXPECT_TRUE(Wait(20, [&] { return IsReady("hub 1"); }));
}

TEST_F(Stories, AllHubsThatAppearAtOnceAreTold) {
    Surround(allHubs);
    Open({});
    Texts found;
    center->ConnectionHandler().OnDeviceFound.Add([&](auto& device) { found.push_back(device->DeviceID()); });
    center->Start(false);
    Frames(50);
    EXPECT_THAT(found, ElementsAre("hub 1", "hub 2", "hub 3", "hub 4"));
    // Starting a running scan reports all four hubs again, hence 8, but is not told as a new
    // ScanningStartedEvent.
    center->ConnectionHandler().StartScanning();
    Frames(10);
    EXPECT_THAT(found, SizeIs(8));
    EXPECT_EQ(Count("ScanningStartedEvent"), 1);
}

TEST_F(Stories, OnlyAllowedHubsAreConnectedByThemselves) {
    Surround(allHubs);
    auto configuration = Automatic();
    // Only hub 3 is a Hub66, so hub 1 is passed over although it comes first, and no other hub
    // joins in the 4 s after.
    configuration.AllowedDevices = {DeviceType::Hub66};
    Open(configuration);
    center->Start(false);
    ASSERT_TRUE(Wait(20, [&] { return IsReady("hub 3"); }));
    EXPECT_THAT(told, Contains("DeviceFoundEvent Hub66"));
    EXPECT_EQ(Count("DeviceFoundEvent Hub64"), 0);
    Frames(200);
    EXPECT_THAT(center->IsConnectedTo(), SizeIs(1));
}

TEST_F(Stories, ALostHubIsWaitedForBeforeAnotherIsConnected) {
    Surround(allHubs);
    Open(Automatic());
    center->Start(false);
    ASSERT_TRUE(Wait(20, [&] { return IsReady("hub 1"); }));
    hubs["hub 1"]->DropLink();
    ASSERT_TRUE(Wait(5, [&] { return !IsReady("hub 1"); }));
    ASSERT_TRUE(Wait(20, [&] { return !center->IsConnectedTo().empty(); }));
    EXPECT_TRUE(IsReady("hub 1"));
    // When the hub does not come back, another one is connected.
    hubs["hub 1"]->DropLink();
    // Losing 1000 packets keeps hub 1 away for longer than the center waits for it.
    hubs["hub 1"]->packetsToLose = 1000;
    EXPECT_TRUE(Wait(60, [&] { return IsReady("hub 2"); }));
}

TEST_F(Stories, WhoAsksForHubsAfterHisOwnWasSwitchedOffGetsThem) {
    Surround({DeviceType::Hub66, DeviceType::Hub64});
    // Only hub 1 can be found at first, which makes it the user's own.
    hubs["hub 2"]->SwitchOff();
    Open(Automatic());
    center->Start(false);
    ASSERT_TRUE(Wait(20, [&] { return IsReady("hub 1"); }));
    hubs["hub 1"]->SwitchOff();
    ASSERT_TRUE(Wait(5, [&] { return !IsReady("hub 1"); }));
    center->OpenAutoConnect();
    Frames(50);
    hubs["hub 1"]->PressButton(true);
    ASSERT_TRUE(Wait(20, [&] { return IsReady("hub 1"); }));
    Find<AutoConnectView>()->afterSuccess();

    // The user wanted to connect hub 2 instead, so he switches off hub 1 and searches again.
    hubs["hub 1"]->SwitchOff();
    Frames(100);
    center->OpenAutoConnect();
    hubs["hub 1"]->PressButton(true);
    // Waits until the attempt is under way, so that hub 1 is switched off in the middle of it. The
    // failed attempt must not tie the search to hub 1 again.
    ASSERT_TRUE(Wait(5, [&] { return StateOf("hub 1") == DeviceState::Interrogating; }));
    hubs["hub 1"]->SwitchOff();
    Frames(100);
    hubs["hub 2"]->PressButton(true);
    EXPECT_TRUE(Wait(20, [&] { return IsReady("hub 2"); }));
}

TEST_F(Stories, WhoAsksForHubsWhileHisOwnStillSaysGoodbyeGetsTheNext) {
    Surround({DeviceType::Hub66, DeviceType::Hub64});
    hubs["hub 2"]->SwitchOff();
    Open(Automatic());
    center->Start(false);
    ASSERT_TRUE(Wait(20, [&] { return IsReady("hub 1"); }));
    hubs["hub 2"]->PressButton(true);
    Frames(50);
    hubs["hub 1"]->SwitchOff();
    ASSERT_TRUE(Wait(5, [&] { return !IsReady("hub 1"); }));
    // Comes directly after hub 1 has stopped being ready, while it may still be switching off. The
    // center must not go on waiting for hub 1 after this request.
    center->OpenAutoConnect();
    EXPECT_TRUE(Wait(20, [&] { return IsReady("hub 2"); }));
}

TEST_F(Stories, AHubThatGetsReadyWithoutAccessIsToldAsConnected) {
    Surround({DeviceType::Hub64});
    Open(WithPanels());
    center->OpenDeviceOverview();
    Frames(50);
    Tap("hub 1");
    // Access has to go between the start of the attempt and its end; the event must be told
    // nonetheless, and only once.
    ASSERT_TRUE(Wait(5, [&] { return StateOf("hub 1") == DeviceState::Interrogating; }));
    access.Allow(false);
    ASSERT_TRUE(Wait(20, [&] { return IsReady("hub 1"); }));
    EXPECT_EQ(Count("ConnectedEvent Hub64"), 1);
}

TEST_F(Stories, BluetoothIsOffForAWhile) {
    Surround({DeviceType::Hub64});
    Frames(2);
    radio->SwitchBluetooth(false);
    // Lets the manager notice the state of the radio, so that the center starts with Bluetooth
    // already off.
    Frames(2);
    Open(Automatic());
    // Opens the list of hubs as soon as scanning starts, as the app does if the user has asked for the list.
    center->OnEvent.Add([this](auto& event) {
        if (std::holds_alternative<Connection::ScanningStartedEvent>(event))
            center->OpenDeviceOverview();
    });
    center->Start(false);
    Frames(1000);
    // Opening the list from within the event must not lead to another such event, which would call
    // the listener again without end. In 20 s there is just one.
    EXPECT_EQ(Count("ScanningStartedEvent"), 1);
    radio->SwitchBluetooth(true);
    ASSERT_TRUE(Wait(10, [&] { return IsReady("hub 1"); }));
    radio->SwitchBluetooth(false);
    Frames(100);
    EXPECT_THAT(center->IsConnectedTo(), IsEmpty());
    radio->SwitchBluetooth(true);
    EXPECT_TRUE(Wait(10, [&] { return IsReady("hub 1"); }));
}

TEST_F(Stories, ASearchThatBeginsAnewWhileTheRadioPausesFindsHubs) {
    Surround({DeviceType::Hub64});
    Open(WithPanels());
    center->OpenDeviceOverview();
    auto isScanning = [&] { return manager->ScanState() == Voxa::DeviceManagerState::Scanning; };
    ASSERT_TRUE(Wait(5, isScanning));
    radio->SetScanning(false); // some radios stop scanning by themselves
    ASSERT_TRUE(Wait(1, [&] { return !isScanning(); }));
    // The stop and start must reach a radio that already stands still. If the start were taken as
    // done, nothing would be found.
    center->ConnectionHandler().StopScanning();
    center->ConnectionHandler().StartScanning();
    EXPECT_TRUE(Wait(5, isScanning));
}

TEST_F(Stories, AHubThatDoesNotAnswerKeepsNobodyFromTheNext) {
    Surround(allHubs);
    // These two can be found but answer nothing, so each attempt has to run into its time limit.
    for (auto id : {"hub 1", "hub 2"})
        hubs[id]->delay = [](auto&) { return std::nullopt; };
    Open(Automatic());
    center->OpenAutoConnect();
    ASSERT_TRUE(Wait(30, [&] { return IsReady("hub 3"); }));
    EXPECT_EQ(Count("FailedToConnectEvent Hub64"), 1);
    // One failure each for hub 1 and hub 2, so neither was tried a second time before hub 3.
    EXPECT_EQ(Count("  failed"), 2);
}

TEST_F(Stories, ThePanelShowsTheHubThatIsReadyAlthoughAnotherFailsLater) {
    Surround({DeviceType::Hub64, DeviceType::Hub66});
    hubs["hub 2"]->delay = [](auto&) { return std::nullopt; };
    Open(Automatic());
    center->OpenAutoConnect();
    ASSERT_TRUE(Wait(5, [&] { return StateOf("hub 1") == DeviceState::Interrogating; }));
    Frames(50);
    Tap("hub 2");
    ASSERT_TRUE(Wait(20, [&] { return Count("FailedToConnectEvent Hub66") > 0; }));
    EXPECT_EQ(Count("  succeeded"), 1);
    EXPECT_EQ(Count("  failed"), 0);
}

TEST_F(Stories, WithoutAFreeNumberAHubWaitsForAnotherToGo) {
    Surround(allHubs);
    auto configuration = WithPanels();
    configuration.MaxDevices = 2;
    Open(configuration);
    center->OpenDeviceOverview();
    Frames(50);
    // If the user taps a hub again while it is connecting, it must not be connected twice.
    Tap("hub 1");
    Tap("hub 2");
    Tap("hub 1");
    ASSERT_TRUE(Wait(20, [&] { return IsReady("hub 1") && IsReady("hub 2"); }));
    EXPECT_EQ(Count("ConnectedEvent Hub64"), 1);
    Frames(10);
    // Both numbers are taken, so the tap fails at once, before another frame.
    Tap("hub 3");
    EXPECT_EQ(Count("FailedToConnectEvent Hub66"), 1);
    // A number becomes free only when hub 1 is gone, and hub 3 is then tapped again.
    overview->RequestDisconnectFromDevice(Device("hub 1"));
    ASSERT_TRUE(Wait(5, [&] { return !IsReady("hub 1"); }));
    Tap("hub 3");
    EXPECT_TRUE(Wait(20, [&] { return IsReady("hub 3"); }));
}

// Follows the numbers, counted from 0, through one long chain of events. Each step starts from the
// hubs and numbers that the one before has left, so a step cannot be moved or removed alone.
TEST_F(Stories, AHubThatIsAloneIsTheFirst) {
    Surround(allHubs);
    Open(WithPanels());
    center->OpenDeviceOverview();
    Frames(50);
    auto number = [&](auto id) {
        return center->ConnectionHandler().GetDeviceAddressLookup().TryLookupDeviceAddress(*Device(id));
    };
    // Hub 1 is tapped first but does not get ready. Once its attempt has failed, hub 2 is alone
    // and must have number 0, although it was tapped second.
    hubs["hub 1"]->delay = [](auto&) { return std::nullopt; };
    Tap("hub 1");
    Frames(10);
    Tap("hub 2");
    ASSERT_TRUE(Wait(30, [&] { return IsReady("hub 2") && Count("FailedToConnectEvent Hub64") > 0; }));
    Frames(10);
    EXPECT_EQ(number("hub 2"), 0);
    // If the user taps hub 3 while hub 2 is still disconnecting, hub 3 must get the first number.
    overview->RequestDisconnectFromDevice(Device("hub 2"));
    Frames(10);
    Tap("hub 3");
    ASSERT_TRUE(Wait(20, [&] { return IsReady("hub 3"); }));
    EXPECT_EQ(number("hub 3"), 0);
    // The second of two hubs keeps its number when the first one is switched off.
    Tap("hub 4");
    ASSERT_TRUE(Wait(20, [&] { return IsReady("hub 4"); }));
    hubs["hub 3"]->SwitchOff();
    ASSERT_TRUE(Wait(5, [&] { return !IsReady("hub 3"); }));
    EXPECT_EQ(number("hub 4"), 1);
    // After the only hub was switched off, the next one gets the first number, whatever number it had before.
    for (auto [gone, next] : {std::pair("hub 4", "hub 4"), {"hub 4", "hub 2"}, {"hub 2", "hub 4"}}) {
        hubs[gone]->SwitchOff();
        Frames(100);
        hubs[next]->PressButton(true);
        Frames(50);
        Tap(next);
        ASSERT_TRUE(Wait(20, [&] { return IsReady(next); }));
        EXPECT_EQ(number(next), 0) << next;
    }
    // When the user disconnects the first hub, the second one gets the first number.
    hubs["hub 2"]->PressButton(true);
    Frames(50);
    Tap("hub 2");
    ASSERT_TRUE(Wait(20, [&] { return IsReady("hub 2"); }));
    EXPECT_EQ(number("hub 2"), 1);
    overview->RequestDisconnectFromDevice(Device("hub 4"));
    EXPECT_TRUE(Wait(5, [&] { return number("hub 2") == 0; }));
    // Two hubs that are tapped in a row get the first two numbers, even if the second one is ready first.
    hubs["hub 2"]->SwitchOff();
    // Answers of hub 3 now take 0.1 s, so hub 4 can overtake it. The numbers must follow the order
    // of the taps.
    hubs["hub 3"]->delay = [](auto&) { return 0.1; };
    hubs["hub 3"]->PressButton(true);
    hubs["hub 4"]->PressButton(true);
    Frames(100);
    Tap("hub 3");
    Frames(10);
    Tap("hub 4");
    ASSERT_TRUE(Wait(20, [&] { return IsReady("hub 3") && IsReady("hub 4"); }));
    EXPECT_EQ(number("hub 3"), 0);
    EXPECT_EQ(number("hub 4"), 1);
    // The second hub keeps its number after a short loss of Bluetooth, but not after a long one.
    for (auto [seconds, next] : {std::pair(2, 1), {12, 0}}) {
        radio->SwitchBluetooth(false);
        Frames(10);
        radio->SwitchBluetooth(true);
        Frames(seconds * 50);
        Tap("hub 4");
        ASSERT_TRUE(Wait(20, [&] { return IsReady("hub 4"); }));
        EXPECT_EQ(number("hub 4"), next) << seconds;
    }
}

// Programs start again when a hub disconnects, so the next hub must have the first number by then.
TEST_F(Stories, TheNextHubIsTheFirstAsSoonAsTheFirstIsDisconnected) {
    Surround(allHubs);
    Open(WithPanels());
    center->OpenDeviceOverview();
    Frames(50);
    for (auto id : {"hub 1", "hub 2", "hub 3"}) {
        Tap(id);
        ASSERT_TRUE(Wait(20, [&] { return IsReady(id); }));
    }
    std::shared_ptr<Voxa::IVoxaDevice> first;
    // Looks up number 0 inside the event, because a check after it would also pass if the numbers
    // moved too late.
    manager->OnDeviceDisconnected.Add(
        [&](auto&, auto) { first = center->ConnectionHandler().GetDeviceAddressLookup().GetVoxaDeviceForAddress(0); });
    overview->RequestDisconnectFromDevice(Device("hub 1"));
    ASSERT_TRUE(Wait(5, [&] { return first != nullptr; }));
    EXPECT_EQ(first, Device("hub 2"));
}

TEST_F(Stories, AHubThatIsAloneStaysWhereAPersonPutsIt) {
    Surround(allHubs);
    Open(WithPanels());
    center->OpenDeviceOverview();
    Frames(50);
    Tap("hub 2");
    ASSERT_TRUE(Wait(20, [&] { return IsReady("hub 2"); }));
    auto& addresses = center->ConnectionHandler().GetDeviceAddressLookup();
    // Number 0 is kept for hub 1, which is not connected, so hub 2 must stay at 1 though it is
    // alone.
    addresses.SetVoxaDeviceOrder({{0, "hub 1"}, {1, "hub 2"}});
    hubs["hub 3"]->SwitchOff(); // switching off hub 3 must not change the number of hub 2
    // These 20 s are longer than the 12 s after which a lone hub gets number 0 in
    // AHubThatIsAloneIsTheFirst.
    Frames(1000);
    Tap("hub 1");
    ASSERT_TRUE(Wait(20, [&] { return IsReady("hub 1"); }));
    EXPECT_EQ(addresses.TryLookupDeviceAddress(*Device("hub 1")), 0);
}

TEST_F(Stories, AutoConnectGivesUpWhenAskedTo) {
    Surround({});
    auto configuration = Automatic();
    configuration.AutoConnectNoDeviceFoundTimeout = 3;
    Open(configuration);
    center->OpenAutoConnect();
    // 140 frames are 2.8 s, just below the limit of 3 s, and 20 more make 3.2 s.
    Frames(140);
    EXPECT_THAT(Told(), ElementsAre("ViewOpenedEvent AutoConnectPresenter", "ScanningStartedEvent"));
    Frames(20);
    EXPECT_THAT(Told(), ElementsAre("FailedToFindADeviceEvent", "ViewClosedEvent AutoConnectPresenter"));

    // Giving up closes the panel but does not stop the scan, which ends here once ScanTimeout is
    // set.
    configuration.ScanTimeout = 2;
    center->SetConfiguration(configuration);
    Frames(200);
    EXPECT_THAT(Told(), ElementsAre("ScanningStoppedEvent"));
}

TEST_F(Stories, APanelThatIsClosedHoldsUpNothing) {
    Surround({DeviceType::Hub64});
    Open(Automatic());
    center->OpenAutoConnect();
    ASSERT_TRUE(Wait(20, [&] { return IsReady("hub 1"); }));
    Told();
    // Closing has to do the work of afterSuccess, which is not called here: otherwise scanning
    // would stay stopped.
    Find<AutoConnectView>()->OnClosedClicked();
    Frame();
    EXPECT_THAT(Told(), ElementsAre("ViewClosedEvent AutoConnectPresenter", "ScanningStartedEvent"));
}

// iOS does not report whether Bluetooth is on, so the app uses the state of the adapter. While Bluetooth is off, the
// app must ask the user only once to switch it on.
TEST_F(Stories, OnAnIPhoneBluetoothIsAskedForOnce) {
    struct IPhone : Engine::System {
        Engine::SystemKind Kind() const override { return Engine::SystemKind::IOS; }
    } iPhone;
    Engine::System::SetCurrent(&iPhone);
    Surround({DeviceType::Hub64});
    auto& bridge = Ble::PermissionsBridge::Instance();
    // Uses an AccessHandler instead of the fixture's access, since the way it asks for Bluetooth
    // is what is tested.
    Connection::AccessHandler handler(bridge, bridge, Common::ApplicationEventObserver::GetApplicationEventObserver(),
                                      *manager);
    Connection::ConnectionCenter phone(*manager, handler, Automatic());
    phone.OnEvent.Add([this](auto& event) { told.push_back(Describe(event)); });
    Frames(2);
    radio->SwitchBluetooth(false);
    Frames(2);
    phone.Start(false);
    Frames(100);
    EXPECT_EQ(Count("ViewOpenedEvent PermissionPrimingPresenter"), 1);
    radio->SwitchBluetooth(true);
    EXPECT_TRUE(Wait(10, [&] { return IsReady("hub 1"); }));
    // The object iPhone lives only as long as this test, so the pointer to it must not stay
    // behind. The checks above are EXPECT, because a failed ASSERT would return before this line.
    Engine::System::SetCurrent(nullptr);
}

} // namespace
