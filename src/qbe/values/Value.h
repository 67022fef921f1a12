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

// The value of a reporter or a parameter. Members of enumerations are stored as numbers. Most numbers are of type
// `float`, but those from stored programs are of type `double` or `std::int64_t`, and timers return `double`.
using Value = std::variant<std::monostate, float, int, bool, std::string, std::vector<float>, double, std::int64_t>;

inline bool IsNone(const Value& value) {
    return std::holds_alternative<std::monostate>(value);
}

// Returns the name of the type for messages, such as "Single" for a float.
std::string_view TypeNameOf(const Value& value);
// Returns the value if it is a number. A boolean is not a number.
std::optional<double> FindNumber(const Value& value);

enum class ParameterValueType { Undefined, Decimal, Boolean, String, Integer };

// The types of values, as projects store them.
enum class PDataType { Bool, Dec, Str, Int, Num };

PDataType PDataTypeFor(ParameterValueType type);
ParameterValueType ParameterValueTypeFor(PDataType type);
ParameterValueType ValueTypeFromName(std::string_view name);

// Whether a reporter of type `fromType` can be plugged into a parameter of type `toType`.
bool TypeConversionIsLegal(ParameterValueType fromType, ParameterValueType toType);

// These convert a value. If that is not possible, they log a warning and return 0, false or an empty list. For an
// empty value, they return 0, false or nullopt without a warning.
float AsNumberValue(const Value& value);
bool AsBooleanValue(const Value& value);
std::optional<std::vector<float>> AsFloatArrayValue(const Value& value);

// A constant with its type, such as the default of a parameter. Integers are stored as floats.
class ProgramValue {
public:
    ProgramValue() = default;
    ProgramValue(bool value) : type(ParameterValueType::Boolean), content(value) {}
    ProgramValue(float value) : type(ParameterValueType::Decimal), content(value) {}
    ProgramValue(int value) : type(ParameterValueType::Integer), content(static_cast<float>(value)) {}
    ProgramValue(std::string value) : type(ParameterValueType::String), content(std::move(value)) {}
    ProgramValue(const char* value) : ProgramValue(std::string(value)) {}
    // Throws if the value does not match the type.
    ProgramValue(ParameterValueType newType, const Value& value);

    ParameterValueType Type() const { return type; }
    const Value& AsObjectValue() const { return content; }

    friend bool operator==(const ProgramValue&, const ProgramValue&) = default;

private:
    ParameterValueType type = ParameterValueType::Undefined;
    Value content;
};

// The type is not stored, so every number is read as a decimal.
void to_json(nlohmann::ordered_json& json, const ProgramValue& value);
void from_json(const nlohmann::ordered_json& json, ProgramValue& value);

} // namespace Programming
