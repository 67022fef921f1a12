#pragma once

#include "qbe/values/ValueProvider.h"

#include <map>

namespace Programming {

class VariableScope final : public IVariableScope {
public:
    void Reset() override { variableValues.clear(); }
    void SetValue(VariableName name, Value value) override {
        // Ignores new variables if there are this many. Otherwise, a program that counts up the number of a variable
        // would fill the memory.
        constexpr std::size_t mostVariables = 100'000;
        if (variableValues.size() < mostVariables || variableValues.contains(name))
            variableValues[name] = std::move(value);
    }
    Value GetValue(VariableName name) const override {
        auto found = variableValues.find(name);
        return found == variableValues.end() ? Value() : found->second;
    }

private:
    std::map<VariableName, Value> variableValues;
};

} // namespace Programming
