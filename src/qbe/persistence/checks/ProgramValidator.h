#pragma once

#include "qbe/model/CompositeBlocks.h"
#include "qbe/records/PProject.h"

namespace Programming {

// Checks stored programs against the blocks that there are. The first fault is a `ProgramValidationException` that says
// what is wrong; the results are warnings.
namespace ProgramValidator {

using Warnings = std::vector<std::string>;

Warnings ValidateProject(const PProject& project);
// Knows no other user-made blocks than those of the library.
Warnings ValidateLibraryCompositeBlock(const PCompositeBlockDefinition& definition);

std::string ToText(const Warnings& warnings);

} // namespace ProgramValidator

// After user-made blocks were changed, the blocks that use them are stored with what they took before. This gives them
// what they take now: values as a running program reads them, and empty lanes. What no longer fits lies loose on its
// canvas. A block of the project keeps a lane as long as another one has blocks in it.
void FitUsesToDefinitions(PProject& project);

} // namespace Programming
