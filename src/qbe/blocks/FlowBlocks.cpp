/*
 * Decides which lanes of a program run and how often. The functions read their inputs from the
 * scope of the thread, start lanes on that thread and hand on `done`, which reports that the block
 * has ended. Lanes can outlast the call that starts them, so counters, loops and variables that
 * they need are held by shared pointers. Loops repeat one lane through LoopThread, while ForkJoin
 * and SwitchCase wait for several lanes through RunLanes. AddFlowBlocks registers the table that
 * links type names to these functions.
 */
#include "CoreBlocks.h"

#include "qbe/execution/BlockFamily.h"

#include <cmath>

namespace Programming {

namespace {

// Runs the lanes in parallel, and calls `done` when all of them have ended.
void RunLanes(const std::vector<InstructionBlock*>& lanes, ExecutionThread& thread, const Completion& done) {
    // The counter has its full value before the first lane starts, so a lane that ends at once
    // cannot bring it to zero too early. The callbacks share it, which keeps it alive after this
    // function has returned.
    auto left = std::make_shared<std::size_t>(lanes.size());
    for (auto lane : lanes)
        thread.StartLane(lane, [=](bool) {
            // With three lanes, the counter goes 2, 1, 0, and only the last lane to end calls
            // `done`. An interrupted lane counts as ended too.
            if (--*left == 0)
                done();
        });
}

void ForkJoin(InstructionBlock& block, ExecutionThread& thread, Completion done) {
    RunLanes(block.Inners(), thread, done);
}

void IfSwitch(InstructionBlock& block, ExecutionThread& thread, Completion done) {
    bool condition = block.FirstParameter().BooleanValue(thread.Scope());
    // Lane 0 is for true and lane 1 for false. If the chosen lane is null, the block ends at once.
    if (auto lane = block.Inner(condition ? 0 : 1))
        thread.StartLane(lane, [=](bool) { done(); });
    else
        done();
}

void SwitchCase(InstructionBlock& block, ExecutionThread& thread, Completion done) {
    auto value = block.FirstParameter().NumberValue(thread.Scope());
    auto lanes = block.Inners();
    std::vector<InstructionBlock*> matching;
    // Input i belongs to lane i. The tolerance lets 2.0005 match 2, but not 2.002. If several
    // inputs match, their lanes run in parallel.
    for (std::size_t i = 0; i < block.AuxiliaryParameters.size(); ++i)
        if (std::abs(value - block.AuxiliaryParameters[i]->NumberValue(thread.Scope())) < 0.001f)
            matching.push_back(lanes.at(i));
    // The last lane is the default. It also runs if the value is NaN, because then each comparison
    // is false.
    if (matching.empty())
        matching.push_back(lanes.back());
    RunLanes(matching, thread, done);
}

// One run of a loop block, with all its iterations.
class LoopThread : public std::enable_shared_from_this<LoopThread> {
public:
    // The object must be owned by a shared pointer before StartLoop is called, because StartLoop
    // uses shared_from_this.
    LoopThread(InstructionBlock& newLoopInstruction, ExecutionThread& newParentThread, Completion newCompletionAction,
               std::function<bool()> newBreakLoopCondition)
        : loopInstruction(newLoopInstruction),
          parentThread(newParentThread.shared_from_this()),
          completionAction(std::move(newCompletionAction)),
          breakLoopCondition(std::move(newBreakLoopCondition)) {}

    void StartLoop() {
        // The interruption is checked first, so that an interrupted loop does not evaluate its
        // condition again. Both ways of ending call the completion action.
        if (parentThread->Interrupted() || breakLoopCondition())
            completionAction();
        else
            parentThread->StartLane(loopInstruction->Inner(0), [loop = shared_from_this()](bool isInterrupted) {
                if (isInterrupted)
                    loop->completionAction();
                else
                    loop->StartLoop();
            });
    }

private:
    const Engine::Ref<InstructionBlock> loopInstruction;
    const std::shared_ptr<ExecutionThread> parentThread;
    const Completion completionAction;
    // Returns true when the loop must end. It is asked before each iteration, including the first,
    // and may change its own state, as the one of CountLoop does.
    const std::function<bool()> breakLoopCondition;
};

void LoopForever(InstructionBlock& block, ExecutionThread& thread, Completion done) {
    std::make_shared<LoopThread>(block, thread, done, [] { return false; })->StartLoop();
}

void CountLoop(InstructionBlock& block, ExecutionThread& thread, Completion done) {
    // The count is read once, so later changes of the input have no effect on a running loop. With
    // 2, the condition sees 2, 1 and 0, which gives two iterations. Zero and negative counts give
    // none.
    std::int64_t left = block.FirstParameter().IntValue(thread.Scope());
    std::make_shared<LoopThread>(block, thread, done, [left]() mutable { return left-- <= 0; })->StartLoop();
}

void WhileLoop(InstructionBlock& block, ExecutionThread& thread, Completion done) {
    // Unlike the count of CountLoop, the input is read again before each iteration. The lambda
    // holds references, so the parameter and the scope must outlive the loop.
    auto condition = [&parameter = block.FirstParameter(), &scope = thread.Scope()] {
        return !parameter.BooleanValue(scope);
    };
    std::make_shared<LoopThread>(block, thread, done, condition)->StartLoop();
}

// The variables for the blocks inside a "VariableScope" block. These blocks have their own variable `newVariableName`,
// which has no value at first, and share all other variables with the rest of the program.
class ShadowingVariableScope final : public IVariableScope {
public:
    ShadowingVariableScope(IVariableScope& newWrapped, VariableName newVariableName)
        : wrapped(newWrapped), variableName(newVariableName) {}

    void Reset() override { wrapped.Reset(); }
    void SetValue(VariableName name, Value value) override {
        if (name == variableName)
            variableValue = std::move(value);
        else
            wrapped.SetValue(name, std::move(value));
    }
    Value GetValue(VariableName name) const override {
        return name == variableName ? variableValue : wrapped.GetValue(name);
    }

private:
    // Not owned, so the wrapped scope must outlive this object.
    IVariableScope& wrapped;
    const VariableName variableName;
    Value variableValue;
};

void VariableScopeBlock(InstructionBlock& block, ExecutionThread& thread, Completion done) {
    auto& scope = thread.Scope();
    // The number is read once, on entry. Blocks in the lane cannot change which variable is
    // shadowed.
    VariableName variable{VariableKind::Own, block.FirstParameter().IntValue(scope)};
    auto variables = std::make_shared<ShadowingVariableScope>(scope.GlobalVariableScope(), variable);
    thread.StartLane(
        block.Inner(0), [=](bool) { done(); },
        std::make_shared<WrappingValueAndEventScope>(scope.shared_from_this(), std::move(variables)));
}

void EventTriggerBlock(InstructionBlock& block, ExecutionThread& thread, Completion done) {
    // The input is read before the interruption check. If the thread is interrupted, no triggers
    // start and `done` is not called here.
    int channelNr = block.FirstParameter().IntValue(thread.Scope());
    if (!thread.Interrupted())
        thread.Scope().StartEventTriggersThen(channelNr, done);
}

constexpr InstructionRow instructions[]{
    {"Start", [](const Operands&, ExecutionThread&) {}},
    {"EventStart", [](const Operands&, ExecutionThread&) {}},
    {"EventTrigger", EventTriggerBlock},
    {"InterruptOthers",
     [](const Operands&, ExecutionThread& thread) { thread.Scope().ThreadScope()->EndOtherExecutionsInScope(thread); }},
    {"End", [](const Operands&, ExecutionThread& thread) { thread.Scope().ThreadScope()->EndScopeExecution(); }},
    {"IfSwitch", IfSwitch},
    {"SwitchCase", SwitchCase},
    {"ForkJoin", ForkJoin},
    {"LoopForever", LoopForever},
    {"CountLoop", CountLoop},
    {"WhileLoop", WhileLoop},
    {"VariableScope", VariableScopeBlock},
};

} // namespace

void AddFlowBlocks() {
    AddBlocks(instructions);
}

} // namespace Programming
