#include "BehaviourBuilding.h"

#include "app/blocks/pickers/AdornerControl.h"
#include "engine/ui/Pointers.h"
#include "qbe/bridge/QBEBridge.h"
#include "qbe/views/CanvasLinks.h"

namespace Kinetra {

using namespace Engine;

void BehaviourBuildingControl::Start() {
    // The order matters, because later children are drawn above earlier ones.
    paletteControl = CreateChild<PaletteControl>(GetObject(), options);
    utilityBarControl = CreateChild<CodeCanvasUtilityBarControl>(GetObject(), options);
    compositeBlockControl = CreateChild<CompositeBlockControl>(GetObject());
    blockContextMenuControl = CreateChild<BlockContextMenuControl>(GetObject());
    blockHelpControl = CreateChild<BlockHelpControl>(GetObject());
    CreateChild<AdornerControl>();
    Pointers::Pressing().Add(this, [this](Pointer& pointer) { lastPress = pointer.shared_from_this(); });
    // A long press on a block opens a menu after one second. With the default of two seconds, most users would give up
    // before the menu opens.
    Programming::CanvasLinks::Current().LongPressTime = 1;
    programs->OnHelpAssistanceRequest.Add(this, &BehaviourBuildingControl::OpenMenu);
    // Closes the preview of a custom block, because it could cover the value that the user wants to change.
    Programming::BlockArgumentHandler::Instance().OnBlockArgumentChangeInitiated.Add(
        this, [this](auto&) { paletteControl->CloseCompositePreview(); });
}

void BehaviourBuildingControl::OpenMenu(const std::string& blockName) {
    if (!lastPress || !View().IsActive())
        return;
    utilityBarControl->CloseUtilityBar();
    programs->CloseActiveAdorner();
    blockContextMenuControl->ShowContextMenu(blockName, lastPress->position);
}

Climb BehaviourBuildingControl::OnNotify(const EventPtr& event) {
    if (auto request = As<BlockHelpRequestedEventArgs>(event))
        blockHelpControl->ShowHelpForBlock(request->blockName);
    else if (As<CompositeBlockClickedEventArgs>(event) || As<CompositeBlockEnteredEventArgs>(event)) {
        utilityBarControl->CloseUtilityBar();
        programs->CloseActiveAdorner(); // the picker would cover the inside of the block
    } else if (As<PaletteConditionsChangedEventArgs>(event))
        paletteControl->ForceUpdatePaletteView();
    else
        return Climb::Continue;
    return Climb::Break;
}

void BehaviourBuildingControl::Hide() {
    utilityBarControl->CloseUtilityBar();
    // Closes the preview of a custom block. If it stayed open while it is hidden, the next press of the back key would
    // only close this invisible preview.
    paletteControl->CloseCompositePreview();
    View().HideImmediate();
}

static Node BehaviourBuildingTemplate(BehaviourBuildingPresentation&) {
    return {"Code tools", Stretched()};
}

void AddBehaviourBuilding(AgentTable& agents, Programming::QBEBridge& programs,
                          Common::NotificationPresenter& notifications) {
    AddPalette(agents, programs, notifications);
    AddCodeCanvasUtilityBar(agents, programs);
    AddCompositeBlock(agents, programs);
    AddBlockHelp(agents);
    agents.Add<BehaviourBuildingControl>(BehaviourBuildingTemplate, [&programs](CodeToolsOptions& options) {
        return BehaviourBuildingControl(std::move(options), programs);
    });
}

} // namespace Kinetra
