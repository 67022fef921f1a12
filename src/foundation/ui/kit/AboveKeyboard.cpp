#include "AboveKeyboard.h"

#include "engine/services/Screen.h"
#include "engine/ui/Pointers.h"
#include "engine/ui/controls/TextField.h"

namespace Common::Kit {

using namespace Engine;

void AboveKeyboard::LateUpdate() {
    // Does not move the panel while a finger touches it. A touch on a button ends typing, and if the panel moved down
    // at once, the finger would no longer be on the button when it is lifted.
    if (Pointers::IsHeld(GetObject()))
        return;
    float wanted = Wanted();
    if (std::abs(wanted - target) < 1)
        return;
    target = wanted;
    tweener.Start(this, raised, target, [this](float height) { Raise(height); });
}

float AboveKeyboard::Wanted() const {
    constexpr float margin = 12;
    auto& screen = Screen::Current();
    auto field = TextField::Edited();
    if (!field || screen.keyboard.height <= 0 || field->GetObject().FindInParents<AboveKeyboard>() != this)
        return 0;
    float scale = Rect().WorldScale().y;
    auto unraised = [&](float pixels) { return pixels / scale - raised; };
    float low = screen.keyboard.Max().y / scale + margin, high = screen.size.y / scale - margin;
    auto panel = Rect().WorldArea();
    return std::max({0.0f, std::min(low - unraised(panel.y), high - unraised(panel.Max().y)),
                     low - unraised(field->Rect().WorldArea().y)});
}

void AboveKeyboard::Raise(float height) {
    auto& panel = Rect();
    panel.SetAnchoredPosition(panel.AnchoredPosition() + Vector2{0, height - std::exchange(raised, height)});
}

} // namespace Common::Kit
