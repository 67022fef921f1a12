#pragma once

#include "SnapPoint.h"

#include <unordered_map>

namespace Programming {

struct SnapCandidate;

// Which connections and sizes the formulas of snap points see. Made for one operation.
class FormulaEnvironment {
public:
    virtual ~FormulaEnvironment() = default;

    virtual SnapPoint* GetPeerOf(const SnapPoint& point) const = 0;
    virtual float GetValueOf(const SnapPoint& point, SnapPointDimensionComponent component) = 0;
    SnapPointDimension Evaluate(const SnapPoint& point) { return point.DimensionFormula.Evaluate(point, *this); }
};

// The blocks as they are, with the sizes stored in their points. A size that was never computed is, and is stored.
class NormalFormulaEnvironment : public FormulaEnvironment {
public:
    SnapPoint* GetPeerOf(const SnapPoint& point) const override { return point.ConnectedTo(); }
    float GetValueOf(const SnapPoint& point, SnapPointDimensionComponent component) override;
};

// The blocks as they would be after a snap. Computes each size once and changes nothing.
class HypotheticalFormulaEnvironment final : public FormulaEnvironment {
public:
    // Fails for a candidate that holds a point twice.
    explicit HypotheticalFormulaEnvironment(const SnapCandidate& candidate);

    SnapPoint* GetPeerOf(const SnapPoint& point) const override;
    float GetValueOf(const SnapPoint& point, SnapPointDimensionComponent component) override;

private:
    std::unordered_map<const SnapPoint*, SnapPoint*> snapHypothesis;
    std::unordered_map<const SnapPoint*, SnapPointDimension> computed;
};

// Each block by itself, as if nothing were connected. What it computes is not stored.
class LocalFormulaEnvironment final : public FormulaEnvironment {
public:
    SnapPoint* GetPeerOf(const SnapPoint&) const override { return nullptr; }
    float GetValueOf(const SnapPoint& point, SnapPointDimensionComponent component) override {
        return (point.CurrentDimensions.Valid ? point.CurrentDimensions : Evaluate(point)).Component(component);
    }
};

} // namespace Programming
