#pragma once

#include "ActivityEvents.h"
#include "app/agents/AgentTable.h"

namespace Programming {
class QBEBridge;
}

namespace Kinetra {

class CodeCanvasUtilityBarPresentation;

// A row of buttons that folds behind a single button. The buttons undo and redo, show the whole program, and duplicate
// blocks. In the user's own activities, a further button chooses how many blocks the palette offers.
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

// Moves the camera so that the program is visible between the utility bar and the palette. A very large program is
// only partly visible.
void FitProgram(Programming::QBEBridge& programs);

void AddCodeCanvasUtilityBar(AgentTable& agents, Programming::QBEBridge& programs);

} // namespace Kinetra
