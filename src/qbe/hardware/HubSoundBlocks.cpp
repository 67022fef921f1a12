#include "HardwareBlocks.h"

#include "HardwareFamily.h"
#include "devicesdk/ModeNumbers.h"
#include "devicesdk/commands/OutputCommands.h"
#include "foundation/logging/Log.h"

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.HubSoundBlocks");

namespace {

using namespace Voxa::VoxaSoundPlayer;

// Plays a sound or a tone. The sound player has a mode for each of them. In the wrong mode, the block only logs a
// warning.
template <class Command, int Mode>
void Play(const Operands& read, ServiceCommands& player) {
    constexpr bool isTone = Mode == Voxa::VQSoundPlayerMode::Tone;
    auto format = player.Service->InputFormat();
    if (!format || format->Mode != Mode) {
        log.Warn("The SoundPlayer needs to be in mode ", isTone ? "TONE to play tones" : "SOUND to play sound");
        return;
    }
    int index = std::clamp(read.Int(0), 0, 10);
    log.Debug("Setting ", isTone ? "Tone" : "Sound", " index: ", index);
    Command command;
    command.Value = static_cast<decltype(command.Value)>(index);
    player.Send(command, WhenInterrupted::GoOn);
}

const auto soundPlayer = OnFirstHub(Voxa::IOType::VQIOTypeSoundPlayer);

const HardwareRow hubSounds[]{
    {"PlaySoundIndex", soundPlayer, Play<PlaySoundIndexCommand, Voxa::VQSoundPlayerMode::Sound>},
    {"PlayToneIndex", soundPlayer, Play<PlayToneIndexCommand, Voxa::VQSoundPlayerMode::Tone>},
};

} // namespace

void AddHubSoundBlocks() {
    AddBlocks(hubSounds);
}

} // namespace Programming
