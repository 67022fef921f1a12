/*
 * Checks the built-in block definitions against each other and against two fixed lists. The first
 * test walks through the built-in definitions and requires the shape, the class, the lanes and the
 * parameter defaults of each to agree. The second compares the hardware types of one motor
 * reporter with the full list of tacho motors. The last looks up the names of the palette in an
 * initialised manager and checks their categories, so a block that is renamed or moves to a
 * category outside its group fails here.
 */
#include "qbe/model/Block.h"
#include "qbe/model/BlockDefinitionManager.h"
#include "qbe/model/BlockModelFactory.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <set>
#include <sstream>

using namespace Programming;

TEST(BlockCatalogue, AgreesWithItself) {
    std::set<std::string> names;
    for (auto& view : BuiltinBlockDefinitions()) {
        SCOPED_TRACE(view->TypeName());
        // `insert` returns false in `second` for a name that is already in the set, so a type name
        // used twice fails at its second appearance.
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
            // A new shape with lanes must be added here, because a shape that is not listed counts
            // as having none. A `Regular` block, for example, falls through both conditions to 0.
            int lanes = shape == IfElse || shape == SwitchCase                      ? 2
                        : shape == Loop || shape == LoopForever || shape == Context ? 1
                                                                                    : 0;
            EXPECT_EQ(instruction->NumberOfInnerSequences(), lanes);
            // Of the blocks that start a strip, only these two wait for a condition.
            bool isTrigger = view->TypeName() == "StartOnTrue" || view->TypeName() == "StartOnEdge";
            // The comparison works both ways: a trigger definition under another name fails, and
            // so does one of these two names without a trigger definition.
            EXPECT_EQ(std::dynamic_pointer_cast<TriggerBlockDefinition>(definition) != nullptr, isTrigger);
        }

        EXPECT_TRUE(BlockModelFactory::CreateBlock(definition));

        bool readsPort = false;
        for (auto& parameter : definition->ParameterDefinitions()) {
            SCOPED_TRACE(parameter->Name);
            auto flavour = parameter->ValueFlavourRule.Constant();
            // This stands before the jump for Boolean parameters, so an addressable flavour on a
            // Boolean parameter still counts as reading a port.
            readsPort = readsPort || flavour.IsAddressable();
            if (parameter->ValueType == ParameterValueType::Boolean)
                continue;
            // The input shows the default value, so users must be able to choose this value, too.
            auto initial = AsNumberValue(parameter->DefaultValue.AsObjectValue());
            EXPECT_GE(initial, parameter->ActualMin(flavour));
            EXPECT_LE(initial, parameter->ActualMax(flavour));
            // An enum can have gaps between its limits, so being in range is not enough for it:
            // the default must be one of its items.
            EXPECT_TRUE(flavour.Category() != ValueFlavourCategory::Enum || flavour.HasItemValue(initial));
        }
        // A reporter that reads a sensor must list the types of sensors that it can read. Most sensors only report
        // values if a reporter in the program lists their type. `SensorIsReporting` only works beside such a reporter.
        if (data && readsPort && !data->OutputValueFlavourRule().Constant().IsAddressable() &&
            view->TypeName() != "SensorIsReporting") {
            EXPECT_FALSE(data->HardwareTypeIds().empty());
        }
    }
}

TEST(BlockCatalogue, ReadsEveryKindOfTachoMotor) {
    auto definitions = BuiltinBlockDefinitions();
    auto found = std::ranges::find(definitions, "TachoMotorGetPosition", [](auto& view) { return view->TypeName(); });
    // Stops here if the block is missing, because the next line dereferences the iterator.
    ASSERT_NE(found, definitions.end());
    // `definitions` owns the block, so the reference stays valid after the temporary pointer of
    // the cast is gone.
    auto& types = std::dynamic_pointer_cast<DataBlockDefinition>(*found)->HardwareTypeIds();
    // The order is free, but the number must match: a type that is missing, added or listed twice
    // on one side only is a failure.
    EXPECT_TRUE(std::ranges::is_permutation(types, Voxa::IOTypes::TachoMotors));
}

// The palette sorts blocks into groups, but colors most blocks by their category, so the two must match.
TEST(BlockCatalogue, HasWhatThePaletteShows) {
    using enum BlockCategory;
    // `blocks` holds type names separated by blanks. A name passes if its category is any of
    // `categories`, not a particular one.
    struct Group {
        std::set<BlockCategory> categories;
        const char* blocks;
    };
    const Group groups[]{
        {{FlowControl},
         "Start StartOnTrue StartOnEdge EventStart EventTrigger WaitForTime WaitForTrue CountLoop WhileLoop "
         "LoopForever "
         "IfSwitch ForkJoin SwitchCase InterruptOthers End TimerPreset TimerRead TimerReset TimerStop"},
        {{Hardware, AdvHardware},
         "PortWithIOTypeAddressablePort MotorPower MotorFloat MotorBrake TachoMotorGetSpeed TachoMotorSpeed "
         "TachoMotorSpeedDuration TachoMotorGetPosition TachoMotorSpeedDegrees TachoMotorSpeedPosition "
         "TachoMotorPresetPosition TachoMotorHold TachoMotorMaxPower TachoMotorAccelerationTime "
         "TachoMotorDecelerationTime SynchroMotorPower SynchroTachoMotorSpeed SynchroTachoMotorSpeedDuration "
         "SynchroTachoMotorSpeedPosition SynchroTachoMotorSpeedSteering SynchroTachoMotorSpeedSteeringDuration "
         "SynchroTachoMotorSpeedSteeringPosition"},
        {{SensorTrigger, SensorReporter, AdvSensor},
         "ColorSensor GlintReflectionSensorAddressablePort ForceSensor GenericDistanceSensor "
         "DrivebaseTiltGetOrientationAddressablePort DrivebaseTiltGetAngleXAddressablePort "
         "DrivebaseTiltGetAngleYAddressablePort OrientationAngle DrivebaseTiltConfigureOrientationAddressablePort "
         "Accelerometer DistanceSensorAddressablePort TiltSensorXAddressablePort TiltSensorYAddressablePort "
         "AccelerometerX AccelerometerY"},
        {{Sound, UserSound},
         "LightPercentage SetHubLightIndexColorAddressablePort SetHubLightRGBColorAddressablePort "
         "GantrixDistanceSensorLightPercentage GlintSensorSetColorAddressablePort SendIRMessage "
         "SetColorAndDistanceSensorMode PlaySoundWithEffectsChannel PlaySoundNonBlockingEffectsChannel "
         "SoundEffectsPitchChannel SoundEffectsDistortionChannel SoundEffectsEchoChannel SoundEffectsOffChannel "
         "BlockSoundVolumeChannel StopSoundChannel ZintleLEDMatrix PlaySound PlaySoundWithEffects PlaySoundLooping "
         "SoundEffectsPitch SoundEffectsDistortion SoundEffectsEcho SoundEffectsOff BlockSoundVolume"},
        {{Variable, AdvVariable, Comparison, Math, AdvMath},
         "VoxaDeviceAddressAndPortSelection LocalVariableFetch LocalVariableStore GlobalVariableFetch "
         "GlobalVariableStore RandomOperator EqualOperator LessThanOperator GreaterThanOperator NotEqualOperator "
         "AndOperator OrOperator PlusOperator MinusOperator MultiplyOperator DivisionOperator AdvancedMath Atan2 "
         "Exponent Max Min Modulo"},
        {{UIControl},
         "SendBooleanEvent SendFloatEvent SendVector2FloatEvent SendFloatDictionaryEvent ReceiveBooleanEvent "
         "ReceiveFloatEvent ReceiveVector2FloatEvent ReceiveFloatDictionaryEvent"},
        {{Composite}, "SetBlockColor"},
    };
    BlockDefinitionManager manager;
    manager.Initialize(nullptr);
    for (auto& group : groups) {
        std::istringstream names(group.blocks);
        // Splits at white space, which is why a literal above ends with a blank if another one
        // follows. Without it, `WhileLoop` and `LoopForever` would be read as the single name
        // `WhileLoopLoopForever`.
        for (std::string name; names >> name;) {
            SCOPED_TRACE(name);
            auto definition = manager.GetBuiltinBlockDefinition(name);
            // Ends the whole test, not just this round, so the names after an unknown one are not
            // checked.
            ASSERT_TRUE(definition);
            EXPECT_TRUE(group.categories.contains(definition->Category()));
        }
    }
}
