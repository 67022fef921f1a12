#pragma once

#include "qbe/model/CompositeBlocks.h"
#include "qbe/records/PProject.h"

namespace Programming {

// Checks whether the blocks of stored programs exist and fit together. The first error throws a
// `ProgramValidationException` with the reason. The functions return warnings, such as for deprecated blocks.
namespace ProgramValidator {

using Warnings = std::vector<std::string>;

Warnings ValidateProject(const PProject& project);
// Checks the inside of a library block. It must not contain custom blocks of a project, because other projects do not
// have them.
Warnings ValidateLibraryCompositeBlock(const PCompositeBlockDefinition& definition);

std::string ToText(const Warnings& warnings);

} // namespace ProgramValidator

// Adapts the custom blocks on all canvases to their current definitions: converts their values, adds missing lanes, and
// places blocks that no longer fit separately on the canvas. If a lane was removed from a definition of the project,
// but still contains blocks somewhere, restores the lane in the definition.
void FitUsesToDefinitions(PProject& project);

} // namespace Programming
