/*
 * Implements the blocks that color a block or switch the language, and keeps deprecated blocks
 * runnable. Two tables pair block names with functions, and `AddAppBlocks` passes both to
 * `AddBlocks`. Instructions act through events and global state, while the reporters here just
 * return a number.
 */
#include "CoreBlocks.h"

#include "engine/services/Culture.h"
#include "foundation/logging/Log.h"
#include "qbe/execution/BlockFamily.h"
#include "qbe/model/BlockEvents.h"

#include <algorithm>
#include <cmath>

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.AppBlocks");

namespace {

// Converts a percentage to 0..1 in whole steps of 1/255. For example, 50 becomes 127.5, is cut to
// 127 and gives about 0.498. Inputs below 0 or above 100 are clamped.
float Channel(float percentage) {
    return std::trunc(std::clamp(percentage * 2.55f, 0.0f, 255.0f)) / 255;
}

void SetBlockColor(const Operands& read, ExecutionThread& thread) {
    // Without a containing block, there is nothing to color, and the instruction has no effect.
    if (auto block = thread.Scope().ContainingBlock())
        BlockEvents::Instance().SignalColorChanged(
            *block, Engine::Color{Channel(read.Number(0)), Channel(read.Number(1)), Channel(read.Number(2))});
}

void SetLanguage(const Operands& read, ExecutionThread&) {
    int identifier = read.Int(0);
    auto culture = Engine::Cultures::Known().Find(identifier);
    // An unknown number leaves the current language as it is and raises no event.
    if (!culture) {
        log.Debug("Error in setting culture code: No culture has the number ", identifier);
        return;
    }
    // Listeners run while `Current` still holds the previous language, so the assignment has to
    // stay below this call.
    SetLanguageInstruction::OnLanguageSet(*culture);
    Engine::Culture::Current() = *culture;
}

// These functions run blocks that controlled or read widgets in earlier versions of the app. Such blocks now only log a
// warning, and the reporters among them return 0.
void Deprecated(const Operands&, ExecutionThread&) {
    log.Warn("Executing deprecated instruction block");
}

Value DeprecatedValue(const Operands&) {
    log.Warn("Getting value from deprecated reporter block");
    return 0;
}

constexpr InstructionRow instructions[]{
    {"SetBlockColor", SetBlockColor}, {"SetLanguage", SetLanguage},       {"ShowButton", Deprecated},
    {"HideButton", Deprecated},       {"ShowCounter", Deprecated},        {"HideCounter", Deprecated},
    {"ShowJoystick", Deprecated},     {"HideJoystick", Deprecated},       {"ShowSlider", Deprecated},
    {"HideSlider", Deprecated},       {"JoystickCleanupDbg", Deprecated},
};

constexpr ReporterRow reporters[]{
    {"ButtonInput", DeprecatedValue},      {"CounterInput", DeprecatedValue},  {"JoystickHorizontal", DeprecatedValue},
    {"JoystickVertical", DeprecatedValue}, {"JoystickSpeed", DeprecatedValue}, {"JoystickSteering", DeprecatedValue},
    {"SliderInput", DeprecatedValue},
};

} // namespace

void AddAppBlocks() {
    AddBlocks(instructions);
    AddBlocks(reporters);
}

} // namespace Programming
