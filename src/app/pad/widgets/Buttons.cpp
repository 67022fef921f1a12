#include "WidgetKinds.h"
#include "WidgetPlate.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

namespace {

// True while it is pressed, by a finger or by the program.
class ButtonWidget final : public ValueWidget<bool> {
public:
    Ref<EventButton> button;

    void Created() override {
        ValueWidget::Created();
        button->Pressed.Add(this, [this] { Write(true); });
        button->Released.Add(this, [this] { Write(false); });
    }
    // Whoever is switched off hears no finger leave.
    void Disabled() override {
        if (Value() && !IsGone())
            Write(false);
    }
    void InformListeners(bool instant) override {
        button->Hold(Value());
        ValueWidget::InformListeners(instant);
    }
};

Node IconButtonTemplate(ButtonWidget& view) {
    constexpr float radius = 54 * px;
    return WidgetPlate("Button", ColoredButton(Anchored(Place::Center, 2 * radius, 2 * radius, 0, 3 * px), radius,
                                               ConfiguredIcon(57 * px)) >>
                                     view.button);
}

} // namespace

std::span<const WidgetKind> ButtonKinds() {
    static constexpr WidgetKind kinds[]{
        {503, CategoryType::Button, {3, 3}, Made<IconButtonTemplate>},
    };
    return kinds;
}

} // namespace Kinetra
