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

Node SliderTemplate(SliderWidget& view) {
    // Margins of what lies around the middle line, from a touch area of 60.
    auto line = [](float width) { return Stretched({(30 - width / 2) * px, 0, (30 - width / 2) * px, 0}); };
    return WidgetPlate("Slider",
                       Node{"Touch", Stretched({18 * px, 44 * px, 18 * px, 44 * px}), Touched(),
                            Slider({.minimum = -100,
                                    .maximum = 100,
                                    .value = 0,
                                    .direction = SliderDirection::BottomToTop,
                                    .fillFrom = 0}) >>
                                view.slider,
                            Node{"Track", line(16), Piece(8 * px, Track)},
                            Node{"Fill", line(16), Image(), ColorSetApplicator()},
                            Node{"Zero", Sized(40 * px, 4 * px), Piece(2 * px, Edge)},
                            Node{"Handle", Stretched({0, -30 * px, 0, -30 * px}), Knob(30 * px, 7 * px, Dot(6 * px))}});
}

} // namespace

std::span<const WidgetKind> SliderKinds() {
    static constexpr WidgetKind kinds[]{
        {505, CategoryType::Control, {2, 6}, Made<SliderTemplate>},
    };
    return kinds;
}

} // namespace Kinetra
