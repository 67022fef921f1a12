#include "Adorner.h"
#include "engine/core/Numbers.h"
#include "engine/ui/controls/ScrollView.h"
#include "foundation/ui/kit/Kit.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

namespace {

constexpr Color chosenColor = Hex(0);
constexpr float wordsSize = 64, colorSize = 52;

// What is chosen stands white on black; a colour keeps its own and gets a ring and a check.
class EnumOption final : public Button {
public:
    Ref<Graphic> border, face, ring, checkMark;
    Ref<Graphic> sign; // that turns white

    void SetSelected(bool selected) {
        if (ring) {
            ring->GetObject().SetActive(selected);
            if (checkMark)
                checkMark->GetObject().SetActive(selected);
            return;
        }
        border->SetColor(selected ? chosenColor : Edge);
        face->SetColor(selected ? chosenColor : Paper);
        if (sign)
            sign->SetColor(selected ? Paper : Ink);
    }
};

// No colour is one, too.
Node ColorOption(const ValueLook& look, EnumOption& option) {
    constexpr float rim = 3, ringSize = colorSize + 18;
    Node node{"Color", Touched(),
              Node{"Ring", Hidden, Sized(ringSize, ringSize), Piece(ringSize / 2, Ink) >> option.ring,
                   Node{"Paper", Stretched({4, 4, 4, 4}), Piece(ringSize / 2 - 4, Paper)}}};
    if (!look.Color) {
        node.Add(Node{"Icon", Sized(colorSize + 10, colorSize + 10),
                      Image({.sprite = look.Icon, .color = Ink, .receivesPointer = false})});
        return node;
    }
    node.Add(Node{"Border", Sized(colorSize, colorSize), Piece(colorSize / 2, look.HasBorder ? Edge : *look.Color),
                  Node{"Face", Stretched({rim, rim, rim, rim}), Piece(colorSize / 2 - rim, *look.Color)}});
    node.Add(Node{"Check", Hidden, Sized(28, 28),
                  Image({.sprite = "ui/icons/check.svg", .color = Ink, .receivesPointer = false}) >> option.checkMark});
    return node;
}

Node WordsOption(const ValueLook& look, EnumOption& option) {
    constexpr float rim = 3, radius = 16;
    Node face{"Face", Stretched({rim, rim, rim, rim}), Piece(radius - rim, Paper) >> option.face};
    if (look.Icon) {
        Ref<Image> icon;
        face.Add(Node{"Icon", Sized(44, 44),
                      Image({.sprite = look.Icon, .keepsAspect = true, .receivesPointer = false}) >> icon});
        if (look.AllowColorInversion)
            option.sign = icon;
    } else {
        // Longer ones than a port's are written smaller.
        float size = look.Text.size() < 4 ? 28 : look.Text.size() < 6 ? 18 : 14;
        Ref<Text> text;
        face.Add(Node{"Text", Stretched(),
                      Text(look.Text, {.size = size, .bold = true, .wrap = false, .align = Place::Center}) >> text});
        option.sign = text;
    }
    return {"Words", Piece(radius, Edge) >> option.border, std::move(face)};
}

// One of a few values, stored at once.
class EnumAdorner final : public Adorner {
public:
    std::vector<std::pair<int, Ref<EnumOption>>> options;
    int value = 0;

    void Created() override {
        for (auto& [number, option] : options)
            option->Clicked.Add(this, [this, number = number] {
                Select(number);
                Changed({number});
            });
        Select(value);
    }
    void SetFocus(const Programming::Value& newValue) override { Select(ToInteger(newValue)); }

    static int ToInteger(const Programming::Value& value) {
        auto truth = std::get_if<bool>(&value);
        return truth ? *truth : RoundHalfToEven(Programming::FindNumber(value).value_or(0));
    }

private:
    void Select(int newValue) {
        value = newValue;
        for (auto& [number, option] : options)
            option->SetSelected(number == value);
    }
};

} // namespace

Node EnumTemplate(const AdornerData& data, Ref<Adorner>& adorner) {
    auto picker = std::make_unique<EnumAdorner>();
    picker->value = EnumAdorner::ToInteger(data.Value);
    adorner = *picker;

    // One with colours may offer none of them, too.
    bool hasColors =
        std::ranges::any_of(data.ValueLookPairs, [](auto& pair) { return pair.second->Color.has_value(); });
    float cell = hasColors ? colorSize : wordsSize;
    Vector2 gap = hasColors ? Vector2{20, 28} : Vector2{16, 16}, margin = hasColors ? Vector2{28, 42} : Vector2{28, 28};
    Node grid{"Options"};
    for (auto& [number, look] : data.ValueLookPairs) {
        if (std::ranges::find(picker->options, number, [](auto& option) { return option.first; }) !=
            picker->options.end())
            continue;
        auto option = std::make_unique<EnumOption>();
        auto node = hasColors ? ColorOption(*look, *option) : WordsOption(*look, *option);
        picker->options.emplace_back(number, *option);
        node.Get().Add(std::move(option));
        grid.Add(std::move(node));
    }
    auto count = static_cast<int>(picker->options.size()), columns = std::clamp(count, 1, 4),
         rows = (count + columns - 1) / columns;
    auto length = [cell](int cells, float space) { return static_cast<float>(cells) * (cell + space) - space; };
    Vector2 size{length(columns, gap.x) + 2 * margin.x, length(rows, gap.y) + 2 * margin.y};
    grid.Add(Grid({.cell = {cell, cell},
                   .spacing = gap,
                   .padding = {margin.x, margin.y, margin.x, margin.y},
                   .columns = columns}));
    Node node{"Choice", Sized(size.x, size.y)};
    if (data.Type == AdornerViewType::ScrollableEnum) {
        node.Add(Sized(size.x, AdornerHeight));
        node.Add(Touched());
        node.Add(ClipRectangle());
        node.Add(ScrollView({.horizontal = false}));
        grid.Add(Docked(Place::Top, size.y));
    } else {
        grid.Add(Stretched());
    }
    node.Add(std::move(grid));
    node.Get().Add(std::move(picker));
    return node;
}

} // namespace Kinetra
