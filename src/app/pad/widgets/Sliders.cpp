#include "WidgetKinds.h"
#include "WidgetPlate.h"
#include "engine/ui/PointerTrigger.h"
#include "engine/ui/controls/Slider.h"
#include "foundation/util/Approximately.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

namespace {

enum class KnobReleaseMode { Stay, AnimateBack, InstantZero };

class SliderWidget final : public ValueWidget<float> {
public:
    Ref<Slider> slider;

    void Created() override {
        ValueWidget::Created();
        tweener.OverSeconds(0.5f).EvaluatedBy(Tweening::Easings::ElasticOut());
        AddEvent<IPointerDown>(*slider, this, [this](Pointer&) {
            isDragging = true;
            tweener.Stop();
        });
        AddEvent<IPointerUp>(*slider, this, [this](Pointer&) { LetGo(); });
        slider->Changed.Add(this, [this](float newValue) { Write(newValue); });
    }
    // Whoever is switched off hears no finger leave.
    void Disabled() override { LetGo(); }

    void ApplyConfiguration(const WidgetConfiguration& configuration) override {
        ValueWidget::ApplyConfiguration(configuration);
        knobReleaseMode = !configuration.ReturnToZero  ? KnobReleaseMode::Stay
                          : configuration.InstantReset ? KnobReleaseMode::InstantZero
                                                       : KnobReleaseMode::AnimateBack;
    }
    void ResetWidget() override {
        isDragging = false;
        Write(0);
        MoveKnob(0);
    }
    void InformListeners(bool instant) override {
        ValueWidget::InformListeners(instant);
        if (instant && !isDragging)
            SetKnob(Value());
    }

private:
    void ValueFromProgram(const float& newValue) override {
        if (isDragging || Common::Approximately(newValue, Value()))
            return;
        Write(newValue);
        MoveKnob(newValue);
    }
    void LetGo() {
        if (!std::exchange(isDragging, false) || IsGone() || knobReleaseMode == KnobReleaseMode::Stay)
            return;
        Write(0);
        if (knobReleaseMode == KnobReleaseMode::InstantZero)
            SetKnob(0);
        else
            MoveKnob(0);
    }
    void MoveKnob(float to) {
        tweener.Start(this, slider->Value(), to, [this](float now) { SetKnob(now); });
    }
    void SetKnob(float shown) {
        slider->SetValue(shown, Notify::No);
        MarkPreviewAsDirty();
    }

    KnobReleaseMode knobReleaseMode = KnobReleaseMode::AnimateBack;
    bool isDragging = false;
    Tweening::FloatTweener tweener;
};

// Margins around a middle line, from a touch area that is 60 wide.
Placement Across(float width, bool isUpright) {
    float margin = (30 - width / 2) * px;
    return isUpright ? Stretched({margin, 0, margin, 0}) : Stretched({0, margin, 0, margin});
}

Node MakeSlider(SliderWidget& view, bool isUpright) {
    constexpr float side = 18 * px, end = 44 * px, knob = 30 * px;
    Margins touch = isUpright ? Margins{side, end, side, end} : Margins{end, side + 3 * px, end, side - 3 * px};
    return WidgetPlate(
        "Slider", Node{"Touch", Stretched(touch), Touched(),
                       Slider({.minimum = -100,
                               .maximum = 100,
                               .value = 0,
                               .direction = isUpright ? SliderDirection::BottomToTop : SliderDirection::LeftToRight,
                               .fillFrom = 0}) >>
                           view.slider,
                       Node{"Track", Across(16, isUpright), Piece(8 * px, Track)},
                       Node{"Fill", Across(16, isUpright), Image(), ColorSetApplicator()},
                       Node{"Zero", isUpright ? Sized(40 * px, 4 * px) : Sized(4 * px, 40 * px), Piece(2 * px, Edge)},
                       Node{"Handle", isUpright ? Stretched({0, -knob, 0, -knob}) : Stretched({-knob, 0, -knob, 0}),
                            Knob(knob, 7 * px, Dot(6 * px))}});
}
Node SliderTemplate(SliderWidget& view) {
    return MakeSlider(view, true);
}
Node LyingSliderTemplate(SliderWidget& view) {
    return MakeSlider(view, false);
}

} // namespace

std::span<const WidgetKind> SliderKinds() {
    static constexpr WidgetKind kinds[]{
        {505, CategoryType::Control, {2, 6}, Made<SliderTemplate>},
        {506, CategoryType::Control, {6, 2}, Made<LyingSliderTemplate>},
    };
    return kinds;
}

} // namespace Kinetra
