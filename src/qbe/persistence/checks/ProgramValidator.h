#pragma once

#include "qbe/model/CompositeBlocks.h"
#include "qbe/records/PProject.h"

namespace Programming {

// Checks whether the blocks of stored programs exist and fit together. The first error throws a
// `ProgramValidationException` with the reason. The functions return warnings, such as for deprecated blocks.
namespace ProgramValidator {

using Warnings = std::vector<std::string>;

Warnings ValidateProject(const PProject& project);
// Treats the custom blocks of projects as unknown.
Warnings ValidateLibraryCompositeBlock(const PCompositeBlockDefinition& definition);

std::string ToText(const Warnings& warnings);

} // namespace ProgramValidator

// Adapts the uses of custom blocks to their current definitions. Values are converted as in a running program, and
// missing lanes are added. Blocks that no longer fit are placed separately on the canvas. However, a block of the
// project keeps a lane as long as any use of it has blocks in this lane.
void FitUsesToDefinitions(PProject& project);

} // namespace Programming
