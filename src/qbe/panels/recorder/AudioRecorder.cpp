/*
 * Opens and closes the recording dialog on a canvas of its own. `OpenAudioRecorder` chooses an
 * audio bank if the request has none, activates the canvas, replaces the previous dialog and then
 * starts the new one. The methods are tied together by `ActiveAudioRecorderDialog`: closing and
 * tearing down act on the dialog that it refers to, and do nothing if it is null.
 */
#include "AudioRecorder.h"

#include "foundation/util/PlatformSettings.h"
#include "qbe/execution/control/ExecutionEngine.h"
#include "qbe/project/ProjectLifespan.h"
#include "qbe/sound/MicrophoneManager.h"

namespace Programming {

using namespace Engine;

// Returns the recordings of the project, or of the custom block that is being edited.
static std::shared_ptr<CustomAudioBank> CurrentAudioBank() {
    auto& canvas = ProjectLifespan::Canvases().Current();
    if (canvas && !canvas->IsMainProgram())
        return canvas->EditedBlock()->compositeBlockAudioBank;
    auto& sounds = ExecutionEngine::Instance->ExecutionEnvironment().ProjectAudioBank;
    // Null if the project's bank is of another type. The dialog then opens without a stored
    // recording.
    return std::dynamic_pointer_cast<CustomAudioBank>(sounds);
}

Object& AudioRecorder::Create(Object& parent) {
    auto& canvas = parent.AddChild("AudioRecorderCanvas");
    canvas.Add<Canvas>(CanvasLook{.order = 30, .reference = {1280, 800}, .leastWidth = 884});
    canvas.Add<AudioRecorder>();
    return canvas;
}

std::optional<Common::ManagerTypes> AudioRecorder::DependencyTypes() const {
    return Common::DependsOn<MicrophoneManager, AudioPlaybackEngine>();
}

void AudioRecorder::Initialize(const Common::ManagerBundle*) {
    Instance = this;
}

void AudioRecorder::TearDown() {
    if (ActiveAudioRecorderDialog)
        ActiveAudioRecorderDialog->CloseAudioRecordingDialog(false);
}

void AudioRecorder::OpenAudioRecorder(AudioRecordingDialog::Request request) {
    if (!request.audioBank)
        request.audioBank = CurrentAudioBank();
    GetObject().Get<Canvas>().SetReferenceSize({1280, Common::PlatformUtil::ScreenHeight()}, 1);
    GetObject().SetActive(true);
    Ref<AudioRecordingDialog> dialog = AudioRecordingDialog::Open(*this, std::move(request));
    // The new dialog is registered before the old one closes, so that a listener that calls this
    // method again finds and closes it.
    if (auto last = std::exchange(ActiveAudioRecorderDialog, dialog))
        last->CloseAudioRecordingDialog(true);
    // Closing the previous dialog notifies listeners. If one of them has opened another dialog, `dialog` was closed,
    // too, and is null.
    if (dialog)
        dialog->ShowRecording();
}

void AudioRecorder::CloseAudioRecorder(bool ignoreOnDialogClosedCallback, bool forceClose) {
    if (!ActiveAudioRecorderDialog)
        return;
    // This has to come first, because closing calls that action.
    if (ignoreOnDialogClosedCallback)
        ActiveAudioRecorderDialog->ForgetClosedAction();
    if (forceClose)
        ActiveAudioRecorderDialog->CloseAudioRecordingDialog(true);
    else
        ActiveAudioRecorderDialog->OnCloseClicked();
}

} // namespace Programming
