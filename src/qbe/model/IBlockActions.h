#pragma once

#include "Block.h"

namespace Programming {

// What touching a block leads to.
class IBlockActions {
public:
    // The canvas facade's; none while there is no canvas: touches then do nothing.
    static Engine::Ref<IBlockActions> Current;

    // While the next touched strip is to be duplicated, these do it and answer true.
    virtual bool DuplicateUnderPointer(Block& block, Engine::Pointer& pointer) = 0;
    virtual bool DuplicateInPlace(Block& block, Engine::Pointer& pointer) = 0;
    virtual void EndValuePicking() = 0;

    virtual void EditComment(CommentBlock& block) = 0;

protected:
    virtual ~IBlockActions() = default;
};

} // namespace Programming
