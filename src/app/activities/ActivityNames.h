#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Names of activities. Their lengths are in UTF-16 units.
namespace Kinetra::ActivityNameUtility {

inline constexpr std::size_t MaxActivityNameLength = 12;

enum class ValidationResult {
    Success,
    IsNullOrEmpty,
    IsTooLong,
    HasIllegalCharacters,
    ContainsSurrogate,
    ContainsSymbol
};

// Checks a name that the user has typed. `FindUniqueName` corrects one that is empty, too long or already used.
ValidationResult ValidateActivityName(std::string_view name);
std::string RemoveSurrogates(std::string_view name);

// Returns a random default name that is not used yet. If all of them are used, appends a number to one.
std::string GetAvailableDefault(const std::vector<std::string>& used);
// Returns the name if it is valid and not used yet. Otherwise shortens it and appends a number, or returns a default
// name if it is blank.
std::string FindUniqueName(std::string_view name, const std::vector<std::string>& used);
std::string GetWithSuffix(std::string_view name, int index);

} // namespace Kinetra::ActivityNameUtility
