#pragma once

#include "engine/ui/Pointer.h"
#include "qbe/views/Interaction.h"

#include <string>

// Interactions on the canvas. Only one is current at a time. `DuplicationInteraction`, and
// `InputAdornerInteractionLifespan` for an open value picker, are defined in `qbe/views`.
//
// Code that must not disturb the user checks the current interaction first, and then ends it:
//
//     if (!InteractionLifespan::CurrentInteractionIsInterruptable())
//         return;
//     InteractionLifespan::SetInteraction(nullptr);
namespace Programming {

class CommentEditCanvas;

// The user drags blocks. The end of the interaction drops them.
class BlockDragInteraction final : public InteractionLifespan {
public:
    void BeginLifespan() override {}
    void EndLifespan() override;
};

// The user drags a new block out of the palette. As soon as the block exists, a `BlockDragInteraction` replaces this
// interaction.
class BlockViewInstantiation final : public InteractionLifespan {
public:
    bool Interruptable() const override { return true; }
    void BeginLifespan() override {}
    void EndLifespan() override {}
};

// The user moves the canvas with one finger. At the end, the camera moves back if it is beyond its limits.
class PanningInteraction final : public InteractionLifespan {
public:
    // Includes the movement that began the drag. Otherwise a quick swipe between two frames would be lost.
    explicit PanningInteraction(const Engine::Pointer& begin)
        : pointerID(begin.id), previousPosition(begin.position - begin.delta) {}

    void BeginLifespan() override;
    void EndLifespan() override;
    bool IsOf(const Engine::Pointer& pointer) const { return pointer.id == pointerID; }
    // Ignores all pointers except the one that began the interaction.
    void HandleEvent(const Engine::Pointer& pointer);

private:
    int pointerID;
    Engine::Vector2 previousPosition;
};

// The user zooms with two fingers. At the end, the camera moves back if it is beyond its limits.
class ZoomInteraction final : public InteractionLifespan {
public:
    ZoomInteraction(Engine::Vector2 first, Engine::Vector2 second) : p1(first), p2(second) {}

    void BeginLifespan() override;
    void EndLifespan() override;
    void HandleEvent(Engine::Vector2 newP1, Engine::Vector2 newP2);
    // Continues with two other fingers, from their current positions.
    void Restart(Engine::Vector2 first, Engine::Vector2 second) { p1 = first, p2 = second; }

private:
    Engine::Vector2 p1, p2;
};

// The user edits a comment. If the editor is still open when the interaction ends, it stores the text and closes.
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

// The user chooses an icon or a sound in the large picker (`BigLibView`).
class BigLibLifespan final : public InteractionLifespan {
public:
    void BeginLifespan() override {}
    void EndLifespan() override {}
};

} // namespace Programming
