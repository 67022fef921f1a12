#pragma once

#include "ActivityEvents.h"
#include "app/agents/AgentTable.h"

namespace Kinetra {

class BlockContextMenuPresentation;
class BlockHelpPresentation;

// The menu that a long press on a block opens near the finger.
class BlockContextMenuControl final : public Control<BlockContextMenuPresentation> {
public:
    static constexpr bool BeginsHidden = true;

    void Start() override;
    void ShowContextMenu(std::string newBlockName, Engine::Vector2 pixels);
    void HideContextMenu();

private:
    void Disposing() override;

    std::string blockName;
};

// A panel that slides in from the right and explains what a block does.
class BlockHelpControl final : public Control<BlockHelpPresentation> {
public:
    static constexpr bool BeginsHidden = true;

    void Start() override;
    void ShowHelpForBlock(const std::string& blockName);
};

// Returns the title of the help: a readable name of the block type.
std::string BlockTitle(const std::string& blockName);

void AddBlockHelp(AgentTable& agents);

} // namespace Kinetra
