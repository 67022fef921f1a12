/*
 * Checks the kinds of value that a block can hold: their limits, their enumerations, how they are
 * stored, and the rules that pass them between the inputs and the output of an operator. The rules
 * are looked up by name and then given the flavours around them, where an empty one means that
 * nothing is known. Most tests are tables, with one expected result for each combination.
 */
#include "foundation/util/Json.h"
#include "qbe/values/ValueFlavourRules.h"
#include "tests/foundation/LogRecorder.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

using namespace Programming;
using enum ValueFlavourType;

namespace {

TEST(ValueFlavours, KnowTheirLimits) {
    struct Case {
        ValueFlavour flavour;
        double min, max;
    };
    // The limits are compared exactly, including the infinite ones. HubPort is bounded by the
    // range of int, so it is not unlimited as Plain is.
    for (auto [flavour, min, max] :
         {Case{Plain, -INFINITY, INFINITY}, Case{Time, 0, INFINITY}, Case{Volume, 0, 10}, Case{VolumeOut, 0, 100},
          Case{Steering, -100, 100}, Case{HubColorOut, 0, 10}, Case{ButtonSensor, -1, 127}, Case{Hexadecimal, 0, 15},
          Case{HubPort, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()}}) {
        SCOPED_TRACE(ToText(flavour));
        EXPECT_EQ(flavour.MinValue(), min);
        EXPECT_EQ(flavour.MaxValue(), max);
    }
}

TEST(ValueFlavours, FindTheMembersOfTheirEnumeration) {
    ValueFlavour colour = HubColorOut;
    EXPECT_EQ(colour.FlavourDependentValueIndex("purple"), 2);
    EXPECT_THROW(colour.FlavourDependentValueIndex("Pink"), std::invalid_argument);
    // Converting gives 127 for a number that is too large, but that does not make 300 a member.
    // The limits are no proof either: 1 lies between 0 and 10 and is still not a member of this
    // enumeration.
    EXPECT_EQ(colour.GetConvertedEnumValue(300), 127);
    EXPECT_FALSE(colour.HasItemValue(300));
    EXPECT_FALSE(colour.HasItemValue(1));
    EXPECT_TRUE(colour.HasItemValue(2.5f)); // counts as 2, because halves are rounded to the nearest even number
    EXPECT_TRUE(colour.HasItemValue(colour.ClosestValue(1)));
    EXPECT_EQ(ValueFlavour(Hexadecimal).FlavourDependentValueIndex("MAX"), 15);

    // These are all the indices that can be read from a project; 41 is refused in the next test. A
    // new flavour needs a higher bound in both places.
    for (int number = 0; number <= 40; ++number) {
        ValueFlavour flavour = static_cast<ValueFlavourType>(number);
        SCOPED_TRACE(ToText(flavour));
        if (flavour.Category() == ValueFlavourCategory::Enum)
            EXPECT_FALSE(flavour.GetEnumType().members.empty());
        else
            EXPECT_THROW(flavour.GetEnumType(), std::out_of_range);
    }
    EXPECT_EQ(ValueFlavour(GamepadInteraction).Category(), ValueFlavourCategory::Default);
}

TEST(ValueFlavours, AreWrittenByNameAndReadWhateverAProjectHolds) {
    EXPECT_EQ(Common::SerializeToJson(ValueFlavour(HubPort), {.compact = true}), "\"HubPort\"");
    struct Case {
        const char* text;
        ValueFlavour flavour;
        std::vector<std::string> warnings;
    };
    // Names are matched without regard to case, and a number is an index, even when written as
    // 1.0. An unknown name or index becomes Plain with a warning, so that a project still loads. A
    // null becomes Plain without one.
    for (auto& [text, flavour, warnings] :
         {Case{"\"SPEED\"", Speed, {}}, Case{"1.0", Speed, {}}, Case{"40", Boolean, {}}, Case{"null", Plain, {}},
          Case{"\"Fast\"", Plain, {"WARN Unknown value flavour name: Fast"}},
          Case{"41", Plain, {"WARN Unknown value flavour index: 41"}},
          Case{"-1", Plain, {"WARN Unknown value flavour index: -1"}}}) {
        SCOPED_TRACE(text);
        // A new recorder for each case keeps the warnings of earlier cases out of the comparison.
        LogRecorder log;
        EXPECT_EQ(Common::DeserializeJson<ValueFlavour>(text), flavour);
        EXPECT_EQ(log.records, warnings);
    }
    // Other kinds of JSON cannot stand for a flavour at all and throw instead of falling back to
    // Plain.
    for (auto text : {"{}", "[]", "true"})
        EXPECT_ANY_THROW(Common::DeserializeJson<ValueFlavour>(text)) << text;
}

// Stands for an input or output without a known flavour, and as a result for no flavour that would
// fit. It is not the same as Plain, which is a flavour of its own.
constexpr auto None = std::nullopt;

TEST(FlavourRules, TakeOverTheFlavourOfTheSurroundings) {
    struct Case {
        const char* rule;
        MaybeFlavour left, right, output, expected;
    };
    // An additive input follows the output first and the other input second. The factors must
    // multiply to the output: for Speed, a Plain left side asks for Speed on the right, while
    // Power on one side leaves nothing that fits. Division works alike: Speed divided by Speed is
    // Plain, so a Speed dividend with a Plain output needs a Speed divisor, and with a Speed
    // output a Plain one. A rule that names a flavour, such as Time, ignores its surroundings.
    for (auto& [rule, left, right, output, expected] : {
             Case{"@comparisonInput", None, Speed, None, Speed},
             Case{"@comparisonInput", Power, Speed, None, Power},
             Case{"@additiveInput", Power, None, Speed, Speed},
             Case{"@additiveInput", None, Power, None, Power},
             Case{"@multiplicationInputLeft", Speed, None, Speed, Speed},
             Case{"@multiplicationInputLeft", None, Plain, Speed, Speed},
             Case{"@multiplicationInputLeft", None, Power, Speed, None},
             Case{"@multiplicationInputRight", None, None, Speed, Plain},
             Case{"@multiplicationInputRight", Plain, None, Speed, Speed},
             Case{"@multiplicationInputRight", Speed, None, Speed, None},
             Case{"@dividendInput", None, Speed, Plain, Speed},
             Case{"@dividendInput", None, Plain, Speed, Speed},
             Case{"@dividendInput", None, Power, Speed, None},
             Case{"@divisorInput", Speed, None, Plain, Speed},
             Case{"@divisorInput", Speed, None, Speed, Plain},
             Case{"@divisorInput", None, None, Speed, Plain},
             Case{"@divisorInput", Power, None, Speed, None},
             Case{"@divisorInput", Speed, None, None, None},
             Case{"Time", Speed, Power, Speed, Time},
         }) {
        SCOPED_TRACE(rule);
        ParameterValueFlavourRule found = ParameterValueFlavourRule::FromFlavourName(rule);
        // The position in the array is the position of the parameter, so left must come first. The
        // rules for one side look at the other by its index.
        MaybeFlavour plugged[]{left, right};
        EXPECT_EQ(found.Phase3ParameterFlavour(plugged, output), expected);
        EXPECT_EQ(found.ToFlavourName(), rule);
    }
    ParameterValueFlavourRule additive = ParameterValueFlavourRule::FromFlavourName("@additiveInput");
    // The first phase is given a single flavour and no inputs, and an additive input simply takes
    // it over.
    EXPECT_EQ(additive.Phase1ParameterFlavour(Speed), Speed);
}

TEST(FlavourRules, GiveAnOperatorTheFlavourOfItsInputs) {
    struct Case {
        const char* rule;
        MaybeFlavour left, right, expected;
    };
    // Adding different flavours gives Plain, but dividing them gives none. Equal flavours cancel
    // out in a quotient, so Speed by Speed is Plain. With nothing plugged in, a sum stays
    // undecided while a product is already Plain.
    for (auto& [rule, left, right, expected] : {
             Case{"@additiveOutput", Speed, None, Speed},
             Case{"@additiveOutput", Speed, Power, Plain},
             Case{"@additiveOutput", None, None, None},
             Case{"@multiplicationOutput", Plain, Speed, Speed},
             Case{"@multiplicationOutput", Speed, Power, Plain},
             Case{"@multiplicationOutput", None, None, Plain},
             Case{"@quotientOutput", Speed, Speed, Plain},
             Case{"@quotientOutput", Speed, None, Speed},
             Case{"@quotientOutput", Speed, Power, None},
         }) {
        SCOPED_TRACE(rule);
        MaybeFlavour plugged[]{left, right};
        OutputValueFlavourRule found = OutputValueFlavourRule::FromFlavourName(rule);
        EXPECT_EQ(found.Phase2OutputFlavour(plugged), expected);
    }
}

TEST(FlavourRules, LeaveTheConditionOfAChoiceAside) {
    // The first entry is the condition and the other two are the alternatives. The Plain of the
    // condition must not count, so the empty alternative and the output both take Speed from the
    // last one.
    MaybeFlavour plugged[]{Plain, None, Speed};
    ParameterValueFlavourRule input = ParameterValueFlavourRule::FromFlavourName("@choiceInput");
    OutputValueFlavourRule output = OutputValueFlavourRule::FromFlavourName("@choiceOutput");
    EXPECT_EQ(input.Phase3ParameterFlavour(plugged, None), Speed);
    EXPECT_EQ(output.Phase2OutputFlavour(plugged), Speed);
}

TEST(FlavourRules, HaveNamesOfTheirOwnKind) {
    EXPECT_EQ(ParameterValueFlavourRule::FromFlavourName("").Constant(), ValueFlavour::Plain);
    EXPECT_EQ(ParameterValueFlavourRule(ValueFlavour::Plain).ToFlavourName(), "");
    // The name exists, but for outputs, so looking it up as a parameter rule must fail. The
    // exception is caught by hand because its text is checked too, and FAIL is reached if nothing
    // was thrown.
    try {
        ParameterValueFlavourRule::FromFlavourName("@additiveOutput");
        FAIL();
    } catch (const std::logic_error& error) {
        EXPECT_STREQ(error.what(), "Unknown flavour rule name: @additiveOutput");
    }
}

} // namespace
