/*
 * Sorts the strips of a program by the way they begin, and runs them as threads that are listed in
 * `activities`. New threads go to the run, which registers them here through
 * `TryRegisterActivity`. Unregistering a thread does not check whether the program is complete;
 * this happens when `SuspendingCompletionChecking` has finished its action and no outer call is
 * still suspending the check. Interrupting a thread can change `activities`, so the loops that
 * interrupt threads work on a copy.
 */
#include "ExecutionScope.h"

#include "TriggerExecutionThread.h"

#include <algorithm>

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.ExecutionScope");

// The two type names are tested first, so a block with one of them never lands among the condition
// triggers. Blocks that match none of the three cases are ignored.
void ExecutionScopeTemplate::AddBlockToScope(ISnapBlock& block) {
    auto instruction = dynamic_cast<InstructionBlock*>(&block);
    if (!instruction)
        return;
    auto& definition = *instruction->Definition();
    auto strip = std::static_pointer_cast<InstructionBlock>(block.Share());
    if (definition.TypeName() == "Start")
        StartInstructions.push_back(std::move(strip));
    else if (definition.TypeName() == "EventStart")
        EventTriggerInstructions.push_back(std::move(strip));
    else if (dynamic_cast<const TriggerBlockDefinition*>(&definition))
        ConditionTriggers.push_back(std::move(strip));
}

void ExecutionScopeTemplate::RemoveBlockFromScope(const ISnapBlock& block) {
    for (auto strips : {&StartInstructions, &EventTriggerInstructions, &ConditionTriggers})
        std::erase_if(*strips, [&](auto& strip) { return strip.get() == &block; });
}

// The members are initialized in the order of their declaration. `parameterScope` must stay
// declared before `scopeDepth` and `execution`, which read it, and it must not be null. A caller
// at depth 2 gives this scope depth 3.
ExecutionScope::ExecutionScope(TemplatePointer newTemplate, ScopePointer newParameterScope,
                               std::shared_ptr<InstructionBlock> newContainingBlock, bool isTrigger,
                               CompletionAction newCompletionAction)
    : scopeTemplate(std::move(newTemplate)),
      parameterScope(std::move(newParameterScope)),
      containingBlock(std::move(newContainingBlock)),
      scopeDepth(parameterScope->ScopeDepth() + 1),
      interruptWeakThreadsWhenStrongAreDone(!isTrigger),
      completionAction(std::move(newCompletionAction)),
      execution(parameterScope->Execution()) {}

Value ExecutionScope::EvaluateParameterSource(int parameterNr) {
    // Numbers start at 1. Number 0 wraps around to the largest index, so the one comparison below
    // refuses numbers that are too small as well as too large.
    auto index = static_cast<std::size_t>(parameterNr - 1);
    if (!containingBlock || index >= containingBlock->Parameters().size())
        return {};
    // The parameter was written in the program of the caller, so it is evaluated in the scope of
    // the caller and not in this one.
    return containingBlock->Parameters()[index]->RawValue(*parameterScope);
}

void ExecutionScope::ResetLocalVariables() {
    localVariableScope.Reset();
    timer = {};
}

ExecutionScope::Threads::const_iterator ExecutionScope::Find(ExecutionStripID stripID) const {
    return std::ranges::find(activities, stripID, [](auto& thread) { return thread->StripID; });
}

bool ExecutionScope::IsRoot() const {
    if (!execution)
        log.Error("Execution==null !");
    return execution && execution->HasRootScope(*this);
}

bool ExecutionScope::TryRegisterActivity(ExecutionThread& thread) {
    if (StripIsRunning(thread.StripID))
        return false;
    // Both states are read before the change, so that `TellStatus` can compare them with the new
    // ones.
    bool wasExecuting = IsExecuting(), hadTriggers = HasAnyActiveTriggers();
    activities.push_back(thread.shared_from_this());
    // The negated flag counts as 0 or 1, so a weak thread leaves the number unchanged.
    // `UnregisterActivity` must mirror both counts exactly.
    strongThreadCount += !thread.IsWeak;
    triggerThreadCount += thread.StripID.What == ExecutionStripID::Kind::TriggerThread;
    TellStatus(wasExecuting, hadTriggers);
    return true;
}

void ExecutionScope::UnregisterActivity(ExecutionThread& thread) {
    auto found = Find(thread.StripID);
    if (found == activities.end())
        return;
    bool hadTriggers = HasAnyActiveTriggers();
    // The list may hold the last reference to the thread, which is still read below. The caller
    // must therefore keep it alive.
    activities.erase(found);
    strongThreadCount -= !thread.IsWeak;
    triggerThreadCount -= thread.StripID.What == ExecutionStripID::Kind::TriggerThread;
    // Passes true because a thread was found above, so the scope was executing until now.
    TellStatus(true, hadTriggers);
}

void ExecutionScope::TellStatus(bool wasExecuting, bool hadTriggers) {
    if (!IsRoot())
        return;
    auto run = execution->shared_from_this(); // keeps the run alive, because listeners can end it
    // Raises an event only if the state has changed. If one of three threads ends, nothing is
    // raised; if the last one ends, the state goes from true to false and the listeners get false.
    auto tell = [](auto& event, bool before, bool now) {
        if (before != now)
            Engine::Guard("Execution.StatusChanged", [&] { event(now); });
    };
    tell(run->StatusChanged, wasExecuting, IsExecuting());
    tell(run->TriggerStatusChanged, hadTriggers, HasAnyActiveTriggers());
}

void ExecutionScope::CheckCompletion() {
    // If only weak threads are left in a custom instruction, interrupts them so that the instruction can end. Custom
    // triggers and the program on the canvas continue while weak threads are running.
    if (strongThreadCount == 0 && suspensionLevel == 0 && interruptWeakThreadsWhenStrongAreDone)
        InterruptFromInside();
    if (hasCompleted || !ReadyToStop())
        return;
    // Set before the interruption and the action, because both can lead back here. The nested call
    // then returns early.
    hasCompleted = true;
    InterruptFromInside();
    // Takes the action out of the member before calling it, so it runs at most once. It receives
    // false if `InterruptFromOutside` has ended the program.
    if (auto action = std::exchange(completionAction, {}))
        Engine::Guard("ExecutionScope.Complete", [&] { action(!aborted); });
    // A reusable scope must clear the flag, because `Start` refuses to run a scope that has
    // completed.
    if (IsReusable())
        hasCompleted = false;
}

// Calls can be nested. If the level goes from 0 to 1 to 2 and back, the check at level 1 has no
// effect and only the one at level 0 can complete the scope. The scope holds itself, because the
// completion action may release the last other reference to it. If the action throws, the level is
// lowered all the same; otherwise the scope could never complete.
void ExecutionScope::SuspendingCompletionChecking(const Action& atomicAction) {
    auto held = shared_from_this();
    auto resume = [&] {
        --suspensionLevel;
        CheckCompletion();
    };
    ++suspensionLevel;
    try {
        atomicAction();
    } catch (...) {
        resume();
        throw;
    }
    resume();
}

void ExecutionScope::Start(const std::shared_ptr<ExecutionThread>& parentThread) {
    if (hasCompleted) {
        log.Error("Start when hasCompleted! ", ScopeName());
        return;
    }
    // Without the suspension, the scope could complete before all strips and triggers have
    // started. A custom block that has neither completes as soon as the suspension ends.
    SuspendingCompletionChecking([&] {
        triggersShouldBeActive = true;
        // Works on a copy, because the scope of the canvas changes these lists when blocks are
        // added or removed.
        auto strips = scopeTemplate->StartInstructions;
        for (auto& strip : strips)
            if (execution)
                execution->StartExecutionThread(std::make_shared<StripExecutionThread>(strip.get(), shared_from_this(),
                                                                                       nullptr, parentThread, false));
        auto triggers = scopeTemplate->ConditionTriggers;
        for (auto& trigger : triggers)
            StartTriggerThreadForBlock(*trigger);
    });
}

void ExecutionScope::StartTriggerThreadForBlock(InstructionBlock& triggerBlock) {
    if (execution && TriggerExecutionThread::InterpreterOf(triggerBlock))
        execution->StartExecutionThread(std::make_shared<TriggerExecutionThread>(triggerBlock, shared_from_this()));
}

// A failing trigger does not keep the later ones from being checked. If A fails and B is ready, B
// is returned and the error of A is dropped. If several fail and none is ready, the last error is
// rethrown.
std::optional<TriggerStart> ExecutionScope::CheckTriggers() {
    std::exception_ptr error; // rethrown at the end if no trigger is ready
    for (auto& trigger : scopeTemplate->ConditionTriggers)
        try {
            if (auto interpreter = TriggerExecutionThread::InterpreterOf(*trigger))
                if (auto start = interpreter->CheckReadiness(*trigger, *this))
                    return start;
        } catch (...) {
            error = std::current_exception();
        }
    if (error)
        std::rethrow_exception(error);
    return std::nullopt;
}

void ExecutionScope::InterruptFromInside() {
    // `RootExecutionScope` is not ready to stop while this is set, and it would start triggers
    // that are added to the canvas.
    triggersShouldBeActive = false;
    auto threads = activities;
    for (auto& thread : threads)
        thread->Interrupt();
}

void ExecutionScope::InterruptFromOutside() {
    // A scope that has completed has already reported its result, so it must not be marked as
    // aborted afterwards.
    if (hasCompleted)
        return;
    aborted = true;
    InterruptFromInside();
}

void ExecutionScope::EndOtherExecutionsInScope(ExecutionThread& me) {
    triggersShouldBeActive = false;
    auto threads = activities;
    // Spares weak threads, the calling thread and the threads that wait for it, because these go
    // on when it is done.
    for (auto& thread : threads)
        if (!thread->IsWeak && !thread->IsOrWaitsFor(me))
            thread->Interrupt(&me);
}

bool ExecutionScope::InterruptThreadRecursively(ExecutionStripID key, bool warnIfNotRunning) {
    auto found = Find(key);
    if (found != activities.end()) {
        // Holds the thread itself, because the interruption can remove it from the list and make
        // the iterator invalid.
        auto thread = *found;
        thread->InterruptRecursively();
        return true;
    }
    if (warnIfNotRunning)
        log.Warn("ThreadID not found: ", key);
    return false;
}

void ExecutionScope::InterruptThreadsStartedBy(const ExecutionThread& thread) {
    auto threads = activities;
    // Asks in the opposite direction to `EndOtherExecutionsInScope`: this ends the given thread,
    // if it runs in this scope, and the threads that it waits for.
    for (auto& other : threads)
        if (thread.IsOrWaitsFor(*other))
            other->Interrupt();
}

int ExecutionScope::InterruptThreadsAtBlocks(const BlockSet& blocks) {
    std::vector<ExecutionStripID> strips;
    auto threads = activities;
    for (auto& thread : threads) {
        if (!thread->IsAtBlockInBlockSet(blocks))
            continue;
        // Counts each root strip once. If two threads of the same strip are at these blocks, both
        // are interrupted, but the result is 1.
        if (auto strip = thread->RootStripID; !std::ranges::count(strips, strip)) {
            strips.push_back(strip);
            log.Debug("Interrupting ", strip);
            InterruptThreadRecursively(strip, false);
        }
        // Interrupts the thread itself, too, because the strip above may run in another scope, where it was not found.
        // This happens if a trigger inside a custom block has started a lane of that block.
        thread->InterruptRecursively();
    }
    log.Debug("Interrupted ", strips.size(), " threads based on block set.");
    return static_cast<int>(strips.size());
}

void ExecutionScope::StartStripParameterSource(int parameterNr, ExecutionThread& parentThread, const Completion& done) {
    auto index = static_cast<std::size_t>(parameterNr - 1);
    auto strip = containingBlock && index < containingBlock->InnerCount() ? containingBlock->Inner(index) : nullptr;
    if (!strip) {
        // An empty or missing lane counts as done at once, so that the calling block can continue.
        done();
        return;
    }
    // The strip in the lane belongs to the program that contains the custom block. Therefore, it runs in the scope of
    // that program, but with the global variables of the calling thread.
    auto parent = parentThread.shared_from_this();
    // This pointer refers to the global variables but shares ownership of the calling thread, so
    // the thread lives at least as long as the scope that uses them.
    std::shared_ptr<IVariableScope> globals(parent, &parent->Scope().GlobalVariableScope());
    parent->StartLane(
        strip, [done](bool) { done(); },
        std::make_shared<WrappingValueAndEventScope>(parameterScope, std::move(globals)));
    // Interrupts the strip together with the thread that called it.
    done.RegisterInterruptionListener(
        [&parentThread, scope = parameterScope] { scope->ThreadScope()->InterruptThreadsStartedBy(parentThread); });
}

void ExecutionScope::StartEventTriggers(int channelNr) {
    auto listens = [&](InstructionBlock& strip) {
        try {
            // A strip whose channel cannot be evaluated is logged and treated as not listening, so
            // the other strips still get their event.
            return strip.FirstParameter().IntValue(*this) == channelNr;
        } catch (...) {
            log.LogMessage(strip.Name() + " failed", std::current_exception(), Logger::LogLevel::ERROR);
            return false;
        }
    };
    auto strips = scopeTemplate->EventTriggerInstructions;
    for (auto& strip : strips)
        if (listens(*strip) && execution)
            execution->StartExecutionThread(
                std::make_shared<StripExecutionThread>(strip.get(), shared_from_this(), nullptr, nullptr, false));
}

void ExecutionScope::StartEventTriggersThen(int channelNr, const Action& action) {
    // Keeps the scope from completing between the start of the strips and the end of `action`,
    // even if no strip listens to the channel.
    SuspendingCompletionChecking([&] {
        StartEventTriggers(channelNr);
        action();
    });
}

} // namespace Programming
