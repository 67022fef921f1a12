#pragma once

#include "ISnapBlockView.h"

#include <memory>
#include <string>
#include <vector>

namespace Engine {
struct Pointer;
}

namespace Programming {

// What connects to others of its kind. The snap system sees nothing else of a block.
class ISnapBlock : public Engine::SelfHolding {
public:
    std::vector<std::unique_ptr<SnapPoint>> SnapPoints;
    // The point through which the block hangs from others; none for what always comes first.
    SnapPoint* AnchorSnapPoint = nullptr;
    Engine::Ref<ISnapBlockView> View;
    bool DragEnabled = true;

    // Unique, for logs and signals.
    virtual std::string Name() const = 0;
    SnapPoint* GetSnapPointByName(std::string_view name) const;

    virtual void OnPotentialDrag(Engine::Pointer& pointer) = 0;
    virtual void OnSingleTap(Engine::Pointer& pointer) = 0;
    // Its view is about to go.
    virtual void OnDeleteBlock() = 0;

    std::shared_ptr<ISnapBlock> Share() { return std::static_pointer_cast<ISnapBlock>(shared_from_this()); }
};

} // namespace Programming
