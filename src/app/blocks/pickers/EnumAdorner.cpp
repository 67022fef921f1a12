#include "Adorner.h"
#include "app/dialogs/OptionRow.h"
#include "engine/core/Numbers.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

namespace {

constexpr float colorSize = 52;
constexpr int mostColumns = 4;
constexpr std::size_t mostLetters = 6; // length of the longest text that fits on an option of the usual width

// Creates an option for a color. The chosen color gets a ring and a check mark. "No color" is shown as an icon.
OptionNode ColorOption(const ValueLook& look) {
    constexpr float rim = 3, ringSize = colorSize + 18;
    Ref<Object> ring;
    Ref<Graphic> check;
    Node drawn{"Color", Stretched(),
               Node{"Ring", Hidden, Sized(ringSize, ringSize), Piece(ringSize / 2, Ink),
                    Node{"Paper", Stretched({4, 4, 4, 4}), Piece(ringSize / 2 - 4, Paper)}} >>
                   ring};
    if (look.Color) {
        drawn.Add(Node{"Border", Stretched(), Piece(colorSize / 2, look.HasBorder ? Edge : *look.Color),
                       Node{"Face", Stretched({rim, rim, rim, rim}), Piece(colorSize / 2 - rim, *look.Color)}});
        drawn.Add(Node{"Check", Sized(28, 28),
                       Image({.sprite = "ui/icons/check.svg", .color = Nothing, .receivesPointer = false}) >> check});
    } else {
        drawn.Add(Node{"Icon", Sized(colorSize + 10, colorSize + 10),
                       Image({.sprite = look.Icon, .color = Ink, .receivesPointer = false})});
    }
    auto option = Pressable<PickableOption>("Option", Stretched(), colorSize / 2, 0, {Nothing, Nothing, Nothing},
                                            std::move(drawn));
    option.view.mark = ring;
    option.view.sign = check;
    option.view.ink = Nothing;
    option.view.chosenInk = Ink;
    return option;
}

OptionNode WordsOption(const ValueLook& look) {
    if (look.Icon)
        return FramedOption(
            {"Icon", Sized(44, 44), Image({.sprite = look.Icon, .keepsAspect = true, .receivesPointer = false})}, Ink,
            look.AllowColorInversion);
    // Longer texts get a smaller font. Texts with more than `mostLetters` are an exception, because `EnumTemplate`
    // makes their options wider.
    auto letters = look.Text.size();
    float size = letters < 4 ? 28 : letters < mostLetters ? 18 : letters == mostLetters ? 14 : 16;
    return FramedOption(
        {"Text", Stretched(), Text(look.Text, {.size = size, .bold = true, .wrap = false, .align = Place::Center})},
        Ink);
}

// Offers a list of values. The choice is stored immediately.
class EnumAdorner final : public Adorner {
public:
    Ref<OptionRow> options;
    Ref<ScrollView> scroll; // only for `ScrollableEnum`
    float gridHeight = 0;

    void SetFocus(const Programming::Value& value) override {
        auto truth = std::get_if<bool>(&value);
        options->Choose(
            std::to_string(truth ? int(*truth) : RoundHalfToEven(Programming::FindNumber(value).value_or(0))));
        if (scroll)
            ShowChoice();
    }

private:
    // Scrolls the chosen option to the middle of the panel.
    void ShowChoice() {
        auto chosen = options->SelectedOption();
        if (!chosen)
            return;
        auto row = chosen->GetObject().SiblingIndex() / mostColumns,
             rows = (options->GetObject().ChildCount() + mostColumns - 1) / mostColumns;
        float middle = gridHeight * (static_cast<float>(row) + 0.5f) / static_cast<float>(rows);
        scroll->SetVerticalPosition(
            1 - std::clamp((middle - AdornerHeight / 2) / (gridHeight - AdornerHeight), 0.0f, 1.0f));
    }
};

} // namespace

Node EnumTemplate(const AdornerData& data, Ref<Adorner>& adorner) {
    // Uses the layout for colors if any option has a color. Not every option needs one, because "no color" is shown as
    // an icon.
    bool hasColors =
        std::ranges::any_of(data.ValueLookPairs, [](auto& pair) { return pair.second->Color.has_value(); });
    bool hasLongWords =
        std::ranges::any_of(data.ValueLookPairs, [](auto& pair) { return pair.second->Text.size() > mostLetters; });
    Vector2 cell = hasColors ? Vector2{colorSize, colorSize} : Vector2{hasLongWords ? 96 : OptionSize, OptionSize};
    Vector2 gap = hasColors ? Vector2{20, 28} : Vector2{OptionSpacing, OptionSpacing},
            margin = hasColors ? Vector2{28, 42} : Vector2{28, 28};
    auto picker = std::make_unique<EnumAdorner>();
    adorner = *picker;
    Node grid{"Options", OptionRow() >> picker->options};
    for (auto& [number, look] : data.ValueLookPairs)
        picker->options->Add(std::to_string(number), hasColors ? ColorOption(*look) : WordsOption(*look),
                             [picker = picker.get(), number = number] { picker->Changed({number}); });
    auto count = static_cast<int>(grid.Get().ChildCount()), columns = std::clamp(count, 1, mostColumns),
         rows = (count + columns - 1) / columns;
    Vector2 size = Vector2(static_cast<float>(columns), static_cast<float>(rows)) * (cell + gap) - gap + margin * 2;
    grid.Add(
        Grid({.cell = cell, .spacing = gap, .padding = {margin.x, margin.y, margin.x, margin.y}, .columns = columns}));
    Node node{"Choice", Sized(size.x, size.y)};
    if (data.Type == AdornerViewType::ScrollableEnum) {
        node.Add(Sized(size.x, AdornerHeight));
        node.Add(Touched());
        node.Add(ClipRectangle());
        node.Add(ScrollView({.horizontal = false}) >> picker->scroll);
        picker->gridHeight = size.y;
        grid.Add(Docked(Place::Top, size.y));
    } else {
        grid.Add(Stretched());
    }
    node.Add(std::move(grid));
    node.Get().Add(std::move(picker));
    return node;
}

} // namespace Kinetra
