#pragma once

#include "ISnapBlockView.h"

#include <memory>
#include <string>
#include <vector>

namespace Engine {
struct Pointer;
}

namespace Programming {

// The base class of blocks, with the members that the snap system needs.
class ISnapBlock : public Engine::SelfHolding {
public:
    std::vector<std::unique_ptr<SnapPoint>> SnapPoints;
    // The point that connects the block to its parent: the previous block, the enclosing block, or the block that it is
    // plugged into. Null for blocks that always come first, such as triggers.
    SnapPoint* AnchorSnapPoint = nullptr;
    Engine::Ref<ISnapBlockView> View;
    bool DragEnabled = true;

    // A unique name for logs and events.
    virtual std::string Name() const = 0;
    SnapPoint* GetSnapPointByName(std::string_view name) const;

    virtual void OnPotentialDrag(Engine::Pointer& pointer) = 0;
    virtual void OnSingleTap(Engine::Pointer& pointer) = 0;
    // Releases what the block uses. Called before the view of the block is deleted.
    virtual void OnDeleteBlock() = 0;

    std::shared_ptr<ISnapBlock> Share() { return std::static_pointer_cast<ISnapBlock>(shared_from_this()); }
};

} // namespace Programming
