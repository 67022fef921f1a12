/*
 * Drives a connection center against simulated hubs and checks firmware upgrades: the order of
 * their events, what ends or outlasts them, and which number a hub holds in the address lookup
 * afterwards. The flow tests first surround the stage with hubs, then open the center with a
 * configuration, then tap hubs by id and wait for texts in `told`, for readiness or for a
 * revision. Ids follow the order of the types given to `Surround`, starting at "hub 1", and
 * numbers in the lookup start at 0. Two tests at the end use tables instead, one for the revision
 * comparison and one for the check before an update.
 */
#include "Fixture.h"
#include "connectioncenter/flow/upgrades/PackagedFirmware.h"
#include "connectioncenter/flow/upgrades/PreFirmwareUpdateCheck.h"
#include "devicesdk/device/VoxaDevice.h"
#include "devicesdk/protocol/BootModeGuard.h"
#include "hubsim/OverTheAir.h"
#include "tests/devicesdk/FakeVoxaDevice.h"

using namespace testing;
using Connection::FirmwareUpdateReadiness;
using Voxa::DeviceType;
using Voxa::IOType;
using Voxa::VoxaRevision;

namespace {

// Adds two ways to open the center with new firmware, one for hubs that restart into a bootloader
// and one for a hub that stays ready during the transfer, and shortcuts for the questions that the
// tests ask repeatedly.
class Upgrades : public ConnectionStage {
protected:
    // Must stay above the revision that the simulated hubs start with, because the tests take a
    // hub that reports it as proof of a finished upgrade.
    const VoxaRevision newRevision{9, 0, 0, 0};

    // Hub 1 gets the given type and has an upgrade waiting. Hub 2 is a Hub64, for which the
    // library holds no image, so it can serve as the hub that simply connects.
    void OpenWithFirmwareFor(const DeviceType& type) {
        Surround({type, DeviceType::Hub64});
        auto configuration = WithPanels();
        configuration.ShouldAutoUpgradeFw = true;
        // The older entry without bytes comes last on purpose of the lookup: an upgrade that took
        // the last entry of a type, not its highest revision, would have nothing to send.
        configuration.FirmwareLibrary = {{type, newRevision, HubSim::MakeTestImage(newRevision)},
                                         {type, {1, 0, 0, 0}, {}}};
        Open(configuration);
        center->OpenDeviceOverview();
        // These frames let the hubs be found. `Told()` then drops the events so far, so that
        // `told` begins with what the first tap causes.
        Frames(50);
        Told();
    }
    // Only a Hub67 has an image here, so the position of that type in `types` decides which id is
    // upgraded. The wait ends once each hub is known, since the tests tap them right afterwards.
    void OpenWithFirmwareOverTheAir(const std::vector<DeviceType>& types) {
        Surround(types);
        auto configuration = WithPanels();
        configuration.ShouldAutoUpgradeFw = true;
        configuration.FirmwareLibrary = {
            {DeviceType::Hub67, newRevision, HubSim::MakeOverTheAirImage(newRevision, 60000)}};
        Open(configuration);
        center->OpenDeviceOverview();
        ASSERT_TRUE(Wait(20, [&] { return manager->Devices().size() == types.size(); }));
    }
    // The hub must be known at this moment, because `Device(id)` is dereferenced unchecked. The
    // waits therefore ask `IsReady(id)` first and let `&&` skip this call until then.
    const VoxaRevision& Revision(const std::string& id) { return Device(id)->DeviceInfo().FirmwareRevision; }
    // Compares whole texts, so a percentage needs its two leading blanks. An event stays in `told`
    // after it has passed, which means that a wait also succeeds when the event came before the
    // wait began.
    bool HasTold(const std::string& text) { return std::ranges::count(told, text) > 0; }
};

// Follows one upgrade from the tap to the restarted hub and compares the complete list of events,
// while a second hub is tapped halfway through.
TEST_F(Upgrades, AHubWithOldFirmwareGetsTheNewOneBeforeAnythingElse) {
    OpenWithFirmwareFor(DeviceType::Hub128);
    Tap("hub 1");
    ASSERT_TRUE(Wait(20, [&] { return HasTold("  50 %"); }));
    // Halfway through the transfer the center must refuse to start anything else.
    EXPECT_FALSE(center->Start(false));
    Tap("hub 2"); // hub 2 must be connected after the upgrade of hub 1
    ASSERT_TRUE(Wait(60, [&] { return HasTold("ViewClosedEvent FirmwareUpgradePresenter"); }));
    // Which percentages are told on the way is of no interest here, so all but the last are
    // removed and the list below can be exact.
    std::erase_if(told, [](auto& text) { return text.ends_with("%") && text != "  100 %"; });
    // Hub 1 is connected three times: with its old firmware, in its bootloader and with the new
    // image. Hub 2 was tapped at 50 % but must not appear before the view closes; a
    // "ConnectingEvent Hub64" in between would break the match.
    EXPECT_THAT(told, ElementsAre("ScanningStoppedEvent", "ConnectingEvent Hub128", "ConnectedEvent Hub128",
                                  "FirmwareUpgradeStartedEvent Hub128", "ViewOpenedEvent FirmwareUpgradePresenter",
                                  "DeviceFoundEvent Hub128", "ConnectingEvent Hub128", // the hub is in its bootloader
                                  "  100 %", "DeviceFoundEvent Hub128", "ConnectingEvent Hub128",
                                  "FirmwareUpgradeCompletedEvent", "ScanningStartedEvent", "ScanningStoppedEvent",
                                  "ViewClosedEvent FirmwareUpgradePresenter"));
    ASSERT_TRUE(Wait(20, [&] { return IsReady("hub 1"); }));
    EXPECT_EQ(Revision("hub 1"), newRevision);
    // The library still holds the same image. With equal revisions it must not ask for another
    // upgrade.
    EXPECT_FALSE(center->GetShouldUpgradeFirmware(*Device("hub 1")));
    EXPECT_TRUE(Wait(20, [&] { return IsReady("hub 2"); }));
}

// Three hubs need the same image, and hub 3 is in its bootloader from the start, so one tap each
// has to cover both ways into an upgrade.
TEST_F(Upgrades, AreForEachOfTheHubsThatAreTappedTogether) {
    Surround({DeviceType::Hub128, DeviceType::Hub128, DeviceType::Hub128});
    auto& stuck = *hubs["hub 3"];
    // Hands the boot mode message straight to the simulated hub. This happens before `Open`, so
    // the center first meets the hub in its bootloader.
    stuck.Receive(stuck.Characteristic(),
                  Voxa::UnparseMessage(Voxa::MessageFirmwareBootMode{.rawInputValues = Voxa::BootModeGuard()}));
    auto configuration = WithPanels();
    configuration.ShouldAutoUpgradeFw = true;
    configuration.FirmwareLibrary = {{DeviceType::Hub128, newRevision, HubSim::MakeTestImage(newRevision)}};
    Open(configuration);
    center->OpenDeviceOverview();
    ASSERT_TRUE(Wait(20, [&] { return manager->Devices().size() == 3; }));
    for (auto id : {"hub 1", "hub 2", "hub 3"})
        Tap(id);
    // The event does not say which hub it belongs to, so this waits for the first completion, when
    // other hubs may still be waiting for theirs.
    ASSERT_TRUE(Wait(60, [&] { return HasTold("FirmwareUpgradeCompletedEvent"); }));
    center->CloseDeviceOverview(); // the last hub must get its turn, too
    for (auto id : {"hub 1", "hub 2", "hub 3"})
        EXPECT_TRUE(Wait(100, [&] { return IsReady(id) && Revision(id) == newRevision; })) << id;
}

// A hub vanishes and returns during its upgrade. Its number must be kept for it in the meantime,
// even though another hub becomes ready first.
TEST_F(Upgrades, KeepTheNumbersOfHubsThatAreTappedOneAfterTheOther) {
    OpenWithFirmwareFor(DeviceType::Hub128);
    auto& lookup = center->ConnectionHandler().GetDeviceAddressLookup();
    Tap("hub 1");
    Frames(100);
    Tap("hub 2"); // gets ready while hub 1 restarts into its bootloader
    // Hub 2 is asked for readiness alone, as there is no image for its type.
    ASSERT_TRUE(Wait(60, [&] { return IsReady("hub 1") && Revision("hub 1") == newRevision && IsReady("hub 2"); }));
    EXPECT_EQ(lookup.TryLookupDeviceAddress(*Device("hub 1")), 0);
    EXPECT_EQ(lookup.TryLookupDeviceAddress(*Device("hub 2")), 1);
}

// A link lost during the transfer leaves hub 1 in need of a new upgrade, so it gives up number 0
// and hub 2 moves up. When hub 1 returns and is upgraded after all, it must not push hub 2 out
// again.
TEST_F(Upgrades, LeaveTheFirstNumberToTheNextHubWhenTheirLinkIsLost) {
    OpenWithFirmwareFor(DeviceType::Hub128);
    Tap("hub 1");
    Tap("hub 2");
    ASSERT_TRUE(Wait(20, [&] { return HasTold("  50 %"); }));
    hubs["hub 1"]->DropLink();
    // The limit is 5, not 60 as for a whole upgrade, because a lost link has to end the upgrade
    // promptly.
    ASSERT_TRUE(Wait(5, [&] { return HasTold("ViewClosedEvent FirmwareUpgradePresenter"); }));
    EXPECT_EQ(center->ConnectionHandler().GetDeviceAddressLookup().GetVoxaDeviceForAddress(0), Device("hub 2"));
    Tap("hub 1"); // repeats the upgrade
    EXPECT_TRUE(Wait(60, [&] { return IsReady("hub 1") && Revision("hub 1") == newRevision; }));
    EXPECT_EQ(center->ConnectionHandler().GetDeviceAddressLookup().GetVoxaDeviceForAddress(0), Device("hub 2"));
}

// The hub disappears between leaving its old firmware and showing up in its bootloader, so the
// upgrade has to stop waiting for it by itself and release its number.
TEST_F(Upgrades, LeaveTheFirstNumberToTheNextHubWhenTheirHubDoesNotComeBack) {
    OpenWithFirmwareFor(DeviceType::Hub128);
    hubs["hub 1"]->delay = [](auto&) { return 0.1; }; // so that hub 2 is ready before the upgrade begins
    Tap("hub 1");
    Tap("hub 2");
    // `!IsReady` would also hold before the hub was ever connected. Together with the event it
    // means that the upgrade has begun and the hub has already left for its restart.
    ASSERT_TRUE(Wait(20, [&] { return HasTold("FirmwareUpgradeStartedEvent Hub128") && !IsReady("hub 1"); }));
    hubs["hub 1"]->SwitchOff(); // while it restarts into its bootloader
    // The limit is much longer than after a lost link, since a hub that restarts is expected to be
    // away for a while.
    ASSERT_TRUE(Wait(100, [&] { return HasTold("ViewClosedEvent FirmwareUpgradePresenter"); }));
    EXPECT_EQ(center->ConnectionHandler().GetDeviceAddressLookup().GetVoxaDeviceForAddress(0), Device("hub 2"));
}

// This hub keeps its old firmware until the new one is complete, so it is still ready after the failure. A hub that was
// lost gets its number back, a hub that was switched off does not.
TEST_F(Upgrades, LetTheirHubKeepItsNumberWhenTheyFailOverTheAir) {
    // The order matters: hub 1 is the Hub64 that takes number 0, and hub 2 is the Hub67 that is
    // upgraded while it holds number 1.
    OpenWithFirmwareOverTheAir({DeviceType::Hub64, DeviceType::Hub67});
    auto& lookup = center->ConnectionHandler().GetDeviceAddressLookup();
    // In the first round hub 1 loses its link, so number 0 stays reserved and hub 2 keeps 1. In
    // the second round hub 1 is disconnected on request, so number 0 is free and hub 2 moves up to
    // it.
    for (bool isSwitchedOff : {false, true}) {
        for (auto id : {"hub 1", "hub 2"}) {
            Tap(id);
            ASSERT_TRUE(Wait(20, [&] { return IsReady(id); }));
        }
        // The transfer to hub 2 must be under way before hub 1 goes, or the test would show
        // nothing about numbers during an upgrade.
        ASSERT_TRUE(Wait(20, [&] { return HasTold("  5 %"); }));
        if (isSwitchedOff)
            overview->RequestDisconnectFromDevice(Device("hub 1"));
        else
            hubs["hub 1"]->DropLink();
        ASSERT_TRUE(Wait(5, [&] { return !IsReady("hub 1"); }));
        // Far more packets than the transfer has left, so that it cannot recover and the upgrade
        // fails while the hub itself stays ready.
        hubs["hub 2"]->packetsToLose = 1000000;
        ASSERT_TRUE(Wait(60, [&] { return HasTold("ViewClosedEvent FirmwareUpgradePresenter"); }));
        EXPECT_EQ(lookup.TryLookupDeviceAddress(*Device("hub 2")), isSwitchedOff ? 0 : 1);
        // Both settings have to be undone: the next round starts with two hubs that are not
        // connected and can be reached again.
        hubs["hub 2"]->packetsToLose = 0;
        hubs["hub 2"]->DropLink();
        ASSERT_TRUE(Wait(5, [&] { return !IsReady("hub 2"); }));
        // Without this the second round would find "  5 %" and the closed view of the first one
        // and run ahead of its own upgrade.
        Told();
    }
}

// Here the upgraded hub itself loses its link. Unlike a Hub128 in the same situation, it still has
// usable firmware, so it keeps number 0 although hub 2 is connected and could move up.
TEST_F(Upgrades, LetTheirHubKeepItsNumberWhenItsLinkIsLostOverTheAir) {
    OpenWithFirmwareOverTheAir({DeviceType::Hub67, DeviceType::Hub64});
    Tap("hub 1");
    Tap("hub 2");
    ASSERT_TRUE(Wait(20, [&] { return HasTold("  5 %"); }));
    hubs["hub 1"]->DropLink();
    ASSERT_TRUE(Wait(60, [&] { return HasTold("ViewClosedEvent FirmwareUpgradePresenter"); }));
    EXPECT_EQ(center->ConnectionHandler().GetDeviceAddressLookup().TryLookupDeviceAddress(*Device("hub 1")), 0);
}

// The hub has to be found again after each restart. The upgrade must keep the scan going for that,
// whatever other users of the connection handler start or stop.
TEST_F(Upgrades, FindTheirHubThoughNobodyElseLooksForHubs) {
    OpenWithFirmwareFor(DeviceType::Hub128);
    Tap("hub 1");
    ASSERT_TRUE(Wait(20, [&] { return HasTold("FirmwareUpgradeStartedEvent Hub128"); }));
    // The scan must already be running before the handler is asked for one, so it belongs to the
    // upgrade.
    ASSERT_TRUE(Wait(5, [&] { return manager->ScanState() == Voxa::DeviceManagerState::Scanning; }));
    center->ConnectionHandler().StartScanning();
    // The condition stops the handler's scan again at each check. If that also ended the search of
    // the upgrade, hub 1 would not be found in its bootloader or afterwards.
    EXPECT_TRUE(Wait(40, [&] {
        center->ConnectionHandler().StopScanning();
        return IsReady("hub 1") && Revision("hub 1") == newRevision;
    }));
}

// A configuration without images gets its library from the files in the package. Entries that
// cannot be used are left out and do not spoil the rest.
TEST_F(Upgrades, TakeThePackagedImagesWhenThereAreNoOthers) {
    auto package = folder / "package", images = package / Connection::FirmwareUpdateResourcePath;
    std::filesystem::create_directories(images);
    // Must come before `Open`, because the packaged library is already expected in the
    // configuration right after it.
    Engine::Storage::SetCurrent({std::make_shared<Engine::FolderPackage>(package), folder / "data", folder / "cache"});
    auto image = HubSim::MakeTestImage(newRevision);
    Engine::ReplaceFile(images / "hub.bin", std::string(image.begin(), image.end()));
    // No file "lost.bin" is written, so the first entry has to be skipped and the library ends up
    // with one image, not two. The system type and device number together are turned into Hub128,
    // and "9.0.00.0000" into 9, 0, 0, 0.
    Engine::ReplaceFile(images / "FirmwareLibrary.json", R"([
        {"SystemType": "VoxaGantrix1", "DeviceNumber": 0, "Revision": "8.0.00.0000", "Binary": "lost.bin"},
        {"SystemType": "VoxaGantrix1", "DeviceNumber": 0, "Revision": "9.0.00.0000", "Binary": "hub.bin"}
    ])");
    Surround({DeviceType::Hub128});
    Open(WithPanels());
    auto& library = center->Configuration().FirmwareLibrary;
    ASSERT_EQ(library.size(), 1u);
    EXPECT_EQ(library[0].DeviceType, DeviceType::Hub128);
    EXPECT_EQ(library[0].Revision, newRevision);
    EXPECT_EQ(library[0].FirmwareBytes, image);

    // This entry lacks number, revision and binary. Setting a configuration reads the file again,
    // and the result must be an empty library, not an exception.
    Engine::ReplaceFile(images / "FirmwareLibrary.json", R"([{"SystemType": "VoxaGantrix1"}])");
    center->SetConfiguration(WithPanels());
    EXPECT_THAT(center->Configuration().FirmwareLibrary, IsEmpty());
}

// The hub enters its bootloader without an upgrade, then a single tap has to flash it, bring it
// back with its normal firmware and give it number 0.
TEST_F(Upgrades, AHubThatIsStuckInItsBootloaderComesBackConnected) {
    OpenWithFirmwareFor(DeviceType::Hub128);
    // Connects through the device manager, not by a tap, so that the center does not begin its
    // upgrade yet.
    manager->ConnectToDevice(*Device("hub 1"));
    ASSERT_TRUE(Wait(20, [&] { return IsReady("hub 1"); }));
    dynamic_cast<Voxa::VoxaDevice&>(*Device("hub 1")).RequestToGoIntoFlashLoaderMode();
    // The hub may be unknown while it restarts, so each check first tests the pointer.
    ASSERT_TRUE(Wait(20, [&] { return Device("hub 1") && Device("hub 1")->IsBootLoader(); }));
    center->Close();
    Told();

    Tap("hub 1");
    ASSERT_TRUE(Wait(60, [&] { return HasTold("FirmwareUpgradeCompletedEvent"); }));
    // The completion is told before the hub is connected with its new firmware, so readiness needs
    // a wait of its own.
    ASSERT_TRUE(Wait(20, [&] { return Device("hub 1") && !Device("hub 1")->IsBootLoader() && IsReady("hub 1"); }));
    EXPECT_EQ(Revision("hub 1"), newRevision);
    EXPECT_EQ(center->ConnectionHandler().GetDeviceAddressLookup().GetVoxaDeviceForAddress(0), Device("hub 1"));
}

// A failed transfer leaves the hub in its bootloader, where it must still accept a connection and
// a second attempt.
TEST_F(Upgrades, AreRepeatedByATapAfterAFailure) {
    OpenWithFirmwareFor(DeviceType::Hub128);
    Tap("hub 1");
    ASSERT_TRUE(Wait(20, [&] { return HasTold("  50 %"); }));
    // A single lost packet is enough to make this kind of upgrade fail.
    hubs["hub 1"]->packetsToLose = 1;
    // This event marks the end of an upgrade, not its success: the next line finds the hub still
    // in its bootloader.
    ASSERT_TRUE(Wait(100, [&] { return HasTold("FirmwareUpgradeCompletedEvent"); }));
    EXPECT_TRUE(Device("hub 1")->IsBootLoader());
    // The hub has to advertise again before a tap can connect it.
    ASSERT_TRUE(Wait(20, [&] { return StateOf("hub 1") == Voxa::DeviceState::DisconnectedAdvertising; }));
    Tap("hub 1");
    EXPECT_TRUE(Wait(60, [&] { return IsReady("hub 1") && Revision("hub 1") == newRevision; }));
}

// After its upgrade hub 1 is switched off. An automatic connection that is opened afresh must then
// settle for hub 2 and not hold out for the hub it knew last.
TEST_F(Upgrades, WhoSwitchesTheHubOffAfterwardsAndAsksForAnotherGetsIt) {
    OpenWithFirmwareFor(DeviceType::Hub128);
    auto& stuck = *hubs["hub 1"];
    stuck.Receive(stuck.Characteristic(),
                  Voxa::UnparseMessage(Voxa::MessageFirmwareBootMode{.rawInputValues = Voxa::BootModeGuard()}));
    ASSERT_TRUE(Wait(20, [&] { return Device("hub 1") && Device("hub 1")->IsBootLoader(); }));
    Tap("hub 1");
    ASSERT_TRUE(Wait(60, [&] { return HasTold("FirmwareUpgradeCompletedEvent"); }));
    stuck.SwitchOff();
    // `auto` makes a copy, so the change takes effect with `SetConfiguration` and the library
    // stays as it was.
    auto configuration = center->Configuration();
    configuration.ShouldAutoConnect = true;
    center->SetConfiguration(configuration);
    center->Close();
    center->OpenAutoConnect();
    EXPECT_TRUE(Wait(40, [&] { return IsReady("hub 2"); }));
}

// No image is added to the configuration, so hub 1 cannot be helped out of its bootloader. It must
// not occupy the automatic connection, which still has to take hub 2 when that comes later.
TEST_F(Upgrades, AHubThatIsStuckWithoutThemKeepsNoOtherAway) {
    Surround({DeviceType::Hub128, DeviceType::Hub64});
    auto& stuck = *hubs["hub 1"];
    stuck.Receive(stuck.Characteristic(),
                  Voxa::UnparseMessage(Voxa::MessageFirmwareBootMode{.rawInputValues = Voxa::BootModeGuard()}));
    // Keeps hub 2 away until the button is pressed below, so that the stuck hub is alone with the
    // automatic connection for 250 frames.
    hubs["hub 2"]->SwitchOff();
    auto configuration = WithPanels();
    configuration.ShouldAutoConnect = configuration.ShouldAutoUpgradeFw = true;
    Open(configuration);
    manager->Scan();
    ASSERT_TRUE(Wait(20, [&] { return Device("hub 1") && Device("hub 1")->IsBootLoader(); }));
    center->Start(false);
    Frames(250);
    hubs["hub 2"]->PressButton(true);
    EXPECT_TRUE(Wait(20, [&] { return IsReady("hub 2"); }));
}

// Upgrades are not switched on here. The stuck hub can be connected and becomes ready, but it
// takes no number, so hub 2 gets 0 although it was tapped second.
TEST_F(Upgrades, AHubThatIsStuckLeavesTheFirstNumberToTheNext) {
    Surround({DeviceType::Hub128, DeviceType::Hub64});
    auto& stuck = *hubs["hub 1"];
    stuck.Receive(stuck.Characteristic(),
                  Voxa::UnparseMessage(Voxa::MessageFirmwareBootMode{.rawInputValues = Voxa::BootModeGuard()}));
    Open(WithPanels());
    center->OpenDeviceOverview();
    ASSERT_TRUE(Wait(20, [&] { return Device("hub 1") && Device("hub 1")->IsBootLoader(); }));
    for (auto id : {"hub 1", "hub 2"}) {
        Tap(id);
        ASSERT_TRUE(Wait(20, [&] { return IsReady(id); }));
    }
    EXPECT_EQ(center->ConnectionHandler().GetDeviceAddressLookup().GetVoxaDeviceForAddress(0), Device("hub 2"));
}

// No hub is tapped: the automatic connection also leads to the upgrade. Afterwards a lost hub must
// be replaced each time, not just once.
TEST_F(Upgrades, AHubThatIsLostAfterItsUpgradeIsConnectedAgain) {
    OpenWithFirmwareFor(DeviceType::Hub128);
    center->Close();
    auto configuration = center->Configuration();
    configuration.ShouldAutoConnect = true;
    center->SetConfiguration(configuration);
    ASSERT_TRUE(Wait(100, [&] { return IsReady("hub 1") && Revision("hub 1") == newRevision; }));
    for (int i = 0; i < 3; ++i) {
        hubs["hub 1"]->DropLink();
        // The old connection has to be gone first, or the next wait would succeed at once because
        // of it.
        ASSERT_TRUE(Wait(20, [&] { return !IsReady("hub 1"); }));
        // Either hub will do, since the automatic connection is free to take hub 2 while hub 1 is
        // away.
        ASSERT_TRUE(Wait(30, [&] { return IsReady("hub 1") || IsReady("hub 2"); })) << i;
    }
}

// Something attached to port 0 of a Hub65 holds the upgrade back. The view that says so stays open
// until the port is empty, then the upgrade starts without another tap.
TEST_F(Upgrades, WaitUntilNothingIsInTheWay) {
    OpenWithFirmwareFor(DeviceType::Hub65);
    Tap("hub 1");
    ASSERT_TRUE(Wait(20, [&] { return HasTold("ViewOpenedEvent PreFirmwareUpgradeCheckPresenter"); }));
    Frames(100);
    EXPECT_FALSE(HasTold("FirmwareUpgradeStartedEvent Hub65"));
    hubs["hub 1"]->Detach(0);
    ASSERT_TRUE(Wait(1, [&] { return HasTold("ViewClosedEvent PreFirmwareUpgradeCheckPresenter"); }));
    // Needs no wait: the start must have been told by the time the view is closed.
    EXPECT_TRUE(HasTold("FirmwareUpgradeStartedEvent Hub65"));
    ASSERT_TRUE(Wait(60, [&] { return HasTold("FirmwareUpgradeCompletedEvent"); }));
}

// Hub 1 waits in front of its upgrade while hub 2 is flashed directly through the manager. Neither
// the end of that wait nor a request to disconnect hub 2 may break off the running transfer.
TEST_F(Upgrades, NothingEndsOneThatBeganMeanwhile) {
    OpenWithFirmwareFor(DeviceType::Hub65);
    auto& lookup = center->ConnectionHandler().GetDeviceAddressLookup();
    Tap("hub 2");
    ASSERT_TRUE(Wait(20, [&] { return IsReady("hub 2"); }));
    Tap("hub 1");
    ASSERT_TRUE(Wait(20, [&] { return HasTold("ViewOpenedEvent PreFirmwareUpgradeCheckPresenter"); }));
    bool isDone = false;
    manager->FlashFirmware("hub 2", Voxa::FlashCompletionAction::AdvertiseNewImage,
                           {HubSim::MakeTestImage(newRevision), DeviceType::Hub64.SystemType, 0},
                           [&](auto&) { isDone = true; });
    // Both disturbances below must meet a transfer that is really running.
    ASSERT_TRUE(Wait(20, [&] { return manager->FlashState() == Voxa::DeviceFlashState::Flashing; }));
    hubs["hub 1"]->Detach(0);
    overview->RequestDisconnectFromDevice(Device("hub 2"));
    ASSERT_TRUE(Wait(60, [&] { return isDone; }));
    EXPECT_THAT(hubs["hub 2"]->Flash().Firmware(), Pointee(newRevision));
    EXPECT_TRUE(IsReady("hub 1"));
    // The refused request to disconnect must not cost hub 2 its number either.
    EXPECT_TRUE(lookup.DeviceHasAnAddress(Device("hub 2").get()));
}

TEST_F(Upgrades, LeaveNoHubConnectedWithoutANumber) {
    Surround({DeviceType::Hub64, DeviceType::Hub64});
    auto configuration = WithPanels();
    configuration.MaxDevices = 1;
    Open(configuration);
    center->OpenDeviceOverview();
    Frames(50);
    Tap("hub 1");
    ASSERT_TRUE(Wait(20, [&] { return IsReady("hub 1"); }));
    // `MaxDevices` must apply even if a hub is connected without asking the connection center, as firmware upgrades do.
    manager->ConnectToDevice(*Device("hub 2"));
    // Long enough for hub 2 to connect and be dropped again. An earlier check could pass just
    // because its connection was not finished.
    Frames(400);
    EXPECT_THAT(center->IsConnectedTo(), ElementsAre(Device("hub 1")));
}

// The hub is switched off while the check still waits for its port. The view has to close without
// starting an upgrade, and must leave the way free for hub 2.
TEST_F(Upgrades, AHubThatGoesInsteadGetsNone) {
    OpenWithFirmwareFor(DeviceType::Hub65);
    Tap("hub 1");
    ASSERT_TRUE(Wait(20, [&] { return HasTold("ViewOpenedEvent PreFirmwareUpgradeCheckPresenter"); }));
    hubs["hub 1"]->SwitchOff();
    ASSERT_TRUE(Wait(3, [&] { return HasTold("ViewClosedEvent PreFirmwareUpgradeCheckPresenter"); }));
    EXPECT_FALSE(HasTold("FirmwareUpgradeStartedEvent Hub65"));
    Tap("hub 2");
    EXPECT_TRUE(Wait(20, [&] { return IsReady("hub 2"); }));
}

TEST_F(Upgrades, AreOfferedForOlderFirmwareOnly) {
    // Creates the stage without hubs, as just its device manager is needed.
    Surround({});
    std::vector<Connection::DeviceFirmware> library{{DeviceType::Hub128, {1, 1, 0, 6}, {}}};
    Connection::DeviceFirmwareManager firmwareManager(*manager, library);
    struct Case {
        DeviceType type;
        VoxaRevision revision;
        bool isBootLoader, isOffered;
    };
    for (auto& [type, revision, isBootLoader, isOffered] : {
             Case{DeviceType::Hub128, {1, 1, 0, 5}, false, true},
             Case{DeviceType::Hub128, {1, 1, 0, 6}, false, false},
             Case{DeviceType::Hub128, {1, 2, 0, 0}, false, false},
             Case{DeviceType::Hub128, {}, false, false},
             Case{DeviceType::Hub64, {1, 0, 0, 0}, false, false},
             Case{DeviceType::Hub64, {}, true, true},
         }) {
        SCOPED_TRACE(Message() << ToText(type) << " " << ToText(revision));
        auto hub = Engine::Make<FakeVoxaDevice>(type, revision);
        hub->bootLoader = isBootLoader;
        EXPECT_EQ(firmwareManager.CanUpgradeFirmware(*hub), isOffered);
    }
}

// Only the first case is blocked: a motor with tacho in port 0 of a Hub65. The other three each
// change one thing, namely the port, the attached device or the hub, and are fine.
TEST(Readiness, AsksForAnEmptyPortAOfOneKindOfHub) {
    struct Case {
        DeviceType type;
        int port;
        IOType io;
        FirmwareUpdateReadiness expected;
    };
    for (auto& [type, port, io, expected] : {
             Case{DeviceType::Hub65, 0, IOType::VQIOTypeMotorWithTacho,
                  FirmwareUpdateReadiness::Hub65_UART_device_in_port_A},
             Case{DeviceType::Hub65, 1, IOType::VQIOTypeMotorWithTacho, FirmwareUpdateReadiness::OK},
             Case{DeviceType::Hub65, 0, IOType::VQIOTypeRGBLight, FirmwareUpdateReadiness::OK},
             Case{DeviceType::Hub128, 0, IOType::VQIOTypeMotorWithTacho, FirmwareUpdateReadiness::OK},
         }) {
        SCOPED_TRACE(Message() << ToText(type) << ", port " << port);
        auto hub = Engine::Make<FakeVoxaDevice>(type);
        hub->AddService(port, io);
        EXPECT_EQ(Connection::PreFirmwareUpdateCheck(hub.get()), expected);
    }
    // A null hub is a valid question with an answer of its own.
    EXPECT_EQ(Connection::PreFirmwareUpdateCheck(nullptr), FirmwareUpdateReadiness::InternalError);
}

} // namespace
