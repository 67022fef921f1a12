#pragma once

#include "ActivityEvents.h"
#include "app/agents/AgentTable.h"

namespace Programming {
class QBEBridge;
}

namespace Kinetra {

class CodeCanvasUtilityBarPresentation;

// Steps back and forth, all blocks in view, a copy, and for own activities how much the palette offers: a bar that
// folds into one button.
class CodeCanvasUtilityBarControl final : public Control<CodeCanvasUtilityBarPresentation, CodeToolsOptions> {
public:
    CodeCanvasUtilityBarControl(CodeToolsOptions newOptions, Programming::QBEBridge& newPrograms)
        : options(std::move(newOptions)), programs(newPrograms) {}

    void Start() override;
    void CloseUtilityBar();
    void HidePresentation();
    void ShowPresentation();

private:
    void GoAStep(void (Programming::QBEBridge::*step)());
    void ChooseLevel(ExpertiseLevel level);

    CodeToolsOptions options;
    Engine::Ref<Programming::QBEBridge> programs;
    bool isDuplicating = false;
};

// Shows all blocks, between the bar above and the palette below.
void FitProgram(Programming::QBEBridge& programs);

void AddCodeCanvasUtilityBar(AgentTable& agents, Programming::QBEBridge& programs);

} // namespace Kinetra
