/*
 * Defines how the loosely typed `Value` is examined, converted and stored. `FindNumber` is the
 * common basis: it reduces all numeric alternatives to a double, and the conversions then treat
 * booleans, empty values and everything else separately. `ProgramValue` is stricter, as it throws
 * on a mismatch instead of logging a warning, and it narrows numbers to float. The JSON functions
 * write its content without the type and derive the type again when reading.
 */
#include "Value.h"

#include "engine/core/Numbers.h"
#include "foundation/logging/Log.h"
#include "foundation/util/Json.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.ModelUtil");

namespace {

struct TypeName {
    std::string_view name;
    ParameterValueType type;
};

// The names must be in lower case, because `ValueTypeFromName` converts its input before
// comparing. The integer names also lead to Decimal, so a lookup by name never returns Integer.
constexpr TypeName TypeNames[]{
    {"num", ParameterValueType::Decimal},     {"number", ParameterValueType::Decimal},
    {"decimal", ParameterValueType::Decimal}, {"dec", ParameterValueType::Decimal},
    {"int", ParameterValueType::Decimal},     {"integer", ParameterValueType::Decimal},
    {"string", ParameterValueType::String},   {"str", ParameterValueType::String},
    {"bool", ParameterValueType::Boolean},
};

// Converts a number to a float. Numbers that are too large for a float, such as infinity, become the largest float. NaN
// becomes 0.
float Normalize(double value) {
    constexpr double largest = std::numeric_limits<float>::max();
    // NaN needs its own test, since clamping would not remove it. The clamp comes before the cast,
    // because a double beyond the range of float must not be cast.
    return std::isnan(value) ? 0 : static_cast<float>(std::clamp(value, -largest, largest));
}

// Returns the value if it is a number that `AsBooleanValue` and `AsFloatArrayValue` accept. They do not accept integers
// from stored programs (`std::int64_t`).
std::optional<double> FindComputedNumber(const Value& value) {
    return std::holds_alternative<std::int64_t>(value) ? std::nullopt : FindNumber(value);
}

} // namespace

std::string_view TypeNameOf(const Value& value) {
    constexpr std::string_view names[]{"none", "Single", "Int32", "Boolean", "String", "List", "Double", "Int64"};
    // The order must match the alternatives of `Value`, because the index of the variant selects
    // the name. A new alternative needs a name at the same position.
    return names[value.index()];
}

std::optional<double> FindNumber(const Value& value) {
    return std::visit(
        []<class T>(const T& content) -> std::optional<double> {
            // `bool` counts as arithmetic in C++, so it has to be excluded explicitly.
            if constexpr (std::is_arithmetic_v<T> && !std::same_as<T, bool>)
                return static_cast<double>(content);
            else
                return std::nullopt;
        },
        value);
}

PDataType PDataTypeFor(ParameterValueType type) {
    switch (type) {
    case ParameterValueType::Decimal:
        return PDataType::Dec;
    case ParameterValueType::Boolean:
        return PDataType::Bool;
    case ParameterValueType::String:
        return PDataType::Str;
    case ParameterValueType::Integer:
        return PDataType::Int;
    default:
        // Undefined ends up here, as it has no stored counterpart.
        throw std::invalid_argument("No data type for " + ToText(type));
    }
}

ParameterValueType ParameterValueTypeFor(PDataType type) {
    switch (type) {
    case PDataType::Bool:
        return ParameterValueType::Boolean;
    case PDataType::Str:
        return ParameterValueType::String;
    case PDataType::Int:
        return ParameterValueType::Integer;
    default:
        // Covers both Dec and Num. A stored Num therefore becomes Dec when it is converted back
        // with `PDataTypeFor`.
        return ParameterValueType::Decimal;
    }
}

ParameterValueType ValueTypeFromName(std::string_view name) {
    auto lower = Engine::ToLowerAscii(name);
    for (auto& known : TypeNames)
        if (known.name == lower)
            return known.type;
    log.Error("Could not resolve ParameterValueType from name: ", name);
    return ParameterValueType::Undefined;
}

bool TypeConversionIsLegal(ParameterValueType fromType, ParameterValueType toType) {
    using enum ParameterValueType;
    if (fromType == toType)
        return true;
    // From here on the types differ. A string fits nowhere else, and Undefined matches nothing but
    // itself.
    if (fromType == Undefined || toType == Undefined || fromType == String)
        return false;
    // A boolean can become a number or a string. Numbers can become each other or a string, but
    // not a boolean: Decimal to Integer is legal, Decimal to Boolean is not.
    return fromType == Boolean || toType != Boolean;
}

float AsNumberValue(const Value& value) {
    if (auto number = FindNumber(value))
        return Normalize(*number);
    if (auto truth = std::get_if<bool>(&value))
        return *truth ? 1 : 0;
    if (!IsNone(value))
        log.Warn("Cannot cast parameter with type ", TypeNameOf(value), " to number");
    return 0;
}

bool AsBooleanValue(const Value& value) {
    if (auto number = FindComputedNumber(value))
        return std::abs(Normalize(*number)) > std::numeric_limits<float>::denorm_min();
    if (auto truth = std::get_if<bool>(&value))
        return *truth;
    if (!IsNone(value))
        log.Warn("Cannot cast object parameter to boolean");
    return false;
}

std::optional<std::vector<float>> AsFloatArrayValue(const Value& value) {
    // Callers can tell a missing value (nullopt) from one that could not be converted (an empty
    // list).
    if (IsNone(value))
        return std::nullopt;
    if (auto list = std::get_if<std::vector<float>>(&value))
        return *list;
    if (auto number = FindComputedNumber(value))
        return std::vector{static_cast<float>(*number)};
    if (auto truth = std::get_if<bool>(&value))
        return std::vector{*truth ? 1.0f : 0.0f};
    log.Warn("Cannot cast parameter with type ", TypeNameOf(value), " to Vector2");
    return std::vector<float>();
}

ProgramValue::ProgramValue(ParameterValueType newType, const Value& value) : type(newType) {
    auto number = FindNumber(value);
    // Integer accepts any number without rounding it. String also accepts an empty value, which
    // then stays empty and does not become an empty string.
    bool fits = (type == ParameterValueType::Decimal && number) || (type == ParameterValueType::Integer && number) ||
                (type == ParameterValueType::Boolean && std::holds_alternative<bool>(value)) ||
                (type == ParameterValueType::String && (IsNone(value) || std::holds_alternative<std::string>(value)));
    if (!fits)
        throw std::invalid_argument(std::string(TypeNameOf(value)) + " is no value of type " + ToText(type));
    // Storing all numbers as float lets two constants compare equal whether they were given as int
    // or double. Integers above 16777216 can lose precision: 16777217 becomes 16777216.
    content = number ? Value(static_cast<float>(*number)) : value;
}

void to_json(nlohmann::ordered_json& json, const ProgramValue& value) {
    // The constructors admit nothing but an empty value, a boolean, a float or a string. The last
    // branch still has to compile for the other alternatives, because `std::visit` instantiates it
    // for all of them.
    std::visit(
        [&]<class T>(const T& content) {
            if constexpr (std::same_as<T, std::monostate>)
                json = nullptr;
            else if constexpr (std::same_as<T, float>)
                json = Engine::Widen(content);
            else
                json = content;
        },
        value.AsObjectValue());
}

void from_json(const nlohmann::ordered_json& json, ProgramValue& value) {
    // Lists are rejected as well, although `Value` itself can hold one.
    if (json.is_structured())
        throw std::invalid_argument(json.is_array() ? "Did not expect an array" : "Did not expect an object");
    if (json.is_null())
        value = {};
    else if (json.is_boolean())
        value = json.get<bool>();
    else if (json.is_string())
        value = json.get<std::string>();
    else {
        // An Integer constant 3 is written as a number and comes back as Decimal 3, so it no
        // longer equals the original.
        float number = 0;
        Common::ReadJson(json, number);
        value = number;
    }
}

} // namespace Programming
