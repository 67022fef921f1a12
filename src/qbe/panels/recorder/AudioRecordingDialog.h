#pragma once

#include "DrawWaveform.h"
#include "RecorderControls.h"
#include "qbe/persistence/sounds/CustomAudioBank.h"
#include "qbe/sound/AudioPlaybackEngine.h"

namespace Programming {

class AudioRecorder;

enum class DialogState { NoSound, Stopped, Playing, Recording, SlidersIsAnimating };

// Where a sound is recorded, trimmed, heard and given another voice. The bank has at once whatever is changed; its
// folder has it after each recording, each end of playback, each choice of a voice, and in the end.
class AudioRecordingDialog final : public Engine::Component {
public:
    // Whether something was recorded, and whether somebody else closed it.
    using ClosedAction = std::function<void(bool somethingRecorded, bool isForced)>;
    using IconAction = std::function<void(const std::string& iconPath)>;

    struct Request {
        std::shared_ptr<CustomAudioBank> audioBank;
        ClosedAction onDialogClosed{};
        IconAction onIconChanged{};
        std::string selectedIconPath{};
    };
    static AudioRecordingDialog& Open(AudioRecorder& audioRecorder, Request request);
    // Shows what the bank has, before anybody can touch anything.
    void ShowRecording();

    // Closes at once. Whatever still goes on is stopped, and kept.
    void CloseAudioRecordingDialog(bool forceClose);
    // The dialog closes in the next frame.
    void OnCloseClicked();
    void ForgetClosedAction() { request.onDialogClosed = nullptr; }

    Engine::Ref<Engine::Group> visibility;
    Engine::Ref<Engine::Object> keptPart, keptColor;
    Engine::Ref<Engine::Image> WaveformImage;
    Engine::Ref<Programming::DrawWaveform> DrawWaveform;
    Engine::Ref<AudioProgressBar> ProgressBar;
    Engine::Ref<AnimationSlider> LeftSlider, RightSlider;
    Engine::Ref<ControlButton> CloseButton, BigLibraryButton, ResetFiltersButton, recordingButton, playButton,
        stopButton;
    Engine::Ref<UserRecordedSoundFilterButtons> filterButtons;

    void Created() override;
    void Update() override;
    // There may be no further frame.
    void PauseChanged(bool paused) override;
    void Destroyed() override;

private:
    static Engine::Routine ReportButtons(AudioRecordingDialog* self);

    void UpdateUIStates(DialogState state);
    void ResizeOverlay();
    void ChooseIcon();
    void SetVisible(bool isVisible);

    void Record();
    // Once the user has answered, the microphone hears and the sliders are at both ends.
    void StartRecordingWhenReady();
    void RecordingFinished();
    void Play();
    void PlaybackFinished();
    void StopPlayBackAndRecording();
    void FilterSelected(const std::string& filterName);

    CustomAudioBank::Recording StoredRecording() const;
    void ReadRecording();
    void ShowTrim();
    void Save(const Engine::ClipPtr& clip);
    void PersistAudioClips();

    Engine::Ref<AudioRecorder> audioRecorder;
    Request request;
    std::shared_ptr<void> oneFinger;
    Tweening::FloatTweener fade;

    DialogState currentState = DialogState::NoSound;
    Engine::ClipPtr currentClip; // the whole recording
    // What is played of it. The sliders only show it.
    float beginTime = 0, endTime = MicrophoneModel::RecordUserLength;
    AudioJobPtr currentlyPlayingJob;
    bool waitsForMicrophone = false, somethingRecorded = false, recordingUserInterrupted = false, isClosed = false;
};

} // namespace Programming
