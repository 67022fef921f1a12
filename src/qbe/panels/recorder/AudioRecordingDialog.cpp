/*
 * Describes the recording dialog as a tree of nodes and runs it as a state machine. `Open` creates
 * the dialog, and `ShowRecording` must follow to load the stored recording. A tap on the record
 * button leads through permission and warm-up, which `Update` polls, to a recording, whose end
 * stores the clip in the request's audio bank. `ReadRecording` then takes clip, trim times and
 * state from the bank again, so the bank decides what is shown. `Save` changes the bank, and
 * `PersistAudioClips` has it write its files.
 */
#include "AudioRecordingDialog.h"

#include "AudioRecorder.h"
#include "engine/core/FrameLoop.h"
#include "engine/services/Saving.h"
#include "engine/ui/Pointers.h"
#include "foundation/ui/dialogs/InputBlockerManager.h"
#include "qbe/sound/MicrophoneManager.h"

namespace Programming {

using namespace Engine;
using namespace Common::Kit;

namespace {

constexpr Vector2 waveformSize{626, 204};
// With the trim handles, the user cuts off the beginning and the end of a recording. These constants tell how far the
// touch area of a handle extends outside and inside the part that is kept, and above and below the waveform.
constexpr float gripOutside = 36, gripInside = 26, gripAbove = 8, gripBelow = 54;

// The radius is computed from the offsets alone, so the placement needs a fixed size. A stretched
// one would give a wrong radius.
template <class DiscButton, class... Parts>
Node Disc(const std::string& name, DiscButton button, Ref<DiscButton>& made, Placement placement, Parts&&... parts) {
    float radius = (placement.offsetMax.x - placement.offsetMin.x) / 2;
    button.edgeHeight = 5;
    Node node{name, placement, Node{"Edge", Stretched({0, -5, 0, 5}), Piece(radius, Edge) >> button.edge},
              Node{"Face", Stretched(), Piece(radius, Field) >> button.BackgroundImage, ScreenSpaceMonoReporter(name),
                   std::forward<Parts>(parts)...} >>
                  button.face};
    node.Add(std::move(button) >> made);
    return node;
}

Node Control(const std::string& name, const char* icon, Ref<ControlButton>& made, Placement placement,
             const ButtonColors& colors = {}) {
    ControlButton button(colors);
    float size = (placement.offsetMax.x - placement.offsetMin.x) / 2;
    Node image{"Icon", Sized(size, size),
               Image({.sprite = icon, .keepsAspect = true, .receivesPointer = false}) >> button.IconImage};
    return Disc(name, std::move(button), made, placement, std::move(image));
}

// The voices are 100 apart, from 444 to 744. The last one ends at 744 + 88 = 832, which leaves 28
// of the window's width of 860. Each name is also the name of the filter.
Node Voices(Ref<UserRecordedSoundFilterButtons>& made) {
    constexpr std::pair<const char*, const char*> voices[]{{"Chipmunk", "recorder/chipmunk.svg"},
                                                           {"Monster", "recorder/monster.svg"},
                                                           {"Brontel", "recorder/robot.svg"},
                                                           {"SlowMo", "recorder/sloth.svg"}};
    UserRecordedSoundFilterButtons buttons;
    Node node{"Voices", Stretched()};
    float x = 444;
    for (auto [name, picture] : voices) {
        FilterButton button;
        button.FilterName = name;
        Node inside{"Inside", Sized(74, 74), Piece(37, Field) >> button.inside,
                    Node{"Picture", Sized(57, 57), Image({.sprite = picture, .receivesPointer = false})}};
        // Centered below its button: 39 + 10 / 2 is 44, half of the button's width.
        Node indicator{"Indicator", Anchored(Place::BottomLeft, 10, 10, x + 39, 25),
                       Piece(5, Track) >> button.IndicatorImage};
        node.Add(Disc(name, std::move(button), buttons.FilterButtons.emplace_back(),
                      Anchored(Place::BottomLeft, 88, 88, x, 50), std::move(inside)));
        node.Add(std::move(indicator));
        x += 100;
    }
    node.Add(std::move(buttons) >> made);
    return node;
}

// A trim handle: a vertical bar over the waveform, with a round grip below it. Its touch area is larger on the outer
// side, so that the user can still separate the two handles when they are at the same position.
Node Trim(const char* name, Ref<AnimationSlider>& slider, bool isLeft) {
    auto look = [](float radius, Color color) {
        Image piece = Piece(radius, color);
        piece.SetReceivesPointer(false);
        return piece;
    };
    Vector2 side = isLeft ? Place::BottomLeft : Place::BottomRight;
    // The left handle reaches 36 to the left of its position and 26 to the right, the right handle
    // 26 and 36. Bar and knob are placed from the outer edge, so they stay at the position when
    // `ResizeOverlay` narrows the inner side.
    float left = isLeft ? gripOutside : gripInside, right = gripOutside + gripInside - left;
    float post = isLeft ? gripOutside : -gripOutside;
    return {name, Stretched(), AnimationSlider() >> slider,
            Node{"Handle", Placement{{0, 0}, {0, 1}, Place::Center, {-left, -gripBelow}, {right, gripAbove}},
                 Image({.color = {0, 0, 0, 0}}),
                 Node{"Post", Placement{{side.x, 0}, {side.x, 1}, Place::Center, {post - 6, 32}, {post + 6, 0}},
                      look(6, Ink)},
                 Node{"Shadow", Anchored(side, 52, 52, gripOutside - 26), look(26, Hex(0x000000, 0.18f))},
                 Node{"Knob", Anchored(side, 52, 52, gripOutside - 26, 4), look(26, Ink),
                      Node{"Dot", Sized(16, 16), look(8, Pin)}}}};
}

// The layers follow from back to front. `keptPart` clips `keptColor` to the range between the
// handles, so the mat shows where the recording is cut off.
Node Waveform(AudioRecordingDialog& view) {
    constexpr Color sound = Hex(0x6796F5);
    AudioProgressBar progress;
    Node bar{"Bar", Placement{{0, 0}, {0, 1}, Place::Center, {-2.5f, 0}, {2.5f, 8}}, Piece(2.5f, Pin), Hidden,
             Node{"Head", Anchored(Place::Top, 18, 18, 0, -9), Piece(9, Pin)}};
    progress.BarImage = bar.Get();
    return {"Waveform",
            Anchored(Place::TopLeft, waveformSize.x, waveformSize.y, 117, 44),
            Piece(20, Mat),
            Node{"Kept", Stretched(), ClipRectangle(),
                 Node{"Color", Anchored(Place::Left, waveformSize.x, waveformSize.y), Piece(20, sound)} >>
                     view.keptColor} >>
                view.keptPart,
            Node{"Bars", Stretched(), DrawWaveform() >> view.DrawWaveform,
                 Image({.receivesPointer = false}) >> view.WaveformImage},
            Node{"Progress", Stretched(), std::move(progress) >> view.ProgressBar, std::move(bar)},
            Trim("Begin", view.LeftSlider, true),
            Trim("End", view.RightSlider, false)};
}

// Describes the recording dialog. Its `order` is lower than that of the icon picker, which opens above the dialog.
Node RecordingDialogTemplate(AudioRecordingDialog& view) {
    return {"AudioRecordingDialog",
            Stretched(),
            Canvas({.order = 20}),
            Group() >> view.visibility,
            Node{"Behind", Stretched(), Image({.color = Hex(0x1C2B33, 0.55f)})},
            Panel("Window", Sized(860, 476), 32,
                  Control("ChangeIcon", "recorder/icon.svg", view.BigLibraryButton,
                          Anchored(Place::TopLeft, 56, 56, 24, 24)),
                  Control("Close", "ui/icons/close.svg", view.CloseButton, Anchored(Place::TopRight, 56, 56, 24, 24)),
                  Waveform(view),
                  Control("Record", "recorder/record.svg", view.recordingButton,
                          Anchored(Place::BottomLeft, 80, 80, 28, 54), MainAction),
                  Control("Play", "recorder/play.svg", view.playButton, Anchored(Place::BottomLeft, 64, 64, 120, 62)),
                  Control("Stop", "recorder/stop.svg", view.stopButton, Anchored(Place::BottomLeft, 64, 64, 196, 62)),
                  Control("ResetFilters", "recorder/own-voice.svg", view.ResetFiltersButton,
                          Anchored(Place::BottomLeft, 56, 56, 376, 66)),
                  Voices(view.filterButtons))};
}

// Limits a time to the greatest length of a recording, because stored values can be invalid.
float OnTimeline(float time) {
    // NaN fails the comparison, too, and becomes 0 like a negative time.
    return time > 0 ? std::min<float>(time, MicrophoneModel::RecordUserLength) : 0;
}

} // namespace

// Reads nothing from the audio bank yet. The caller can first close a previous dialog, which may
// still save to the same bank, and then call `ShowRecording`.
AudioRecordingDialog& AudioRecordingDialog::Open(AudioRecorder& audioRecorder, Request request) {
    auto& dialog = Instantiate(RecordingDialogTemplate, audioRecorder.GetObject());
    dialog.audioRecorder = audioRecorder;
    dialog.request = std::move(request);
    return dialog;
}

void AudioRecordingDialog::Created() {
    // The texture has half the width and height of `waveformSize`.
    WaveformImage->SetSprite(DrawWaveform->Initialize(313, 102));
    CloseButton->Clicked.Add(this, &AudioRecordingDialog::OnCloseClicked);
    BigLibraryButton->Clicked.Add(this, &AudioRecordingDialog::ChooseIcon);
    recordingButton->Clicked.Add(this, &AudioRecordingDialog::Record);
    playButton->Clicked.Add(this, &AudioRecordingDialog::Play);
    stopButton->Clicked.Add(this, &AudioRecordingDialog::StopPlayBackAndRecording);
    ResetFiltersButton->Clicked.Add(this, [this] { filterButtons->ResetFilters(); });
    ResetFiltersButton->SetButtonState(ButtonState::Normal);
    // The begin cannot pass the end: with an end of 2, a drag to 3 gives 2, and the handle is set
    // back. `Notify::No` keeps this correction from calling the handler again. The trim goes to
    // the bank now, but the files are written by a later `PersistAudioClips`.
    LeftSlider->Changed.Add(this, [this](float time) {
        beginTime = std::min(time, endTime);
        LeftSlider->SetValue(beginTime, Notify::No);
        Save(currentClip);
    });
    RightSlider->Changed.Add(this, [this](float time) {
        endTime = std::max(time, beginTime);
        RightSlider->SetValue(endTime, Notify::No);
        Save(currentClip);
    });
    oneFinger = Pointers::Current().HoldOneFinger();
    UpdateUIStates(DialogState::NoSound);
}

void AudioRecordingDialog::ShowRecording() {
    ReadRecording();
    LeftSlider->SetValue(beginTime, Notify::No);
    RightSlider->SetValue(endTime, Notify::No);
    if (auto recording = StoredRecording())
        filterButtons->SelectFilter(recording->FilterName.value_or(""));
    // Connected only after the stored filter was selected, so that restoring it is not handled as
    // a choice of the user and saved again.
    filterButtons->OnFilterSelected.Add(this, &AudioRecordingDialog::FilterSelected);
    visibility->SetAlpha(0);
    fade.OverSeconds(0.15f).Start(0, 1, [shown = visibility](float alpha) {
        // The tween can still run once after the dialog was closed. `shown` is null then.
        if (shown)
            shown->SetAlpha(alpha);
    });
    StartRoutine(ReportButtons(this));
}

// The areas are keyed by the names given to `Disc`, such as "Record". A second button with the
// same name would replace the first.
Routine AudioRecordingDialog::ReportButtons(AudioRecordingDialog* self) {
    co_await NextFrame();
    AudioRecorder::ButtonAreas areas;
    for (auto reporter : self->GetObject().FindAllInChildren<ScreenSpaceMonoReporter>())
        areas[reporter->name] = reporter->GetScreenSpaceRect();
    self->audioRecorder->OnAudioRecordingDialogOpened(areas);
}

// Sets the state and derives the controls from it. The filter buttons are left alone, so a voice
// can also be chosen during playback, which `FilterSelected` handles.
void AudioRecordingDialog::UpdateUIStates(DialogState state) {
    using enum ButtonState;
    struct Row {
        ButtonState record, play, stop, others;
    };
    // The states of the buttons in each `DialogState`.
    constexpr Row rows[]{
        {Normal, InActive, InActive, Normal},     // NoSound
        {Normal, Normal, InActive, Normal},       // Stopped
        {InActive, Active, Normal, InActive},     // Playing
        {Active, InActive, Normal, InActive},     // Recording
        {InActive, InActive, InActive, InActive}, // SlidersIsAnimating
    };
    currentState = state;
    // A change of state cancels a pending start. If the user taps Play while the microphone's
    // permission is still undecided, no recording starts later.
    waitsForMicrophone = false;
    // The rows must have the order of `DialogState`, because its value is the index.
    auto& row = rows[static_cast<std::size_t>(state)];
    recordingButton->SetButtonState(row.record);
    playButton->SetButtonState(row.play);
    stopButton->SetButtonState(row.stop);
    BigLibraryButton->SetButtonState(row.others);
    CloseButton->SetButtonState(row.others);
    LeftSlider->SetInteractable(row.others == Normal);
    RightSlider->SetInteractable(row.others == Normal);
}

void AudioRecordingDialog::Update() {
    ResizeOverlay();
    StartRecordingWhenReady();
}

void AudioRecordingDialog::ResizeOverlay() {
    // Example: with handles at 0.50 and 0.54, half of the space is 0.04 * 626 / 2, about 12.5,
    // which replaces 26 as the inner reach. At equal positions it is 0, and only the outer sides
    // remain.
    float begin = LeftSlider->NormalizedValue(), end = RightSlider->NormalizedValue();
    // If the handles are close to each other, each touch area gets half of the space between them.
    float inside = std::min(gripInside, (end - begin) * waveformSize.x / 2);
    LeftSlider->Handle()->Rect().SetOffsetMax({inside, gripAbove});
    RightSlider->Handle()->Rect().SetOffsetMin({-inside, -gripBelow});
    keptPart->Rect().SetAnchors({begin, 0}, {end, 1});
    // Moves the color back by as far as its clipping parent has moved, so that it stays aligned
    // with the waveform. A begin of 0.25 puts the parent at 156.5 and the color at -156.5 within
    // it.
    keptColor->Rect().SetAnchoredPosition({-begin * waveformSize.x, 0});
    auto& waveform = *DrawWaveform;
    bool hasMoved =
        waveform.BeginRecordingTime != LeftSlider->Value() || waveform.EndRecordingTime != RightSlider->Value();
    waveform.BeginRecordingTime = LeftSlider->Value();
    waveform.EndRecordingTime = RightSlider->Value();
    if (hasMoved)
        waveform.Refresh();
}

void AudioRecordingDialog::Record() {
    waitsForMicrophone = true;
    MicrophoneManager::Instance->Prepare();
    StartRecordingWhenReady();
}

// Starts a recording in two steps, spread over several calls. Once the permission is granted, the
// microphone warms up while the handles move to the full length. When it is warm and both handles
// have arrived, the recording begins. If permission is denied, the state stays as it was.
void AudioRecordingDialog::StartRecordingWhenReady() {
    auto& microphone = *MicrophoneManager::Instance;
    if (waitsForMicrophone && microphone.IsAllowed()) {
        waitsForMicrophone = false;
        if (!*microphone.IsAllowed())
            return;
        microphone.WarmUp();
        LeftSlider->AnimateToValue(0);
        RightSlider->AnimateToValue(MicrophoneModel::RecordUserLength);
        UpdateUIStates(DialogState::SlidersIsAnimating);
    } else if (currentState == DialogState::SlidersIsAnimating && microphone.IsWarm() && !LeftSlider->IsAnimating() &&
               !RightSlider->IsAnimating()) {
        recordingUserInterrupted = false;
        microphone.RecordForSeconds(IfExists(this, [this] { RecordingFinished(); }));
        UpdateUIStates(DialogState::Recording);
        if (auto clip = microphone.TryGetRecordedClip())
            DrawWaveform->StartRecordingRendering(clip);
        // Playback can have left the pitch of a filter here, but a recording runs at normal speed.
        ProgressBar->pitch = 1;
        ProgressBar->StartAnimation(0, MicrophoneModel::RecordUserLength);
        audioRecorder->OnAudioRecordingDialogStartsRecording();
    }
}

// The order matters: `Save` comes before `ReadRecording`, which takes `currentClip` and the trim
// from the bank, and `PersistAudioClips` follows, because it does nothing without `currentClip`. A
// new recording is kept in full, up to the limit of `OnTimeline`.
void AudioRecordingDialog::RecordingFinished() {
    auto& microphone = *MicrophoneManager::Instance;
    // Without a new clip, for example because there is no microphone, the previous recording is kept.
    if (auto clip = microphone.TryGetRecordedClip()) {
        microphone.ForgetRecordedClip();
        somethingRecorded = true;
        beginTime = 0;
        endTime = OnTimeline(microphone.RecordingLength());
        Save(clip);
    }
    ProgressBar->StopAnimation();
    ReadRecording();
    ShowTrim();
    PersistAudioClips();
    audioRecorder->OnAudioRecordingDialogStopsRecording(recordingUserInterrupted);
}

void AudioRecordingDialog::Play() {
    auto& engine = *AudioPlaybackEngine::Instance;
    auto& bank = *request.audioBank;
    currentlyPlayingJob = engine.PlayAudioClip({.audioClip = bank.GetAudioClip(bank.DefaultSoundIndex()),
                                                .filterChannel = 0,
                                                .OnDonePlayingSounds = IfExists(this, [this] { PlaybackFinished(); }),
                                                .serializedAudioClip = StoredRecording()});
    ProgressBar->pitch = engine.GetPitch(filterButtons->SelectedFilterName());
    ProgressBar->StartAnimation(beginTime, endTime);
    UpdateUIStates(DialogState::Playing);
}

// Runs when the sound has ended by itself and also from `StopPlayBackAndRecording`. It writes the
// files, because `FilterSelected` only saves to the bank while a sound is playing.
void AudioRecordingDialog::PlaybackFinished() {
    currentlyPlayingJob = nullptr;
    ProgressBar->StopAnimation();
    UpdateUIStates(DialogState::Stopped);
    PersistAudioClips();
}

void AudioRecordingDialog::StopPlayBackAndRecording() {
    if (currentState == DialogState::Recording) {
        // Set before stopping, because `RecordingFinished` passes the flag on to the listeners.
        recordingUserInterrupted = true;
        MicrophoneManager::Instance->StopRecording();
    } else if (currentlyPlayingJob) {
        currentlyPlayingJob->StopPlayback(true);
        PlaybackFinished();
    } else if (currentState == DialogState::SlidersIsAnimating) {
        // The recording itself has not begun in this state, so `RecordingFinished` is not due to
        // run. The stored recording and its trim are restored here instead.
        MicrophoneManager::Instance->StopRecording();
        ReadRecording();
        ShowTrim();
    }
}

void AudioRecordingDialog::FilterSelected(const std::string& filterName) {
    Save(currentClip);
    if (auto source = currentlyPlayingJob ? currentlyPlayingJob->AudioSource() : nullptr) {
        auto& engine = *AudioPlaybackEngine::Instance;
        engine.SetUserRecordedSoundFilter(*source, filterName);
        ProgressBar->pitch = engine.GetPitch(filterName);
    } else if (currentState == DialogState::Stopped) {
        PersistAudioClips();
    }
}

CustomAudioBank::Recording AudioRecordingDialog::StoredRecording() const {
    auto& bank = request.audioBank;
    return bank ? bank->GetAudioInfo(bank->DefaultSoundIndex()) : nullptr;
}

void AudioRecordingDialog::ReadRecording() {
    auto recording = StoredRecording();
    currentClip = recording ? AudioUtils::GetAudioClipFromSerializedClip(*recording) : nullptr;
    beginTime = recording ? OnTimeline(recording->ClipBeginTime) : 0;
    // Keeps the end from lying before the begin: within the limit, a stored begin of 3 and end of
    // 2 give 3 for both.
    endTime = recording ? std::max(beginTime, OnTimeline(recording->ClipEndTime)) : MicrophoneModel::RecordUserLength;
    DrawWaveform->DrawWaveformToTexture(currentClip);
    UpdateUIStates(recording ? DialogState::Stopped : DialogState::NoSound);
}

void AudioRecordingDialog::ShowTrim() {
    LeftSlider->AnimateToValue(beginTime);
    RightSlider->AnimateToValue(endTime);
}

// The clip is a parameter because `RecordingFinished` saves a new one while `currentClip` still
// holds the previous one. An empty filter name is stored as no filter.
void AudioRecordingDialog::Save(const ClipPtr& clip) {
    auto& bank = request.audioBank;
    auto& filter = filterButtons->SelectedFilterName();
    if (bank)
        bank->StoreAudioClip(bank->DefaultSoundIndex(), clip, beginTime, endTime,
                             filter.empty() ? std::nullopt : std::optional(filter));
}

// `currentClip` is only set by `ReadRecording`, from a recording in the bank, so if it is not
// null, the bank is not null either.
void AudioRecordingDialog::PersistAudioClips() {
    if (currentClip)
        GuardSaving("saving a recording", [this] { request.audioBank->SaveAudioFiles(); });
}

// The callbacks are wrapped in `IfExists`, because the dialog can be closed while the picker is
// open. The chosen path stays in the request as the initial selection for the next time.
void AudioRecordingDialog::ChooseIcon() {
    auto show = IfExists(this, [this](bool isVisible) { SetVisible(isVisible); });
    auto choose = IfExists(this, [this](const std::string& iconPath) {
        request.selectedIconPath = iconPath;
        if (request.onIconChanged)
            request.onIconChanged(iconPath);
    });
    if (audioRecorder->ShowIconPicker)
        audioRecorder->ShowIconPicker({.onInitialAnimationDone = [show] { show(false); },
                                       .onConfirm = choose,
                                       .onStartingToClose = [show] { show(true); },
                                       .currentSelection = request.selectedIconPath});
}

// Hides the dialog while the icon picker covers it. The dialog stays active, because it can be closed during that time.
void AudioRecordingDialog::SetVisible(bool isVisible) {
    visibility->SetAlpha(isVisible ? 1 : 0);
    visibility->SetBlocksPointer(isVisible);
}

// Only the beginning of a pause has an effect. What is stopped then does not resume afterwards.
void AudioRecordingDialog::PauseChanged(bool paused) {
    if (!paused)
        return;
    StopPlayBackAndRecording();
    PersistAudioClips();
}

// Waits for the frame loop, so that the dialog is not destroyed while its own button still handles
// the tap.
void AudioRecordingDialog::OnCloseClicked() {
    FrameLoop::Current().Post(IfExists(this, [this] { CloseAudioRecordingDialog(false); }));
}

// Closes at once in both cases; `forceClose` is only passed on to the caller. `isClosed` is set
// first, so that a second call, from a listener or from `Destroyed`, does nothing. The listeners
// are told last, when the recording is saved and another dialog can be opened. Members are still
// used after `Destroy`, so the object must live until this method returns.
void AudioRecordingDialog::CloseAudioRecordingDialog(bool forceClose) {
    if (std::exchange(isClosed, true))
        return;
    Guard("the end of a recording", [this] { StopPlayBackAndRecording(); });
    PersistAudioClips();
    if (auto blockers = Common::InputBlockerManager::Instance.Get())
        blockers->RemoveInputBlocker();
    GetObject().Destroy();
    oneFinger.reset();
    Guard("the recorder's caller", [&] {
        if (request.onDialogClosed)
            request.onDialogClosed(somethingRecorded, forceClose);
    });
    Guard("the recorder's end", [this] { audioRecorder->OnAudioRecordingDialogClosed(); });
}

// Saves the recording if the dialog is destroyed together with its parent, without having been closed.
void AudioRecordingDialog::Destroyed() {
    // A normal close has set the flag and saved already. Otherwise the recording is saved here,
    // but `onDialogClosed` is not called.
    if (std::exchange(isClosed, true))
        return;
    StopPlayBackAndRecording();
    PersistAudioClips();
}

} // namespace Programming
