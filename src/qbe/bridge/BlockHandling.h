#pragma once

#include "CompositeBlockDropHandler.h"
#include "qbe/blocks/CoreBlocks.h"
#include "qbe/canvas/drag/DropZones.h"
#include "qbe/execution/control/ExecutionEngine.h"
#include "qbe/model/BlockDefinitionManager.h"
#include "qbe/views/DisplayBlock.h"

namespace Programming {

// Events of blocks, and functions with which the app creates and controls blocks.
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
    Engine::Event<const std::string&> OnBlockDraggedOntoCanvas; // type name of the block
    // Raised when the app opens a panel that shows the inside of a custom block, so that the user can drop blocks into
    // the custom block. The argument is the centre of the panel, in fractions of the screen.
    Engine::Event<Engine::Vector2> OnModelBlockDropZoneOpened;
    Engine::Event<> OnModelBlockDropZoneClosed;
    // Raised when the user has dropped blocks into a custom block. The argument contains the unique names that the
    // blocks had on the canvas, such as "Wait#17".
    Engine::Event<const std::vector<std::string>&> OnBlocksDroppedInModelBlockDropZone;

    // Creates a block for the palette. Returns null and logs a warning if the type name is unknown.
    static DisplayBlock* CreateDisplayBlock(const std::string& blockName, Engine::Object& parent);
    // Creates a new block, which the pointer then drags out of the palette. At first, the block is as large as
    // `pressed`, the object in the palette that the user has pressed. Returns false if no block can be created, for
    // example while another finger drags a block.
    bool CreateCodingBlockWithDrag(Engine::Pointer& pointer, const std::shared_ptr<BlockDefinition>& definition,
                                   const Engine::Object* pressed = nullptr);
    // Opens the inside of a custom block. Throws if `definition` is not a custom block. Does nothing during an
    // interaction that must not be interrupted, such as dragging blocks.
    static void OpenCompositeBlock(BlockDefinition* definition);
    // Sets whether the user can drag a block. `blockName` is the unique name of the block on the canvas, such as
    // "Wait#17". Throws if there is no such block.
    static void SetDragAndDropEnabled(std::string_view blockName, bool enable);
    // Sets the value that the block "ReportValueFromOutsideQBE" returns if its input is `blockId`.
    static void SetReporterVariable(int blockId, float value);

    // Returns the blocks that the palette should offer while the user edits the inside of a custom block: reporters for
    // the parameters, and the block that runs the lane of the custom block. The reporter for parameter 2 is only
    // offered when a reporter for parameter 1 is on the canvas, and so on.
    std::vector<std::string> GetRecommendedPalette() const;
    Engine::Event<const std::vector<std::string>&> OnRecommendedPaletteChanged;

private:
    void Count(ISnapBlock& block, int change);

    std::map<std::string, int, std::less<>> parametersOnCanvas;
    std::vector<std::string> recommended;
};

} // namespace Programming
