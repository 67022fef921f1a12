#pragma once

#include "IManager.h"

#include <stdexcept>

namespace Common {

class CycleDependencyException : public std::runtime_error {
    using runtime_error::runtime_error;
};

// Each manager right before the first that needs it, unless it came earlier already; otherwise the order stays.
// Fails with `CycleDependencyException`, or with `std::out_of_range` when a needed manager is not in the list.
ManagerList TopologicalSort(const ManagerList& managers);

} // namespace Common
