/*
 * Draws one value as a text, an icon or a colored disc, of which one is visible at a time. The
 * Show methods choose the kind, and the method for that kind creates its part on first use, hides
 * the others through ShowOnly and then updates it. A refused value tints the parts red for a
 * moment, apart from the colors that the Show methods set.
 */
#include "ValueView.h"

#include "engine/core/Numbers.h"
#include "engine/services/Culture.h"
#include "foundation/ui/kit/Kit.h"

namespace Kinetra {

using namespace Engine;
using namespace Programming;
using namespace Common::Kit;

namespace {

constexpr float edgeHeight = 7, fontSize = 32, iconSize = 44, colorSize = 38, borderWidth = 3;

std::string Write(const Value& value) {
    auto number = FindNumber(value);
    return number ? FormatNumber(static_cast<float>(*number)) : TextOf(value);
}

} // namespace

std::string FormatNumber(float number) {
    // Programs calculate with the largest float instead of infinity, so this number is shown as infinity.
    if (std::abs(number) >= std::numeric_limits<float>::max())
        return number < 0 ? "-∞" : "∞";
    constexpr float mostWithDecimals = 1e15f;
    // Neighboring floats are millions apart at this size, so decimals would mean nothing. The
    // limit also keeps the hundredths below within 64 bits.
    if (std::abs(number) >= mostWithDecimals)
        return ShortestText(number);
    // Working in whole hundredths drops trailing zeros: 2.5 becomes 250 and shows one decimal, 3
    // becomes 300 and shows none, and 0.126 becomes 13 and shows two.
    auto hundredths = RoundHalfAwayFromZero<std::int64_t>(Widen(number) * 100);
    int decimals = hundredths % 100 == 0 ? 0 : hundredths % 10 == 0 ? 1 : 2;
    return Cultures::Known().Number(Culture::Current(), static_cast<double>(hundredths) / 100, decimals);
}

void ValueView::Show(const Value& value, ParameterValueType type, ValueFlavour flavour,
                     KinetraParameterLookProvider& looks) {
    auto number = FindNumber(value);
    // A truth value overrides the flavour passed in and counts as 0 or 1, which selects its icon.
    if (auto truth = std::get_if<bool>(&value)) {
        flavour = ValueFlavourType::Boolean;
        number = *truth;
    }
    if (number && HasLooks(flavour))
        Show(*looks.GetInternalLookFromFlavor(flavour, RoundHalfToEven(*number)));
    else
        ShowText(number && type == ParameterValueType::Integer ? std::to_string(RoundHalfToEven(*number))
                                                               : Write(value));
}

void ValueView::Show(const ValueLook& look) {
    if (look.Color)
        ShowColor(look);
    else if (look.Icon)
        ShowIcon(look);
    else
        ShowText(look.Text);
}

void ValueView::ShowText(std::string newText) {
    if (!text)
        Add({"Text", Stretched({10, edgeHeight, 10, knob}),
             Text("", {.size = fontSize, .bold = true, .wrap = false, .align = Place::Center}, Ink) >> text});
    // Must come before the early return, because an icon or color may be visible while the text
    // itself is unchanged.
    ShowOnly(*text);
    if (text->GetText() == newText)
        return;
    text->SetText(std::move(newText));
    // The width must be measured at full size for the ratio below to be right. If 50 units are
    // available and the text needs 80, the size becomes 32 * 50 / 80 = 20.
    text->SetFontSize(fontSize);
    // Long texts get a smaller font.
    constexpr std::size_t alwaysFits = 4;
    if (text->GetText().size() > alwaysFits)
        text->SetFontSize(fontSize * std::min(1.0f, text->Rect().Width() / text->PreferredWidth()));
}

void ValueView::ShowIcon(const ValueLook& look) {
    if (!icon)
        Add({"Icon", Anchored(Place::Center, iconSize, iconSize, 0, (edgeHeight - knob) / 2, Place::Center),
             Image({.keepsAspect = true, .receivesPointer = false}) >> icon});
    ShowOnly(*icon);
    icon->SetSprite(look.Icon);
    icon->SetColor(look.AllowColorInversion ? Ink : Color());
}

void ValueView::ShowColor(const ValueLook& look) {
    if (!color)
        Add({"Color", Anchored(Place::Center, colorSize, colorSize, 0, (edgeHeight - knob) / 2, Place::Center),
             Piece(colorSize / 2, {}) >> color,
             Node{"Center", Stretched({borderWidth, borderWidth, borderWidth, borderWidth}),
                  Piece(colorSize / 2 - borderWidth, {}) >> colorCenter}});
    ShowOnly(*color);
    // With a border, the outer disc shows as a ring 3 units wide. Otherwise both discs have the
    // same color and look like one.
    color->SetColor(look.HasBorder ? Edge : *look.Color);
    colorCenter->SetColor(*look.Color);
}

void ValueView::Add(Node node) {
    GetObject().AddChild(node.Take());
}

// Compares direct children, so a part must be added as a child of this object and not deeper.
void ValueView::ShowOnly(const Graphic& part) {
    for (auto& child : GetObject().Children())
        child->SetActive(child.get() == &part.GetObject());
}

void ValueView::ShowInvalidValue() {
    if (IsRunning() && !invalidRoutine.IsRunning())
        invalidRoutine = StartRoutine(Flash(this));
}

Routine ValueView::Flash(ValueView* self) {
    self->Tint({1, 0, 0, 125 / 255.0f});
    co_await Seconds(1);
    self->Tint({});
}

// Multiplies the colors of all parts with `tint`. A white tint shows the normal colors again.
void ValueView::Tint(Color tint) {
    // Includes hidden parts, because the value can change its kind during a flash, and a part
    // tinted earlier must still be reset.
    for (auto graphic : GetObject().FindAllInChildren<Graphic>(Inactive::Include))
        graphic->SetStateColor(tint);
}

void ValueView::Disabled() {
    // Keeps a tab that is disabled during a flash from reappearing red.
    Tint({});
}

} // namespace Kinetra
