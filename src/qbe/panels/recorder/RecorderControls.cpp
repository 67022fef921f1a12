/*
 * Gives the dialog's controls their colors, selection and movement. Clicks on the voice buttons
 * lead to one shared selection, which recolors the buttons before it raises its event. The sliders
 * and the progress bar, once started, move on over several frames until they reach their target or
 * are stopped.
 */
#include "RecorderControls.h"

#include "engine/core/Clock.h"

namespace Programming {

using namespace Engine;
using namespace Common::Kit;

void ControlButton::SetButtonState(ButtonState newState) {
    bool isActive = newState == ButtonState::Active;
    SetInteractable(newState == ButtonState::Normal);
    Hold(isActive);
    edge->SetColor(isActive ? Hex(0x000000) : colors.edge);
    BackgroundImage->SetColor(isActive ? Ink : colors.face);
    IconImage->SetColor(isActive ? Paper : newState == ButtonState::InActive ? colors.edge : colors.ink);
}

void FilterButton::SetSelection(bool selected) {
    Hold(selected);
    edge->SetColor(selected ? Hex(0x000000) : Edge);
    BackgroundImage->SetColor(selected ? Ink : Field);
    inside->SetColor(selected ? Paper : Field);
    IndicatorImage->SetColor(selected ? Pin : Track);
}

void UserRecordedSoundFilterButtons::Created() {
    for (auto& button : FilterButtons)
        button->Clicked.Add(this, [this, button] { SelectFilter(button->FilterName); });
}

void UserRecordedSoundFilterButtons::SelectFilter(const std::string& filterName) {
    // A second click on the selected voice clears the name. An empty name clears it too, and the
    // event is raised even if nothing was selected before.
    selectedFilterName = filterName == selectedFilterName ? "" : filterName;
    for (auto& button : FilterButtons)
        button->SetSelection(button->FilterName == selectedFilterName);
    OnFilterSelected(selectedFilterName);
}

void AnimationSlider::AnimateToValue(float targetValue) {
    glide.Stop();
    if (targetValue != Value())
        glide.OverSeconds(0.3f).Start(Value(), targetValue, [this](float value) { SetValue(value, Notify::No); });
}

// A press during the animation stops the slider at its current position.
void AnimationSlider::PointerDown(Pointer& pointer) {
    if (IsAnimating() && CanInteract()) {
        glide.Stop();
        // The animation moved the slider silently, so listeners learn only here at which value it
        // stopped.
        Changed(Value());
    }
    Slider::PointerDown(pointer);
}

void AudioProgressBar::StartAnimation(float startTime, float newStopTime) {
    time = startTime;
    stopTime = newStopTime;
    BarImage->SetActive(true);
    Place();
}

void AudioProgressBar::Update() {
    if (!BarImage->IsActiveSelf())
        return;
    // Counts in seconds of the sound: at pitch 1.5, two real seconds move the bar by three.
    time += Time().DeltaTime() * pitch;
    if (time >= stopTime)
        StopAnimation();
    else
        Place();
}

void AudioProgressBar::Place() {
    float share = time / MicrophoneModel::RecordUserLength;
    // Both anchors share one horizontal position, so the bar spans the full height there: 1.5 of 6
    // seconds gives 0.25.
    BarImage->Rect().SetAnchors({share, 0}, {share, 1});
}

} // namespace Programming
