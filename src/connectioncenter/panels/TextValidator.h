#pragma once

namespace Connection {

enum class ValidationResult {
    Success,
    IsNull,
    IsSurrogate,
    IsOtherSymbol,
    IsIllegalNonSpacingMark,
    IsSymbolVariationSelector
};

// Keeps symbols and emoji out of hub names, with the marks that belong to them. One for each text field.
class TextValidator {
public:
    ValidationResult ValidateChar(char16_t charToTest);

private:
    bool lastReceivedCharWasInvalid = false;
};

} // namespace Connection
