#pragma once

#include "CompositeBlockDropHandler.h"
#include "qbe/blocks/CoreBlocks.h"
#include "qbe/canvas/drag/DropZones.h"
#include "qbe/execution/control/ExecutionEngine.h"
#include "qbe/model/BlockDefinitionManager.h"
#include "qbe/views/DisplayBlock.h"

namespace Programming {

// Events of blocks, and functions with which the app creates and controls them. `DropZones` manages the drop zones.
class BlockHandling : public Engine::Trackable {
public:
    BlockHandling();

    Programming::CompositeBlockDropHandler CompositeBlockDropHandler;

    // Raised when a program sends a value to the app, with the channel and the value.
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
    // Raised when a preview opens in which blocks can be dropped into a custom block. The argument is the centre of
    // the preview, in fractions of the screen.
    Engine::Event<Engine::Vector2> OnModelBlockDropZoneOpened;
    Engine::Event<> OnModelBlockDropZoneClosed;
    // Raised with the names of the blocks that were dropped into a custom block.
    Engine::Event<const std::vector<std::string>&> OnBlocksDroppedInModelBlockDropZone;

    // Creates a block for the palette. Returns null and logs a warning if the type name is unknown.
    static DisplayBlock* CreateDisplayBlock(const std::string& blockName, Engine::Object& parent);
    // Creates a new block, which the pointer drags from now on instead of what it dragged before. The block begins in
    // the size of `pressed`. Returns false if that is not possible, for example while another finger drags a block.
    bool CreateCodingBlockWithDrag(Engine::Pointer& pointer, const std::shared_ptr<BlockDefinition>& definition,
                                   const Engine::Object* pressed = nullptr);
    // Opens the inside of a custom block. Does nothing during an interaction that must not be interrupted, such as
    // dragging blocks. Throws for any other kind of block.
    static void OpenCompositeBlock(BlockDefinition* definition);
    // `blockName` is the unique name of a block on the canvas, as in the events. Throws if there is no such block.
    static void SetDragAndDropEnabled(std::string_view blockName, bool enable);
    // Sets the value that programs read with the block "ReportValueFromOutsideQBE".
    static void SetReporterVariable(int blockId, float value);

    // Returns the type names of the blocks that stand for the parameters and the lane of the edited custom block. Each
    // parameter is either a number or a boolean. The next parameter is only offered when the one before it is used.
    std::vector<std::string> GetRecommendedPalette() const;
    Engine::Event<const std::vector<std::string>&> OnRecommendedPaletteChanged;

private:
    void Count(ISnapBlock& block, int change);

    std::map<std::string, int, std::less<>> parametersOnCanvas;
    std::vector<std::string> recommended;
};

} // namespace Programming
