#include "qbe/blocks/CoreBlocks.h"
#include "qbe/hardware/HardwareBlocks.h"
#include "qbe/model/BlockDefinitionManager.h"
#include "qbe/model/BlockModelFactory.h"
#include "tests/foundation/LogRecorder.h"

#include <gtest/gtest.h>

#include <set>

using namespace Programming;

namespace {

// Returns whether the block has an implementation. If a reporter has none, its creation logs a message, which this
// function looks for.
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
    for (auto& view : BuiltinBlockDefinitions()) {
        SCOPED_TRACE(view->TypeName());
        unknown.erase(view->TypeName());
        EXPECT_TRUE(view->Shape() == BlockShape::Comment || DoesSomething(view->GetBlockDefinition()));
    }
    EXPECT_EQ(unknown, std::set<std::string>());
}

} // namespace
