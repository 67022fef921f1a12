#pragma once

#include "AbstractWidget.h"
#include "engine/ui/Template.h"

#include <span>

namespace Kinetra {

enum class CategoryType { Button, Control, Decoration, Display };

// One row of the catalogue, which `WidgetKinds.cpp` puts together from tables. Pads store the id: it never
// changes, and no other kind gets it.
struct WidgetKind {
    int Id;
    CategoryType Category;
    Engine::Vector2 Size; // in cells
    AbstractWidget& (*Make)(Engine::Object& parent);
};

// How a row names its template: `{503, CategoryType::Button, {3, 3}, Made<IconButtonTemplate>}`.
template <auto Make>
AbstractWidget& Made(Engine::Object& parent) {
    return Engine::Instantiate(Make, parent);
}

struct WidgetKinds {
    static std::vector<const WidgetKind*> All();
    static const WidgetKind* Find(int id);
};

// Makes the widgets of the open pad, and knows them while they live.
class WidgetFactory : public Engine::Trackable {
public:
    // New ones begin below this, an active object on a canvas: a hidden pad would not wake them.
    explicit WidgetFactory(Engine::Object& newNursery) : nursery(newNursery) {}

    // None for an unknown id, which is logged.
    AbstractWidget* Create(int widgetId);
    void ResetWidgets() const;

private:
    Engine::Ref<Engine::Object> nursery;
    std::vector<Engine::Ref<AbstractWidget>> instances;
};

} // namespace Kinetra
