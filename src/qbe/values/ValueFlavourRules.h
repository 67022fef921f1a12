#pragma once

#include "ValueFlavour.h"

#include <optional>
#include <span>
#include <string>

namespace Programming {

// None where the meaning is not known.
using MaybeFlavour = std::optional<ValueFlavour>;

// A rule that lets a block take over the flavour of its surroundings. It sees what is plugged into each parameter of
// the block, and what the place is for that the block itself is plugged into.
struct DynamicParameterFlavourRule {
    std::string_view RuleName;
    MaybeFlavour (*Phase1)(MaybeFlavour output);
    MaybeFlavour (*Phase3)(std::span<const MaybeFlavour> parameters, MaybeFlavour output);
};
struct DynamicOutputFlavourRule {
    std::string_view RuleName;
    MaybeFlavour (*Phase2)(std::span<const MaybeFlavour> parameters);
};

// Always the same flavour, or one of the dynamic rules. Definitions name it: nothing or "Plain", "Speed",
// "@additiveInput".
template <class Dynamic>
class FlavourRule {
public:
    FlavourRule() = default;
    FlavourRule(ValueFlavour newConstant) : constant(newConstant) {}
    FlavourRule(ValueFlavourType newConstant) : constant(newConstant) {}
    // Fails for an unknown "@" name.
    static FlavourRule FromFlavourName(std::string_view name);
    std::string ToFlavourName() const; // empty for `Plain`

    const Dynamic* Rule() const { return dynamic; }
    ValueFlavour Constant() const { return constant; }

private:
    ValueFlavour constant;
    const Dynamic* dynamic = nullptr;
};

class ParameterValueFlavourRule : public FlavourRule<DynamicParameterFlavourRule> {
public:
    using FlavourRule::FlavourRule;
    ParameterValueFlavourRule(FlavourRule rule) : FlavourRule(rule) {}

    MaybeFlavour Phase1ParameterFlavour(MaybeFlavour output) const {
        return Rule() ? Rule()->Phase1(output) : Constant();
    }
    MaybeFlavour Phase3ParameterFlavour(std::span<const MaybeFlavour> parameters, MaybeFlavour output) const {
        return Rule() ? Rule()->Phase3(parameters, output) : Constant();
    }
};

class OutputValueFlavourRule : public FlavourRule<DynamicOutputFlavourRule> {
public:
    using FlavourRule::FlavourRule;
    OutputValueFlavourRule(FlavourRule rule) : FlavourRule(rule) {}

    MaybeFlavour Phase2OutputFlavour(std::span<const MaybeFlavour> parameters) const {
        return Rule() ? Rule()->Phase2(parameters) : Constant();
    }
};

} // namespace Programming
