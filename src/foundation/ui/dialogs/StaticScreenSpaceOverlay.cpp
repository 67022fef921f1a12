/*
 * Draws a coloured rectangle above the interface for a watched object, on a canvas of its own that
 * starts hidden. ShowOverlay builds a child object for it, and the Overlay component there polls
 * for the shortcut and for the end of the watched object. RemoveOverlay finds the overlays again
 * by the address of that object.
 */
#include "StaticScreenSpaceOverlay.h"

#include "engine/core/Guard.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "foundation/ui/input/KeyCodeUtils.h"

namespace Common {

namespace {

constexpr int aboveAll = 30000;

struct Overlay : Engine::Component {
    Engine::Ref<Engine::Object> monitor;
    Engine::Key toggleKey;

    Overlay(Engine::Object& newMonitor, Engine::Key newToggleKey) : monitor(newMonitor), toggleKey(newToggleKey) {}

    void Update() override {
        if (!monitor) {
            GetObject().Destroy();
            return;
        }
        // Switches the canvas and not the object, because this component must keep polling to see
        // the next key press.
        auto canvas = GetObject().Find<Engine::Canvas>();
        if (ShortcutManager::IsMultiShortcutActive(toggleKey, ShortcutManager::KeyType::Up,
                                                   ShortcutManager::controlMeta))
            canvas->SetEnabled(!canvas->IsEnabled());
    }
};

} // namespace

void StaticScreenSpaceOverlay::ShowOverlay(Engine::Object& monitor, Engine::Key toggleKey, Engine::Color overlayColor,
                                           Engine::Area screenBounds) {
    if (!Engine::IsDebugBuild())
        return;
    auto& object = GetObject().AddChild("Overlay");
    object.Add<Overlay>(monitor, toggleKey);
    auto& canvas = object.Add<Engine::Canvas>();
    canvas.SetSortingOrder(aboveAll);
    canvas.SetEnabled(false);

    auto& picture = object.AddChild("Area");
    // Both anchors are at the lower left corner, so the offsets are the corners of the area: from
    // (10, 20) to (110, 70), the picture is 100 wide.
    picture.Rect().SetAnchors({0, 0}, {0, 0});
    picture.Rect().SetOffsetMin(screenBounds.Min());
    picture.Rect().SetOffsetMax(screenBounds.Max());
    auto& image = picture.Add<Engine::Image>();
    image.SetColor(overlayColor);
    image.SetReceivesPointer(false);
}

void StaticScreenSpaceOverlay::RemoveOverlay(const Engine::Object& monitor) {
    for (auto overlay : GetObject().FindAllInChildren<Overlay>())
        if (overlay->monitor == &monitor)
            overlay->GetObject().Destroy();
}

} // namespace Common
