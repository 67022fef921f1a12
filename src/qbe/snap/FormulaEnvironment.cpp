/*
 * Answers the questions of size formulas about peers and sizes, for the blocks as they are or as
 * they would be after a snap. Evaluating one point can ask for the size of another, so sizes are
 * calculated recursively on demand and then remembered.
 */
#include "FormulaEnvironment.h"

#include "SnapCandidate.h"

#include <stdexcept>

namespace Programming {

float NormalFormulaEnvironment::GetValueOf(const SnapPoint& point, SnapPointDimensionComponent component) {
    if (!point.CurrentDimensions.Valid)
        point.CurrentDimensions = Evaluate(point);
    return point.CurrentDimensions.Component(component);
}

HypotheticalFormulaEnvironment::HypotheticalFormulaEnvironment(const SnapCandidate& candidate) {
    auto add = [&](const SnapCandidate::SnapPair& pair) {
        auto &dragged = *pair.Dragged, &placed = *pair.Placed;
        if (!snapHypothesis.emplace(&dragged, &placed).second || !snapHypothesis.emplace(&placed, &dragged).second)
            throw std::logic_error("A snap point is in two pairs: " + ToText(candidate));
    };
    add(candidate.MainPair);
    for (auto& pair : candidate.ExtraPairs)
        add(pair);
}

SnapPoint* HypotheticalFormulaEnvironment::GetPeerOf(const SnapPoint& point) const {
    auto found = snapHypothesis.find(&point);
    return found == snapHypothesis.end() ? point.ConnectedTo() : found->second;
}

float HypotheticalFormulaEnvironment::GetValueOf(const SnapPoint& point, SnapPointDimensionComponent component) {
    auto found = computed.find(&point);
    // Nested calls can add entries and rehash the map while the size is evaluated, so `found` is
    // taken from `emplace` afterwards.
    if (found == computed.end())
        found = computed.emplace(&point, Evaluate(point)).first;
    return found->second.Component(component);
}

} // namespace Programming
