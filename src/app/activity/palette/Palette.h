#pragma once

#include "CompositeBlockPreview.h"
#include "PalettePresentation.h"
#include "app/activity/ActivityEvents.h"
#include "app/agents/AgentTable.h"
#include "foundation/ui/dialogs/NotificationPresenter.h"

namespace Kinetra {

// Fills the palette with the blocks of the chosen group. The expertise level and the palette definition of the activity
// decide which of these blocks are offered.
class PaletteControl final : public Control<PalettePresentation, CodeToolsOptions> {
public:
    PaletteControl(CodeToolsOptions newOptions, Programming::QBEBridge& newPrograms,
                   Common::NotificationPresenter& newNotifications)
        : options(std::move(newOptions)), programs(newPrograms), notifications(newNotifications) {}

    void Start() override;
    // Updates the palette at the end of the frame, so that several changes cause only one update.
    void LateUpdate() override;

    void ForceUpdatePaletteView() { isOutdated = true; }
    void CloseCompositePreview();

private:
    void UpdatePalette();
    void RecolorConsumables();
    bool CanDragBlock(const std::string& name) const;
    void CreateCompositeBlock();
    void ShowCompositeBlockMenu(Programming::DisplayBlock& block);
    void AskToDelete(const std::string& typeName);

    CodeToolsOptions options;
    Engine::Ref<Programming::QBEBridge> programs;
    Common::NotificationPresenter& notifications;
    Engine::Ref<CompositeBlockPreviewControl> preview;
    PaletteDefinitionPtr definition;
    PaletteGroup selectedBlockGroup = PaletteGroup::Flow;
    std::optional<std::string> openCompositeBlock;
    std::optional<std::string> blockToReveal; // the custom block that was edited last, until the palette has shown it
    std::vector<PaletteCell> cells;
    bool isOutdated = true, isToFill = true, areCountsOutdated = true;
    bool isOpening = false; // a new custom block was created and is about to open
};

void AddPalette(AgentTable& agents, Programming::QBEBridge& programs, Common::NotificationPresenter& notifications);

} // namespace Kinetra
