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

// Adapts the custom blocks on all canvases to their current definitions: converts values as in a running program, adds
// missing lanes, and places blocks that no longer fit separately on the canvas. If a lane that was removed from a block
// of the project still contains blocks somewhere, the definition gets this lane back.
void FitUsesToDefinitions(PProject& project);

} // namespace Programming
