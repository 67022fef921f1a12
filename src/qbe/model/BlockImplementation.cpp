/*
 * Maps the type names of blocks to functions that make their implementations. Instructions,
 * triggers and values have separate maps, because their functions return different types and those
 * for values also take arguments. Creation goes through one template, which calls the function it
 * finds, or logs an error and returns null.
 */
#include "BlockImplementation.h"

#include "foundation/logging/Log.h"

#include <unordered_map>

namespace Programming::BlockImplementations {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.BlockDefinition");

namespace {

struct Implementations {
    std::unordered_map<std::string, MakeInstruction> instructions;
    std::unordered_map<std::string, MakeTrigger> triggers;
    std::unordered_map<std::string, MakeValue> values;
};

// The maps are created on first use, so registration also works from the initializers of static
// objects in other source files.
Implementations& All() {
    static Implementations all;
    return all;
}

// The return type comes from the function type, so null converts to the right kind of smart
// pointer.
template <class Make, class... Arguments>
auto Create(const std::unordered_map<std::string, Make>& makers, std::string_view typeName, std::string_view ending,
            std::string_view error, Arguments&... arguments) -> typename Make::result_type {
    auto found = makers.find(std::string(typeName));
    if (found != makers.end())
        return found->second(arguments...);
    log.Error(error, "Programming.AtomicBlocks.", typeName, ending);
    return nullptr;
}

} // namespace

// Registering a name again replaces the earlier function.
void AddInstruction(std::string_view typeName, MakeInstruction make) {
    All().instructions[std::string(typeName)] = std::move(make);
}

void AddTrigger(std::string_view typeName, MakeTrigger make) {
    All().triggers[std::string(typeName)] = std::move(make);
}

void AddValue(std::string_view typeName, MakeValue make) {
    All().values[std::string(typeName)] = std::move(make);
}

std::set<std::string> TypeNames() {
    // A name that occurs in several maps is returned once, and the names are sorted.
    std::set<std::string> names;
    auto add = [&](auto& makers) {
        for (auto& [name, make] : makers)
            names.insert(name);
    };
    add(All().instructions);
    add(All().triggers);
    add(All().values);
    return names;
}

std::unique_ptr<IInstructionInterpreter> CreateInstruction(std::string_view typeName) {
    return Create(All().instructions, typeName, "Instruction", "Failed to find Instruction with class name ");
}

// Only searches the triggers, so a trigger registered with `AddInstruction` is not found.
std::unique_ptr<ITriggerInterpreter> CreateTrigger(std::string_view typeName) {
    return Create(All().triggers, typeName, "TriggerInterpreter",
                  "Failed to find Trigger Interpreter with class name ");
}

std::shared_ptr<IValueProvider> CreateValue(std::string_view typeName, DataBlockDefinition& definition,
                                            ParameterList parameters) {
    return Create(All().values, typeName, "Value", "Did not find a value provider named ", definition, parameters);
}

} // namespace Programming::BlockImplementations
