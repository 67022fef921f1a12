#pragma once

#include "engine/core/Event.h"
#include "engine/core/Vectors.h"

#include <cstdint>
#include <string>

namespace Engine {

// Key codes. Printable keys have the code of their lower-case character, even if it is not listed here.
enum class Key : int {
    None = 0,
    Backspace = 8,
    Tab = 9,
    Return = 13,
    Escape = 27,
    Space = 32,
    Plus = 43,
    Minus = 45,
    Digit0 = 48,
    A = 97,
    C = 99,
    L = 108,
    V = 118,
    X = 120,
    Z = 122,
    Delete = 127,
    Keypad0 = 256,
    KeypadMinus = 269,
    KeypadPlus = 270,
    KeypadEnter = 271,
    Up = 273,
    Down = 274,
    Right = 275,
    Left = 276,
    Insert = 277,
    Home = 278,
    End = 279,
    PageUp = 280,
    PageDown = 281,
    F1 = 282,
    RightShift = 303,
    LeftShift = 304,
    RightControl = 305,
    LeftControl = 306,
    RightAlt = 307,
    LeftAlt = 308,
};

// The device's input events. Positions are in pixels from the lower left corner of the window's content. The events are
// raised as soon as the device reports them, often between two frames. Subscribers therefore store them until the next
// `FrameLoop::Input`, as `Pointers` and `Keyboard` do.
struct DeviceInput {
    enum class Phase { Down, Move, Up, Cancel };

    Event<int, Phase, Vector2> Touch;      // finger, phase, position
    Event<int, Phase, Vector2> Mouse;      // button (`Pointer::LeftButton` for all moves), phase, position
    Event<Vector2, Vector2> Wheel;         // position, notches by which the wheel has turned
    Event<Key, bool> KeyChanged;           // key, whether it is pressed now; not raised for key repeats
    Event<const std::string&> TextEntered; // typed text, including key repeats and composed input
    // Raised when a key is pressed, and for each key repeat. The arguments are the key, whether Shift is held, and
    // whether Ctrl or Command is held.
    Event<Key, bool, bool> KeyTyped;
    Event<const std::string&> TextComposing; // unfinished text of the input method; empty when it is finished
    // Announces that the next `TextEntered` replaces a part of the edited text. The arguments are the beginning of this
    // part, relative to the cursor, and its length, in UTF-16 units.
    Event<int, int> TextReplacing;
    Event<> FocusLost; // from now on, keys and mouse buttons that are down count as released

    // Tells the device whether a text is being edited, and where, so that it shows its keyboard and input method there.
    // Raised again for each tap on the text, because the user may have closed the keyboard.
    Event<bool, Area> TextEditing;

    // The text that is being edited. The device needs to know the text, because on-screen keyboards adapt to what is
    // before the cursor, and input methods change it.
    struct EditedText {
        std::string text;
        std::size_t cursor = 0, anchor = 0; // in bytes; the text between them is selected
        Area area;                          // in pixels
        bool digits = false;                // only digits can be typed

        bool operator==(const EditedText&) const = default;
    };
    Event<const EditedText&> TextEdited;

    static DeviceInput& Current() {
        static DeviceInput input;
        return input;
    }
};

} // namespace Engine
