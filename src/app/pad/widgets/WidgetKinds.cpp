/*
 * Gathers the tables of widget kinds into one list, and creates widgets from it by id.
 * `WidgetFactory` looks up the kind, lets its `Make` function build the widget under the nursery,
 * and remembers the result so that all living widgets can be reset together.
 */
#include "WidgetKinds.h"

#include "foundation/logging/LogFactory.h"

namespace Kinetra {

// Calls the functions that return the `WidgetKind`s, one function for each file of widgets. The line below the macro
// uses the same list to declare the functions.
#define ALL_TABLES                                                                                                     \
    ButtonKinds(), SliderKinds(), StateKinds(), TurningKinds(), DisplayKinds(), KeyDisplayKinds(), DigitKinds(),       \
        DoorKinds(), RandomLampsKinds(), ChargeKinds(), ElevatorKinds(), FogKinds(), GearBoxKinds(), CupKinds(),       \
        MudKinds(), HauntedWindowKinds(), BookKinds(), TileKinds()

std::span<const WidgetKind> ALL_TABLES;

std::vector<const WidgetKind*> WidgetKinds::All() {
    std::vector<const WidgetKind*> all;
    for (auto kinds : {ALL_TABLES})
        for (auto& kind : kinds)
            all.push_back(&kind);
    return all;
}

const WidgetKind* WidgetKinds::Find(int id) {
    // If two kinds had the same id, the one from the earlier table would win.
    for (auto kind : All())
        if (kind->Id == id)
            return kind;
    return nullptr;
}

AbstractWidget* WidgetFactory::Create(int widgetId) {
    auto kind = WidgetKinds::Find(widgetId);
    if (!kind) {
        Logging::LogFactory::Create("Kinetra.WidgetFactory")
            .Error("Widget prefab with ID = ", widgetId, " not found in WidgetItemList");
        return nullptr;
    }
    auto& widget = kind->Make(*nursery);
    widget.Kind = kind;
    widget.Rect().SetSize(kind->Size);
    // Removes references to widgets that are gone, so that the list does not grow with each widget
    // ever created.
    std::erase_if(instances, [](auto& instance) { return !instance; });
    instances.emplace_back(widget);
    return &widget;
}

void WidgetFactory::ResetWidgets() const {
    // Loops over a copy, because a reset that led to `Create` would change `instances` during the
    // loop.
    for (auto& widget : std::vector(instances))
        if (widget)
            widget->ResetWidget();
}

} // namespace Kinetra
