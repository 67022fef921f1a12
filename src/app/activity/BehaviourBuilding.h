#pragma once

#include "BlockHelp.h"
#include "CodeCanvasUtilityBar.h"
#include "CompositeBlock.h"
#include "palette/Palette.h"

namespace Kinetra {

struct BehaviourBuildingPresentation : Presentation {};

// Contains the tools that are drawn in front of the code canvas, such as the palette and the utility bar. They are
// hidden together with the canvas.
class BehaviourBuildingControl final : public Control<BehaviourBuildingPresentation, CodeToolsOptions> {
public:
    BehaviourBuildingControl(CodeToolsOptions newOptions, Programming::QBEBridge& newPrograms)
        : options(std::move(newOptions)), programs(newPrograms) {}

    void Start() override;
    Climb OnNotify(const EventPtr& event) override;

    void Show() { View().ShowImmediate(); }
    void Hide();

private:
    void OpenMenu(const std::string& blockName);

    CodeToolsOptions options;
    Engine::Ref<Programming::QBEBridge> programs;
    Engine::Ref<PaletteControl> paletteControl;
    Engine::Ref<CodeCanvasUtilityBarControl> utilityBarControl;
    Engine::Ref<CompositeBlockControl> compositeBlockControl;
    Engine::Ref<BlockContextMenuControl> blockContextMenuControl;
    Engine::Ref<BlockHelpControl> blockHelpControl;
    std::shared_ptr<Engine::Pointer> lastPress; // the finger or mouse that was pressed last
};

void AddBehaviourBuilding(AgentTable& agents, Programming::QBEBridge& programs,
                          Common::NotificationPresenter& notifications);

} // namespace Kinetra
