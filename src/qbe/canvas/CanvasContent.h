#pragma once

#include "engine/core/Event.h"
#include "qbe/persistence/ProjectLinks.h"

namespace Programming {

// Functions that save, load and copy the blocks of the edited canvas. By default, they support a single canvas without
// a project. `CanvasHandler` replaces the functions that need the open project.
struct CanvasContent {
    static CanvasContent& Current() {
        static CanvasContent content;
        return content;
    }

    Engine::Ref<ICanvasView> View;
    // Returns the type name of the custom block that is being edited; empty on the main canvas.
    std::function<std::string()> EditedBlockId = [] { return std::string(); };

    // Returns the current blocks as a text for `LoadCanvas`.
    std::function<std::string()> GetCanvasAsJson = CurrentAsJson;
    // Replaces all blocks on the canvas. Does nothing if the canvas of `editedBlockId` is no longer open. If the new
    // blocks cannot be loaded, throws and leaves the canvas as it was.
    std::function<void(const std::string& json, const std::string& editedBlockId)> LoadCanvas = LoadJson;
    // Updates the open project in memory with the current blocks.
    std::function<void()> SaveCanvas = [] {};
    // Switches sensors and the microphone on or off, depending on which of them the blocks of the project use. Called
    // when the undo steps change, because the blocks may then have changed.
    std::function<void()> RunAllBlockVisitors = [] {};

    // Adds an undo step. Call this before a change that is not part of an interaction. Interactions, such as dragging
    // blocks, add their own steps.
    std::function<void()> RecordStep = [] {};

    // Copies a reporter, or the strip that begins with this block. Returns null for other blocks. The caller has to
    // position the copy.
    std::function<ISnapBlockView*(Block& firstBlock)> DuplicateBlocks = Duplicate;

    // Closes the preview of a custom block, into which the user can drop blocks.
    std::function<void()> CloseCompositePreview = [] {};

    // Stops the program. Returns whether it was running.
    std::function<bool()> FullStop = [] { return false; };

    // Raised when the user has dropped blocks, just before the interaction ends. The argument is true if an `IDropZone`
    // has taken the blocks, and false if they are on the canvas.
    Engine::Event<bool> BlockDragEnding;

    // Replaces all blocks on the edited canvas with the stored ones. If that fails, restores the old blocks and throws.
    static void Load(const PCanvas& stored);
    // Like `Load`, but on any canvas, and without restoring the old blocks after an error.
    static void CreateProgrammingCanvasContent(const PCanvas& stored, ICanvasView& view);

private:
    static std::string CurrentAsJson();
    static void LoadJson(const std::string& json, const std::string& editedBlockId);
    static ISnapBlockView* Duplicate(Block& firstBlock);
};

} // namespace Programming
