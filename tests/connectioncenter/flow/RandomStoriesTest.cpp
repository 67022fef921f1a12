/*
 * Lets random events happen to simulated hubs and then checks that a hub can still be connected.
 * Fate and Hands list the possible deeds, Live picks and plays some of them with pauses in
 * between, and BeKind restores the surroundings before the checks. All choices come from one
 * generator seeded with the test parameter, so a failing seed can be played again, and the
 * assertions print the deeds of the current round through Story. The second test uses Fate alone,
 * because Hands needs the center and the overview, which that test does not open.
 */
#include "Fixture.h"
#include "foundation/logging/Log.h"

#include <random>

using Voxa::DeviceState;
using Voxa::DeviceType;

namespace {

// Plays random sequences of what users, hubs and tablets can do, including failures. After each of them, it must still
// be possible to connect a hub.
class RandomStories : public ConnectionStage, public testing::WithParamInterface<unsigned> {
protected:
    static constexpr int maxDevices = 2;
    // Seconds for each frame. Pauses and time limits are counted in it, so WaitFor(5, ...) plays
    // about 100 frames at most.
    static constexpr double step = 0.05;

    std::mt19937 random{GetParam()};
    std::vector<std::string> story;
    // Mirrors the radio's state, so it must change only through SwitchBluetooth.
    bool hasBluetooth = true;
    int releases = 0;

    // Gives 0 to count - 1. The count must not be 0, as the remainder would be undefined.
    int Any(int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); }
    bool Perhaps() { return Any(2) == 0; }

    struct Deed {
        const char* what;
        std::function<void()> act;
    };

    // Plays 1 to 10 deeds. About half of the pauses last 0 to 3 frames, so that a deed can hit the
    // unfinished work of the one before, and the others last up to 79 frames, which is 3.95 s.
    void Live(const std::vector<Deed>& deeds) {
        story.clear();
        for (int count = 1 + Any(10); count > 0; --count) {
            auto& deed = deeds[static_cast<std::size_t>(Any(static_cast<int>(deeds.size())))];
            story.push_back(deed.what);
            deed.act();
            int frames = Perhaps() ? Any(4) : Any(80);
            story.push_back(std::to_string(frames * step) + " s");
            Pass(frames);
        }
    }
    void Pass(int frames) {
        while (frames-- > 0) {
            Frame(step);
            // Ends the success animation at a random frame, on average after 20. The callback is
            // taken out before it is called, so it cannot run twice.
            if (auto panel = Find<AutoConnectView>(); panel && panel->afterSuccess && Any(20) == 0)
                std::exchange(panel->afterSuccess, {})();
        }
    }
    // Checks the condition before the first frame and once more at the end. A condition that
    // succeeds is therefore called twice in a row, which matters for those that count or open
    // something.
    bool WaitFor(double seconds, const std::function<bool()>& condition) {
        for (; !condition() && seconds > 0; seconds -= step)
            Pass(1);
        return condition();
    }
    std::string Story() const {
        std::string text;
        for (auto& line : story)
            text += line + "; ";
        return text;
    }

    HubSim::SimulatedHub& AnyHub() { return *std::next(hubs.begin(), Any(static_cast<int>(hubs.size())))->second; }
    std::shared_ptr<Voxa::IVoxaDevice> AnyDevice() {
        auto known = center->ConnectionHandler().GetAllKnownVoxaDevices();
        return known.empty() ? nullptr : known[static_cast<std::size_t>(Any(static_cast<int>(known.size())))];
    }
    // Counts each device that is not simply waiting to be connected, including those that are
    // still connecting or disconnecting.
    auto BusyNumbers() {
        return std::ranges::count_if(
            manager->Devices(), [](auto& device) { return device->State() != DeviceState::DisconnectedAdvertising; });
    }
    void SwitchBluetooth(bool on) {
        if (std::exchange(hasBluetooth, on) != on)
            radio->SwitchBluetooth(on);
    }
    void SwitchOn(HubSim::SimulatedHub& hub) {
        hub.PressButton(true);
        hub.PressButton(false);
    }

    std::vector<Deed> Fate() {
        return {
            {"a hub switches off", [this] { AnyHub().SwitchOff(); }},
            {"a hub is switched on", [this] { SwitchOn(AnyHub()); }},
            {"a link breaks", [this] { AnyHub().DropLink(); }},
            {"all links break",
             [this] {
                 for (auto& [id, hub] : hubs)
                     hub->DropLink();
             }},
            {"packets get lost", [this] { AnyHub().packetsToLose = Any(30); }},
            {"Bluetooth goes off or on", [this] { SwitchBluetooth(!hasBluetooth); }},
            {"the radio pauses", [this] { radio->SetScanning(false); }},
            {"access is taken or given", [this] { access.Allow(!access.isAllowed); }},
        };
    }
    std::vector<Deed> Hands() {
        return {
            {"a tap",
             [this] {
                 // A user can tap only what is on the screen, so the deed does nothing while the
                 // list is hidden.
                 if (auto device = AnyDevice(); device && overview->IsShowing())
                     overview->RequestConnectToDevice(device);
             }},
            {"a hub is told to go",
             [this] {
                 if (auto device = AnyDevice(); device && overview->IsShowing())
                     overview->RequestDisconnectFromDevice(device);
             }},
            {"the list opens", [this] { center->OpenDeviceOverview(); }},
            {"the list closes", [this] { overview->Deactivate(); }},
            {"auto-connect opens", [this] { center->OpenAutoConnect(); }},
            {"auto-connect closes",
             [this] {
                 if (auto panel = Find<AutoConnectView>())
                     panel->OnClosedClicked();
             }},
            {"all closes", [this] { center->Close(); }},
            {"the panels go with their scene",
             [this] {
                 // Relies on Destroy taking the panel out of the scene at once, or the loop would
                 // not end.
                 while (auto panel = world.Scene().FindChild("Panel"))
                     panel->Destroy();
             }},
            {"access is refused",
             [this] {
                 if (auto panel = Find<PrimingView>())
                     panel->CloseButtonClicked();
             }},
            {"access is granted",
             [this] {
                 if (auto panel = Find<PrimingView>())
                     panel->NextButtonClicked();
             }},
            {"auto-connect is switched",
             [this] {
                 auto configuration = center->Configuration();
                 configuration.ShouldAutoConnect = !configuration.ShouldAutoConnect;
                 center->SetConfiguration(configuration);
             }},
            {"firmware is released",
             [this] {
                 auto configuration = center->Configuration();
                 Voxa::VoxaRevision revision(9, 0, 0, ++releases);
                 configuration.FirmwareLibrary = {{DeviceType::Hub128, revision, HubSim::MakeTestImage(revision)}};
                 center->SetConfiguration(configuration);
             }},
            {"a start", [this] { center->Start(Perhaps()); }},
            {"scanning pauses", [this] { center->ConnectionHandler().StopScanning(); }},
            {"scanning goes on", [this] { center->ConnectionHandler().StartScanning(); }},
        };
    }
    // Undoes what Fate can do to hubs, Bluetooth and access. It leaves panels, settings and
    // scanning as they are, because the connection center has to cope with those itself.
    void BeKind() {
        SwitchBluetooth(true);
        if (!access.isAllowed)
            access.Allow(true);
        for (auto& [id, hub] : hubs) {
            hub->packetsToLose = 0;
            SwitchOn(*hub);
        }
    }
};

TEST_P(RandomStories, AlwaysLeaveAWayToTheNextHub) {
    Logger::LogManager::SetRootLevel(Logger::LogLevel::OFF);
    Surround({DeviceType::Hub64, DeviceType::Hub66, DeviceType::Hub128, DeviceType::Hub65});
    auto configuration = WithPanels();
    configuration.MaxDevices = maxDevices;
    configuration.ShouldAutoUpgradeFw = true;
    Open(configuration);
    auto deeds = Fate();
    for (auto& deed : Hands())
        deeds.push_back(deed);
    for (int count = 0; count < 250; ++count) {
        Live(deeds);
        // If a permission is missing, opening the list of hubs must show `PrimingView`, which asks for it.
        ASSERT_TRUE(access.isAllowed || WaitFor(200,
                                                [&] {
                                                    center->OpenDeviceOverview();
                                                    return Find<PrimingView>();
                                                }))
            << Story();
        BeKind();
        center->OpenDeviceOverview();
        // Waits until nothing has happened for three seconds, because a connected hub may get new firmware next.
        int calm = 0;
        ASSERT_TRUE(WaitFor(300, [&] {
            // A hub on its way in or out makes BusyNumbers differ from the connected ones and sets
            // the count back to 0. At 0.05 s a frame, 61 calm checks in a row are needed, since 60
            // give exactly 3.
            bool isCalm = manager->FlashState() == Voxa::DeviceFlashState::Idle &&
                          std::cmp_equal(BusyNumbers(), center->IsConnectedTo().size());
            calm = isCalm ? calm + 1 : 0;
            return calm * step > 3;
        })) << Story();
        ASSERT_TRUE(WaitFor(100, [&] { return manager->ScanState() == Voxa::DeviceManagerState::Scanning; }))
            << Story();
        // With both numbers taken no further hub could connect, so one has to go first.
        if (auto connected = center->IsConnectedTo(); connected.size() >= maxDevices)
            overview->RequestDisconnectFromDevice(connected[0]);
        std::shared_ptr<Voxa::IVoxaDevice> next;
        ASSERT_TRUE(WaitFor(40, [&] {
            auto inSight = manager->DevicesInState(DeviceState::DisconnectedAdvertising, true);
            // The manager may still list a hub that has just been switched off.
            std::erase_if(inSight, [&](auto& device) { return !hubs[device->DeviceID()]->IsOn(); });
            // The disconnect requested above takes some frames, and its number counts as busy
            // until then.
            if (inSight.empty() || BusyNumbers() >= maxDevices)
                return false;
            next = inSight[static_cast<std::size_t>(Any(static_cast<int>(inSight.size())))];
            return true;
        })) << Story();
        auto id = next->DeviceID();
        overview->RequestConnectToDevice(next);
        ASSERT_TRUE(WaitFor(60, [&] { return IsReady(id); })) << id << " after " << Story();
        ASSERT_TRUE(center->ConnectionHandler().GetDeviceAddressLookup().TryLookupDeviceAddress(*Device(id)))
            << Story();
        ASSERT_THAT(errors, testing::IsEmpty()) << Story();
        told.clear();
    }
}

// The own hub is the one that connected last. After a broken link the center must return to it,
// but after it was switched off, no neighbour may take its place, although BeKind has switched on
// the other three.
TEST_P(RandomStories, EndWithTheOwnHubAndNotWithTheNeighbours) {
    Logger::LogManager::SetRootLevel(Logger::LogLevel::OFF);
    Surround({DeviceType::Hub64, DeviceType::Hub66, DeviceType::Hub128, DeviceType::Hub65});
    Connection::ConnectionCenterConfiguration configuration;
    configuration.ShouldAutoConnect = true;
    Connection::ConnectionCenter unseen(*manager, access, configuration);
    auto isConnected = [&] { return !unseen.IsConnectedTo().empty(); };
    for (int count = 0; count < 100; ++count) {
        unseen.Start(false);
        Live(Fate());
        BeKind();
        Pass(60); // a hub needs some time to switch off
        // Begins the search anew, because a hub that was switched off during the story could keep
        // the others waiting.
        unseen.Start(false);
        ASSERT_TRUE(WaitFor(40, isConnected)) << Story();
        auto own = unseen.IsConnectedTo()[0]->DeviceID();
        hubs[own]->DropLink();
        ASSERT_TRUE(WaitFor(5, [&] { return !isConnected(); })) << Story();
        ASSERT_TRUE(WaitFor(40, isConnected)) << Story();
        ASSERT_EQ(unseen.IsConnectedTo()[0]->DeviceID(), own) << Story();
        hubs[own]->SwitchOff();
        ASSERT_TRUE(WaitFor(5, [&] { return !isConnected(); })) << Story();
        ASSERT_FALSE(WaitFor(20, isConnected)) << Story();
        ASSERT_THAT(errors, testing::IsEmpty()) << Story();
    }
}

// Seeds 0 to 3, which makes 1000 stories for the first test and 400 for the second.
INSTANTIATE_TEST_SUITE_P(, RandomStories, testing::Range(0u, 4u));

} // namespace
