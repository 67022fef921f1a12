#pragma once

#include "engine/ui/controls/Slider.h"
#include "foundation/ui/ScreenSpaceReporter.h"
#include "foundation/ui/kit/Kit.h"
#include "foundation/ui/tweening/Tweener.h"
#include "qbe/sound/MicrophoneModel.h"

// The controls of the recording dialog. Times are in seconds from the beginning of a sound, which is six seconds long
// at most.
namespace Programming {

enum class ButtonState { Normal, Active, InActive };

// Reports the area that a button of the dialog covers on the screen.
class ScreenSpaceMonoReporter final : public Common::ScreenSpaceReporter {
public:
    explicit ScreenSpaceMonoReporter(std::string buttonName) : name(std::move(buttonName)) {}
    const std::string name;

protected:
    const Engine::Graphic& AreaImage() const override { return GetObject().Get<Engine::Graphic>(); }
};

// The user can press this button in the state `Normal`. In the state `Active`, it is held down because its action is in
// progress.
class ControlButton final : public Common::Kit::SinkingButton {
public:
    explicit ControlButton(const Common::Kit::ButtonColors& normalColors) : colors(normalColors) {}

    Engine::Ref<Engine::Image> edge, BackgroundImage, IconImage;

    void SetButtonState(ButtonState newState);

private:
    Common::Kit::ButtonColors colors;
};

class FilterButton final : public Common::Kit::SinkingButton {
public:
    std::string FilterName;
    Engine::Ref<Engine::Image> edge, BackgroundImage, IndicatorImage, inside;

    void SetSelection(bool selected);
};

// The buttons for the voices: effects that make a recording sound like a monster or a robot, for example. At most one
// voice is selected.
class UserRecordedSoundFilterButtons final : public Engine::Component {
public:
    std::vector<Engine::Ref<FilterButton>> FilterButtons;
    Engine::Event<const std::string&> OnFilterSelected;

    // Empty for the original voice.
    const std::string& SelectedFilterName() const { return selectedFilterName; }
    // Selecting the same voice a second time switches it off.
    void SelectFilter(const std::string& filterName);
    void ResetFilters() { SelectFilter(""); }

    void Created() override;

private:
    std::string selectedFilterName;
};

// A slider for the beginning or the end of the part that is played. Moving it with an animation does not raise
// `Changed`.
class AnimationSlider final : public Engine::Slider {
public:
    AnimationSlider() : Slider({.maximum = MicrophoneModel::RecordUserLength}) {}

    void AnimateToValue(float targetValue);
    bool IsAnimating() const { return glide.IsRunning(); }

    void PointerDown(Engine::Pointer& pointer) override;

private:
    Tweening::FloatTweener glide;
};

// Shows the current position while a sound is recorded or played.
class AudioProgressBar final : public Engine::Component {
public:
    Engine::Ref<Engine::Object> BarImage;
    float pitch = 1; // how fast the sound is played

    void StartAnimation(float startTime, float newStopTime);
    void StopAnimation() { BarImage->SetActive(false); }
    void Update() override;

private:
    void Place();

    float time = 0, stopTime = 0;
};

} // namespace Programming
