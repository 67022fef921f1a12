#pragma once

#include "MicrophoneModel.h"
#include "engine/scene/Component.h"
#include "engine/sound/Mixer.h"
#include "engine/sound/Resampler.h"
#include "foundation/managers/IManager.h"
#include "qbe/persistence/RecordVisitors.h"

#include <functional>
#include <optional>

namespace Programming {

// Has the device's microphone. It listens while a block of the open project reads the level, and records for the
// recorder; meanwhile it does not listen. Without a microphone, or when the user refuses it, all of this works and
// nothing is heard. While the app is paused, the microphone is off.
class MicrophoneManager final : public Engine::Component, public Common::IManager {
public:
    static Engine::Ref<MicrophoneManager> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;
    void TearDown() override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override { return Common::ManagerTypes(); }

    const MicrophoneModel& Model() const { return model; }

    // Asks the user for the microphone, also if he refused it before, and looks whether there is one. Whoever wants to
    // record does so first, and waits for the answer.
    void Prepare();
    // None while nobody has answered.
    std::optional<bool> IsAllowed() const { return isAsking ? std::nullopt : isAllowed; }

    // Switches it on for a recording: some take a second until they hear something. It is warm then, or will never be.
    void WarmUp();
    bool IsWarm() const;

    // Calls back once: after six seconds, or inside `StopRecording`.
    void RecordForSeconds(std::function<void()> onRecordingComplete);
    void StopRecording();
    bool IsRecording() const { return isRecording; }

    // The last recording, or none: without a microphone nothing is recorded. It has its full length from the first
    // moment on, with silence where nothing was recorded yet. Once it is stored or dropped, forget it: the next one who
    // asks would take it for his.
    Engine::ClipPtr TryGetRecordedClip() const { return recordedClip; }
    void ForgetRecordedClip() { recordedClip = nullptr; }

    // In seconds. Setting it to nothing or less means the time since the recording began.
    float RecordingLength() const { return recordingLength; }
    void SetRecordingLength(float length);

    void SetListeningState(bool enabled);
    // Whoever closes a project calls it.
    void ResetMicrophoneState();

    void Update() override;
    void PauseChanged(bool paused) override;

private:
    std::vector<float> Take();
    void Listen();
    void Record();
    // Switches the device on or off, as it is needed now.
    void UpdateDevice();

    MicrophoneModel model;
    IsOperationInUseBlockVisitor operationInUseVisitor{"MicrophoneLevel",
                                                       [this](bool isInUse) { SetListeningState(isInUse); }};
    std::optional<bool> isAllowed; // none until the user was asked
    bool isAsking = false;

    bool isListening = false, isRecording = false, isWarmingUp = false, hasHeard = false, isPaused = false;
    double nextSampling = 0, recordingStarted = 0, warmUpEnd = 0; // seconds of the engine's time
    std::vector<float> newSamples;                                // since the last sampling
    Engine::Resampler spectrumInput{MicrophoneModel::DesiredFrequency, Engine::Mixer::Frequency};
    std::vector<float> wave; // the end of what was heard, for the spectrum

    Engine::ClipPtr recordedClip;
    std::size_t recordedSamples = 0;
    float recordingLength = 0;
    std::function<void()> activeRecordingCallback;
};

} // namespace Programming
