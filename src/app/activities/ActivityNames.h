#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Checks the names of activities, and finds names for new activities. Lengths are counted in UTF-16 units.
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

// Checks the length and the characters of a name, but not whether it is already used.
ValidationResult ValidateActivityName(std::string_view name);
std::string RemoveSurrogates(std::string_view name);

// Returns a random default name that is not used yet. If all default names are used, returns a default name with a
// number at its end.
std::string GetAvailableDefault(const std::vector<std::string>& used);
// Returns `name` if it is valid and not used yet, otherwise a similar name, for example with a number at its end. If
// `name` is blank, returns a default name.
std::string FindUniqueName(std::string_view name, const std::vector<std::string>& used);
std::string GetWithSuffix(std::string_view name, int index);

} // namespace Kinetra::ActivityNameUtility
