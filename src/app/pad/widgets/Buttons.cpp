#include "Readings.h"
#include "WidgetKinds.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

namespace {

// A button. Its value is true while it is pressed. The program can press and release it too.
class ButtonWidget final : public ValueWidget<bool> {
public:
    Ref<EventButton> button;

    void Created() override {
        ValueWidget::Created();
        holder = button->GetObject().Add<OnceAFrame>([this] { button->Hold(Value()); });
        button->Pressed.Add(this, [this] {
            isPressed = true;
            Write(true);
        });
        button->Released.Add(this, [this] { LetGo(); });
    }
    // Releases the button, because a disabled component is not told when the finger is lifted.
    void Disabled() override { LetGo(); }
    // A button that a finger holds stays pressed.
    void ResetWidget() override { Write(isPressed); }
    void InformListeners(bool instant) override {
        holder->Ask();
        ValueWidget::InformListeners(instant);
    }

private:
    void LetGo() {
        bool wasPressed = std::exchange(isPressed, false);
        if (wasPressed && !IsGone())
            Write(false);
    }

    Ref<OnceAFrame> holder;
    bool isPressed = false; // by a finger
};

// Returns the configured text of a button. Some buttons have a text instead of an icon.
Node ConfiguredText() {
    return InUnits("Text", 100, 57, Text("", Digits(Place::Center, 44)), ReadableOnColorSet(), TextApplicator());
}

Node IconButtonTemplate(ButtonWidget& view) {
    constexpr float radius = 54 * px;
    return WidgetPlate("Button", ColoredButton(Anchored(Place::Center, 2 * radius, 2 * radius, 0, 3 * px), radius,
                                               ConfiguredIcon(57 * px), ConfiguredText()) >>
                                     view.button);
}

Node WideButtonTemplate(ButtonWidget& view) {
    return WidgetPlate("Wide button", ColoredButton(Stretched({16 * px, 19 * px, 16 * px, 13 * px}), 32 * px,
                                                    ConfiguredIcon(40 * px), ConfiguredText()) >>
                                          view.button);
}

// Changes a number with two buttons. If `isRelative`, each press adds or subtracts a step. Otherwise the number has a
// fixed value while a button is pressed, and is 0 afterwards.
class MultiButtonWidget final : public ValueWidget<float> {
public:
    static constexpr float RelativeValue = 10, minValue = -100, maxValue = 100;

    struct ValueChangingButton {
        Ref<EventButton> button;
        float value = 0; // the widget's value while this button is pressed; not used if `isRelative`
    };
    std::vector<ValueChangingButton> valueChangingButtons;

    void Created() override {
        ValueWidget::Created();
        channel.SetLimits(std::pair(minValue, maxValue));
        for (std::size_t i = 0; i < valueChangingButtons.size(); ++i) {
            auto& [button, value] = valueChangingButtons[i];
            float step = i % 2 ? -RelativeValue : RelativeValue;
            button->Pressed.Add(this, [this, i, step, set = value] {
                std::erase(pressed, i);
                pressed.push_back(i);
                Write(isRelative ? Value() + step : set);
            });
            // If other buttons are still pressed, the last pressed one of them counts.
            button->Released.Add(this, [this, i] {
                bool counted = !pressed.empty() && pressed.back() == i;
                std::erase(pressed, i);
                if (counted && !isRelative && !IsGone())
                    Write(HeldValue());
            });
        }
    }
    // Releases the button, because a disabled component is not told when the finger is lifted.
    void Disabled() override { LetGo(); }
    // A button that a finger holds stays pressed.
    void ResetWidget() override { Write(isRelative ? 0 : HeldValue()); }

    void ApplyConfiguration(const WidgetConfiguration& configuration) override {
        isRelative = configuration.ValueType == ValueTypeEnum::Relative;
        ValueWidget::ApplyConfiguration(configuration);
    }

private:
    float HeldValue() const { return pressed.empty() ? 0 : valueChangingButtons[pressed.back()].value; }
    void LetGo() {
        bool wasPressed = !std::exchange(pressed, {}).empty();
        if (wasPressed && !isRelative && !IsGone())
            Write(0);
    }

    bool isRelative = false;
    std::vector<std::size_t> pressed; // the pressed buttons, the last pressed one last
};

Node PlusMinusTemplate(MultiButtonWidget& view) {
    auto button = [&view](Vector2 side, float y, float value, std::size_t icon) {
        auto built = ColoredButton(Anchored(side, 152 * px, 108 * px, 0, y), 20 * px, ConfiguredIcon(52 * px, icon));
        view.valueChangingButtons.push_back({built.view, value});
        return built;
    };
    auto plus = button(Place::Top, 20 * px, 100, 0), minus = button(Place::Bottom, 25 * px, -100, 1);
    return WidgetPlate("Plus and minus", std::move(plus), std::move(minus));
}

} // namespace

std::span<const WidgetKind> ButtonKinds() {
    static constexpr WidgetKind kinds[]{
        {WidgetId::Button, CategoryType::Button, {3, 3}, Made<IconButtonTemplate>},
        {WidgetId::WideButton, CategoryType::Button, {5, 2}, Made<WideButtonTemplate>},
        {WidgetId::PlusMinus, CategoryType::Button, {4, 6}, Made<PlusMinusTemplate>},
    };
    return kinds;
}

} // namespace Kinetra
