/*
 * Drives the developer panel as a user would, with touches and button presses, against a simulated
 * screen, clock, web and set of hubs. The fixture fills a folder with a firmware image and points
 * global services at its own members; Open then writes the mode, builds the managers and picks up
 * the panel from its static instance. Tests that need hubs call Start and set the DeviceManager
 * before Open. Results are read from the messages, the recorded web requests, the labels of the
 * panel and the hubs themselves. The destructor puts neutral values back for the services the
 * constructor replaced.
 */
#include "engine/services/Preferences.h"
#include "engine/services/Screen.h"
#include "engine/services/Web.h"
#include "engine/ui/Pointers.h"
#include "foundation/logging/Log.h"
#include "qbe/canvas/BackgroundHandler.h"
#include "qbe/execution/scheduling/Execution.h"
#include "qbe/hardware/DeviceConnection.h"
#include "qbe/hardware/firmware/DeviceFirmwareManager.h"
#include "qbe/panels/developer/DevelopmentSettings.h"
#include "qbe/panels/developer/FrameCounter.h"
#include "qbe/persistence/ProjectLinks.h"
#include "tests/engine/FixedWidthShaper.h"
#include "tests/engine/PackagedPictures.h"
#include "tests/firmware/Flashing.h"

using namespace Programming;
using testing::HasSubstr;

namespace {

// Holds every request back instead of answering it. A test can count the requests and decides when
// an answer arrives by calling the stored callback.
struct FakeWeb : Engine::Web {
    std::vector<std::pair<std::string, OnAnswer>> requests;
    void Get(const std::string& url, OnAnswer onAnswer) override { requests.emplace_back(url, std::move(onAnswer)); }
};

class DeveloperToolsTest : public Flashing {
protected:
    FixedWidthShaper shaper;
    PackagedPictures pictures;
    Engine::Pointers pointers{loop};
    Engine::Preferences preferences;
    FakeWeb web;
    std::vector<std::string> messages;
    // Filled by Open. TearDown uses it without a check, so each test of this fixture has to call
    // Open.
    Engine::Ref<Common::AppManagers> managers;
    Engine::Ref<DevelopmentSettings> settings;

    DeveloperToolsTest() {
        Engine::Screen::Current() = {.size = {1280, 800}, .Changed = {}};
        Engine::Preferences::SetCurrent(&preferences);
        Engine::Web::SetCurrent(&web);
        // The callback captures this, so the destructor must replace it before the fixture is
        // gone.
        ProjectLinks::Current().SendMessageToClient = [this](auto, auto& text) { messages.push_back(text); };
        auto image = HubSim::MakeTestImage(newRevision);
        std::filesystem::create_directories(folder / "QBE/Firmware");
        std::filesystem::create_directories(folder / "data");
        std::filesystem::create_directory_symlink(ASSETS "/ui", folder / "ui");
        // The version is part of the file name: hub_2_1_00_0017 appears on the panel as
        // 2.1.00.0017.
        Engine::ReplaceFile(folder / "QBE/Firmware/hub_2_1_00_0017", std::string(image.begin(), image.end()));
    }
    ~DeveloperToolsTest() override {
        Engine::SetDebugBuild(false);
        DeviceConnection::Current() = {};
        ProjectLinks::Current().SendMessageToClient = [](auto, auto&) {};
        Engine::Web::SetCurrent(nullptr);
        Engine::Preferences::SetCurrent(nullptr);
        Engine::Screen::Current() = {};
    }
    void TearDown() override {
        managers->Dispose();
        Flashing::TearDown();
    }

    // Starts the tools in the given mode. The config file and the storage are put in place first,
    // so that they are there when the managers are initialized. Before a second call, the old
    // managers must be disposed of and their scenes closed.
    void Open(const std::string& mode) {
        Engine::ReplaceFile(folder / "FeatureManagerConfig", "{\"defaultActiveMode\": \"" + mode + "\"}");
        Engine::Storage::SetCurrent(
            {std::make_shared<Engine::FolderPackage>(folder), folder / "data", folder / "cache"});
        auto& mat = NewObject("Background");
        mat.Add<Engine::Canvas>();
        mat.Add<BackgroundHandler>().BackgroundImage = mat.Add<Engine::Image>();
        Common::ManagerFactories factories;
        factories.Add<FeatureManager>();
        factories.Add<FirmwareDownloader>();
        factories.Add<DeviceFirmwareManager>();
        AddDeveloperTools(factories);
        managers = NewObject("Managers").Add<Common::AppManagers>();
        managers->Initialize({}, factories);
        settings = DevelopmentSettings::Instance;
        settings->SetDevSettingsState();
        Frame();
    }
    // Touches the button at the left edge of the screen.
    void Touch(Engine::DeviceInput::Phase phase) {
        Engine::DeviceInput::Current().Touch(0, phase, {40, 400});
        Frame();
    }
    bool IsOpen() const { return settings->canvas->IsEnabled(); }
};

// A default frame lasts 0.02 seconds, so the first hold takes about one second and the second, of
// 101 frames, just over two. Daily opens on the short hold, Demo needs the long one, and Release
// opens on neither.
TEST_F(DeveloperToolsTest, TheModeDecidesHowThePanelOpens) {
    using enum Engine::DeviceInput::Phase;
    struct Case {
        const char* mode;
        bool opensAtOnce, opensLater;
    };
    for (auto [mode, opensAtOnce, opensLater] :
         {Case{"Daily", true, true}, Case{"Demo", false, true}, Case{"Release", false, false}}) {
        SCOPED_TRACE(mode);
        Open(mode);
        EXPECT_FALSE(IsOpen());
        Touch(Down);
        Frames(50);
        Touch(Up);
        EXPECT_EQ(IsOpen(), opensAtOnce);
        // Time that passes without a finger on the button must change nothing: it neither opens
        // the panel nor closes it.
        Frames(100);
        EXPECT_EQ(IsOpen(), opensAtOnce);
        if (!opensAtOnce) {
            Touch(Down);
            Frames(101);
            Touch(Up);
            EXPECT_EQ(IsOpen(), opensLater);
        }
        // The next Open builds a new set of managers and objects, so the present ones have to go
        // first.
        managers->Dispose();
        world.CloseScenes();
    }
    // TearDown disposes of the managers once more and needs a live set for that.
    Open("Daily");
}

TEST_F(DeveloperToolsTest, SwitchesWhatTheyName) {
    Open("Daily");
    settings->ToggleDevSettings();
    // Rows are indexed by the numeric value of the feature, and the name check guards that link.
    // The row is looked up anew on each call, so the result also holds after the panel was closed
    // and opened again.
    auto toggle = [&](Feature feature) {
        auto& row = settings->features->Child(static_cast<std::size_t>(feature));
        EXPECT_EQ(row.Name(), ToText(feature));
        return row.FindInChildren<Engine::Toggle>();
    };
    auto counter = world.Find<FrameCounter>();
    ASSERT_TRUE(counter);
    toggle(Feature::FrameCounter)->Submit();
    EXPECT_FALSE(counter->IsRunning());
    // The counter follows the feature, not the toggle, so enabling the feature in code restarts
    // it. The panel is then closed and reopened before its toggle is expected to show the new
    // state.
    FeatureManager::Instance->Enable(Feature::FrameCounter, Mode::Daily);
    EXPECT_TRUE(counter->IsRunning());
    settings->ToggleDevSettings();
    settings->ToggleDevSettings();
    EXPECT_TRUE(toggle(Feature::FrameCounter)->IsOn());

    // Kept because the second press must bring back the former level, whatever it was.
    auto level = Logger::LogManager::RootLevel();
    settings->ToggleVerbose->Submit();
    EXPECT_EQ(Logger::LogManager::RootLevel(), Logger::LogLevel::VERBOSE);
    settings->ToggleVerbose->Submit();
    EXPECT_EQ(Logger::LogManager::RootLevel(), level);
    settings->ToggleCanvasBackground->Submit();
    EXPECT_FALSE(world.Find<BackgroundHandler>()->EnableBackground());

    // A plain number is applied, text that is no number throws, and 0 gives 60. For the time
    // scale, 50% becomes 0.5.
    Engine::Text target("30");
    DevelopmentSettings::SetTargetFrameRate(target);
    EXPECT_EQ(Engine::Screen::Current().FrameRate(), 30);
    target.SetText("fast");
    EXPECT_ANY_THROW(DevelopmentSettings::SetTargetFrameRate(target));
    target.SetText("0");
    DevelopmentSettings::SetTargetFrameRate(target);
    EXPECT_EQ(Engine::Screen::Current().FrameRate(), 60);
    target.SetText("50%");
    DevelopmentSettings::SetTimeScale(target);
    EXPECT_EQ(clock.TimeScale(), 0.5f);
}

TEST_F(DeveloperToolsTest, TheFirstReadyHubIsFlashedOnce) {
    Start({"hub a", "hub b"}, DeviceType::Hub64);
    DeviceConnection::Current().DeviceManager = *manager;
    Open("Daily");
    settings->ToggleDevSettings();
    EXPECT_EQ(settings->firmwareText->GetText(), "2.1.00.0017");
    settings->selectedButton->Submit();
    EXPECT_THAT(messages, ElementsAre("Cannot flash firmware - no device connected"));

    Connect("hub a");
    Connect("hub b");
    // The manager's own order decides which hub is first, and it need not be the order of
    // connecting, so the test asks for it.
    auto first = manager->DevicesInState(DeviceState::InterrogationFinished, false).front()->DeviceID();
    // The comparison serves as an index: false is 0, hub a, and true is 1, hub b. The opposite
    // comparison at the end of the test picks the other hub.
    auto& flashed = *hubs[first == "hub b"];
    auto before = *flashed.Flash().Firmware();
    std::string shown;
    settings->selectedButton->Submit();
    ASSERT_TRUE(Wait(200, [&] {
        // Further presses must not interrupt the update.
        settings->selectedButton->Submit();
        auto& text = settings->updateFirmwareProgressText->GetText();
        // Adds each new text once, with a space before it. The space at the end of the expected
        // "ConnectingToBootLoader 0% " thus proves that another text came after it.
        if (!shown.ends_with(text))
            shown += " " + text;
        // There may be no firmware to read during the update, so its presence is tested before its
        // value.
        return flashed.Flash().Firmware() && *flashed.Flash().Firmware() == newRevision;
    }));
    EXPECT_THAT(shown, HasSubstr(" ConnectingToBootLoader 0% "));
    EXPECT_THAT(shown, Not(HasSubstr("Failed")));
    EXPECT_EQ(*hubs[first == "hub a"]->Flash().Firmware(), before);
}

TEST_F(DeveloperToolsTest, AHubOfAnotherKindKeepsRunning) {
    Start({"hub"}, DeviceType::Hub66);
    DeviceConnection::Current().DeviceManager = *manager;
    Open("Daily");
    settings->ToggleDevSettings();
    Connect("hub");
    settings->selectedButton->Submit();
    EXPECT_THAT(messages, ElementsAre("Cannot flash firmware - it is for another kind of hub"));
    // Wait returns false if the time runs out before the condition holds. False here means that
    // the hub was never seen outside its finished state.
    EXPECT_FALSE(Wait(20, [&] { return Device("hub")->State() != DeviceState::InterrogationFinished; }));
}

TEST_F(DeveloperToolsTest, DeveloperFirmwareComesFromTheAddressThatWasSet) {
    Start({"hub"}, DeviceType::Hub64);
    DeviceConnection::Current().DeviceManager = *manager;
    Open("Daily");
    Connect("hub");
    settings->stableButton->Submit();
    EXPECT_THAT(messages, ElementsAre(StartsWith("There is no address for developer firmware")));
    preferences.SetText("DeveloperFirmwareEndpoint", "https://example.com/");
    // The request ends in this time, counted in units of 100 nanoseconds since the start of year
    // 1: 739,681 days times 864,000,000,000 is 639084384000000000.
    clock.SetUtc(std::chrono::sys_days(std::chrono::year(2026) / 3 / 7));
    settings->stableButton->Submit();
    // The first request is still unanswered, so this press must not send another.
    settings->latestButton->Submit();
    ASSERT_EQ(web.requests.size(), 1u);
    EXPECT_EQ(web.requests[0].first, "https://example.com/tarvo_0_0_00_VPCstable?p=639084384000000000");

    // The answer has to be large enough for the transfer to be still running, past 10 percent,
    // when the link drops.
    web.requests[0].second({.content = std::vector<std::uint8_t>(100'000)});
    ASSERT_TRUE(Wait(60, [&] { return percent > 10; }));
    hubs[0]->DropLink();
    ASSERT_TRUE(Wait(60, [&] { return manager->FlashState() == DeviceFlashState::Idle; }));
    Frames(3);
    EXPECT_EQ(settings->updateFirmwareProgressText->GetText(), "Failed: Device was disconnected while flashing.");
}

TEST_F(DeveloperToolsTest, FramesAreMeasured) {
    Open("Daily");
    auto& counter = *world.Find<FrameCounter>();
    auto shown = [&] {
        Frames(2, 0.3); // the text is not updated in every frame
        return counter.values->GetText();
    };
    // Ten frames are only 0.2 seconds, and the rate still reads 0. With 40 more, a full second has
    // passed and it reads 50.
    Frames(10);
    EXPECT_THAT(counter.values->GetText(), StartsWith("0\n"));
    Frames(40);
    EXPECT_THAT(counter.values->GetText(), StartsWith("50\n0.0200\n"));
    // A single frame of two seconds shows up as 2.0000. After 260 normal frames, or 5.2 seconds,
    // it no longer counts.
    Frame(2);
    EXPECT_THAT(shown(), HasSubstr("\n2.0000\n"));
    Frames(260);
    EXPECT_THAT(counter.values->GetText(), StartsWith("50\n0.0200\n"));
    // Ten steps per frame of 0.02 seconds make 500 a second, which the display gives as 499.999.
    for (int i = 0; i < 60; ++i) {
        Execution::StepCount += 10;
        Frame();
    }
    EXPECT_THAT(counter.values->GetText(), HasSubstr("\n499.999 ins/s"));
    FrameCounter::PrintMe.push_back([] { return "a note"; });
    shown();
    EXPECT_EQ(counter.printed->GetText(), "a note\n");
    // The list is static and would otherwise carry the note into later tests.
    FrameCounter::PrintMe.clear();
}

} // namespace
