/*
 * Pins down how values of any type are read as numbers, truth, lists or text, and what is logged
 * when that fails. The later tests cover parameters: their defaults are converted to the declared
 * type, their limits are combined with those of a flavour, and a plugged-in reporter goes before
 * their own value. Exact results are compared, so edge cases such as NaN and the largest float are
 * fixed here.
 */
#include "tests/foundation/LogRecorder.h"
#include "tests/qbe/model/Programs.h"
#include "tests/qbe/model/ReadAccess.h"

#include <cmath>
#include <limits>

using namespace Programming;

namespace {

constexpr float Largest = std::numeric_limits<float>::max();

TEST(Values, AreReadAsNumbersAndTruthWhateverTheyAre) {
    struct Case {
        Value value;
        float number;
        bool truth;
        // The log records of both readings together, as number and as truth.
        int warnings;
    };
    // Numbers beyond the range of float are brought to its ends, and 1e-300 is too small for a
    // float, so it reads as 0 and false. The 64-bit 7 gives its number but counts as false, with
    // one record.
    for (auto& [value, number, truth, warnings] :
         {Case{{}, 0, false, 0}, Case{2.5f, 2.5f, true, 0}, Case{0.0001f, 0.0001f, true, 0}, Case{-3, -3, true, 0},
          Case{true, 1, true, 0}, Case{false, 0, false, 0}, Case{INFINITY, Largest, true, 0},
          Case{-INFINITY, -Largest, true, 0}, Case{NAN, 0, false, 0}, Case{1e300, Largest, true, 0},
          Case{1e-300, 0, false, 0}, Case{std::int64_t(7), 7, false, 1}, Case{std::string("12"), 0, false, 2},
          Case{std::vector{1.0f}, 0, false, 2}}) {
        SCOPED_TRACE(testing::Message() << TypeNameOf(value) << " read as " << number);
        LogRecorder log;
        EXPECT_EQ(AsNumberValue(value), number);
        EXPECT_EQ(AsBooleanValue(value), truth);
        EXPECT_EQ(log.records.size(), std::size_t(warnings));
    }
}

TEST(Values, AreReadAsListsOfNumbers) {
    using List = std::vector<float>;
    EXPECT_EQ(AsFloatArrayValue({}), std::nullopt);
    EXPECT_EQ(AsFloatArrayValue(List{1, 2}), (List{1, 2}));
    EXPECT_EQ(AsFloatArrayValue(4), List{4});
    EXPECT_EQ(AsFloatArrayValue(true), List{1});
    LogRecorder log;
    // Text gives an empty list and a warning, while an empty value gives no list at all, without a
    // type to complain about.
    EXPECT_EQ(AsFloatArrayValue(std::string("4")), List{});
    EXPECT_EQ(log.Count("WARN Cannot cast parameter with type String to Vector2"), 1);
}

TEST(Values, OnlySomeTypesGoIntoOthers) {
    using enum ParameterValueType;
    std::string legal;
    for (auto from : {Undefined, Decimal, Boolean, String, Integer}) {
        for (auto to : {Undefined, Decimal, Boolean, String, Integer})
            legal += TypeConversionIsLegal(from, to) ? 'x' : '.';
        legal += ' ';
    }
    // One group per source type, with the targets in the same order inside it. The second group,
    // ".x.xx", says that Decimal goes into Decimal, String and Integer, but not into Undefined or
    // Boolean.
    EXPECT_EQ(legal, "x.... .x.xx .xxxx ...x. .x.xx ");
}

TEST(ParameterDefinitions, BringTheirDefaultIntoTheirType) {
    auto defaultOf = [](ParameterValueType type, const Value& value) {
        return ParameterDefinition("p", type, {}, value).DefaultValue;
    };
    using enum ParameterValueType;
    EXPECT_EQ(defaultOf(Decimal, {}), ProgramValue(0.0f));
    EXPECT_EQ(defaultOf(Integer, {}), ProgramValue(0));
    EXPECT_EQ(defaultOf(String, {}), ProgramValue(""));
    EXPECT_EQ(defaultOf(Integer, 2.5f), ProgramValue(2));
    constexpr int smallest = std::numeric_limits<int>::min();
    // The smallest int still fits, while 3e9 lies above the largest, 2147483647, and has to throw.
    // NaN has no integer value and throws as well.
    EXPECT_EQ(defaultOf(Integer, smallest), ProgramValue(smallest));
    EXPECT_THROW(defaultOf(Integer, 3e9f), std::overflow_error);
    EXPECT_THROW(defaultOf(Integer, NAN), std::overflow_error);
    EXPECT_THROW(defaultOf(Undefined, {}), std::invalid_argument);
    // EXPECT_THROW would check just the type of the exception, but here its text matters too. FAIL
    // is reached if nothing is thrown.
    try {
        defaultOf(String, 5);
        FAIL();
    } catch (const std::invalid_argument& error) {
        EXPECT_STREQ(error.what(), "5 is not a String but a Int32");
    }
}

TEST(ParameterDefinitions, StayWithinTheLimitsOfTheFlavour) {
    ParameterDefinition narrow("p", ParameterValueType::Decimal, {}, {}, -10.0f, 500.0f);
    // On each side the tighter limit wins: the parameter's own -10 stays, but its 500 comes down
    // to the 100 of Speed.
    EXPECT_EQ(narrow.ActualMin(ValueFlavourType::Speed), -10);
    EXPECT_EQ(narrow.ActualMax(ValueFlavourType::Speed), 100);
    ParameterDefinition open("p", ParameterValueType::Decimal);
    EXPECT_EQ(open.ActualMin(ValueFlavour::Plain), -INFINITY);
    EXPECT_EQ(open.ActualMax(ValueFlavour::Plain), INFINITY);
}

TEST(Parameters, ReadTheReporterThatIsPluggedInElseTheirOwnValue) {
    auto block = MakeBlock("Wait", BlockShape::Regular, 1);
    auto& parameter = block->FirstParameter();
    std::vector<bool> usesDefault;
    auto connection = parameter.OnUsingDefaultVPChanged.Connect([&](bool uses) { usesDefault.push_back(uses); });
    ReadAccess scope;
    parameter.DefaultValueProvider->SetValue(-2.5f);
    // -2.5 becomes -3, so the fraction is not simply cut off.
    EXPECT_EQ(parameter.IntValue(scope), -3);
    EXPECT_EQ(parameter.StringValue(scope), std::nullopt);

    auto reporter = std::make_shared<ConstantValue>(Value(std::string("hello")));
    Plug(parameter, reporter);
    EXPECT_EQ(parameter.StringValue(scope), "hello");
    // Picking up the reporter unplugs it, and the parameter returns to the -2.5 it has kept
    // meanwhile.
    SnapModelLogic::PickUp(*parameter.Reporter());
    EXPECT_EQ(parameter.NumberValue(scope), -2.5f);
    // One notice for plugging in and one for picking up. Setting the default value sends none.
    EXPECT_EQ(usesDefault, (std::vector{false, true}));
}

TEST(Parameters, TellTheirFlavourAgainUnlessItNamesAPort) {
    auto block = MakeBlock("Motor", BlockShape::Regular, 1);
    int told = 0;
    auto connection = block->FirstParameter().OnValueFlavourChanged.Connect([&](ValueFlavour) { ++told; });
    for (auto flavour :
         {ValueFlavourType::Speed, ValueFlavourType::Speed, ValueFlavourType::HubPort, ValueFlavourType::HubPort})
        block->FirstParameter().SetValueFlavour(flavour);
    // Of four calls, the second Speed is silent because nothing changes, but the second HubPort is
    // told again: 1 + 0 + 1 + 1 = 3.
    EXPECT_EQ(told, 3);
}

} // namespace
