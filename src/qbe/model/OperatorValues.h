#pragma once

#include "Parameter.h"

#include <span>

// What the implementations of reporters derive from. They read their operands each time, in order and in the scope of
// whoever reads them.
namespace Programming {

// Over the parameters of its own block.
class OperandsValue : public IValueProvider {
public:
    explicit OperandsValue(std::span<const std::unique_ptr<Parameter>> parameters) {
        for (auto& parameter : parameters)
            operands.emplace_back(*parameter);
    }

    std::vector<IValueProvider*> Dependencies() const override {
        std::vector<IValueProvider*> providers;
        for (auto& operand : operands)
            if (operand)
                providers.push_back(operand->ActiveValue().get());
        return providers;
    }

protected:
    Parameter& Operand(std::size_t index) const { return *operands.at(index); }

private:
    std::vector<Engine::Ref<Parameter>> operands;
};

// A function of two numbers.
class OperatorValue final : public OperandsValue {
public:
    using Function = Value (*)(float, float);

    OperatorValue(std::span<const std::unique_ptr<Parameter>> parameters, Function newOperatorFunction)
        : OperandsValue(parameters.first(2)), operatorFunction(newOperatorFunction) {}

protected:
    Value GetValue(IValueReadAccess& scope) override {
        float first = Operand(0).NumberValue(scope), second = Operand(1).NumberValue(scope);
        return operatorFunction(first, second);
    }

private:
    const Function operatorFunction;
};

// On the canvas of a user-made block: what its user gives for a parameter, counted from 1.
class ParameterValue final : public IValueProvider {
public:
    explicit ParameterValue(int newParameterNr) : parameterNr(newParameterNr) {}

protected:
    Value GetValue(IValueReadAccess& scope) override { return scope.EvaluateParameterSource(parameterNr); }

private:
    const int parameterNr;
};

} // namespace Programming
