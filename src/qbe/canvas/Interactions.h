#pragma once

#include "engine/ui/Pointer.h"
#include "qbe/views/Interaction.h"

#include <string>

// All that a person can be doing on the canvas, one thing at a time. Two kinds stand where their views are:
// `DuplicationInteraction`, and `InputAdornerInteractionLifespan` for an open value picker.
//
// Who must not disturb what goes on asks first, and ends it:
//
//     if (!InteractionLifespan::CurrentInteractionIsInterruptable())
//         return;
//     InteractionLifespan::SetInteraction(nullptr);
namespace Programming {

class CommentEditCanvas;

// Blocks hang from a finger. Its end lets go of them.
class BlockDragInteraction final : public InteractionLifespan {
public:
    void BeginLifespan() override {}
    void EndLifespan() override;
};

// A block comes out of the palette; the drag that places it follows.
class BlockViewInstantiation final : public InteractionLifespan {
public:
    bool Interruptable() const override { return true; }
    void BeginLifespan() override {}
    void EndLifespan() override {}
};

// One finger moves the canvas. Its end brings the camera back into its limits.
class PanningInteraction final : public InteractionLifespan {
public:
    explicit PanningInteraction(const Engine::Pointer& begin) : pointerID(begin.id), previousPosition(begin.position) {}

    void BeginLifespan() override;
    void EndLifespan() override;
    bool IsOf(const Engine::Pointer& pointer) const { return pointer.id == pointerID; }
    // Other pointers than the first are passed over.
    void HandleEvent(const Engine::Pointer& pointer);

private:
    int pointerID;
    Engine::Vector2 previousPosition;
};

// Two fingers zoom. Its end brings the camera back into its limits.
class ZoomInteraction final : public InteractionLifespan {
public:
    ZoomInteraction(Engine::Vector2 first, Engine::Vector2 second) : p1(first), p2(second) {}

    void BeginLifespan() override;
    void EndLifespan() override;
    void HandleEvent(Engine::Vector2 newP1, Engine::Vector2 newP2);
    // Other fingers take over, where they are.
    void Restart(Engine::Vector2 first, Engine::Vector2 second) { p1 = first, p2 = second; }

private:
    Engine::Vector2 p1, p2;
};

// A comment's text is edited. Its end closes the editor and stores what was typed, unless that was cancelled.
class CommentEditInteraction final : public InteractionLifespan {
public:
    CommentEditInteraction(std::string text, std::function<void(const std::string&)> complete,
                           std::function<void()> deleteComment)
        : initialText(std::move(text)), onComplete(std::move(complete)), onDelete(std::move(deleteComment)) {}

    bool Interruptable() const override { return true; }
    void BeginLifespan() override;
    void EndLifespan() override;

private:
    std::string initialText;
    std::function<void(const std::string&)> onComplete;
    std::function<void()> onDelete;
    Engine::Ref<CommentEditCanvas> editor;
};

// The large library picker is open.
class BigLibLifespan final : public InteractionLifespan {
public:
    void BeginLifespan() override {}
    void EndLifespan() override {}
};

} // namespace Programming
