#pragma once

#include "engine/ui/Pointer.h"
#include "foundation/managers/IManager.h"
#include "qbe/model/IBlockActions.h"

namespace Programming {

// Answers touches of blocks: while the canvas is in duplication mode, the next one gives a copy of the strip that
// begins there. A finger that drags goes on with the copy; one that taps finds it below the strip.
class StripDuplicator final : public Engine::Component, public Common::IManager, public IBlockActions {
public:
    static Engine::Ref<StripDuplicator> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;

    Engine::Event<const std::vector<std::string>&> BlocksDuplicatedCallback; // the names, in the strip's order

    // From the touch until the copy has its place. What happens to it meanwhile is no step of its own.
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
