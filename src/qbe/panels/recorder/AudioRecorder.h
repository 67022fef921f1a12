#pragma once

#include "AudioRecordingDialog.h"

namespace Programming {

// Opens the dialog for recording a sound. Only one dialog is open at a time.
class AudioRecorder final : public Engine::Component, public Common::IManager {
public:
    // Creates the recorder with an `Engine::Canvas`, the surface on which its dialog is drawn.
    // `Common::DialogController` finds this surface by its name and shows its own dialogs there, too.
    static Engine::Object& Create(Engine::Object& parent);
    inline static Engine::Ref<AudioRecorder> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;
    void TearDown() override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override;

    // Opens the dialog for the sound with the number `DefaultSoundIndex` in `request.audioBank`. If the bank is null,
    // uses that of the project or custom block that is being edited.
    void OpenAudioRecorder(AudioRecordingDialog::Request request);
    // Closes the dialog and keeps what is being recorded. With `forceClose`, this happens at once, otherwise in the
    // next frame. Use `forceClose` when a project is closed, because its recordings are then unloaded.
    void CloseAudioRecorder(bool ignoreOnDialogClosedCallback, bool forceClose);

    // The names of the dialog's buttons, and the areas that they cover, in pixels from the top left corner of the
    // screen.
    using ButtonAreas = std::map<std::string, Engine::Area>;
    Engine::Event<const ButtonAreas&> OnAudioRecordingDialogOpened;
    Engine::Event<> OnAudioRecordingDialogClosed;
    Engine::Event<> OnAudioRecordingDialogStartsRecording;
    Engine::Event<bool> OnAudioRecordingDialogStopsRecording; // true if the recording was stopped early

    // The request to the icon picker. Its callbacks are called when the picker covers the dialog, when the user has
    // chosen an icon, and when the picker begins to close.
    struct IconRequest {
        std::function<void()> onInitialAnimationDone;
        AudioRecordingDialog::IconAction onConfirm;
        std::function<void()> onStartingToClose;
        std::string currentSelection;
    };
    std::function<void(IconRequest)> ShowIconPicker;

private:
    Engine::Ref<AudioRecordingDialog> ActiveAudioRecorderDialog;
};

} // namespace Programming
