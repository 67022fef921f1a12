#pragma once

#include "DrawWaveform.h"
#include "RecorderControls.h"
#include "qbe/persistence/sounds/CustomAudioBank.h"
#include "qbe/sound/AudioPlaybackEngine.h"

namespace Programming {

class AudioRecorder;

enum class DialogState { NoSound, Stopped, Playing, Recording, SlidersIsAnimating };

// The dialog in which the user records a sound, trims and plays it, and chooses a voice effect for it. Each change is
// at once passed to the audio bank, which keeps it in memory. The dialog lets the bank write to the disk after each
// recording, playback and choice of an effect, and when it closes.
class AudioRecordingDialog final : public Engine::Component {
public:
    using ClosedAction = std::function<void(bool somethingRecorded, bool isForced)>;
    using IconAction = std::function<void(const std::string& iconPath)>;

    struct Request {
        std::shared_ptr<CustomAudioBank> audioBank;
        ClosedAction onDialogClosed{};
        IconAction onIconChanged{};
        std::string selectedIconPath{};
    };
    static AudioRecordingDialog& Open(AudioRecorder& audioRecorder, Request request);
    // Reads the recording from the bank and shows it. `AudioRecorder` calls this after it has closed the previous
    // dialog, which may have stored a new recording.
    void ShowRecording();

    // Closes the dialog at once. A recording in progress is stopped and kept.
    void CloseAudioRecordingDialog(bool forceClose);
    // Closes the dialog in the next frame, when the click on the close button has been handled.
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
    // Saves the recording when the app is paused, because the system may end a paused app.
    void PauseChanged(bool paused) override;
    void Destroyed() override;

private:
    static Engine::Routine ReportButtons(AudioRecordingDialog* self);

    void UpdateUIStates(DialogState state);
    void ResizeOverlay();
    void ChooseIcon();
    void SetVisible(bool isVisible);

    void Record();
    // Called in every frame. Begins to record when the user has allowed it, the microphone is ready, and both trim
    // handles have returned to the ends of the waveform.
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
    Engine::ClipPtr currentClip; // the whole recording, before the user cuts off parts
    // The beginning and the end of the part that is played, in seconds. The sliders show these times, except while an
    // animation moves them.
    float beginTime = 0, endTime = MicrophoneModel::RecordUserLength;
    AudioJobPtr currentlyPlayingJob;
    bool waitsForMicrophone = false, somethingRecorded = false, recordingUserInterrupted = false, isClosed = false;
};

} // namespace Programming
