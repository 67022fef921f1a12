/*
 * Upgrades one simulated hub 120 times in a row while links drop, packets vanish, stray answers
 * arrive, listeners throw and the process is stopped. The hub and the manager are kept from run to
 * run, so each upgrade starts from whatever the one before has left behind. Every third run is
 * undisturbed and must succeed, which shows that the damage can be repaired. The same test runs
 * for both ways of upgrading, through the bootloader and over the air.
 */
#include "tests/firmware/Flashing.h"

#include <random>

namespace {

struct BadLuck : Flashing, testing::WithParamInterface<const DeviceType*> {
    // The fixed seed gives the same numbers in each execution. An added or removed draw shifts all
    // draws after it, and so the troubles of the later runs.
    std::minstd_rand random{7};
    // Returns 0 to `limit` - 1, so `limit` must be above 0.
    int Below(int limit) { return static_cast<int>(random() % static_cast<unsigned>(limit)); }
    bool Chance(int of) { return Below(of) == 0; }
};

// Whatever goes wrong, an upgrade must report one result, success or failure. It must only report success if the hub
// has the new firmware. After a failure, the next upgrade must be able to repair the hub.
TEST_P(BadLuck, HasOneResultAndCanBeMended) {
    using namespace Ble::Constants;
    auto& type = *GetParam();
    bool overTheAir = DeviceTypeGroup::OAD.Contains(type);
    Start({"own"}, type);
    auto& hub = *hubs[0];
    bool isCalm = true;
    auto listen = [&](auto&&...) {
        if (isCalm || !Chance(60))
            return;
        if (Chance(2))
            throw std::runtime_error("a listener fails");
        // Set before the stop, because stopping can call these same listeners again. It also keeps
        // them quiet for the rest of the run.
        isCalm = true;
        manager->StopFirmwareUpgradeProcess();
    };
    manager->OnDeviceFlashStateUpdated.Add(listen);
    manager->OnFlashProgressPercentageUpdated.Add(listen);
    manager->OnSizeOfFlashFileUpdated.Add(listen);
    manager->OnScanStateUpdated.Add(listen);
    manager->OnDeviceStateUpdated.Add(listen);

    Ble::Characteristic control{*Ble::Guid::Parse(OAD::SERVICE), *Ble::Guid::Parse(OAD::Characteristics::CONTROL)};
    // Both lists have seven entries, which `Below(7)` relies on further down.
    std::vector<Bytes> answers{{0x11, 0}, {0x11, 1}, {0x44, 3}, {0x22, 1, 2, 0, 0, 0}, {0x55, 1}, {0x99}, {}};
    if (overTheAir)
        answers = {{0x04, 0}, {0x04, 1}, {0x12, 0, 2, 0, 0, 0}, {0x12, 14, 0, 0, 0, 0}, {0x10, 1, 2, 3, 4}, {0x12}, {}};
    // Four of six draws may do harm, the other two do nothing. A loss of 1000000 packets is meant
    // to outlast the run, while the usual loss is 1 to 3. A hub on the bootloader road gets no
    // stray answers while its normal firmware is known to run.
    auto trouble = [&] {
        switch (Below(6)) {
        case 0:
            return hub.DropLink();
        case 1:
            hub.packetsToLose = Chance(4) ? 1000000 : 1 + Below(3);
            return;
        case 2:
            return manager->StopFirmwareUpgradeProcess();
        case 3:
            if (overTheAir || !Device("own") || Device("own")->IsBootLoader())
                hub.Send(overTheAir ? control : hub.Characteristic(), answers[std::size_t(Below(7))]);
            return;
        default:
            return;
        }
    };

    int successes = 0;
    for (int run = 0; run < 120; ++run) {
        SCOPED_TRACE(run);
        bool isGentle = run % 3 == 2;
        Wait(isGentle ? 1 : 0.1, [] { return false; });
        Connect("own");
        Told();
        completions = 0;
        // The last number differs in each run, so firmware left by an earlier run cannot pass for
        // the new one.
        VoxaRevision revision{3, 0, run % 100, run};
        auto size = static_cast<std::size_t>(1000 + Below(9000));
        isCalm = isGentle;
        Flash("own",
              {overTheAir ? HubSim::MakeOverTheAirImage(revision, size) : HubSim::MakeTestImage(revision, size),
               type.SystemType, type.SystemDeviceNumber},
              Chance(2) ? FlashCompletionAction::AdvertiseNewImage : FlashCompletionAction::AdvertiseAndAutoConnect);
        auto failures = [&] {
            return std::ranges::count_if(told, [](auto& text) { return text.starts_with("failed"); });
        };
        // Seconds until the next trouble, at first up to 7.99. Each check below takes 0.02 off.
        double next = Below(800) * 0.01;
        ASSERT_TRUE(Wait(3000, [&] {
            if (!isGentle && (next -= 0.02) < 0) {
                next = Below(600) * 0.01;
                trouble();
            }
            return completions > 0 || failures() > 0;
        }));
        isCalm = true;
        hub.packetsToLose = 0;
        Wait(1, [] { return false; }); // a hub needs a moment to restart
        EXPECT_EQ(manager->FlashState(), DeviceFlashState::Idle);
        EXPECT_LE(completions, 1);
        EXPECT_LE(failures(), isGentle ? 0 : 1);
        if (failures() > 0)
            continue;
        ++successes;
        EXPECT_THAT(told, testing::Contains("FlashingCompleted"));
        ASSERT_TRUE(hub.Flash().Firmware());
        EXPECT_EQ(*hub.Flash().Firmware(), revision);
    }
    // The 40 gentle runs have to succeed, so this asks for more than 10 of the 80 others.
    EXPECT_GT(successes, 50);
    std::erase_if(errors, [](auto& error) { return error.ends_with("a listener fails"); });
    EXPECT_THAT(errors, IsEmpty()); // includes violations of the protocol, which `BridgeChecker` reports
}

// The names go by position: the first type is called "Bootloader", the second "OverTheAir". Keep
// the order when types change.
INSTANTIATE_TEST_SUITE_P(OnBothRoads, BadLuck, testing::Values(&DeviceType::Hub128, &DeviceType::Hub67),
                         [](auto& road) { return road.index ? "OverTheAir" : "Bootloader"; });

} // namespace
