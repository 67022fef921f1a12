/*
 * Tests how block definitions are stored, looked up and made from records. The registry tests
 * initialise a manager, fill it with library and custom sets, and then check lookups, the listing
 * of names, warnings and removals against that state. The tests of user-made blocks start from a
 * record, turn it into a definition and check its shape, parameters and output, including later
 * changes to a definition that already exists.
 */
#include "engine/core/Guard.h"
#include "qbe/model/BlockDefinitionManager.h"
#include "qbe/model/BlockModelFactory.h"
#include "qbe/model/CompositeBlocks.h"
#include "qbe/records/FeatureManager.h"
#include "tests/foundation/LogRecorder.h"

#include <gtest/gtest.h>

using namespace Programming;

namespace {

std::shared_ptr<BlockDefinition> Definition(std::string name) {
    return std::make_shared<BlockDefinition>(BlockDefinitionRecord{.TypeName = std::move(name)});
}

std::vector<std::string> Names(const BlockDefinitionManager& manager) {
    std::vector<std::string> names;
    for (auto& view : manager.BlockDefinitionMetadataViews())
        names.push_back(view->TypeName());
    return names;
}

TEST(BlockDefinitions, GrowAndShrinkWithTheirParameters) {
    auto parameter = std::make_shared<ParameterDefinition>("p", ParameterValueType::Decimal);
    BlockDefinition definition({.ParameterDefinitions = {parameter}});
    // The list has one entry, so writing to index 3 makes it longer and fills indexes 1 and 2 with
    // null.
    definition.SetParameterDefinition(3, parameter);
    EXPECT_EQ(definition.ParameterDefinitions(), (ParameterDefinitions{parameter, nullptr, nullptr, parameter}));
    // Clearing the last entry also drops the nulls before it, so the list shrinks from four
    // entries to one and not to three.
    definition.SetParameterDefinition(3, nullptr);
    EXPECT_EQ(definition.ParameterDefinitions(), ParameterDefinitions{parameter});
}

TEST(BlockDefinitionRegistry, LooksForPlainNamesAndLibraryNamesInTheirOwnSets) {
    BlockDefinitionManager manager;
    manager.Initialize(nullptr);
    auto builtin = Names(manager);
    auto library = Definition("/Fun/Dance"), custom = Definition("Parameter-N3"), stray = Definition("/Fun/Jump");
    // The manager answers to this name before a block is added under it, but not as a built-in
    // block. The pointer is kept to show below that the custom block only hides this definition.
    auto placeholder = manager.GetBlockDefinition("Parameter-N3");
    ASSERT_TRUE(placeholder);
    EXPECT_EQ(manager.GetBuiltinBlockDefinition("Parameter-N3"), nullptr);

    int updates = 0;
    auto connection = manager.OnCustomBlockDefinitionsUpdated.Connect([&] { ++updates; });
    manager.SetLibraryBlockSet({library});
    // `stray` has a library name but stands in the custom set. The lookup of such a name does not
    // search the custom set, so `stray` is listed by `Names` but not found.
    manager.SetCustomBlockSet({custom, stray});
    EXPECT_EQ(manager.GetBlockDefinition("/Fun/Dance"), library);
    EXPECT_EQ(manager.GetBlockDefinition("Parameter-N3"), custom);
    LogRecorder log;
    EXPECT_EQ(manager.GetBlockDefinition("/Fun/Jump"), nullptr);
    EXPECT_EQ(log.records, std::vector<std::string>{"WARN Unknown block: /Fun/Jump"});

    auto expected = builtin;
    // New names go in front of the last nine names of the first listing, library blocks before
    // custom ones.
    expected.insert(expected.end() - 9, {"/Fun/Dance", "Parameter-N3", "/Fun/Jump"});
    EXPECT_EQ(Names(manager), expected);

    manager.ClearNonFixedBlocks();
    EXPECT_EQ(manager.GetBlockDefinition("Parameter-N3"), placeholder);
    // Setting both sets and clearing them raises the signal once in total, not once for each call.
    EXPECT_EQ(updates, 1);
    // With the custom block gone, this removes the placeholder itself, so the name has no
    // definition left.
    manager.RemoveBlockDef("Parameter-N3");
    EXPECT_EQ(manager.GetBlockDefinition("Parameter-N3"), nullptr);
}

TEST(BlockDefinitionRegistry, ANameThatStandsTwiceIsGoneOnceItIsRemoved) {
    BlockDefinitionManager manager;
    manager.Initialize(nullptr);
    auto before = Names(manager);
    LogRecorder log;
    manager.SetCustomBlockSet({Definition("Twice"), Definition("Twice")});
    EXPECT_EQ(log.Count("WARN Duplicate block name: 'Twice'"), 1);
    // One call must clear the name completely. If it took out just one of two entries, the listing
    // would still differ from `before`.
    manager.RemoveBlockDef("Twice");
    EXPECT_EQ(Names(manager), before);
}

TEST(BlockDefinitionRegistry, UnfinishedBlocksAreOnlyForDevelopers) {
    // The debug setting is global and stays as the last round left it, so the loop ends with
    // false.
    for (bool developer : {true, false}) {
        Engine::SetDebugBuild(developer);
        FeatureManager features;
        features.Initialize(nullptr);
        BlockDefinitionManager manager;
        manager.Initialize(nullptr);
        EXPECT_EQ(manager.GetBuiltinBlockDefinition("AccelerometerZ") != nullptr, developer);
        EXPECT_EQ(manager.GetBuiltinBlockDefinition("MicrophonePitch") != nullptr, developer);
    }
}

std::shared_ptr<PCompositeBlockDefinition> Record(BlockType type, std::optional<BlockShape> shape = {}, int lanes = 0,
                                                  bool colorable = false) {
    auto record = std::make_shared<PCompositeBlockDefinition>();
    record->blockType = type;
    record->shape = shape;
    record->numberOfInnerSequences = lanes;
    record->colorable = colorable;
    record->typeName = "Mine";
    if (type == BlockType::Reporter)
        record->outputType = PDataType::Bool;
    return record;
}

TEST(UserMadeBlocks, GetTheirShapeFromTheirRecord) {
    using enum BlockShape;
    constexpr auto Instruction = BlockType::Instruction, Trigger = BlockType::Trigger, Reporter = BlockType::Reporter;
    struct Case {
        std::shared_ptr<PCompositeBlockDefinition> record;
        BlockShape expected;
    };
    // Without an override, the lanes decide: none gives `Regular`, one gives `Loop` or, if
    // colorable, `Context`, two give `IfElse`, and three fall back to `Regular`. Asking for
    // `Regular` by name is different from leaving the shape empty: it turns the instruction into
    // an `End`.
    for (auto& [record, expected] :
         {Case{Record(Instruction), Regular}, Case{Record(Instruction, {}, 1), Loop},
          Case{Record(Instruction, {}, 1, true), BlockShape::Context}, Case{Record(Instruction, {}, 2), IfElse},
          Case{Record(Instruction, {}, 3), Regular}, Case{Record(Instruction, Regular), End},
          Case{Record(Instruction, LoopForever, 1), LoopForever}, Case{Record(Trigger), Start},
          Case{Record(Trigger, Pill), Pill}, Case{Record(Reporter), RegularData}})
        EXPECT_EQ(CreateCompositeBlockDefinition(record)->Shape(), expected);

    struct Refusal {
        std::shared_ptr<PCompositeBlockDefinition> record;
        const char* message;
    };
    // There are three kinds of refusal: a shape whose lanes do not match, a shape that does not
    // suit the block type, and a shape that counts as unknown. A value without a name is printed
    // as its number, here 12.
    for (auto& [record, message] : {
             Refusal{Record(Instruction, Loop, 2),
                     R"(Block "Mine" must have exactly 1 inner sequence to assume the the shape: "Loop")"},
             Refusal{Record(Instruction, IfElse, 1),
                     R"(Block "Mine" must have exactly 2 inner sequence to assume the the shape: "IfElse")"},
             Refusal{Record(Instruction, Pill),
                     R"(Unsupported instruction block shape override: "Pill" in composite block: "Mine")"},
             Refusal{Record(Trigger, Loop),
                     R"(Unsupported trigger block shape override: "Loop" in composite block: "Mine")"},
             Refusal{Record(Reporter, BinaryInput),
                     R"(Unsupported reporter block shape override: "BinaryInput" in composite block: "Mine")"},
             Refusal{Record(Trigger, BlockShape::Comment), R"(Unknown block shape: "Comment" in "Mine")"},
             Refusal{Record(Instruction, static_cast<BlockShape>(12)), R"(Unknown block shape: "12" in "Mine")"},
         })
        try {
            CreateCompositeBlockDefinition(record);
            ADD_FAILURE() << "accepted: " << message;
        } catch (const ProgramValidationException& error) {
            EXPECT_STREQ(error.what(), message);
        }
}

TEST(UserMadeBlocks, TakeTheirParametersFromTheirRecord) {
    auto record = Record(BlockType::Instruction);
    auto& formal = record->parameters.emplace().emplace_back();
    formal.type = PDataType::Num;
    formal.valueFlavour = ValueFlavourType::Power;
    // Takes precedence over `valueFlavour`: the definition gets Speed, not Power.
    formal.configuredFlavour = ValueFlavourType::Speed;
    formal.defaultValue = 30.0f;
    formal.minValue = 5.0f;
    formal.maxValue = 50; // an integer; ignored, because only decimal limits count
    auto definition = CreateCompositeBlockDefinition(record);
    auto& parameter = *definition->ParameterDefinitions().at(0);
    EXPECT_EQ(parameter.ValueType, ParameterValueType::Decimal);
    EXPECT_EQ(parameter.ValueFlavourRule.Constant(), ValueFlavour(ValueFlavourType::Speed));
    EXPECT_EQ(parameter.DefaultValue, ProgramValue(30.0f));
    EXPECT_EQ(parameter.MinValue, 5);
    EXPECT_EQ(parameter.MaxValue, std::nullopt);

    LogRecorder log;
    // One flavour too many: the error is logged, but the first flavour is still applied to the
    // only parameter.
    ValueFlavour flavours[]{ValueFlavourType::Time, ValueFlavourType::Volume};
    dynamic_cast<ICompositeBlockDefinition&>(*definition).UpdateFormalParameterValueFlavours(flavours);
    EXPECT_EQ(parameter.ValueFlavourRule.Constant(), ValueFlavour(ValueFlavourType::Time));
    EXPECT_EQ(log.Count("ERROR UpdateFormalParameterValueFlavours: Bad length 2, expected 1"), 1);

    definition->SetParameterDefinition(2, definition->ParameterDefinitions()[0]);
    // The list is now the parameter, null, and the same parameter again. The flavour for the null
    // entry is passed over, and index 2 overwrites what index 0 has set, so Volume remains.
    ValueFlavour more[]{ValueFlavourType::Time, ValueFlavourType::Time, ValueFlavourType::Volume};
    dynamic_cast<ICompositeBlockDefinition&>(*definition).UpdateFormalParameterValueFlavours(more);
    EXPECT_EQ(parameter.ValueFlavourRule.Constant(), ValueFlavour(ValueFlavourType::Volume));
    EXPECT_THROW(BlockModelFactory::CreateBlock(definition), std::invalid_argument);
}

TEST(UserMadeBlocks, AReporterInUseGoesOnFittingWhereItIs) {
    auto record = Record(BlockType::Reporter);
    auto definition = CreateCompositeBlockDefinition(record);
    auto& reporter = dynamic_cast<ICompositeBlockDefinition&>(*definition);
    // With true, the output type is left alone and the record keeps Bool. With false, Dec is
    // written back into `record`, which the definition shares with the test.
    reporter.UpdateOutputType(PDataType::Dec, true);
    EXPECT_EQ(record->outputType, PDataType::Bool);
    reporter.UpdateOutputType(PDataType::Dec, false);
    EXPECT_EQ(record->outputType, PDataType::Dec);
    reporter.UpdateOutputFlavour(ValueFlavourType::Speed);
    EXPECT_EQ(dynamic_cast<DataBlockDefinition&>(*definition).OutputValueFlavourRule().Constant(),
              ValueFlavour(ValueFlavourType::Speed));
}

} // namespace
