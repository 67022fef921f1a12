#pragma once

#include "EnclosingBackgrounds.h"
#include "LaneBackgrounds.h"
#include "OperatorBackground.h"
#include "engine/ui/Template.h"

// How the backgrounds of all shapes are put together.
namespace Programming {

struct BuiltBackground {
    std::unique_ptr<Engine::Object> Object;
    BlockViewBackgroundHandler& Handler;
};

// Fails for a shape that such a block cannot have.
BuiltBackground BuildBackground(const BlockDefinition& definition);

Engine::Built<InstructionParameterBackgroundHandler> ParameterTemplate(bool isOfReporter);
Engine::Built<InnerLane> SwitchCaseLaneTemplate();

} // namespace Programming
