#include "Panels.h"

#include "foundation/util/PlatformSettings.h"

namespace Common::Kit {

using namespace Engine;

Canvas OnScreen(Layer layer, float leastWidth) {
    return Canvas({.order = int(layer), .reference = {1280, PlatformUtil::ScreenHeight()}, .leastWidth = leastWidth});
}

Wish ScrollingColumn::Measure(Axis axis) const {
    Wish wish = Children().empty() ? Wish() : WishOf(*Children().front(), axis);
    return axis == Axis::Across ? wish : Wish{0, wish.preferred, 1};
}

void ScrollingColumn::Arrange(Axis axis) {
    if (axis == Axis::Across || Children().empty())
        return;
    auto& content = *Children().front();
    content.Rect().SetSize({content.Rect().Width(), WishOf(content, axis).preferred});
}

Node Beside(Node part) {
    auto element = part.Get().Find<LayoutElement>();
    (element ? *element : part.Get().Add<LayoutElement>()).SetIgnoresLayout(true);
    return part;
}

float DialogHeight(float height) {
    return std::min(height, PlatformUtil::ScreenHeight() - 24);
}

float ShelfMargin() {
    return std::max(PanelPadding, PlatformUtil::ScreenMargin());
}

Vector2 CardSize() {
    return {310, PlatformUtil::IsPhone() ? 320.0f : 480.0f};
}

} // namespace Common::Kit
