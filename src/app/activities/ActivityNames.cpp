/*
 * Checks activity names and finds free ones. `FindUniqueName` cleans the wanted name and returns
 * it if it is valid and unused, a default name if nothing is left, or else a numbered variant. It
 * and `GetAvailableDefault` can call each other, but this ends because the default names are not
 * empty. Lengths are counted in UTF-16 units, not in bytes.
 */
#include "ActivityNames.h"

#include "engine/core/Text.h"
#include "foundation/util/TextValidator.h"

#include <random>

namespace Kinetra::ActivityNameUtility {

namespace {

constexpr std::string_view defaultActivityNames[]{"Bexa", "Tomi",  "Rila",  "Joss",  "Pell",  "Vana",  "Vesk", "Doro",
                                                  "Sefi", "Yeska", "Kora",  "Mivo",  "Tarn",  "Olsa",  "Talo", "Fenna",
                                                  "Ysol", "Pimo",  "Zevi",  "Arlo",  "Nessa", "Corin", "Tavi", "Elko",
                                                  "Runa", "Obel",  "Sirra", "Wenna", "Dace"};

// Covers both halves of a pair: 0xD800 to 0xDBFF and 0xDC00 to 0xDFFF.
bool IsSurrogate(char16_t unit) {
    return unit >= 0xD800 && unit <= 0xDFFF;
}

bool IsUsed(std::string_view name, const std::vector<std::string>& used) {
    return std::ranges::count(used, name) > 0;
}

// Returns a name to which a new number can be appended. For "Pimo 2", this is "Pimo". A name without such a number is
// shortened if a space and a digit would not fit behind it.
std::string_view StemOf(std::string_view name) {
    auto digits = name.size();
    while (digits > 0 && name[digits - 1] >= '0' && name[digits - 1] <= '9')
        --digits;
    // For "Pimo 2", `digits` is 5 and a space precedes it, so four characters remain. "Pimo2" has
    // no space and "2024" has nothing before the digits, so both are kept as a whole.
    if (digits > 0 && digits < name.size() && Engine::Trim(name.substr(digits - 1, 1)).empty())
        return name.substr(0, digits - 1);
    return Engine::Utf16Prefix(name, MaxActivityNameLength - 2);
}

} // namespace

// The first check that fails decides the result.
ValidationResult ValidateActivityName(std::string_view name) {
    auto units = Engine::ToUtf16(name);
    if (units.empty())
        return ValidationResult::IsNullOrEmpty;
    if (units.size() > MaxActivityNameLength)
        return ValidationResult::IsTooLong;
    if (std::ranges::any_of(units, IsSurrogate))
        return ValidationResult::ContainsSurrogate;
    if (std::ranges::any_of(units, Common::IsSymbol))
        return ValidationResult::ContainsSymbol;
    if (units.find_first_not_of(u'\n') == units.npos)
        return ValidationResult::HasIllegalCharacters;
    return ValidationResult::Success;
}

std::string RemoveSurrogates(std::string_view name) {
    // Skips all characters of four bytes. These are the characters that need a surrogate pair in UTF-16.
    std::string kept;
    // Adding 3 here and 1 in the loop skips four bytes. If such a character starts at byte 1 of a
    // six-byte name, bytes 0 and 5 are kept.
    for (std::size_t at = 0; at < name.size(); ++at)
        if (static_cast<unsigned char>(name[at]) >= 0xF0)
            at += 3;
        else
            kept += name[at];
    return kept;
}

// Shortens the name, never the number. Index 12 gives a suffix of three units, which leaves
// `MaxActivityNameLength` - 3 for the name. The suffix is ASCII, so its size in bytes equals its
// UTF-16 units.
std::string GetWithSuffix(std::string_view name, int index) {
    auto suffix = " " + std::to_string(index);
    return std::string(Engine::Utf16Prefix(name, MaxActivityNameLength - suffix.size())) + suffix;
}

std::string GetAvailableDefault(const std::vector<std::string>& used) {
    static std::mt19937 random(std::random_device{}());
    std::vector<std::string_view> names;
    std::ranges::copy_if(defaultActivityNames, std::back_inserter(names),
                         [&](auto name) { return !IsUsed(name, used); });
    // Remembered because the list is refilled next, which also keeps `names.size() - 1` from
    // wrapping around. If all are used and "Pimo" is drawn, the result is "Pimo 1" or the next
    // free number.
    bool allUsed = names.empty();
    if (allUsed)
        names.assign(std::begin(defaultActivityNames), std::end(defaultActivityNames));
    auto name = names[std::uniform_int_distribution<std::size_t>(0, names.size() - 1)(random)];
    return allUsed ? FindUniqueName(name, used) : std::string(name);
}

std::string FindUniqueName(std::string_view wanted, const std::vector<std::string>& used) {
    std::string name(Engine::Trim(wanted));
    if (ValidateActivityName(name) == ValidationResult::ContainsSurrogate)
        name = Engine::Trim(RemoveSurrogates(name));
    // Validated again, since removing the surrogates may have left an empty name.
    auto result = ValidateActivityName(name);
    if (result == ValidationResult::IsNullOrEmpty)
        return GetAvailableDefault(used);
    if (result == ValidationResult::Success && !IsUsed(name, used))
        return name;
    // Ends because the candidates differ and `used` is finite. If "Pimo 1" and "Pimo 2" are used,
    // the wish for "Pimo 2" yields "Pimo 3".
    for (int index = 1;; ++index)
        if (auto candidate = GetWithSuffix(StemOf(name), index); !IsUsed(candidate, used))
            return candidate;
}

} // namespace Kinetra::ActivityNameUtility
