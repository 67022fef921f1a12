#include "qbe/blocks/CoreBlocks.h"
#include "qbe/hardware/HardwareBlocks.h"
#include "qbe/model/BlockDefinitionManager.h"
#include "qbe/model/BlockModelFactory.h"
#include "tests/foundation/LogRecorder.h"

#include <gtest/gtest.h>

#include <set>

using namespace Programming;

namespace {

using enum BlockCategory;

// What the catalogue names and nothing does yet. Whoever completes a category takes it out.
const std::set<BlockCategory> unfinished{SensorReporter, Sound};

// Whether there is an implementation, of the right kind.
bool DoesSomething(const std::shared_ptr<BlockDefinition>& definition) {
    LogRecorder log;
    if (auto instruction = std::dynamic_pointer_cast<InstructionBlockDefinition>(definition))
        return instruction->Interpreter();
    BlockModelFactory::CreateBlock(definition);
    return log.records.empty();
}

TEST(BlockTables, SayWhatEachBlockOfTheCatalogueDoes) {
    AddCoreBlocks();
    AddHardwareBlocks();
    auto unknown = BlockImplementations::TypeNames();
    std::set<BlockCategory> found;
    for (auto& view : BuiltinBlockDefinitions()) {
        SCOPED_TRACE(view->TypeName());
        unknown.erase(view->TypeName());
        if (view->Shape() == BlockShape::Comment)
            continue;
        bool doesSomething = DoesSomething(view->GetBlockDefinition());
        if (!unfinished.contains(view->Category()))
            EXPECT_TRUE(doesSomething);
        else if (!doesSomething)
            found.insert(view->Category());
    }
    EXPECT_EQ(found, unfinished);
    EXPECT_EQ(unknown, std::set<std::string>());
}

} // namespace
