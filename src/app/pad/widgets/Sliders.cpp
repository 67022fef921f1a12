#include "WidgetKinds.h"
#include "WidgetPlate.h"
#include "engine/ui/controls/Slider.h"
#include "foundation/util/Approximately.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

namespace {

// A slider that follows one finger at a time. While a finger holds the slider, other fingers cannot move it.
class DragSlider final : public Slider {
public:
    using Slider::Slider;

    Event<> Pressed, Released;

    void PointerDown(Pointer& pointer) override {
        if (holder)
            return;
        holder = pointer.id;
        Slider::PointerDown(pointer);
        Pressed();
    }
    void Drag(Pointer& pointer) override {
        if (holder == pointer.id)
            Slider::Drag(pointer);
    }
    void PointerUp(Pointer& pointer) override {
        Slider::PointerUp(pointer);
        if (holder == pointer.id)
            LetGo();
    }
    // Releases the slider, because a disabled component is not told when the finger is lifted.
    void Disabled() override { LetGo(); }

    bool IsHeld() const { return holder.has_value(); }
    void LetGo() {
        if (std::exchange(holder, {}))
            Released();
    }

private:
    std::optional<int> holder;
};

enum class KnobReleaseMode { Stay, AnimateBack, InstantZero };

class SliderWidget final : public ValueWidget<float> {
public:
    Ref<DragSlider> slider;
    // Only set for the slider that controls the volume of a radio. On a reset, this slider moves back to the given
    // volume, and the program receives each value on the way.
    std::optional<float> defaultVolumeLevel;

    void Created() override {
        ValueWidget::Created();
        if (defaultVolumeLevel)
            Show(*defaultVolumeLevel);
        tweener.OverSeconds(0.5f).EvaluatedBy(Tweening::Easings::ElasticOut());
        mover = slider->GetObject().Add<OnceAFrame>([this] { StartKnob(aim); });
        slider->Pressed.Add(this, [this] {
            tweener.Stop();
            mover->Forget();
        });
        slider->Released.Add(this, [this] { HandleRelease(); });
        slider->Changed.Add(this, [this](float newValue) { Write(newValue); });
    }
    void ApplyConfiguration(const WidgetConfiguration& configuration) override {
        ValueWidget::ApplyConfiguration(configuration);
        knobReleaseMode = !configuration.ReturnToZero  ? KnobReleaseMode::Stay
                          : configuration.InstantReset ? KnobReleaseMode::InstantZero
                                                       : KnobReleaseMode::AnimateBack;
    }
    void ResetWidget() override {
        Write(defaultVolumeLevel.value_or(0));
        // A finger that holds the slider keeps it. The next movement of this finger counts again.
        if (!IsGone() && slider->IsHeld())
            return SetKnob(Value());
        if (!defaultVolumeLevel)
            return MoveKnob(Value());
        if (IsGone())
            return;
        // Starts the animation at once. `MoveKnob` would leave this to the next `Update`, which does not happen while
        // the pad is hidden.
        mover->Forget();
        StartKnob(Value(), Notify::Yes);
    }
    void InformListeners(bool instant) override {
        ValueWidget::InformListeners(instant);
        if (instant && !slider->IsHeld())
            SetKnob(Value());
    }

private:
    void ValueFromProgram(const float& newValue) override {
        if (Common::Approximately(newValue, Value()))
            return;
        Write(newValue);
        // If a finger holds the knob, it follows when it is released, unless the finger moves it before.
        if (!IsGone() && !slider->IsHeld())
            MoveKnob(newValue);
    }
    void HandleRelease() {
        if (IsGone())
            return;
        if (knobReleaseMode != KnobReleaseMode::Stay)
            Write(0);
        // In the mode `Stay`, the knob only has to move if the touch has interrupted an animation to the current value,
        // or if the program has changed the value while the finger held the knob.
        if (knobReleaseMode == KnobReleaseMode::InstantZero)
            SetKnob(0);
        else
            MoveKnob(Value());
    }
    // Moves the knob with an animation. Does nothing if the widget is gone: callers have just sent a value, and a
    // listener may have destroyed the widget.
    void MoveKnob(float to) {
        if (IsGone())
            return;
        aim = to;
        mover->Ask();
    }
    void StartKnob(float to, Notify notify = Notify::No) {
        tweener.Start(this, slider->Value(), to, [this, notify](float now) { SetKnob(now, notify); });
    }
    void SetKnob(float shown, Notify notify = Notify::No) {
        if (IsGone())
            return;
        slider->SetValue(shown, notify);
        MarkPreviewAsDirty();
    }

    KnobReleaseMode knobReleaseMode = KnobReleaseMode::AnimateBack;
    float aim = 0;
    Ref<OnceAFrame> mover;
    Tweening::FloatTweener tweener;
};

// Places a line of this width along the middle of the slider, whose touch area is 60 units wide.
Placement Across(float width, bool isUpright, float unit) {
    float margin = (30 - width / 2) * unit;
    return isUpright ? Stretched({margin, 0, margin, 0}) : Stretched({0, margin, 0, margin});
}

// Creates a slider on a plate. `below` is additional free space below the slider, for example for an icon.
Node MakeSlider(SliderWidget& view, bool isUpright, PlateLook plate = {}, float minimum = -100, float below = 0) {
    float u = plate.unit, side = 18 * u, end = 44 * u, knob = 30 * u;
    Margins touch = isUpright ? Margins{side, end + below, side, end} : Margins{end, side + 3 * u, end, side - 3 * u};
    return WidgetPlate(
        plate, "Slider",
        Node{"Touch", Stretched(touch), Touched(),
             DragSlider({.minimum = minimum,
                         .maximum = 100,
                         .value = 0,
                         .wholeNumbers = true,
                         .direction = isUpright ? SliderDirection::BottomToTop : SliderDirection::LeftToRight,
                         .fillFrom = 0}) >>
                 view.slider,
             Node{"Track", Across(16, isUpright, u), Piece(8 * u, Track)},
             Node{"Fill", Across(16, isUpright, u), minimum < 0 ? Image() : Piece(8 * u, Ink), ColorSetApplicator()},
             Node{"Zero", isUpright ? Sized(40 * u, 4 * u) : Sized(4 * u, 40 * u), Piece(2 * u, Edge)},
             Node{"Handle", isUpright ? Stretched({0, -knob, 0, -knob}) : Stretched({-knob, 0, -knob, 0}),
                  Knob(knob, 7 * u, Dot(6 * u))}});
}
Node SliderTemplate(SliderWidget& view) {
    return MakeSlider(view, true);
}
Node LyingSliderTemplate(SliderWidget& view) {
    return MakeSlider(view, false);
}

Node RadioTemplate(SliderWidget& view) {
    view.defaultVolumeLevel = 50;
    auto radio = MakeSlider(view, true, {}, 0, 44 * px);
    radio.Get()
        .FindChild(AbstractWidget::PartsName)
        ->AddChild(
            Icon("ui/icons/sound.svg", 34 * px, Ink, Anchored(Place::Bottom, 34 * px, 34 * px, 0, 13 * px)).Take());
    return radio;
}

// The looks of widgets on pads from old versions of the app. Such a pad enlarges its widgets about three times, so
// their parts are drawn smaller here. It also colors some parts white or light grey, so the plates are darker here.
constexpr PlateLook oldSlider{px / 2, Ink, Marks}, oldPlate{px / 3, Common::Kit::Track, Common::Kit::Edge};

Node OldSliderTemplate(SliderWidget& view) {
    return MakeSlider(view, true, oldSlider);
}

// The background on which the other widgets of an old pad lie.
Node OldPlateTemplate(NonInteractableWidget&) {
    return WidgetPlate(oldPlate, "Plate");
}

} // namespace

std::span<const WidgetKind> SliderKinds() {
    static constexpr WidgetKind kinds[]{
        {WidgetId::OldSlider, CategoryType::Control, {1, 2}, Made<OldSliderTemplate>},
        {WidgetId::SecondOldSlider, CategoryType::Control, {1, 2}, Made<OldSliderTemplate>},
        {WidgetId::OldPlate, CategoryType::Decoration, {4, 2}, Made<OldPlateTemplate>},
        {WidgetId::SecondOldPlate, CategoryType::Decoration, {4, 2}, Made<OldPlateTemplate>},
        {WidgetId::Slider, CategoryType::Control, {2, 6}, Made<SliderTemplate>},
        {WidgetId::HorizontalSlider, CategoryType::Control, {6, 2}, Made<LyingSliderTemplate>},
        {WidgetId::Radio, CategoryType::Control, {2, 6}, Made<RadioTemplate>},
    };
    return kinds;
}

} // namespace Kinetra
