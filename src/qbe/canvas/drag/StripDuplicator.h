#pragma once

#include "engine/ui/Pointer.h"
#include "foundation/managers/IManager.h"
#include "qbe/model/IBlockActions.h"

namespace Programming {

// Handles touches of blocks. In duplication mode, the next touch copies the strip that begins with the touched block.
// If the touch becomes a drag, the finger drags the copy. After a tap, the copy is placed below the original.
class StripDuplicator final : public Engine::Component, public Common::IManager, public IBlockActions {
public:
    static Engine::Ref<StripDuplicator> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;

    // Raised when blocks have been copied. The argument contains the names of the new instructions, such as "Wait#17",
    // but not of those in lanes.
    Engine::Event<const std::vector<std::string>&> BlocksDuplicatedCallback;

    // Returns whether a strip is being copied, from the touch until the copy has reached its place. All of this is a
    // single undo step.
    bool HasEvent() const { return duplicate.has_value(); }
    void ClearCurrentEvent();
    void LateUpdate() override;

    bool DuplicateUnderPointer(Block& block, Engine::Pointer& pointer) override;
    bool DuplicateInPlace(Block& block, Engine::Pointer& pointer) override;
    void EndValuePicking() override;
    void EditComment(CommentBlock& block) override;

private:
    struct Duplicate {
        Engine::Ref<Block> Original;
        Engine::Ref<ISnapBlockView> View;
    };

    bool DuplicateStrip(Block& block);
    void PlaceActiveDuplicate();
    static Engine::Routine AnimateCameraTo(Engine::Ref<ISnapBlockView> copy);

    std::optional<Duplicate> duplicate;
};

} // namespace Programming
