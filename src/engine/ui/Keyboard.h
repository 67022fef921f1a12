#pragma once

#include "engine/core/Event.h"
#include "engine/services/Input.h"

#include <map>
#include <vector>

namespace Engine {

class FrameLoop;

// What the keys did, frame by frame. A key that went down and up within one frame shows all three states in it.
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

    // For who has used the press of a key up, before this frame's input: nobody else sees it go down.
    static void Swallow(Key key);

    // All keys of which one of these holds, in ascending order.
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
