#pragma once

#include "engine/services/Input.h"

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace Common {

namespace KeyCodeUtils {

// Returns the two keys of a digit, in the main row and on the keypad. Throws if the text is not a number from 0 to 9.
std::vector<Engine::Key> GetKeyCodesForIntegerString(std::string_view integerString);
std::vector<Engine::Key> GetKeyCodesForIncrease();
std::vector<Engine::Key> GetKeyCodesForDecrease();
// Returns all keys that type a digit, each with its digit.
const std::map<Engine::Key, std::string>& GetNumberKeyCodes();
int KeyCodeToInteger(Engine::Key key);

} // namespace KeyCodeUtils

namespace ShortcutManager {

enum class KeyType { Up, Down, Continoues };
inline constexpr Engine::Key controlMeta = Engine::Key::LeftControl;

// Whether `key` was released, went down or is held, depending on `keyType`, while `metaKey` is held.
bool IsMultiShortcutActive(Engine::Key key, KeyType keyType, Engine::Key metaKey);

} // namespace ShortcutManager

} // namespace Common
