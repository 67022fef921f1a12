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

// Controls the device's microphone. It listens while the open project contains a block that reads the sound level,
// except during a recording. Without a microphone, or without the user's permission, all functions can still be called,
// but no sound arrives. While the app is paused, the microphone is off.
class MicrophoneManager final : public Engine::Component, public Common::IManager {
public:
    static Engine::Ref<MicrophoneManager> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;
    void TearDown() override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override { return Common::ManagerTypes(); }

    const MicrophoneModel& Model() const { return model; }

    // Asks the user for permission, unless it was already granted. Call this before recording, and wait until
    // `IsAllowed` returns a value.
    void Prepare();
    // Whether the app may use the microphone. Empty until the user has answered.
    std::optional<bool> IsAllowed() const { return isAsking ? std::nullopt : isAllowed; }

    // Switches the microphone on before a recording, because some microphones need a second until they deliver sound.
    // `IsWarm` returns true when sound has arrived, after two seconds, or if there is no microphone.
    void WarmUp();
    bool IsWarm() const;

    // Records for up to six seconds. The callback is called once, at the end or by `StopRecording`.
    void RecordForSeconds(std::function<void()> onRecordingComplete);
    void StopRecording();
    bool IsRecording() const { return isRecording; }

    // Returns the last recording, or null if nothing was recorded, for example without a microphone. The clip is always
    // six seconds long, and silent after the recorded part. Call `ForgetRecordedClip` after storing or discarding the
    // clip, because otherwise the next caller would take it for its own recording.
    Engine::ClipPtr TryGetRecordedClip() const { return recordedClip; }
    void ForgetRecordedClip() { recordedClip = nullptr; }

    // The length of the last recording, in seconds. `SetRecordingLength(0)` sets it to the time that has passed since
    // the recording began.
    float RecordingLength() const { return recordingLength; }
    void SetRecordingLength(float length);

    void SetListeningState(bool enabled);
    // Stops recording and listening. Called when a project is closed.
    void ResetMicrophoneState();

    void Update() override;
    void PauseChanged(bool paused) override;

private:
    std::vector<float> Take();
    void Listen();
    void Record();
    // Switches the device on or off, depending on whether it is needed.
    void UpdateDevice();

    MicrophoneModel model;
    IsOperationInUseBlockVisitor operationInUseVisitor{"MicrophoneLevel",
                                                       [this](bool isInUse) { SetListeningState(isInUse); }};
    std::optional<bool> isAllowed; // empty until the user has answered
    bool isAsking = false;

    bool isListening = false, isRecording = false, isWarmingUp = false, hasHeard = false, isPaused = false;
    double nextSampling = 0, recordingStarted = 0, warmUpEnd = 0; // points in time, as `Time().Time()` returns them
    std::vector<float> newSamples;                                // received since the volume was last calculated
    Engine::Resampler spectrumInput{MicrophoneModel::DesiredFrequency, Engine::Mixer::Frequency};
    std::vector<float> wave; // the latest samples, for the spectrum

    Engine::ClipPtr recordedClip;
    std::size_t recordedSamples = 0;
    float recordingLength = 0;
    std::function<void()> activeRecordingCallback;
};

} // namespace Programming
