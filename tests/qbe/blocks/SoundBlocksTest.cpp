/*
 * Plays short generated WAV files through the sound blocks and the playback engine, and measures
 * in frames when programs continue. The fixture ships the files, the bank maps numbers to clips,
 * and the engine plays them and sets the mixer. Further tests cover effects, the limit on
 * simultaneous sounds, muting during previews, sounds of the user and voice filters. Mixer and
 * culture are global, so tests that change the master volume or the language restore them.
 */
#include "CoreBlockRun.h"
#include "engine/services/Culture.h"
#include "qbe/persistence/sounds/CustomAudioBank.h"
#include "qbe/sound/AudioPlaybackEngine.h"
#include "qbe/sound/ConfigurableAudioBank.h"
#include "tests/foundation/Folders.h"
#include "tests/foundation/LogRecorder.h"

using namespace Programming;

namespace {

// Returns a WAV file with a constant level.
std::string WaveFile(double seconds) {
    constexpr std::uint32_t frequency = 8000;
    // The number of bytes, with two for each sample: 0.1 seconds are 800 samples or 1600 bytes.
    auto length = static_cast<std::uint32_t>(seconds * frequency) * 2;
    std::string file;
    // Appends the lowest byte first, as WAV files require.
    auto add = [&](std::uint32_t value, int bytes) {
        for (int i = 0; i < bytes; ++i)
            file += static_cast<char>(value >> (8 * i));
    };
    file = "RIFF";
    // The size of all that follows this field: 36 bytes of headers and the samples.
    add(36 + length, 4);
    file += "WAVEfmt ";
    // The format in order: chunk size 16, PCM, one channel, samples per second, bytes per second,
    // bytes per sample frame, and 16 bits per sample.
    add(16, 4), add(1, 2), add(1, 2), add(frequency, 4), add(2 * frequency, 4), add(2, 2), add(16, 2);
    file += "data";
    add(length, 4);
    for (std::uint32_t i = 0; i < length / 2; ++i)
        add(8000, 2);
    return file;
}

// Runs programs that play sounds. Sound 100 lasts 0.1 seconds, and sound 101 lasts 0.2 seconds.
struct SoundBlocks : FoldersTest {
    CoreBlockRun run;
    LogRecorder log;
    Engine::Object& object = Engine::World::Current().Scene().AddChild("Sounds");
    AudioPlaybackEngine& engine = object.Add<AudioPlaybackEngine>();
    ConfigurableAudioBank bank;

    SoundBlocks() {
        // A sound's number is the start index plus its key, and its name may omit the extension.
        // Sound 102 has no file, 103 points outside the folder and 104 is damaged. The second bank
        // is not valid JSON and must not keep the first one from loading. The files have to exist
        // before the bank is initialized.
        Ship(
            "QBE/SoundLibrary/Beeps/soundbank.json",
            R"({"StartIndex": 100, "Sounds": {"0": "Short.wav", "1": "Long", "2": "Gone", "3": "../../x", "4": "Bad"}})");
        Ship("QBE/SoundLibrary/Beeps/Short.wav", WaveFile(0.1));
        Ship("QBE/SoundLibrary/Beeps/Long.wav", WaveFile(0.2));
        Ship("QBE/SoundLibrary/Beeps/Bad.wav", "RIFF");
        Ship("QBE/SoundLibrary/Broken/soundbank.json", R"({"StartIndex": "no")");
        engine.Initialize(nullptr);
        bank.Initialize(nullptr);
    }
    ~SoundBlocks() override {
        // The programs stop while the engine that plays their sounds still exists.
        run.Manager.GlobalStop();
        object.Destroy();
        run.Frames(2);
    }

    // Runs a program. Returns for example "1@6 " if the program says 1 in the sixth frame. A frame takes 20 ms.
    std::string Said(const std::string& program, int frames = 16) {
        run.Write("Start " + program);
        run.Manager.GlobalStart();
        std::string said;
        for (int frame = 1; frame <= frames; ++frame)
            if (auto text = run.Frames(1); text != "")
                said += text + "@" + std::to_string(frame) + " ";
        return said;
    }
};

TEST_F(SoundBlocks, WaitForTheEndOfTheirSounds) {
    // A sound of 0.1 seconds takes five frames, so the next block runs in the sixth. Pitch 100 is
    // an octave up and doubles the speed: 0.2 seconds then also end by frame 6, and 0.1 seconds
    // take 2.5 frames, which gives frame 4. Sounds that cannot be played do not hold up the
    // program, except in a looping block, which never continues. An unknown channel such as 77
    // logs an error, but the sound plays.
    struct {
        const char *program, *said;
    } cases[]{
        {"PlaySound(100) Say(1)", "1@6 "},
        {"PlaySoundWithEffectsChannel(101, 3) Say(1)", "1@11 "},
        {"SoundEffectsPitchChannel(100, 3) PlaySoundWithEffectsChannel(101, 3) Say(1)", "1@6 "},
        {"SoundEffectsPitchChannel(100, 3) PlaySoundWithEffectsChannel(100, 3) Say(1)", "1@4 "},
        {"PlaySoundWithEffectsChannel(100, 77) Say(1)", "1@6 "},
        {"PlaySoundNonBlockingEffectsChannel(101, 2) Say(1)", "1@1 "},
        {"PlaySound(5) Say(1)", "1@1 "},
        {"PlaySound(102) PlaySound(103) PlaySound(104) PlaySound(-5) PlaySound(-1200) Say(1)", "1@1 "},
        {"BlockSoundVolume(DivisionOperator(0, 0)) PlaySound(100) Say(1)", "1@6 "},
        {"SoundEffectsPitch(DivisionOperator(0, 0)) PlaySoundWithEffects(100) Say(1)", "1@6 "},
        {"PlaySoundLooping(100) Say(1)", ""},
        {"PlaySoundLooping(102) Say(1)", ""},
    };
    for (auto& [program, said] : cases) {
        run.Canvas.World.DeleteAllSnapBlocks();
        // Otherwise the pitch that one case sets for channel 3 would shorten the sounds of the
        // next.
        engine.ResetAllChannels();
        EXPECT_EQ(Said(program), said) << program;
        run.Manager.GlobalStop();
        run.Frames(2);
    }
    EXPECT_EQ(log.Count("ERROR No mixer group for channel: 77 max channel number is: 10"), 1);
    EXPECT_EQ(log.Count("WARN No sound clip found for index=-5"), 1);
}

TEST_F(SoundBlocks, StopWithTheirChannelOrTheirThread) {
    EXPECT_EQ(Said("PlaySoundNonBlockingEffectsChannel(101, 2) Pause(3) StopSoundChannel(2) Say(1)"), "1@4 ");
    auto plays = [&] {
        int count = 0;
        // The condition counts the unfinished jobs and then returns false for each, so nothing is
        // stopped.
        engine.StopAudioClips([&](auto& job) { return count += !job.IsDone(), false; });
        return count;
    };
    EXPECT_EQ(plays(), 0);
    run.Canvas.World.DeleteAllSnapBlocks();
    Said("PlaySoundNonBlockingEffectsChannel(101, 2) PlaySoundLooping(101)", 3);
    EXPECT_EQ(plays(), 2);
    // The sound that did not block its program ends as well, because it belongs to the thread that
    // started it.
    run.Manager.GlobalStop();
    EXPECT_EQ(plays(), 0);
}

TEST_F(SoundBlocks, SetEffects) {
    auto& mixer = Engine::Mixer::Current();
    // A parameter is named after its effect and channel, with -1 if the block has no channel.
    // Pitch covers -12 to 12 semitones, and inputs beyond 100 are held at the limit. Volume is in
    // decibels: 50 percent gives 20 * log10(0.5) = -6.02, and 0 gives -80 instead of minus
    // infinity.
    struct {
        const char *program, *parameter;
        float value;
    } cases[]{
        {"SoundEffectsPitch(-100)", "Pitch-1", -12},
        {"SoundEffectsPitch(150)", "Pitch-1", 12},
        {"SoundEffectsPitchChannel(0, 4)", "Pitch4", 0},
        {"SoundEffectsEchoChannel(-50, 4)", "Echo4", 0.425f},
        {"SoundEffectsDistortion(200)", "Distortion-1", 1},
        {"SoundEffectsKaos(100, 0)", "Kaoss0", 1},
        {"BlockSoundVolumeChannel(0, 9)", "Volume9", -80},
        {"BlockSoundVolumeChannel(50, 9)", "Volume9", -6.02f},
        {"BlockSoundVolumeChannel(100, 9)", "Volume9", 0},
        {"SoundEffectsDistortionChannel(100, 5) SoundEffectsOffChannel(5)", "Distortion5", 0},
    };
    for (auto& [program, parameter, value] : cases) {
        run.Canvas.World.DeleteAllSnapBlocks();
        Said(program, 2);
        EXPECT_NEAR(mixer.GetFloat(parameter), value, 0.01) << program;
    }
    run.Canvas.World.DeleteAllSnapBlocks();
    Said("BlockSoundVolume(30) BlockSoundVolumeChannel(0, 3)", 2);
    // The volume without a channel is kept in the engine as a factor. The reset must restore it
    // along with the mixer, including Kaoss0, which a case above has set to 1.
    EXPECT_FLOAT_EQ(engine.BlockSoundVolume(), 0.3f);
    engine.ResetAllChannels();
    EXPECT_EQ(engine.BlockSoundVolume(), 1);
    EXPECT_EQ(mixer.GetFloat("Volume3"), 0);
    EXPECT_EQ(mixer.GetFloat("Kaoss0"), 0);
}

// At most 64 sounds play at once. All others are skipped, but still report their end.
TEST_F(SoundBlocks, CanStartThousandsOfSounds) {
    int done = 0;
    for (int i = 0; i < 3000; ++i)
        engine.PlayAudioClip({.audioClip = bank.GetAudioClip(100), .OnDonePlayingSounds = [&, i] {
                                  ++done;
                                  // A listener that throws must not keep the others from being
                                  // told. It counts itself first, so the totals stay exact.
                                  if (i % 100 == 0)
                                      throw std::runtime_error("A listener fails");
                              }});
    run.Frames(1);
    // The 2936 skipped sounds report their end in the first frame, and the 64 others after their
    // 0.1 seconds.
    EXPECT_EQ(done, 3000 - 64);
    run.Frames(7);
    EXPECT_EQ(done, 3000);
    // The engine itself is one component, and beyond it only a limited number of idle sources may
    // remain.
    EXPECT_LE(object.Components().size(), 1 + AudioPlaybackEngine::IdleSources);
}

TEST_F(SoundBlocks, AreSilentDuringAPreview) {
    auto& mixer = Engine::Mixer::Current();
    auto preview = [&](int sound) {
        return engine.PlayAudioClip({.audioClip = bank.GetAudioClip(sound),
                                     .Category = AudioPlaybackCategory::Preview,
                                     .muteOtherAudioClips = true});
    };
    mixer.SetFloat(Engine::Mixer::MasterVolume, -6);
    auto longOne = preview(101);
    preview(100);
    // After 0.16 seconds the short preview is over but the long one is not, so the sound must stay
    // muted. The old volume returns only with the end of the last preview.
    run.Frames(8);
    EXPECT_EQ(mixer.GetFloat(Engine::Mixer::MasterVolume), -80);
    longOne->StopPlayback(true);
    run.Frames(1);
    EXPECT_EQ(mixer.GetFloat(Engine::Mixer::MasterVolume), -6);
    auto& ending = Engine::World::Current().Scene().AddChild("Ending").Add<AudioPlaybackEngine>();
    ending.PlayAudioClip({.audioClip = bank.GetAudioClip(101), .muteOtherAudioClips = true});
    // An engine that is destroyed while it mutes the others has to restore the volume too.
    ending.GetObject().Destroy();
    run.Frames(1);
    EXPECT_EQ(mixer.GetFloat(Engine::Mixer::MasterVolume), -6);
    mixer.SetFloat(Engine::Mixer::MasterVolume, 0);
}

TEST_F(SoundBlocks, TakeSoundsOfTheUserAndOfTheLanguage) {
    // 102 and 104 are listed although they cannot be played. Only 103, whose path leaves the
    // folder, is missing.
    EXPECT_EQ(bank.GetAudioClipIds(), (std::vector{100, 101, 102, 104}));
    // 90 + 10 = 100, so these sounds take the numbers of the shipped ones, but only after the
    // banks are loaded again.
    Ship("../data/SoundLibrary/Mine/soundbank.json",
         R"({"StartIndex": 90, "Sounds": {"10": "Own", "11": "Two words"}})");
    Ship("../data/SoundLibrary/Mine/Own.wav", WaveFile(0.3));
    Ship("../data/SoundLibrary/Mine/da/Own.wav", WaveFile(0.5));
    Ship("../data/SoundLibrary/Mine/Two words.wav", WaveFile(0.4));
    EXPECT_NEAR(bank.GetAudioClip(100)->Seconds(), 0.1, 0.001);
    bank.LoadAudioBanks();
    EXPECT_NEAR(bank.GetAudioClip(100)->Seconds(), 0.3, 0.001);
    EXPECT_NEAR(bank.GetAudioClip(101)->Seconds(), 0.4, 0.001);
    // With Danish as the language, the file in the folder `da` takes precedence over the one
    // beside it.
    Engine::Culture::Current() = {"da-DK", "da", "Dansk", 1030};
    bank.LoadAudioBanks();
    EXPECT_NEAR(bank.GetAudioClip(100)->Seconds(), 0.5, 0.001);
    Engine::Culture::Current() = {};
}

TEST_F(SoundBlocks, GiveRecordingsTheirVoice) {
    auto recording = std::make_shared<SerializedAudioClip>();
    recording->FilterName = "SlowMo";
    auto clip = std::make_shared<Engine::Clip>(Engine::Clip{"Voice", 8000, 1, std::vector<float>(800, 0.01f)});
    auto job = engine.PlayAudioClip({.audioClip = clip, .filterChannel = 3, .serializedAudioClip = recording});
    // Playing a recording amplifies the samples of the clip itself tenfold: 0.01 becomes 0.1.
    EXPECT_FLOAT_EQ(clip->samples[5], 0.1f);
    EXPECT_FLOAT_EQ(job->AudioSource()->Pitch(), 0.45f);
    recording->FilterName = "Robot";
    job = engine.PlayAudioClip({.audioClip = clip, .filterChannel = 3, .serializedAudioClip = recording});
    // An unknown filter is logged, and the recording still plays, through the group AllFX0.
    EXPECT_EQ(job->AudioSource()->OutputGroup(), Engine::Mixer::Current().FindGroup("AllFX0"));
    EXPECT_EQ(log.Count("ERROR User Recorded Sound filter not found: Robot"), 1);
    // Earlier plays have changed the samples, so they are set anew. Ten times 0.5 would be 5,
    // which is cut to 1.
    clip->samples.assign(800, 0.5f);
    engine.PlayAudioClip({.audioClip = clip, .filterChannel = 3, .serializedAudioClip = recording});
    EXPECT_FLOAT_EQ(clip->samples[5], 1);
}

} // namespace
