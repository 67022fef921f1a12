#include "app/pad/widgets/Readings.h"
#include "app/pad/widgets/WidgetKinds.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

namespace {

// Shows a single digit. After 9, the digits begin again: the value 10 is shown as 0.
class MultiStateTextWidget final : public ValueWidget<float> {
public:
    void ResetWidget() override { Show(0); }
};

Node DigitTemplate(MultiStateTextWidget&) {
    Ref<Text> text;
    Node digit{"Digit", Stretched(), Text("0", Digits(Place::Center), Paper) >> text,
               Follows<float>([=](float value) { text->SetText(std::to_string(StateOf(std::nearbyint(value), 10))); })};
    return WidgetPlate("Digit", InUnits("Screen", 64, 64, Piece(12, Ink), std::move(digit)));
}

} // namespace

std::span<const WidgetKind> DigitKinds() {
    static constexpr WidgetKind kinds[]{{WidgetId::Digit, CategoryType::Display, {2, 2}, Made<DigitTemplate>}};
    return kinds;
}

} // namespace Kinetra
