#pragma once

#include "ProgramText.h"
#include "engine/core/FrameLoop.h"
#include "engine/scene/World.h"
#include "qbe/execution/BlockFamily.h"
#include "qbe/execution/control/Dispatcher.h"
#include "qbe/execution/control/ExecutionManager.h"
#include "qbe/model/CompositeBlocks.h"
#include "qbe/persistence/canvas/ProjectSerializer.h"
#include "tests/qbe/HeadlessView.h"

#include <set>

namespace Programming {

// A canvas with programs that run when a test lets time pass:
//
//     ProgramRun run;
//     run.Write("Start Say(1) Pause(2) Say(2)");
//     run.Manager.GlobalStart();
//     EXPECT_EQ(run.Frames(4), "1 | | 2 |");
//
// Programs can use the blocks that `TestBlocks` defines below. Most blocks of the catalogue only work after a test has
// added their implementations, for example with `AddCoreBlocks`.
class ProgramRun {
protected:
    // Declared first, because the members below need them.
    Engine::ManualClock clock;
    Engine::FrameLoop loop{clock};
    Engine::World world{loop};

private:
    BlockDefinitionManager definitions;
    BlockDefinitionManager::MetadataViews custom, library;
    Engine::Connection messages = Engine::Messages().Connect(
        [this](Engine::MessageKind, const std::string& text, const std::string&) { Errors.push_back(text); });

public:
    inline static ProgramRun* Current = nullptr;

    ProgramRun();
    ProgramRun(const ProgramRun&) = delete;
    ~ProgramRun() {
        Runner.ClearExecution();
        Canvas.World.DeleteAllSnapBlocks();
        Current = nullptr;
    }

    SnapSystemFacade Facade;
    HeadlessCanvas Canvas;
    Programming::Dispatcher& Dispatcher;
    ExecutionEngine& Runner;
    ExecutionManager& Manager;

    std::vector<std::string> Errors; // reported messages, such as exceptions of callbacks
    std::set<int> Flags;
    std::string Said;
    void Say(const std::string& word) { Said += (Said.empty() ? "" : " ") + word; }

    // Puts strips on the canvas. Returns the first block of the first strip.
    InstructionBlock& Write(std::string_view program) {
        auto strips = ProgramText::Read(program);
        for (auto& strip : strips)
            Canvas.Show(*strip);
        return dynamic_cast<InstructionBlock&>(*strips.at(0));
    }

    // Defines a custom block. `body` is what it contains: strips, or the reporter whose value it returns.
    void Define(std::string typeName, std::string_view body, PCompositeBlockDefinition record = {}) {
        auto& set = BlockDefinition::TypeNameIsLibraryBlock(typeName) ? library : custom;
        record.typeName = std::move(typeName);
        auto stored = std::make_shared<PCompositeBlockDefinition>(std::move(record));
        set.push_back(CreateCompositeBlockDefinition(stored));
        definitions.SetCustomBlockSet(custom);
        definitions.SetLibraryBlockSet(library);
        HeadlessCanvas inside;
        for (auto& strip : ProgramText::Read(body))
            inside.Show(*strip);
        ProjectSerializer::Save(inside.World, stored->canvas);
    }

    InstructionBlock& Find(std::string_view typeName) const {
        for (auto& view : Canvas.Views())
            if (auto block = dynamic_cast<InstructionBlock*>(&view->SnapBlock()))
                if (block->Definition()->TypeName() == typeName)
                    return *block;
        throw std::invalid_argument("There is no " + std::string(typeName));
    }

    // Runs frames. Returns what was said, with "|" between the frames.
    std::string Frames(int count, double seconds = 0.02) {
        std::string said;
        for (int frame = 0; frame < count; ++frame) {
            clock.Advance(seconds);
            loop.RunFrame();
            if (frame > 0)
                said += said.empty() ? "|" : " |";
            if (!Said.empty())
                said += (said.empty() ? "" : " ") + std::exchange(Said, {});
        }
        return said;
    }
};

namespace TestBlocks {

inline std::string TextOf(const Value& value) {
    if (auto text = std::get_if<std::string>(&value))
        return *text;
    if (auto truth = std::get_if<bool>(&value))
        return *truth ? "true" : "false";
    return IsNone(value) ? "none" : Engine::ShortestText(AsNumberValue(value));
}

inline void Repeat(Engine::Ref<InstructionBlock> block, std::shared_ptr<ExecutionThread> thread, Completion done) {
    thread->StartLane(block->Inner(0), [=](bool isInterrupted) {
        if (isInterrupted)
            done();
        else
            Repeat(block, thread, done);
    });
}

inline const InstructionRow Instructions[]{
    // Set(n, x) stores x in the global variable n.
    {"Set",
     [](const Operands& read, ExecutionThread&) {
         read.Scope.GlobalVariableScope().SetValue({VariableKind::Own, read.Int(0)}, read.Raw(1));
     }},
    // Say(x) adds x to the text that `Frames` returns.
    {"Say", [](const Operands& read, ExecutionThread&) { ProgramRun::Current->Say(TextOf(read.Raw(0))); }},
    // Pause(n) continues after n frames.
    {"Pause",
     [](InstructionBlock& block, ExecutionThread& thread, Completion done) {
         auto left = std::make_shared<int>(block.FirstParameter().IntValue(thread.Scope()));
         done.RegisterInterruptionListener(
             thread.Scope().Environment().Dispatcher.DispatchAction(done, thread, [left] { return --*left <= 0; }));
     }},
    // Until(x) continues when x is true.
    {"Until",
     [](InstructionBlock& block, ExecutionThread& thread, Completion done) {
         auto& scope = thread.Scope();
         done.RegisterInterruptionListener(scope.Environment().Dispatcher.DispatchAction(
             done, thread, [&] { return block.FirstParameter().BooleanValue(scope); }));
     }},
    // Hold(x) waits until it is interrupted, and then says x!
    {"Hold",
     [](InstructionBlock& block, ExecutionThread& thread, Completion done) {
         done.RegisterInterruptionListener([word = TextOf(block.FirstParameter().RawValue(thread.Scope()))] {
             ProgramRun::Current->Say(word + "!");
         });
     }},
    // Both[...|...] runs two lanes side by side.
    {"Both",
     [](InstructionBlock& block, ExecutionThread& thread, Completion done) {
         auto left = std::make_shared<int>(2);
         for (auto lane : block.Inners())
             thread.StartLane(lane, [=](bool) {
                 if (--*left == 0)
                     done();
             });
     }},
    // Again[...] repeats its lane forever.
    {"Again", [](InstructionBlock& block, ExecutionThread& thread,
                 Completion done) { Repeat(block, thread.shared_from_this(), std::move(done)); }},
    // Finish ends all strips of the program, or of the custom block that contains it. Alone ends the same strips except
    // its own.
    {"Alone",
     [](const Operands&, ExecutionThread& thread) { thread.Scope().ThreadScope()->EndOtherExecutionsInScope(thread); }},
    {"Finish", [](const Operands&, ExecutionThread& thread) { thread.Scope().ThreadScope()->EndScopeExecution(); }},
    // Signal(n) starts the strips that begin with EventStart(n).
    {"Signal",
     [](InstructionBlock& block, ExecutionThread& thread, Completion done) {
         thread.Scope().StartEventTriggersThen(block.FirstParameter().IntValue(thread.Scope()), done);
     }},
    {"Fail", [](const Operands&, ExecutionThread&) { throw std::runtime_error("Fail"); }},
    {"Start", [](const Operands&, ExecutionThread&) {}},
    {"EventStart", [](const Operands&, ExecutionThread&) {}},
};

inline const ReporterRow Reporters[]{
    // Flag(n) returns whether the test has set flag n.
    {"Flag", [](const Operands& read) -> Value { return ProgramRun::Current->Flags.contains(read.Int(0)); }},
    {"Sum", [](float a, float b) -> Value { return a + b; }},
    {"Failing", [](const Operands&) -> Value { throw std::runtime_error("Failing"); }},
};

// When(x) starts its strip if x is true and the strip is not running. WhenAgain(x) restarts it in every frame in which
// x is true.
struct Trigger final : ITriggerInterpreter {
    const bool IsSelfInterrupting;
    explicit Trigger(bool isSelfInterrupting) : IsSelfInterrupting(isSelfInterrupting) {}

    void Execute(InstructionBlock&, ExecutionThread&, Completion done) override { done(); }
    std::optional<TriggerStart> CheckReadiness(InstructionBlock& block, IValueAndEventScope& scope) override {
        if (!block.FirstParameter().BooleanValue(scope))
            return std::nullopt;
        return TriggerStart{
            std::make_shared<StripExecutionThread>(&block, scope.shared_from_this(), nullptr, nullptr, true),
            IsSelfInterrupting};
    }
};

template <class Definition, class... Arguments>
std::shared_ptr<BlockDefinition> Define(const char* name, BlockShape shape, std::size_t inputs,
                                        Arguments... arguments) {
    BlockDefinitionRecord record{.TypeName = name, .Shape = shape};
    while (inputs-- > 0)
        record.ParameterDefinitions.push_back(std::make_shared<ParameterDefinition>("x", ParameterValueType::Decimal));
    return std::make_shared<Definition>(std::move(record), arguments...);
}

inline BlockDefinitionManager::MetadataViews Definitions() {
    AddBlocks(Instructions);
    AddBlocks(Reporters);
    for (bool isSelfInterrupting : {false, true})
        BlockImplementations::AddTrigger(isSelfInterrupting ? "WhenAgain" : "When",
                                         [=] { return std::make_unique<Trigger>(isSelfInterrupting); });
    using enum BlockShape;
    BlockDefinitionManager::MetadataViews definitions{
        Define<InstructionBlockDefinition>("Both", IfElse, 0, 2),
        Define<InstructionBlockDefinition>("Again", Loop, 0, 1),
        Define<DataBlockDefinition>("Flag", RegularData, 1, ParameterValueType::Boolean),
        Define<DataBlockDefinition>("Sum", RegularData, 2, ParameterValueType::Decimal),
        Define<DataBlockDefinition>("Failing", RegularData, 0, ParameterValueType::Boolean),
        Define<TriggerBlockDefinition>("When", Start, 1),
        Define<TriggerBlockDefinition>("WhenAgain", Start, 1)};
    for (auto name : {"Say", "Pause", "Until", "Hold", "Signal"})
        definitions.push_back(Define<InstructionBlockDefinition>(name, Regular, 1));
    definitions.push_back(Define<InstructionBlockDefinition>("Set", Regular, 2));
    for (auto name : {"Alone", "Finish", "Fail"})
        definitions.push_back(Define<InstructionBlockDefinition>(name, Regular, 0));
    return definitions;
}

} // namespace TestBlocks

inline ProgramRun::ProgramRun()
    : Dispatcher(world.Scene().AddChild("Dispatcher").Add<Programming::Dispatcher>()),
      Runner(world.Scene().AddChild("Engine").Add<ExecutionEngine>()),
      Manager(world.Scene().AddChild("Manager").Add<ExecutionManager>()) {
    Current = this;
    definitions.Initialize(nullptr);
    custom = TestBlocks::Definitions();
    definitions.SetCustomBlockSet(custom);
    Canvas.World.Initialize(nullptr);
    Canvas.World.SetObserver(Facade);
    Common::ManagerBundle managers({{typeid(Programming::Dispatcher), Dispatcher},
                                    {typeid(ExecutionEngine), Runner},
                                    {typeid(SnapSystemFacade), Facade}});
    Dispatcher.Initialize(&managers);
    Runner.Initialize(&managers);
    Manager.Initialize(&managers);
    // Calibrates now, so that programs start at once later. Two frames are enough, because there are no calibration
    // blocks.
    Manager.Calibrate();
    Frames(2);
}

} // namespace Programming
