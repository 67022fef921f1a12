/*
 * Works out what the numbers in a block mean when that depends on the neighbouring blocks, and
 * translates between rules and their names. Two constant tables hold the rules, one for parameters
 * and one for outputs. `FromFlavourName` finds an entry by the name after the "@" and keeps a
 * pointer to it, through which the phase functions run later. The rules keep no state: a result
 * follows from the flavours passed in, where nullopt means unknown and is not the same as `Plain`.
 */
#include "ValueFlavourRules.h"

#include <algorithm>
#include <stdexcept>

namespace Programming {

namespace {

using Flavours = std::span<const MaybeFlavour>;

// A parameter beyond the end counts as unknown, so rules that use this need no size check of their
// own.
MaybeFlavour At(Flavours flavours, std::size_t index) {
    return index < flavours.size() ? flavours[index] : std::nullopt;
}

MaybeFlavour FirstKnown(MaybeFlavour first, MaybeFlavour second) {
    return first ? first : second;
}

MaybeFlavour Unknown(MaybeFlavour) {
    return std::nullopt;
}

// Returns the flavour of one factor of a multiplication. If the other factor is a plain number, it is the flavour of
// the product (`output`). For example, only a speed times a number is a speed.
MaybeFlavour Factor(MaybeFlavour otherFactor, MaybeFlavour output, MaybeFlavour ifOtherIsUnknown) {
    if (!output)
        return std::nullopt;
    // The two callers differ here. If the output is Speed and both sockets are empty, the left
    // factor becomes Speed and the right one `Plain`, so the product is still a speed.
    if (!otherFactor)
        return ifOtherIsUnknown;
    return otherFactor == ValueFlavour::Plain ? output : std::nullopt;
}

// If all `flavours` are equal, returns this flavour, otherwise `Plain`. Unknown flavours are ignored.
MaybeFlavour CommonFlavour(Flavours flavours) {
    // Stays nullopt if no flavour is known. Speed, unknown, Speed gives Speed, but Speed, Time
    // gives `Plain`.
    MaybeFlavour common;
    for (auto flavour : flavours)
        if (flavour && common && flavour != common)
            return ValueFlavour::Plain;
        else if (flavour)
            common = flavour;
    return common;
}

constexpr DynamicParameterFlavourRule ParameterRules[]{
    {"comparisonInput", Unknown, [](Flavours p, MaybeFlavour) { return FirstKnown(At(p, 0), At(p, 1)); }},
    {"additiveInput", [](MaybeFlavour output) { return output; },
     [](Flavours p, MaybeFlavour output) { return FirstKnown(output, FirstKnown(At(p, 0), At(p, 1))); }},
    {"multiplicationInputRight", Unknown,
     [](Flavours p, MaybeFlavour output) { return Factor(At(p, 0), output, ValueFlavour::Plain); }},
    {"multiplicationInputLeft", Unknown,
     [](Flavours p, MaybeFlavour output) { return Factor(At(p, 1), output, output); }},
    {"dividendInput", Unknown,
     [](Flavours p, MaybeFlavour output) -> MaybeFlavour {
         if (p.size() < 2)
             return std::nullopt;
         // Dividing two values of the same flavour gives a plain number, so the dividend takes the
         // flavour of the divisor, which may be unknown.
         if (output == ValueFlavour::Plain)
             return p[1];
         return p[1] == ValueFlavour::Plain ? output : std::nullopt;
     }},
    {"divisorInput", Unknown,
     [](Flavours p, MaybeFlavour output) -> MaybeFlavour {
         auto dividend = At(p, 0);
         if (!output)
             return std::nullopt;
         if (output == ValueFlavour::Plain)
             return dividend;
         // A speed divided by a plain number is a speed. If the output is Speed and the dividend
         // is Time, no divisor flavour fits.
         return !dividend || dividend == output ? MaybeFlavour(ValueFlavour::Plain) : std::nullopt;
     }},
    // The first parameter is a condition that chooses between the second and the third.
    {"choiceInput", [](MaybeFlavour output) { return output; },
     [](Flavours p, MaybeFlavour output) { return FirstKnown(output, FirstKnown(At(p, 1), At(p, 2))); }},
};

constexpr DynamicOutputFlavourRule OutputRules[]{
    {"additiveOutput", CommonFlavour},
    {"multiplicationOutput",
     [](Flavours p) {
         // Unknown factors count as plain numbers, so the result is never nullopt. Plain times
         // Speed gives Speed, while a second factor that is not plain makes the product `Plain`.
         MaybeFlavour product = ValueFlavour::Plain;
         for (auto flavour : p) {
             if (!flavour || flavour == ValueFlavour::Plain)
                 continue;
             if (product != ValueFlavour::Plain)
                 return MaybeFlavour(ValueFlavour::Plain);
             product = flavour;
         }
         return product;
     }},
    {"quotientOutput",
     [](Flavours p) -> MaybeFlavour {
         if (p.size() < 2)
             return std::nullopt;
         if (!p[1] || p[1] == ValueFlavour::Plain)
             return p[0];
         // Speed divided by Speed is a plain number. Speed divided by Time has no known flavour.
         return p[0] == p[1] ? MaybeFlavour(ValueFlavour::Plain) : std::nullopt;
     }},
    {"choiceOutput", [](Flavours p) { return CommonFlavour(p.subspan(std::min<std::size_t>(p.size(), 1))); }},
};

template <class Dynamic>
std::span<const Dynamic> AllRules() {
    if constexpr (std::same_as<Dynamic, DynamicParameterFlavourRule>)
        return ParameterRules;
    else
        return OutputRules;
}

} // namespace

template <class Dynamic>
FlavourRule<Dynamic> FlavourRule<Dynamic>::FromFlavourName(std::string_view name) {
    FlavourRule rule;
    if (!name.starts_with('@')) {
        if (!name.empty())
            rule.constant = ValueFlavour::FromString(name);
        return rule;
    }
    auto rules = AllRules<Dynamic>();
    auto found = std::ranges::find(rules, name.substr(1), &Dynamic::RuleName);
    if (found == rules.end())
        throw std::logic_error("Unknown flavour rule name: " + std::string(name));
    // The pointer stays valid because it refers to an element of a constant table with static
    // lifetime, not to the local span.
    rule.dynamic = &*found;
    return rule;
}

template <class Dynamic>
std::string FlavourRule<Dynamic>::ToFlavourName() const {
    if (dynamic)
        return "@" + std::string(dynamic->RuleName);
    return constant == ValueFlavour::Plain ? "" : ToText(constant);
}

// The member functions are defined in this source file, so both instantiations must be made here
// for other source files to link.
template class FlavourRule<DynamicParameterFlavourRule>;
template class FlavourRule<DynamicOutputFlavourRule>;

} // namespace Programming
