/*
 * Drives the sound recorder's dialog by simulated touches, frame by frame, while a fake microphone
 * hears a constant level. The fixture sets up the screen and the managers, collects the dialog's
 * events as words in one string, and remembers where the buttons lie. A test presses buttons, lets
 * frames pass, and then compares these words, the microphone's frequency and the recording. The
 * recording is described as a short text, either from the bank in memory or from a fresh bank that
 * reads the same folder, which shows whether a change has been saved. The waveform test at the end
 * needs no fixture and reads single columns of the drawn picture.
 */
#include "qbe/panels/recorder/AudioRecorder.h"
#include "blebridge/permissions/PermissionsBridge.h"
#include "qbe/files/ProjectFolder.h"
#include "qbe/sound/MicrophoneManager.h"
#include "tests/engine/FakeAndroid.h"
#include "tests/engine/PackagedPictures.h"
#include "tests/engine/TemporaryFolder.h"
#include "tests/engine/ui/TouchStage.h"
#include "tests/qbe/panels/recorder/SteadySound.h"

#include <gmock/gmock.h>

#include <random>

using namespace Programming;

namespace {

class RecorderTest : public TouchStage {
protected:
    PackagedPictures pictures;
    FakeAndroid android;
    const TemporaryFolder folder;
    // It makes itself the current microphone when it is constructed, so it is in place before the
    // constructor's body initializes the managers.
    SteadySound microphone{clock};
    // Members are initialized in the order of their declaration, and OpenBank() uses `folder`,
    // which must therefore stand above this line.
    std::shared_ptr<ProjectAudioBank> bank = OpenBank();
    Engine::Object& managers = NewObject("Managers");
    AudioRecorder* recorder = nullptr;
    // Filled when the dialog opens. Before that, PlaceOf() finds no button and throws.
    AudioRecorder::ButtonAreas buttons;
    std::string told;

    explicit RecorderTest(bool asksForTheMicrophone = false) {
        // The runtime is set before the managers and the recorder are created, so they meet it
        // from their first call on.
        if (asksForTheMicrophone)
            UseAndroid();
        // PlaceOf() and KnobAt() calculate with this size. Whoever changes it must change them
        // too.
        Engine::Screen::Current().size = {1280, 800};
        Engine::Screen::Current().Changed();
        managers.Add<AudioPlaybackEngine>().Initialize(nullptr);
        managers.Add<MicrophoneManager>().Initialize(nullptr);
        recorder = &AudioRecorder::Create(managers).Get<AudioRecorder>();
        recorder->Initialize(nullptr);
        recorder->OnAudioRecordingDialogOpened.Add([this](auto& areas) { buttons = areas; });
        recorder->OnAudioRecordingDialogStartsRecording.Add([this] { told += "starts "; });
        // "stopped " means that the event reported the user as the cause, "stops " that it did
        // not. The tests tell a pressed button from the time limit by this.
        recorder->OnAudioRecordingDialogStopsRecording.Add(
            [this](bool byUser) { told += byUser ? "stopped " : "stops "; });
        recorder->OnAudioRecordingDialogClosed.Add([this] { told += "closed "; });
    }
    // The runtime and the screen are global and outlive the fixture. Without this, the next test
    // would find a pointer to a destroyed FakeAndroid and this test's screen size.
    ~RecorderTest() override {
        Engine::IAndroidRuntime::SetCurrent(nullptr);
        Engine::Screen::Current() = {};
    }
    void TearDown() override {
        recorder->TearDown();
        MicrophoneManager::Instance->TearDown();
        TouchStage::TearDown();
    }

    void UseAndroid() {
        // Each constant gets its own name as its value, so a recorded call shows readable names,
        // which FirstRecording searches for.
        for (auto name : {"Manifest$permission.ACCESS_COARSE_LOCATION", "Manifest$permission.READ_EXTERNAL_STORAGE",
                          "Manifest$permission.WRITE_EXTERNAL_STORAGE", "Manifest$permission.RECORD_AUDIO",
                          "BluetoothAdapter.ACTION_REQUEST_ENABLE", "Settings.ACTION_LOCATION_SOURCE_SETTINGS",
                          "Settings.ACTION_BLUETOOTH_SETTINGS"})
            android.values[name] = std::string(name);
        android.values["Build$VERSION.SDK_INT"] = 28;
        Engine::IAndroidRuntime::SetCurrent(&android);
    }
    // Each call makes a new bank over the same folder. It shares nothing in memory with `bank`, so
    // it knows only what has been written to the disk.
    std::shared_ptr<ProjectAudioBank> OpenBank() const {
        return std::make_shared<ProjectAudioBank>(std::make_shared<ProjectFolder>(folder, SaveStrategy::NormalSave));
    }
    void Open(AudioRecordingDialog::ClosedAction onClosed = {}) {
        recorder->OpenAudioRecorder({.audioBank = bank, .onDialogClosed = std::move(onClosed)});
        Frames(3);
    }
    // Empties the string as well, so each call returns only what has happened since the last one.
    std::string Told() { return std::exchange(told, ""); }

    Vector2 PlaceOf(const std::string& button) const {
        auto area = buttons.at(button);
        // The areas count y from the top, touches count it from the bottom. A button with y = 100
        // and a height of 40 is touched at 800 - 100 - 20 = 680.
        return {area.x + area.width / 2, 800 - area.y - area.height / 2};
    }
    void Press(const std::string& button) { Tap(PlaceOf(button)); }
    // Returns where on the screen the user can touch the knob of a trim handle. `seconds` is the time to which the
    // handle is set.
    static Vector2 KnobAt(float seconds) { return {210 + 117 + 626 * seconds / 6, 800 - 162 - 44 - 204 - 24}; }
    // The start decides which handle is taken, so `from` must be near the present time of that
    // handle. The stop halfway makes the drag consist of more than one move.
    void Trim(float from, float to) {
        Down(KnobAt(from));
        Move(KnobAt((from + to) / 2));
        Move(KnobAt(to));
        Up(KnobAt(to));
    }
    // A frame lasts 0.02 seconds, so 2.5 seconds are 125 frames. Rounding keeps a quotient
    // slightly below a whole number from losing a frame.
    void Wait(double seconds) { Frames(static_cast<int>(std::lround(seconds / 0.02))); }

    // Starts a recording, and waits for this time after it has really begun.
    void Record(double seconds) {
        Press("Record");
        // Gives up after 30 frames, which is 0.6 seconds, so a recording that does not begin fails
        // the test instead of blocking it. `told` must not end with an old "starts " here, or the
        // loop would not wait at all.
        for (int frame = 0; frame < 30 && !told.ends_with("starts "); ++frame)
            Frame();
        Wait(seconds);
    }

    // Describes the recording: which part is played, in tenths of a second, its loudness, and its voice filter.
    static std::string Describe(CustomAudioBank& sounds) {
        // The recorder's sound is looked up under -1. A sound played from 0.5 to 2 seconds with a
        // peak of 0.5 and no filter becomes "5-20 at 5 own".
        auto recording = sounds.GetAudioInfo(-1);
        if (!recording)
            return "nothing";
        auto tenths = [](float seconds) { return std::to_string(std::lround(seconds * 10)); };
        return tenths(recording->ClipBeginTime) + "-" + tenths(recording->ClipEndTime) + " at " +
               tenths(*std::ranges::max_element(recording->Samples)) + " " + recording->FilterName.value_or("own");
    }
    std::string Stored() const { return Describe(*OpenBank()); }
};

TEST_F(RecorderTest, ASoundIsRecordedTrimmedAndHeardWithAnotherVoice) {
    Open();
    // There is nothing to play or stop yet, and neither press may leave a trace in the events
    // checked below.
    Press("Play");
    Press("Stop");
    Press("Record");
    Wait(2.5);
    EXPECT_EQ(microphone.frequency, MicrophoneModel::DesiredFrequency);
    Press("Record");
    // While a recording runs, the dialog must stay open: "closed " is missing from the events
    // below.
    Press("Close");
    Press("Stop");
    EXPECT_EQ(Told(), "starts stopped ");
    EXPECT_EQ(microphone.frequency, 0);
    // The wait took 2.5 seconds. The rest of the 2.6 comes from the frames that pass during the
    // presses.
    EXPECT_EQ(Stored(), "0-26 at 5 own");

    Wait(0.4);
    Trim(2.6f, 2);
    Trim(0, 1);
    EXPECT_EQ(Describe(*bank), "10-20 at 5 own");
    // The right handle stands at 2. The left one is dragged beyond it but stops there, which
    // leaves an empty part.
    Trim(1, 5);
    EXPECT_EQ(Describe(*bank), "20-20 at 5 own");
    // If the two handles have met, the user can still drag the left one at its left side, and the right one at its
    // right.
    Trim(1.9f, 0.4f);
    // The finger took the handle 0.1 seconds to the left of its time, and this distance is kept
    // during the drag: 0.4 + 0.1 gives 0.5.
    EXPECT_EQ(Describe(*bank), "5-20 at 5 own");
    // Trimming has changed only the bank in memory so far. The disk still has the whole recording.
    EXPECT_EQ(Stored(), "0-26 at 5 own");

    Press("Play");
    Press("Record");
    Press("SlowMo");
    Wait(1.4);
    // Neither the trim nor the voice has been written 1.4 seconds after the choice. Two seconds
    // later, both are on the disk together.
    EXPECT_EQ(Stored(), "0-26 at 5 own");
    Wait(2);
    EXPECT_EQ(Stored(), "5-20 at 5 SlowMo");
    Press("Monster");
    EXPECT_EQ(Stored(), "5-20 at 5 Monster");
    // A second press on the chosen voice takes it away again.
    Press("Monster");
    EXPECT_EQ(Stored(), "5-20 at 5 own");

    // A new recording must be played as a whole, even if the last one was trimmed.
    microphone.level = 0.7f;
    Press("Chipmunk");
    Press("Record");
    // Longer than the limit of six seconds, so the recording ends by itself: "stops ", not
    // "stopped ". The voice chosen before it stays.
    Wait(7);
    EXPECT_EQ(Told(), "starts stops ");
    EXPECT_EQ(Stored(), "0-60 at 7 Chipmunk");
    Press("Close");
    Frames(2);
    EXPECT_EQ(Told(), "closed ");
    EXPECT_TRUE(pointers.IsMultiTouch());
    EXPECT_FALSE(world.Find<AudioRecordingDialog>());
}

TEST_F(RecorderTest, WithoutAMicrophoneNothingChanges) {
    Open();
    Press("Record");
    Wait(1);
    Press("Stop");
    Wait(0.4);
    Trim(1, 0.5f);
    Press("Monster");
    EXPECT_EQ(Stored(), "0-5 at 5 Monster");

    microphone.isPresent = false;
    // Begins as true, so the test also fails if the callback is never called.
    bool somethingRecorded = true;
    Open([&](bool recorded, bool) { somethingRecorded = recorded; });
    Press("Record");
    Wait(7);
    // The recording attempt brought no sound. The caller must hear that nothing was recorded, and
    // the older recording must survive on the disk.
    recorder->CloseAudioRecorder(false, false);
    Frames(2);
    EXPECT_FALSE(somethingRecorded);
    EXPECT_EQ(Stored(), "0-5 at 5 Monster");
}

TEST_F(RecorderTest, BeginsWhenTheMicrophoneHears) {
    auto loudest = [&] {
        auto& samples = bank->GetAudioInfo(-1)->Samples;
        // Counts the samples that have exactly the microphone's level, so silence put in for the
        // deaf time would not count.
        return std::ranges::count(samples, microphone.level);
    };
    Open();
    // After 0.6 seconds the microphone is still deaf, so the start must not be told yet. The next
    // 6.5 seconds cover the remaining 0.2 and the full six of the recording.
    microphone.deafFor = 0.8;
    Press("Record");
    Wait(0.6);
    EXPECT_EQ(Told(), "");
    Wait(6.5);
    EXPECT_EQ(Told(), "starts stops ");
    // Nearly the whole six seconds must be sound. The tolerance is 0.05 seconds.
    EXPECT_GE(loudest(), 5.95 * MicrophoneModel::DesiredFrequency);

    // The microphone is deaf again for 0.8 seconds, so the dialog is closed before this recording
    // has begun. It must be switched off even then.
    Press("Record");
    recorder->CloseAudioRecorder(false, true);
    Frames(2);
    EXPECT_EQ(microphone.frequency, 0);
}

// The record button must work in the same frame in which the dialog opens. After a slow frame, the tap that opens the
// dialog and the tap on the button can arrive together.
TEST_F(RecorderTest, CanBeTouchedAsSoonAsItIsThere) {
    recorder->OpenAudioRecorder({bank});
    // Press() would let frames pass first, so the button is submitted directly.
    world.Find<AudioRecordingDialog>()->recordingButton->Submit();
    Wait(1);
    EXPECT_EQ(Told(), "starts ");
    recorder->CloseAudioRecorder(false, false);
    Frames(2);
    EXPECT_EQ(microphone.frequency, 0);
}

TEST_F(RecorderTest, WhateverEndsItKeepsWhatWasRecorded) {
    // The first two ends close the dialog, and the caller is told about it. The last two only stop
    // the recording, and the caller's `answer` stays empty at that moment. The sound must be saved
    // in all four cases.
    struct {
        const char* how;
        std::function<void()> end;
        std::string told;
    } cases[]{
        {"another one is opened", [this] { recorder->OpenAudioRecorder({bank}); }, "starts stopped closed "},
        {"the project closes", [this] { recorder->CloseAudioRecorder(false, true); }, "starts stopped closed "},
        {"the app goes", [this] { world.NotifyPause(true); }, "starts stopped "},
        {"its object goes", [] { Engine::World::Current().Find<AudioRecordingDialog>()->GetObject().Destroy(); },
         "starts stopped "},
    };
    for (auto& [how, end, expected] : cases) {
        SCOPED_TRACE(how);
        std::string answer;
        // The callback notes its answer before it throws, so the test sees both that it was called
        // and that its failure prevents neither saving nor closing.
        Open([&](bool recorded, bool isForced) -> void {
            answer = std::string(recorded ? "recorded" : "") + (isForced ? " forced" : "");
            throw std::runtime_error("a caller that fails");
        });
        // Each round has its own loudness, from 0.6 up to 0.9, so a recording left over from the
        // round before cannot pass for the new one.
        microphone.level += 0.1f;
        Record(1);
        end();
        Frames(2);
        EXPECT_EQ(Told(), expected);
        EXPECT_EQ(answer, expected.ends_with("closed ") ? "recorded forced" : "");
        EXPECT_EQ(microphone.frequency, 0);
        EXPECT_EQ(Stored(), "0-10 at " + std::to_string(std::lround(microphone.level * 10)) + " own");
        world.NotifyPause(false);
        // Closes whatever dialog is still there. Its callback refers to this round's `answer`, so
        // it must not be left open when the round ends.
        recorder->CloseAudioRecorder(true, true);
        Frames(2);
        EXPECT_TRUE(pointers.IsMultiTouch());
        // Drops the events of this closing. Otherwise they would appear among those of the next
        // round.
        Told();
    }
    EXPECT_THAT(std::exchange(errors, {}), testing::Each("std::runtime_error: a caller that fails"));
}

TEST_F(RecorderTest, IsThereButUnseenWhileAnIconIsChosen) {
    AudioRecorder::IconRequest picker;
    // Only keeps the request. The test then plays the picker's part and calls the callbacks
    // itself, at the moments it chooses.
    recorder->ShowIconPicker = [&](auto request) { picker = std::move(request); };
    std::string icon;
    recorder->OpenAudioRecorder({bank, {}, [&](auto& path) { icon = path; }, "/Toys/Ball"});
    Frames(3);
    Press("ChangeIcon");
    EXPECT_EQ(picker.currentSelection, "/Toys/Ball");
    // From here on the picker covers the dialog, and the press on the record button must have no
    // effect until the picker starts to close.
    picker.onInitialAnimationDone();
    Press("Record");
    EXPECT_EQ(Told(), "");
    picker.onConfirm("/Toys/Car");
    picker.onStartingToClose();
    EXPECT_EQ(icon, "/Toys/Car");
    Record(0);
    EXPECT_EQ(Told(), "starts ");
    recorder->CloseAudioRecorder(false, true);
    // The dialog has been closed, so a late answer of the picker must not reach the caller: the
    // icon stays "/Toys/Car".
    picker.onConfirm("/Toys/Dog");
    picker.onStartingToClose();
    EXPECT_EQ(icon, "/Toys/Car");
}

// Runs the recorder on the fake Android, where the microphone needs the user's permission.
// Answer() reports the decision as the bridge would, so a test decides when it arrives.
struct FirstRecording : RecorderTest {
    FirstRecording() : RecorderTest(true) {}
    static void Answer(bool isAllowed) {
        Ble::PermissionsBridge::Instance().OnPermissionChanged(Ble::PermissionType::Microphone, isAllowed);
    }
};

TEST_F(FirstRecording, CountsItsSecondsFromTheUsersAnswerOn) {
    Open();
    auto questions = [&] {
        return std::ranges::count(android.calls, "PermissionsFragment.instance.requestPermission([" +
                                                     std::string("Manifest$permission.RECORD_AUDIO])"));
    };
    Press("Record");
    // Longer than a whole recording may last. If the seconds counted from the press on, the
    // recording would be over before the answer.
    Wait(9);
    EXPECT_EQ(Told(), "");
    Answer(true);
    // 5.8 seconds after the answer it still runs, and after 6.2 it has stopped, so the limit of
    // six is measured from the answer.
    Wait(5.8);
    EXPECT_EQ(Told(), "starts ");
    Wait(0.4);
    EXPECT_EQ(Told(), "stops ");
    EXPECT_EQ(Stored(), "0-60 at 5 own");
    EXPECT_EQ(questions(), 1);
}

TEST_F(FirstRecording, AsksAgainAfterARefusal) {
    Open();
    Press("Record");
    Answer(false);
    Wait(1);
    EXPECT_EQ(Told(), "");
    // A refusal must not leave the recorder waiting: the next press begins a new attempt, which
    // this time is allowed.
    Press("Record");
    Answer(true);
    Wait(1);
    Press("Stop");
    EXPECT_EQ(Stored(), "0-10 at 5 own");
}

// Uses the recorder at random, while callbacks throw. Each time that the project closes, the microphone must be
// switched off, and the recording must be saved.
TEST_F(RecorderTest, ThousandsOfTouchesLeaveTheRecordingAsItWasLastHeard) {
    // The fixed seed gives the same touches in each run, so the step printed by a failing
    // assertion can be reached again.
    std::mt19937 random(20263);
    auto below = [&](int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); };
    auto anywhere = [&] { return Vector2{static_cast<float>(below(1280)), static_cast<float>(below(800))}; };
    Open();
    Frames(2);
    std::vector<std::string> names;
    for (auto& [name, area] : buttons)
        names.push_back(name);
    std::string level;
    double began = 0;
    recorder->OnAudioRecordingDialogStartsRecording.Add([&] { began = clock.Time(); });
    // Notes the loudness that the stored recording must have from now on. Recordings without a
    // microphone or without any duration are left out, since they bring no new sound. This happens
    // before the throw, so a failing listener does not spoil the expectation.
    recorder->OnAudioRecordingDialogStopsRecording.Add([&](bool) {
        if (microphone.isPresent && clock.Time() > began)
            level = " at " + std::to_string(std::lround(microphone.level * 10));
        if (below(9) == 0)
            throw std::runtime_error("a listener that fails");
    });
    AudioRecorder::IconRequest picker;
    recorder->ShowIconPicker = [&](auto request) { picker = std::move(request); };
    for (int step = 0; step < 1000; ++step) {
        switch (below(13)) {
        case 0:
            Open([&](bool, bool) {
                if (below(2))
                    throw std::runtime_error("a caller that fails");
            });
            break;
        case 1:
            recorder->CloseAudioRecorder(below(2), below(2));
            break;
        case 2:
            // The level changes only while the microphone is off. Otherwise a recording could hold
            // two levels, and `level` could not describe it.
            if (microphone.frequency > 0)
                break;
            microphone.isPresent = below(4) > 0;
            microphone.level = 0.1f * static_cast<float>(1 + below(9));
            break;
        case 3:
        case 4:
            Trim(0.1f * static_cast<float>(below(61)), 0.1f * static_cast<float>(below(61)));
            break;
        case 5:
            // The two finger numbers are chosen separately, so a finger may move without having
            // touched, or stay down during the next steps.
            Down(anywhere(), below(3));
            Move(anywhere(), below(3));
            break;
        case 6:
            for (int finger : {0, 1, 2})
                Touch(Phase::Cancel, anywhere(), finger);
            break;
        case 7:
            Wait(0.1 * below(70));
            break;
        case 8:
            // The picker's callbacks are empty until an icon was asked for. Later they may be
            // called twice or after the dialog has gone, which the recorder must endure.
            if (auto& tell = below(3) ? picker.onStartingToClose : picker.onInitialAnimationDone)
                tell();
            break;
        default:
            Press(names[static_cast<std::size_t>(below(static_cast<int>(names.size())))]);
        }
        // Nineteen of twenty steps end here. The others close the project and check the state,
        // about fifty times in the whole test.
        if (below(20))
            continue;
        recorder->CloseAudioRecorder(false, true);
        Frames(2);
        ASSERT_TRUE(pointers.IsMultiTouch()) << step;
        ASSERT_EQ(microphone.frequency, 0) << step;
        ASSERT_FALSE(world.Find<AudioRecordingDialog>()) << step;
        // Nothing may exist only in memory once the project has closed.
        ASSERT_EQ(Stored(), Describe(*bank)) << step;
        ASSERT_THAT(Stored(), testing::HasSubstr(level)) << step;
    }
    recorder->CloseAudioRecorder(true, true);
    // Only the failures of callers may arrive here, not those of the listener that throws above.
    EXPECT_THAT(std::exchange(errors, {}), testing::Each("std::runtime_error: a caller that fails"));
}

TEST(Waveforms, ShowWhatIsPlayedInAnotherColour) {
    Engine::ManualClock clock;
    Engine::FrameLoop loop(clock);
    Engine::World world(loop);
    auto& waveform = world.Scene().AddChild("Waveform").Add<DrawWaveform>();
    auto& picture = *waveform.Initialize(313, 102)->picture;
    // Goes down one column and notes each row where the colour changes. "54: 39played 63" means
    // that rows 39 to 62 have the colour of the played part, and that the picture is transparent
    // above and below.
    auto column = [&](int x) {
        std::string rows = std::to_string(x) + ":";
        Engine::Color32 last{0, 0, 0, 0};
        for (int y = 0; y < 102; ++y)
            if (auto pixel = picture.pixels[static_cast<std::size_t>(y * 313 + x)]; pixel != std::exchange(last, pixel))
                rows += " " + std::to_string(y) + (pixel.a == 0 ? "" : pixel.r == 0 ? "played" : "left out");
        return rows;
    };
    auto clip = std::make_shared<Engine::Clip>();
    clip->frequency = 28000;
    clip->channels = 1;
    clip->samples.assign(6 * 28000, 0.25f);
    clip->samples[3231 - 1] = -1; // the last sample that the first bar of the waveform shows
    // One broken sample must not spoil its bar: column 234 shows the same height as its quiet
    // neighbours.
    clip->samples[3231 * 39] = std::numeric_limits<float>::quiet_NaN();
    // Far beyond the valid range. The bar must be cut to the full height, like that of the sample
    // -1.
    clip->samples[3231 * 51] = 1e30f;
    waveform.BeginRecordingTime = 1;
    waveform.EndRecordingTime = 4.5f;
    waveform.DrawWaveformToTexture(clip);
    // Drawing no clip leaves the picture as it is. The columns below still show the clip drawn
    // before.
    waveform.DrawWaveformToTexture(nullptr);
    EXPECT_EQ(column(0), "0: 1left out");
    EXPECT_EQ(column(3), "3:");
    EXPECT_EQ(column(6), "6: 39left out 63");
    EXPECT_EQ(column(54), "54: 39played 63");
    EXPECT_EQ(column(234), "234: 39played 63");
    // The played part ends at 4.5 of 6 seconds, and 313 * 4.5 / 6 is 234.75. The border therefore
    // runs through a bar, between its columns 234 and 235.
    EXPECT_EQ(column(235), "235: 39left out 63");
    EXPECT_EQ(column(308), "308: 1left out");
}

} // namespace
