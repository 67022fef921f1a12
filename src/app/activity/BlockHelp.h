#pragma once

#include "ActivityEvents.h"
#include "app/agents/AgentTable.h"

namespace Kinetra {

class BlockContextMenuPresentation;
class BlockHelpPresentation;

// Opens above the finger that rests on a block.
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

// Says what a block does.
class BlockHelpControl final : public Control<BlockHelpPresentation> {
public:
    static constexpr bool BeginsHidden = true;

    void Start() override;
    void ShowHelpForBlock(const std::string& blockName);
};

// What stands above the help: a readable name of the type.
std::string BlockTitle(const std::string& blockName);

void AddBlockHelp(AgentTable& agents);

} // namespace Kinetra
