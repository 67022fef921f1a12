#pragma once

#include "qbe/values/ValueProvider.h"

#include <map>

namespace Programming {

class VariableScope final : public IVariableScope {
public:
    void Reset() override { variableValues.clear(); }
    void SetValue(VariableName name, Value value) override { variableValues[name] = std::move(value); }
    Value GetValue(VariableName name) const override {
        auto found = variableValues.find(name);
        return found == variableValues.end() ? Value() : found->second;
    }

private:
    std::map<VariableName, Value> variableValues;
};

} // namespace Programming
