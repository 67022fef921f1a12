#include "Adorner.h"
#include "engine/core/Numbers.h"
#include "foundation/ui/kit/Kit.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

namespace {

constexpr char deleteKey = '<', signKey = '-';

// Has no display of its own: the block shows what is typed.
class NumpadAdorner final : public Adorner {
public:
    explicit NumpadAdorner(std::pair<float, float> newLimits) : limits(newLimits) {}

    Ref<Text> signLabel;

    void Press(char key) {
        ModifyAdornerValue(key);
        if (signLabel)
            signLabel->SetText(isNegative ? "+" : "-");
        auto text = (isNegative ? "-" : "") + typed;
        auto number = ParseNumber(text);
        if (!number)
            return Changed({0.0f, text});
        auto value = static_cast<float>(*number);
        float stored = std::clamp(value, limits.first, limits.second);
        Changed({stored, text, stored != value});
    }
    // The sign stays.
    void SetFocus(const Programming::Value&) override { typed.clear(); }

private:
    void ModifyAdornerValue(char key) {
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
    std::string typed;
    bool isNegative = false;
};

} // namespace

Node NumpadTemplate(const AdornerData& data, Ref<Adorner>& adorner) {
    auto numpad = std::make_unique<NumpadAdorner>(data.MinMaxValue);
    adorner = *numpad;
    constexpr float margin = 12, gap = 8, width = 68, height = 50, pitch = 62, radius = 16, edge = 4;
    Node node{"Numpad", Sized(244, AdornerHeight)};
    auto add = [&](char key, Placement placement, Node face) {
        auto button = Pressable<SinkingButton>(std::string(1, key), placement, radius, edge, {}, std::move(face));
        button.view.Clicked.Add(numpad.get(), [numpad = numpad.get(), key] { numpad->Press(key); });
        node.Add(std::move(button));
    };
    add(deleteKey, Anchored(Place::TopLeft, 244 - 2 * margin, 42, margin, margin),
        Icon("ui/icons/delete.svg", 28, Ink));
    std::string keys = "789456123";
    keys += data.MinMaxValue.first < 0 ? signKey : ' ';
    keys += '0';
    keys += data.Type == AdornerViewType::DecimalNumberPad ? '.' : ' ';
    for (std::size_t i = 0; i < keys.size(); ++i) {
        if (keys[i] == ' ')
            continue;
        Ref<Text> label;
        auto column = static_cast<float>(i % 3), row = static_cast<float>(i / 3);
        add(keys[i],
            Anchored(Place::TopLeft, width, height, margin + column * (width + gap), margin + 54 + row * pitch),
            {"Label", Stretched(),
             Text(std::string(1, keys[i]), {.size = 28, .bold = true, .wrap = false, .align = Place::Center}, Ink) >>
                 label});
        if (keys[i] == signKey)
            numpad->signLabel = label;
    }
    node.Get().Add(std::move(numpad));
    return node;
}

} // namespace Kinetra
