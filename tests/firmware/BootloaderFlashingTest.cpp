/*
 * Tests firmware upgrades through the bootloader, from the bytes of single messages up to whole
 * upgrades of simulated hubs. An upgrade sends the hub into its bootloader, finds it there by
 * scanning, connects, transfers the image and, if asked to, connects again to the new firmware.
 * The tests order it with `Flash`, let time pass with `Wait`, and compare the states and failures
 * that `Told` returns since its last call. Several of them disturb one step and check what is
 * left: the state of the manager, the link, the firmware and the power of the ports.
 */
#include "tests/firmware/Flashing.h"

namespace {

TEST(BootloaderMessages, HaveTheseBytes) {
    using namespace Voxa::Bootloader;
    struct Case {
        DownstreamMessage message;
        Bytes bytes;
    };
    // Numbers are sent with the lowest byte first: 70000 is 0x00011170 and becomes 70 11 01 00.
    // The second byte of `ProgramFlashData` is a length that counts itself, the 4 bytes of the
    // address and the payload, so it is 5 without a payload and 7 with two bytes.
    for (auto& [message, bytes] : {
             Case{GetInfoReq{}, {0x55}},
             Case{EraseFlashReq{}, {0x11}},
             Case{StartAppReq{}, {0x33}},
             Case{Disconnect{}, {0x88}},
             Case{InitiateLoaderReq{70000}, {0x44, 0x70, 0x11, 0x01, 0x00}},
             Case{ProgramFlashData{.address = 0x08005000}, {0x22, 0x05, 0x00, 0x50, 0x00, 0x08}},
             Case{ProgramFlashData{.address = 1, .payload = {7, 8}}, {0x22, 0x07, 1, 0, 0, 0, 7, 8}},
         }) {
        EXPECT_EQ(Unparse(message), bytes);
        EXPECT_EQ(Unparse(ParseDownstream(bytes)), bytes);
    }
    auto info = std::get<GetInfoResp>(ParseUpstream(Bytes{0x55, 0, 0, 0, 0x10, 0, 0x50, 0, 8, 0xFF, 0xFF, 1, 8, 0x41}));
    EXPECT_EQ(info.flashEndAddress, 0x0801FFFFu);
    EXPECT_EQ(DeviceType::FromAdvertisedByte(info.systemTypeID), DeviceType::Hub65);
    EXPECT_EQ(ChecksumOf(std::vector<std::uint8_t>{1, 2}), 0xFC);

    struct Refused {
        Bytes bytes;
        const char* error;
    };
    // 0x33 is a valid message, but only towards the hub, so it is refused by its name. 0x99 is
    // unknown in both directions and is reported as the number 153. The last two are one byte too
    // long and too short for their type.
    for (auto& [bytes, error] :
         {Refused{{0x33}, "Invalid value of msgType: START_APP"}, Refused{{0x99}, "Invalid value of msgType: 153"},
          Refused{{0x11, 0, 1}, "Extra bytes after message: 1"},
          Refused{{0x22, 0, 1}, "Unable to read beyond the end of the message."}})
        try {
            ParseUpstream(bytes);
            // Reached only if the parser accepted the bytes.
            ADD_FAILURE() << error;
        } catch (const InvalidMessage& failure) {
            EXPECT_STREQ(failure.what(), error);
        }
}

TEST_F(Flashing, BringsTheHubBackWithItsNewFirmwareAndItsName) {
    Start({"own"});
    Connect("own");
    Device("own")->UpdateDeviceName("Rover");
    Wait(1, [&] { return Device("own")->DeviceName() == "Rover"; });
    Flash("own", Image(newRevision, 4095));
    ASSERT_TRUE(Wait(60, [&] { return completions > 0; }));
    EXPECT_THAT(Told(), ElementsAre("WaitingToConnectToBootLoader", "ConnectingToBootLoader", "ConnectedToBootLoader",
                                    "Flashing", "FlashingCompleted", "WaitingForNewlyFlashedDeviceToAdvertise",
                                    "ConnectingToNewlyFlashedDevice", "Idle"));
    EXPECT_EQ(percent, 100);
    auto image = Image(newRevision, 4095).Data;
    // The image has an odd size, 4095. The hub is expected to hold 4096 bytes, the last one filled
    // up with 0xFF.
    image.push_back(0xFF);
    EXPECT_EQ(hubs[0]->Flash().Image(), image);
    // The upgrade is complete before the new connection has been interrogated, so the revision and
    // the name need another wait.
    ASSERT_TRUE(Wait(20, [&] { return Device("own")->State() == DeviceState::InterrogationFinished; }));
    EXPECT_EQ(Device("own")->DeviceInfo().FirmwareRevision, newRevision);
    EXPECT_EQ(Device("own")->DeviceName(), "Rover");
    EXPECT_EQ(completions, 1);
}

TEST_F(Flashing, FailsWithTheReasonAndCanBeTriedAgain) {
    struct Case {
        FirmwareImage image;
        const char* text;
    };
    auto other = Image(newRevision);
    other.SystemNumber = 1;
    Start({"own"});
    // The first image is meant for another system, the second is larger than the 372736 bytes
    // available. Both are refused before anything is erased. Each pass then repairs the hub with a
    // good image, so the next one starts from working firmware.
    for (auto& [image, text] :
         {Case{other, "failed: General, The firmware image is not appropriate for this device."},
          Case{Image(newRevision, 400000),
               "failed: General, Firmware image does not fit into available address range (which has size 372736)"}}) {
        SCOPED_TRACE(text);
        Connect("own");
        completions = 0;
        Flash("own", image);
        ASSERT_TRUE(Wait(60, [&] { return completions > 0; }));
        EXPECT_EQ(Told().back(), text);
        ASSERT_NE(hubs[0]->Flash().Firmware(), nullptr); // the old firmware was not erased
        // The hub is still in its bootloader, so the next upgrade starts at once.
        ASSERT_TRUE(Device("own")->IsBootLoader());
        Flash("own", Image(newRevision), FlashCompletionAction::AdvertiseNewImage);
        ASSERT_TRUE(Wait(60, [&] { return completions > 1; }));
        // The link to the bootloader is still there, so the search and the connecting are missing
        // from the list. With `AdvertiseNewImage` the upgrade also ends without connecting to the
        // new firmware.
        EXPECT_THAT(Told(), ElementsAre("ConnectedToBootLoader", "Flashing", "FlashingCompleted", "Idle"));
        Wait(5, [] { return false; });
    }
}

TEST_F(Flashing, DoesNotStartAnImageThatArrivedDamaged) {
    using namespace Voxa::Bootloader;
    Start({"own"});
    Connect("own");
    auto image = Image(newRevision, 200000);
    Flash("own", image);
    ASSERT_TRUE(Wait(60, [&] { return percent > 10; }));
    // Any sum but the right one will do. The cast lets 255 + 1 wrap to 0, which still differs.
    auto otherSum = static_cast<std::uint8_t>(ChecksumOf(image.Data) + 1);
    // Claims in the middle of the transfer that all 200000 bytes have arrived. The size is right,
    // so the checksum alone gives the damage away.
    hubs[0]->Send(Unparse(UpstreamMessage(ProgramFlashDone{otherSum, 200000})));
    ASSERT_TRUE(Wait(60, [&] { return completions > 0; }));
    EXPECT_THAT(Told(), testing::Contains("failed: General, Transfer failed :-( (checksum error)"));
    // Gives the hub time to restart, in case it was wrongly told to start the image.
    Wait(5, [] { return false; });
    EXPECT_TRUE(Device("own")->IsBootLoader());
}

TEST_F(Flashing, FlashesTheHubThatWasMeant) {
    Start({"first", "own"});
    // Another hub already waits in its bootloader. It must not be flashed.
    Connect("first");
    static_cast<VoxaDevice&>(*Device("first")).RequestToGoIntoFlashLoaderMode();
    Connect("own");
    Flash("own", Image(newRevision));
    ASSERT_TRUE(Wait(60, [&] { return completions > 0; }));
    EXPECT_EQ(*hubs[1]->Flash().Firmware(), newRevision);
    EXPECT_THAT(hubs[0]->Flash().Image(), IsEmpty());
}

TEST_F(Flashing, LooksNoLongerForAHubThatDoesNotComeBack) {
    Start({"own"});
    // The search must end both by itself and after a stop. In either case the scan has to end with
    // it, and not just the upgrade.
    for (bool isStopped : {false, true}) {
        Connect("own");
        Flash("own", Image(newRevision));
        ASSERT_TRUE(Wait(5, [&] { return manager->ScanState() == DeviceManagerState::Scanning; }));
        hubs[0]->SwitchOff();
        Wait(5, [] { return false; });
        // Five seconds without the hub are not yet a failure.
        EXPECT_EQ(manager->FlashState(), DeviceFlashState::WaitingToConnectToBootLoader);
        if (isStopped)
            manager->StopFirmwareUpgradeProcess();
        ASSERT_TRUE(Wait(70, [&] { return manager->FlashState() == DeviceFlashState::Idle; }));
        Wait(1, [] { return false; });
        EXPECT_EQ(manager->ScanState(), DeviceManagerState::NotScanning);
    }
}

TEST_F(Flashing, ConnectsAgainWhenAnAttemptFails) {
    Start({"own"});
    Connect("own");
    int attempts = 0;
    manager->OnDeviceStateUpdated.Add([&](IVoxaDevice& device, DeviceState, DeviceState state) {
        // Counts the changes to `Connecting` and breaks every odd one. Attempts 1 and 3 fail, 2
        // and 4 get through, one pair for the bootloader and one for the new firmware.
        if (state == DeviceState::Connecting && ++attempts % 2 == 1)
            static_cast<AbstractVoxaDevice&>(device).Disconnect();
    });
    Flash("own", Image(newRevision));
    ASSERT_TRUE(Wait(60, [&] { return completions > 0; }));
    EXPECT_EQ(attempts, 4); // two in the bootloader, and two with the new firmware
    EXPECT_THAT(Told(), testing::Not(testing::Contains(StartsWith("failed"))));
}

TEST_F(Flashing, LosesALinkInTheMiddleAndTellsSo) {
    Start({"own"});
    Connect("own");
    Flash("own", Image(newRevision, 200000));
    ASSERT_TRUE(Wait(60, [&] { return percent > 40; }));
    hubs[0]->DropLink();
    ASSERT_TRUE(Wait(5, [&] { return completions > 0; }));
    auto all = Told();
    // The failure may be seen before or after the manager reports "Idle". If "Idle" is last, the
    // failure is the entry before it, otherwise it is the last one.
    EXPECT_THAT(all[all.size() - 2 + (all.back() == "Idle" ? 0 : 1)], StartsWith("failed: DisconnectedDuringDownload"));
    // Unlike a refused image, a broken transfer has already cost the hub its old firmware.
    EXPECT_EQ(hubs[0]->Flash().Firmware(), nullptr);
    // Without complete firmware, the hub stays in its bootloader, where it can be flashed again.
    ASSERT_TRUE(Wait(20, [&] { return Device("own") && Device("own")->IsBootLoader(); }));
}

// One hub disappears and another one appears, as if the hub had another ID in its bootloader.
TEST_F(Flashing, LeavesAHubWithAnotherIDAfterAFailure) {
    Start({"own", "own in its bootloader"});
    Connect("own in its bootloader");
    static_cast<VoxaDevice&>(*Device("own in its bootloader")).RequestToGoIntoFlashLoaderMode();
    Connect("own");
    auto other = Image(newRevision);
    other.SystemNumber = 1;
    Flash("own", other);
    ASSERT_TRUE(Wait(5, [&] { return manager->ScanState() == DeviceManagerState::Scanning; }));
    // Hub 0 is "own". With it gone, the scan finds just the other hub, which already waits in its
    // bootloader, and the upgrade takes that one for the hub it sent there.
    hubs[0]->SwitchOff();
    ASSERT_TRUE(Wait(60, [&] { return completions > 0; }));
    EXPECT_THAT(Told(), testing::Contains("failed: General, The firmware image is not appropriate for this device."));
    Wait(1, [] { return false; });
    // The manager must let go of a hub that it took by mistake and could not flash.
    EXPECT_FALSE(HasLink(Device("own in its bootloader")->State()));
}

TEST_F(Flashing, NobodyDisconnectsAHubThatIsFlashed) {
    Start({"hub"});
    Connect("hub");
    Flash("hub", Image(newRevision));
    // The condition has a side effect: each check asks the manager to disconnect the hub while it
    // is in its bootloader. These requests must not disturb the upgrade.
    ASSERT_TRUE(Wait(60, [&] {
        if (auto device = Device("hub"); device && device->IsBootLoader())
            manager->DisconnectDevice(*device);
        return completions == 1;
    }));
    EXPECT_THAT(hubs[0]->Flash().Firmware(), testing::Pointee(newRevision));
}

TEST_F(Flashing, AStopBeforeTheHubHasLeftGivesItsMotorsTheirPowerBack) {
    Start({"own"});
    Connect("own");
    Flash("own", Image(newRevision));
    // One frame lets the upgrade begin, but the hub is still running its normal firmware when the
    // stop comes.
    Frame();
    manager->StopFirmwareUpgradeProcess();
    EXPECT_THAT(Told(), ElementsAre(StartsWith("failed: TransferCancelled")));
    Wait(5, [] { return false; });
    EXPECT_EQ(Device("own")->State(), DeviceState::InterrogationFinished);
    // An upgrade switches the ports off before the hub leaves. As the hub stays, the stop has to
    // switch them on again.
    EXPECT_TRUE(hubs[0]->PortsHavePower());
}

TEST_F(Flashing, AHubThatIsLostBeforeItLeavesGetsItsPowerWithItsNextLink) {
    Start({"own"});
    Connect("own");
    Flash("own", Image(newRevision), FlashCompletionAction::AdvertiseNewImage);
    Wait(0.5, [] { return false; });
    hubs[0]->DropLink();
    ASSERT_TRUE(Wait(5, [&] { return completions > 0; }));
    EXPECT_THAT(Told(), ElementsAre("failed: General, Must be connected to the device"));
    // Without a link nobody can tell the hub to switch its ports on again. That has to wait for
    // the next connection, which is checked below.
    EXPECT_FALSE(hubs[0]->PortsHavePower());
    Connect("own");
    Wait(0.1, [] { return false; });
    EXPECT_TRUE(hubs[0]->PortsHavePower());
}

TEST_F(Flashing, ASecondOrderReplacesOneThatWaitsForTheHub) {
    Start({"own"});
    manager->ConnectToDevice(*Device("own"));
    ASSERT_TRUE(Wait(5, [&] { return Device("own")->State() == DeviceState::Interrogating; }));
    // With the interrogation stuck, the first order keeps waiting and can be replaced.
    hubs[0]->delay = [](auto&) { return std::nullopt; }; // the interrogation never finishes
    Flash("own", Image(VoxaRevision(1, 9, 0, 0)));
    Wait(1.1, [] { return false; });
    ASSERT_NE(manager->GetFlashProcess(), nullptr);
    Flash("own", Image(newRevision), FlashCompletionAction::AdvertiseNewImage);
    // No time passes between the second order and this check, so the first one must be completed
    // within the call to `Flash`.
    EXPECT_EQ(completions, 1);
    ASSERT_TRUE(Wait(60, [&] { return completions > 1; }));
    EXPECT_EQ(*hubs[0]->Flash().Firmware(), newRevision);
    EXPECT_THAT(Told(), ElementsAre("WaitingToConnectToBootLoader", "ConnectingToBootLoader", "ConnectedToBootLoader",
                                    "Flashing", "FlashingCompleted", "Idle"));
}

} // namespace
