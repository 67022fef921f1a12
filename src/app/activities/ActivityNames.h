#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Lengths count UTF-16 units.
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

// Whether a typed name will do. `FindUniqueName` makes a good one of any.
ValidationResult ValidateActivityName(std::string_view name);
std::string RemoveSurrogates(std::string_view name);

// One of the ready-made names that is not used, or with a number behind it.
std::string GetAvailableDefault(const std::vector<std::string>& used);
// The name itself, or shortened and with a number behind it; a ready-made one in place of blanks.
std::string FindUniqueName(std::string_view name, const std::vector<std::string>& used);
std::string GetWithSuffix(std::string_view name, int index);

} // namespace Kinetra::ActivityNameUtility
