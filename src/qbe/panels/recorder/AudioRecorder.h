#pragma once

#include "AudioRecordingDialog.h"

namespace Programming {

// Opens the dialog in which a sound is recorded, one at a time, and tells the app what happens there.
class AudioRecorder final : public Engine::Component, public Common::IManager {
public:
    // Makes also the canvas that it lies on, where other dialogs are shown, too.
    static Engine::Object& Create(Engine::Object& parent);
    inline static Engine::Ref<AudioRecorder> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;
    void TearDown() override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override;

    // The recording has the bank's usual number. Without a bank it is that of the canvas that is edited.
    void OpenAudioRecorder(AudioRecordingDialog::Request request);
    // Whoever closes a project does so by force, before its recordings are unloaded: what is being recorded is kept.
    void CloseAudioRecorder(bool ignoreOnDialogClosedCallback, bool forceClose);

    using ButtonAreas = std::map<std::string, Engine::Area>; // by name, in pixels from the top left corner
    Engine::Event<const ButtonAreas&> OnAudioRecordingDialogOpened;
    Engine::Event<> OnAudioRecordingDialogClosed;
    Engine::Event<> OnAudioRecordingDialogStartsRecording;
    Engine::Event<bool> OnAudioRecordingDialogStopsRecording; // whether the user stopped it

    // What the icon picker is told. It calls back when it covers the dialog, with the icon that was chosen, and when it
    // begins to go.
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
