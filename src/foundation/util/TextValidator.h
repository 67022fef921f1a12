#pragma once

namespace Common {

// Of any kind: also those of mathematics, of currencies and single accents.
bool IsSymbol(char16_t character);

enum class ValidationResult {
    Success,
    IsNull,
    IsSurrogate,
    IsOtherSymbol,
    IsIllegalNonSpacingMark,
    IsSymbolVariationSelector
};

// Keeps symbols and emoji out of names, with the marks that belong to them. One for each text field.
class TextValidator {
public:
    ValidationResult ValidateChar(char16_t charToTest);

private:
    bool lastReceivedCharWasInvalid = false;
};

} // namespace Common
