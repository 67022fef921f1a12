#pragma once

#include "engine/core/EnumText.h"

#include <nlohmann/json_fwd.hpp>

#include <cstdint>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace Programming {

using Engine::ToText;

// What a reporter gives and a parameter reads. Members of enumerations are plain numbers. The two wide ones come from
// stored literals, which keep the form that they were read in, and from clocks.
using Value = std::variant<std::monostate, float, int, bool, std::string, std::vector<float>, double, std::int64_t>;

inline bool IsNone(const Value& value) {
    return std::holds_alternative<std::monostate>(value);
}

// The type as messages name it: Single for a float.
std::string_view TypeNameOf(const Value& value);
// What it is if it is a number; a truth is none.
std::optional<double> FindNumber(const Value& value);

enum class ParameterValueType { Undefined, Decimal, Boolean, String, Integer };

// The type as projects store it.
enum class PDataType { Bool, Dec, Str, Int, Num };

PDataType PDataTypeFor(ParameterValueType type);
ParameterValueType ParameterValueTypeFor(PDataType type);
ParameterValueType ValueTypeFromName(std::string_view name);

// Whether a reporter of one type goes into a parameter of the other.
bool TypeConversionIsLegal(ParameterValueType fromType, ParameterValueType toType);

// Any value as the wanted kind. What cannot be read so is 0, false or an empty list, and a warning.
float AsNumberValue(const Value& value);
bool AsBooleanValue(const Value& value);
std::optional<std::vector<float>> AsFloatArrayValue(const Value& value);

// A typed constant, such as a parameter's default. Integers are kept as floats.
class ProgramValue {
public:
    ProgramValue() = default;
    ProgramValue(bool value) : type(ParameterValueType::Boolean), content(value) {}
    ProgramValue(float value) : type(ParameterValueType::Decimal), content(value) {}
    ProgramValue(int value) : type(ParameterValueType::Integer), content(static_cast<float>(value)) {}
    ProgramValue(std::string value) : type(ParameterValueType::String), content(std::move(value)) {}
    ProgramValue(const char* value) : ProgramValue(std::string(value)) {}
    // Fails when the value is of another kind.
    ProgramValue(ParameterValueType newType, const Value& value);

    ParameterValueType Type() const { return type; }
    const Value& AsObjectValue() const { return content; }

    friend bool operator==(const ProgramValue&, const ProgramValue&) = default;

private:
    ParameterValueType type = ParameterValueType::Undefined;
    Value content;
};

// Stored without its type: every number reads as a decimal.
void to_json(nlohmann::ordered_json& json, const ProgramValue& value);
void from_json(const nlohmann::ordered_json& json, ProgramValue& value);

} // namespace Programming
