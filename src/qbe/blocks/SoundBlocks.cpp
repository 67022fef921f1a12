/*
 * Plays sounds, controls their volume and effects, and reports microphone values. Blocks that play
 * a sound go through PlaySound, which finds the clip with BankFor, starts a job in the playback
 * engine and ties the job to the interruption of the thread. Effect blocks convert their input to
 * the range of the effect and then set it on a channel, not on a single sound. A sound and an
 * effect therefore meet only through the channel number. AddSoundBlocks registers two tables of
 * functions, and one table of rows from which PlaySoundInstruction objects are made.
 */
#include "CoreBlocks.h"

#include "foundation/logging/Log.h"
#include "qbe/execution/BlockFamily.h"
#include "qbe/persistence/sounds/CustomAudioBank.h"
#include "qbe/sound/AudioPlaybackEngine.h"
#include "qbe/sound/ConfigurableAudioBank.h"
#include "qbe/sound/MicrophoneManager.h"

#include <algorithm>
#include <cmath>

namespace Programming {

namespace {

Logger::ILog& log = Logger::LogManager::GetLogger("Programming.SoundBlocks");

constexpr int LegacyChannel = AudioPlaybackEngine::LegacyAudioChannel;

// Returns the sound bank that contains this sound. Built-in sounds have IDs from 0 up, recordings of the project have
// negative IDs, and recordings of custom blocks have IDs from -1000 down.
IAudioBank* BankFor(int soundId, IValueAndEventScope& scope) {
    // The order of the checks matters: -5 passes the first two and reaches the project bank, while
    // an ID in the range of custom blocks must be caught before that. PlaySound treats a null bank
    // like a missing sound.
    if (soundId >= 0)
        return ConfigurableAudioBank::Instance.Get();
    if (soundId <= CompositeBlockAudioBank::Range.Default)
        return scope.ScopeAudioBank();
    return scope.Environment().ProjectAudioBank.get();
}

// Plays a sound until it ends or the thread is interrupted. `done` can be empty if nothing waits for the end.
void PlaySound(int soundId, std::optional<int> channel, ExecutionThread& thread, const Action& done,
               bool loop = false) {
    auto engine = AudioPlaybackEngine::Instance.Get();
    auto bank = BankFor(soundId, thread.Scope());
    auto clip = bank ? bank->GetAudioClip(soundId) : nullptr;
    if (!engine || !clip) {
        log.Warn("No sound clip found for index=", soundId);
        // A missing sound counts as finished, so that the program goes on. A missing looping sound
        // does not call `done`, so the block does not end here, just as if the sound were
        // repeating.
        if (done && !loop)
            done();
        return;
    }
    // Null for banks of other types, such as the one for built-in sounds. The job then gets no
    // serialized clip.
    auto recordings = dynamic_cast<CustomAudioBank*>(bank);
    // Created empty, because the job needs its callback before there is a job to which the
    // interruption can be connected. The callback does not use the connection but shares its
    // ownership. Otherwise the connection object would be destroyed when this function returns.
    auto interruption = std::make_shared<Engine::Connection>();
    auto job = engine->PlayAudioClip({.audioClip = std::move(clip),
                                      .filterChannel = channel,
                                      .OnDonePlayingSounds =
                                          [interruption, done] {
                                              if (done)
                                                  done();
                                          },
                                      .serializedAudioClip = recordings ? recordings->GetAudioInfo(soundId) : nullptr,
                                      .loop = loop});
    *interruption = thread.OnInterrupted.Connect([playing = std::weak_ptr(job)] {
        if (auto interrupted = playing.lock())
            interrupted->StopPlayback(false);
    });
}

// Describes how a block plays its sound: `Plain` uses no channel, `OnLegacyChannel` uses the
// shared one, and `OnChannel` takes the channel from the second input.
struct PlayRow {
    const char* TypeName;
    enum { Plain, OnLegacyChannel, OnChannel } Effects;
    bool Loops = false;
};
constexpr PlayRow playBlocks[]{
    {"PlaySound", PlayRow::Plain},
    {"PlaySoundWithoutEffects", PlayRow::Plain},
    {"PlaySoundLooping", PlayRow::Plain, true},
    {"PlaySoundWithEffects", PlayRow::OnLegacyChannel},
    {"PlaySoundWithEffectsChannel", PlayRow::OnChannel},
    {"PlayUserRecordedSound", PlayRow::OnChannel},
};

class PlaySoundInstruction final : public IInstructionInterpreter {
public:
    explicit PlaySoundInstruction(const PlayRow& newRow) : row(newRow) {}

    void Execute(InstructionBlock& block, ExecutionThread& thread, Completion done) override {
        Operands read(block.Parameters(), thread.Scope());
        std::optional<int> channel;
        // The second input is read only for `OnChannel`, since the other rows do not need one. For
        // `Plain`, the channel stays empty.
        if (row.Effects != PlayRow::Plain)
            channel = row.Effects == PlayRow::OnChannel ? read.Int(1) : LegacyChannel;
        // Passing `done` makes the block last as long as its sound, in contrast to PlayAndGoOn.
        PlaySound(read.Int(0), channel, thread, done, row.Loops);
    }

private:
    const PlayRow row;
};

// These three functions convert the inputs of blocks to the values that the sound effects expect.
float PitchValue(float pitch) {
    // Maps -100 to 0, 0 to 0.5 and 100 to 1. Values outside this range are clamped.
    return std::clamp((pitch + 100) / 200, 0.0f, 1.0f);
}
float AmountValue(float amount) {
    // The sign is ignored: -50 and 50 both give 0.5. From 100 on, the result stays 1.
    return std::min(std::abs(amount / 100), 1.0f);
}
float Decibels(float volume) {
    // 100 gives 0 dB and 0 gives -80 dB. The lower end of 0.0001 keeps the logarithm finite, as
    // log10(0) would be minus infinity.
    return 20 * std::log10(std::lerp(0.0001f, 1.0f, std::clamp(volume / 100, 0.0f, 1.0f)));
}

// Sets a sound effect for one channel. The second input of the block selects the channel. Older blocks do not have this
// input and share one channel.
void UseEffect(const char* name, float value, const Operands& read) {
    if (auto engine = AudioPlaybackEngine::Instance.Get())
        engine->UseEffect(name, value, read.Count() > 1 ? read.Int(1) : LegacyChannel);
}

void SetPitch(const Operands& read, ExecutionThread&) {
    UseEffect("Pitch", PitchValue(read.Number(0)), read);
}

void SetEcho(const Operands& read, ExecutionThread&) {
    UseEffect("Echo", AmountValue(read.Number(0)), read);
}

void SetDistortion(const Operands& read, ExecutionThread&) {
    UseEffect("Distortion", AmountValue(read.Number(0)), read);
}

void SetKaoss(const Operands& read, ExecutionThread&) {
    UseEffect("Kaoss", AmountValue(read.Number(0)), read);
}

void SetChannelVolume(const Operands& read, ExecutionThread&) {
    UseEffect("Volume", Decibels(read.Number(0)), read);
}

void SetVolume(const Operands& read, ExecutionThread&) {
    // This volume is linear, so 50 becomes 0.5, and it is set without a channel. SetChannelVolume
    // uses decibels and a channel instead.
    if (auto engine = AudioPlaybackEngine::Instance.Get())
        engine->SetBlockSoundVolume(std::clamp(read.Number(0) * 0.01f, 0.0f, 1.0f));
}

void TurnEffectsOff(const Operands& read, ExecutionThread&) {
    // Here the channel is the first input, because the block has no value for an effect. UseEffect
    // looks for it in second place.
    if (auto engine = AudioPlaybackEngine::Instance.Get())
        engine->UseNoEffect(read.Count() > 0 ? read.Int(0) : LegacyChannel);
}

void StopChannel(const Operands& read, ExecutionThread&) {
    if (auto engine = AudioPlaybackEngine::Instance.Get())
        engine->StopAudioClips([channel = read.Int(0)](auto& job) { return job.FilterChannel == channel; });
}

void PlayAndGoOn(const Operands& read, ExecutionThread& thread) {
    // The empty action lets the thread go on while the sound plays. The sound still stops if the
    // thread is interrupted later.
    PlaySound(read.Int(0), read.Int(1), thread, {});
}

// Blocks with and without a channel input can share a function, because the number of inputs tells
// them apart.
constexpr InstructionRow instructions[]{
    {"PlaySoundNonBlockingEffectsChannel", PlayAndGoOn},
    {"StopSoundChannel", StopChannel},
    {"BlockSoundVolume", SetVolume},
    {"BlockSoundVolumeChannel", SetChannelVolume},
    {"SoundEffectsPitch", SetPitch},
    {"SoundEffectsPitchChannel", SetPitch},
    {"SoundEffectsEcho", SetEcho},
    {"SoundEffectsEchoChannel", SetEcho},
    {"SoundEffectsDistortion", SetDistortion},
    {"SoundEffectsDistortionChannel", SetDistortion},
    {"SoundEffectsKaos", SetKaoss},
    {"SoundEffectsOff", TurnEffectsOff},
    {"SoundEffectsOffChannel", TurnEffectsOff},
};

const MicrophoneModel& Microphone() {
    // Static, because the function returns a reference that must stay valid. Without a microphone
    // manager, the reporters read this default model.
    static const MicrophoneModel silence;
    auto manager = MicrophoneManager::Instance.Get();
    return manager ? manager->Model() : silence;
}

constexpr ReporterRow reporters[]{
    {"MicrophoneLevel", [](const Operands&) -> Value { return static_cast<float>(Microphone().Volume()) / 10; }},
    {"MicrophonePitch", [](const Operands&) -> Value { return Microphone().Pitch(); }},
};

} // namespace

void AddSoundBlocks() {
    AddBlocks(instructions);
    AddBlocks(reporters);
    // The factory copies the row, so each interpreter has its own settings.
    for (auto& row : playBlocks)
        BlockImplementations::AddInstruction(row.TypeName,
                                             [row] { return std::make_unique<PlaySoundInstruction>(row); });
}

} // namespace Programming
