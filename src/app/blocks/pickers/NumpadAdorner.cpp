/*
 * Builds a keypad for a number and turns key presses into values. A key runs Press, which lets
 * ModifyAdornerValue edit the typed digits and the sign and then reports the result through
 * Changed. SetFocus starts a new entry and remembers the value from before, which is reported
 * again if the user only switches the sign on and off. Limits apply to the stored number, not to
 * the typed text.
 */
#include "Adorner.h"
#include "app/dialogs/OptionRow.h"
#include "engine/core/Numbers.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

namespace {

constexpr char deleteKey = '<', signKey = '-';

// A numpad without a display: the block shows the typed number.
class NumpadAdorner final : public Adorner {
public:
    explicit NumpadAdorner(std::pair<float, float> newLimits) : limits(newLimits) {}

    Ref<Text> signLabel;

    void Press(char key) {
        // A key that changes nothing, such as a second point or a fifth digit, ends here without a
        // Changed event.
        std::pair before(typed, isNegative);
        ModifyAdornerValue(key);
        if (before == std::pair(typed, isNegative))
            return;
        // The label shows the sign that the key would switch to. Without a negative lower limit
        // there is no sign key and so no label.
        if (signLabel)
            signLabel->SetText(isNegative ? "+" : "-");
        if (!typed.empty())
            untouched.reset();
        if (untouched && !isNegative)
            return Changed({*untouched}); // only the sign was changed back
        auto text = (isNegative ? "-" : "") + typed;
        auto number = ParseNumber(text);
        // Text that is not a number yet, such as a lone minus sign, is reported as 0 together with
        // the text.
        if (!number)
            return Changed({0.0f, text});
        auto value = static_cast<float>(*number);
        // With limits of -100 and 100, typing 250 stores 100, passes on the text "250" and sets
        // the last field to true.
        float stored = std::clamp(value, limits.first, limits.second);
        Changed({stored, text, stored != value});
    }
    // Begins a new number each time the numpad appears. Only the sign is kept: if the previous number was negative, the
    // new number is negative, too.
    void SetFocus(const Programming::Value& value) override {
        typed.clear();
        untouched = value;
    }

private:
    void ModifyAdornerValue(char key) {
        // The point counts towards the 7 characters: after 1234 and a point, two more digits fit,
        // as in 1234.56.
        constexpr std::size_t mostDigits = 4, mostWithPoint = 7;
        bool hasPoint = typed.find('.') != typed.npos;
        if (key == signKey)
            isNegative = !isNegative;
        else if (key == deleteKey && typed.empty())
            isNegative = false;
        else if (key == deleteKey)
            typed.pop_back();
        else if (key == '.')
            typed += hasPoint ? "" : typed.empty() ? "0." : ".";
        else if (typed.size() < (hasPoint ? mostWithPoint : mostDigits))
            typed += key;
    }

    std::pair<float, float> limits;
    std::optional<Programming::Value> untouched; // the value from before, until a digit is typed
    std::string typed;
    bool isNegative = false;
};

} // namespace

Node NumpadTemplate(const AdornerData& data, Ref<Adorner>& adorner) {
    auto numpad = std::make_unique<NumpadAdorner>(data.MinMaxValue);
    adorner = *numpad;
    constexpr float margin = 12, width = 68, height = 50;
    auto key = [](char character, Placement placement, Node face) {
        return Pressable<PickableOption>(std::string(1, character), placement, 16, 4, {}, std::move(face));
    };
    auto press = [numpad = numpad.get()](char character) { return [numpad, character] { numpad->Press(character); }; };
    Ref<PickableOption> deletes;
    Ref<OptionRow> keys;
    Node node{
        "Numpad", Sized(244, AdornerHeight),
        key(deleteKey, Docked(Place::Top, 42, {margin, 0, margin, margin}), Icon("ui/icons/delete.svg", 28, Ink)) >>
            deletes,
        Node{"Keys", Stretched({margin, 0, margin, margin + 54}),
             Grid({.cell = {width, height}, .spacing = {8, 12}, .columns = 3}), OptionRow() >> keys}};
    deletes->Clicked.Add(numpad.get(), press(deleteKey));
    keys->taps = OptionRow::Taps::Press;
    std::string characters = "789456123";
    // A space stands for an empty cell, which keeps the 0 in the middle column when there is no
    // sign key.
    characters += data.MinMaxValue.first < 0 ? signKey : ' ';
    characters += '0';
    characters += data.Type == AdornerViewType::DecimalNumberPad ? '.' : ' ';
    TextStyle style{.size = 28, .bold = true, .wrap = false, .align = Place::Center};
    for (char character : characters) {
        if (character == ' ') {
            keys->AddSpacer();
            continue;
        }
        Ref<Text> text;
        std::string label(1, character);
        keys->Add(label, key(character, Sized(width, height), {"Label", Stretched(), Text(label, style, Ink) >> text}),
                  press(character));
        if (character == signKey)
            numpad->signLabel = text;
    }
    node.Get().Add(std::move(numpad));
    return node;
}

} // namespace Kinetra
