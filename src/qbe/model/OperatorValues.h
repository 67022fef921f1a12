#pragma once

#include "Parameter.h"

#include <span>

// What the implementations of reporters derive from.
namespace Programming {

// What a reporter reads: its own parameters, each only when it is asked for.
class Operands {
public:
    Operands(const std::vector<Engine::Ref<Parameter>>& newParameters, IValueReadAccess& scope)
        : Scope(scope), parameters(newParameters) {}

    IValueReadAccess& Scope; // of whoever reads the reporter

    std::size_t Count() const { return parameters.size(); }
    Value Raw(std::size_t index) const { return parameters.at(index)->RawValue(Scope); }
    float Number(std::size_t index) const { return parameters.at(index)->NumberValue(Scope); }
    int Int(std::size_t index) const { return parameters.at(index)->IntValue(Scope); }
    bool Boolean(std::size_t index) const { return parameters.at(index)->BooleanValue(Scope); }

private:
    const std::vector<Engine::Ref<Parameter>>& parameters;
};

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
    Value GetValue(IValueReadAccess& scope) final { return Compute(Operands(operands, scope)); }
    virtual Value Compute(const Operands& read) = 0;

private:
    std::vector<Engine::Ref<Parameter>> operands;
};

// A function of two numbers, or of whatever it reads.
class OperatorValue final : public OperandsValue {
public:
    using Function = std::variant<Value (*)(float, float), Value (*)(const Operands&)>;

    OperatorValue(std::span<const std::unique_ptr<Parameter>> parameters, Function newOperatorFunction)
        : OperandsValue(parameters), operatorFunction(newOperatorFunction) {}

protected:
    Value Compute(const Operands& read) override {
        if (auto function = std::get_if<1>(&operatorFunction))
            return (*function)(read);
        float first = read.Number(0), second = read.Number(1);
        return std::get<0>(operatorFunction)(first, second);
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
