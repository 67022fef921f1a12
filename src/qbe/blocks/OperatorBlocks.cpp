#include "CoreBlocks.h"

#include "engine/core/Numbers.h"
#include "qbe/execution/BlockFamily.h"

#include <cmath>
#include <random>

namespace Programming {

namespace {

constexpr float RadiansPerDegree = 0.017453292f, DegreesPerRadian = 57.29578f;

// Ignores differences of less than about a millionth of the numbers, because they are usually rounding errors.
bool AreEqual(float a, float b) {
    constexpr float smallest = 8 * std::numeric_limits<float>::denorm_min();
    return std::abs(b - a) < std::max(0.000001f * std::max(std::abs(a), std::abs(b)), smallest);
}

Value Random(float a, float b) {
    static std::mt19937 random(std::random_device{}());
    auto [low, high] = std::minmax({Engine::RoundHalfAwayFromZero(a), Engine::RoundHalfAwayFromZero(b)});
    return std::uniform_int_distribution(low, high)(random);
}

// Applies an operation to the second input. The first input is the number of the operation. Stored programs contain
// these numbers, so they must not change.
Value UnaryMathOperator(const Operands& read) {
    int operation = read.Int(0);
    float a = read.Number(1);
    switch (operation) {
    case 0:
        return std::round(a);
    case 1:
        return std::floor(a);
    case 2:
        return std::ceil(a);
    case 3:
        return std::abs(a);
    case 10:
        return std::sqrt(a);
    case 11:
        return a * a;
    case 12:
        return std::exp(a);
    case 13:
        return std::log10(a);
    case 14:
        return std::log(a);
    case 20:
        return std::sin(a * RadiansPerDegree);
    case 21:
        return std::cos(a * RadiansPerDegree);
    case 22:
        return std::tan(a * RadiansPerDegree);
    case 23:
        return std::asin(a) * DegreesPerRadian;
    case 24:
        return std::acos(a) * DegreesPerRadian;
    case 25:
        return std::atan(a) * DegreesPerRadian;
    case 26:
        return a * DegreesPerRadian;
    default:
        return NAN;
    }
}

Value Clamp(const Operands& read) {
    float value = read.Number(0);
    auto [low, high] = std::minmax({float(read.Int(1)), float(read.Int(2))});
    return std::clamp(value, low, high);
}

constexpr ReporterRow reporters[]{
    {"PlusOperator", [](float a, float b) -> Value { return a + b; }},
    {"MinusOperator", [](float a, float b) -> Value { return a - b; }},
    {"MultiplyOperator", [](float a, float b) -> Value { return a * b; }},
    {"DivisionOperator", [](float a, float b) -> Value { return a / b; }},
    {"Modulo", [](float a, float b) -> Value { return std::fmod(a, b); }},
    {"Exponent", [](float a, float b) -> Value { return std::pow(a, b); }},
    {"Atan2", [](float a, float b) -> Value { return std::atan2(a, b); }},
    {"Min", [](float a, float b) -> Value { return std::min(a, b); }},
    {"Max", [](float a, float b) -> Value { return std::max(a, b); }},
    {"RandomOperator", Random},
    {"EqualOperator", [](float a, float b) -> Value { return AreEqual(a, b); }},
    {"NotEqualOperator", [](float a, float b) -> Value { return !AreEqual(a, b); }},
    {"GreaterThanOperator", [](float a, float b) -> Value { return a > b; }},
    {"LessThanOperator", [](float a, float b) -> Value { return a < b; }},
    // Booleans are read as 1 and 0, so the sum is the number of inputs that are true.
    {"AndOperator", [](float a, float b) -> Value { return a + b >= 2; }},
    {"OrOperator", [](float a, float b) -> Value { return a + b >= 1; }},
    {"Negate", [](const Operands& read) -> Value { return !read.Boolean(0); }},
    {"IfBool", [](const Operands& read) -> Value { return read.Boolean(read.Boolean(0) ? 1 : 2); }},
    {"IfNumber", [](const Operands& read) -> Value { return read.Number(read.Boolean(0) ? 1 : 2); }},
    {"Clamp", Clamp},
    {"UnaryMathOperator", UnaryMathOperator},
    {"AdvancedMath", UnaryMathOperator},
};

// Returns true if its operand was false when it was last read, and is true now.
class EdgeValue final : public OperandsValue {
public:
    using OperandsValue::OperandsValue;

protected:
    Value Compute(const Operands& read) override {
        bool value = read.Boolean(0);
        bool wasTrue = std::exchange(lastValue, value);
        return value && !wasTrue;
    }

private:
    bool lastValue = true;
};

} // namespace

void AddOperatorBlocks() {
    AddBlocks(reporters);
    AddReporter<EdgeValue>("Edge");
    AddReporter<EdgeValue>("EdgeOperator");
}

} // namespace Programming
