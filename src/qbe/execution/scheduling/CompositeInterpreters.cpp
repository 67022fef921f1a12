#include "CompositeInterpreters.h"

#include "ExecutionScope.h"
#include "qbe/execution/BlockFamily.h"
#include "qbe/model/BlockEvents.h"
#include "qbe/model/CompositeBlocks.h"
#include "qbe/persistence/canvas/ProjectDeserializer.h"
#include "qbe/persistence/sounds/CustomAudioBank.h"

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.CompositeInstructionBlock");

namespace {

// The content of a custom block.
struct CompositeBody {
    std::shared_ptr<ExecutionScopeTemplate> Strips = std::make_shared<ExecutionScopeTemplate>();
    std::shared_ptr<DataBlock> RootExpression; // computes the value of a user-made reporter
    std::shared_ptr<IAudioBank> AudioBank;

    static CompositeBody Create(const PCompositeBlockDefinition& record) {
        CompositeBody body;
        body.Strips->ScopeName = record.typeName;
        for (auto& first : ProjectDeserializer::CreateSequences(record.canvas))
            body.Strips->AddBlockToScope(*first);
        if (auto& reporters = record.canvas.positionedDataBlocks; !reporters.empty())
            body.RootExpression = ProjectDeserializer::DeserializePDataBlock(reporters.front().PositionedObject);
        body.AudioBank = record.compositeBlockAudioBank;
        return body;
    }
};

// Creates the `CompositeBody` of a custom block when it is first needed, and again after the block was edited. A custom
// block can contain itself. Therefore, the recursion depth is limited, and so is the number of bodies that are created
// inside the outermost custom block.
class Interior {
public:
    static constexpr int BodyLimit = 10'000;

    explicit Interior(const BlockDefinition& definition)
        : record(dynamic_cast<const ICompositeBlockDefinition&>(definition).SerializableBlockDefinition) {}

    // Returns an empty body if one of the limits is reached.
    const CompositeBody& BodyCalledFrom(const IValueReadAccess& parentScope) {
        static const CompositeBody none;
        if (parentScope.ScopeDepth() + 1 >= ExecutionScope::RecursionDepthLimit || (!body && *bodyCount >= BodyLimit)) {
            // Logs this only once, because a trigger would repeat it in every frame.
            if (!std::exchange(wasTooDeep, true))
                log.Info("Recursion depth reached");
            return none;
        }
        if (!body || revision != record->canvasRevision) {
            revision = record->canvasRevision;
            body = none;
            ++*bodyCount;
            MakingBody making(bodyCount);
            body = CompositeBody::Create(*record);
        }
        return *body;
    }

    std::shared_ptr<ExecutionScope> CreateScope(InstructionBlock& block, IValueAndEventScope& parentScope) {
        auto& inside = BodyCalledFrom(parentScope);
        auto scope = std::make_shared<ExecutionScope>(inside.Strips, parentScope.shared_from_this(),
                                                      std::static_pointer_cast<InstructionBlock>(block.Share()),
                                                      record->blockType == BlockType::Trigger, nullptr);
        scope->SetScopeAudioBank(inside.AudioBank);
        return scope;
    }

private:
    // While the body of a custom block is created, this object makes the custom blocks inside it use the same
    // `bodyCount`. Therefore, `BodyLimit` applies to all of them together.
    struct MakingBody {
        std::shared_ptr<int> outer;
        explicit MakingBody(std::shared_ptr<int> count) : outer(std::exchange(countInTheMaking, std::move(count))) {}
        ~MakingBody() { countInTheMaking = std::move(outer); }
    };
    inline static std::shared_ptr<int> countInTheMaking;

    const std::shared_ptr<PCompositeBlockDefinition> record;
    std::optional<CompositeBody> body;
    int revision = 0; // the `canvasRevision` that `body` was made from
    bool wasTooDeep = false;
    const std::shared_ptr<int> bodyCount = countInTheMaking ? countInTheMaking : std::make_shared<int>(0);
};

struct CompositeState {
    Programming::Interior Interior;
    std::weak_ptr<ExecutionScope> Scope; // the scope of the latest run of the block
};

CompositeState& StateOf(InstructionBlock& block) {
    return *std::any_cast<const std::shared_ptr<CompositeState>&>(block.InstructionState());
}

std::any MakeState(const InstructionBlock& block) {
    return std::make_shared<CompositeState>(CompositeState{Interior(*block.Definition()), {}});
}

// Calls `done` when all threads inside a custom block have ended. If the thread that runs the block is interrupted,
// interrupts the threads inside the block.
void WaitFor(const std::shared_ptr<ExecutionScope>& scope, const Completion& done) {
    scope->SetCompletionAction([done, block = Engine::Ref(scope->ContainingBlock())](bool) {
        if (block)
            Engine::Guard("BlockEvents.SignalColorChanged",
                          [&] { BlockEvents::Instance().SignalColorChanged(*block, std::nullopt); });
        done();
    });
    done.RegisterInterruptionListener([scope] { scope->InterruptFromOutside(); });
}

class CompositeInstruction final : public IInstructionInterpreter {
public:
    std::any CreateInstructionState(InstructionBlock& instruction) override { return MakeState(instruction); }

    void Execute(InstructionBlock& instruction, ExecutionThread& thread, Completion completionAction) override {
        auto& state = StateOf(instruction);
        if (auto scope = state.Scope.lock(); scope && scope->IsExecuting()) {
            log.Debug("Can't enter model block: already executing.");
            log.Error("Oh noes - trying to start composite while it's running");
            completionAction();
            return;
        }
        auto scope = state.Interior.CreateScope(instruction, thread.Scope());
        state.Scope = scope;
        WaitFor(scope, completionAction);
        scope->Start(thread.shared_from_this());
    }
};

// Runs a strip that begins with a trigger that the user has made. Such a trigger is a custom block with other triggers
// inside. When one of them fires, this thread starts, and its first step runs the strip of the inner trigger.
struct OuterExecutionThread final : StripExecutionThread {
    std::shared_ptr<ExecutionScope> InnerScope;
    std::shared_ptr<ExecutionThread> InnerThreadToStart;

    using StripExecutionThread::StripExecutionThread;
};

class CompositeTriggerInterpreter final : public ITriggerInterpreter {
public:
    std::any CreateInstructionState(InstructionBlock& instruction) override { return MakeState(instruction); }

    std::optional<TriggerStart> CheckReadiness(InstructionBlock& instruction, IValueAndEventScope& scope) override {
        auto inner = StateOf(instruction).Interior.CreateScope(instruction, scope);
        auto start = inner->CheckTriggers();
        if (!start)
            return std::nullopt;
        auto outer =
            std::make_shared<OuterExecutionThread>(&instruction, scope.shared_from_this(), nullptr, nullptr, false);
        outer->InnerScope = std::move(inner);
        outer->InnerThreadToStart = std::move(start->Thread);
        return TriggerStart{outer, start->IsSelfInterrupting};
    }

    void Execute(InstructionBlock&, ExecutionThread& thread, Completion completionAction) override {
        auto outer = dynamic_cast<OuterExecutionThread*>(&thread);
        if (!outer) {
            completionAction();
            return;
        }
        auto inner = std::exchange(outer->InnerScope, nullptr);
        WaitFor(inner, completionAction);
        inner->Execution()->StartExecutionThread(std::exchange(outer->InnerThreadToStart, nullptr));
    }
};

// The scope in which a user-made reporter computes its value. The parameters of the reporter are evaluated in the scope
// of the caller.
class EvaluationScope final : public IValueReadAccess {
public:
    explicit EvaluationScope(const Operands& newOperands) : operands(newOperands) {}

    int ScopeDepth() const override { return operands.Scope.ScopeDepth() + 1; }
    ExecutionEnvironment& Environment() override { return operands.Scope.Environment(); }
    Value EvaluateParameterSource(int parameterNr) override {
        auto index = static_cast<std::size_t>(parameterNr - 1);
        return index < operands.Count() ? operands.Raw(index) : Value();
    }
    IVariableScope& LocalVariableScope() override { return localVariableScope; }
    IVariableScope& GlobalVariableScope() override { return operands.Scope.GlobalVariableScope(); }
    TimerHelper& Timer() override { return timer; }

private:
    const Operands& operands;
    VariableScope localVariableScope;
    TimerHelper timer;
};

class CompositeReporterValue final : public OperandsValue {
public:
    CompositeReporterValue(const BlockDefinition& definition, ParameterList parameters)
        : OperandsValue(parameters), interior(definition) {}

    void Dispose() override {
        if (expression)
            expression->ParameterValueProvider()->Dispose();
    }

protected:
    Value Compute(const Operands& read) override {
        expression = interior.BodyCalledFrom(read.Scope).RootExpression;
        EvaluationScope scope(read);
        return expression ? expression->ParameterValueProvider()->Evaluate(scope) : Value();
    }

private:
    Interior interior;
    std::shared_ptr<DataBlock> expression;
};

void RunStripParameter(InstructionBlock& block, ExecutionThread& thread, Completion done) {
    auto& definition = dynamic_cast<const StripParameterBlockDefinition&>(*block.Definition());
    thread.Scope().StartStripParameterSource(definition.ParameterNr(), thread, done);
}

const InstructionRow instructions[]{{"StripParameter", RunStripParameter}};

} // namespace

void AddCompositeBlocks() {
    AddBlocks(instructions);
    BlockImplementations::AddInstruction("Composite", [] { return std::make_unique<CompositeInstruction>(); });
    BlockImplementations::AddTrigger("Composite", [] { return std::make_unique<CompositeTriggerInterpreter>(); });
    BlockImplementations::AddValue("CompositeReporter", [](DataBlockDefinition& definition, ParameterList parameters) {
        return std::make_shared<CompositeReporterValue>(definition, parameters);
    });
}

} // namespace Programming
