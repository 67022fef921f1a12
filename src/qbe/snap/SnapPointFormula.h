#pragma once

#include <memory>

namespace Programming {

class FormulaEnvironment;
class SnapPoint;

enum class SnapPointDimensionComponent { Side1, Side2, Depth };

// The space that a snap point needs, in canvas units. `Side1` and `Side2` extend to both sides of the point, along the
// edge of the block. `Depth` extends at right angles to the edge.
struct SnapPointDimension {
    bool Valid = false;
    float Side1 = 0, Side2 = 0, Depth = 0;

    SnapPointDimension() = default;
    SnapPointDimension(float side1, float side2, float depth) : Valid(true), Side1(side1), Side2(side2), Depth(depth) {}

    float Total() const { return Side1 + Side2; }
    float Component(SnapPointDimensionComponent component) const;

    friend bool operator==(const SnapPointDimension&, const SnapPointDimension&) = default;
};

// A formula for one component of `SnapPointDimension`. It can depend on the peer (the connected point) and on other
// points of the same block:
//
//     Max(77, Peer(Side1)) + 20
//
// Copying is cheap. A formula must not depend on its own point, not even through other points.
class SnapPointFormula {
public:
    SnapPointFormula(float number);

    static SnapPointFormula Peer(SnapPointDimensionComponent component);
    static SnapPointFormula Of(const SnapPoint& other, SnapPointDimensionComponent component);
    static SnapPointFormula Max(SnapPointFormula a, SnapPointFormula b);
    static SnapPointFormula WeightedAverage(SnapPointFormula a, SnapPointFormula b, float anchor);
    // The larger value. If the values differ by less than `threshold`, but are not equal, `threshold` is added. So the
    // ends of two lanes are either aligned or clearly apart.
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
