/*
 * Creates one widget of each kind and lays them out in rows from the bottom left corner, each with
 * a color set and bound to a channel named by its own id.
 */
#include "PadTrial.h"

#include "app/pad/widgets/WidgetKinds.h"
#include "engine/scene/World.h"
#include "foundation/ui/kit/Kit.h"

namespace Kinetra {

using namespace Engine;

void OpenPadTrial(World& world) {
    auto& scene = world.OpenScene("Pad");
    Node screen{"Pad", Canvas({.reference = {1280, 800}}), Common::Kit::MatWithMarks()};
    auto& canvas = scene.AddChild(screen.Take());
    auto& content = canvas.AddChild("Content");
    content.Rect().SetAnchors({0, 0}, {0, 0});
    content.Rect().SetPivot({0, 0});
    content.Rect().SetAnchoredPosition({16, 16});
    // One widget unit becomes 48 units of the canvas. The row limit of 26 is then 1248, which with
    // the margin of 16 fits into 1280.
    content.Rect().SetLocalScale(48);

    WidgetFactory factory(content);
    Vector2 place{0, 0};
    float rowHeight = 0;
    std::size_t color = 0;
    for (auto kind : WidgetKinds::All()) {
        // Starts a new row above the tallest widget of the last one and sets the height back to 0.
        // At x = 24, a widget 4 wide would reach 28 and so wraps.
        if (place.x + kind->Size.x > 26)
            place = {0, place.y + std::exchange(rowHeight, 0)};
        rowHeight = std::max(rowHeight, kind->Size.y);
        auto& widget = *factory.Create(kind->Id);
        widget.Rect().SetAnchoredPosition(place);
        WidgetConfiguration configuration;
        // Goes through ten color sets and begins again: the eleventh widget has the first one's
        // colors.
        configuration.ColorSets = {WidgetProperties::WidgetColorSets[color++ % 10].second};
        configuration.Graphics = {SerializableSprite{"plus"}, SerializableSprite{"minus"}};
        widget.ApplyConfiguration(configuration);
        widget.BindToChannel(kind->Id);
        place.x += kind->Size.x;
    }
}

} // namespace Kinetra
