#pragma once

#include "engine/core/Event.h"
#include "engine/core/Vectors.h"

#include <cstdint>
#include <string>

namespace Engine {

// Key codes: printable keys by their character in lower case, others as listed.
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

// What the device reports, as it happens. Positions are pixels from the lower left corner of the window's content. The
// device raises these before or during the frame's input stage; whoever listens sorts them into frames.
struct DeviceInput {
    enum class Phase { Down, Move, Up, Cancel };

    Event<int, Phase, Vector2> Touch;        // finger, phase, position
    Event<int, Phase, Vector2> Mouse;        // button as in `Pointer` (moves: the left one), phase, position
    Event<Vector2, Vector2> Wheel;           // position, notches
    Event<Key, bool> KeyChanged;             // went down or up; repeats are left out
    Event<const std::string&> TextEntered;   // what typing gave, also held keys and composed input
    Event<Key, bool, bool> KeyTyped;         // for editing text, repeats included: with shift, with the command key
    Event<const std::string&> TextComposing; // what the input method shows for now; empty when it ends
    Event<int, int> TextReplacing; // the next text takes the place of UTF-16 units: from the cursor on, how many
    Event<> FocusLost;             // keys and buttons that are still down will not be released

    // For the device: where a text is being edited, so that it shows its keyboard and input method there. Comes again
    // with each tap on the text, as the user may have closed the keyboard.
    Event<bool, Area> TextEditing;

    // Keyboards decide by what is written before the cursor, and input methods change it.
    struct EditedText {
        std::string text;
        std::size_t cursor = 0, anchor = 0; // in bytes; what lies between them is selected
        Area area;                          // in pixels
        bool digits = false;                // nothing else can be typed

        bool operator==(const EditedText&) const = default;
    };
    Event<const EditedText&> TextEdited;

    static DeviceInput& Current() {
        static DeviceInput input;
        return input;
    }
};

} // namespace Engine
