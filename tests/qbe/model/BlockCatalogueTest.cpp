#include "qbe/model/Block.h"
#include "qbe/model/BlockDefinitionManager.h"
#include "qbe/model/BlockModelFactory.h"

#include <gtest/gtest.h>

#include <set>

using namespace Programming;

TEST(BlockCatalogue, AgreesWithItself) {
    std::set<std::string> names;
    for (auto& view : BuiltinBlockDefinitions()) {
        SCOPED_TRACE(view->TypeName());
        EXPECT_TRUE(names.insert(view->TypeName()).second);
        auto definition = view->GetBlockDefinition();
        auto data = std::dynamic_pointer_cast<DataBlockDefinition>(definition);
        auto instruction = std::dynamic_pointer_cast<InstructionBlockDefinition>(definition);

        bool isReporter = CorrespondingBlockType(view->Shape()) == BlockType::Reporter;
        EXPECT_EQ(isReporter, (data != nullptr));
        EXPECT_TRUE(view->Shape() != BlockShape::BinaryInput || definition->ParameterDefinitions().size() == 2);
        if (instruction) {
            auto shape = view->Shape();
            using enum BlockShape;
            int lanes = shape == IfElse || shape == SwitchCase                      ? 2
                        : shape == Loop || shape == LoopForever || shape == Context ? 1
                                                                                    : 0;
            EXPECT_EQ(instruction->NumberOfInnerSequences(), lanes);
        }

        EXPECT_TRUE(BlockModelFactory::CreateBlock(definition));

        // A literal shows the default, so that has to be a value that its user could choose as well.
        for (auto& parameter : definition->ParameterDefinitions()) {
            SCOPED_TRACE(parameter->Name);
            auto flavour = parameter->ValueFlavourRule.Constant();
            if (parameter->ValueType == ParameterValueType::Boolean)
                continue;
            auto initial = AsNumberValue(parameter->DefaultValue.AsObjectValue());
            EXPECT_GE(initial, parameter->ActualMin(flavour));
            EXPECT_LE(initial, parameter->ActualMax(flavour));
            EXPECT_TRUE(flavour.Category() != ValueFlavourCategory::Enum || flavour.HasItemValue(initial));
        }
    }
}
