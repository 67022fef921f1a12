#pragma once

namespace Common {

// Whether the character is a symbol. Mathematical signs, currencies and accents without a letter ("^") are symbols,
// too.
bool IsSymbol(char16_t character);

enum class ValidationResult {
    Success,
    IsNull,
    IsSurrogate,
    IsOtherSymbol,
    IsIllegalNonSpacingMark,
    IsSymbolVariationSelector
};

// Rejects emoji and similar symbols in names, and the combining marks that follow them. Signs such as "+" and "$" are
// allowed. Each text field needs its own validator, because a validator remembers whether the last character
// was rejected.
class TextValidator {
public:
    ValidationResult ValidateChar(char16_t charToTest);

private:
    bool lastReceivedCharWasInvalid = false;
};

} // namespace Common
