/*
 * Calculates the sizes that screens, dialogs, shelves and cards depend on, and implements the two
 * layout groups. A layout group first reports its wishes in `Measure` and then sizes or places its
 * children in `Arrange`, separately for each axis. Most limits come from `PlatformUtil`, so they
 * follow the current device.
 */
#include "Panels.h"

#include "engine/services/Screen.h"
#include "foundation/util/PlatformSettings.h"

namespace Common::Kit {

using namespace Engine;

Canvas OnScreen(Layer layer, float leastWidth) {
    return Canvas({.order = int(layer), .reference = {1280, PlatformUtil::ScreenHeight()}, .leastWidth = leastWidth});
}

Vector2 ScreenUnits() {
    Vector2 pixels = Screen::Current().size;
    // The larger factor wins, so the result is at least `LeastScreenWidth` wide and at least
    // `ScreenHeight()` high. With a screen height of 720 units, 1440 x 1440 pixels become 880 x
    // 880 units.
    return pixels * std::max(PlatformUtil::ScreenHeight() / pixels.y, LeastScreenWidth / pixels.x);
}

Wish ScrollingColumn::Measure(Axis axis) const {
    Wish wish = Children().empty() ? Wish() : WishOf(*Children().front(), axis);
    // The minimum height is 0, so the area can become lower than its content.
    return axis == Axis::Across ? wish : Wish{0, wish.preferred, 1};
}

void ScrollingColumn::Arrange(Axis axis) {
    if (axis == Axis::Across || Children().empty())
        return;
    auto& content = *Children().front();
    content.Rect().SetSize({content.Rect().Width(), WishOf(content, axis).preferred});
}

static constexpr float betweenButtons = 12;

Wish EqualRow::Measure(Axis axis) const {
    Wish whole;
    for (auto child : Children()) {
        float preferred = WishOf(*child, axis).preferred;
        whole.preferred =
            axis == Axis::Across ? whole.preferred + preferred + betweenButtons : std::max(whole.preferred, preferred);
    }
    whole.minimum = axis == Axis::Across ? 0 : whole.preferred;
    return whole;
}

void EqualRow::Arrange(Axis axis) {
    if (axis == Axis::Down) {
        for (auto child : Children())
            PlaceChild(*child, axis, 0, Room(axis));
        return;
    }
    auto count = float(Children().size());
    float room = Room(axis) - betweenButtons * (count - 1), widest = 0, sum = 0;
    for (auto child : Children()) {
        float preferred = WishOf(*child, axis).preferred;
        widest = std::max(widest, preferred);
        sum += preferred;
    }
    float begin = 0;
    for (auto child : Children()) {
        // With 400 units left after the gaps, two children that prefer 100 and 150 get 200 each.
        // If they prefer 300 and 100, the first exceeds its share, and they get 300 and 100.
        // Without children, the loop does not run and nothing is divided by zero.
        float width = widest <= room / count ? room / count : room * WishOf(*child, axis).preferred / sum;
        PlaceChild(*child, axis, begin, width);
        begin += width + betweenButtons;
    }
}

Node Beside(Node part) {
    // An existing element is reused, so its other settings remain.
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
