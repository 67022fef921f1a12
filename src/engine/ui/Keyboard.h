#pragma once

#include "engine/core/Event.h"
#include "engine/services/Input.h"

#include <map>
#include <vector>

namespace Engine {

class FrameLoop;

// The state of the keys in the current frame. If a key is pressed and released within one frame, `WentDown`, `IsHeld`
// and `WasReleased` are all true for it.
class Keyboard {
public:
    explicit Keyboard(FrameLoop& loop);
    ~Keyboard();
    Keyboard(const Keyboard&) = delete;
    Keyboard& operator=(const Keyboard&) = delete;

    static Keyboard& Current();

    bool WentDown(Key key) const { return Find(key).wentDown; }
    bool IsHeld(Key key) const { return Find(key).isDown || Find(key).wentDown; }
    bool WasReleased(Key key) const { return Find(key).released; }

    // Makes `Keyboard` ignore the press of a key. Call this before the frame's input stage, if you have handled the key
    // yourself.
    static void Swallow(Key key);

    // Returns all keys that are held, or were pressed or released in this frame, in ascending order.
    std::vector<Key> Active() const;

private:
    struct State {
        bool isDown = false, wentDown = false, released = false;
    };

    State Find(Key key) const;
    void Process();
    void Set(Key key, bool down);

    std::vector<std::pair<Key, bool>> changes;
    std::map<Key, State> keys;
    Connection device, focus, frames;
};

} // namespace Engine
