#pragma once

#include "TimerHelper.h"
#include "Value.h"

#include <functional>
#include <memory>
#include <vector>

namespace Programming {

class ExecutionEnvironment;
class Parameter;

// Variables that the program sets itself, and values that it gets from the app.
enum class VariableKind { Own, FromOutside };

struct VariableName {
    VariableKind Kind = VariableKind::Own;
    int Number = 0;

    friend auto operator<=>(const VariableName&, const VariableName&) = default;
};

class IVariableScope {
public:
    virtual ~IVariableScope() = default;
    virtual void Reset() = 0;
    virtual void SetValue(VariableName name, Value value) = 0;
    virtual Value GetValue(VariableName name) const = 0; // an empty value if the variable was never set
};

// What blocks read while a program runs: the parameters of the custom block around them, variables and the timer.
class IValueReadAccess {
public:
    virtual ~IValueReadAccess() = default;
    virtual int ScopeDepth() const = 0;
    virtual ExecutionEnvironment& Environment() = 0;
    virtual Value EvaluateParameterSource(int parameterNr) = 0; // the first parameter has the number 1
    virtual IVariableScope& LocalVariableScope() = 0;
    virtual IVariableScope& GlobalVariableScope() = 0;
    virtual TimerHelper& Timer() = 0; // one for each `LocalVariableScope`
};

// Computes a value each time it is read, in the scope of the block that reads it.
class IValueProvider {
public:
    IValueProvider() = default;
    IValueProvider(const IValueProvider&) = delete;
    IValueProvider& operator=(const IValueProvider&) = delete;
    virtual ~IValueProvider() = default;

    Value Evaluate(IValueReadAccess& scope) {
        auto value = GetValue(scope);
        if (OnValueRead)
            OnValueRead(value);
        return value;
    }
    virtual void Dispose() {}
    // Returns the providers whose values this provider reads, in the order of the block's parameters.
    virtual std::vector<IValueProvider*> Dependencies() const { return {}; }

    std::function<void(const Value&)> OnValueRead;

protected:
    virtual Value GetValue(IValueReadAccess& scope) = 0;
};

} // namespace Programming
