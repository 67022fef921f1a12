#include "ProjectLinks.h"

namespace Programming {

namespace {

template <class T, class Criterion>
std::vector<std::shared_ptr<T>> Find(const SnapBlockWorld& canvas, Criterion criterion) {
    std::vector<std::shared_ptr<T>> found;
    for (auto& block : canvas.GetBlocksSatisfying([&](ISnapBlock& any) {
             auto match = dynamic_cast<T*>(&any);
             return match && criterion(*match);
         }))
        found.push_back(std::static_pointer_cast<T>(block));
    return found;
}

} // namespace

std::vector<std::shared_ptr<InstructionBlock>> GetSequences(const SnapBlockWorld& canvas) {
    return Find<InstructionBlock>(canvas, [](auto& block) { return block.IsFirstInstructionInSequence(); });
}

std::vector<std::shared_ptr<DataBlock>> GetExpressionRoots(const SnapBlockWorld& canvas) {
    return Find<DataBlock>(canvas, [](auto& block) { return block.IsRootOfExpression(); });
}

std::vector<std::shared_ptr<CommentBlock>> GetCommentBlocks(const SnapBlockWorld& canvas) {
    return Find<CommentBlock>(canvas, [](auto&) { return true; });
}

} // namespace Programming
