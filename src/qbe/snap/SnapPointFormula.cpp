/*
 * Computes the sizes of snap points from formulas stored as trees of terms. The factory functions
 * build new terms that share the trees they are given, and `Evaluate` walks down to constants or
 * values read from the environment and combines them on the way up. A dimension formula holds
 * three such trees. The `DependsOn` methods search the trees without computing any size.
 */
#include "SnapPointFormula.h"

#include "DimensionConsts.h"
#include "FormulaEnvironment.h"

#include <algorithm>

namespace Programming {

namespace {

template <class Record>
auto& Part(Record& record, SnapPointDimensionComponent component) {
    switch (component) {
    case SnapPointDimensionComponent::Side1:
        return record.Side1;
    case SnapPointDimensionComponent::Side2:
        return record.Side2;
    default:
        return record.Depth;
    }
}

} // namespace

float SnapPointDimension::Component(SnapPointDimensionComponent component) const {
    return Part(*this, component);
}

struct SnapPointFormula::Term {
    enum Kind { Constant, Peer, OtherSnapPoint, Sum, Max, WeightedAverage, MaxWithGapMinimum };

    // The factories below fill these fields by position, so their order must match those calls.
    Kind kind;
    float number = 0; // the constant, the anchor or the threshold, depending on `kind`
    SnapPointDimensionComponent component{};
    const SnapPoint* other = nullptr;
    std::shared_ptr<const Term> a = nullptr, b = nullptr;

    float Evaluate(const SnapPoint& point, FormulaEnvironment& environment) const {
        // The leaf kinds return before the operands are used, because `a` and `b` are null for
        // them.
        if (kind == Constant)
            return number;
        if (kind == OtherSnapPoint)
            return environment.GetValueOf(*other, component);
        if (kind == Peer) {
            auto peer = environment.GetPeerOf(point);
            // A missing peer counts as 0, so the maximum of a constant 40 and a peer term is 40
            // while there is no peer.
            return peer ? environment.GetValueOf(*peer, component) : 0;
        }
        float first = a->Evaluate(point, environment), second = b->Evaluate(point, environment);
        switch (kind) {
        case Sum:
            return first + second;
        case Max:
            return std::max(first, second);
        case WeightedAverage:
            // Anchor 0 gives the first value and anchor 1 the second. With 10, 20 and an anchor of
            // 0.25, the result is 5 + 7.5 = 12.5.
            return second * number + first * (1 - number);
        default:
            // The qualifier is needed, because the enumerator of the same name hides the function
            // in this scope.
            return Programming::MaxWithGapMinimum(first, second, number);
        }
    }

    template <class Holds>
    bool Any(const Holds& holds) const {
        // Testing `a` alone is enough, as terms are built with both operands or with neither.
        return holds(*this) || (a && (a->Any(holds) || b->Any(holds)));
    }
};

SnapPointFormula::SnapPointFormula(float number) : term(std::make_shared<Term>(Term{Term::Constant, number})) {}

SnapPointFormula SnapPointFormula::Peer(SnapPointDimensionComponent component) {
    return SnapPointFormula(std::make_shared<Term>(Term{Term::Peer, 0, component}));
}

SnapPointFormula SnapPointFormula::Of(const SnapPoint& other, SnapPointDimensionComponent component) {
    // Only the address is stored, so the other point must still exist whenever the formula is
    // evaluated.
    return SnapPointFormula(std::make_shared<Term>(Term{Term::OtherSnapPoint, 0, component, &other}));
}

SnapPointFormula SnapPointFormula::Max(SnapPointFormula a, SnapPointFormula b) {
    return SnapPointFormula(std::make_shared<Term>(Term{Term::Max, 0, {}, nullptr, a.term, b.term}));
}

SnapPointFormula SnapPointFormula::WeightedAverage(SnapPointFormula a, SnapPointFormula b, float anchor) {
    return SnapPointFormula(std::make_shared<Term>(Term{Term::WeightedAverage, anchor, {}, nullptr, a.term, b.term}));
}

SnapPointFormula SnapPointFormula::MaxWithGapMinimum(SnapPointFormula a, SnapPointFormula b, float threshold) {
    return SnapPointFormula(
        std::make_shared<Term>(Term{Term::MaxWithGapMinimum, threshold, {}, nullptr, a.term, b.term}));
}

SnapPointFormula operator+(SnapPointFormula a, SnapPointFormula b) {
    using Term = SnapPointFormula::Term;
    return SnapPointFormula(std::make_shared<Term>(Term{Term::Sum, 0, {}, nullptr, a.term, b.term}));
}

float SnapPointFormula::Evaluate(const SnapPoint& point, FormulaEnvironment& environment) const {
    return term->Evaluate(point, environment);
}

bool SnapPointFormula::DependsOnPeer() const {
    // Looks at the structure and not at the values: a peer term counts even where its weight is 0.
    return term->Any([](const Term& part) { return part.kind == Term::Peer; });
}

bool SnapPointFormula::DependsOnFellowSnapPoint(const SnapPoint& fellow) const {
    // `other` is null for the remaining kinds, so a match needs a term that reads exactly this
    // point.
    return term->Any([&](const Term& part) { return part.other == &fellow; });
}

const SnapPointFormula& SnapPointDimensionFormula::Component(SnapPointDimensionComponent component) const {
    return Part(*this, component);
}

SnapPointDimension SnapPointDimensionFormula::Evaluate(const SnapPoint& point, FormulaEnvironment& environment) const {
    float side1 = Side1.Evaluate(point, environment), side2 = Side2.Evaluate(point, environment);
    return {side1, side2, Depth.Evaluate(point, environment)};
}

bool SnapPointDimensionFormula::DependsOnPeer() const {
    return Side1.DependsOnPeer() || Side2.DependsOnPeer() || Depth.DependsOnPeer();
}

bool SnapPointDimensionFormula::DependsOnFellowSnapPoint(const SnapPoint& fellow) const {
    return Side1.DependsOnFellowSnapPoint(fellow) || Side2.DependsOnFellowSnapPoint(fellow) ||
           Depth.DependsOnFellowSnapPoint(fellow);
}

} // namespace Programming
