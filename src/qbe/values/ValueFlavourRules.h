#pragma once

#include "ValueFlavour.h"

#include <optional>
#include <span>
#include <string>

namespace Programming {

// A flavour, or nullopt if the flavour is not known.
using MaybeFlavour = std::optional<ValueFlavour>;

// Rules for blocks whose flavours depend on the blocks around them, such as operators. They are applied in this order:
// 1. `Phase1` returns the flavour of a parameter, if `output` is enough to determine it. `output` is the flavour of the
// parameter that the block itself is plugged into.
// 2. `Phase2` returns the flavour of a reporter's value. `parameters` are the flavours of the reporters that are
// plugged into the block.
// 3. `Phase3` returns the flavour of a parameter if `Phase1` has returned nullopt. It also depends on `parameters`.
struct DynamicParameterFlavourRule {
    std::string_view RuleName;
    MaybeFlavour (*Phase1)(MaybeFlavour output);
    MaybeFlavour (*Phase3)(std::span<const MaybeFlavour> parameters, MaybeFlavour output);
};
struct DynamicOutputFlavourRule {
    std::string_view RuleName;
    MaybeFlavour (*Phase2)(std::span<const MaybeFlavour> parameters);
};

// Either a constant flavour or a dynamic rule. Block definitions refer to it by a name: "Speed" is a constant,
// "@additiveInput" is a rule, and an empty name means `Plain`.
template <class Dynamic>
class FlavourRule {
public:
    FlavourRule() = default;
    FlavourRule(ValueFlavour newConstant) : constant(newConstant) {}
    FlavourRule(ValueFlavourType newConstant) : constant(newConstant) {}
    // Throws if the name begins with "@" and is unknown.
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
