#pragma once

#include "Value.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

namespace Programming {

class ExecutionEnvironment;
class Parameter;

class IVariableScope {
public:
    virtual ~IVariableScope() = default;
    virtual void Reset() = 0;
    virtual void SetValue(const std::string& name, Value value) = 0;
    virtual Value GetValue(const std::string& name) const = 0;
};

// What blocks read while a program runs: the parameters of the user-made block around them, and variables.
class IValueReadAccess {
public:
    virtual ~IValueReadAccess() = default;
    virtual int ScopeDepth() const = 0;
    virtual ExecutionEnvironment& Environment() = 0;
    virtual Value EvaluateParameterSource(int parameterNr) = 0; // from 1 up
    virtual IVariableScope& LocalVariableScope() = 0;
    virtual IVariableScope& GlobalVariableScope() = 0;
};

// Computes a value each time it is read, in the scope of whoever reads it.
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
    // The providers that this one reads, in order.
    virtual std::vector<IValueProvider*> Dependencies() const { return {}; }

    std::function<void(const Value&)> OnValueRead;

protected:
    virtual Value GetValue(IValueReadAccess& scope) = 0;
};

} // namespace Programming
