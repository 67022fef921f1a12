#pragma once

#include "SnapPoint.h"

#include <unordered_map>

namespace Programming {

struct SnapCandidate;

// Provides the connections and sizes that the formulas of snap points use. Create a new environment for each operation,
// because an environment can remember sizes that are outdated later.
class FormulaEnvironment {
public:
    virtual ~FormulaEnvironment() = default;

    virtual SnapPoint* GetPeerOf(const SnapPoint& point) const = 0;
    virtual float GetValueOf(const SnapPoint& point, SnapPointDimensionComponent component) = 0;
    SnapPointDimension Evaluate(const SnapPoint& point) { return point.DimensionFormula.Evaluate(point, *this); }
};

// Uses the current connections, and the sizes that are stored in the points. Missing sizes are calculated and stored.
class NormalFormulaEnvironment : public FormulaEnvironment {
public:
    SnapPoint* GetPeerOf(const SnapPoint& point) const override { return point.ConnectedTo(); }
    float GetValueOf(const SnapPoint& point, SnapPointDimensionComponent component) override;
};

// Uses the connections as they would be after a snap. Calculates each size only once, and does not change the blocks.
class HypotheticalFormulaEnvironment final : public FormulaEnvironment {
public:
    // Throws if the candidate contains a point twice.
    explicit HypotheticalFormulaEnvironment(const SnapCandidate& candidate);

    SnapPoint* GetPeerOf(const SnapPoint& point) const override;
    float GetValueOf(const SnapPoint& point, SnapPointDimensionComponent component) override;

private:
    std::unordered_map<const SnapPoint*, SnapPoint*> snapHypothesis;
    std::unordered_map<const SnapPoint*, SnapPointDimension> computed;
};

// Uses the sizes that are stored in the points. Calculates missing sizes as if no blocks were connected, and does not
// store them.
class LocalFormulaEnvironment final : public FormulaEnvironment {
public:
    SnapPoint* GetPeerOf(const SnapPoint&) const override { return nullptr; }
    float GetValueOf(const SnapPoint& point, SnapPointDimensionComponent component) override {
        return (point.CurrentDimensions.Valid ? point.CurrentDimensions : Evaluate(point)).Component(component);
    }
};

} // namespace Programming
