#pragma once

#include "EnclosingBackgrounds.h"
#include "LaneBackgrounds.h"
#include "OperatorBackground.h"
#include "engine/ui/Template.h"

// Builds the backgrounds of blocks of all shapes.
namespace Programming {

struct BuiltBackground {
    std::unique_ptr<Engine::Object> Object;
    BlockViewBackgroundHandler& Handler;
};

// Builds the background of this block. Throws for a reporter with a shape that only instructions can have.
BuiltBackground BuildBackground(const BlockDefinition& definition);

Engine::Built<InstructionParameterBackgroundHandler> ParameterTemplate(bool isOfReporter);
Engine::Built<InnerLane> SwitchCaseLaneTemplate();

} // namespace Programming
