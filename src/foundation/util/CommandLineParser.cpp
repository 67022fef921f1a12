#include "CommandLineParser.h"

#include "engine/core/Text.h"

#include <algorithm>

namespace Common {

bool CommandLineParser::ContainsArgument(std::string_view argument) const {
    if (!argument.starts_with('-'))
        throw CommandLineParserException("Invalid Argument Format. All Arguments must start with a '-' character");
    return std::find(commandLineArgs.begin(), commandLineArgs.end(), argument) != commandLineArgs.end();
}

std::string CommandLineParser::GetText(std::string_view argument) const {
    if (!ContainsArgument(argument))
        throw CommandLineParserException("Argument not found");
    auto next = std::find(commandLineArgs.begin(), commandLineArgs.end(), argument) + 1;
    if (next == commandLineArgs.end())
        throw CommandLineParserException("Argument value not found. Missing, Empty, or Null");
    std::string value(Engine::Trim(*next));
    if (value.empty())
        throw CommandLineParserException("Argument value not found. Empty or Null");
    if (value.starts_with('-'))
        throw CommandLineParserException("Argument value not found. arguments: " + value);
    return value;
}

std::optional<bool> CommandLineParser::ParseBool(std::string_view text) {
    auto lower = Engine::ToLowerAscii(text);
    if (lower != "true" && lower != "false")
        return std::nullopt;
    return lower == "true";
}

Version CommandLineParser::GetVersionOrDefault(std::string_view argument, Version defaultVersion) const {
    try {
        return Version::Parse(GetText(argument)).value_or(defaultVersion);
    } catch (const CommandLineParserException&) {
        return defaultVersion;
    }
}

std::string ToText(const CommandLineParser& parser) {
    std::string text;
    for (auto& argument : parser.commandLineArgs) {
        if (argument.find('-') != std::string::npos)
            text += '\n';
        text += argument + ' ';
    }
    return text;
}

} // namespace Common
