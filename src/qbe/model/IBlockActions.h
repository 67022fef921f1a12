#pragma once

#include "Block.h"

namespace Programming {

// What happens when the user touches a block: its strip is copied, an open picker is closed, or a comment is edited.
class IBlockActions {
public:
    // Null until the block programs are loaded. Without it, tapping a block does nothing.
    static Engine::Ref<IBlockActions> Current;

    // If the user has chosen to duplicate a strip, copy the strip that begins with `block` and return true. Otherwise,
    // do nothing and return false. After `DuplicateUnderPointer`, the pointer drags the copy. `DuplicateInPlace` places
    // the copy below the strip.
    virtual bool DuplicateUnderPointer(Block& block, Engine::Pointer& pointer) = 0;
    virtual bool DuplicateInPlace(Block& block, Engine::Pointer& pointer) = 0;
    virtual void EndValuePicking() = 0;

    virtual void EditComment(CommentBlock& block) = 0;

protected:
    virtual ~IBlockActions() = default;
};

} // namespace Programming
