/*
 * Translates between digits and the keys that type them, and tests shortcuts with a meta key.
 * Digits become keys by adding them to the code of a zero key, and KeyCodeToInteger subtracts that
 * code again. The shortcut test reads the keyboard state of the current frame and keeps nothing
 * between calls.
 */
#include "KeyCodeUtils.h"

#include "engine/core/Numbers.h"
#include "engine/ui/Keyboard.h"

#include <stdexcept>

namespace Common {

using Engine::Key;

// The ten digit keys of a block must have consecutive codes in the enum, or the sum names a
// different key.
static Key DigitKey(Key zero, int digit) {
    return static_cast<Key>(static_cast<int>(zero) + digit);
}

std::vector<Key> KeyCodeUtils::GetKeyCodesForIntegerString(std::string_view integerString) {
    auto number = Engine::ParseInteger(integerString);
    if (!number)
        throw std::invalid_argument("Input string was not in a correct format.");
    if (*number < 0 || *number > 9)
        throw std::out_of_range("String integer is either below 0 or above 9.");
    int digit = static_cast<int>(*number);
    return {DigitKey(Key::Digit0, digit), DigitKey(Key::Keypad0, digit)};
}

std::vector<Key> KeyCodeUtils::GetKeyCodesForIncrease() {
    return {Key::Plus, Key::KeypadPlus, Key::Right, Key::Up};
}

std::vector<Key> KeyCodeUtils::GetKeyCodesForDecrease() {
    return {Key::Minus, Key::KeypadMinus, Key::Left, Key::Down};
}

const std::map<Key, std::string>& KeyCodeUtils::GetNumberKeyCodes() {
    // Built on the first call and then kept, so the returned reference stays valid.
    static const auto digits = [] {
        std::map<Key, std::string> made;
        for (Key zero : {Key::Digit0, Key::Keypad0})
            for (int digit = 0; digit <= 9; ++digit)
                made[DigitKey(zero, digit)] = std::to_string(digit);
        return made;
    }();
    return digits;
}

int KeyCodeUtils::KeyCodeToInteger(Key key) {
    // The caller must pass a digit key: another key is not rejected, and gives the plain distance
    // of its code from one of the two zeros.
    int code = static_cast<int>(key);
    return code - static_cast<int>(code < 201 ? Key::Digit0 : Key::Keypad0);
}

bool ShortcutManager::IsMultiShortcutActive(Key key, KeyType keyType, Key metaKey) {
    auto& keyboard = Engine::Keyboard::Current();
    // The meta key may already be released, because the user may press and release both keys within one frame.
    bool isMetaHeld = keyboard.IsHeld(metaKey) || keyboard.WasReleased(metaKey);
    switch (keyType) {
    case KeyType::Up:
        return keyboard.WasReleased(key) && isMetaHeld;
    case KeyType::Down:
        return keyboard.WentDown(key) && isMetaHeld;
    case KeyType::Continoues:
        return keyboard.IsHeld(key) && isMetaHeld;
    }
    throw std::out_of_range("keyType");
}

} // namespace Common
