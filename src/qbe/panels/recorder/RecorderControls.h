#pragma once

#include "engine/ui/controls/Slider.h"
#include "foundation/ui/ScreenSpaceReporter.h"
#include "foundation/ui/kit/Kit.h"
#include "foundation/ui/tweening/Tweener.h"
#include "qbe/sound/MicrophoneModel.h"

// What the recording dialog is made of. Times are seconds into a sound, which takes six of them at most.
namespace Programming {

enum class ButtonState { Normal, Active, InActive };

// Says where a button is, so that the app can point at it.
class ScreenSpaceMonoReporter final : public Common::ScreenSpaceReporter {
public:
    explicit ScreenSpaceMonoReporter(std::string buttonName) : name(std::move(buttonName)) {}
    const std::string name;

protected:
    const Engine::Graphic& AreaImage() const override { return GetObject().Get<Engine::Graphic>(); }
};

// Can be pressed while it is normal. What goes on now holds it down.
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

// The voices, one of them at most.
class UserRecordedSoundFilterButtons final : public Engine::Component {
public:
    std::vector<Engine::Ref<FilterButton>> FilterButtons;
    Engine::Event<const std::string&> OnFilterSelected;

    // Empty for the sound's own voice.
    const std::string& SelectedFilterName() const { return selectedFilterName; }
    // A second time it switches the voice off.
    void SelectFilter(const std::string& filterName);
    void ResetFilters() { SelectFilter(""); }

    void Created() override;

private:
    std::string selectedFilterName;
};

// An end of what is played. It can glide to its place, which changes nothing.
class AnimationSlider final : public Engine::Slider {
public:
    AnimationSlider() : Slider({.maximum = MicrophoneModel::RecordUserLength}) {}

    void AnimateToValue(float targetValue);
    bool IsAnimating() const { return glide.IsRunning(); }

    void PointerDown(Engine::Pointer& pointer) override;

private:
    Tweening::FloatTweener glide;
};

// Runs along with the sound.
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
