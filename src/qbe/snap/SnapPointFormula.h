#pragma once

#include <memory>

namespace Programming {

class FormulaEnvironment;
class SnapPoint;

enum class SnapPointDimensionComponent { Side1, Side2, Depth };

// How much room a snap point needs: along the edge that it lies on, to both sides of it, and across. In layout units.
struct SnapPointDimension {
    bool Valid = false; // false until it was computed
    float Side1 = 0, Side2 = 0, Depth = 0;

    SnapPointDimension() = default;
    SnapPointDimension(float side1, float side2, float depth) : Valid(true), Side1(side1), Side2(side2), Depth(depth) {}

    float Total() const { return Side1 + Side2; }
    float Component(SnapPointDimensionComponent component) const;

    friend bool operator==(const SnapPointDimension&, const SnapPointDimension&) = default;
};

// One component of that size, as it follows from the connected peer and from other snap points of the same block:
//
//     Max(77, Peer(Side1)) + 20
//
// A copy shares its parts. Formulas must not lead back to the point that they belong to.
class SnapPointFormula {
public:
    SnapPointFormula(float number);

    static SnapPointFormula Peer(SnapPointDimensionComponent component);
    static SnapPointFormula Of(const SnapPoint& other, SnapPointDimensionComponent component);
    static SnapPointFormula Max(SnapPointFormula a, SnapPointFormula b);
    static SnapPointFormula WeightedAverage(SnapPointFormula a, SnapPointFormula b, float anchor);
    // The larger one, or a threshold more when both are close but not equal.
    static SnapPointFormula MaxWithGapMinimum(SnapPointFormula a, SnapPointFormula b, float threshold);
    friend SnapPointFormula operator+(SnapPointFormula a, SnapPointFormula b);

    float Evaluate(const SnapPoint& point, FormulaEnvironment& environment) const;
    bool DependsOnPeer() const;
    bool DependsOnFellowSnapPoint(const SnapPoint& fellow) const;

private:
    struct Term;
    explicit SnapPointFormula(std::shared_ptr<const Term> newTerm) : term(std::move(newTerm)) {}

    std::shared_ptr<const Term> term;
};

struct SnapPointDimensionFormula {
    SnapPointFormula Side1, Side2, Depth;

    const SnapPointFormula& Component(SnapPointDimensionComponent component) const;
    SnapPointDimension Evaluate(const SnapPoint& point, FormulaEnvironment& environment) const;
    bool DependsOnPeer() const;
    bool DependsOnFellowSnapPoint(const SnapPoint& fellow) const;
};

} // namespace Programming
