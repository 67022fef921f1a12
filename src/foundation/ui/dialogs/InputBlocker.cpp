/*
 * Puts a transparent image behind a panel to catch taps. Create places the object and links it to
 * the panel, and Update removes it once the panel is gone. Taps and the Return key both end in
 * Fire.
 */
#include "InputBlocker.h"

#include "engine/core/Clock.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Keyboard.h"

namespace Common {

using namespace Engine;

InputBlocker& InputBlocker::Create(Object& toBlockFor, std::function<void()> callback, bool attachToRoot) {
    auto parent = &toBlockFor;
    // Climbs to the nearest object with a canvas, starting with the panel itself, or to the
    // topmost object if there is none.
    while (attachToRoot && !parent->Find<Canvas>() && parent->Parent())
        parent = parent->Parent();
    auto& object = parent->AddChild("InputBlocker");
    object.Rect().Stretch();
    object.Rect().SetOffsetMin({-10, -10});
    object.Rect().SetOffsetMax({10, 0});
    object.SetSiblingIndex(0);
    object.Add<Image>(ImageLook{.color = {0, 0, 0, 0}});
    auto& blocker = object.Add<InputBlocker>();
    blocker.toBlockFor = toBlockFor;
    blocker.OnClickCallback = std::move(callback);
    return blocker;
}

void InputBlocker::Created() {
    instantiationFrame = Time().FrameNumber();
}

void InputBlocker::Update() {
    if (!toBlockFor)
        GetObject().Destroy();
    else if (Keyboard::Current().WentDown(Key::Return))
        Fire();
}

void InputBlocker::Fire() {
    // With an InputDelay of 2, a blocker created in frame 10 reacts from frame 12 on.
    if (Time().FrameNumber() < instantiationFrame + InputDelay)
        return;
    GetObject().Destroy();
    if (OnClickCallback)
        OnClickCallback();
}

} // namespace Common
