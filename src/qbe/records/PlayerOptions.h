#pragma once

#include <string>
#include <string_view>

namespace Programming {

// A choice of the user's, kept as text among the preferences. What somebody else stores there later is not seen.
class Option {
public:
    Option(std::string_view key, std::string_view defaultValue);

    const std::string& StringValue() const { return stringValue; }
    // False and 0 where the text is something else.
    bool BoolValue() const;
    int IntegerValue() const;
    void SetBoolValue(bool value) { SetStringValue(value ? "True" : "False"); }
    void SetIntegerValue(int value) { SetStringValue(std::to_string(value)); }

private:
    void SetStringValue(std::string value);

    std::string saveKey, stringValue;
};

struct PlayerOptions {
    // Whether numbers are entered with the keypad on the canvas.
    static bool UseNumpad() { return useNumpad().BoolValue(); }
    static void SetUseNumpad(bool use) { useNumpad().SetBoolValue(use); }

private:
    static Option& useNumpad();
};

} // namespace Programming
