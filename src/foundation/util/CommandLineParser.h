#pragma once

#include "Version.h"

#include "engine/core/EnumText.h"
#include "engine/core/Numbers.h"

#include <concepts>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

namespace Common {

class CommandLineParserException : public std::runtime_error {
    using runtime_error::runtime_error;
};

// Reads command-line arguments of the form `-name value`.
class CommandLineParser {
public:
    explicit CommandLineParser(std::vector<std::string> arguments) : commandLineArgs(std::move(arguments)) {}

    // `argument` must include the leading "-".
    bool ContainsArgument(std::string_view argument) const;

    // Returns the value that follows the argument, as a string, number, boolean or enumeration. Throws if the argument
    // is missing or its value is invalid.
    template <class T>
    T GetArgumentValue(std::string_view argument) const {
        auto text = GetText(argument);
        std::optional<T> value;
        if constexpr (std::same_as<T, std::string>)
            value = text;
        else if constexpr (std::same_as<T, bool>)
            value = ParseBool(text);
        else if constexpr (std::is_enum_v<T>)
            value = Engine::ParseEnum<T>(text);
        else if constexpr (std::integral<T>) {
            if (auto number = Engine::ParseInteger(text); number && std::in_range<T>(*number))
                value = static_cast<T>(*number);
        } else if (auto number = Engine::ParseNumber(text))
            value = static_cast<T>(*number);
        if (!value)
            throw CommandLineParserException(
                (std::is_enum_v<T> ? "Failed parsing enum with exception: unknown name " : "Failed parsing value: ") +
                text);
        return *value;
    }

    Version GetVersionOrDefault(std::string_view argument, Version defaultVersion) const;

private:
    friend std::string ToText(const CommandLineParser& parser);

    std::string GetText(std::string_view argument) const;
    static std::optional<bool> ParseBool(std::string_view text);

    std::vector<std::string> commandLineArgs;
};

// Returns all arguments as one text, in which each `-name` begins a new line.
std::string ToText(const CommandLineParser& parser);

} // namespace Common
