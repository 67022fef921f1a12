/*
 * Reads a user setting from the preferences once, converts its text on demand and writes changes
 * back.
 */
#include "PlayerOptions.h"

#include "engine/core/Numbers.h"
#include "engine/core/Text.h"
#include "engine/services/Preferences.h"

#include <utility>

namespace Programming {

// The text is looked up with `saveKey`, so `saveKey` must stay declared before `stringValue`.
Option::Option(std::string_view key, std::string_view defaultValue)
    : saveKey("QBEOption" + std::string(key)),
      stringValue(Engine::Preferences::Current().GetText(saveKey, defaultValue)) {}

bool Option::BoolValue() const {
    return Engine::ToLowerAscii(Engine::Trim(stringValue)) == "true";
}

int Option::IntegerValue() const {
    auto number = Engine::ParseInteger(Engine::Trim(stringValue));
    // A number that does not fit into an int, such as 3000000000, gives 0 instead of a cut-off
    // value.
    return number && std::in_range<int>(*number) ? static_cast<int>(*number) : 0;
}

void Option::SetStringValue(std::string value) {
    if (value == stringValue)
        return;
    Engine::Preferences::Current().SetText(saveKey, value);
    stringValue = std::move(value);
}

Option& PlayerOptions::useNumpad() {
    // Created on the first call, so the preferences are not read before the setting is needed.
    static Option option("UseNumPad", "False");
    return option;
}

} // namespace Programming
