/*
 * Runs twelve random games against simulated hubs and checks that each one ends in silence and
 * standstill. A game writes a random program to disk, opens it, and mixes starts with hub, panel
 * and flash actions for twenty steps. The helpers append what they do to `story`, which is printed
 * together with the program when a check fails. StillGoingOn() is used twice: during the game it
 * shows that something was really running, and after the stop it must return an empty text.
 */
#include "firmware/HubFirmware.h"
#include "qbe/panels/libraries/IconLibrary.h"
#include "qbe/panels/picker/BigLibView.h"
#include "tests/engine/RandomPlay.h"
#include "tests/hubsim/TurningMotors.h"
#include "tests/qbe/bridge/BridgeTest.h"
#include "tests/qbe/panels/recorder/SteadySound.h"

using namespace Programming;
using Voxa::DeviceState;
using Voxa::DeviceType;

namespace {

// A base class rather than a member of Play, because bases are constructed in the order they are
// listed. The firmware therefore exists before BridgeTest receives its address, and it is
// destroyed after BridgeTest.
struct WithFirmware {
    Firmware::HubFirmware firmware;
};

// Starts programs with motors and sounds at random, while hubs disconnect and panels open. After a stop, no motor may
// turn and no sound may play.
class Play : WithFirmware, public BridgeTest {
protected:
    RandomPlay random{20264};
    SteadySound microphone{clock};
    std::string program, story;

    // The four hubs created here are the reason why hub numbers in the random programs are drawn
    // from 0 to 3.
    Play() : BridgeTest({DeviceType::Hub64, DeviceType::Hub65, DeviceType::Hub32, DeviceType::Hub128}, &firmware) {}

    // Returns a number from 0 to limit - 1. The limit must not be 0, because the remainder would
    // then be undefined.
    std::size_t Below(std::size_t limit) { return random() % limit; }
    template <class List>
    auto& AnyOf(List& list) {
        // The list must have at least one element, since its size becomes the limit of Below().
        return list[Below(std::size(list))];
    }
    static Voxa::VoxaDeviceManager& Manager() { return *Voxa::VoxaDeviceManager::Instance(); }
    static auto ReadyHubs() { return Manager().DevicesInState(DeviceState::InterrogationFinished, false); }

    // Only hubs that advertise and have a known address are connected. Hubs in another state are
    // left alone, so this can be called at any time and repeated.
    void ConnectHubs() {
        for (auto& device : Manager().Devices())
            if (device->State() == DeviceState::DisconnectedAdvertising &&
                addresses->TryGetAddressForVoxaDevice(*device))
                Manager().ConnectToDevice(*device);
    }

    // Builds a random sequence of blocks as canvas text. LANE and PORT are placeholders that are
    // filled in after the blocks have been chosen. The main strips start at depth 0.
    std::string Lane(int depth) {
        static constexpr const char* blocks[]{"TachoMotorSpeedDuration(PORT, 50, 1)",
                                              "TachoMotorSpeedDegrees(PORT, -50, 200)",
                                              "TachoMotorSpeed(PORT, 80)",
                                              "MotorPower(PORT, 50)",
                                              "MotorBrake(PORT)",
                                              "PlaySound(3600)",
                                              "PlaySoundLooping(5200)",
                                              "PlaySoundNonBlockingEffectsChannel(1100, 1)",
                                              "PlayUserRecordedSound(-1, 1)",
                                              "SoundEffectsPitchChannel(0:MicrophoneLevel, 1)",
                                              "WaitForTime(0.2)",
                                              "InterruptOthers",
                                              "ForkJoin[LANE|LANE]",
                                              "CountLoop(3)[LANE]"};
        std::string text;
        // Chooses one to five blocks; the same block may occur more than once.
        for (auto count = 1 + Below(5); count > 0; --count)
            text += std::string(AnyOf(blocks)) + " ";
        // Each LANE gets its own nested sequence. Depths 0 and 1 recurse and depth 2 inserts
        // nothing, so "CountLoop(3)[LANE]" becomes "CountLoop(3)[]" there and the recursion ends.
        Replace(text, "LANE", [&] { return depth < 2 ? Lane(depth + 1) : ""; });
        // Each PORT gets its own hub and port number. Nested lanes come back with their ports
        // already filled in, so only the words of this level are left to replace.
        Replace(text, "PORT", [&] {
            return "0:VoxaDeviceAddressAndPortSelection(" + std::to_string(Below(4)) + ", " + std::to_string(Below(4)) +
                   ")";
        });
        return text;
    }
    // Calls `make` once for each occurrence, so that every place gets a different random text. The
    // search restarts at the beginning after each replacement, so the new text must not contain
    // the word, or the loop would not end. The search respects case: "PORT" does not match the
    // "Port" in VoxaDeviceAddressAndPortSelection.
    static void Replace(std::string& text, std::string_view word, const std::function<std::string()>& make) {
        for (auto at = text.find(word); at != std::string::npos; at = text.find(word))
            text.replace(at, word.size(), make());
    }
    std::shared_ptr<ProjectHandle> OpenNew() {
        // The program has three strips: one that loops forever, one that runs once, and one that
        // starts when a sensor value crosses a limit. The loop waits 0.1 in each round, even if
        // its random lane contains nothing that takes time.
        program = "Start LoopForever[WaitForTime(0.1) " + Lane(0) + "]; Start " + Lane(0) +
                  "; StartOnEdge(false:LessThanOperator(0:ColorSensor(2), 5)) " + Lane(0);
        auto info = bridge->ProjectHandler.CreateProject();
        // The random canvas is put into the project on disk before the bridge opens it, so the
        // program goes through the normal loading path.
        auto project = PersistenceManager::LoadProject(info.ProjectLocation, {});
        project.program->mainCanvas = CanvasText::Read(program);
        PersistenceManager::SaveProjectToDisk(project);
        return Open(info);
    }

    void ActOnHub() {
        auto& hub = *AnyOf(hubs);
        auto order = addresses->AllKnownDeviceIds();
        std::map<int, std::string> others;
        // Values 6 and 7 both reach the default case, so connecting is twice as likely as any
        // other action. This brings hubs back after they have been lost or switched off.
        switch (Below(8)) {
        case 0:
            story += "lost ";
            return hub.DropLink();
        case 1:
            story += "off ";
            return hub.SwitchOff();
        case 2:
            story += "on ";
            return hub.PressButton(true);
        case 3:
            story += "other-motor ";
            return hub.Attach(0, Below(2) ? Voxa::IOType::VQIOTypeMotorWithTacho : Voxa::IOType::VQIOTypeTrainMotor);
        case 4:
            story += "other-numbers ";
            std::ranges::shuffle(order, random);
            // The size is read before the insertion, so the shuffled ids get the keys 0, 1, 2 and
            // so on without gaps.
            for (auto& id : order)
                others.emplace(static_cast<int>(others.size()), id);
            return addresses->SetVoxaDeviceOrder(others);
        case 5:
            // Readings from 0 to 9 lie on both sides of the 5 that the third strip compares with
            // ColorSensor(2), so that strip can be triggered during a game.
            hubs[0]->At(2).SetReading(8, {double(Below(10)), 0, 0, 0});
            return;
        default:
            story += "connect ";
            ConnectHubs();
        }
    }
    void Flash() {
        auto& type = DeviceType::Hub128;
        // A flash that is still in progress is cancelled instead of starting a second one.
        // Otherwise the first ready hub of the type is flashed, and nothing happens if there is
        // none.
        if (Manager().FlashState() != Voxa::DeviceFlashState::Idle) {
            story += "cancel ";
            return Manager().StopFirmwareUpgradeProcess();
        }
        for (auto& device : ReadyHubs())
            if (device->Type() == type) {
                story += "flash ";
                return Manager().FlashFirmware(
                    device->DeviceID(), Voxa::FlashCompletionAction::AdvertiseAndAutoConnect,
                    {HubSim::MakeTestImage({2, 1, 0, 17}, 512), type.SystemType, type.SystemDeviceNumber});
            }
    }
    void UsePanels() {
        // Looked up on every call, because the dialog exists only if an earlier step has opened
        // it. Without it, the default case does nothing.
        auto dialog = world.Find<AudioRecordingDialog>();
        switch (Below(4)) {
        case 0:
            story += "picker ";
            BigLibView::Instance->Show(
                IconLibrary::Instance->IconBigLibrary(), {}, [](const std::string&) {}, {}, "");
            if (Below(2))
                InteractionLifespan::SetInteraction(nullptr);
            return;
        case 1:
            story += "recorder ";
            return bridge->AudioHandlingGateway.AudioRecorder().OpenAudioRecorder({});
        default:
            if (dialog) {
                story += "record-or-play ";
                auto buttons = {dialog->recordingButton, dialog->playButton, dialog->stopButton};
                (*(buttons.begin() + Below(3)))->Submit();
            }
        }
    }

    // Returns a description of the turning motors and playing sounds. An empty text means that
    // everything is at rest.
    std::string StillGoingOn() const {
        auto found = HubSim::TurningMotors(hubs);
        for (auto source : AudioPlaybackEngine::Instance->GetObject().FindAllInChildren<Engine::AudioSource>())
            if (source->IsPlaying())
                found += "a sound, ";
        return found;
    }
};

TEST_F(Play, EndsWithAStopWhateverGoesOnAroundIt) {
    Manager().Scan();
    // Counts the steps after which something was moving or sounding, out of 12 * 20 = 240.
    int busy = 0;
    for (int game = 0; game < 12; ++game) {
        story.clear();
        // Gives hubs that were lost in the previous game time to return. Connecting is tried at
        // frames 0, 50, 100 and 150, because a hub may begin to advertise only later.
        for (int frame = 0; frame < 200; ++frame) {
            if (frame % 50 == 0)
                ConnectHubs();
            Frame();
        }
        auto handle = OpenNew();
        ASSERT_TRUE(handle) << program;
        SCOPED_TRACE(program);
        bridge->ContinueExecutionOnDeviceOrServiceDisconnect = Below(2);
        for (int step = 0; step < 20; ++step) {
            // Out of ten values, four start the program, three act on a hub, two use a panel and
            // one flashes.
            if (auto kind = Below(10); kind < 4)
                handle->StartExecution();
            else if (kind < 7)
                ActOnHub();
            else if (kind < 9)
                UsePanels();
            else
                Flash();
            // May be zero frames, so that two actions can also follow each other with nothing
            // processed in between.
            Frames(static_cast<int>(Below(20)));
            busy += !StillGoingOn().empty();
        }
        // Losing the focus must stop everything just as an explicit stop does.
        if (Below(2))
            handle->StopExecution();
        else
            world.NotifyFocus(false);
        // The recorder can play sounds independently of the program, so it is closed before the
        // check for silence.
        bridge->AudioHandlingGateway.AudioRecorder().CloseAudioRecorder(false, true);
        // The stop needs some frames to reach the hubs and the audio sources.
        Frames(60);
        ASSERT_EQ(StillGoingOn(), "") << story;
        Close();
        ASSERT_EQ(microphone.frequency, 0) << story;
        ASSERT_THAT(errors, testing::IsEmpty()) << story;
    }
    // More than a quarter of the steps must have been busy. Otherwise the checks for rest could
    // pass merely because the programs never did anything.
    EXPECT_GT(busy, 60);
}

} // namespace
