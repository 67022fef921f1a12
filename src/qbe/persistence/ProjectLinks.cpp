#include "ProjectLinks.h"

namespace Programming {

namespace {

// Returns the blocks of type `T` that come first: no block is before or around them, and they are not plugged in. The
// type is checked last, because this check is slow and the function is called in every frame.
template <class T>
std::vector<std::shared_ptr<T>> FindFirst(const SnapBlockWorld& canvas) {
    std::vector<std::shared_ptr<T>> found;
    for (auto& block : canvas.GetBlocksSatisfying([](ISnapBlock& any) {
             auto anchor = any.AnchorSnapPoint;
             return !(anchor && anchor->IsConnected()) && dynamic_cast<T*>(&any);
         }))
        found.push_back(std::static_pointer_cast<T>(block));
    return found;
}

} // namespace

std::vector<std::shared_ptr<InstructionBlock>> GetSequences(const SnapBlockWorld& canvas) {
    return FindFirst<InstructionBlock>(canvas);
}

std::vector<std::shared_ptr<DataBlock>> GetExpressionRoots(const SnapBlockWorld& canvas) {
    return FindFirst<DataBlock>(canvas);
}

std::vector<std::shared_ptr<CommentBlock>> GetCommentBlocks(const SnapBlockWorld& canvas) {
    return FindFirst<CommentBlock>(canvas);
}

} // namespace Programming
