/*
 * Checks that the sound blocks send a tone or a sound only while the sound player is in the
 * matching mode, and log a warning otherwise.
 */
#include "HubRun.h"
#include "qbe/hardware/HardwareBlocks.h"
#include "tests/foundation/LogRecorder.h"

#include <gtest/gtest.h>

using namespace Programming;

namespace {

TEST(HubSoundBlocks, PlayWhatThePlayerIsSetTo) {
    HubRun run{Voxa::DeviceType::Hub65};
    AddHubSoundBlocks();
    AddDebugBlocks();
    run.Hubs[0]->Detach(1);
    run.Hubs[0]->Attach(1, Voxa::IOType::VQIOTypeSoundPlayer);
    run.Frames(100);
    run.Told();
    LogRecorder log;
    // The sound player has not reported its mode yet, so the blocks only log a warning.
    EXPECT_EQ(run.Run("PlayToneIndex(3) PlaySoundIndex(3)"), "");
    // The order matters, because the mode set by one case still holds in the next. In mode 0 only
    // the tone is sent, with 12 limited to 10 (0A); in mode 1 only the sound is sent, with -3
    // raised to 0.
    for (auto [blocks, told] : std::initializer_list<std::pair<const char*, const char*>>{
             {"DebugSetMode(42, 0, 0)", "0:1 mode 0, "},
             {"PlaySoundIndex(3) PlayToneIndex(12)", "0:1 51-00-0A, "},
             {"DebugSetMode(42, 0, 1)", "0:1 mode 1, "},
             {"PlayToneIndex(3) PlaySoundIndex(-3)", "0:1 51-01-00, "},
         })
        EXPECT_EQ(run.Run(blocks), told) << blocks;
    // One warning of each kind comes from the run without a mode, the other from the case with the
    // wrong mode.
    EXPECT_EQ(log.Count("WARN The SoundPlayer needs to be in mode SOUND to play sound"), 2);
    EXPECT_EQ(log.Count("WARN The SoundPlayer needs to be in mode TONE to play tones"), 2);
}

} // namespace
