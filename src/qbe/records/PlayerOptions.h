#pragma once

#include <string>
#include <string_view>

namespace Programming {

// A setting of the user, stored as text in the preferences. Only the constructor reads the preferences, so this object
// does not notice if other code changes them later.
class Option {
public:
    Option(std::string_view key, std::string_view defaultValue);

    const std::string& StringValue() const { return stringValue; }
    // Convert the text to another type. If the text does not fit, `BoolValue` returns false and `IntegerValue` returns
    // 0.
    bool BoolValue() const;
    int IntegerValue() const;
    void SetBoolValue(bool value) { SetStringValue(value ? "True" : "False"); }
    void SetIntegerValue(int value) { SetStringValue(std::to_string(value)); }

private:
    void SetStringValue(std::string value);

    std::string saveKey, stringValue;
};

struct PlayerOptions {
    static bool UseNumpad() { return useNumpad().BoolValue(); }
    static void SetUseNumpad(bool use) { useNumpad().SetBoolValue(use); }

private:
    static Option& useNumpad();
};

} // namespace Programming
