/*
 * Plays generated tones and measures what comes out, without a sound device. In the first part,
 * tests call Render themselves, so time passes only as far as they mix, and Listen turns the
 * samples into loudness, length and pitch. In the second part, AudioSource components run on a
 * manual clock and share the current mixer, whose device a test can declare present. Such a test
 * has to take that back at its end. One test renders in a second thread, to let mixing and changes
 * overlap.
 */
#include "engine/core/Clock.h"
#include "engine/core/FrameLoop.h"
#include "engine/scene/World.h"
#include "engine/sound/AudioSource.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <thread>

using namespace Engine;

namespace {

// The volume is the peak of the wave and may exceed 1, for clips that are too loud. All channels
// get the same samples.
ClipPtr Tone(float pitch, float seconds, float volume = 0.5f, int frequency = 24000, int channels = 1) {
    auto clip =
        std::make_shared<Clip>(Clip{.name = "Tone", .frequency = frequency, .channels = channels, .samples = {}});
    for (int i = 0; i < int(seconds * float(frequency)); ++i)
        for (int channel = 0; channel < channels; ++channel)
            clip->samples.push_back(volume *
                                    std::sin(2 * std::numbers::pi_v<float> * pitch * float(i) / float(frequency)));
    return clip;
}

struct Heard {
    // Here seconds is the time of the last sample that is not zero, so it includes silent gaps
    // before it.
    float loudest = 0, seconds = 0, pitch = 0;
};

// Mixes some seconds and measures the left channel.
Heard Listen(Mixer& mixer, float seconds) {
    std::vector<float> stereo(2 * std::size_t(seconds * Mixer::Frequency));
    mixer.Render(stereo);
    Heard heard;
    // A negative first means that no wave has begun yet.
    float first = -1, last = 0, waves = 0;
    // Begins with the second pair, because each left sample is compared with the one before it.
    for (std::size_t i = 2; i < stereo.size(); i += 2) {
        heard.loudest = std::max(heard.loudest, std::abs(stereo[i]));
        if (stereo[i] != 0)
            heard.seconds = float(i) / 2 / Mixer::Frequency;
        // A wave begins where the signal rises through zero. The first such point only starts the
        // measurement: 5 points enclose 4 waves, which at 400 Hz last 0.01 seconds.
        if (stereo[i - 2] < 0 && stereo[i] >= 0) {
            last = float(i) / 2 / Mixer::Frequency;
            if (first < 0)
                first = last;
            else
                ++waves;
        }
    }
    // With fewer than two such points there is no distance to divide by, so the pitch counts as 0.
    heard.pitch = waves > 0 ? waves / (last - first) : 0;
    return heard;
}

void ExpectHeard(const Heard& heard, float loudest, float seconds, float pitch) {
    EXPECT_NEAR(heard.loudest, loudest, 0.02);
    EXPECT_NEAR(heard.seconds, seconds, 0.01);
    // Allows 2 percent, which for 400 Hz is 8 Hz. The constant leaves some room where silence is
    // expected.
    EXPECT_NEAR(heard.pitch, pitch, pitch / 50 + 0.01f);
}

TEST(Mixer, PlaysClipsAtTheirLevelPitchAndLength) {
    // The last three numbers are what must be heard within one second. At rate 2, for example, 0.5
    // seconds of 400 Hz become 0.25 seconds of 800 Hz, while a loop fills the whole second.
    struct {
        ClipPtr clip;
        VoiceSettings settings;
        float loudest, seconds, pitch;
    } cases[]{
        {Tone(400, 0.5f), {}, 0.5f, 0.5f, 400},
        {Tone(400, 0.5f, 0.5f, 44100, 2), {.volume = 0.5f}, 0.25f, 0.5f, 400},
        {Tone(400, 0.5f), {.rate = 2}, 0.5f, 0.25f, 800},
        {Tone(400, 0.5f), {.loop = true}, 0.5f, 1, 400},
        {Tone(400, 0.5f, 3), {}, 1, 0.5f, 400}, // the clip is too loud, so the result is limited to 1
        {Tone(400, 0.5f, 3), {.volume = 0.1f}, 0.3f, 0.5f, 400},
        {nullptr, {}, 0, 0, 0},
        {std::make_shared<Clip>(), {.loop = true}, 0, 0, 0},
    };
    for (auto& [clip, settings, loudest, seconds, pitch] : cases) {
        Mixer mixer;
        auto voice = mixer.Play(clip, settings);
        ExpectHeard(Listen(mixer, 1), loudest, seconds, pitch);
        // Even a missing clip yields a voice. Its settings do not loop, so the condition ends
        // before the null pointer is used.
        EXPECT_EQ(voice->IsPlaying(), settings.loop && clip->frequency);
    }
}

TEST(Mixer, DoesNotClick) {
    // A constant level of 1 is the hardest case: without fading, its start and its end would each
    // be a jump by 1.
    auto loud = std::make_shared<Clip>(Clip{"Loud", 48000, 1, std::vector<float>(4800, 1.0f)});
    Mixer mixer;
    mixer.AddGroup("NoFX", "X");
    // The last sample is kept between calls, so a jump at the border of two buffers counts too.
    float last = 0, steepest = 0;
    auto listen = [&](int pairs) {
        std::vector<float> stereo(std::size_t(2 * pairs));
        mixer.Render(stereo);
        for (std::size_t i = 0; i < stereo.size(); i += 2)
            steepest = std::max(steepest, std::abs(stereo[i] - std::exchange(last, stereo[i])));
    };
    VoiceSettings settings{.group = mixer.FindGroup("NoFX")};
    auto voice = mixer.Play(loud, settings);
    listen(1000);
    EXPECT_EQ(last, 1);
    settings.volume = 0.2f;
    mixer.Change(*voice, settings);
    listen(500);
    mixer.SetFloat("VolumeX", -20);
    listen(500);
    mixer.SetFloat(Mixer::MasterVolume, -80);
    listen(500);
    EXPECT_EQ(last, 0);
    mixer.SetFloat(Mixer::MasterVolume, 0);
    listen(500);
    mixer.Stop(*voice);
    // Stop only begins to fade the voice out. It counts as playing until enough has been mixed.
    EXPECT_TRUE(voice->IsPlaying());
    listen(500);
    EXPECT_FALSE(voice->IsPlaying());
    mixer.SetFloat("VolumeX", 0);
    mixer.Play(loud, {.group = settings.group});
    // Long enough to run past the end of the clip, which must fade as well although nobody stopped
    // it.
    listen(6000);
    EXPECT_EQ(last, 0);
    mixer.Play(loud, {.group = settings.group, .volume = 0.3f});
    listen(1000);
    // Switches the effect on and off again while the sound goes on, as both changes could click.
    for (float kaoss : {1.0f, 0.0f}) {
        mixer.SetFloat("KaossX", kaoss);
        listen(1000);
    }
    // The first 0.1 seconds lie at 0.5, the rest at -0.5, so the last sample shows which half is
    // playing.
    auto step = std::make_shared<Clip>(Clip{"Step", 48000, 1, std::vector<float>(9600, -0.5f)});
    std::fill_n(step->samples.begin(), 4800, 0.5f);
    voice = mixer.Play(step, {});
    listen(1000);
    // Lands behind the jump that the clip itself contains. What is measured is therefore the
    // change of position, which without a fade would be a step of 1.
    mixer.SetSeconds(*voice, 0.15f);
    EXPECT_NEAR(mixer.Seconds(*voice), 0.15f, 0.001f);
    listen(1000);
    EXPECT_EQ(last, -0.5f);
    // At this limit, going from silence to full level takes at least 100 samples.
    EXPECT_LE(steepest, 0.01f);
}

// Two loud tones must sound like one tone at full volume. Its samples are rarely near 1, unlike those of a tone whose
// peaks are cut off.
TEST(Mixer, DoesNotCutOffThePeaksOfLoudSounds) {
    Mixer mixer;
    // Together they peak at 1.8.
    for (int i = 0; i < 2; ++i)
        mixer.Play(Tone(400, 0.5f, 0.9f), {});
    // Half a second, as every moment takes two samples.
    std::vector<float> stereo(Mixer::Frequency);
    mixer.Render(stereo);
    auto loud = std::ranges::count_if(stereo, [](float sample) { return std::abs(sample) > 0.99f; });
    // If 1.8 were cut off at 1, about 63 percent of the samples would lie above 0.99. A sine that
    // just reaches 1 has about 9 percent there, so 20 percent separates the two.
    EXPECT_LT(double(loud), 0.2 * double(stereo.size()));

    Listen(mixer, 0.02f); // silence
    // The gain must have recovered after the loud part, or this tone would be too quiet.
    mixer.Play(Tone(400, 0.1f), {});
    ExpectHeard(Listen(mixer, 0.2f), 0.5f, 0.1f, 400);
}

// Stopping the programs ends their sounds and resets all effects at the same moment. The ending sounds must not become
// louder, nor leave an echo.
TEST(Mixer, StoppedSoundsNeitherEchoNorGrowLouder) {
    // A volume of -20 dB is a factor of 0.1, which turns the tone's 0.5 into 0.05. If the ending
    // sound followed the reset to 0 dB, it would rise above the limit. At -80 the group is silent.
    for (auto [volume, loudest] : {std::pair(-20.0f, 0.1f), {-80.0f, 0.0f}}) {
        Mixer mixer;
        auto& group = mixer.AddGroup("AllFX3", "3");
        mixer.SetFloat("Volume3", volume);
        mixer.SetFloat("Echo3", 0.8f);
        auto voice = mixer.Play(Tone(400, 2), {.group = &group});
        Listen(mixer, 1);
        mixer.Stop(*voice);
        mixer.SetFloat("Volume3", 0);
        mixer.SetFloat("Echo3", 0);
        auto heard = Listen(mixer, 1);
        EXPECT_LE(heard.loudest, loudest);
        // The fade has to be over within 10 milliseconds, while an echo would last longer.
        EXPECT_LT(heard.seconds, 0.01f);
        // The next sound must get the new values at once, with full level and no echo.
        mixer.Play(Tone(400, 0.2f), {.group = &group});
        ExpectHeard(Listen(mixer, 1), 0.5f, 0.2f, 400);
    }
}

TEST(Mixer, HasGroupsWithEffects) {
    // Uses a new mixer for every call, so that no effect or echo carries over to the next.
    auto hear = [](const char* parameter, float value, float seconds = 1) {
        Mixer mixer;
        auto& group = mixer.AddGroup("AllFX3", "3");
        mixer.SetFloat(parameter, value);
        EXPECT_EQ(mixer.GetFloat(parameter), std::string_view(parameter) == "Unknown3" ? 0 : value);
        // Gives the parameter time to settle before the tone starts, because the mixer changes
        // levels gradually.
        Listen(mixer, 0.01f);
        mixer.Play(Tone(400, 0.2f), {.group = &group});
        return Listen(mixer, seconds);
    };
    ExpectHeard(hear("Unknown3", 1), 0.5f, 0.2f, 400);
    // The pitch counts in semitones and changes the speed with it: 12 doubles 400 Hz and halves
    // 0.2 seconds, -12 does the opposite.
    ExpectHeard(hear("Pitch3", 12), 0.5f, 0.1f, 800);
    ExpectHeard(hear("Pitch3", -12), 0.5f, 0.4f, 200);
    ExpectHeard(hear("Volume3", -20), 0.05f, 0.2f, 400);
    ExpectHeard(hear("Volume3", -80), 0, 0, 0);
    ExpectHeard(hear("master_volume", -80), 0, 0, 0);
    EXPECT_GT(hear("Echo3", 1).seconds, 0.9f);
    // Even the strongest echo tried here has to die away, otherwise the mixer would have sound to
    // play forever.
    EXPECT_LT(hear("Echo3", 1, 12).seconds, 10);
    EXPECT_NE(hear("Distortion3", 1).loudest, 0.5f);
    EXPECT_GT(hear("Kaoss3", 1).seconds, 0.21f);
}

// The mixer must still play later sounds after it was given NaN. Such values occur because programs can divide by zero
// and files can be damaged.
TEST(Mixer, PlaysOnAfterWhatIsNoNumber) {
    Mixer mixer;
    auto& group = mixer.AddGroup("AllFX3", "3");
    for (auto effect : {"Pitch3", "Volume3", "Echo3", "Distortion3", "Kaoss3"})
        mixer.SetFloat(effect, NAN);
    mixer.Play(Tone(400, 0.5f), {.group = &group, .volume = NAN, .rate = NAN});
    auto damaged = Tone(400, 0.5f);
    damaged->samples[100] = NAN;
    // Infinity is as harmful as NaN, because calculations such as infinity minus infinity result
    // in NaN.
    damaged->samples[200] = INFINITY;
    mixer.SetFloat("Echo3", 0.5f);
    mixer.Play(damaged, {.group = &group});
    Listen(mixer, 0.6f);
    mixer.SetFloat("Echo3", 0);
    // Lets the echo run out. A NaN that had got into its feedback would still be there afterwards
    // and spoil the next tone.
    Listen(mixer, 7);
    mixer.Play(Tone(400, 0.2f), {.group = &group});
    ExpectHeard(Listen(mixer, 1), 0.5f, 0.2f, 400);

    damaged->samples[100] = 900; // must not turn down the other sounds for seconds
    mixer.Play(damaged, {});
    mixer.Play(Tone(400, 3), {});
    // The damaged clip ends within this second, which may sound wrong. Only the next one is
    // measured.
    Listen(mixer, 1);
    ExpectHeard(Listen(mixer, 1), 0.5f, 1, 400);
}

TEST(Mixer, WakesTheDeviceForEachSoundAndLetsItSleepAfterwards) {
    Mixer mixer;
    int woken = 0;
    mixer.WakeDevice = [&] { ++woken; };
    auto& group = mixer.AddGroup("AllFX3", "3");
    mixer.SetFloat("Echo3", 0.5f);
    std::vector<float> second(2 * Mixer::Frequency);
    // Render tells whether the device is still needed. Nothing has been played yet, so it is not.
    EXPECT_FALSE(mixer.Render(second));
    // The second round shows that a mixer gone quiet wakes the device again.
    for (int sounds : {1, 2}) {
        mixer.Play(Tone(400, 0.5f), {.group = &group});
        EXPECT_EQ(woken, sounds);
        // The tone lasts only half a second, but its echo keeps the device busy.
        for (int seconds = 0; seconds < 6; ++seconds)
            EXPECT_TRUE(mixer.Render(second)) << seconds;
        // The echo may end before or during this second, so the result is not checked. In the next
        // one it must be over.
        mixer.Render(second);
        EXPECT_FALSE(mixer.Render(second));
    }
    // There is nothing to hear, so the device is left asleep.
    mixer.Play(nullptr, {});
    EXPECT_EQ(woken, 2);
}

TEST(Mixer, LetsTheDeviceSleepWhileNothingGoesOn) {
    Mixer mixer;
    int woken = 0;
    mixer.WakeDevice = [&] { ++woken; };
    VoiceSettings settings{.group = &mixer.AddGroup("AllFX3", "3")};
    auto voice = mixer.Play(Tone(400, 1), settings);
    std::vector<float> moment(2 * Mixer::Frequency / 10);
    auto pauseSound = [&](bool pause) {
        settings.paused = pause;
        mixer.Change(*voice, settings);
    };
    // Both ways to pause, for a single voice and for the whole mixer, must behave the same.
    for (auto& pause : {std::function<void(bool)>(pauseSound), {[&](bool paused) { mixer.SetPaused(paused); }}}) {
        EXPECT_TRUE(mixer.Render(moment));
        woken = 0;
        pause(true);
        // The first moment after pausing may still contain the fade. From the next one on, the
        // device may sleep and the position must stand still.
        mixer.Render(moment);
        float position = mixer.Seconds(*voice);
        EXPECT_FALSE(mixer.Render(moment));
        EXPECT_EQ(mixer.Seconds(*voice), position);
        EXPECT_EQ(woken, 0);
        pause(false);
        EXPECT_EQ(woken, 1);
    }
    // What is left must be heard to its end, which shows that the pauses skipped and repeated
    // nothing.
    float rest = 1 - mixer.Seconds(*voice);
    ExpectHeard(Listen(mixer, 1), 0.5f, rest, 400);
}

// Audio sources on a manual clock, without a sound device.
struct Sources : testing::Test {
    // The order of these members matters: the loop refers to the clock and the world to the loop,
    // so they are built in this order and destroyed in reverse.
    ManualClock clock;
    FrameLoop loop{clock};
    World world{loop};
    Object& object = world.Scene().AddChild("Radio");
    AudioSource& source = object.Add<AudioSource>();

    void Pass(double seconds) {
        // Runs frames of 0.02 seconds, 20 of them for 0.4. The 0.001 keeps a rounding remainder
        // from adding another.
        for (; seconds > 0.001; seconds -= 0.02) {
            clock.Advance(0.02);
            loop.RunFrame();
        }
    }
};

TEST_F(Sources, EndWithTheClock) {
    source.Play();
    // Without a clip there is nothing to play, and Play has no effect.
    EXPECT_FALSE(source.IsPlaying());
    source.SetClip(Tone(400, 0.5f));
    source.Play();
    EXPECT_TRUE(source.IsPlaying());
    Pass(0.4);
    EXPECT_NEAR(source.Position(), 0.4f, 0.03f);
    source.Pause();
    Pass(1);
    EXPECT_FALSE(source.IsPlaying());
    EXPECT_NEAR(source.Position(), 0.4f, 0.03f);
    source.Play();
    // From 0.1, the next 0.3 seconds lead to 0.4, which is within the clip, and 0.2 more lead past
    // its end at 0.5.
    source.SetPosition(0.1f);
    Pass(0.3);
    EXPECT_TRUE(source.IsPlaying());
    Pass(0.2);
    EXPECT_FALSE(source.IsPlaying());
    // A position set after the end must survive the next Play, which would otherwise begin at 0.
    source.SetPosition(0.3f);
    source.Play();
    EXPECT_NEAR(source.Position(), 0.3f, 0.001f);
    Pass(0.16);
    EXPECT_TRUE(source.IsPlaying());
    Pass(0.1);
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(Sources, FallSilentWithTheirObject) {
    // Watches the clip without keeping it alive, to see when its last owner lets go.
    std::weak_ptr<Clip> clip = source.GetClip();
    {
        auto tone = Tone(400, 0.5f);
        clip = tone;
        source.SetClip(std::move(tone));
    }
    source.SetLoop(true);
    source.Play();
    object.SetActive(false);
    EXPECT_FALSE(source.IsPlaying());
    // Playing on an inactive object must be ignored, not remembered for later.
    source.Play();
    EXPECT_FALSE(source.IsPlaying());
    object.SetActive(true);
    auto& copy = object.CopyTo(world.Scene());
    EXPECT_TRUE(copy.Get<AudioSource>().Loop());
    copy.Get<AudioSource>().Play();
    object.Destroy();
    Pass(0.1);
    // The original is gone, but its copy shares the clip.
    EXPECT_FALSE(clip.expired());
    copy.Get<AudioSource>().SetClip(nullptr);
    Pass(0.1);
    EXPECT_TRUE(clip.expired());
}

TEST_F(Sources, DoNotWaitForADeviceThatStandsStill) {
    // Nobody calls Render in this test, so the device seems present but takes no samples.
    Mixer::Current().SetDevicePresent(true);
    source.SetClip(Tone(400, 0.5f));
    source.Play();
    Pass(0.8); // the mixer still waits for the device, because some devices open slowly
    EXPECT_EQ(source.Position(), 0);
    Pass(0.8);
    EXPECT_FALSE(source.IsPlaying());
    source.Play();
    // The mixer has given up on the device by now, so the second sound follows the clock from its
    // start: it plays at 0.4 seconds and is over at 0.6.
    Pass(0.4);
    EXPECT_TRUE(source.IsPlaying());
    Pass(0.2);
    EXPECT_FALSE(source.IsPlaying());
    Mixer::Current().SetDevicePresent(false);
}

// Mixes in a separate thread without waiting for the main thread, as a sound device does.
TEST_F(Sources, AreHeardByAThreadOfItsOwn) {
    Mixer& mixer = Mixer::Current();
    mixer.SetDevicePresent(true);
    std::jthread device([&](const std::stop_token& stop) {
        // 240 pairs at a time, so that the thread often enters and leaves the mixer.
        std::vector<float> stereo(480);
        while (!stop.stop_requested())
            mixer.Render(stereo);
    });
    auto& group = mixer.AddGroup("AllFX1", "1");
    // Replaces clip, group, volume and effect while the other thread may be mixing with the old
    // ones. The frames in between let sounds also end by themselves.
    for (int i = 0; i < 200; ++i) {
        source.SetClip(Tone(400, 0.01f));
        source.SetOutputGroup(i % 2 ? &group : nullptr);
        source.SetVolume(0.5f);
        source.Play();
        mixer.SetFloat("Echo1", float(i % 3));
        Pass(0.02);
        EXPECT_GE(source.Position(), 0);
    }
    device.request_stop();
    // The thread must have ended before the device is declared absent, or it would go on mixing
    // for a device that is not there.
    device.join();
    mixer.SetDevicePresent(false);
}

} // namespace
