#pragma once

#include "qbe/values/ValueProvider.h"

#include <stdexcept>

namespace Programming {

// A scope to read values without a running program. `sources` are the inputs of the custom block that is being
// evaluated.
struct ReadAccess : IValueReadAccess {
    std::vector<Value> sources;

    int ScopeDepth() const override { return 0; }
    ExecutionEnvironment& Environment() override { throw std::logic_error("no environment"); }
    Value EvaluateParameterSource(int parameterNr) override {
        auto index = static_cast<std::size_t>(parameterNr - 1);
        return index < sources.size() ? sources[index] : Value();
    }
    IVariableScope& LocalVariableScope() override { throw std::logic_error("no variables"); }
    IVariableScope& GlobalVariableScope() override { throw std::logic_error("no variables"); }
    TimerHelper& Timer() override { throw std::logic_error("no timer"); }
};

} // namespace Programming
