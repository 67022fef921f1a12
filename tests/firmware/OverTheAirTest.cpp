/*
 * Runs over-the-air upgrades against a simulated hub and checks what the app is told, which
 * packets the hub hears and what it holds afterwards. The hub tests share a pattern: start,
 * connect, flash, wait for `completions` to rise, then look at the result. Between flashing and
 * completion some of them disturb the transfer through `hubs[0]`. The last two tests need no hub
 * and check the image reader and the transfer statistics alone.
 */
#include "firmware/oad/OADFirmwareUpgradeProcess.h"
#include "firmware/oad/OADImage.h"
#include "firmware/oad/OADTransferStats.h"
#include "tests/firmware/Flashing.h"
#include "tests/foundation/LogRecorder.h"

namespace {

using OverTheAir = Flashing;

TEST_F(OverTheAir, BringsNewFirmwareAndWaitsForTheRestart) {
    Start({"own"}, DeviceType::Hub67);
    Connect("own");
    auto image = HubSim::MakeOverTheAirImage(newRevision, 10007);
    Flash("own", {image});
    // Waits until the transfer is under way, so that the packet lost next belongs to the image and
    // not to the preparation.
    Wait(10, [&] { return percent > 5; });
    hubs[0]->packetsToLose = 1; // the hub requests the lost piece of the image again
    ASSERT_TRUE(Wait(60, [&] { return completions > 0; }));
    EXPECT_THAT(Told(), ElementsAre("ConnectingToBootLoader", "ConnectedToBootLoader", "Flashing", "FlashingCompleted",
                                    "Idle"));
    EXPECT_EQ(percent, 100);
    EXPECT_EQ(hubs[0]->Flash().Image(), image);
    // The restart ended the old connection, and the revision is read anew when the hub is
    // interrogated again.
    Connect("own");
    EXPECT_EQ(Device("own")->DeviceInfo().FirmwareRevision, newRevision);
}

TEST_F(OverTheAir, ASlowTransferCanBeLookedInto) {
    LogRecorder log;
    Firmware::OADFirmwareUpgradeProcess::StatsMode = Firmware::StatsMode::FullCapture;
    Start({"own"}, DeviceType::Hub67);
    Connect("own");
    Flash("own", {HubSim::MakeOverTheAirImage(newRevision, 10007)});
    ASSERT_TRUE(Wait(60, [&] { return completions > 0; }));
    // The mode is static and would otherwise carry over into the tests that run after this one.
    Firmware::OADFirmwareUpgradeProcess::StatsMode = Firmware::StatsMode::WindowCaptureOnly;
    EXPECT_THAT(log.records,
                testing::Contains(testing::HasSubstr("---- START WINDOW SEND RATE TABLE CSV ----\nbytesPerMs")));
    // Blocks carry 240 bytes and count from 0: 41 full ones hold 9840 of the 10007 bytes, which
    // leaves 167 for block 41.
    EXPECT_EQ(log.Count("DEBUG OADClient: OAD Block TX: 41, length 167"), 1); // the last block of the image
}

TEST_F(OverTheAir, SendsTheseBytes) {
    Start({"own"}, DeviceType::Hub67);
    Connect("own");
    auto image = HubSim::MakeOverTheAirImage(newRevision, 300);
    // Each of these bytes holds its own offset, so the packet expected below shows which parts of
    // the header were picked.
    for (std::uint8_t i = 0; i < 44; ++i)
        if (i < 24 || i >= 28) // bytes 24 to 27 contain the length of the image, which must stay right
            image[i] = i;
    std::vector<Bytes> heard;
    // Set after connecting, so the packets of the interrogation are not in the list.
    hubs[0]->listener = [&](auto packet) { heard.emplace_back(packet); };
    Flash("own", {image});
    ASSERT_TRUE(Wait(20, [&] { return completions > 0; }));
    // A block is its number in four bytes, lowest first, followed by its piece of the image. Only
    // the first byte is filled in here, which is enough for numbers up to 255.
    auto block = [&](std::uint8_t number, std::size_t from, std::size_t size) {
        Bytes bytes{number, 0, 0, 0};
        bytes.Append(std::span<const std::uint8_t>(image).subspan(from, size));
        return bytes;
    };
    // Taken from offsets 0 to 7, 12 and 13, 16 to 19, 24 to 27 and 32 to 35. The four bytes from
    // 24 are the length, lowest byte first: 0x2C + 1 * 256 = 300.
    Bytes identity{0, 1, 2, 3, 4, 5, 6, 7, 12, 13, 16, 17, 18, 19, 0x2C, 1, 0, 0, 32, 33, 34, 35};
    // The match is exact, so an extra, missing or reordered packet fails the test. The 300 bytes
    // of the image make one block of 240 and one of 60.
    EXPECT_THAT(heard, ElementsAre(Bytes{0x10}, Bytes{0x01}, identity, Bytes{0x03}, block(0, 0, 240), block(1, 240, 60),
                                   Bytes{0x04}));
}

// After an upgrade was stopped, late responses may still arrive. They must not count for the next upgrade.
TEST_F(OverTheAir, AnswersCountOnlyForWhatWasAsked) {
    Start({"own"}, DeviceType::Hub67);
    Connect("own");
    Flash("own", {HubSim::MakeOverTheAirImage(newRevision, 60000)});
    // Sends the same unrequested answer once per frame, so that it arrives at different steps of
    // the beginning upgrade.
    for (int i = 0; i < 20; ++i) {
        hubs[0]->Send({*Ble::Guid::Parse(Ble::Constants::OAD::SERVICE),
                       *Ble::Guid::Parse(Ble::Constants::OAD::Characteristics::CONTROL)},
                      {0x04, 0});
        Frame();
    }
    ASSERT_TRUE(Wait(100, [&] { return completions > 0; }));
    // Completion alone would prove little, because a failed upgrade completes too.
    EXPECT_EQ(*hubs[0]->Flash().Firmware(), newRevision);
}

TEST_F(OverTheAir, APackOfSoundsNeedsNoRestart) {
    Start({"own"}, DeviceType::Hub67);
    Connect("own");
    auto pack = HubSim::MakeOverTheAirImage(newRevision);
    // This one byte is what sets the pack apart from the images of the other tests, after which
    // the hub restarts.
    pack[160] = 0;
    Flash("own", {pack});
    ASSERT_TRUE(Wait(60, [&] { return completions > 0; }));
    EXPECT_EQ(Told().back(), "Idle");
    // There is no second `Connect` before this check, so the hub must still be ready when the
    // transfer completes.
    EXPECT_EQ(Device("own")->State(), DeviceState::InterrogationFinished);
}

TEST_F(OverTheAir, EveryTroubleIsToldOnceAndTheNextRunSucceeds) {
    struct Case {
        const char* name;
        std::vector<std::uint8_t> image;
        std::function<void()> trouble;
        const char* failure;
    };
    auto good = HubSim::MakeOverTheAirImage(newRevision, 60000);
    // Builds a function that sends the given bytes as if the hub had answered. The bytes are
    // captured by value, since the function runs long after `ask` has returned.
    auto ask = [this](Voxa::Bytes bytes) {
        return [this, bytes] {
            hubs[0]->Send({*Ble::Guid::Parse(Ble::Constants::OAD::SERVICE),
                           *Ble::Guid::Parse(Ble::Constants::OAD::Characteristics::CONTROL)},
                          bytes);
        };
    };
    Start({"own"}, DeviceType::Hub67);
    // The third image fails on a block number far beyond its 250 blocks. In the fourth, a size of
    // 4 is used up by the block number, leaving nothing for data. The fifth answer stops after two
    // of the six bytes that the third one has.
    for (auto& [name, image, trouble, failure] : std::vector<Case>{
             {"an image without a header", {1, 2, 3}, [] {}, "failed: TransferFailed"},
             {"a lost link", good, [&] { hubs[0]->DropLink(); }, "failed: DisconnectedDuringDownload"},
             {"a block far outside", good, ask({0x12, 0, 0xFF, 0xFF, 0xFF, 0xFF}), "failed: TransferFailed"},
             {"blocks without room", good, ask({0x01, 4, 0}), "failed: TransferFailed"},
             {"half an answer", good, ask({0x12, 0}), "failed: TransferFailed"},
             {"silence", good, [&] { hubs[0]->packetsToLose = 1000000; }, "failed: TransferFailed"},
             {"a stop", good, [&] { manager->StopFirmwareUpgradeProcess(); }, "failed: TransferCancelled"}}) {
        SCOPED_TRACE(name);
        Connect("own");
        // Drops what connecting and the previous case left behind. `percent` must be reset as
        // well, or the wait for 5 % would end at once on the old value.
        Told();
        completions = 0;
        percent = 0;
        Flash("own", {image});
        // The image without a header fails before there is any progress, so a completion ends this
        // wait too.
        Wait(10, [&] { return percent > 5 || completions > 0; });
        trouble();
        ASSERT_TRUE(Wait(60, [&] { return completions > 0; }));
        hubs[0]->packetsToLose = 0;
        // Gives a second failure or completion time to show up before they are counted.
        Wait(2, [] { return false; });
        auto all = Told();
        // Together the two counts say that there was one failure and that it was the expected one.
        // Only the start of the text is compared, as a description follows the code.
        EXPECT_EQ(std::ranges::count_if(all, [](auto& text) { return text.starts_with("failed"); }), 1);
        EXPECT_EQ(std::ranges::count_if(all, [&](auto& text) { return text.starts_with(failure); }), 1);
        EXPECT_EQ(completions, 1);
    }
    Connect("own");
    // Still 1 from the last case, which would end the wait below immediately.
    completions = 0;
    Flash("own", {good});
    ASSERT_TRUE(Wait(100, [&] { return completions > 0; }));
    EXPECT_EQ(*hubs[0]->Flash().Firmware(), newRevision);
}

TEST(OADImage, IsSplitIntoItsSegments) {
    auto segment = [](std::uint8_t type, std::uint32_t length) {
        // The segment header takes 8 bytes: the type, two bytes for the wireless standard, one
        // more byte, and at offset 4 the length, which includes the header itself.
        auto bytes = Voxa::Bytes::Of(type, std::uint16_t(0xFFFE), std::uint8_t(0), length);
        std::vector<std::uint8_t> all(bytes.begin(), bytes.end());
        // Keeps the header whole even where the length is smaller than 8.
        all.resize(std::max<std::size_t>(length, 8));
        return all;
    };
    auto make = [&](std::initializer_list<std::vector<std::uint8_t>> segments) {
        // The segments follow an image header of 44 bytes, whose contents do not matter here.
        std::vector<std::uint8_t> image(44);
        for (auto& one : segments)
            image.insert(image.end(), one.begin(), one.end());
        return image;
    };
    struct Case {
        const char* name;
        std::vector<std::uint8_t> image;
        bool isValid;
        std::vector<std::size_t> sections;
    };
    auto tooLong = segment(0, 24);
    // Claims one byte more than the 24 that are present.
    tooLong[4] = 25;
    auto shorterThanItself = segment(1, 12);
    shorterThanItself[4] = 3;
    // The sizes are without the 8 header bytes: 12 gives 4 and 85 gives 77. The first image has 51
    // bytes, one less than both headers need. Type 2 is stepped over without a section, and an
    // image that is cut off keeps the sections read before the break.
    for (auto& [name, image, isValid, sections] :
         {Case{"too short", std::vector<std::uint8_t>(51), false, {}},
          Case{"two", make({segment(1, 12), segment(3, 85)}), true, {4, 77}},
          Case{"an unknown one between", make({segment(1, 12), segment(2, 8), segment(0, 24)}), true, {4, 16}},
          Case{"past the end", make({tooLong}), false, {}},
          Case{"shorter than its header", make({shorterThanItself}), false, {}},
          Case{"cut off", make({segment(1, 12), {0, 0, 0}}), false, {4}}}) {
        SCOPED_TRACE(name);
        Firmware::OADImageReader reader(image);
        EXPECT_EQ(reader.IsValid(), isValid);
        std::vector<std::size_t> sizes;
        for (auto& section : reader.GetSections()) {
            sizes.push_back(section.ImgData.size());
            EXPECT_THAT(ToText(section), testing::HasSubstr("Wireless Standard: [Bluetooth Low Energy] 0xFFFE"));
        }
        EXPECT_EQ(sizes, sections);
    }
}

TEST(OADTransferStats, CountsBlocksAndRepeats) {
    Engine::ManualClock clock;
    Engine::Clock::SetCurrent(&clock);
    Firmware::OADTransferStats stats;
    stats.StartSession(240, 72000, 10, 1000, Firmware::StatsMode::FullCapture);
    for (std::uint32_t block = 0; block < 300; ++block) {
        // True for blocks 0, 50, 100, 150, 200 and 250, so 6 repeats for 300 blocks give the rate
        // of 0.02.
        if (block % 50 == 0)
            stats.RepeatRequest(block, 240);
        stats.SentBlock(block, 240);
        // At 10 ms per block, 240 bytes make 24 bytes per ms. The clock moves after the block is
        // recorded, hence the 0 in the first row of the table.
        clock.Advance(0.01);
    }
    EXPECT_FLOAT_EQ(stats.CurrentResendRatePerBlockSent(), 0.02f);
    EXPECT_FLOAT_EQ(stats.CurrentTransferRateBytePerMs(), 24);
    EXPECT_THAT(stats.ByteRateTableCSV(),
                testing::StartsWith("blockNumber,sizeBytes,elapsedTimeMs\n0,240,0\n1,240,10"));
    // The clock is a local variable, so it must stop being the current one before the test ends.
    Engine::Clock::SetCurrent(nullptr);
}

} // namespace
