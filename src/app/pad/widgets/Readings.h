#pragma once

#include "WidgetPlate.h"
#include "app/blocks/ValueView.h"
#include "engine/core/Text.h"
#include "foundation/ui/kit/Shapes.h"

namespace Kinetra {

inline constexpr Engine::Color Lit = Common::Kit::Hex(0xFFD500);

// Returns a node whose parts are measured in design units, of which a cell has 48. If they were measured in cells,
// their sizes would be so small that round shapes would get too few corners.
template <class... Parts>
Engine::Node InUnits(std::string name, float width, float height, Parts&&... parts) {
    return {std::move(name), Engine::Sized(width, height),
            [](Engine::Object& object) { object.Rect().SetLocalScale(px); }, std::forward<Parts>(parts)...};
}

inline Engine::TextStyle Digits(Engine::Vector2 align, float size = 50) {
    return {.size = size, .bold = true, .wrap = false, .align = align};
}

inline std::string WholeNumber(float number) {
    return FormatNumber(std::round(number));
}

// Shows a right-aligned number. `room` is the number of digits that fit at full size. Longer numbers are smaller.
inline Engine::Node NumberReading(Engine::Placement placement, float size, float room,
                                  Engine::Ref<Follows<float>>* shown = nullptr,
                                  std::string (*write)(float) = WholeNumber) {
    using namespace Engine;
    Ref<Text> text;
    Node number{"Number", placement, Text("0", Digits(Place::Right, size), Common::Kit::Paper) >> text};
    Follows<float> follows(
        [=](float value) {
            auto digits = write(value);
            text->SetFontSize(size * std::min(room / float(Utf16Length(digits)), 1.0f));
            text->SetText(std::move(digits));
        },
        12, nullptr,
        [](float value) { return std::trunc(value); }); // no decimals during the animation: they would flicker
    if (shown)
        number.Add(std::move(follows) >> *shown);
    else
        number.Add(std::move(follows));
    return number;
}

} // namespace Kinetra
