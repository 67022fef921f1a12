/*
 * Classifies blocks by type, shape and category in three scoped enums. No enumerator has an
 * explicit value, so inserting or reordering one changes the numbers of those after it.
 */
#pragma once

namespace Programming {

enum class BlockType { Instruction, Trigger, Reporter, Comment };

enum class BlockShape {
    Regular,
    Start,
    End,
    BinaryInput,
    RegularData,
    Loop,
    IfElse,
    LoopForever,
    Context,
    Comment,
    Pill,
    SwitchCase
};

enum class BlockCategory {
    Undefined,
    FlowControl,
    Hardware,
    AdvHardware,
    SensorTrigger,
    SensorReporter,
    AdvSensor,
    UIControl,
    Sound,
    UserSound,
    Variable,
    AdvVariable,
    Comparison,
    Math,
    AdvMath,
    Composite,
    Dovan_1
};

} // namespace Programming
