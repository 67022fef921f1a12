#pragma once

#include "qbe/model/Block.h"
#include "qbe/records/PProject.h"
#include "qbe/snap/SnapBlockWorld.h"

#include <functional>

// What stored projects and running programs ask of the canvas and the app around them.
namespace Programming {

// What views of blocks are put on: the canvas that is edited, a preview, a picture.
class ICanvasView {
public:
    virtual Programming::SnapBlockWorld& SnapBlockWorld() = 0;
    virtual void SetAsChild(ISnapBlockView& view) = 0;

protected:
    ~ICanvasView() = default;
};

// The blocks of a canvas, in the order in which they came there.
std::vector<std::shared_ptr<InstructionBlock>> GetSequences(const SnapBlockWorld& canvas); // the first of each strip
std::vector<std::shared_ptr<DataBlock>> GetExpressionRoots(const SnapBlockWorld& canvas);  // plugged in nowhere
std::vector<std::shared_ptr<CommentBlock>> GetCommentBlocks(const SnapBlockWorld& canvas);

enum class MessageType { Info, Warning, GenericError, ProgramError };

// Whoever builds one of these puts its own function here; until then the one that stands here answers.
struct ProjectLinks {
    static ProjectLinks& Current() {
        static ProjectLinks links;
        return links;
    }

    // The open project, or none.
    std::function<PProject*()> CurrentProject = [] { return nullptr; };
    // The open project takes over a user-made block that is new or was changed.
    std::function<void(const std::shared_ptr<PCompositeBlockDefinition>&)> UpdateCompositeBlockDefinition = [](auto&) {
    };

    // Makes the view of any block in that world, with fields for its values.
    std::function<ISnapBlockView&(const std::shared_ptr<Block>&, SnapBlockWorld&)> CreateBlockView;
    // The text of a comment, by its identifier; none for an unknown one.
    std::function<std::optional<std::string>(const std::string&)> TryGetComment = [](auto&) { return std::nullopt; };

    // An item of the icon library, for a new block.
    std::function<std::string()> RandomIconName = [] { return std::string(); };

    std::function<void(MessageType, const std::string&)> SendMessageToClient = [](MessageType, auto&) {};
};

} // namespace Programming
