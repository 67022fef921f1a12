/*
 * Collects key events as they arrive and applies them together in the input stage of the frame
 * loop, so the state stays the same between two stages. `Process` first ends the previous frame's
 * presses and releases, then replays the queue in order.
 */
#include "Keyboard.h"

#include "engine/core/FrameLoop.h"

namespace Engine {

namespace {
Keyboard* current = nullptr;
}

Keyboard::Keyboard(FrameLoop& loop) {
    current = this;
    device = DeviceInput::Current().KeyChanged.Connect([this](Key key, bool down) { changes.emplace_back(key, down); });
    // The app does not notice when a key is released in another window. `Key::None` makes `Process` release all keys.
    focus = DeviceInput::Current().FocusLost.Connect([this] { changes.emplace_back(Key::None, false); });
    frames = loop.Input.Connect([this] { Process(); });
}

Keyboard::~Keyboard() {
    current = nullptr;
}

Keyboard& Keyboard::Current() {
    if (!current)
        throw std::logic_error("Nobody follows the keyboard.");
    return *current;
}

void Keyboard::Swallow(Key key) {
    // Removes just the queued press. The later release has no effect, because `Set` ignores it for
    // a key that is not down.
    if (current)
        std::erase(current->changes, std::pair(key, true));
}

std::vector<Key> Keyboard::Active() const {
    std::vector<Key> active;
    for (auto& [key, state] : keys)
        active.push_back(key);
    return active;
}

Keyboard::State Keyboard::Find(Key key) const {
    auto found = keys.find(key);
    return found == keys.end() ? State() : found->second;
}

void Keyboard::Process() {
    // Keys released in the previous frame were kept until now so that `WasReleased` and `Active`
    // could report them.
    std::erase_if(keys, [](auto& entry) { return !entry.second.isDown; });
    for (auto& [key, state] : keys)
        state = {true, false, false};
    for (auto [key, down] : std::exchange(changes, {})) {
        if (key != Key::None) {
            Set(key, down);
            continue;
        }
        for (auto& [held, state] : keys)
            Set(held, false);
    }
}

void Keyboard::Set(Key key, bool down) {
    // Also filters repeated presses of a held key, so `wentDown` is not set again.
    if (Find(key).isDown == down)
        return;
    auto& state = keys[key];
    state.isDown = down;
    (down ? state.wentDown : state.released) = true;
}

} // namespace Engine
