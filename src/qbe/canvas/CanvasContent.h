#pragma once

#include "engine/core/Event.h"
#include "qbe/persistence/ProjectLinks.h"

namespace Programming {

// What is on the canvas that is edited: as text, back from text, and copied. Whoever opens projects puts his own
// functions here; until then those that stand here know one canvas without a project.
struct CanvasContent {
    static CanvasContent& Current() {
        static CanvasContent content;
        return content;
    }

    // Where blocks are put.
    Engine::Ref<ICanvasView> View;
    // The type name of the user-made block whose inside is edited; empty on the main canvas.
    std::function<std::string()> EditedBlockId = [] { return std::string(); };

    // As it is now, for a later `LoadCanvas`.
    std::function<std::string()> GetCanvasAsJson = CurrentAsJson;
    // Puts other blocks in the place of all that are there. Throws for a text that cannot be read, and leaves the
    // canvas as it was.
    std::function<void(const std::string& json, const std::string& editedBlockId)> LoadCanvas = LoadJson;
    // The open project takes over what is on the canvas.
    std::function<void()> SaveCanvas = [] {};
    // After the project or what can be undone has changed: whoever wants to know which blocks are used looks again.
    std::function<void()> RunAllBlockVisitors = [] {};

    // Before a change that belongs to no interaction: it can be undone.
    std::function<void()> RecordStep = [] {};

    // A copy of the strip that begins there, or of a reporter; none of anything else. It lies nowhere yet.
    std::function<ISnapBlockView*(Block& firstBlock)> DuplicateBlocks = Duplicate;

    // The blocks that are being put into a user-made one are out of sight again.
    std::function<void()> CloseCompositePreview = [] {};

    // Ends all that runs. Answers whether something did.
    std::function<bool()> FullStop = [] { return false; };

    // A drag ends, and a drop zone took the blocks or none did. Its interaction is still current, and ends right after
    // this.
    Engine::Event<bool> BlockDragEnding;

    // Puts the stored blocks in the place of all that are there, or throws and leaves everything as it was.
    static void Load(const PCanvas& stored);
    // The same on any canvas.
    static void CreateProgrammingCanvasContent(const PCanvas& stored, ICanvasView& view);

private:
    static std::string CurrentAsJson();
    static void LoadJson(const std::string& json, const std::string& editedBlockId);
    static ISnapBlockView* Duplicate(Block& firstBlock);
};

} // namespace Programming
