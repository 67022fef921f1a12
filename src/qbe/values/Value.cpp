#include "Value.h"

#include "engine/core/Numbers.h"
#include "foundation/logging/Log.h"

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

constexpr TypeName TypeNames[]{
    {"num", ParameterValueType::Decimal},     {"number", ParameterValueType::Decimal},
    {"decimal", ParameterValueType::Decimal}, {"dec", ParameterValueType::Decimal},
    {"int", ParameterValueType::Decimal},     {"integer", ParameterValueType::Decimal},
    {"string", ParameterValueType::String},   {"str", ParameterValueType::String},
    {"bool", ParameterValueType::Boolean},
};

std::optional<float> FindNumber(const Value& value) {
    if (auto decimal = std::get_if<float>(&value))
        return *decimal;
    if (auto integer = std::get_if<int>(&value))
        return static_cast<float>(*integer);
    return std::nullopt;
}

// Programs go on with the largest number instead of infinity.
float Normalize(float value) {
    constexpr float largest = std::numeric_limits<float>::max();
    return std::isnan(value) ? 0 : std::clamp(value, -largest, largest);
}

} // namespace

std::string_view TypeNameOf(const Value& value) {
    constexpr std::string_view names[]{"none", "Single", "Int32", "Boolean", "String", "List"};
    return names[value.index()];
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
    if (fromType == Undefined || toType == Undefined || fromType == String)
        return false;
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
    if (auto number = FindNumber(value))
        return std::abs(Normalize(*number)) > std::numeric_limits<float>::denorm_min();
    if (auto truth = std::get_if<bool>(&value))
        return *truth;
    if (!IsNone(value))
        log.Warn("Cannot cast object parameter to boolean");
    return false;
}

std::optional<std::vector<float>> AsFloatArrayValue(const Value& value) {
    if (IsNone(value))
        return std::nullopt;
    if (auto list = std::get_if<std::vector<float>>(&value))
        return *list;
    if (auto number = FindNumber(value))
        return std::vector{*number};
    if (auto truth = std::get_if<bool>(&value))
        return std::vector{*truth ? 1.0f : 0.0f};
    log.Warn("Cannot cast parameter with type ", TypeNameOf(value), " to Vector2");
    return std::vector<float>();
}

ProgramValue::ProgramValue(ParameterValueType newType, const Value& value) : type(newType) {
    auto number = FindNumber(value);
    bool fits = (type == ParameterValueType::Decimal && number) || (type == ParameterValueType::Integer && number) ||
                (type == ParameterValueType::Boolean && std::holds_alternative<bool>(value)) ||
                (type == ParameterValueType::String && (IsNone(value) || std::holds_alternative<std::string>(value)));
    if (!fits)
        throw std::invalid_argument(std::string(TypeNameOf(value)) + " is no value of type " + ToText(type));
    content = number ? Value(*number) : value;
}

} // namespace Programming
