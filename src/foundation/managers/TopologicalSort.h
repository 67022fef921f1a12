#pragma once

#include "IManager.h"

#include <stdexcept>

namespace Common {

class CycleDependencyException : public std::runtime_error {
    using runtime_error::runtime_error;
};

// Sorts the managers so that each manager comes after those that it depends on. A manager only moves forward if an
// earlier one needs it. All others keep their order. Throws `CycleDependencyException` for a cyclic dependency, and
// `std::out_of_range` if a dependency is not in the list.
ManagerList TopologicalSort(const ManagerList& managers);

} // namespace Common
