/*
 * Builds the node trees of the gauges, the bar, the number screens and the clocks, and offers them
 * through `DisplayKinds`. For a display with a number, a template first builds the parts and keeps
 * refs to the moving ones with `>>`. A handler given to `Follows` then copies these refs and turns
 * the value into angles, sizes, colors or positions, next to a function that limits or wraps the
 * value to what the display can show. The clocks don't use a value: `ClockDisplay` reads the time
 * itself in `Update`.
 */
#include "Readings.h"
#include "WidgetKinds.h"
#include "app/blocks/ValueView.h"
#include "app/services/Maths.h"
#include "engine/core/Clock.h"

#include <random>

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

// Widgets that show a number or the time.
namespace {

class DisplayWidget final : public ValueWidget<float> {
public:
    // Set by `OdometerTemplate` and null in the other displays, so `Created` has to check it.
    Ref<Button> resetButton;

    void Created() override {
        ValueWidget::Created();
        if (resetButton)
            resetButton->Clicked.Add(this, [this] { Write(0); });
    }
    // With 60, a gauge's needle stands 18 degrees right of the top, and the odometer shows 0060.
    void ShowExample() override { Show(60); }
};

// The radius of the half ring that is the scale of a gauge.
constexpr float gaugeRadius = 149;

// Limits a value to the scale of a gauge or bar. Otherwise a bar that shows 1000 would stay full for a moment after the
// value has dropped to 50.
template <int Least>
float OnScale(float value) {
    // Gauges pass -100 as the least value, so -150 becomes -100 and still counts as full. The bar
    // passes 0, so negative values leave it empty.
    return std::clamp(value, float(Least), 100.0f);
}

// Gauges ignore the sign: -50 looks like 50.
float ShareOf(float value) {
    // Stays within 0 to 1 only because the gauges limit their values with `OnScale<-100>`.
    return std::abs(value) / 100;
}

// Places a line at the top edge of a square and turns the whole square around its middle. The
// line's outer end is therefore `radius` away from the middle, and 0 degrees points up. The angle
// is negated because the engine counts counter-clockwise.
Node Ray(float clockwise, float radius, float width, float length, Color color, Ref<Image>* image = nullptr) {
    auto piece = Piece(width / 2, color);
    Node line{"Line", Anchored(Place::Top, width, length)};
    if (image)
        line.Add(std::move(piece) >> *image);
    else
        line.Add(std::move(piece));
    Node ray{"Ray", Sized(2 * radius, 2 * radius), std::move(line)};
    ray.Get().Rect().SetLocalEulerAngles({0, 0, -clockwise});
    return ray;
}

Node GaugeFace(Node scale, Ref<Object>& needle) {
    Node marks{"Marks", Stretched()};
    for (int angle = -90; angle <= 90; angle += 30)
        marks.Add(Ray(float(angle), 108, 5, 14, Marks));
    // The needle is as long as its radius, so it reaches from the middle outwards. It starts at
    // -90, the left end, which stands for 0.
    return InUnits("Gauge", 0, 0, std::move(scale), std::move(marks), Ray(-90, 113, 14, 113, Ink) >> needle,
                   Node{"Hub", Sized(44, 44), Piece(22, Ink), Node{"Pin", Sized(14, 14), Piece(7, Pin)}});
}

Node OnGaugePlate(const char* name, Node face) {
    // Moves the middle of the circle down, since the scale takes up only the upper half.
    face.Get().Rect().SetAnchoredPosition({0, -68 * px});
    return WidgetPlate(name, std::move(face));
}

Node GaugeTemplate(DisplayWidget&) {
    Ref<Arc> filled;
    Ref<Object> needle;
    auto ring = Sized(2 * gaugeRadius, 2 * gaugeRadius);
    Node scale{"Scale", Stretched(), Node{"Track", ring, Arc(26, Track, -90, 90)},
               Node{"Value", ring, Arc(26, Ink, -90, -90) >> filled, ColorSetApplicator()}};
    auto face = GaugeFace(std::move(scale), needle);
    face.Add(Follows<float>(
        [=](float value) {
            // For example, -50 has the share 0.5 and gives 0 degrees: the needle points straight
            // up and the left half of the ring is filled.
            float angle = -90 + 180 * ShareOf(value);
            filled->SetAngles(-90, angle);
            needle->Rect().SetLocalEulerAngles({0, 0, -angle});
        },
        8, OnScale<-100>));
    return OnGaugePlate("Gauge", std::move(face));
}

// Turns the needle of a gauge, and lets the needle tremble while it is at the end of the scale.
class TremblingNeedle final : public Component {
public:
    Ref<Object> needle;

    void Show(float share) {
        // Counter-clockwise, unlike the angle in `GaugeTemplate`: 90 is the left end and -90 the
        // right end.
        angle = 90 - 180 * share;
        isAtEnd = share >= 0.98f;
        // Keeps the last deflection at the end of the scale. Otherwise each new value there would
        // put the needle back for a moment.
        Turn(isAtEnd ? shake : 0);
    }
    void Update() override {
        if (!isAtEnd)
            return;
        // Counts time instead of frames, so the trembling is equally fast at any frame rate.
        wait -= Time().DeltaTime();
        if (wait > 0)
            return;
        // One generator serves all needles and is seeded once, at its first use.
        static std::minstd_rand random(std::random_device{}());
        wait = std::uniform_real_distribution(0.04f, 0.08f)(random);
        // Never negative, so the needle trembles back from the right end and not beyond it: at 100
        // it stays between -90 and -86 degrees.
        shake = std::uniform_real_distribution(0.0f, 4.0f)(random);
        Turn(shake);
    }

private:
    void Turn(float by) { needle->Rect().SetLocalEulerAngles({0, 0, angle + by}); }

    float angle = 90, shake = 0, wait = 0;
    bool isAtEnd = false;
};

Node LightGaugeTemplate(DisplayWidget&) {
    constexpr int count = 15;
    std::vector<Ref<Image>> lights(count);
    Node scale{"Lights", Stretched()};
    // Divides by `count - 1`, so that the first and last light are exactly at the ends of the half
    // ring.
    for (int i = 0; i < count; ++i)
        scale.Add(Ray(-90 + 180 * float(i) / (count - 1), gaugeRadius, 18, 30, Track, &lights[std::size_t(i)]));
    Ref<TremblingNeedle> trembling;
    Ref<Object> needle;
    auto face = GaugeFace(std::move(scale), needle);
    TremblingNeedle turned;
    // `GaugeFace` has to run first, because this copies the ref that it sets.
    turned.needle = needle;
    face.Add(std::move(turned) >> trembling);
    face.Add(Follows<float>(
        [=](float value) {
            float share = ShareOf(value);
            trembling->Show(share);
            for (int i = 0; i < count; ++i) {
                // The color depends on the light's position, not on the value. A value of 85 gives
                // 12.75, which lights 13 lamps: nine `Good`, three `Lit` and one `Wrong`. At 0 no
                // lamp is lit, since 0 > 0 is false.
                Color lit = i < 9 ? Good : i < 12 ? Lit : Wrong;
                lights[std::size_t(i)]->SetColor(share * count > float(i) ? lit : Track);
            }
        },
        8, OnScale<-100>));
    return OnGaugePlate("Gauge with lights", std::move(face));
}

Node BarTemplate(DisplayWidget&) {
    constexpr float width = 36 * px, height = 232 * px;
    Ref<Object> filled;
    // The colored piece always has the full height, and only the clipping rectangle around it
    // grows from the bottom. This cuts the bar off at the value instead of squashing its rounded
    // ends.
    Node value{"Value", Docked(Place::Bottom, 0), ClipRectangle(),
               Node{"Color", Docked(Place::Bottom, height), Piece(width / 2, Ink), ColorSetApplicator()}};
    Node track{"Track", Anchored(Place::Center, width, height, -8 * px), Piece(width / 2, Track),
               std::move(value) >> filled,
               Follows<float>(
                   [=](float now) {
                       filled->Rect().SetSize({width, height * now / 100});
                   },
                   8, OnScale<0>)};
    // Shorter than the track by its width, so the outer marks are level with the centres of the
    // rounded ends. The five marks are 49 px apart.
    Node marks{"Marks", Anchored(Place::Center, 12 * px, height - width, 26 * px)};
    for (int i = 0; i <= 4; ++i)
        marks.Add(Node{"Mark",
                       Anchored(Place::Bottom, 12 * px, 4 * px, 0, (height - width) * float(i) / 4, Place::Center),
                       Piece(2 * px, Marks)});
    return WidgetPlate("Bar", std::move(track), std::move(marks));
}

// Leaves 16 units on each side of a widget of 5 by 2 cells, which measures 240 by 96 units.
constexpr float screenWidth = 208, screenHeight = 64;
// Creates a plate with a dark screen. `parts` are measured in design units, of which a cell has 48.
template <class... Parts>
Node Reading(const char* name, Parts&&... parts) {
    return WidgetPlate(name,
                       InUnits("Screen", screenWidth, screenHeight, Piece(12, Ink), std::forward<Parts>(parts)...));
}

Node NumberTemplate(DisplayWidget&) {
    return Reading("Number", Icon("ui/icons/widgets-display.svg", 36, Paper, Anchored(Place::Left, 36, 36, 16)),
                   NumberReading(Stretched({56, 0, 16, 0}), 50, 4.5f, nullptr, FormatNumber));
}

// Shows a number on wheels with digits. While a wheel rolls from 9 to 0, the wheel on its left rolls to its next digit.
Node OdometerTemplate(DisplayWidget& view) {
    constexpr int wheels = 4;
    constexpr float digitWidth = 33, limit = 10'000;
    std::vector<Ref<Object>> strips;
    Node window{"Window", Anchored(Place::Right, wheels * digitWidth, screenHeight, 12), ClipRectangle()};
    for (int wheel = 0; wheel < wheels; ++wheel) {
        // Wheel 0 is the rightmost one and shows the ones, as the handler below expects.
        Node strip{"Wheel", Anchored(Place::TopRight, digitWidth, screenHeight, digitWidth * float(wheel))};
        // Has a second 0 after the 9, so a wheel can roll on from 9 to 0 before it starts again at
        // the top.
        for (int digit = 0; digit <= 10; ++digit)
            strip.Add(Node{"Digit", Anchored(Place::Top, digitWidth, screenHeight, 0, screenHeight * float(digit)),
                           Text(std::to_string(digit % 10), Digits(Place::Center), Paper)});
        window.Add(std::move(strip) >> strips);
    }
    // Whole numbers are wrapped to four digits: 12345 shows 2345, and -1 shows 9999. The handler
    // copies `strips`, so the wheels must be complete by now.
    window.Add(Follows<float>(
        [=](float value) {
            float one = 1;
            for (auto& strip : strips) {
                // Above 0 only while all wheels to the right are rolling over from 9. At 39.5, the
                // ones are at 9.5 and the tens at 3.5, while the hundreds stay at 0.
                float carried = std::max(std::fmod(value, one) - (one - 1), 0.0f);
                float place = std::fmod(std::floor(value / one), 10.0f) + carried;
                strip->Rect().SetAnchoredPosition({strip->Rect().AnchoredPosition().x, place * screenHeight});
                one *= 10;
            }
        },
        8, [](float value) { return EuclideanModulo(std::nearbyint(value), limit); }));
    auto reset = DiscButton("ui/icons/restart.svg", 44, view.resetButton, Anchored(Place::Left, 44, 44, 10), OnMat);
    // Keeps the icon's normal color in the library, where the button is disabled. Otherwise the icon would be pale.
    dynamic_cast<SinkingButton&>(*view.resetButton).sign.Reset();
    return Reading("Odometer", std::move(window), std::move(reset));
}

// Shows the time. The widget itself is disabled in edit mode, so this is a separate component, which keeps running.
class ClockDisplay final : public Component {
public:
    Ref<Text> minutesText, secondsText; // `secondsText` may be null

    void Update() override {
        auto now = std::chrono::floor<std::chrono::seconds>(Clock::Current().Local());
        // Sets the texts once a second instead of in each frame. `shown` is empty at first, so the
        // first update always writes them.
        if (std::exchange(shown, now) == now)
            return;
        // The time since midnight, because `hh_mm_ss` would otherwise count all hours since the
        // epoch.
        std::chrono::hh_mm_ss time(now - std::chrono::floor<std::chrono::days>(now));
        auto twoDigits = [](auto number) { return (number < 10 ? "0" : "") + std::to_string(number); };
        minutesText->SetText(twoDigits(time.hours().count()) + ":" + twoDigits(time.minutes().count()));
        if (secondsText)
            secondsText->SetText(twoDigits(time.seconds().count()));
    }

private:
    std::optional<std::chrono::local_seconds> shown;
};

Node ClockTemplate(NonInteractableWidget&) {
    ClockDisplay clock;
    Node time{"Time", Stretched(), Text("", Digits(Place::Center), Paper) >> clock.minutesText};
    // Moves `clock` into the tree only after `>>` has set its ref to the text.
    return Reading("Clock", std::move(time), std::move(clock));
}
Node StationClockTemplate(NonInteractableWidget&) {
    ClockDisplay clock;
    Node time{"Time", Stretched({14, 0, 0, 0}), Text("", Digits(Place::Left, 46), Paper) >> clock.minutesText},
        seconds{"Seconds", Anchored(Place::Right, 36, 40, 10),
                Text("", Digits(Place::Left, 28), Pin) >> clock.secondsText};
    return Reading("Station clock", std::move(time), std::move(seconds), std::move(clock));
}

} // namespace

std::span<const WidgetKind> DisplayKinds() {
    // Static, because the returned span only refers to the array and must stay valid after the
    // call.
    static constexpr WidgetKind kinds[]{
        {WidgetId::Gauge, CategoryType::Display, {8, 5}, Made<GaugeTemplate>},
        {WidgetId::GaugeWithLights, CategoryType::Display, {8, 5}, Made<LightGaugeTemplate>},
        {WidgetId::Bar, CategoryType::Display, {2, 6}, Made<BarTemplate>},
        {WidgetId::NumberDisplay, CategoryType::Display, {5, 2}, Made<NumberTemplate>},
        {WidgetId::Odometer, CategoryType::Display, {5, 2}, Made<OdometerTemplate>},
        {WidgetId::Clock, CategoryType::Display, {5, 2}, Made<ClockTemplate>},
        {WidgetId::StationClock, CategoryType::Display, {5, 2}, Made<StationClockTemplate>},
    };
    return kinds;
}

} // namespace Kinetra
