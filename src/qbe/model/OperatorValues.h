#pragma once

#include "Block.h"

namespace Programming {

// The parameters of a block. Each one is evaluated when it is read.
class Operands {
public:
    Operands(ParameterList newParameters, IValueReadAccess& scope) : Scope(scope), parameters(newParameters) {}

    IValueReadAccess& Scope; // access to variables, the timer and the parameters of a custom block

    std::size_t Count() const { return parameters.size(); }
    Value Raw(std::size_t index) const { return At(index).RawValue(Scope); }
    float Number(std::size_t index) const { return At(index).NumberValue(Scope); }
    int Int(std::size_t index) const { return At(index).IntValue(Scope); }
    bool Boolean(std::size_t index) const { return At(index).BooleanValue(Scope); }

private:
    const Parameter& At(std::size_t index) const {
        if (index >= Count())
            throw std::out_of_range("The block has no input " + std::to_string(index));
        return *parameters[index];
    }

    const ParameterList parameters;
};

// Base class for values that are computed from the parameters of a block.
class OperandsValue : public IValueProvider {
public:
    explicit OperandsValue(ParameterList parameters)
        : block(parameters.empty() ? nullptr : &parameters.front()->Block) {}

    std::vector<IValueProvider*> Dependencies() const override {
        std::vector<IValueProvider*> providers;
        for (auto& parameter : Parameters())
            providers.push_back(parameter->ActiveValue().get());
        return providers;
    }

protected:
    Value GetValue(IValueReadAccess& scope) final { return Compute(Operands(Parameters(), scope)); }
    virtual Value Compute(const Operands& read) = 0;

private:
    ParameterList Parameters() const { return block ? ParameterList(block->Parameters()) : ParameterList(); }

    const Engine::Ref<Block> block; // null if the block has no parameters
};

// The value that an operator returns, such as a sum. The function of the operator either takes two numbers or reads the
// parameters itself.
class OperatorValue final : public OperandsValue {
public:
    using Function = std::variant<Value (*)(float, float), Value (*)(const Operands&)>;

    OperatorValue(ParameterList parameters, Function newOperatorFunction)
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

// Used inside a custom block. Reads the value that the block was given for a parameter; `parameterNr` counts from 1.
class ParameterValue final : public IValueProvider {
public:
    explicit ParameterValue(int newParameterNr) : parameterNr(newParameterNr) {}

protected:
    Value GetValue(IValueReadAccess& scope) override {
        Reading reading;
        if (keptIn == Reading::Outermost)
            return kept;
        auto value = scope.EvaluateParameterSource(parameterNr);
        if (Reading::Count > Reading::Most) {
            kept = value;
            keptIn = Reading::Outermost;
        }
        return value;
    }

private:
    // A parameter is computed again each time it is read. If custom blocks call each other, and each call reads the
    // parameter of its caller twice, the number of readings doubles from call to call, and the app would hang.
    // Therefore, after `Most` readings, parameters keep their values until the outermost reading ends.
    struct Reading {
        static constexpr int Most = 1000;
        inline static std::int64_t Outermost = 0; // the number of the outermost reading
        inline static int Depth = 0, Count = 0;

        Reading() {
            if (Depth++ == 0) {
                ++Outermost;
                Count = 0;
            }
            ++Count;
        }
        ~Reading() { --Depth; }
    };

    const int parameterNr;
    Value kept;
    std::int64_t keptIn = 0;
};

} // namespace Programming
