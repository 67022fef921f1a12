#pragma once

#include "AbstractWidget.h"
#include "app/grid/WidgetId.h"
#include "engine/ui/Template.h"

#include <span>

namespace Kinetra {

enum class CategoryType { Button, Control, Decoration, Display };

// A kind of widget. `WidgetKinds.cpp` collects all kinds from the tables at the ends of the widgets' files.
struct WidgetKind {
    int Id; // one of the constants in `WidgetId`
    CategoryType Category;
    Engine::Vector2 Size; // in cells
    AbstractWidget& (*Make)(Engine::Object& parent);
};

// Creates a widget from its template. Used in the tables:
// `{WidgetId::Button, CategoryType::Button, {3, 3}, Made<IconButtonTemplate>}`
template <auto Make>
AbstractWidget& Made(Engine::Object& parent) {
    return Engine::Instantiate(Make, parent);
}

struct WidgetKinds {
    static std::vector<const WidgetKind*> All();
    static const WidgetKind* Find(int id);
};

// Creates the widgets of the open pad, and can reset all of them.
class WidgetFactory : public Engine::Trackable {
public:
    // Widgets are created as children of `newNursery`, and moved to the pad later. `newNursery` must be an active
    // object on a canvas, so that the components of new widgets start even while the pad is hidden.
    explicit WidgetFactory(Engine::Object& newNursery) : nursery(newNursery) {}

    // Creates a widget of the kind with this id. If there is no such kind, logs an error and returns null.
    AbstractWidget* Create(int widgetId);
    void ResetWidgets() const;

private:
    Engine::Ref<Engine::Object> nursery;
    std::vector<Engine::Ref<AbstractWidget>> instances;
};

} // namespace Kinetra
