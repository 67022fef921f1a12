/*
 * Shows numbers that arrive with keys on one channel, each in its own part of a display, such as
 * digits, a bar, a lamp or a layer of a scene. A template fills `readings`, whose order defines
 * the keys, so adding or moving a reading changes what the program's keys mean. For a message, the
 * channel's lambda finds the reading, stores the value and gives it to a `Follows`, which calls
 * the drawing lambda in its next `Update`. The stored values let a reset or an instant refresh
 * draw everything again.
 */
#include "Readings.h"
#include "WidgetKinds.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

// Displays that show several values. The program sends each value with a key, the number of the value: 0, 1 and so on.
namespace {

class KeyDisplayWidget final : public AbstractWidget {
public:
    struct Reading {
        Ref<Follows<float>> shown;
        float value = 0;
        // If this is false, a reset keeps the value and only shows it again.
        bool isReset = true;
    };
    std::vector<Reading> readings; // the index is the key
    // The index of the reading that also shows the values of all other keys. If this is empty, those values are
    // ignored.
    std::optional<std::size_t> otherKeys;

    void ResetWidget() override {
        for (auto& reading : readings)
            if (reading.isReset)
                reading.value = 0;
        InformListeners(true);
        MarkPreviewAsDirty();
    }
    // An instant call draws even a value that has not changed. This includes a first 0, which
    // `Follows::Update` skips because a `Follows` starts at 0.
    void InformListeners(bool instant) override {
        for (auto& reading : readings)
            reading.shown->ValueChanged(reading.value, instant);
    }

private:
    KeyChannel channel{channels, [this](int key, float value) {
                           // A negative key becomes an index just past the end, so it is treated
                           // like a key that is too large. With 2 readings and `otherKeys` 0, the
                           // keys -1 and 5 both go to reading 0; without `otherKeys`, the second
                           // check drops them.
                           std::size_t index = key < 0 ? readings.size() : std::size_t(key);
                           if (index >= readings.size() && otherKeys)
                               index = *otherKeys;
                           if (IsGone() || index >= readings.size())
                               return;
                           readings[index].value = value;
                           readings[index].shown->ValueChanged(value, false);
                           MarkPreviewAsDirty();
                       }};
};

// The new reading gets the next free key, so the order of the calls counts. Without a rate, a
// value is shown in one step.
void AddReading(KeyDisplayWidget& view, Node& node, std::function<void(float)> show, std::optional<float> rate = {}) {
    node.Add(Follows<float>(std::move(show), rate) >> view.readings.emplace_back().shown);
}

// Shows the distance for key 0, and the speed for key 1.
Node SpeedometerTemplate(KeyDisplayWidget& view) {
    // Makes both readings first, because the rows are built in the order 1, 0 and each needs the
    // address of its own reading.
    view.readings.resize(2);
    view.otherKeys = 0;
    auto row = [&](std::size_t key, float y, Node unit) {
        return Node{"Row", Anchored(Place::Top, 208, 56, 0, y), std::move(unit),
                    NumberReading(Stretched({56, 0, 16, 0}), 44, 5, &view.readings[key].shown)};
    };
    auto place = Anchored(Place::Left, 32, 32, 16);
    auto speed = row(1, 0, Icon("ui/icons/widgets-display.svg", 32, Paper, place)),
         distance = row(0, 56, {"Unit", place, Text("m", Digits(Place::Center, 30), Paper)});
    return WidgetPlate("Speedometer",
                       InUnits("Screen", 208, 112, Piece(12, Ink), std::move(speed), std::move(distance)));
}

// Lights up every third lamp of a row, and moves on by one lamp six times a second.
class RunningLights final : public Component {
public:
    std::vector<Ref<Image>> lights;
    bool isOn = false;

    void Update() override {
        time = isOn ? time + Time().DeltaTime() : 0;
        // After 0.7 seconds, this is int(4.2) % 3 = 1, so the lamps 1, 4 and 7 are lit. While the
        // lights are off, -1 matches no lamp, and the time of 0 makes the next run begin at lamp
        // 0.
        int first = isOn ? int(time * 6) % 3 : -1;
        if (std::exchange(lit, first) == first)
            return;
        for (std::size_t i = 0; i < lights.size(); ++i)
            lights[i]->SetColor(first == int(i % 3) ? Lit : SoftInk);
    }

private:
    float time = 0;
    // Differs from -1 and from 0 to 2, so the first `Update` sets the colors in either case.
    int lit = -2;
};

Node MarqueeBarTemplate(KeyDisplayWidget& view) {
    view.otherKeys = 2;
    RunningLights running;
    Node lights{"Lights", Anchored(Place::Left, 164, 64, 12)};
    for (int i = 0; i < 9; ++i)
        lights.Add(Node{"Light", Anchored(Place::Left, 14, 14, 3 + 18 * float(i)),
                        Piece(7, SoftInk) >> running.lights.emplace_back()});
    Ref<RunningLights> runner;
    // The component moves into the node only after its list of lamps is full. From here on,
    // `runner` is the way to reach it.
    lights.Add(std::move(running) >> runner);
    AddReading(view, lights, [=](float value) { runner->isOn = value != 0; });
    Ref<Image> light;
    Node lamp{"Lamp", Anchored(Place::Left, 32, 32, 188), Piece(16, SoftInk) >> light};
    AddReading(view, lamp, [=](float value) { light->SetColor(value != 0 ? Pin : SoftInk); });
    auto speed = NumberReading(Anchored(Place::Right, 100, 64, 16), 44, 4, &view.readings.emplace_back().shown);
    return WidgetPlate(
        "Marquee", InUnits("Screen", 352, 64, Piece(12, Ink), std::move(lights), std::move(lamp), std::move(speed)));
}

// Shows two bars and a light. Each bar consists of 18 pieces, which light up from below as its value grows.
Node TwoBarsTemplate(KeyDisplayWidget& view) {
    constexpr int steps = 18;
    Node screen = InUnits("Screen", 160, 208, Piece(12, Ink));
    for (float x : {16.0f, 104.0f}) {
        std::vector<Ref<Image>> lit;
        Node bar{"Bar", Anchored(Place::Left, 40, 180, x)};
        for (int i = 0; i < steps; ++i)
            bar.Add(Node{"Step", Anchored(Place::Bottom, 40, 7, 0, 10 * float(i)),
                         Piece(3, SoftInk) >> lit.emplace_back()});
        AddReading(view, bar, [=](float value) {
            // For 50, 9 pieces light up; 25 gives 4.5, which rounds to the even number 4 by
            // default. Values below 0 light none and values above 100 light all, without a limit,
            // because `share` is only compared.
            float share = std::nearbyint(value / 100 * steps);
            for (int i = 0; i < steps; ++i)
                lit[std::size_t(i)]->SetColor(float(i) < share ? Hex(0x01DD8D) : SoftInk);
        });
        screen.Add(std::move(bar));
    }
    Ref<Image> light;
    Node lamp{"Light", Sized(28, 28), Piece(14, SoftInk) >> light};
    AddReading(view, lamp, [=](float value) {
        constexpr Color colors[]{SoftInk, Good, Lit, Wrong};
        // 2.9 gives color 2, and 7 gives color 3. The limit comes before the conversion, so that
        // the index stays within the table.
        light->SetColor(colors[int(std::clamp(value, 0.0f, 3.0f))]);
    });
    screen.Add(std::move(lamp));
    for (auto& reading : view.readings)
        reading.isReset = false;
    return WidgetPlate("Two bars", std::move(screen));
}

// The view through the windshield of a train.
class Windshield final : public Component {
public:
    Ref<Image> night, rails, rain, movingRain, headlight;
    Ref<Object> view;
    bool isRaining = false, isMoving = false;

    // Both flags decide which rain layer is on, at most one at a time, so this must run after
    // either of them changes.
    void Show() {
        rain->SetEnabled(isRaining && !isMoving);
        movingRain->SetEnabled(isRaining && isMoving);
    }
    void Update() override {
        if (!isMoving)
            return;
        time += Time().DeltaTime();
        static const SpritePtr frames[]{
            LoadSprite("pad/scenes/windshield/rails-1.svg"), LoadSprite("pad/scenes/windshield/rails-2.svg"),
            LoadSprite("pad/scenes/windshield/rails-3.svg"), LoadSprite("pad/scenes/windshield/rails-4.svg")};
        // Ten pictures a second: at 0.25 seconds, int(2.5) % 4 = 2 selects the third one. `time`
        // is kept while the train stands, so the rails go on from there.
        auto& frame = frames[int(time * 10) % 4];
        if (rails->GetSprite() != frame)
            rails->SetSprite(frame);
    }

private:
    float time = 0;
};

Node WindshieldTemplate(KeyDisplayWidget& view) {
    // The scene is larger than the window, because the program can move the scene up and down.
    constexpr float higher = 12 * px, wider = 11 * px;
    Windshield windshield;
    auto layer = [](const char* name, Ref<Image>* image = nullptr) {
        Image picture({.sprite = name, .receivesPointer = false});
        Node node{"Layer", Stretched()};
        if (image)
            node.Add(std::move(picture) >> *image);
        else
            node.Add(std::move(picture));
        return node;
    };
    Ref<Object> scene;
    Node picture{"Scene",
                 Stretched({-wider, -higher, -wider, -higher}),
                 layer("pad/scenes/windshield/day.svg"),
                 layer("pad/scenes/windshield/night.svg", &windshield.night),
                 layer("pad/scenes/windshield/rails-1.svg", &windshield.rails),
                 layer("pad/scenes/windshield/headlight.svg", &windshield.headlight),
                 layer("pad/scenes/windshield/rain.svg", &windshield.rain),
                 layer("pad/scenes/windshield/rain-moving.svg", &windshield.movingRain)};
    auto window = Window(Hex(0xBFE3F2), std::move(picture) >> scene);
    Ref<Windshield> driver;
    // Copied now, because the next step moves `windshield` into the window.
    auto night = windshield.night, headlight = windshield.headlight;
    window.Add(std::move(windshield) >> driver);
    AddReading(view, window, [=](float value) { night->SetEnabled(value != 0); });
    AddReading(view, window, [=](float value) {
        driver->isRaining = value != 0;
        driver->Show();
    });
    AddReading(view, window, [=](float value) {
        driver->isMoving = value != 0;
        driver->Show();
    });
    AddReading(view, window, [=](float value) { headlight->SetEnabled(value >= 1); });
    AddReading(view, window, [=](float value) {
        // A value of 50 moves the scene by half of `higher`. The scene stands out by `higher`
        // above and below, so even at -100 and 100 its edge does not enter the window.
        scene->Rect().SetAnchoredPosition({0, std::clamp(value / 100, -1.0f, 1.0f) * higher});
    });
    // Concerns the reading that was added last, so this must directly follow the call for the
    // scene's height.
    view.readings.back().isReset = false;
    return WidgetPlate("Windshield", std::move(window));
}

} // namespace

std::span<const WidgetKind> KeyDisplayKinds() {
    static constexpr WidgetKind kinds[]{
        {WidgetId::Speedometer, CategoryType::Display, {5, 3}, Made<SpeedometerTemplate>},
        {WidgetId::RunningLights, CategoryType::Display, {8, 2}, Made<MarqueeBarTemplate>},
        {WidgetId::TwoBars, CategoryType::Display, {4, 5}, Made<TwoBarsTemplate>},
        {WidgetId::Windshield, CategoryType::Display, {6, 5}, Made<WindshieldTemplate>},
    };
    return kinds;
}

} // namespace Kinetra
