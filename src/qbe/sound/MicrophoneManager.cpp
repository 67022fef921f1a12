/*
 * Shares the microphone between recording, listening and warming up. Each use has a flag, and
 * UpdateDevice starts or stops the device according to these flags, the pause state and the
 * permission. Update then passes new samples to one use only: recording comes before listening,
 * and listening before warming up. A recording ends by time or through StopRecording, which calls
 * the callback of whoever started it.
 */
#include "MicrophoneManager.h"

#include "blebridge/permissions/PermissionsBridge.h"
#include "engine/core/Clock.h"
#include "engine/sound/Microphone.h"
#include "engine/sound/Mixer.h"
#include "engine/sound/Spectrum.h"
#include "foundation/logging/Log.h"

#include <algorithm>

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.MicrophoneManager");

Engine::Ref<MicrophoneManager> MicrophoneManager::Instance;

namespace {

constexpr auto WaveLength = 8192;   // a spectrum is calculated from this many samples
constexpr double LongestWarmUp = 2; // after this many seconds, `IsWarm` no longer waits for sound

// Drops the oldest entries: with ten entries and a count of 4, the last four stay.
template <class Samples>
void KeepLast(Samples& samples, std::size_t count) {
    if (samples.size() > count)
        samples.erase(samples.begin(), samples.end() - static_cast<std::ptrdiff_t>(count));
}

} // namespace

void MicrophoneManager::Initialize(const Common::ManagerBundle*) {
    Instance = this;
    if (!Engine::Microphone::Current().NeedsPermission())
        isAllowed = true;
    BlockVisitorList::Current().AddBlockVisitor(operationInUseVisitor);
    Ble::PermissionsBridge::Instance().OnPermissionChanged.Add(this, [this](Ble::PermissionType type, bool isGranted) {
        if (type != Ble::PermissionType::Microphone)
            return;
        // Cleared even if the answer is the same as before, so that the question no longer counts
        // as open.
        isAsking = false;
        if (isAllowed == isGranted)
            return;
        isAllowed = isGranted;
        if (isGranted) {
            Engine::Microphone::Current().IsPresent();
            // Starts the device for a use that began while the user was still being asked.
            UpdateDevice();
        } else {
            log.Warn("There is no microphone: the app may not use it");
        }
    });
}

void MicrophoneManager::TearDown() {
    BlockVisitorList::Current().RemoveBlockVisitor(operationInUseVisitor);
    // This can call the callback of a running recording, so it happens while Instance is still
    // set.
    ResetMicrophoneState();
    Instance = nullptr;
}

void MicrophoneManager::Prepare() {
    if (isAllowed == true)
        return;
    // Set before the request, so that an answer arriving during the call can clear it.
    isAsking = true;
    Ble::PermissionsBridge::Instance().RequestPermission(Ble::PermissionType::Microphone);
}

// Has to be called after a change to any flag it reads. If a use needs the device before the
// permission is known, this asks for it, unless a question is already open.
void MicrophoneManager::UpdateDevice() {
    auto& microphone = Engine::Microphone::Current();
    if (isPaused || (!isListening && !isRecording && !isWarmingUp)) {
        microphone.Stop();
        // After a stop, the device has to deliver sound again before it counts as warm.
        hasHeard = false;
    } else if (isAllowed == true) {
        microphone.Start(MicrophoneModel::DesiredFrequency);
    } else if (!isAllowed && !isAsking) {
        Prepare();
    }
}

std::vector<float> MicrophoneManager::Take() {
    auto samples = Engine::Microphone::Current().Take();
    hasHeard = hasHeard || !samples.empty();
    return samples;
}

void MicrophoneManager::SetListeningState(bool enabled) {
    if (enabled == isListening)
        return;
    isListening = enabled;
    log.Debug("Microphone enable listening: ", enabled ? "True" : "False");
    nextSampling = Time().Time() + MicrophoneModel::SamplingInterval;
    UpdateDevice();
}

void MicrophoneManager::ResetMicrophoneState() {
    StopRecording();
    SetListeningState(false);
}

void MicrophoneManager::WarmUp() {
    isWarmingUp = true;
    warmUpEnd = Time().Time() + LongestWarmUp;
    UpdateDevice();
}

bool MicrophoneManager::IsWarm() const {
    // Without a microphone the answer is true at once, so that nobody waits for sound that cannot
    // come.
    return hasHeard || Time().Time() >= warmUpEnd || !Engine::Microphone::Current().IsPresent();
}

void MicrophoneManager::RecordForSeconds(std::function<void()> onRecordingComplete) {
    // The earlier recording is finished first, so its callback runs before its clip is replaced.
    if (isRecording)
        StopRecording();
    isRecording = true;
    // The device is updated only after both flags have changed, so a warm microphone is not
    // stopped in between.
    isWarmingUp = false;
    UpdateDevice();
    // Discards sound from before the start of the recording.
    Take();
    recordedSamples = 0;
    recordedClip = nullptr;
    if (isAllowed != false && Engine::Microphone::Current().IsPresent()) {
        constexpr int frequency = MicrophoneModel::DesiredFrequency;
        recordedClip = std::make_shared<Engine::Clip>(
            Engine::Clip{.name = "Microphone",
                         .frequency = frequency,
                         .channels = 1,
                         .samples = std::vector<float>(frequency * MicrophoneModel::RecordUserLength)});
    }
    recordingStarted = Time().Time();
    activeRecordingCallback = std::move(onRecordingComplete);
}

void MicrophoneManager::StopRecording() {
    if (std::exchange(isWarmingUp, false))
        UpdateDevice();
    if (!isRecording)
        return;
    // Fetches the samples that have arrived since the last Update, before the device may be
    // stopped. If none came during the whole recording, there is no clip instead of a silent one.
    Record();
    if (recordedSamples == 0)
        recordedClip = nullptr;
    isRecording = false;
    SetRecordingLength(0);
    UpdateDevice();
    // The callback comes last, when the state is already reset, so it can start a new recording.
    // It is taken out first, so it cannot run twice.
    if (auto complete = std::exchange(activeRecordingCallback, {}))
        complete();
}

void MicrophoneManager::SetRecordingLength(float length) {
    // A length of 0 or less stands for the time that has passed since the recording started.
    recordingLength = length > 0 ? length : static_cast<float>(Time().Time() - recordingStarted);
}

void MicrophoneManager::Update() {
    if (isRecording) {
        Record();
        if (Time().Time() - recordingStarted >= MicrophoneModel::RecordUserLength)
            StopRecording();
    } else if (isListening) {
        Listen();
    } else if (isWarmingUp) {
        Take();
    }
}

void MicrophoneManager::PauseChanged(bool paused) {
    // The flags of the uses are kept, so the device can start again after the pause.
    isPaused = paused;
    UpdateDevice();
}

void MicrophoneManager::Record() {
    auto samples = Take();
    if (!recordedClip)
        return;
    // The clip has a fixed size. If 100 places are left and 256 samples arrive, only the first 100
    // are copied.
    auto count = std::min(samples.size(), recordedClip->samples.size() - recordedSamples);
    std::copy_n(samples.begin(), count, recordedClip->samples.begin() + static_cast<std::ptrdiff_t>(recordedSamples));
    recordedSamples += count;
}

void MicrophoneManager::Listen() {
    auto samples = Take();
    // Two buffers are filled: wave keeps the latest converted samples across samplings for the
    // spectrum, while newSamples holds at most one second and is emptied after each sampling.
    spectrumInput.Convert(samples, wave);
    KeepLast(wave, WaveLength);
    newSamples.insert(newSamples.end(), samples.begin(), samples.end());
    KeepLast(newSamples, MicrophoneModel::DesiredFrequency);
    if (Time().Time() < nextSampling)
        return;
    nextSampling = Time().Time() + MicrophoneModel::SamplingInterval;
    model.AddSamples(newSamples);
    // A spectrum needs a full window. The check for new samples keeps an old window from being
    // measured again when the microphone delivers nothing.
    if (!newSamples.empty() && wave.size() == WaveLength)
        model.AddSpectrum(Engine::Spectrum(wave), Engine::Mixer::Frequency);
    newSamples.clear();
}

} // namespace Programming
