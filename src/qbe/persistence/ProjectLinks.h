#pragma once

#include "qbe/model/Block.h"
#include "qbe/records/PProject.h"
#include "qbe/snap/SnapBlockWorld.h"

#include <functional>

// The code for stored projects and running programs must not depend on the canvas or the app. It uses them through the
// functions and interfaces in this file.
namespace Programming {

// An area that contains views of blocks: the edited canvas, a preview or a picture.
class ICanvasView {
public:
    virtual Programming::SnapBlockWorld& SnapBlockWorld() = 0;
    virtual void SetAsChild(ISnapBlockView& view) = 0;

protected:
    ~ICanvasView() = default;
};

// Return blocks of a canvas in the order in which they were added: the first block of each strip, the reporters that
// are not plugged in, and the comments.
std::vector<std::shared_ptr<InstructionBlock>> GetSequences(const SnapBlockWorld& canvas);
std::vector<std::shared_ptr<DataBlock>> GetExpressionRoots(const SnapBlockWorld& canvas);
std::vector<std::shared_ptr<CommentBlock>> GetCommentBlocks(const SnapBlockWorld& canvas);

enum class MessageType { Info, Warning, GenericError, ProgramError };

// Functions that other components replace with their own when they are initialised. Until then, the default functions
// are used. Only `CreateBlockView` has no default.
struct ProjectLinks {
    static ProjectLinks& Current() {
        static ProjectLinks links;
        return links;
    }

    // Returns the open project, or null.
    std::function<PProject*()> CurrentProject = [] { return nullptr; };
    // Adds a new custom block to the open project, or updates a changed one.
    std::function<void(const std::shared_ptr<PCompositeBlockDefinition>&)> UpdateCompositeBlockDefinition = [](auto&) {
    };

    // Creates the view of a block in this `SnapBlockWorld`, including the input fields for the values of the block.
    std::function<ISnapBlockView&(const std::shared_ptr<Block>&, SnapBlockWorld&)> CreateBlockView;
    // Returns the text of a comment, or an empty value if the identifier is unknown.
    std::function<std::optional<std::string>(const std::string&)> TryGetComment = [](auto&) { return std::nullopt; };

    // Returns the ID of a random icon from the icon library, for a new block.
    std::function<std::string()> RandomIconName = [] { return std::string(); };

    std::function<void(MessageType, const std::string&)> SendMessageToClient = [](MessageType, auto&) {};
};

} // namespace Programming
