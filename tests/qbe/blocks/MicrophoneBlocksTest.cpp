/*
 * Checks how the microphone manager shares one device between programs and recordings.
 * `ToneMicrophone` produces samples as the clock advances, the manager takes them while frames
 * run, and programs read the level and pitch from it. The manager listens only if the visitors
 * have found a level block in the program, so tests change programs with `Use`. Other tests cover
 * recording, pausing, permission and a missing device.
 */
#include "CoreBlockRun.h"
#include "blebridge/permissions/PermissionsBridge.h"
#include "engine/sound/Microphone.h"
#include "qbe/sound/MicrophoneManager.h"
#include "tests/engine/FakeAndroid.h"
#include "tests/foundation/LogRecorder.h"

#include <cmath>
#include <numbers>

using namespace Programming;

namespace {

// A microphone that hears a steady tone.
struct ToneMicrophone : Engine::Microphone {
    float loudness = 0.1f, pitch = 1000;
    bool isPresent = true;
    // Zero means that the microphone is stopped.
    int frequency = 0;

    bool IsPresent() override { return isPresent; }
    void Start(int newFrequency) override {
        // Only a start from rest sets the time. A second start while running keeps the sound that
        // nobody has taken yet.
        if (frequency == 0)
            told = Now();
        frequency = newFrequency;
    }
    void Stop() override { frequency = 0; }
    std::vector<float> Take() override {
        std::vector<float> samples;
        // Makes one sample for each step of 1 / frequency since the last call. The sine uses
        // absolute time, so the tone continues without a jump between calls. If the microphone is
        // stopped, the condition ends the loop before anything divides by zero.
        for (; frequency && told < Now(); told += 1.0 / frequency)
            samples.push_back(loudness * static_cast<float>(std::sin(2 * std::numbers::pi * pitch * told)));
        return samples;
    }

private:
    static double Now() { return Engine::Clock::Current().RealTime(); }
    // The time of the next sample, in seconds.
    double told = 0;
};

struct MicrophoneBlocks : testing::Test {
    CoreBlockRun run;
    ToneMicrophone device;
    LogRecorder log;
    MicrophoneManager& manager = Engine::World::Current().Scene().AddChild("Microphone").Add<MicrophoneManager>();

    MicrophoneBlocks() { Engine::Microphone::SetCurrent(&device); }
    ~MicrophoneBlocks() override {
        // The manager belongs to the scene, while `device` dies with the fixture, so the manager
        // has to let go of it first.
        manager.TearDown();
        Engine::Microphone::SetCurrent(nullptr);
    }

    // Replaces the program, and tells the microphone manager which blocks the new program contains.
    void Use(std::string_view program) {
        run.Canvas.World.DeleteAllSnapBlocks();
        run.Write(program);
        // The visitors read a saved canvas rather than the live blocks, so the program is
        // serialized first.
        PCanvas canvas;
        ProjectSerializer::Save(run.Canvas.World, canvas);
        PProject project;
        project.program = std::make_shared<PProgram>();
        BlockVisitorList::Current().RunAllBlockVisitors(canvas, project);
    }
    // Waits half a second, then returns the level and the pitch that programs read.
    std::string Read() {
        // A frame takes 20 ms, so 25 frames are half a second.
        run.Frames(25);
        return run.Evaluate("MicrophoneLevel") + " " + run.Evaluate("MicrophonePitch");
    }
};

TEST_F(MicrophoneBlocks, SayHowLoudAndHighItIs) {
    manager.Initialize(nullptr);
    EXPECT_EQ(Read(), "0 0");
    // MicrophonePitch alone does not start the microphone. Once MicrophoneLevel is in the program,
    // both blocks return values.
    Use("Start Say(MicrophonePitch)");
    EXPECT_EQ(Read(), "0 0");
    Use("Start Say(MicrophoneLevel)");
    EXPECT_EQ(device.frequency, 28000);
    EXPECT_EQ(Read(), "4 68");
    device.pitch = 250;
    device.loudness = 1;
    EXPECT_EQ(Read(), "10 -123");
    device.loudness = 0;
    EXPECT_EQ(Read(), "0 0");
    device.loudness = 0.01f;
    Use("Start Say(1)");
    EXPECT_EQ(device.frequency, 0);
    EXPECT_EQ(Read(), "0 0");
}

TEST_F(MicrophoneBlocks, DoNotDisturbARecording) {
    manager.Initialize(nullptr);
    int complete = 0;
    auto record = [&](int frames) {
        manager.RecordForSeconds([&] { ++complete; });
        // The clip has its full length of 6 seconds from the start and is filled while frames run.
        auto clip = manager.TryGetRecordedClip();
        EXPECT_FLOAT_EQ(clip->Seconds(), 6);
        run.Frames(frames);
        manager.StopRecording();
        return clip;
    };
    auto lengthOf = [](const Engine::Clip& clip) {
        // Counts the samples that are not zero, because the length of the clip does not tell how
        // much was recorded. The tone itself crosses zero now and then, hence the tolerance below.
        return float(std::ranges::count_if(clip.samples, [](float sample) { return sample != 0; })) / 28000;
    };
    // 125 frames of 20 ms are 2.5 seconds. Stopping early also reports completion, exactly once.
    EXPECT_NEAR(lengthOf(*record(125)), 2.5, 0.01);
    EXPECT_NEAR(manager.RecordingLength(), 2.5, 0.001);
    EXPECT_EQ(complete, 1);
    EXPECT_EQ(device.frequency, 0);

    Use("Start Say(MicrophoneLevel)");
    manager.RecordForSeconds([&] { ++complete; });
    auto clip = manager.TryGetRecordedClip();
    run.Frames(100);
    // Removing and restoring the level block must not interrupt the recording. Until it ends,
    // programs read 0.
    Use("Start Say(1)");
    Use("Start Say(MicrophoneLevel)");
    EXPECT_EQ(run.Evaluate("MicrophoneLevel"), "0");
    // Together with the 100 frames above this makes 7 seconds, so the recording has reached its
    // limit of 6 and ended by itself.
    run.Frames(250);
    EXPECT_FALSE(manager.IsRecording());
    EXPECT_EQ(complete, 2);
    EXPECT_EQ(manager.TryGetRecordedClip(), clip);
    EXPECT_NEAR(lengthOf(*clip), 6, 0.03);
    EXPECT_EQ(Read(), "4 68");

    manager.RecordForSeconds([&] { ++complete; });
    // A reset ends the recording, reports completion, and stops the device although the program
    // still contains a level block.
    manager.ResetMicrophoneState();
    EXPECT_EQ(complete, 3);
    EXPECT_EQ(device.frequency, 0);
}

TEST_F(MicrophoneBlocks, AreSilentWithoutAMicrophone) {
    device.isPresent = false;
    device.loudness = 0;
    manager.Initialize(nullptr);
    bool isComplete = false;
    manager.RecordForSeconds([&] { isComplete = true; });
    // 310 frames are 6.2 seconds: a recording without a microphone still completes after its usual
    // time, but leaves no clip.
    run.Frames(310);
    EXPECT_TRUE(isComplete);
    EXPECT_FALSE(manager.TryGetRecordedClip());
    Use("Start Say(MicrophoneLevel)");
    EXPECT_EQ(Read(), "0 0");
}

TEST_F(MicrophoneBlocks, DoNotListenWhileTheAppIsPaused) {
    manager.Initialize(nullptr);
    Use("Start Say(MicrophoneLevel)");
    // Pausing stops the device, and resuming starts it again without another `Use`.
    Engine::World::Current().NotifyPause(true);
    EXPECT_EQ(device.frequency, 0);
    Engine::World::Current().NotifyPause(false);
    EXPECT_EQ(Read(), "4 68");
}

TEST_F(MicrophoneBlocks, AskTheUserFirst) {
    FakeAndroid android;
    // Each permission stands for its own name, so that the recorded call below contains
    // RECORD_AUDIO.
    for (auto name : {"ACCESS_COARSE_LOCATION", "READ_EXTERNAL_STORAGE", "WRITE_EXTERNAL_STORAGE", "RECORD_AUDIO"})
        android.values[std::string("Manifest$permission.") + name] = std::string(name);
    for (auto name : {"BluetoothAdapter.ACTION_REQUEST_ENABLE", "Settings.ACTION_LOCATION_SOURCE_SETTINGS",
                      "Settings.ACTION_BLUETOOTH_SETTINGS"})
        android.values[name] = "";
    android.values["Build$VERSION.SDK_INT"] = 28;
    Engine::IAndroidRuntime::SetCurrent(&android);
    auto& permissions = Ble::PermissionsBridge::Instance();
    auto questions = [&] {
        return std::ranges::count(android.calls, "PermissionsFragment.instance.requestPermission([RECORD_AUDIO])");
    };
    manager.Initialize(nullptr);
    // Initializing asks nothing. The question comes with the first program that needs the
    // microphone.
    EXPECT_EQ(questions(), 0);
    Use("Start Say(MicrophoneLevel)");
    EXPECT_EQ(questions(), 1);
    EXPECT_EQ(Read(), "0 0");
    permissions.OnPermissionChanged(Ble::PermissionType::Microphone, false);
    EXPECT_EQ(log.Count("WARN There is no microphone: the app may not use it"), 1);
    // After a refusal, recording does not ask again. Only `Prepare` repeats the question.
    manager.RecordForSeconds({});
    EXPECT_FALSE(manager.TryGetRecordedClip());
    manager.StopRecording();
    EXPECT_EQ(questions(), 1);
    manager.Prepare();
    EXPECT_EQ(questions(), 2);
    permissions.OnPermissionChanged(Ble::PermissionType::Microphone, true);
    EXPECT_EQ(Read(), "4 68");
    // The bridge is destroyed while the fake runtime is still current, and the runtime is reset
    // before `android` goes out of scope.
    permissions.GetObject().Destroy();
    Engine::IAndroidRuntime::SetCurrent(nullptr);
}

TEST_F(MicrophoneBlocks, AskNobodyWhereTheBuildHasNoMicrophone) {
    static Engine::MicrophoneStub none; // static, because the manager still uses it after this function
    Engine::Microphone::SetCurrent(&none);
    int answers = 0;
    Ble::PermissionsBridge::Instance().OnPermissionChanged.Add(&manager, [&](auto, bool) { ++answers; });
    manager.Initialize(nullptr);
    Use("Start Say(MicrophoneLevel)");
    manager.Prepare();
    manager.RecordForSeconds({});
    EXPECT_EQ(Read(), "0 0");
    EXPECT_EQ(answers, 0);
    EXPECT_EQ(manager.IsAllowed(), true);
    EXPECT_FALSE(manager.TryGetRecordedClip());
}

TEST(MicrophoneModel, KnowsLevelsAndPitches) {
    for (auto [decibels, level] :
         {std::pair(-INFINITY, 0), {-80.425f, 0}, {-50.0f, 34}, {-30.0f, 63}, {-12.425f, 100}, {-2.0f, 100}})
        EXPECT_EQ(MicrophoneModel::SoundLevel(decibels), level) << decibels;
    // An octave is 96 steps: 523.25 Hz is 0, twice that is 96 and half of it is -96. A frequency
    // of 0, which has no logarithm, also gives 0.
    for (auto [frequency, pitch] : {std::pair(0.0f, 0), {523.25116f, 0}, {1046.5f, 96}, {261.6f, -96}})
        EXPECT_EQ(MicrophoneModel::PitchLevelFromHertz(frequency), pitch) << frequency;
    MicrophoneModel model;
    std::vector<float> spectrum(4096);
    // Bin 0 is the largest but must not win: a frequency of 0 would give the pitch 0, not -6.
    spectrum[0] = 2;
    spectrum[100] = spectrum[200] = 1;
    model.AddSpectrum(spectrum, 48000);
    EXPECT_EQ(model.Pitch(), -6);
    model.AddSamples(std::vector<float>(28000, -1.0f));
    // An empty batch keeps the last volume.
    model.AddSamples({});
    EXPECT_EQ(model.Volume(), 100);
}

} // namespace
