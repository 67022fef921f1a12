/*
 * Builds an upright or a horizontal slider with optional icons at its ends, and reports its
 * position as a whole number. SliderTemplate creates the picker first, because TouchedSlider then
 * fills in the picker's reference to the control. After that, values flow both ways: SetFocus
 * moves the slider, and a change of the slider is rounded and passed on through Changed.
 */
#include "Adorner.h"
#include "engine/core/Numbers.h"
#include "engine/ui/controls/Slider.h"
#include "foundation/ui/kit/Kit.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

namespace {

// Lets the user choose a whole number on a slider.
class SliderAdorner final : public Adorner {
public:
    Ref<Slider> slider;

    void Created() override {
        slider->Changed.Add(this, [this](float value) {
            int number = RoundHalfToEven(value);
            Changed({number, std::to_string(number)});
        });
    }
    void SetFocus(const Programming::Value& value) override {
        if (auto number = Programming::FindNumber(value))
            slider->SetValue(static_cast<float>(*number));
    }
};

// Creates a slider. The area that reacts to touches is wider than the visible track, so that it is easy to hit.
Node TouchedSlider(const AdornerData& data, bool upright, float length, Ref<Slider>& slider) {
    // The area for touches is 18 + 2 * 27 = 72 across.
    constexpr float width = 18, reach = 27, knob = 52;
    auto [min, max] = data.MinMaxValue;
    // The fill starts at 0, or at the limit closest to 0. Limits of -50 and 150 give a share of
    // 0.25. The limits must differ, because their distance is the divisor.
    float zero = std::clamp(0.0f, min, max), zeroShare = (zero - min) / (max - min);
    // Takes a length along the slider and one across it, and swaps them for an upright slider, so
    // that the layout is written only once.
    auto along = [upright](float x, float y) { return upright ? Vector2{y, x} : Vector2{x, y}; };
    Vector2 size = along(length, width + 2 * reach), overlap = along(0, reach), handleSize = along(knob, knob - width),
            tickSize = along(4, 26) / 2, begin = along(zeroShare, 0), end = along(zeroShare, 1);
    Ref<Object> handle, fill;
    Node track{"Track", Stretched({overlap.x, overlap.y, overlap.x, overlap.y}), Piece(width / 2, Track),
               Node{"Fill", Stretched(), Piece(width / 2, Ink)} >> fill};
    // If 0 is not strictly between the limits, the fill starts at an end of the track and needs no
    // mark.
    if (min < 0 && max > 0)
        track.Add(Node{"Zero", Placement{begin, end, Place::Center, tickSize * -1, tickSize}, Image({.color = Edge})});
    track.Add(Node{"Handle", Sized(handleSize.x, handleSize.y), Piece(knob / 2, Ink),
                   Node{"Pin", Sized(16, 16), Piece(8, Pin)}} >>
              handle);
    Node node{"Slider", Sized(size.x, size.y), Touched(),
              Slider({.minimum = min,
                      .maximum = max,
                      .value = std::clamp(Programming::AsNumberValue(data.Value), min, max),
                      .direction = upright ? SliderDirection::BottomToTop : SliderDirection::LeftToRight,
                      .fillFrom = zero}) >>
                  slider,
              std::move(track)};
    slider->SetHandle(handle.Get());
    slider->SetFill(fill.Get());
    return node;
}

void AddIcon(Node& node, const AdornerData::Icon& icon, Vector2 end) {
    if (!icon.path)
        return;
    constexpr float size = 28, margin = 34;
    // The margin applies only in the direction of the slider. In the other direction the end has
    // 0.5, and the icon stays centered.
    auto sign = Icon(icon.path, size, Ink,
                     Anchored(end, size, size, end.x == 0.5f ? 0 : margin, end.y == 0.5f ? 0 : margin, Place::Center));
    if (icon.mirrored)
        sign.Get().Rect().SetLocalScale({-1, 1, 1});
    node.Add(std::move(sign));
}

} // namespace

Node SliderTemplate(const AdornerData& data, Ref<Adorner>& adorner) {
    bool upright = data.Type == AdornerViewType::VerticalSlider;
    // Leaves 66 free at each end of the slider. An icon takes up 20 to 48 of that, as its middle
    // is at 34 and its size is 28.
    constexpr float thickness = 128, ends = 132;
    Ref<SliderAdorner> made;
    Node node{"Slider picker", upright ? Sized(thickness, AdornerHeight) : Sized(376, 104), SliderAdorner() >> made};
    node.Add(TouchedSlider(data, upright, (upright ? AdornerHeight : 376) - ends, made->slider));
    AddIcon(node, data.MinIcon, upright ? Place::Bottom : Place::Left);
    AddIcon(node, data.MaxIcon, upright ? Place::Top : Place::Right);
    adorner = made;
    return node;
}

} // namespace Kinetra
