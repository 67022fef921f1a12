#pragma once

#include "CompositeBlockDropHandler.h"
#include "qbe/blocks/CoreBlocks.h"
#include "qbe/canvas/drag/DropZones.h"
#include "qbe/execution/control/ExecutionEngine.h"
#include "qbe/model/BlockDefinitionManager.h"
#include "qbe/views/DisplayBlock.h"

namespace Programming {

// What happens to blocks, and what the app can do with them. Its drop zones are `DropZones`.
class BlockHandling : public Engine::Trackable {
public:
    BlockHandling();

    Programming::CompositeBlockDropHandler CompositeBlockDropHandler;

    // The program sends a value to the app, on a channel.
    static auto& OnEventBlockExecuted() { return SendValueOutOfQBEInstruction::OnBlockExecuted; }
    static auto& OnInstructionExecutionStartedOrEnded() { return ExecutionEngine::Instance->InstructionExecutionHook; }
    static auto& OnDataBlockExecutionStartedOrEnded() { return ExecutionEngine::Instance->DataBlockExecutionHook; }
    static auto& OnTriggerStartedOrEndedListening() { return BlockEvents::Instance().TriggerListening; }
    static auto& OnSnappedToTheRightOfAnInstructionBlock() {
        return BlockEvents::Instance().SnappedToTheRightOfAnInstructionBlock;
    }
    static auto& OnReporterSnapping() { return BlockEvents::Instance().SnappedToAParameter; }
    static auto& OnBlockDeleted() { return SnapSystemFacade::Instance->BlockRemovedCallback; }
    Engine::Event<ISnapBlock&> OnBlockMovedOrResized;
    Engine::Event<const std::string&> OnBlockDraggedOntoCanvas; // its type name
    // Blocks can be put into a user-made one, unopened: with the middle of that place, in fractions of the screen.
    Engine::Event<Engine::Vector2> OnModelBlockDropZoneOpened;
    Engine::Event<> OnModelBlockDropZoneClosed;
    // The names of blocks that were put into a user-made one.
    Engine::Event<const std::vector<std::string>&> OnBlocksDroppedInModelBlockDropZone;

    // By its type name; none, and a warning, for an unknown one.
    static DisplayBlock* CreateDisplayBlock(const std::string& blockName, Engine::Object& parent);
    // The pointer, which drags something else, goes on with a new block, in the size of the one that was pressed.
    // Answers whether it does: not while another finger holds something.
    bool CreateCodingBlockWithDrag(Engine::Pointer& pointer, const std::shared_ptr<BlockDefinition>& definition,
                                   const Engine::Object* pressed = nullptr);
    // Shows the inside of a user-made block, unless a finger holds something. Fails for any other kind.
    static void OpenCompositeBlock(BlockDefinition* definition);
    // By its name, as events have it. Fails when there is no such block.
    static void SetDragAndDropEnabled(std::string_view blockName, bool enable);
    // What programs read with the block "ReportValueFromOutsideQBE".
    static void SetReporterVariable(int blockId, float value);

    // The blocks that can stand for what the edited block takes. Each place is a number or a yes/no, and the next one
    // is offered once it is used.
    std::vector<std::string> GetRecommendedPalette() const;
    Engine::Event<const std::vector<std::string>&> OnRecommendedPaletteChanged;

private:
    void Count(ISnapBlock& block, int change);

    std::map<std::string, int, std::less<>> parametersOnCanvas;
    std::vector<std::string> recommended;
};

} // namespace Programming
