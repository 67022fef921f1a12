/*
 * Tests how values are obtained without a running program. Operators read the providers plugged
 * into their parameters, a parameter block reads the sources in ReadAccess, and definitions look
 * up their implementation by name. Recorded reads and log lines show what happened on the way.
 */
#include "Programs.h"
#include "ReadAccess.h"
#include "qbe/model/OperatorValues.h"
#include "tests/foundation/LogRecorder.h"

using namespace Programming;

namespace {

// Notes each read in a list that belongs to the test, which shows the order and number of reads.
// The list is held by reference and must outlive the reads.
struct Noting : IValueProvider {
    std::vector<float>& heard;
    float value;
    Noting(std::vector<float>& newHeard, float newValue) : heard(newHeard), value(newValue) {}

protected:
    Value GetValue(IValueReadAccess&) override {
        heard.push_back(value);
        return value;
    }
};

TEST(ValueProviders, OperatorsReadTheirOperandsInOrderEachTime) {
    auto block = MakeBlock("Minus", BlockShape::RegularData, 2);
    std::vector<float> heard;
    auto left = std::make_shared<Noting>(heard, 7.0f), right = std::make_shared<Noting>(heard, 2.0f);
    Plug(*block->Parameters()[0], left);
    Plug(*block->Parameters()[1], right);
    OperatorValue minus(block->Parameters(), [](float a, float b) -> Value { return a - b; });
    std::vector<Value> read;
    minus.OnValueRead = [&](const Value& value) { read.push_back(value); };
    ReadAccess scope;
    EXPECT_EQ(minus.Evaluate(scope), Value(5.0f));
    EXPECT_EQ(minus.Evaluate(scope), Value(5.0f));
    // Finding 7, 2 twice shows that the second Evaluate did not reuse operands from the first.
    EXPECT_EQ(heard, (std::vector<float>{7, 2, 7, 2}));
    EXPECT_EQ(read, (std::vector<Value>{5.0f, 5.0f}));
    // Plug hands out the very providers it was given, so the pointers can be compared.
    EXPECT_EQ(minus.Dependencies(), (std::vector<IValueProvider*>{left.get(), right.get()}));
}

TEST(ValueProviders, AParameterBlockReadsWhatTheUserOfItsBlockGives) {
    auto value = std::make_shared<ParameterDataBlockDefinition>(2, ParameterValueType::Boolean)->CreateValue({});
    ReadAccess scope;
    // Parameter numbers start at 1. Number 2 reads sources[1], which is out of range while the
    // list is empty and gives an empty value, and is `true` once two sources are set.
    EXPECT_EQ(value->Evaluate(scope), Value());
    scope.sources = {1.0f, true};
    EXPECT_EQ(value->Evaluate(scope), Value(true));
}

TEST(BlockImplementations, AreFoundByNameAndMissedAloud) {
    BlockImplementations::AddValue(
        "TestSeven", [](DataBlockDefinition&, ParameterList) { return std::make_shared<ConstantValue>(Value(7.0f)); });
    DataBlockDefinition seven({.TypeName = "TestSeven"}, ParameterValueType::Decimal);
    ReadAccess scope;
    EXPECT_EQ(seven.CreateValue({})->Evaluate(scope), Value(7.0f));

    LogRecorder log;
    BlockDefinitionRecord record{.TypeName = "TestNothing"};
    EXPECT_EQ(DataBlockDefinition(record, ParameterValueType::Decimal).CreateValue({}), nullptr);
    EXPECT_EQ(InstructionBlockDefinition(record).Interpreter(), nullptr);
    EXPECT_EQ(TriggerBlockDefinition(record).Interpreter(), nullptr);
    // The name looked for is the type name with a namespace in front and an ending that depends on
    // the kind of block. Each failed lookup returns null and leaves one record.
    EXPECT_EQ(log.records,
              (std::vector<std::string>{
                  "ERROR Did not find a value provider named Programming.AtomicBlocks.TestNothingValue",
                  "ERROR Failed to find Instruction with class name Programming.AtomicBlocks.TestNothingInstruction",
                  "ERROR Failed to find Trigger Interpreter with class name "
                  "Programming.AtomicBlocks.TestNothingTriggerInterpreter"}));
}

} // namespace
